#pragma once
// A canvas that is rubbed until it is covered: with paste on the bristles, or with clean teeth over the dirty ones. It also
// measures how much is covered, moves the tube or the brush with the finger, and plays the rubbing sound.
#include "activities/care/paint/canvas_evaluation.h"
#include "activities/care/paint/touchable_canvas.h"
#include "activities/shared/shared_sounds.h"

#include <map>

namespace Plumo {

namespace TeethBrushingSFXConstants {
inline constexpr const char* SNAP = SharedSounds::SNAP_SOFT_ITEM; // into the start position or the target
inline constexpr const char* BURSHING = "Tobik_KT_SFX_Activity_ToothBrush_PieceRightPlace";
inline constexpr const char* TOOTHPASTE_REVEAL = "Tobik_KT_SFX_Activity_ToothBrush_ToothpasteReveal";
inline constexpr const char* FINGERPRINTS[] = {"Tobik_KT_SFX_Activity_ToothBrush_Fingerprint_1",
                                               "Tobik_KT_SFX_Activity_ToothBrush_Fingerprint_2",
                                               "Tobik_KT_SFX_Activity_ToothBrush_Fingerprint_3"};
} // namespace TeethBrushingSFXConstants

class TeethBrushingCanvas final : public TouchableCanvas {
public:
    enum class eBrushinState { TOOTHPASTE, BRUSHING };

    static void Describe(engine::Type<TeethBrushingCanvas>& type);

    const CanvasEvaluation& Evaluation() const { return *m_Evaluation; }
    bool HasShape() const { return m_Evaluation && m_Evaluation->CheckPointCount() > 0; }
    void RegisterWith(IObserver& observer); // for touches, and for the evaluation's notifications

    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    static void MoveToFinger(const engine::Ref<engine::SceneObject>& object, engine::Vector3 finger);
    void PlayRubSound() const;

    engine::Ref<CanvasEvaluation> m_Evaluation;
    std::vector<engine::Ref<engine::Renderer>> m_MaskObjects; // show the same canvas
    eBrushinState m_BrushingState = eBrushinState::TOOTHPASTE;
    // Follow the finger, the latter only while brushing.
    engine::Ref<engine::SceneObject> m_ToothPasteTube, m_ToothBrushContainer;
    std::map<int, engine::Vector3> m_LastTouchPositions; // in the world, by finger
};
ENUM_NAMES(TeethBrushingCanvas::eBrushinState, TOOTHPASTE, BRUSHING)

} // namespace Plumo
