/*
 * Turns a tap into a bite: it sizes the brush, tests it against the checkpoints still uneaten, and
 * then takes away what stands above the bite or has lost its support. The picture and the
 * checkpoints describe the same food, so the erasing after a bite goes through ApplyStroke, which
 * changes both. Enable has to come before the first tap, because it prepares the checkpoints and
 * the support grid. Observers hear EATING before the extra food goes, and EATING_COMPLETE after
 * it.
 */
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
    SetAcceptsTouches(false);
}

void EatingCanvas::OnStart() {
    TouchableCanvas::OnStart();
    Clear();
}

bool EatingCanvas::Enable() {
    m_Evaluation->Reset();
    // The order matters: FoodSupport lays its grid over the checkpoints and keeps its flags by
    // their index, so it is reset after they are generated.
    m_Evaluation->GenerateReadableTextureCheckpoints();
    m_Support.Reset(*m_Evaluation);
    SetAcceptsTouches(true);
    return m_Evaluation->CheckPointCount() > 0;
}

void EatingCanvas::Disable() {
    Clear(EATEN);
    SetAcceptsTouches(false);
}

bool EatingCanvas::OnTouchBegan(const TouchEvent& evt) {
    if (!AcceptsTouches()) return false;
    if (!m_EatingBrushes.empty()) SetBrushTexture(engine::Random::Pick(m_EatingBrushes));
    const engine::Vector3 bite = evt.WorldPoint();
    ChooseBiteSize(engine::Vector2(bite));
    // The hits are marked here already, so the removals below start from the state after the bite.
    // On a miss the touch isn't claimed.
    if (!m_Evaluation->TestHits(engine::Vector2(bite), engine::Vector2(bite))) {
        m_OnMissed();
        return false;
    }

    // Set before the notification, because TappableMeal reads LastBite while it handles EATING.
    m_LastBite = bite;
    SetState(eEatingStates::EATING);
    if (m_Crumbs) {
        m_Crumbs->Owner().SetPosition({bite.x, bite.y, m_Crumbs->Owner().Position().z});
        m_Crumbs->Explode(m_CrumbsColour);
    }
    const bool isClaimed = TouchableCanvas::OnTouchBegan(evt);
    RemoveAbove(engine::Vector2(bite));
    RemoveUnsupported();
    // Checked after both removals, so food that fell counts as eaten. The last tap therefore sends
    // EATING and then EATING_COMPLETE.
    if (m_Evaluation->IsCompleted()) {
        Clear(EATEN);
        SetState(eEatingStates::EATING_COMPLETE);
    }
    return isClaimed;
}

// --- Bites

// Grows the brush until a bite holds a fixed share of the dish. So a large dish takes about as many bites as a small one.
void EatingCanvas::ChooseBiteSize(engine::Vector2 bite) {
    constexpr float SMALLEST = 0.6f, LARGEST = 1.7f, STEP = 0.1f; // of the brush
    constexpr float BITE_FRACTION = 0.13f;                        // of the dish
    // Below the tap only points in the circle count, above it the whole strip, since RemoveAbove
    // eats upwards.
    const auto isIn = [&](const CanvasEvaluationCheckpoint& point, float radius) {
        const engine::Vector2 offset = point.Position - bite;
        return !point.IsHit && std::abs(offset.x) < radius && (offset.y > 0 || glm::length(offset) < radius);
    };
    const auto& points = m_Evaluation->Checkpoints();
    SetBrushScale(SMALLEST);
    const float minRadius = m_Evaluation->BrushRadius();
    // Without this test, food high above an empty spot would count as part of the bite and make
    // the brush grow.
    if (std::ranges::none_of(points, [&](const auto& point) {
            return !point.IsHit && glm::distance(point.Position, bite) < minRadius;
        }))
        return; // a miss
    // Rounded down: 50 checkpoints give 6.5, so 6 are enough. If no size reaches that, the largest
    // one tried stays set.
    const auto enough = std::ptrdiff_t(float(points.size()) * BITE_FRACTION);
    for (float scale = SMALLEST; scale < LARGEST; scale += STEP) {
        SetBrushScale(scale);
        const float radius = m_Evaluation->BrushRadius();
        if (std::ranges::count_if(points, [&](const auto& point) { return isIn(point, radius); }) >= enough)
            return;
    }
}

// Paints a stroke of the brush, and marks the checkpoints that it hits.
void EatingCanvas::ApplyStroke(engine::Vector2 from, engine::Vector2 to) {
    bool isInside = false;
    RenderLine(WorldPositionToTexturePosition(from, isInside), WorldPositionToTexturePosition(to, isInside));
    m_Evaluation->TestHits(from, to);
}

// Stamp over stamp, so that the edge looks bitten.
void EatingCanvas::RemoveAbove(engine::Vector2 bite) {
    // With a radius of 10 the step is 6. From 0 up to a top of 20, the stamps land at 6, 12, 18
    // and 24.
    const float step = m_Evaluation->BrushRadius() * 0.6f;
    float top = bite.y;
    for (const CanvasEvaluationCheckpoint& point : m_Evaluation->Checkpoints())
        if (!point.IsHit && std::abs(point.Position.x - bite.x) < step) top = std::max(top, point.Position.y);
    while (bite.y < top) {
        bite.y += step;
        ApplyStroke(bite, bite);
    }
}

void EatingCanvas::RemoveUnsupported() {
    constexpr float CLEANUP_BRUSH = 0.3f;
    const float brush = BrushScale();
    SetBrushScale(CLEANUP_BRUSH);
    EraseColumns(m_Support.FindUnsupported(*m_Evaluation));
    // This search runs after the first erasure, so places where food has just fallen are found as
    // well.
    EraseColumns(m_Support.TakeFullyEaten(*m_Evaluation)); // specks between the checkpoints
    SetBrushScale(brush);
}

// Erases each run of neighbouring points in a column with one stroke.
void EatingCanvas::EraseColumns(const std::vector<engine::Vector2>& points) {
    // Needs the points column by column and upwards. At an interval of 10, heights 0, 10, 20 and
    // 50 make two strokes, 0 to 20 and 50 alone, as only gaps below 15 are bridged.
    for (size_t first = 0, last = 0; first < points.size(); first = last = last + 1) {
        const auto isNext = [&](engine::Vector2 delta) {
            return delta.x == 0 && delta.y < m_Evaluation->Interval() * 1.5f;
        };
        while (last + 1 < points.size() && isNext(points[last + 1] - points[last])) ++last;
        ApplyStroke(points[first], points[last] + engine::Vector2(0, 1)); // a stroke leaves out its very end
    }
}

void EatingCanvas::SetState(eEatingStates state) {
    m_CurrentEatingState = state;
    NotifyObservers(state);
}

} // namespace Plumo
