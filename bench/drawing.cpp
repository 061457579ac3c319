// What drawing costs, compared with SDL's renderer: run build/release/bench/bench_drawing.
//
//     10,000 moving sprites of one atlas, scene, sorting and batching included, must take at most twice what
//     SDL needs for the same quads; an idle frame allocates nothing.
//
// Sprites are a few pixels large, so that the software renderer's own work does not hide ours.
#include "engine/graphics/drawing.h"
#include "allocations.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_mesh.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>

using namespace engine;

namespace {

constexpr int SPRITES = 10000, WIDTH = 1024, HEIGHT = 768;
constexpr float SIDE = 4; // pixels

// Shared by both sides of the comparison, so that they draw the same places. The sprites lie on
// circles around the middle, up to 96 * 4 = 384 pixels away, which is half the picture's height,
// so no centre leaves the picture. Sprite 100 is on circle 100 % 97 = 3, 12 pixels out.
Vector2 PlaceOf(int sprite, int frame) {
    const float angle = float(sprite) * 0.37f + float(frame) * 0.01f, away = float(sprite % 97) * 4;
    return {std::cos(angle) * away, std::sin(angle) * away};
}

void SdlCopies(benchmark::State& state) {
    // The engine's window may still be open from another benchmark. SDL gets its own here, and the
    // hints must be set before the video subsystem and the renderer are created, since they are
    // read then.
    Window::Close();
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1"); // off by default when a driver is named
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, WIDTH, HEIGHT, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, 0);
    if (!renderer) return state.SkipWithError(SDL_GetError());
    SDL_Texture* atlas =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, 64, 64);
    // ~0u sets all four bytes to 255, which is opaque white in any order of channels. The pitch
    // below is in bytes, 64 * 4 = 256.
    const std::vector<uint32_t> white(64 * 64, ~0u);
    SDL_UpdateTexture(atlas, nullptr, white.data(), 64 * 4);
    SDL_SetTextureBlendMode(atlas, SDL_BLENDMODE_BLEND);

    int frame = 0;
    for (auto _ : state) {
        ++frame;
        SDL_RenderClear(renderer);
        for (int i = 0; i < SPRITES; ++i) {
            const Vector2 position = PlaceOf(i, frame);
            // Sixteen cells side by side in one texture: sprite 17 takes the second, at x = 4. The
            // quads differ in their source but not in their texture, so SDL can batch them.
            const SDL_Rect source{i % 16 * 4, 0, 4, 4};
            // PlaceOf counts from the middle with y upwards, SDL from the upper left corner with y
            // downwards, hence the minus.
            const SDL_FRect target{WIDTH / 2 + position.x, HEIGHT / 2 - position.y, SIDE, SIDE};
            SDL_RenderCopyExF(renderer, atlas, &source, &target, frame + i, nullptr, SDL_FLIP_NONE);
        }
        // SDL collects its copies until it is flushed, and GL may put off the work until it is
        // waited for. Without both calls, part of a frame's cost would fall outside its iteration.
        SDL_RenderFlush(renderer);
        glFinish();
    }
    SDL_DestroyTexture(atlas);
    SDL_DestroyRenderer(renderer);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
BENCHMARK(SdlCopies)->Unit(benchmark::kMillisecond)->MinTime(2);

struct Stage {
    explicit Stage(int sprites) {
        Window::Open({.Width = WIDTH, .Height = HEIGHT, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -100});
        MainCamera = &camera.AddComponent<Camera>();
        MainCamera->SetTarget(RenderTexture::Create(WIDTH, HEIGHT));
        MainCamera->SetClearMode(eClear::COLOR);

        const auto material =
            Material::Create(Material::SPRITE, Texture::Create(Picture(64, 64, {255, 255, 255, 255})));
        for (int i = 0; i < sprites; ++i) {
            SceneObject& object = SceneObject::Create("Sprite");
            // The depth below is i * 7 % 64. As 7 and 64 share no factor, any 64 sprites in a row
            // have 64 different depths, and neighbours are never in order by chance: 0, 7, 14, up
            // to 63, then 6.
            const Vector2 position = PlaceOf(i, 0);
            // At many depths, so that there is something to sort.
            object.SetLocalPosition({position, float(i * 7 % 64)});
            auto& renderer = object.AddComponent<MeshRenderer>();
            renderer.SetSharedMaterial(material);
            // Each its own, as the game's sprites have.
            renderer.SetSharedMesh(Mesh::CreateQuad(Vector2(SIDE)));
            // Opacities from 0.1 to 1, written into the sprite's own mesh, so that the shared
            // material stays as it is.
            renderer.OwnMesh()->SetColor({1, 1, 1, float(i % 10 + 1) / 10});
            // One sprite in ten, 1,000 of the 10,000, so that batching also meets sprites that
            // don't share the material.
            if (i % 10 == 0) renderer.SetAlpha(0.5f); // fading: with a material of its own
            Sprites.push_back(&object);
        }
    }
    // Waits for GL as SdlCopies does, so that both measure finished frames.
    void Draw() {
        Engine.Frame();
        MainCamera->Render();
        glFinish();
    }

    // The first member: it is there before the constructor's body opens the window and creates
    // objects, and it is destroyed last.
    Runtime Engine;
    Camera* MainCamera;
    std::vector<SceneObject*> Sprites;
};

void MovingSprites(benchmark::State& state) {
    Stage stage(SPRITES);
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (int i = 0; i < SPRITES; ++i) {
            const Vector2 position = PlaceOf(i, frame);
            SceneObject& sprite = *stage.Sprites[size_t(i)];
            // Keeps the depth given by Stage. Only the place and the angle change, and the angle
            // is the same number of degrees that SdlCopies uses.
            sprite.SetLocalPosition({position, sprite.LocalPosition().z});
            sprite.SetLocalAngles({0, 0, float(frame + i)});
        }
        stage.Draw();
    }
    state.counters["calls"] = Drawing::Statistics().Calls;
}
BENCHMARK(MovingSprites)->Unit(benchmark::kMillisecond)->MinTime(2);

void IdleFrame(benchmark::State& state) {
    Stage stage(500);
    for (int i = 0; i < 10; ++i) {
        auto& text = SceneObject::Create("Text").AddComponent<TextMesh>();
        text.SetText("Good night, little bear");
    }
    // What is made at first use, such as the texts' meshes, is made in these two frames and not
    // counted.
    stage.Draw();
    stage.Draw();
    // Declared after the stage, so it starts with the setting up done and reports before the stage
    // is torn down.
    const AllocationCounter counter(state);
    for (auto _ : state) stage.Draw();
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMillisecond);

// A scene's ten backdrops, from files to the first picture; beside it, what one thread needs to decode them.
struct Backdrops {
    // The process id in the name keeps two runs at the same time from deleting each other's files.
    Backdrops()
        : Folder(std::filesystem::temp_directory_path() / ("backdrops" + std::to_string(getpid()))) {
        std::filesystem::create_directories(Folder / "resources");
        for (int i = 0; i < 10; ++i) {
            Picture picture(1707, 768);
            // All channels fit a byte: red reaches 1706 / 8 + 9 = 222, green 767 / 4 = 191, blue
            // 2047 / 16 = 127. The i in red makes the ten pictures differ.
            for (int y = 0; y < picture.Height; ++y)
                for (int x = 0; x < picture.Width; ++x)
                    picture.Edit(x, y) = {uint8_t(x / 8 + i), uint8_t(y / 4), uint8_t((x ^ y) / 16), 255};
            picture.Save(File(i));
        }
    }
    ~Backdrops() { std::filesystem::remove_all(Folder); }
    std::string File(int i) const {
        return (Folder / "resources" / ("Room" + std::to_string(i) + ".png")).string();
    }
    std::filesystem::path Folder;
};

void DecodeOnOneThread(benchmark::State& state) {
    const Backdrops files;
    for (auto _ : state)
        for (int i = 0; i < 10; ++i) benchmark::DoNotOptimize(Picture::Load(files.File(i)));
}
BENCHMARK(DecodeOnOneThread)->Unit(benchmark::kMillisecond)->UseRealTime();

void LoadAndDraw(benchmark::State& state) {
    const Backdrops files;
    // Comes after the files, so that the stage is gone before their folder is removed.
    Stage stage(0);
    Resources::SetFolders({files.Folder.string()});
    for (int i = 0; i < 10; ++i) {
        SceneObject& object = SceneObject::Create("Room");
        object.AddComponent<MeshRenderer>().SetSharedMesh(Mesh::CreateQuad(Vector2(8)));
        stage.Sprites.push_back(&object);
    }
    for (auto _ : state) {
        // All ten are asked for before the one draw, so that loads which run on other threads can
        // overlap.
        for (int i = 0; i < 10; ++i)
            stage.Sprites[size_t(i)]->FindComponent<MeshRenderer>()->SetSharedMaterial(
                Material::LoadResource("Room" + std::to_string(i)));
        stage.Draw();
        // With no sprite holding them, the materials count as unused and are released. Otherwise
        // the next iteration would find them loaded and measure no decoding.
        for (SceneObject* sprite : stage.Sprites)
            sprite->FindComponent<MeshRenderer>()->SetSharedMaterial(nullptr);
        Resources::ReleaseUnused();
    }
}
// Real time, because the CPU time of this thread would leave out decoding done on others.
BENCHMARK(LoadAndDraw)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

BENCHMARK_MAIN();
