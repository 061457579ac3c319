/*
 * Counts how far each playing clip has got by the engine's clock, and makes the sound follow that
 * count. Play, PlayOneShot and UnPause only set the state of a Playback and put the source in one
 * shared list; UpdateVoice opens the voice later, at the counted position. Pause, Stop and a seek
 * let the voice go with a fade, and a playback that goes on gets a new one in the same way. A
 * source leaves the list in Advance, once its own clip isn't playing and no one-shots are left.
 */
#include "engine/sound/audio_source.h"

#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/sound/audio_mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

REGISTER_TYPE(AudioSource)

// The playing sources, updated twice a frame: at its beginning their positions advance, and at its end the mixer gets what
// changed.
class PlayingSources {
public:
    static void Add(AudioSource& source) { s_Sources.push_back(&source); }
    static void Remove(AudioSource& source) { std::erase(s_Sources, &source); }

    static void Advance() {
        for (AudioSource* source : s_Sources) source->Step(Clock::Delta());
        std::erase_if(s_Sources, [](AudioSource* source) {
            const bool isSilent =
                source->m_Own.State != AudioSource::eState::PLAYING && source->m_OneShots.empty();
            if (isSilent) source->m_IsListed = false;
            return isSilent;
        });
    }
    static void UpdateVoices() {
        if (!AudioOutput::IsMixed()) return;
        for (AudioSource* source : s_Sources) {
            source->UpdateVoice(source->m_Own, source->m_Loops);
            for (auto& playback : source->m_OneShots) source->UpdateVoice(playback, false);
        }
        AudioOutput::MixFrame(Clock::UnscaledDelta());
    }
    static bool IsPlaying(std::string_view clip) {
        const auto plays = [&](const auto& playback) {
            // The state is tested first because m_Own has no clip until Begin gives it one.
            return playback.State == AudioSource::eState::PLAYING && playback.Clip->Name() == clip;
        };
        return std::any_of(s_Sources.begin(), s_Sources.end(), [&](const AudioSource* source) {
            return plays(source->m_Own) ||
                   std::any_of(source->m_OneShots.begin(), source->m_OneShots.end(), plays);
        });
    }
    static void Clear() {
        s_Sources.clear();
        AudioOutput::EndRecording();
    }

private:
    inline static std::vector<AudioSource*> s_Sources; // none is dead: destructors remove them
};
FRAME_HOOK(INPUT, PlayingSources::Advance)
FRAME_HOOK(END, PlayingSources::UpdateVoices)
RESET_HOOK(PlayingSources::Clear)

void AudioSource::Describe(Type<AudioSource>& type) {
    type.Inherits<Component>();
    type.Field("m_Clip", &AudioSource::m_Clip);
    type.Field("m_Volume", &AudioSource::m_Volume);
    type.Field("m_Pitch", &AudioSource::m_Pitch);
    type.Field("m_Loops", &AudioSource::m_Loops);
    type.Field("m_IsMuted", &AudioSource::m_IsMuted);
    type.Field("m_PlaysOnEnable", &AudioSource::m_PlaysOnEnable);
}

AudioSource::AudioSource() = default;

AudioSource::~AudioSource() {
    if (m_IsListed) PlayingSources::Remove(*this);
}

// --- One playback

void AudioSource::Playback::Begin() {
    State = eState::PLAYING;
    Since = Clock::Frame();
}

void AudioSource::Playback::Advance(double seconds, float pitch, bool loops) {
    if (State != eState::PLAYING || Since == Clock::Frame()) return;
    // Letting go of the voice before Stop keeps FadeOutVoice from cutting the end short.
    if (HasEnded) {
        Voice = nullptr; // the mixer may still play its last samples
        return Stop();
    }
    // What the delay leaves of this step goes to the clip: with 0.01 s to wait and a step of 0.016
    // s, Delay becomes -0.006 and the clip advances by 0.006 s.
    if (Delay > 0) {
        Delay -= seconds;
        if (Delay > 0) return;
        seconds = -Delay;
        Delay = 0;
    }
    Frame += seconds * pitch * Clip->Frequency();
    const auto length = double(Clip->Frames());
    // A clip of 44100 frames counts as over from about 44099.956 on.
    if (Frame < length * (1 - 1e-6)) return; // allows for rounding: sixty frames make a second
    if (loops) {
        // Keeps what runs past the end: frame 44500 of a 44100-frame clip becomes 400. For an
        // empty clip fmod gives NaN, which max turns into 0 because 0.0 is its first argument.
        Frame = std::max(0.0, std::fmod(Frame, length));
    } else {
        Frame = length;
        HasEnded = true;
    }
}

void AudioSource::Playback::FadeOutVoice() {
    if (Voice) Voice->End();
    Voice = nullptr;
}

void AudioSource::Playback::Pause() {
    if (State != eState::PLAYING) return;
    State = eState::PAUSED;
    FadeOutVoice();
}

void AudioSource::Playback::Stop() {
    FadeOutVoice();
    State = eState::STOPPED;
    Frame = Delay = 0;
    HasEnded = false;
}

// --- The source

void AudioSource::Step(double seconds) {
    m_Own.Advance(seconds, m_Pitch, m_Loops);
    for (Playback& playback : m_OneShots) playback.Advance(seconds, m_Pitch, false);
    std::erase_if(m_OneShots, [](const Playback& playback) { return playback.State == eState::STOPPED; });
}

void AudioSource::UpdateVoice(Playback& playback, bool loops) {
    // A clip at its end gets no new voice, though its state is still PLAYING for this frame.
    if (playback.State != eState::PLAYING || playback.HasEnded) return;
    const bool isNew = !playback.Voice || playback.Voice->IsDropped();
    if (isNew) {
        auto reader = playback.Clip->Open();
        if (!reader) return;
        playback.Voice = std::make_shared<AudioVoice>(std::move(reader), *playback.Clip,
                                                      int64_t(playback.Frame), playback.Delay, m_Filter);
    }
    // Comes before Add, because a voice starts out with volume 0 and the mixing thread may begin
    // on it as soon as it is added.
    playback.Voice->Set(m_IsMuted ? 0 : m_Volume * playback.Volume, m_Pitch, loops);
    if (isNew) AudioOutput::Add(playback.Voice);
}

void AudioSource::AddToPlaying() {
    // A source that was just stopped stays listed until the next Advance, so playing it again must
    // not add it twice.
    if (std::exchange(m_IsListed, true)) return;
    PlayingSources::Add(*this);
}

void AudioSource::SetClip(std::shared_ptr<AudioClip> clip) {
    if (clip != m_Clip) m_Own.Stop();
    if (m_Own.State == eState::STOPPED) m_IsNew = true;
    m_Clip = std::move(clip);
}

void AudioSource::Begin(double delay) {
    if (!m_Clip || !IsActiveAndEnabled()) return;
    if (m_Own.State == eState::PLAYING) m_Own.Stop();
    m_Own.FadeOutVoice();
    m_Own.Clip = m_Clip;
    m_Own.Delay = delay;
    m_Own.HasEnded = false;
    m_Own.Begin();
    m_IsNew = false;
    AddToPlaying();
}

void AudioSource::Play() { Begin(0); }
void AudioSource::PlayDelayed(float seconds) { Begin(std::max(0.0f, seconds)); }

void AudioSource::PlayOneShot(std::shared_ptr<AudioClip> clip, float volume) {
    if (!clip || !IsActiveAndEnabled()) return;
    if (clip == m_Clip) m_IsNew = false;
    m_OneShots.push_back({.Clip = std::move(clip), .Volume = volume});
    m_OneShots.back().Begin();
    AddToPlaying();
}

void AudioSource::Pause() {
    m_Own.Pause();
    for (Playback& playback : m_OneShots) playback.Pause();
}

void AudioSource::UnPause() {
    if (!IsActiveAndEnabled()) return;
    if (m_Own.State == eState::STOPPED && m_IsNew) Play();
    if (m_Own.State == eState::PAUSED) m_Own.Begin();
    for (Playback& playback : m_OneShots)
        if (playback.State == eState::PAUSED) playback.Begin();
    if (IsPlaying()) AddToPlaying();
}

void AudioSource::Stop() {
    m_Own.Stop();
    // The voices are ended before the list is cleared; one that is merely let go would play to its
    // end.
    for (Playback& playback : m_OneShots) playback.FadeOutVoice();
    m_OneShots.clear();
}

bool AudioSource::IsPlaying() const {
    return m_Own.State == eState::PLAYING ||
           std::any_of(m_OneShots.begin(), m_OneShots.end(),
                       [](const Playback& playback) { return playback.State == eState::PLAYING; });
}

bool AudioSource::IsAnyPlaying(std::string_view clip) { return PlayingSources::IsPlaying(clip); }

float AudioSource::Time() const { return m_Clip ? float(m_Own.Frame / m_Clip->Frequency()) : 0; }
int AudioSource::TimeSamples() const { return int(m_Own.Frame); }

double AudioSource::LagBehind(double seconds) const {
    const int64_t rest = m_Own.Voice ? m_Own.Voice->Undecoded() : 0;
    if (rest == 0) return 0;
    // The difference is what the voice has decoded: with 396900 of 441000 frames left at 44100 Hz
    // that is 1 s, so a time of 1.2 s gives a lag of 0.2 s.
    const double lag = seconds - double(m_Clip->Frames() - rest) / m_Clip->Frequency();
    // In a loop, remainder takes the shorter way round: time 0.1 s against 9.9 s decoded of a 10 s
    // clip is -9.8, which becomes 0.2.
    return m_Loops ? std::remainder(lag, m_Clip->Length()) : lag;
}

// Needs m_Clip, which both callers check. The state stays as it is: a playing source gets a new
// voice at the new position, and a stopped one begins there on Play. Clearing HasEnded lets a clip
// that is moved back in its last frame play on.
void AudioSource::MoveTo(double frame) {
    m_Own.FadeOutVoice();
    m_Own.Frame = std::clamp(frame, 0.0, double(m_Clip->Frames()));
    m_Own.HasEnded = false;
}

void AudioSource::SetTime(float seconds) {
    if (m_Clip) MoveTo(double(seconds) * m_Clip->Frequency());
}
void AudioSource::SetTimeSamples(int samples) {
    if (m_Clip) MoveTo(samples);
}

void AudioSource::SetVolume(float volume) { m_Volume = std::clamp(volume, 0.0f, 1.0f); }
// At 0 the position stands still. Negative speeds are cut off because Advance looks only for the
// end of a clip, not for its beginning.
void AudioSource::SetPitch(float pitch) { m_Pitch = std::max(pitch, 0.0f); }

void AudioSource::OnEnable() {
    if (m_PlaysOnEnable) Play();
}
void AudioSource::OnDisable() { Stop(); }

} // namespace engine
