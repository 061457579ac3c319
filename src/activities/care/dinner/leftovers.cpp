/*
 * Works out which checkpoints have to disappear after a bite, in the same steps as FoodSupport but
 * with code and state of its own, so a change to one doesn't reach the other. Serve has to run
 * first for a new dish: it builds the grid and finds the feet. Hanging only reads that state,
 * whereas Bare remembers what it has handed out, so a second call leaves those points out.
 */
#include "activities/care/dinner/leftovers.h"

#include "activities/care/paint/canvas_evaluation.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Vector2;

static constexpr int NOTHING = -1;

// Visits the checkpoints up to `reach` columns and rows away, the point itself included.
template <class Visit> void Leftovers::Around(int point, int reach, Visit visit) const {
    const Cell middle = m_Cells[size_t(point)];
    // A reach of 1 covers at most 3 by 3 cells, a reach of 2 at most 5 by 5. The index below has
    // to be computed as in IndexAt.
    const Cell low = glm::max(middle - reach, Cell(0)), high = glm::min(middle + reach, m_Size - 1);
    for (int x = low.x; x <= high.x; ++x)
        for (int y = low.y; y <= high.y; ++y)
            if (const int found = m_Index[size_t(x * m_Size.y + y)]; found != NOTHING) visit(found);
}

// The connected pieces, found by flood fill.
std::vector<Leftovers::Piece> Leftovers::Pieces(const std::function<bool(int)>& isPart) const {
    std::vector<Piece> pieces;
    std::vector<bool> isSeen(m_Cells.size());
    for (int start = 0; start < int(m_Cells.size()); ++start) {
        if (isSeen[size_t(start)] || !isPart(start)) continue;
        Piece& piece = pieces.emplace_back(1, start);
        isSeen[size_t(start)] = true;
        for (size_t i = 0; i < piece.size(); ++i)
            Around(piece[i], 1, [&](int next) {
                if (isSeen[size_t(next)] || !isPart(next)) return;
                // Marked when it is added, not when its turn comes, or several neighbours would
                // add it again.
                isSeen[size_t(next)] = true;
                piece.push_back(next);
            });
    }
    return pieces;
}

void Leftovers::Serve(const CanvasEvaluation& dish) {
    constexpr float FOOT = 0.3f; // of a piece's height
    const auto& points = dish.Checkpoints();
    // For a dish without checkpoints the corner stays infinite but is not used: the grid is empty
    // and the loops don't run.
    Vector2 corner(INFINITY);
    for (const auto& point : points) corner = glm::min(corner, point.Position);
    m_Cells.clear();
    m_Size = Cell(0);
    for (const auto& point : points) {
        m_Cells.emplace_back(glm::round((point.Position - corner) / dish.Interval()));
        m_Size = glm::max(m_Size, m_Cells.back() + 1);
    }
    // Needs the final size, hence the second pass over the cells.
    m_Index.assign(size_t(m_Size.x * m_Size.y), NOTHING);
    for (size_t i = 0; i < m_Cells.size(); ++i) IndexAt(m_Cells[i]) = int(i);

    m_IsFoot.assign(points.size(), false);
    m_IsBare = m_IsFoot;
    const auto height = [&](int point) { return float(m_Cells[size_t(point)].y); };
    for (const Piece& piece : Pieces([](int) { return true; })) {
        const auto [lowest, highest] = std::ranges::minmax_element(piece, {}, height);
        // For rows 4 to 10 the limit is 5.8, so rows 4 and 5 are the foot.
        const float foot = std::lerp(height(*lowest), height(*highest), FOOT);
        for (const int point : piece) m_IsFoot[size_t(point)] = height(point) <= foot;
    }
}

std::vector<Vector2> Leftovers::Hanging(const CanvasEvaluation& dish) const {
    constexpr size_t SMALL_DISH = 420; // checkpoints
    const auto& points = dish.Checkpoints();
    const int shred = points.size() < SMALL_DISH ? 1 : 2; // half its width, in checkpoints
    const auto isFirm = [&](int point) {
        bool isWhole = true;
        Around(point, shred, [&](int other) { isWhole = isWhole && !points[size_t(other)].IsHit; });
        return isWhole;
    };
    std::vector<bool> stays(points.size());
    for (const Piece& piece : Pieces(isFirm)) {
        // The foot has to be reached through firm points. A part that is joined to it only by a
        // shred hangs.
        if (std::ranges::none_of(piece, [this](int point) { return m_IsFoot[size_t(point)]; })) continue;
        // Gives back the rim that isFirm took off, so a piece that stays keeps its full outline.
        for (const int point : piece) Around(point, shred, [&](int other) { stays[size_t(other)] = true; });
    }
    std::vector<Vector2> hanging;
    for (size_t i = 0; i < points.size(); ++i)
        if (!points[i].IsHit && !stays[i]) hanging.push_back(points[i].Position);
    return hanging;
}

std::vector<Vector2> Leftovers::Bare(const CanvasEvaluation& dish) {
    const auto& points = dish.Checkpoints();
    std::vector<Vector2> bare;
    for (int i = 0; i < int(points.size()); ++i) {
        bool isBare = !m_IsBare[size_t(i)];
        // A point with an uneaten neighbour stays unmarked, and is looked at again in the next
        // call.
        if (isBare) Around(i, 2, [&](int other) { isBare = isBare && points[size_t(other)].IsHit; });
        if (!isBare) continue;
        m_IsBare[size_t(i)] = true;
        bare.push_back(points[size_t(i)].Position);
    }
    return bare;
}

} // namespace Plumo
