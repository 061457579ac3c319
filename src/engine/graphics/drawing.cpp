#include "engine/graphics/drawing.h"

#include "engine/graphics/arrivals.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/glyph_atlas.h"
#include "engine/graphics/group_fade.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace engine {

namespace {

DrawList s_List; // one for all cameras and frames, because it keeps its buffers
Drawing::Figures s_Figures;
constexpr double WATCHED_FOR = 10;
double s_LastPicture = -WATCHED_FOR; // on the game's clock
constexpr Color BLACK{0, 0, 0, 1};
Color s_ColorAround = BLACK;
bool s_IsHeld = false;
Picture s_Held; // what a hidden window would show meanwhile
void ForgetPicture() {
    s_LastPicture = -WATCHED_FOR;
    s_ColorAround = BLACK;
    s_IsHeld = false;
    s_Held = {};
}
RESET_HOOK(ForgetPicture)

// The left, right, lower and upper clipping planes of an orthographic view.
std::array<Side, 4> SidesOf(const Camera& camera) {
    const Vector3 place = camera.Owner().Position();
    const Quaternion turn = camera.Owner().Rotation();
    const Vector3 right = turn * Vector3(1, 0, 0), up = turn * Vector3(0, 1, 0);
    const auto side = [&](Vector3 inward, float reach) {
        return Side(inward, reach - glm::dot(inward, place));
    };
    const float height = camera.Size(), width = height * camera.Aspect();
    return {side(right, width), side(-right, width), side(up, height), side(-up, height)};
}

int Collect(const Camera& camera) {
    s_List.Begin(camera);
    const Vector3 forward = camera.Forward(), place = camera.Owner().Position();
    const std::array<Side, 4> sides = SidesOf(camera);
    // Perspective views aren't culled.
    const std::span<const Side> view(sides.data(), camera.IsOrthographic() ? sides.size() : 0);
    int count = 0;
    for (Renderer* renderer : Renderer::All()) {
        if (!renderer->IsActiveAndEnabled() || !camera.Layers().Has(renderer->Owner().Layer())) continue;
        const float depth = glm::dot(renderer->DepthOf().Position() - place, forward);
        if (depth < camera.Near() || depth > camera.Far()) continue;
        const Bounds bounds = renderer->WorldBounds();
        if (SightOf(bounds, view) == eSight::OUTSIDE) continue;
        const IWindow* window = renderer->Window();
        const eSight sight = window ? SightOf(bounds, window->Sides()) : eSight::WITHIN;
        if (sight == eSight::OUTSIDE) continue;
        if (!s_List.SetFade(GroupFade::Above(&renderer->Owner()))) continue;
        s_List.SetShape(renderer->Shape());
        s_List.SetPlace(depth, renderer->DrawOrder(), renderer->Serial());
        renderer->Draw(s_List);
        if (sight == eSight::ACROSS) s_List.Cut(window->Sides());
        ++count;
    }
    return count;
}

void Filter(const Camera& camera, uint32_t buffer) {
    const Rect pixels = camera.PixelRect();
    const Rect whole{0, 0, std::round(pixels.width), std::round(pixels.height)};
    if (whole.width < 1 || whole.height < 1) return;
    const auto seen = RenderTexture::Create(int(whole.width), int(whole.height));
    Gpu::SetTarget(seen->Target(), whole);
    Gpu::Copy(buffer, pixels);
    Gpu::SetTarget(buffer, pixels);
    static constexpr Vector2 CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    static constexpr uint32_t INDICES[] = {0, 1, 2, 0, 2, 3};
    Gpu::Vertex vertices[4];
    for (int i = 0; i < 4; ++i)
        vertices[i] = {Vector3(CORNERS[i] * 2.0f - 1.0f, 0), CORNERS[i], CORNERS[i], {}};
    Gpu::Upload(vertices, INDICES);
    Gpu::Draw(*camera.Effect(), seen.get(), Matrix(1), 0, std::size(INDICES));
}

void Draw(const Camera& camera, uint32_t buffer) {
    const uint32_t generation = GlyphAtlas::Generation();
    s_Figures.Renderers += Collect(camera);
    // Once more when the glyph atlas was full and began anew: the first texts' glyphs were overwritten then.
    if (generation != GlyphAtlas::Generation()) Collect(camera);
    s_Figures.Calls += s_List.Draw(buffer);
    s_Figures.Triangles += s_List.Triangles();
    if (camera.Effect()) Filter(camera, buffer);
}

void DrawScreen(uint32_t buffer) {
    s_Figures = {};
    Gpu::SetTarget(buffer, {0, 0, float(Screen::Width()), float(Screen::Height())});
    Gpu::Clear(s_ColorAround);

    static std::vector<const Camera*> cameras;
    cameras.clear();
    for (const Camera* camera : Camera::All())
        if (camera->IsActiveAndEnabled()) cameras.push_back(camera);
    // Insertion sort: there are few, and it keeps the older of two equal ones first.
    for (size_t i = 1; i < cameras.size(); ++i)
        for (size_t k = i; k > 0 && cameras[k]->Order() < cameras[k - 1]->Order(); --k)
            std::swap(cameras[k], cameras[k - 1]);
    for (const Camera* camera : cameras) {
        if (!camera->Target()) {
            Draw(*camera, buffer);
        } else {
            Draw(*camera, camera->Target()->Target());
            camera->Target()->MarkDrawn();
        }
    }
}

// Saves power: while nobody touches the game, a frame that looks like the last one isn't drawn.
bool IsNoticed() {
    bool isNoted = !Window::IsLively() && Arrivals::AreComplete();
    for (const Camera* camera : Camera::All()) {
        if (!isNoted || !camera->IsActiveAndEnabled()) continue;
        Collect(*camera);
        s_List.Note();
        isNoted = !camera->Target();
    }
    return s_List.IsNoticed(isNoted);
}

void DrawFrame() {
    if (!Window::IsVisible()) return;
    if (!s_IsHeld && IsNoticed())
        DrawScreen(0);
    else
        Window::KeepPicture();
}
FRAME_HOOK(DRAW, DrawFrame)

} // namespace

void Drawing::Render(const Camera& camera) {
    if (!Window::CanDraw()) return;
    s_Figures = {};
    Draw(camera, camera.Target()->Target());
    camera.Target()->MarkDrawn();
}

Picture Drawing::Capture() {
    if (!Window::CanDraw()) return {};
    s_LastPicture = Clock::Now();
    if (!s_Held.IsEmpty()) return s_Held;
    const auto target = RenderTexture::Create(Screen::Width(), Screen::Height());
    DrawScreen(target->Target());
    return target->Pixels();
}

void Drawing::Hold(bool isHeld) {
    if (s_IsHeld == isHeld) return;
    s_Held = isHeld && !Window::IsVisible() && IsWatched() ? Capture() : Picture();
    s_IsHeld = isHeld;
}

void Drawing::SetColorAround(const Color& color) {
    s_ColorAround = {color.r * color.a, color.g * color.a, color.b * color.a, 1};
}

bool Drawing::IsWatched() { return Window::IsVisible() || Clock::Now() - s_LastPicture < WATCHED_FOR; }

const Drawing::Figures& Drawing::LastPicture() { return s_Figures; }

} // namespace engine
