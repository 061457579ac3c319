/*
 * Lays a grid of checkpoints over a shape and measures how much of it strokes have reached. One of
 * the generating methods fills the list first; then TestHits and ReverseHits walk along a stroke
 * in steps and mark or unmark the points within the brush's radius. They share the hit count,
 * which has to equal the number of points with IsCounted set, and UpdatePercentage turns it into
 * progress and notifies the observers. Ids stored with the points are summed up separately, as
 * shares of the whole list.
 */
#include "activities/care/paint/canvas_evaluation.h"

#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "services/configuration/tunables.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Bounds;
using engine::Value;
using engine::Vector2;

REGISTER_TYPE(CanvasEvaluation)
REGISTER_TYPE(CustomCanvasEvaluation)

void CanvasEvaluation::Describe(engine::Type<CanvasEvaluation>& type) {
    type.Inherits<Subject>();
    type.Field("m_Interval", &CanvasEvaluation::m_Interval);
    type.Field("m_HitPixelStep", &CanvasEvaluation::m_HitPixelStep);
    type.Field("m_CompleteRatio", &CanvasEvaluation::m_CompleteRatio);
    type.Field("m_Canvas", &CanvasEvaluation::m_Canvas);
    type.Field("m_BrushWidthApproximation", &CanvasEvaluation::m_BrushWidthApproximation);
    type.Field("m_TextureRenderer", &CanvasEvaluation::m_TextureRenderer);
    type.Field("m_TextureName", &CanvasEvaluation::m_TextureName);
    type.Field("m_IsGeneratePointsAtStart", &CanvasEvaluation::m_IsGeneratePointsAtStart);
}

void CanvasEvaluation::OnStart() {
    if (m_IsGeneratePointsAtStart) GenerateReadableTextureCheckpoints();
}

// --- The shape

// Column by column, from the bottom.
void CanvasEvaluation::WalkGrid(const Bounds& bounds, const std::function<void(Vector2)>& visit) const {
    // An interval of 0 would never leave the loops, so 1 is the least. The lower edge is part of
    // the grid, the upper one only if a step lands on it: 0 to 25 in steps of 10 gives 0, 10 and
    // 20.
    const float interval = std::max(m_Interval, 1.0f);
    for (float x = bounds.Min.x; x <= bounds.Max.x; x += interval)
        for (float y = bounds.Min.y; y <= bounds.Max.y; y += interval) visit({x, y});
}

void CanvasEvaluation::AddCheckpoint(Vector2 position, float zone) {
    CanvasEvaluationCheckpoint& checkpoint = m_Checkpoints.emplace_back(position, zone);
    // With a forced id the point begins as hit, but IsCounted stays false and m_HitCount is not
    // raised, so it adds nothing to the progress.
    checkpoint.IsHit = !m_ForcedPointID.IsNull();
    checkpoint.PointID = m_ForcedPointID;
}

// The hits of removed points don't count any more.
void CanvasEvaluation::TruncateCheckpoints(size_t count) {
    m_Checkpoints.resize(std::min(count, m_Checkpoints.size()));
    // Counted anew rather than reduced, because the removed points may have been hit or not.
    // Percentage and completion keep their old values until the next update or Reset.
    m_HitCount = int(std::ranges::count_if(m_Checkpoints, &CanvasEvaluationCheckpoint::IsCounted));
}

void CanvasEvaluation::GenerateReadableTextureCheckpoints(const engine::Renderer* renderer,
                                                          const std::string& textureName, bool ignoreTiling,
                                                          bool deleteOldPoints) {
    // This comes before the picture is looked up, so without a picture the list ends up empty. If
    // old points are to be kept, a missing picture leaves them untouched.
    if (deleteOldPoints) TruncateCheckpoints(0);
    const engine::Material* material = renderer ? renderer->SharedMaterial().get() : nullptr;
    const auto texture = material ? material->GetTexture(textureName) : nullptr;
    if (!texture) return;
    const engine::Picture& shape = texture->Pixels();
    const Vector2 size(float(shape.Width), float(shape.Height));
    const bool isTiled = !ignoreTiling && textureName == engine::Material::MAIN_TEXTURE;
    const Vector2 scale = isTiled ? material->TextureScale() : Vector2(1);

    size_t valid = 0;
    WalkGrid(renderer->WorldBounds(), [&](Vector2 point) {
        bool isInside;
        Vector2 position =
            DrawingHelper::WorldPositionToTexturePosition(point, isInside, size, scale, *renderer);
        // Brings the position back into the first tile: at a width of 512, 600 becomes 88 and -10
        // becomes 502.
        if (isTiled && texture->IsRepeating()) position -= glm::floor(position / size) * size;
        const engine::Color32 pixel = shape.At(int(position.x), int(position.y));
        if (!IsValidTexturePixel(pixel)) return;
        const float zone = float(pixel.g) / 255;
        // Existing points are reused in order and only get a new place and zone, so their hit
        // flags and ids survive. If 5 points meet a picture with 3 valid ones, the first 3 move
        // and the other 2 are cut off below; with 7 valid ones, 2 are added.
        if (valid < m_Checkpoints.size()) {
            m_Checkpoints[valid].Position = point;
            m_Checkpoints[valid].Zone = zone;
        } else {
            AddCheckpoint(point, zone);
        }
        ++valid;
    });
    TruncateCheckpoints(valid);
}

std::shared_ptr<engine::Texture> CanvasEvaluation::ShapeTexture() const {
    const engine::Material* material =
        m_TextureRenderer ? m_TextureRenderer->SharedMaterial().get() : nullptr;
    return material ? material->GetTexture(m_TextureName) : nullptr;
}

void CanvasEvaluation::GenerateCheckpoints() {
    TruncateCheckpoints(0);
    const float zone = DefaultZone();
    // Each box gets its own grid, without a test for points that are already there: where boxes
    // overlap, the area weighs more.
    for (const auto* box : Owner().FindAllInChildren<engine::BoxCollider>())
        WalkGrid(box->WorldBounds(), [&](Vector2 point) { AddCheckpoint(point, zone); });
}

void CanvasEvaluation::GenerateDynamicCheckpoints(const engine::SceneObject& source, int layer) {
    TruncateCheckpoints(0);
    const float zone = DefaultZone();
    const auto isTaken = [this](Vector2 point) {
        // Points of the same renderer are compared, too. At an interval of 5, the point 5 units
        // above the first is refused and the one at 10 is taken, so small intervals thin
        // themselves out.
        return std::ranges::any_of(m_Checkpoints, [point](const CanvasEvaluationCheckpoint& other) {
            return glm::distance(other.Position, point) <= MIN_DISTANCE_BETWEEN_CHECKPOINTS;
        });
    };
    for (const auto* renderer : source.FindAllInChildren<engine::Renderer>())
        if (layer == -1 || renderer->Owner().Layer() == layer)
            WalkGrid(renderer->WorldBounds(), [&](Vector2 point) {
                if (!isTaken(point)) AddCheckpoint(point, zone);
            });
}

// --- Strokes

float CanvasEvaluation::CalculateBrushWidth() const {
    if (!m_Canvas || !m_Canvas->BrushTexture() || !m_Canvas->Surface() || !m_Canvas->CanvasTexture())
        return 0;
    const engine::Renderer& surface = *m_Canvas->Surface();
    const float scale = surface.SharedMaterial() ? surface.SharedMaterial()->TextureScale().x : 1;
    // The brush's width in pixels times the world units per pixel. A brush of 64 pixels at scale
    // 1, on a canvas 512 pixels wide shown once over 256 units, is 64 * 256 / 512 = 32 units wide.
    return m_Canvas->BrushScale() * float(m_Canvas->BrushTexture()->Width()) *
           surface.WorldBounds().Size().x / (scale * float(m_Canvas->CanvasTexture()->Width()));
}

// Visits each checkpoint with each point of the stroke, and whether the brush reaches it from there. The stroke's end is
// the beginning of the next one.
template <class Visit> void CanvasEvaluation::WalkStroke(Vector2 start, Vector2 end, Visit visit) {
    const float radius = BrushRadius();
    const Vector2 delta = end - start;
    // At least one point, so a tap tests its own place. A stroke of 25 units at a step of 10 gets
    // 3 points, at 0, 8.3 and 16.7 units; rounding up keeps the gaps from exceeding the step.
    const int count = std::max(int(std::ceil(glm::length(delta) / std::max(m_HitPixelStep, 1.0f))), 1);
    for (int i = 0; i < count; ++i) {
        const Vector2 point = start + delta * (float(i) / float(count));
        for (CanvasEvaluationCheckpoint& checkpoint : m_Checkpoints) {
            const Vector2 offset = checkpoint.Position - point;
            visit(checkpoint, glm::dot(offset, offset) <= radius * radius);
        }
    }
}

void CanvasEvaluation::Hit(CanvasEvaluationCheckpoint& checkpoint, const Value& pointID) {
    // Only the first hit raises the count; later ones just replace the id. A point that was given
    // as hit therefore stays uncounted when it is painted over.
    if (!checkpoint.IsHit) {
        ++m_HitCount;
        checkpoint.IsHit = checkpoint.IsCounted = true;
    }
    checkpoint.PointID = pointID;
}

bool CanvasEvaluation::TestHits(Vector2 start, Vector2 end, const Value& pointID) {
    // This return also skips the notification: observers hear nothing of strokes on a completed
    // shape unless hits are forced.
    if (m_IsCompleted && !m_ForceTestHits) return false;
    const bool hasId = !pointID.IsNull();
    bool isAnyHit = false;
    WalkStroke(start, end, [&](CanvasEvaluationCheckpoint& checkpoint, bool isInBrush) {
        if (checkpoint.IsHit ? !hasId : !isInBrush) return;
        if (!IsCheckpointAValidHit(checkpoint)) return;
        isAnyHit = true;
        if (isInBrush) Hit(checkpoint, pointID);
    });
    UpdatePercentage();
    return isAnyHit;
}

bool CanvasEvaluation::ReverseHits(Vector2 start, Vector2 end, const Value& pointID) {
    const bool hasId = !pointID.IsNull();
    bool isAnyReached = false;
    WalkStroke(start, end, [&](CanvasEvaluationCheckpoint& checkpoint, bool isInBrush) {
        if (!isInBrush || (!checkpoint.IsHit && !hasId)) return;
        isAnyReached = true;
        if (!checkpoint.IsHit) return;
        // A point hit through the forced id was never counted, so taking it off here would make
        // the count too low. Once reversed, it counts like any other when it is painted again.
        if (checkpoint.IsCounted) --m_HitCount;
        checkpoint.IsHit = checkpoint.IsCounted = false;
        checkpoint.PointID = pointID;
    });
    UpdatePercentage();
    return isAnyReached;
}

void CanvasEvaluation::SetHits(const Value& pointID) {
    for (CanvasEvaluationCheckpoint& checkpoint : m_Checkpoints)
        if (IsCheckpointAValidHit(checkpoint)) Hit(checkpoint, pointID);
    UpdatePercentage();
}

void CanvasEvaluation::UpdatePercentage() {
    if (!m_Checkpoints.empty()) {
        const float hit = float(m_HitCount) / float(m_Checkpoints.size());
        // The progress is measured against the ratio, not the whole shape: with 100 points and a
        // ratio of 0.8, 40 hits give 0.5 and 80 give 1.
        m_Percentage = std::clamp(hit / m_CompleteRatio, 0.0f, 1.0f);
        // Once set, it holds even if reversed hits lower the percentage again.
        m_IsCompleted = m_IsCompleted || hit >= m_CompleteRatio;
    }
    NotifyObservers();
}

// Observers are not notified here; they see the new values when they next read them.
void CanvasEvaluation::Reset() {
    m_IsCompleted = false;
    m_Percentage = 0;
    m_HitCount = 0;
    for (CanvasEvaluationCheckpoint& checkpoint : m_Checkpoints)
        checkpoint.IsHit = checkpoint.IsCounted = false;
}

// --- Each id's share

std::vector<std::pair<Value, float>> CanvasEvaluation::GetPointValues() const {
    if (m_Checkpoints.empty()) return {{m_ForcedPointID, 1.0f}};
    std::vector<std::pair<Value, float>> shares;
    for (const CanvasEvaluationCheckpoint& checkpoint : m_Checkpoints) {
        if (checkpoint.PointID.IsNull()) continue;
        auto share = std::ranges::find(shares, checkpoint.PointID, &std::pair<Value, float>::first);
        if (share == shares.end()) share = shares.emplace(share, checkpoint.PointID, 0.0f);
        // Divided by all checkpoints, including those without an id, so the shares may add up to
        // less than 1: of 4 points, two with one id and one with another give 0.5 and 0.25.
        share->second += 1.0f / float(m_Checkpoints.size());
    }
    return shares;
}

std::pair<Value, float> CanvasEvaluation::GetHighestPointValue() const {
    const auto shares = GetPointValues();
    // Of equal shares the first is returned, so a tie goes to the id that is met first in the
    // list.
    const auto most = std::ranges::max_element(shares, {}, &std::pair<Value, float>::second);
    return most == shares.end() ? std::pair<Value, float>() : *most;
}

void CanvasEvaluation::SetForcedEvaluationCheckpointPointID(Value pointID) {
    m_ForcedPointID = pointID.Is("") ? Value() : std::move(pointID);
    // Taking the forced id away leaves the existing points as they are; it only affects those
    // added later.
    if (m_ForcedPointID.IsNull()) return;
    for (CanvasEvaluationCheckpoint& checkpoint : m_Checkpoints) {
        checkpoint.IsHit = true;
        checkpoint.PointID = m_ForcedPointID;
    }
}

// --- A ratio from the configuration

void CustomCanvasEvaluation::Describe(engine::Type<CustomCanvasEvaluation>& type) {
    type.Inherits<CanvasEvaluation>();
    type.Field("m_ConfigurationManagerKey", &CustomCanvasEvaluation::m_ConfigurationManagerKey);
}

void CustomCanvasEvaluation::OnStart() {
    CanvasEvaluation::OnStart();
    const GameConstants::Tunable<float> ratio{m_ConfigurationManagerKey.c_str(), CompleteRatio(), 0.01f, 1};
    SetCompleteRatio(GameConstants::Get(ratio)); // at most 1, or the shape could never be completed
}

} // namespace Plumo
