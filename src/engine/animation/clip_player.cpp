#include "engine/animation/clip_player.h"

#include "engine/objects/clock.h"
#include "engine/objects/content.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(ClipPlayer)

// All enabled players, in the order in which they were enabled, and their updates in each frame. A disabled player leaves
// a null entry until the next frame, so that event handlers may enable and disable players during the loop.
class ClipPlayers {
public:
    static void Add(ClipPlayer& player) {
        player.m_Index = uint32_t(s_Players.size());
        s_Players.push_back(&player);
        s_NeedFirstPoses |= player.m_NeedsFirstPose;
    }
    static void Remove(ClipPlayer& player) {
        s_Players[player.m_Index] = nullptr;
        s_HasGaps = true;
    }
    static void Advance() {
        CloseGaps();
        const float seconds = Clock::Delta();
        for (size_t i = 0; i < s_Players.size(); ++i)
            if (ClipPlayer* player = s_Players[i]; player && player->m_Current)
                CatchAndLog(player->Name(), [&] { player->Step(seconds); });
    }
    // Clips that began after this frame's Advance show their first pose in this frame, too.
    static void ShowFirstPoses() {
        if (!s_NeedFirstPoses) return;
        s_NeedFirstPoses = false;
        for (size_t i = 0; i < s_Players.size(); ++i)
            if (ClipPlayer* player = s_Players[i]; player && player->m_Current && player->m_NeedsFirstPose)
                CatchAndLog(player->Name(), [&] { player->Step(0); });
    }
    static void RequestFirstPoses() { s_NeedFirstPoses = true; }

private:
    static void CloseGaps() {
        if (!s_HasGaps) return;
        std::erase(s_Players, nullptr);
        for (size_t i = 0; i < s_Players.size(); ++i) s_Players[i]->m_Index = uint32_t(i);
        s_HasGaps = false;
    }
    // Never dangling: components are disabled before they are destroyed.
    inline static RuntimeScoped<std::vector<ClipPlayer*>> s_Players;
    inline static RuntimeScoped<bool> s_NeedFirstPoses, s_HasGaps;
};
FRAME_HOOK(CLIPS, ClipPlayers::Advance)
FRAME_HOOK(LAYOUT, ClipPlayers::ShowFirstPoses)

// --- Clips

void ClipPlayer::Describe(Type<ClipPlayer>& type) {
    type.Inherits<Component>();
    type.Field("m_Clip", &ClipPlayer::m_Clip);
    type.Field("m_Clips", &ClipPlayer::m_Clips);
    type.Field("m_IsAutomatic", &ClipPlayer::m_IsAutomatic);
}

ClipPlayer::ClipPlayer() = default;
ClipPlayer::~ClipPlayer() = default;

ClipPlayer::State* ClipPlayer::Find(std::string_view name) const {
    for (const auto& state : m_States)
        if (state->m_Clip->Name == name) return state.get();
    const auto fits = [&](const std::shared_ptr<Clip>& clip) { return clip && clip->Name == name; };
    const auto found = std::find_if(m_Clips.begin(), m_Clips.end(), fits);
    if (found == m_Clips.end() && !fits(m_Clip)) return nullptr;
    State& state = *m_States.emplace_back(std::make_unique<State>());
    state.m_Clip = found != m_Clips.end() ? *found : m_Clip;
    state.Wrap = state.m_Clip->Wrap;
    return &state;
}

ClipPlayer::State& ClipPlayer::operator[](std::string_view name) const {
    if (State* state = Find(name)) return *state;
    throw KeyNotFound(std::string(name));
}

void ClipPlayer::AddClip(std::shared_ptr<Clip> clip) {
    if (!clip) throw ArgumentNull("clip");
    if (State* state = Find(clip->Name)) {
        if (state->m_Clip == clip) return;
        Stop(clip->Name);
        state->m_Targets.clear();
        state->m_IsBound = false;
        state->m_Clip = clip;
        state->Wrap = clip->Wrap;
        if (m_Clip && m_Clip->Name == clip->Name) m_Clip = clip;
        std::erase_if(m_Clips,
                      [&](const std::shared_ptr<Clip>& old) { return old && old->Name == clip->Name; });
    }
    m_Clips.push_back(std::move(clip));
}

void ClipPlayer::AddClip(std::shared_ptr<Clip> clip, std::string name) {
    if (!clip) throw ArgumentNull("clip");
    if (clip->Name == name) return AddClip(std::move(clip));
    auto renamed = std::make_shared<Clip>(*clip);
    renamed->Name = std::move(name);
    AddClip(std::move(renamed));
}

// --- Playing

bool ClipPlayer::Play() { return m_Clip && Play(m_Clip->Name); }

bool ClipPlayer::Play(std::string_view name) { return CrossFade(name, 0); }

bool ClipPlayer::CrossFade(std::string_view name, float seconds) {
    State* state = Find(name);
    if (!state) return false;
    if (state == m_Current) return true;
    m_Queue.clear();
    if (m_Current) End();
    Begin(*state, seconds);
    return true;
}

bool ClipPlayer::Queue(std::string_view name) {
    State* state = Find(name);
    if (!state) return false;
    if (m_Current)
        m_Queue.push_back(state);
    else
        Begin(*state, 0);
    return true;
}

void ClipPlayer::Begin(State& state, float fade) {
    ++m_Changes;
    m_Current = &state;
    m_NeedsFirstPose = m_HasPlayed = true;
    m_Fade = 0;
    m_FadeLength = fade;
    for (ClipTarget& target : state.m_Targets) target.ShownText = size_t(-1); // others may have written since
    ClipPlayers::RequestFirstPoses();
}

void ClipPlayer::End() {
    m_Current->Rewind();
    m_Current = nullptr;
    if (m_Queue.empty()) return;
    State* next = m_Queue.front();
    m_Queue.erase(m_Queue.begin());
    Begin(*next, 0);
}

void ClipPlayer::Stop() {
    ++m_Changes;
    m_Queue.clear();
    if (m_Current) End();
}

void ClipPlayer::Stop(std::string_view name) {
    State* state = Find(name);
    if (!state) return;
    ++m_Changes;
    std::erase(m_Queue, state);
    if (state == m_Current)
        End();
    else
        state->Rewind();
}

void ClipPlayer::Rewind() {
    for (const auto& state : m_States) state->Rewind();
}

void ClipPlayer::Rewind(std::string_view name) {
    if (State* state = Find(name)) state->Rewind();
}

void ClipPlayer::Sample() {
    if (m_Current) Show(*m_Current, m_Current->Time);
}

void ClipPlayer::Sample(std::string_view name) {
    if (State* state = Find(name)) Show(*state, state->Time);
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    return m_Current && m_Current->m_Clip->Name == name;
}

void ClipPlayer::PlayAutomatically() {
    if (m_IsAutomatic && !m_Current) Play();
}

void ClipPlayer::OnEnable() {
    ClipPlayers::Add(*this);
    PlayAutomatically();
}

// For a player made by code, which gets its clip after it was enabled.
void ClipPlayer::OnStart() {
    if (!m_HasPlayed) PlayAutomatically();
}

void ClipPlayer::OnDisable() { ClipPlayers::Remove(*this); }

// --- Time

namespace {

struct PassedEvent {
    std::shared_ptr<Clip> Owner;
    const Clip::Event* Event;
};
RuntimeScoped<std::vector<PassedEvent>> s_Passed; // of the player that is being stepped

// Collects the events between two times, without those at `from`, with those at `to`.
void CollectEvents(const std::shared_ptr<Clip>& clip, float from, float to) {
    const auto& events = clip->Events;
    if (from < to) {
        for (const Clip::Event& event : events)
            if (event.Time > from && event.Time <= to) s_Passed.push_back({clip, &event});
    } else if (from > to) {
        for (size_t i = events.size(); i-- > 0;)
            if (events[i].Time < from && events[i].Time >= to) s_Passed.push_back({clip, &events[i]});
    }
}

void CollectEventsAt(const std::shared_ptr<Clip>& clip, float time) {
    for (const Clip::Event& event : clip->Events)
        if (event.Time == time) s_Passed.push_back({clip, &event});
}

// Advances a clip's time and collects the events on the way. Returns the seconds that are left when the clip has ended,
// and a negative number when it goes on.
float AdvanceTime(const std::shared_ptr<Clip>& clip, eWrap wrap, float speed, float& time, bool& isReturning,
                  float seconds) {
    constexpr float MAX_LOOPS = 64; // of a clip that is much shorter than the frame
    const float length = clip->Length;
    time = std::clamp(time, 0.0f, length);
    float distance = std::abs(speed) * seconds;
    if (!(distance > 0)) return -1;
    if (wrap == eWrap::LOOP || wrap == eWrap::PING_PONG) {
        if (length <= 0) return -1;
        distance = std::min(distance, MAX_LOOPS * length);
    }
    while (true) {
        const bool isForward = (speed > 0) != isReturning;
        const float end = isForward ? length : 0, room = std::abs(end - time);
        const float to = distance >= room ? end : isForward ? time + distance : time - distance;
        CollectEvents(clip, time, to);
        time = to;
        distance -= room;
        if (distance < 0 || wrap == eWrap::CLAMP) return -1;
        if (wrap == eWrap::ONCE) return distance / std::abs(speed);
        if (wrap == eWrap::PING_PONG) {
            isReturning = !isReturning;
        } else {
            time = length - end;
            CollectEventsAt(clip, time);
        }
        if (distance == 0) return -1;
    }
}

} // namespace

void ClipPlayer::Step(float seconds) {
    s_Passed.clear();
    if (!m_NeedsFirstPose) m_Fade += seconds;
    while (true) {
        State& state = *m_Current;
        if (m_NeedsFirstPose) {
            m_NeedsFirstPose = false;
            Show(state, state.Time);
            break;
        }
        const float left =
            AdvanceTime(state.m_Clip, state.Wrap, state.Speed, state.Time, state.m_IsReturning, seconds);
        const float shown = state.Time;
        if (left < 0) {
            Show(state, shown);
            break;
        }
        End();
        const State* next = m_Current;
        m_NeedsFirstPose = false; // a queued clip goes on within this frame, without a gap
        Show(state, shown);
        if (!next || m_Current != next || m_NeedsFirstPose) break;
        seconds = left;
    }
    Fire();
    // A clip that a handler started shows its first pose at once; its time advances from the next frame on.
    if (m_Current && m_NeedsFirstPose && IsAlive()) {
        m_NeedsFirstPose = false;
        Show(*m_Current, m_Current->Time);
    }
}

// When a handler stops or replaces the clip, or sets its time, later events of this step don't fire, as they wouldn't with
// shorter frames. Events at the same time still do.
void ClipPlayer::Fire() {
    for (size_t i = 0; i < s_Passed.size() && IsAlive(); ++i) {
        const PassedEvent passed = s_Passed[i];
        const uint32_t changes = m_Changes;
        const float time = m_Current ? m_Current->Time : 0;
        if (Owner().SendMessage(passed.Event->Method, passed.Event->Argument) == 0)
            Log::Once(eLogLevel::WARNING, "Clip \"" + passed.Owner->Name + "\": nothing on \"" + Name() +
                                              "\" has the method " + passed.Event->Method);
        if (m_Changes == changes && (!m_Current || m_Current->Time == time)) continue;
        const auto isLater = [&](const PassedEvent& other) {
            return other.Owner != passed.Owner || other.Event->Time != passed.Event->Time;
        };
        s_Passed.erase(std::remove_if(s_Passed.begin() + ptrdiff_t(i) + 1, s_Passed.end(), isLater),
                       s_Passed.end());
    }
    s_Passed.clear();
}

// --- Writing

namespace {

using eKind = ClipTarget::eKind;

Vector4 Read(const ClipTarget& target, Object& holder) {
    if (target.Kind == eKind::FIELD) {
        Vector4 numbers(0);
        void* owner = target.Field->Owner->Cast(&holder);
        for (int i = 0; i < target.Channels; ++i)
            numbers[i] = target.Field->GetChannel(owner, target.Channel + i);
        return numbers;
    }
    const auto& object = static_cast<SceneObject&>(holder);
    const Vector3 value = target.Kind == eKind::POSITION   ? object.LocalPosition()
                          : target.Kind == eKind::ROTATION ? object.LocalAngles()
                          : target.Kind == eKind::SCALE    ? object.LocalScale()
                                                           : Vector3(object.IsActiveSelf());
    Vector4 numbers(0);
    for (int i = 0; i < target.Channels; ++i) numbers[i] = value[target.Channel + i];
    return numbers;
}

void Write(const ClipTarget& target, Object& holder, const Vector4& numbers) {
    if (target.Kind == eKind::FIELD) {
        const FieldInfo& field = *target.Field;
        const int part = target.Channel, parts = target.Channels;
        void* owner = field.Owner->Cast(&holder);
        for (int i = 0; i < parts; ++i) field.SetChannel(owner, part + i, numbers[i]);
        return;
    }
    auto& object = static_cast<SceneObject&>(holder);
    const auto with = [&](Vector3 value) {
        for (int i = 0; i < target.Channels; ++i) value[target.Channel + i] = numbers[i];
        return value;
    };
    switch (target.Kind) {
    case eKind::POSITION: return object.SetLocalPosition(with(object.LocalPosition()));
    case eKind::ROTATION: return object.SetLocalAngles(with(object.LocalAngles()));
    case eKind::SCALE: return object.SetLocalScale(with(object.LocalScale()));
    default: return object.SetActive(numbers[0] >= 0.5f);
    }
}

// Blends from the values at the beginning of a cross-fade to the clip's. Angles take the shorter way.
Vector4 Blend(const ClipTarget& target, const Vector4& to, float ratio) {
    if (target.Kind == eKind::ACTIVE) return to;
    Vector4 distance = to - target.From;
    if (target.Kind == eKind::ROTATION)
        for (int i = 0; i < target.Channels; ++i) distance[i] = std::remainder(distance[i], 360.0f);
    return target.From + distance * ratio;
}

// Finds the object and field that a track writes. Returns what is wrong, or null.
const char* Resolve(ClipTarget& target, SceneObject& root) {
    const Clip::Track& track = *target.Track;
    SceneObject* object = track.Object.empty() ? &root : root.Child(track.Object);
    if (!object) return "there is no such object";
    int numbers = 3;
    target.Holder = object;
    if (track.Type.empty())
        for (const auto& [name, kind] :
             {std::pair("position", eKind::POSITION), std::pair("rotation", eKind::ROTATION),
              std::pair("scale", eKind::SCALE), std::pair("active", eKind::ACTIVE)})
            if (track.Field == name) target.Kind = kind;
    if (target.Kind == eKind::ACTIVE) numbers = 1;
    if (target.Kind == eKind::FIELD) {
        const TypeInfo* type = track.Type.empty() ? nullptr : TypeInfo::Find(track.Type);
        for (Component* component : object->Components()) {
            if (type && !component->GetType().IsA(*type)) continue;
            target.Field = component->GetType().FindField(track.Field);
            target.Holder = component;
            if (target.Field) break;
        }
        if (!target.Field) return "no component has that field";
        numbers = target.Field->ChannelCount();
    }
    if (!track.Texts.empty()) {
        target.Kind = eKind::TEXT;
        return target.Field ? nullptr : "it takes no text";
    }
    if (track.Channel >= 0)
        target.Channel = track.Channel;
    else if (track.Curves.size() > 1)
        target.Channels = int(track.Curves.size());
    else if (target.Kind == eKind::ROTATION)
        target.Channel = 2;
    else
        target.Channels = std::clamp(numbers, 1, 4);
    return target.Channel + target.Channels > numbers ? "the field has too few numbers" : nullptr;
}

} // namespace

void ClipPlayer::Bind(State& state) const {
    state.m_IsBound = true;
    state.m_Targets.reserve(state.m_Clip->Tracks.size());
    for (const Clip::Track& track : state.m_Clip->Tracks) {
        ClipTarget target;
        target.Track = &track;
        if (const char* missing = Resolve(target, Owner()))
            Log::Warning("Clip \"" + state.m_Clip->Name + "\" on \"" + Name() + "\": " + track.Object +
                         (track.Object.empty() ? "" : "/") + track.Field + ": " + missing);
        else
            state.m_Targets.push_back(target);
    }
}

// Writing may activate objects, whose callbacks may change this player: so everything is looked up again after each write.
void ClipPlayer::Show(State& state, float time) {
    if (!state.m_IsBound) Bind(state);
    const std::shared_ptr<Clip> clip = state.m_Clip;
    const bool isFading = &state == m_Current && m_Fade < m_FadeLength;
    if (isFading && m_Fade == 0)
        for (ClipTarget& target : state.m_Targets)
            if (Object* holder = target.Holder.Get(); holder && target.Kind != eKind::TEXT)
                target.From = Read(target, *holder);
    const float ratio = isFading ? m_Fade / m_FadeLength : 1;
    for (size_t i = 0; i < state.m_Targets.size() && state.m_Clip == clip; ++i) {
        ClipTarget& target = state.m_Targets[i];
        Object* holder = target.Holder.Get();
        if (!holder) continue;
        if (target.Kind == eKind::TEXT) {
            const auto& texts = target.Track->Texts;
            size_t shown = 0;
            while (shown + 1 < texts.size() && texts[shown + 1].Time <= time) ++shown;
            if (std::exchange(target.ShownText, shown) == shown) continue;
            // The text may name something: a sprite, a texture.
            DataReader reader("a clip on \"" + Name() + '"');
            target.Field->Read(target.Field->Owner->Cast(holder), texts[shown].Item, reader);
            continue;
        }
        const auto& curves = target.Track->Curves;
        Vector4 numbers(curves[0].At(time));
        for (size_t part = 1; part < curves.size(); ++part) numbers[int(part)] = curves[part].At(time);
        Write(target, *holder, isFading ? Blend(target, numbers, ratio) : numbers);
    }
}

} // namespace engine
