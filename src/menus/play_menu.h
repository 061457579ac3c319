#pragma once
// The house map: four rooms with the four activities of this evening's routine. New icons appear one after another, while the
// storyteller says their names. Completed activities get a checkmark, rooms without open activities grow dark, and the last
// activity is followed by the farewell film.
#include "flow/activity_icon.h"
#include "flow/state_machine.h"
#include "flow/view.h"

#include "core/time/stoppable_coroutine.h"
#include "core/time/timer.h"
#include "engine/objects/template.h"

namespace Plumo {

class PlumoSprite;
class SingleAnimationWrapper;
class PlayMenuContext;

// Starts its activity. If that is completed, a tap only plays its name.
class PlayMenuIcon final : public ActivityIcon {
public:
    static void Describe(engine::Type<PlayMenuIcon>& type);
    void SetActivity(TobikKT::ActivityRef activity) override;

    void OnCreate() override;
    bool OnButtonDown() override;
    void OnButtonUp() override;
    void OnButtonCancel() override;
    void OnButtonFire() override;

private:
    void SetPressed(bool isPressed);
    void ShowCheckmark();

    engine::Ref<PlumoSprite> m_Checkmark;
    engine::Ref<engine::SceneObject> m_Shadow;
    SoundClip m_SFX;
};

class PlayMenuView final : public View {
public:
    static void Describe(engine::Type<PlayMenuView>& type);
    bool ComingFromMainMenu() const { return m_IsComingFromMainMenu; }
    void OnViewLoaded(const engine::Table& parameters) override;
    void StartOpeningSequence() override;
    void OnViewClosed() override;

private:
    engine::Ref<PlayMenuContext> m_PlayMenuContext;
    bool m_IsComingFromMainMenu = false;
};

class PlayMenuContext final : public CustomContext {
public:
    static void Describe(engine::Type<PlayMenuContext>& type);
    engine::SceneObject* Anchor(const TobikKT::Activity& activity) const; // the parent of its icon
    engine::SceneObject* Overlay(TobikKT::eRooms room) const;

    engine::Table CurrentParameters; // the view's
    std::shared_ptr<engine::Template> m_PlayMenuIconPrefab;

private:
    engine::Ref<engine::SceneObject> m_ActivityIconsRootObject;
    std::vector<engine::Ref<engine::SceneObject>> m_RoomOverlays;
};

class PlayMenuState : public CustomState {
public:
    static void Describe(engine::Type<PlayMenuState>& type);
    void OnCreate() override { SetStateId(m_PlayMenuStateId); }

protected:
    PlayMenuContext& Context() const;
    void PlaceIcons(bool isNewRoutine);
    virtual void PlaceIconsDone();
    void CloseLightOnCompletedRooms();
    void FadeLightOnNewlyCompletedRooms();
    virtual void FadeRoomDone() {}

private:
    PlayMenuIcon* CreateIcon(const TobikKT::ActivityRef& activity);
    void PunchStart(engine::Ref<PlayMenuIcon> icon);
    void PunchEnd();
    void OnRoomFaded(engine::SceneObject* faded);

    std::string m_PlayMenuStateId;
    int m_StartedIcons = 0, m_PlacedIcons = 0, m_ExpectedIcons = 0; // icons that appear one after another
    int m_FadingRooms = 0;
    std::vector<engine::Ref<PlayMenuIcon>> m_CurrentIconList;
};

class PlayMenuIntroState final : public PlayMenuState {
public:
    void OnBegin() override;
    std::string GetNextStateId() const override { return "DEFAULT_STATE"; }

protected:
    void PlaceIconsDone() override;
    void FadeRoomDone() override { m_IsDone = true; }

private:
    engine::Routine PresentIcons();
};

class PlayMenuReturnFromGameState final : public PlayMenuState {
public:
    static void Describe(engine::Type<PlayMenuReturnFromGameState>& type);
    bool IsFadedIn() const { return m_FadeFromGameDone; }
    void OnBegin() override;
    std::string GetNextStateId() const override;

protected:
    void PlaceIconsDone() override;
    void FadeRoomDone() override;

private:
    void OnFadedIn(engine::SceneObject* faded);
    void Praise();
    void OnStarsEnded(const engine::Value&);
    void OnVoiceEnded();
    void FinishIfDone();

    engine::Ref<SingleAnimationWrapper> m_StarAnimation;
    bool m_PlaceIconsDone = false, m_FadeFromGameDone = false, m_FadeRoomDone = false, m_VODone = false;
};

// Waits until the child chooses an activity. As a hint, the icons pulse from time to time.
class PlayMenuDefaultState final : public PlayMenuState {
public:
    PlayMenuDefaultState();
    void OnBegin() override;
    void UpdateState() override { m_HintTimer.Update(); }

private:
    void TimerExpired();
    Timer m_HintTimer;
};

class PlayMenuRewardState final : public PlayMenuState {
public:
    void OnBegin() override;

private:
    engine::Routine PlayMovie();
};

} // namespace Plumo
