#pragma once
// The stars of a constellation: joined like other dots (dots_controller.h), and also by a tap on the next one.
//
// The first dot of a layout is a hidden start point; the others are stars. The start point lies under the first star, so that
// a touch there begins the chain.
#include "activities/bedtime/dots/dots_controller.h"
#include "core/time/timer.h"
#include "engine/objects/vectors.h"
#include "flow/reminder.h"

namespace Plumo {

class DotHint;
class DragHint;

// A star with a sprite for each state. Its optional clips: NEXT_CLIP for the next star, IDLE_CLIP for all others, TAPPED_CLIP
// for a touch on a star that isn't next.
class CustomDot final : public Dot {
public:
    enum class eDotState { ToBeLight, Dark, Light };
    static constexpr const char *STAR_ON = "StarOn", *STAR_OFF = "StarOff", *STAR_TO_BE = "StarNextOn";
    static constexpr const char *NEXT_CLIP = "call", *IDLE_CLIP = "rest", *TAPPED_CLIP = "poked";

    static void Describe(engine::Type<CustomDot>& type);

    eDotState State() const { return m_State; }
    void SetState(eDotState state);

    void OnTouched() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnCreate() override;

private:
    engine::Ref<DotHint> m_DotHint; // pulses while the star is the next one
    eDotState m_State = eDotState::Dark;
};
ENUM_NAMES(CustomDot::eDotState, ToBeLight, Dark, Light)

// Accepts a finger while others are down.
class CustomDotCursor final : public DotCursor {
public:
    static void Describe(engine::Type<CustomDotCursor>& type) { type.Inherits<DotCursor>(); }
    void OnCreate() override;
};

// Notifies its observers of the constellation's name, DOT_TOUCHED for each star that another one follows, and MINI_GAME_OVER.
class CustomDotsController final : public DotsController {
public:
    static constexpr const char* DOT_TOUCHED = "TouchingDots";
    static constexpr engine::Color YELLOW_LINE{1, 1, 0, 1};
    static constexpr engine::Color BLUE_LINE{118 / 255.0f, 125 / 255.0f, 175 / 255.0f, 175 / 255.0f};
    static constexpr float FADED_LINE_Z_POSITION = -0.5f, LINE_Z_POSITION = -2;

    static void Describe(engine::Type<CustomDotsController>& type);
    CustomDotsController();

    void SetConstellation(const std::string& name); // once
    const std::string& CurrentConstellation() const { return m_CurrentConstellation; }
    void OnBegin();
    CustomDot* HintDot() const { return m_NextDot.Get(); } // the next star

    void OnFrame() override;

protected:
    void OnDotTouched() override;
    void OnDotTouched(Dot* dot) override;
    void OnFinished() override;

private:
    void HideStars();
    void SpawnLines();
    void AddLine(const std::string& prefabPath, const engine::Color& color, float z, int from, int to);
    void AddLastLine(const engine::Color& color);
    void StartDrag();

    std::string m_PathToPrefabs; // prefix of the layouts' paths
    std::string m_PathToFadedLinePrefab, m_PathToLinePrefab;
    engine::Ref<DragHint> m_HintObject;
    engine::Ref<CustomDot> m_NextDot;
    std::string m_CurrentConstellation;
    Reminder m_InactivityTimerVO;
    Timer m_DragHint{1.25f};
};

} // namespace Plumo
