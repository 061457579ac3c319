/*
 * Lays a grid over the checkpoints of a dish and answers, after a bite, which food can no longer
 * stand. Reset maps positions to cells and marks the base of each piece; the two queries then
 * combine that grid with the hit flags of the dish. They need the same checkpoints in the same
 * order as Reset had, since the flags are stored by checkpoint index.
 */
#include "activities/care/dinner/food_support.h"

#include "activities/care/paint/canvas_evaluation.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Vector2;

static constexpr int NO_CHECKPOINT = -1;

// Visits the checkpoints up to `reach` columns and rows away, the point itself included.
template <class Visit> void FoodSupport::VisitAround(int point, int reach, Visit visit) const {
    const Cell middle = m_Cells[size_t(point)];
    // Clamped to the grid. Cells without a checkpoint are skipped, so the edge of the dish doesn't
    // count as eaten.
    const Cell low = glm::max(middle - reach, Cell(0)), high = glm::min(middle + reach, m_Size - 1);
    for (int x = low.x; x <= high.x; ++x)
        for (int y = low.y; y <= high.y; ++y)
            if (const int found = m_Index[size_t(x * m_Size.y + y)]; found != NO_CHECKPOINT) visit(found);
}

// The connected pieces, found by flood fill.
std::vector<FoodSupport::Piece> FoodSupport::FindConnected(const std::function<bool(int)>& isPart) const {
    std::vector<Piece> pieces;
    std::vector<bool> isVisited(m_Cells.size());
    for (int start = 0; start < int(m_Cells.size()); ++start) {
        if (isVisited[size_t(start)] || !isPart(start)) continue;
        Piece& piece = pieces.emplace_back(1, start);
        isVisited[size_t(start)] = true;
        // The piece grows while it is read, hence the index instead of an iterator. Diagonal
        // neighbours are connected, too.
        for (size_t i = 0; i < piece.size(); ++i)
            VisitAround(piece[i], 1, [&](int next) {
                if (isVisited[size_t(next)] || !isPart(next)) return;
                isVisited[size_t(next)] = true;
                piece.push_back(next);
            });
    }
    return pieces;
}

void FoodSupport::Reset(const CanvasEvaluation& dish) {
    constexpr float BASE_HEIGHT = 0.3f; // of a piece's height
    const auto& points = dish.Checkpoints();
    Vector2 corner(INFINITY);
    for (const auto& point : points) corner = glm::min(corner, point.Position);
    m_Cells.clear();
    m_Size = Cell(0);
    for (const auto& point : points) {
        // With an interval of 10 and a corner at 5, a position of 25 falls in cell 2. Rounding
        // absorbs small errors of the floats.
        m_Cells.emplace_back(glm::round((point.Position - corner) / dish.Interval()));
        m_Size = glm::max(m_Size, m_Cells.back() + 1);
    }
    m_Index.assign(size_t(m_Size.x * m_Size.y), NO_CHECKPOINT);
    for (size_t i = 0; i < m_Cells.size(); ++i) IndexAt(m_Cells[i]) = int(i);

    m_IsBase.assign(points.size(), false);
    // Copied while all flags are still false.
    m_IsFullyEaten = m_IsBase;
    const auto height = [&](int point) { return float(m_Cells[size_t(point)].y); };
    for (const Piece& piece : FindConnected([](int) { return true; })) {
        const auto [lowest, highest] = std::ranges::minmax_element(piece, {}, height);
        // Rows 0 to 9 give 2.7, so rows 0 to 2 are base. A piece of one row is all base.
        const float baseTop = std::lerp(height(*lowest), height(*highest), BASE_HEIGHT);
        for (const int point : piece) m_IsBase[size_t(point)] = height(point) <= baseTop;
    }
}

std::vector<Vector2> FoodSupport::FindUnsupported(const CanvasEvaluation& dish) const {
    constexpr size_t SMALL_DISH = 420; // checkpoints
    const auto& points = dish.Checkpoints();
    const int margin = points.size() < SMALL_DISH ? 1 : 2; // half the width of strips that are too thin
    // A point is solid if everything within the margin is uneaten. Pieces connect through solid
    // points only, which cuts thin bridges; the margin is added back below. With a margin of 1, a
    // strip two wide between bites has no solid point and goes, while one three wide has a solid
    // middle.
    const auto isSolid = [&](int point) {
        bool isWhole = true;
        VisitAround(point, margin, [&](int other) { isWhole = isWhole && !points[size_t(other)].IsHit; });
        return isWhole;
    };
    std::vector<bool> isSupported(points.size());
    for (const Piece& piece : FindConnected(isSolid)) {
        if (std::ranges::none_of(piece, [this](int point) { return m_IsBase[size_t(point)]; })) continue;
        for (const int point : piece)
            VisitAround(point, margin, [&](int other) { isSupported[size_t(other)] = true; });
    }
    std::vector<Vector2> unsupported;
    for (size_t i = 0; i < points.size(); ++i)
        if (!points[i].IsHit && !isSupported[i]) unsupported.push_back(points[i].Position);
    return unsupported;
}

std::vector<Vector2> FoodSupport::TakeFullyEaten(const CanvasEvaluation& dish) {
    const auto& points = dish.Checkpoints();
    std::vector<Vector2> eaten;
    for (int i = 0; i < int(points.size()); ++i) {
        bool isEaten = !m_IsFullyEaten[size_t(i)];
        // Looks at up to 25 cells, fewer at the edge. The flag keeps a point from being returned
        // twice until the next Reset.
        if (isEaten) VisitAround(i, 2, [&](int other) { isEaten = isEaten && points[size_t(other)].IsHit; });
        if (!isEaten) continue;
        m_IsFullyEaten[size_t(i)] = true;
        eaten.push_back(points[size_t(i)].Position);
    }
    return eaten;
}

} // namespace Plumo
