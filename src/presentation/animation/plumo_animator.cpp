/*
 * Plays clips by name on a ClipPlayer and handles repetition, the queue and the end callbacks
 * itself, while the player runs each clip just once. WithClipEvents gives clips an event at time 0
 * and one at their length; these lead to OnAnimationClipStart and OnAnimationClipEnd, which repeat
 * or reverse the clip or take the next from the queue. When the queue is empty, the default clips
 * can fill the gap. Observers hear of clips that start and end through Notify. Names go through
 * SlotOf before they reach the player, because clips added at run time are kept in placeholder
 * slots. OnCreate finds the player and has to run before anything is played.
 */
#include "presentation/animation/plumo_animator.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"

#include <algorithm>
#include <cmath>

namespace PlumoStudios::PlumoAnimations {

using namespace engine;

REGISTER_TYPE(PlumoAnimator)

static constexpr const char *CLIP_START = "OnAnimationClipStart", *CLIP_END = "OnAnimationClipEnd";

void PlumoAnimator::Describe(Type<PlumoAnimator>& type) {
    type.Inherits<Subject>();
    type.Requires<ClipPlayer>();
    type.Field("m_DefaultAnimations", &PlumoAnimator::m_DefaultAnimations);
    type.Field("m_PlayDefaultAtRandom", &PlumoAnimator::m_PlayDefaultAtRandom);
    type.Field("m_WrapMode", &PlumoAnimator::m_WrapMode);
    type.Field("m_PlayAutomatically", &PlumoAnimator::m_PlayAutomatically);
    type.Field("m_OnEnabledAnimation", &PlumoAnimator::m_OnEnabledAnimation);
    type.Field("m_CrossFadeDuration", &PlumoAnimator::m_CrossFadeDuration);
    type.Field("m_Speed", &PlumoAnimator::m_Speed);
    // Registered under the same names that WithClipEvents writes into the events.
    type.Method(CLIP_START, &PlumoAnimator::OnAnimationClipStart);
    type.Method(CLIP_END, &PlumoAnimator::OnAnimationClipEnd);
}

static SceneObject* FindRoot(SceneObject& object) {
    // Tests the object itself first and then goes down child by child, so the first match in
    // depth-first order wins.
    if (Plumo::EqualsIgnoringCase(object.Name(), "Root")) return &object;
    for (SceneObject* child : object.Children())
        if (SceneObject* root = FindRoot(*child)) return root;
    return nullptr;
}

void PlumoAnimator::OnCreate() {
    m_Animator = FindComponent<ClipPlayer>();
    // Kept apart because m_WrapMode changes with the parameters of each clip; ResetWrapMode
    // returns to this value.
    m_InitialWrapMode = m_WrapMode;
    m_RootTransform = FindRoot(Owner());
    // Passes a copy of the list, because AddClip changes the player's clips while the loop runs.
    SetAnimationController(std::vector(m_Animator->Clips()));
    // The parameter is taken by value, so the member can be moved out here and is filled again
    // inside.
    SetIdleAnimations(std::move(m_DefaultAnimations));
    SetOnEnabledAnimation(m_OnEnabledAnimation);
    if (IsRuntimeControllerNull()) Log::Warning("There are no AnimationControllers on " + Component::Name());
    if (!m_RootTransform)
        Log::Warning("Could not find root. PlumoAnimators expecting root transform named Root");
}

void PlumoAnimator::OnEnable() {
    if (m_OnEnabledAnimation)
        PlayOnEnableAnimation();
    else if (m_PlayAutomatically)
        PlayDefaultAnimation();
}

void PlumoAnimator::OnDisable() {
    // The name is not cleared, so that OnDestroy can still report it afterwards.
    if (!m_LastAnimationName.empty()) Notify(ON_ANIMATION_ENDED, m_LastAnimationName);
    Stop();
}

void PlumoAnimator::OnDestroy() {
    if (!m_LastAnimationName.empty()) Notify(ON_ANIMATION_DESTROYED, m_LastAnimationName);
    Subject::OnDestroy();
}

void PlumoAnimator::Notify(const char* key, const std::string& name) {
    NotifyObservers(Value::Record(Plumo::sNotification(key, {&Owner(), name})));
}

// --- Playing

void PlumoAnimator::Play(const std::string& name, sAnimationParameters parameters) {
    if (name.empty()) return;
    if (!HasAnimation(name))
        Log::Warning("\"" + name + "\" doesn't exist in the clip player of \"" + Component::Name() + "\"");
    if (parameters.Queue) {
        if (!HasAnimation(name)) return; // a missing clip would never end
        m_AnimationQueue.push_back({name, std::move(parameters)});
        // An idle animator has no clip whose end would fetch the new entry, so it is started here.
        if (!m_IsPlaying || (m_PlayAutomatically && !IsPlayingDefaultAnimation())) PlayNextAnimation();
        return;
    }
    // Emptied so that PlayAnimation takes the clip for a new one and announces it even if the same
    // clip is played again. The old name travels in the parameters, for the notification that it
    // has ended.
    const std::string previous = std::exchange(m_LastAnimationName, {});
    // Comes before the callback below, so that a clip queued by the callback is kept.
    if (parameters.ClearQueue) m_AnimationQueue.clear();
    if (m_IsPlaying) CallClipEnded(previous, false);
    parameters.LastAnimationName = previous;
    PlayAnimation(name, std::move(parameters));
}

void PlumoAnimator::PlayAnimation(const std::string& name, sAnimationParameters parameters) {
    // Stays false when the clip is missing, so nothing is waited for that could never end.
    m_IsPlaying = false;
    if (name.empty() || !m_Animator->HasClip(SlotOf(name))) return;
    m_IsPlaying = true;
    // Has to come before the parameters are applied, or it would undo their wrap mode.
    ResetWrapMode();
    if (parameters.Speed) SetSpeed(*parameters.Speed);
    // Stored by clip name: a new callback replaces the one that the same clip had before.
    if (parameters.ClipEndedCallback) m_OnClipEnded[name] = parameters.ClipEndedCallback;
    if (parameters.WrapMode) m_WrapMode = *parameters.WrapMode;
    const float fade = parameters.CrossFade ? parameters.CrossFadeDuration.value_or(m_CrossFadeDuration) : 0;

    // Copied before m_LastAnimationName is overwritten. Play passes the previous name in the
    // parameters; for a clip from the queue, the member still holds it.
    const std::string ended =
        parameters.LastAnimationName.empty() ? m_LastAnimationName : parameters.LastAnimationName;
    const bool isOther = m_LastAnimationName != name;
    m_LastAnimationName = name;
    m_LastAnimationParameters = std::move(parameters);
    Start(fade);
    // A loop comes through here with the same name and stays silent, so observers hear of a
    // looping clip once and not at each round.
    if (!isOther) return;
    if (!ended.empty()) Notify(ON_ANIMATION_ENDED, ended);
    Notify(ON_PLAY_ANIMATION, name);
}

// A ping-pong clip may be playing backwards: the next clip has to play forwards.
void PlumoAnimator::ResetWrapMode() {
    // Done before the wrap mode is reset, since afterwards the test could no longer tell that the
    // last clip was a ping-pong one.
    if (m_WrapMode == eWrap::PING_PONG) m_Speed = std::abs(m_Speed);
    m_WrapMode = m_InitialWrapMode;
}

// The clip from its beginning, or from its end when it goes backwards.
void PlumoAnimator::Start(float fade) {
    const std::string& slot = SlotOf(m_LastAnimationName);
    m_Animator->Stop();
    ClipPlayer::State& state = (*m_Animator)[slot];
    // The player must not loop by itself, because OnAnimationClipEnd decides after each round
    // whether to repeat or to go on with the queue.
    state.Wrap = eWrap::ONCE;
    state.Speed = m_Speed;
    // At speed -1, a clip of 2 seconds starts at time 2 and runs down to 0.
    state.Time = m_Speed < 0 ? state.Length() : 0;
    m_Animator->CrossFade(slot, fade);
}

void PlumoAnimator::PlayNextAnimation() {
    if (m_AnimationQueue.empty()) {
        // Has to be cleared first: the default clip goes through the queue, and Play starts a
        // queued clip at once when nothing is playing.
        m_IsPlaying = false;
        if (m_PlayAutomatically) PlayDefaultAnimation();
        return;
    }
    // Taken out before it is played, because observers notified by PlayAnimation may change the
    // queue.
    const Queued next = std::move(m_AnimationQueue.front());
    m_AnimationQueue.pop_front();
    PlayAnimation(next.Name, next.Parameters);
}

void PlumoAnimator::PlayAnimationClip(const ClipPtr& clip, sAnimationParameters parameters,
                                      bool autoAddMissingClips) {
    if (!clip) return;
    if (autoAddMissingClips && !HasAnimation(clip->Name)) AddAnimationClip(clip);
    // Tested again, because AddAnimationClip gives up when no slot is free.
    if (HasAnimation(clip->Name)) PlayAnimation(clip->Name, std::move(parameters));
}

void PlumoAnimator::PlayDefaultAnimation() {
    if (m_DefaultAnimationNames.empty()) return;
    // Without this, the default clip would inherit the wrap mode of the clip before it, as
    // m_WrapMode is passed on below.
    ResetWrapMode();
    const size_t count = m_DefaultAnimationNames.size();
    const size_t index =
        m_PlayDefaultAtRandom ? size_t(Random::Int(0, int(count))) : m_DefaultAnimationIndex % count;
    // Three clips played in order give the indexes 0, 1, 2 and then 0 again.
    if (!m_PlayDefaultAtRandom) m_DefaultAnimationIndex = (index + 1) % count;
    Play(m_DefaultAnimationNames[index], {.Queue = true, .Speed = m_Speed, .WrapMode = m_WrapMode});
}

void PlumoAnimator::PlayOnEnableAnimation() {
    if (m_OnEnabledAnimation) Play(m_OnEnabledAnimation->Name);
}

void PlumoAnimator::Stop(const sAnimationParameters& parameters) {
    // Neither calls the end callbacks nor notifies observers; OnDisable sends its notification
    // itself. Together with the queue, the waiting callbacks are dropped.
    m_IsPlaying = false;
    if (parameters.ClearQueue) {
        m_AnimationQueue.clear();
        m_OnClipEnded.clear();
    }
    if (m_Animator) m_Animator->Stop();
}

void PlumoAnimator::SetSpeed(float speed) {
    m_Speed = speed;
    // A clip that is playing changes speed at once; otherwise the value waits for the next Start.
    if (ClipPlayer::State* state = m_IsPlaying ? m_Animator->Find(SlotOf(m_LastAnimationName)) : nullptr)
        state->Speed = speed;
}

bool PlumoAnimator::IsPlaying(const std::string& name) const { return m_Animator->IsPlaying(SlotOf(name)); }

bool PlumoAnimator::IsPlayingDefaultAnimation() const {
    return std::ranges::any_of(m_DefaultAnimationNames,
                               [this](const std::string& name) { return IsPlaying(name); });
}

// --- Clip events, raised when a clip reaches its beginning or its end

void PlumoAnimator::OnAnimationClipStart() {
    // A clip that plays backwards ends at its beginning.
    if (m_WrapMode != eWrap::PING_PONG) return OnAnimationClipEnd();
    // Turns a ping-pong clip forwards again. At speed 2 it runs at 2 to its end, at -2 back to its
    // beginning, and from here at 2 once more.
    SetSpeed(std::abs(m_LastAnimationParameters.Speed.value_or(m_Speed)));
    Start(0);
}

void PlumoAnimator::OnAnimationClipEnd() {
    // Copied, because the calls below may overwrite or clear the member.
    const std::string name = m_LastAnimationName;
    // Both modes repeat only as long as the queue is empty. A waiting clip takes over at the next
    // end of a round.
    const bool isRepeating = m_WrapMode == eWrap::LOOP || m_WrapMode == eWrap::PING_PONG;
    if (!isRepeating) {
        m_IsPlaying = false;
    } else if (m_AnimationQueue.empty()) {
        if (m_WrapMode == eWrap::LOOP) return PlayAnimation(name, m_LastAnimationParameters);
        SetSpeed(-m_Speed);
        return Start(0);
    }
    if (!name.empty()) {
        // Called before the next clip is fetched, so a clip that the callback queues can follow
        // directly.
        CallClipEnded(name, true);
        // After a clip with CLAMP nothing follows by itself, not even a queued clip.
        if (m_WrapMode != eWrap::CLAMP) PlayNextAnimation();
    }
    // If another clip is playing by now, PlayAnimation has already reported the end of this one.
    // The name is cleared only when nothing followed.
    if (m_IsPlaying || name.empty()) return;
    m_LastAnimationName.clear();
    Notify(ON_ANIMATION_ENDED, name);
}

void PlumoAnimator::CallClipEnded(const std::string& name, bool isOver) {
    const auto found = m_OnClipEnded.find(name);
    if (found == m_OnClipEnded.end()) return;
    // Copied, because the entry is erased before the call and the callback may register a new one
    // for the same clip.
    const sAnimationParameters::ClipEnded callback = found->second;
    // After an interruption the entry stays, so the callback is called again when the clip next
    // ends.
    if (isOver) m_OnClipEnded.erase(found);
    if (callback.IsAlive()) callback(name);
}

// --- Clips

PlumoAnimator::ClipPtr PlumoAnimator::WithClipEvents(const ClipPtr& clip) {
    const auto has = [&](const char* method) {
        return std::ranges::count(clip->Events, method, &Clip::Event::Method) > 0;
    };
    // A clip that has both events is used as it is, so adding it again does not double them.
    if (has(CLIP_START) && has(CLIP_END)) return clip;
    auto copy = std::make_shared<Clip>(*clip); // others may play it without an animator
    if (!has(CLIP_START)) copy->Events.push_back({0, CLIP_START, {}});
    if (!has(CLIP_END)) copy->Events.push_back({copy->Length, CLIP_END, {}});
    copy->Complete();
    return copy;
}

void PlumoAnimator::SetAnimationController(const std::vector<ClipPtr>& clips) {
    for (const ClipPtr& clip : clips) m_Animator->AddClip(WithClipEvents(clip));
}

void PlumoAnimator::SetIdleAnimations(std::vector<ClipPtr> clips) {
    m_DefaultAnimations = std::move(clips);
    m_DefaultAnimationNames.clear();
    for (const ClipPtr& clip : m_DefaultAnimations) {
        // A null clip keeps its place as an empty name, which Play ignores.
        m_DefaultAnimationNames.push_back(clip ? clip->Name : "");
        if (clip && !m_Animator->HasClip(clip->Name)) m_Animator->AddClip(WithClipEvents(clip));
    }
}

void PlumoAnimator::SetOnEnabledAnimation(ClipPtr clip) {
    m_OnEnabledAnimation = std::move(clip);
    // Before OnCreate there is no player; OnCreate calls this again with the stored clip.
    if (m_OnEnabledAnimation && m_Animator) m_Animator->AddClip(WithClipEvents(m_OnEnabledAnimation));
}

const std::string& PlumoAnimator::SlotOf(const std::string& name) const {
    const auto found = m_RuntimeOverrideTriggers.find(name);
    // May return the argument itself, so the reference must not outlive the name passed in.
    return found == m_RuntimeOverrideTriggers.end() ? name : found->second;
}

void PlumoAnimator::AddAnimationClip(const ClipPtr& clip) {
    if (!clip) return;
    const auto isPlaceholder = [](const ClipPtr& known) {
        return known->Name.find(RUNTIME_CLIP_NAME_PREFIX) != std::string::npos;
    };
    // The player's own placeholder clips set the number of slots: their names contain the prefix.
    const auto count = std::ranges::count_if(m_Animator->Clips(), isPlaceholder);
    std::string slot = SlotOf(clip->Name); // a clip of the same name is replaced
    // Looks for the first slot that no other name holds. With three placeholders and slot 0 taken,
    // slot 1 is chosen. A clip that already has a slot skips the loop.
    for (int i = 0; i < count && slot == clip->Name; ++i) {
        const std::string free = Plumo::Format(RUNTIME_CLIP_NAME_FORMAT, i);
        const auto holds = [&](const auto& taken) { return taken.second == free; };
        if (std::ranges::none_of(m_RuntimeOverrideTriggers, holds)) slot = free;
    }
    if (slot == clip->Name)
        return Log::Warning(Plumo::Format("All runtime AnimationClip slots are full (>= {0}). Please remove "
                                          "some unused runtime AnimationClips (or "
                                          "reimport with a larger \"Custom Animation Count\" value).",
                                          int(count)));
    m_RuntimeOverrideTriggers[clip->Name] = slot;
    m_Animator->AddClip(WithClipEvents(clip), slot);
}

void PlumoAnimator::RemoveAnimationClip(const std::string& name) {
    const auto found = m_RuntimeOverrideTriggers.find(name);
    // Clips that came with the player have no entry here and cannot be removed.
    if (found == m_RuntimeOverrideTriggers.end()) return;
    m_Animator->Stop(found->second);
    // The clip itself stays in the player; its slot becomes free for the next AddAnimationClip.
    m_RuntimeOverrideTriggers.erase(found);
}

PlumoAnimator::ClipPtr PlumoAnimator::GetAnimationClip(const std::string& name, bool inChildren) const {
    if (const ClipPlayer::State* state = name.empty() ? nullptr : m_Animator->Find(SlotOf(name)))
        return state->GetClip();
    // The search skips this animator, whose own clips were tried above.
    if (inChildren)
        for (const PlumoAnimator* other : Owner().FindAllInChildren<PlumoAnimator>())
            if (ClipPtr clip = other == this ? nullptr : other->GetAnimationClip(name)) return clip;
    return nullptr;
}

float PlumoAnimator::GetAnimationClipLength(const std::string& name) const {
    const ClipPtr clip = GetAnimationClip(name);
    // An unknown clip has length 0, so callers can't tell it from an empty one.
    return clip ? clip->Length : 0;
}

void PlumoAnimator::ToggleRoot(bool isActive) {
    if (m_RootTransform) m_RootTransform->SetActive(isActive);
}

} // namespace PlumoStudios::PlumoAnimations
