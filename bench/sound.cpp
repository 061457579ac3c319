// What sounds and films cost. A frame at 60 Hz has 16.7 ms; the mixing thread has as long for a frame's worth of
// sound.
#include "engine/graphics/film.h"
#include "engine/graphics/window.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_mixer.h"
#include "engine/sound/audio_source.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <thread>

using namespace engine;

namespace {

const std::vector<std::string> CONTENT = {"content", "build/content"};
const std::string MUSIC = "build/content/resources/Audio/Music/Tobik_KT_MUS_TitleScreenNightAmbiance.ogg";

void LoadMusic(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(AudioClip::LoadFile(MUSIC));
    state.counters["bytes"] = double([] {
        const auto clip = AudioClip::LoadFile(MUSIC);
        return AudioClip::BytesInUse();
    }());
}
BENCHMARK(LoadMusic)->Unit(benchmark::kMicrosecond);

// What starting a sound costs the main thread.
void OpenClip(benchmark::State& state) {
    const auto clip = AudioClip::LoadFile(MUSIC);
    for (auto _ : state) benchmark::DoNotOptimize(clip->Open());
}
BENCHMARK(OpenClip)->Unit(benchmark::kMicrosecond);

// One frame's sound: music and effects, decoded and mixed.
void MixFrame(benchmark::State& state) {
    Runtime runtime({CONTENT});
    AudioOutput::BeginRecording();
    for (int i = 0; i < state.range(0); ++i) {
        AudioSource& source = SceneObject::Create("Source").AddComponent<AudioSource>();
        source.SetClip(AudioClip::LoadFile(MUSIC));
        source.SetLooping(true);
        source.Play();
    }
    for (auto _ : state) {
        runtime.Frame();
        benchmark::DoNotOptimize(AudioOutput::TakeRecording());
    }
}
BENCHMARK(MixFrame)->Arg(0)->Arg(1)->Arg(12)->Unit(benchmark::kMicrosecond);

// Each picture of a film in turn, decoded and converted.
void FilmPicture(benchmark::State& state) {
    const auto film = Film::LoadFile("build/content/streaming/NativeMoviePlayer/TobikOutro.mp4");
    FilmTexture texture(film);
    double time = 0;
    for (auto _ : state) {
        time = time + 0.04 < film->Length() ? time + 0.04 : 0;
        texture.SetTime(time);
        benchmark::DoNotOptimize(texture.Pixels().Pixels.data());
    }
}
BENCHMARK(FilmPicture)->Unit(benchmark::kMicrosecond);

// What a new picture of 1280x720, or a seek, costs the main thread, while another thread decodes.
void ShowPicture(benchmark::State& state) {
    Window::Open({.IsVisible = false});
    if (!Window::CanDraw()) return state.SkipWithError("there is no graphics context");
    FilmTexture texture(Film::LoadFile("build/content/streaming/NativeMoviePlayer/TobikOutro.mp4"), true);
    double time = 0;
    for (auto _ : state) {
        time = std::fmod(time + (state.range(0) ? 7.3 : 0.04), 19.0);
        texture.SetTime(time);
        if (state.range(0))
            std::this_thread::sleep_for(std::chrono::milliseconds(16));
        else
            while (texture.State() != eFilmPicture::READY) std::this_thread::yield();
        const auto begin = std::chrono::steady_clock::now();
        texture.Bind();
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    }
}
BENCHMARK(ShowPicture)
    ->Arg(0)
    ->Arg(1)
    ->ArgName("jumps")
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(200);

void LoadFilm(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(Film::LoadFile("build/content/streaming/NativeMoviePlayer/TobikOutro.mp4"));
}
BENCHMARK(LoadFilm)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
