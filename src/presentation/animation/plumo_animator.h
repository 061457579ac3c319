#pragma once
// Plays a character's named clips. Idle clips follow each other automatically; other clips interrupt them or are
// queued.
//
//     animator.Play("Wave");                       now
//     animator.Play("Yawn", {.Queue = true});      when the idle clip that plays has ended
//
// Observers get an sNotification, with the object and the clip's name, when a clip begins and when it has ended. The
// clips are those of the clip player on the same object; this component decides whether they loop. Clips that are only
// known at run time replace placeholders, which content names "Custom000", "Custom001" and so on.
#include "core/patterns/observer.h"
#include "engine/animation/clip_player.h"

#include <deque>
#include <map>
#include <optional>

namespace PlumoStudios::PlumoAnimations {

class PlumoAnimator;

struct sAnimationParameters {
    using ClipEnded = engine::Callback<const std::string&>; // called with the clip's name

    bool CrossFade = false;                 // blends from the present pose
    std::optional<float> CrossFadeDuration; // seconds; the animator's own otherwise
    bool Queue = false;                     // waits for the end of an idle clip, but interrupts others
    std::optional<float> Speed;             // below 0: backwards, from its end. Later clips keep it
    std::optional<engine::eWrap> WrapMode;
    bool ClearQueue = true;             // when it interrupts or stops
    ClipEnded ClipEndedCallback = {};   // also when it is interrupted
    std::string LastAnimationName = {}; // written by Play: what it replaces
};

class PlumoAnimator final : public Plumo::Subject {
public:
    static constexpr const char* ON_PLAY_ANIMATION = "ON_PLAY_ANIMATION";
    static constexpr const char* ON_ANIMATION_ENDED = "ON_ANIMATION_ENDED";
    static constexpr const char* ON_ANIMATION_DESTROYED = "ON_ANIMATION_DESTROYED";
    static constexpr std::string_view RUNTIME_CLIP_NAME_PREFIX = "Custom";
    static constexpr std::string_view RUNTIME_CLIP_NAME_FORMAT = "Custom{0:D3}";
    using ClipPtr = std::shared_ptr<engine::Clip>;

    static void Describe(engine::Type<PlumoAnimator>& type);

    void Play(const std::string& name, sAnimationParameters parameters = {});
    // Plays at once, without the queue.
    void PlayAnimationClip(const ClipPtr& clip, sAnimationParameters parameters = {},
                           bool autoAddMissingClips = true);
    void PlayDefaultAnimation();
    void PlayOnEnableAnimation();
    void Stop(const sAnimationParameters& parameters = {});
    void PauseAnimation() { m_Animator->SetEnabled(false); } // the pose freezes
    void ResumeAnimation() { m_Animator->SetEnabled(true); }

    bool IsPlaying() const { return m_IsPlaying; }
    bool IsPlaying(const std::string& name) const;
    const std::string& CurrentAnimation() const { return m_LastAnimationName; } // empty: none
    const sAnimationParameters& CurrentParameters() const { return m_LastAnimationParameters; }
    float Speed() const { return m_Speed; }
    void SetSpeed(float speed);
    engine::eWrap CurrentWrapMode() const { return m_WrapMode; }
    void SetCurrentWrapMode(engine::eWrap mode) { m_WrapMode = mode; }
    bool PlayAutomatically() const { return m_PlayAutomatically; }
    void SetPlayAutomatically(bool isAutomatic) { m_PlayAutomatically = isAutomatic; }

    // --- Clips
    const std::vector<ClipPtr>& DefaultAnimations() const { return m_DefaultAnimations; }
    const ClipPtr& OnEnabledAnimation() const { return m_OnEnabledAnimation; }
    bool IsRuntimeControllerNull() const { return !m_Animator || m_Animator->Clips().empty(); }
    void SetIdleAnimations(std::vector<ClipPtr> clips);
    void SetIdleAnimations(std::vector<std::string> names) { m_DefaultAnimationNames = std::move(names); }
    void SetOnEnabledAnimation(ClipPtr clip);   // played when the object is enabled, instead of idle clips
    void AddAnimationClip(const ClipPtr& clip); // replaces the first free placeholder
    void RemoveAnimationClip(const std::string& name);
    bool HasAnimation(const std::string& name) const { return GetAnimationClip(name) != nullptr; }
    bool HasAnimationClip(const ClipPtr& clip) const { return clip && HasAnimation(clip->Name); }
    // Null when there is none.
    ClipPtr GetAnimationClip(const std::string& name, bool inChildren = false) const;
    const std::vector<ClipPtr>& AllAnimations() const { return m_Animator->Clips(); }
    const std::vector<ClipPtr>& GetAnimationClips() const { return AllAnimations(); }
    void SetAnimationController(const std::vector<ClipPtr>& clips); // each replaces the one of its name
    float GetAnimationClipLength(const std::string& name) const;

    // --- The object that content names "Root"
    bool IsRootActive() const { return !m_RootTransform || m_RootTransform->IsActiveSelf(); }
    void ToggleRoot(bool isActive);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct Queued {
        std::string Name;
        sAnimationParameters Parameters;
    };
    void PlayAnimation(const std::string& name, sAnimationParameters parameters);
    void PlayNextAnimation();
    void ResetWrapMode();
    void Start(float fade);
    bool IsPlayingDefaultAnimation() const;
    void OnAnimationClipStart();
    void OnAnimationClipEnd();
    void CallClipEnded(const std::string& name, bool isOver);
    void Notify(const char* key, const std::string& name);
    const std::string& SlotOf(const std::string& name) const;
    static ClipPtr WithClipEvents(const ClipPtr& clip);

    std::vector<ClipPtr> m_DefaultAnimations;
    bool m_PlayDefaultAtRandom = false, m_PlayAutomatically = true;
    engine::eWrap m_WrapMode = engine::eWrap::ONCE, m_InitialWrapMode = engine::eWrap::ONCE;
    ClipPtr m_OnEnabledAnimation;
    float m_CrossFadeDuration = 0.1f, m_Speed = 1;

    engine::Ref<engine::ClipPlayer> m_Animator;
    engine::Ref<engine::SceneObject> m_RootTransform;
    std::vector<std::string> m_DefaultAnimationNames;
    size_t m_DefaultAnimationIndex = 0;
    std::map<std::string, std::string> m_RuntimeOverrideTriggers; // by clip: its placeholder
    std::deque<Queued> m_AnimationQueue;
    std::map<std::string, sAnimationParameters::ClipEnded> m_OnClipEnded;
    std::string m_LastAnimationName;
    sAnimationParameters m_LastAnimationParameters;
    bool m_IsPlaying = false;
};

} // namespace PlumoStudios::PlumoAnimations
