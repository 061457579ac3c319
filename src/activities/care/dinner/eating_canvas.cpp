#include "activities/care/dinner/eating_canvas.h"

#include "activities/care/dinner/crumbs.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"

#include <algorithm>
#include <cmath>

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
    Clear();
}

bool EatingCanvas::Enable() {
    m_Evaluation->Reset();
    m_Evaluation->GenerateReadableTextureCheckpoints();
    m_Leftovers.Serve(*m_Evaluation);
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
        m_Crumbs->Owner().SetPosition({bite.x, bite.y, m_Crumbs->Owner().Position().z});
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

// --- Bites

// Grows the brush until a bite holds a fixed share of the dish. So a large dish takes about as many bites as a small one.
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

// Paints and counts a stroke of the brush.
void EatingCanvas::Take(engine::Vector2 from, engine::Vector2 to) {
    bool isInside = false;
    RenderLine(WorldPositionToTexturePosition(from, isInside), WorldPositionToTexturePosition(to, isInside));
    m_Evaluation->TestHits(from, to);
}

// Bite over bite, so that the edge looks bitten.
void EatingCanvas::EatWhatLiesAbove(engine::Vector2 bite) {
    const float reach = m_Evaluation->BrushRadius() * 0.6f;
    float top = bite.y;
    for (const CanvasEvaluationCheckpoint& point : m_Evaluation->Checkpoints())
        if (!point.IsHit && std::abs(point.Position.x - bite.x) < reach)
            top = std::max(top, point.Position.y);
    while (bite.y < top) {
        bite.y += reach;
        Take(bite, bite);
    }
}

void EatingCanvas::EatWhatHangs() {
    constexpr float CRUMB_BRUSH = 0.3f;
    const float brush = BrushScale();
    SetBrushScale(CRUMB_BRUSH);
    TakeColumns(m_Leftovers.Hanging(*m_Evaluation));
    TakeColumns(m_Leftovers.Bare(*m_Evaluation)); // flecks between the checkpoints
    SetBrushScale(brush);
}

// Takes each run of neighbouring points in a column with one stroke.
void EatingCanvas::TakeColumns(const std::vector<engine::Vector2>& points) {
    for (size_t first = 0, last = 0; first < points.size(); first = last = last + 1) {
        const auto isNext = [&](engine::Vector2 way) {
            return way.x == 0 && way.y < m_Evaluation->Interval() * 1.5f;
        };
        while (last + 1 < points.size() && isNext(points[last + 1] - points[last])) ++last;
        Take(points[first], points[last] + engine::Vector2(0, 1)); // a stroke leaves out its very end
    }
}

void EatingCanvas::Tell(eEatingStates state) {
    m_CurrentEatingState = state;
    NotifyObservers(state);
}

} // namespace Plumo
