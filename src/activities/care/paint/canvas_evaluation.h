#pragma once
// How much of a shape has been painted. A grid of checkpoints lies over the shape, in the world; a stroke hits those that
// the brush reaches, and the shape is done once enough of them are hit. Observers are notified after every stroke, whether it
// changed something or not, and read IsCompleted or Percentage.
//
//     evaluation.TestHits(from, to);       the brush's path, in world units; a tap goes from a point to itself
//
// A completed shape stays completed until Reset. A checkpoint may store the id of its last hit (a colour or a player), so
// that several players can compete for one shape.
//
// Every point of a stroke is compared with every checkpoint: with some thousand that is cheaper than a spatial index.
#include "activities/care/paint/canvas.h"

#include <functional>

namespace Plumo {

struct CanvasEvaluationCheckpoint {
    static constexpr float NO_ZONE = -1;

    engine::Vector2 Position{0};
    float Zone = NO_ZONE; // of a picture of zones: the green below it
    bool IsHit = false;
    bool IsCounted = false; // its hit was painted, not given with the shape
    engine::Value PointID;
};

class CanvasEvaluation : public Subject {
public:
    static constexpr float MIN_DISTANCE_BETWEEN_CHECKPOINTS = 6; // where several shapes overlap

    static void Describe(engine::Type<CanvasEvaluation>& type);

    // --- The shape
    // The opaque pixels of a picture that a renderer shows: its own one in content, or that of another renderer.
    void GenerateReadableTextureCheckpoints() {
        GenerateReadableTextureCheckpoints(m_TextureRenderer.Get(), m_TextureName);
    }
    // Kept points move to the new shape with their hits.
    virtual void GenerateReadableTextureCheckpoints(const engine::Renderer* renderer,
                                                    const std::string& textureName, bool ignoreTiling = false,
                                                    bool deleteOldPoints = true);
    virtual void GenerateCheckpoints(); // the boxes on this object and below it
    // All that is drawn on an object and below it, on one layer or on any (-1).
    virtual void GenerateDynamicCheckpoints(const engine::SceneObject& source, int layer = -1);

    // --- Strokes. Without an id only new hits count; with one, a hit replaces the id of an earlier one.
    virtual bool TestHits(engine::Vector2 start, engine::Vector2 end, const engine::Value& pointID = {});
    virtual bool ReverseHits(engine::Vector2 start, engine::Vector2 end, const engine::Value& pointID = {});
    virtual void SetHits(const engine::Value& pointID = {}); // all
    virtual void Reset();

    // --- Progress
    bool IsCompleted() const { return m_IsCompleted; }
    float Percentage() const { return m_Percentage; } // 1 when enough is hit
    int HitCount() const { return m_HitCount; }
    size_t CheckPointCount() const { return m_Checkpoints.size(); }
    const std::vector<CanvasEvaluationCheckpoint>& Checkpoints() const { return m_Checkpoints; }
    float Interval() const { return m_Interval; } // from one to the next
    float CompleteRatio() const { return m_CompleteRatio; }
    void SetCompleteRatio(float ratio) { m_CompleteRatio = ratio; }
    bool ForceTestHits() const { return m_ForceTestHits; } // counts hits after completion, too
    void SetForceTestHits(bool force) { m_ForceTestHits = force; }

    // Each id's share of the checkpoints, in the order in which they are met; and the largest.
    std::vector<std::pair<engine::Value, float>> GetPointValues() const;
    std::pair<engine::Value, float> GetHighestPointValue() const;
    // An id that all checkpoints carry from the beginning, as hits that count for nothing.
    const engine::Value& ForcedEvaluationCheckpointPointID() const { return m_ForcedPointID; }
    void SetForcedEvaluationCheckpointPointID(engine::Value pointID);

    Canvas* GetCanvas() const { return m_Canvas.Get(); }
    virtual float CalculateBrushWidth() const; // of one stamp, in the world
    // The radius in which a stroke hits checkpoints.
    float BrushRadius() const { return CalculateBrushWidth() * 0.5f * m_BrushWidthApproximation; }

    void OnStart() override;

protected:
    virtual bool IsValidTexturePixel(engine::Color32 pixel) const { return pixel.a > 0; }
    virtual bool IsCheckpointAValidHit(const CanvasEvaluationCheckpoint& checkpoint) const { return true; }
    // For checkpoints that don't lie on the picture: those of boxes and of rendered objects.
    virtual float DefaultZone() const { return CanvasEvaluationCheckpoint::NO_ZONE; }
    std::shared_ptr<engine::Texture> ShapeTexture() const; // may be missing

private:
    void AddCheckpoint(engine::Vector2 position, float zone);
    void TruncateCheckpoints(size_t count);
    void WalkGrid(const engine::Bounds& bounds, const std::function<void(engine::Vector2)>& visit) const;
    template <class Visit> void WalkStroke(engine::Vector2 start, engine::Vector2 end, Visit visit);
    void Hit(CanvasEvaluationCheckpoint& checkpoint, const engine::Value& pointID);
    void UpdatePercentage();

    float m_Interval = 10;     // from checkpoint to checkpoint
    float m_HitPixelStep = 10; // from point to point of a stroke; both in the world
    float m_CompleteRatio = 0.8f;
    engine::Ref<Canvas> m_Canvas; // whose brush paints
    float m_BrushWidthApproximation = 1;
    engine::Ref<engine::Renderer> m_TextureRenderer;
    std::string m_TextureName{engine::Material::MAIN_TEXTURE};
    bool m_IsGeneratePointsAtStart = true;
    bool m_ForceTestHits = false;

    std::vector<CanvasEvaluationCheckpoint> m_Checkpoints;
    bool m_IsCompleted = false;
    float m_Percentage = 0;
    int m_HitCount = 0;
    engine::Value m_ForcedPointID;
};

// One whose ratio the configuration may change.
class CustomCanvasEvaluation final : public CanvasEvaluation {
public:
    static void Describe(engine::Type<CustomCanvasEvaluation>& type);
    void OnStart() override;

private:
    std::string m_ConfigurationManagerKey;
};

} // namespace Plumo
