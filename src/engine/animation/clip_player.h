#pragma once
// Plays clips on its object, one at a time.
//
//     player.Play("appear");
//     player.Queue("idle");
//     player["walk"].Speed = -1;
//
// In content: { "type": "ClipPlayer", "m_Clip": "Clips/Idle", "m_Clips": ["Clips/Walk", { "name": "bob", "curves": ... }] },
// the default clip and the others; that one plays by itself unless "m_IsAutomatic" is false.
//
// Guarantees:
// - IsPlaying is true from the call on. The next frame shows the clip's first pose; from then on its time advances.
// - Play does nothing when that clip is playing already. It starts at the clip's Time, which stopping and ending reset
//   to 0; set Time before to start elsewhere.
// - A clip that plays ONCE ends at either end and keeps its last pose. A clamped one waits there, still playing, and
//   moves again when its speed changes sign. With speed 0 it stands still, but counts as playing.
// - Events fire when time passes them, in either direction, but not at the time from which it started. Setting Time fires
//   none. When an event at the end fires, the clip has already stopped, so that the handler may play another one.
// - A disabled player, and one on an inactive object, keeps clip, time and "is playing".
#include "engine/animation/clip.h"
#include "engine/objects/component.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// What a track of a clip writes.
struct ClipTarget {
    enum class eKind : uint8_t { POSITION, ROTATION, SCALE, ACTIVE, FIELD, TEXT };
    const Clip::Track* Track = nullptr;
    Ref<Object> Holder; // the scene object or component
    eKind Kind = eKind::FIELD;
    const FieldInfo* Field = nullptr;
    int Channel = 0, Channels = 1; // which of its numbers
    size_t ShownText = size_t(-1); // the index in Track->Texts
    Vector4 From{0};               // the values at the beginning of a cross-fade
};

class ClipPlayer : public Component {
public:
    // How a player plays one of its clips. Lives as long as the player.
    struct State {
        float Speed = 1;
        float Time = 0;
        eWrap Wrap = eWrap::ONCE;
        const std::shared_ptr<Clip>& GetClip() const { return m_Clip; }
        float Length() const { return m_Clip->Length; }

    private:
        friend class ClipPlayer;
        void Rewind() {
            Time = 0;
            m_IsReturning = false;
        }
        std::shared_ptr<Clip> m_Clip;
        std::vector<ClipTarget> m_Targets; // found once, when it is first shown
        bool m_IsBound = false;
        bool m_IsReturning = false; // on the way back of a ping-pong
    };

    static void Describe(Type<ClipPlayer>& type);
    ClipPlayer();
    ~ClipPlayer() override;

    // The default clip, or one by name. False, and nothing changes, when there is none.
    bool Play();
    bool Play(std::string_view name);
    // Plays it after the current clip and those queued before; at once when nothing plays.
    bool Queue(std::string_view name);
    // Plays it, and blends from the present pose to the clip within that time.
    bool CrossFade(std::string_view name, float seconds = 0.3f);
    void Stop(); // and clears the queue
    void Stop(std::string_view name);
    void Rewind(); // all clips to time 0
    void Rewind(std::string_view name);
    void Sample();                      // shows the clip that plays at its time, now
    void Sample(std::string_view name); // the same with another clip, without playing it

    bool IsPlaying() const { return m_Current != nullptr; }
    bool IsPlaying(std::string_view name) const;
    const State* Current() const { return m_Current; }

    // --- Clips
    bool HasClip(std::string_view name) const { return Find(name) != nullptr; }
    State* Find(std::string_view name) const;       // null when there is none
    State& operator[](std::string_view name) const; // throws KeyNotFound
    // Adds it under its own name, or another one. Replaces a clip of that name, which stops.
    void AddClip(std::shared_ptr<Clip> clip);
    void AddClip(std::shared_ptr<Clip> clip, std::string name);
    const std::vector<std::shared_ptr<Clip>>& Clips() const { return m_Clips; } // besides the default one
    const std::shared_ptr<Clip>& DefaultClip() const { return m_Clip; }
    void SetDefaultClip(std::shared_ptr<Clip> clip) { m_Clip = std::move(clip); }

    // Plays the default clip whenever the player is enabled and nothing plays.
    bool IsAutomatic() const { return m_IsAutomatic; }
    void SetAutomatic(bool automatic) { m_IsAutomatic = automatic; }

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    friend class ClipPlayers;
    void Begin(State& state, float fade);
    void End(); // of the clip that plays; the next one in the queue begins
    void Step(float seconds);
    void Fire();
    void Bind(State& state) const;
    void Show(State& state, float time);
    void PlayAutomatically();

    std::shared_ptr<Clip> m_Clip;
    std::vector<std::shared_ptr<Clip>> m_Clips;
    bool m_IsAutomatic = true;

    mutable std::vector<std::unique_ptr<State>> m_States; // made when first asked for
    State* m_Current = nullptr;
    std::vector<State*> m_Queue;
    bool m_NeedsFirstPose = false; // the current clip has begun, but isn't shown yet
    bool m_HasPlayed = false;
    uint32_t m_Changes = 0;             // counts starts and stops, to notice those by event handlers
    float m_Fade = 0, m_FadeLength = 0; // seconds of a cross-fade
    uint32_t m_Index = 0;               // in the list of enabled players
};

} // namespace engine
