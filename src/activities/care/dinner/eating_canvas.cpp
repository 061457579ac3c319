#include "activities/care/dinner/eating_canvas.h"

#include "activities/care/dinner/crumbs.h"
#include "engine/objects/random.h"
#include "engine/picture/renderer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

namespace Plumo {

REGISTER_TYPE(EatingCanvas)

static constexpr engine::Color EATEN{1, 1, 1, 1};

void EatingCanvas::Describe(engine::Type<EatingCanvas>& type) {
    type.Inherits<TouchableCanvas>();
    type.Field("m_Food", &EatingCanvas::m_Food);
    type.Field("m_EatingBrushes", &EatingCanvas::m_EatingBrushes);
    type.Field("m_Evaluation", &EatingCanvas::m_Evaluation);
    type.Field("m_Crumbs", &EatingCanvas::m_Crumbs);
    type.Field("m_CrumbsColour", &EatingCanvas::m_CrumbsColour);
}

void EatingCanvas::OnCreate() {
    TouchableCanvas::OnCreate();
    Surface()->OwnMaterial()->SetTexture("_SrcTex", m_Food);
    SetTakesTouches(false);
}

void EatingCanvas::OnStart() {
    TouchableCanvas::OnStart();
    m_TouchableComponent->getTouchHandler().m_HandleMultipleTouch = true;
    Clear();
}

bool EatingCanvas::Enable() {
    m_Evaluation->Reset();
    m_Evaluation->GenerateReadableTextureCheckpoints();
    FindFeet();
    SetTakesTouches(true);
    return m_Evaluation->CheckPointCount() > 0;
}

void EatingCanvas::Disable() {
    Clear(EATEN);
    SetTakesTouches(false);
}

bool EatingCanvas::OnTouchBegan(const TouchEvent& evt) {
    if (!TakesTouches()) return false;
    if (!m_EatingBrushes.empty()) SetBrushTexture(engine::Random::Pick(m_EatingBrushes));
    const engine::Vector3 bite = evt.WorldPoint();
    ChooseBiteSize(engine::Vector2(bite));
    if (!m_Evaluation->TestHits(engine::Vector2(bite), engine::Vector2(bite))) {
        m_OnMissed();
        return false;
    }

    m_LastBite = bite;
    Tell(eEatingStates::EATING);
    if (m_Crumbs) {
        m_Crumbs->Self().SetPosition({bite.x, bite.y, m_Crumbs->Self().Position().z});
        m_Crumbs->Explode(m_CrumbsColour);
    }
    const bool isClaimed = TouchableCanvas::OnTouchBegan(evt);
    EatWhatLiesAbove(engine::Vector2(bite));
    EatWhatHangs();
    if (m_Evaluation->IsCompleted()) {
        Clear(EATEN);
        Tell(eEatingStates::EATING_COMPLETE);
    }
    return isClaimed;
}

// --- Nothing floats

namespace {

// The checkpoints by their place in the grid.
class Grid {
public:
    explicit Grid(const CanvasEvaluation& evaluation)
        : m_Points(evaluation.Checkpoints())
        , m_Interval(evaluation.Interval()) {
        for (int i = 0; i < int(m_Points.size()); ++i) m_Index[CellOf(i)] = i;
    }

    const std::vector<CanvasEvaluationCheckpoint>& Points() const { return m_Points; }
    bool IsLeft(int point) const { return !m_Points[size_t(point)].IsHit; }

    // Those up to `reach` columns and rows away, itself included.
    template <class Visit> void Around(int point, int reach, Visit visit) const {
        const auto [x, y] = CellOf(point);
        for (int dx = -reach; dx <= reach; ++dx)
            for (int dy = -reach; dy <= reach; ++dy)
                if (const auto found = m_Index.find({x + dx, y + dy}); found != m_Index.end())
                    visit(found->second);
    }

    // All that hang together by what `isFirm` says, piece by piece.
    std::vector<std::vector<int>> Pieces(const std::function<bool(int)>& isFirm) const {
        std::vector<std::vector<int>> pieces;
        std::vector<bool> isSeen(m_Points.size());
        for (int start = 0; start < int(m_Points.size()); ++start) {
            if (isSeen[size_t(start)] || !isFirm(start)) continue;
            std::vector<int>& piece = pieces.emplace_back(1, start);
            isSeen[size_t(start)] = true;
            for (size_t i = 0; i < piece.size(); ++i)
                Around(piece[i], 1, [&](int next) {
                    if (isSeen[size_t(next)] || !isFirm(next)) return;
                    isSeen[size_t(next)] = true;
                    piece.push_back(next);
                });
        }
        return pieces;
    }

private:
    std::pair<int, int> CellOf(int point) const {
        const engine::Vector2 cell =
            (m_Points[size_t(point)].Position - m_Points.front().Position) / m_Interval;
        return {int(std::lround(cell.x)), int(std::lround(cell.y))};
    }

    const std::vector<CanvasEvaluationCheckpoint>& m_Points;
    float m_Interval;
    std::map<std::pair<int, int>, int> m_Index;
};

} // namespace

// Each piece of a dish stands on its own lowest part.
void EatingCanvas::FindFeet() {
    constexpr float FOOT = 0.3f; // of its height
    const Grid grid(*m_Evaluation);
    m_IsFoot.assign(grid.Points().size(), false);
    const auto height = [&](int point) { return grid.Points()[size_t(point)].Position.y; };
    for (const auto& piece : grid.Pieces([](int) { return true; })) {
        const auto [lowest, highest] = std::ranges::minmax_element(piece, {}, height);
        const float foot = std::lerp(height(*lowest), height(*highest), FOOT);
        for (const int point : piece) m_IsFoot[size_t(point)] = height(point) <= foot;
    }
}

// A large dish takes as many bites as a small one, and its last corners no more than the rest.
void EatingCanvas::ChooseBiteSize(engine::Vector2 bite) {
    constexpr float SMALLEST = 0.6f, LARGEST = 1.7f, STEP = 0.1f; // of the brush
    constexpr float MOUTHFUL = 0.13f;                             // of the dish
    const auto isIn = [&](const CanvasEvaluationCheckpoint& point, float radius) {
        const engine::Vector2 away = point.Position - bite;
        return !point.IsHit && std::abs(away.x) < radius && (away.y > 0 || glm::length(away) < radius);
    };
    const auto& points = m_Evaluation->Checkpoints();
    SetBrushScale(SMALLEST);
    const float reach = m_Evaluation->BrushRadius();
    if (std::ranges::none_of(points, [&](const auto& point) {
            return !point.IsHit && glm::distance(point.Position, bite) < reach;
        }))
        return; // beside what is left
    const auto enough = std::ptrdiff_t(float(points.size()) * MOUTHFUL);
    for (float scale = SMALLEST; scale < LARGEST; scale += STEP) {
        SetBrushScale(scale);
        const float radius = m_Evaluation->BrushRadius();
        if (std::ranges::count_if(points, [&](const auto& point) { return isIn(point, radius); }) >= enough)
            return;
    }
}

// Paints and counts one stamp of the brush.
void EatingCanvas::Take(engine::Vector2 place) {
    bool isInside = false;
    const engine::Vector2 pixel = WorldPositionToTexturePosition(place, isInside);
    RenderLine(pixel, pixel);
    m_Evaluation->TestHits(place, place);
}

// Bite over bite, so that the edge looks bitten.
void EatingCanvas::EatWhatLiesAbove(engine::Vector2 bite) {
    const float reach = m_Evaluation->BrushRadius() * 0.6f;
    float top = bite.y;
    for (const CanvasEvaluationCheckpoint& point : m_Evaluation->Checkpoints())
        if (!point.IsHit && std::abs(point.Position.x - bite.x) < reach) top = std::max(top, point.Position.y);
    while (bite.y < top) {
        bite.y += reach;
        Take(bite);
    }
}

void EatingCanvas::EatWhatHangs() {
    constexpr float CRUMB_BRUSH = 0.3f;
    constexpr size_t SMALL_DISH = 300; // checkpoints
    const Grid grid(*m_Evaluation);
    const int shred = grid.Points().size() < SMALL_DISH ? 1 : 2; // half its width, in checkpoints
    const auto isFirm = [&](int point) {
        bool isWhole = true;
        grid.Around(point, shred, [&](int other) { isWhole = isWhole && grid.IsLeft(other); });
        return isWhole;
    };
    std::vector<bool> stays(grid.Points().size());
    for (const auto& piece : grid.Pieces(isFirm)) {
        if (std::ranges::none_of(piece, [this](int point) { return m_IsFoot[size_t(point)]; })) continue;
        for (const int point : piece)
            grid.Around(point, shred, [&](int other) { stays[size_t(other)] = true; });
    }

    std::vector<engine::Vector2> hanging;
    for (int i = 0; i < int(stays.size()); ++i)
        if (grid.IsLeft(i) && !stays[size_t(i)]) hanging.push_back(grid.Points()[size_t(i)].Position);
    const float brush = BrushScale();
    SetBrushScale(CRUMB_BRUSH);
    for (const engine::Vector2 point : hanging) Take(point);
    SetBrushScale(brush);
}

void EatingCanvas::Tell(eEatingStates state) {
    m_CurrentEatingState = state;
    NotifyObservers(state);
}

} // namespace Plumo
