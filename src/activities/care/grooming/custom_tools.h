#pragma once
// The game's own washing tools: soaps, the hand shower, the tap and towels, with their sounds. Activities enable and disable
// them, and move those that can be dragged back to their places.
#include "activities/care/grooming/grooming_drops.h"
#include "activities/care/grooming/grooming_tool.h"
#include "activities/shared/shared_sounds.h"

#include <array>

namespace Plumo {

class CustomSoap : public GroomingActivityShampoo {
public:
    static constexpr const char* SNAP_ITEM = SharedSounds::SNAP_SOLID_ITEM;
    static constexpr const char* RELEASE_ITEM = SharedSounds::RELEASE_SOFT_ITEM;
    static constexpr const char* BUBBLE_SFX_NAME = "Tobik_KT_SFX_Activity_Bath_HandsWashing_DragSoap";
    static constexpr const char* BUBBLE_TAG = "Bubble_SFX_Tag";

    static void Describe(engine::Type<CustomSoap>& type) { type.Inherits<GroomingActivityShampoo>(); }
    CustomSoap() { m_HandleMultipleTouch = true; }
    void DisableSoap() { SetUsable(false); }
    void EnableSoap() { SetUsable(true); }
    void MoveBackToStartPosition() { MoveToStart(); }

    void OnFrame() override;
    bool OnToolTouchBegin(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
};

// A bubble of random size.
class CustomSoapBubble : public GroomingActivityShampooBubbleCurve {
public:
    static void Describe(engine::Type<CustomSoapBubble>& type) {
        type.Inherits<GroomingActivityShampooBubbleCurve>();
    }
    void OnCreate() override;
};

class CustomTowel : public GroomingActivityHairdryer {
public:
    static constexpr float TOUCH_DRAG_DEPTH = -20;
    static constexpr std::array DRAG_TOWEL = {"Tobik_KT_SFX_Activity_Bath_HandsWashing_DragTowel_1",
                                              "Tobik_KT_SFX_Activity_Bath_HandsWashing_DragTowel_2",
                                              "Tobik_KT_SFX_Activity_Bath_HandsWashing_DragTowel_3",
                                              "Tobik_KT_SFX_Activity_Bath_HandsWashing_DragTowel_4"};
    static constexpr const char* TOWEL_COMPLETE_SFX = DRAG_TOWEL[3];

    static void Describe(engine::Type<CustomTowel>& type);
    CustomTowel() { m_HandleMultipleTouch = true; }
    void DisableTowel() { SetUsable(false); }
    void EnableTowel() { SetUsable(true); }
    void MoveBackToStartPosition() { MoveToStart({this, &CustomTowel::OnBackToInitialPosition}); }
    int GetDriedDirtCount() const;

    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    void Move(engine::Vector3 position) override;
    virtual void OnBackToInitialPosition();

private:
    void ShowSprite(const std::string& name) const;

    std::string m_MoveSpriteName, m_IdleSpriteName;
    float m_InitialZ = 0;
    bool m_IsHandCleaningTowel = false; // plays sounds while it rubs
    bool m_CompleteSFXPlayed = false;
    int m_SFXIndex = 0; // of the last rubbing sound
};

// A drop that is wiped away is gone at once.
class CustomShowerWaterDrop : public GroomingActivityShowerWaterDrop {
public:
    static void Describe(engine::Type<CustomShowerWaterDrop>& type) {
        type.Inherits<GroomingActivityShowerWaterDrop>();
    }
    void Stop() override;
};

// Runs water while it is held, with the sounds of its start, its flow and its end. The foam waits until the water has landed.
class WaterTool : public GroomingActivityShower {
public:
    static constexpr const char* LOOP_TAG = "ShowerLoop";
    static constexpr const char* LOOP_SFX = "Tobik_KT_SFX_Activity_Bath_HandsWashing_Water_LOOP";
    static constexpr const char* SHOWER_START_SFX =
        "Tobik_KT_SFX_Activity_Bath_HandsWashing_Water_LOOP_START";
    static constexpr const char* SHOWER_END_SFX = "Tobik_KT_SFX_Activity_Bath_HandsWashing_Water_LOOP_END";

    static void Describe(engine::Type<WaterTool>& type) { type.Inherits<GroomingActivityShower>(); }
    WaterTool() { m_HandleMultipleTouch = true; }
    void DisableShowerHead() { SetUsable(false); }
    void EnableShowerHead() { SetUsable(true); }

    void OnFrame() override;
    bool OnToolTouchBegin(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    void OnWaterIntroCompleted() override {}
    void OnWaterIntroEventReached() override { PlayFoam(); }
};

// The hand shower. It is mirrored so that its head always points at the character.
class CustomActivityShower : public WaterTool {
public:
    static constexpr float TOUCH_DRAG_DEPTH = -8;

    static void Describe(engine::Type<CustomActivityShower>& type);
    void MoveBackToStartPosition();

    void OnCreate() override;
    void OnFrame() override;
    bool OnToolTouchBegin(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    void Move(engine::Vector3 position) override;

private:
    void SetFacingRight(bool isRight);

    engine::Ref<engine::Collider> m_LimitZone;
    engine::Vector3 m_ConfiguredOffset{0}; // of its drops, while it faces left
};

// The tap of a washbasin doesn't move with the finger.
class Tap final : public WaterTool {
public:
    static void Describe(engine::Type<Tap>& type) { type.Inherits<WaterTool>(); }

protected:
    void Move(engine::Vector3) override {}
};

} // namespace Plumo
