/*
 * Draws the active cameras' views once per frame, and on demand for screenshots and target
 * textures. Collect culls the renderers and fills the one draw list for a camera; the list is then
 * drawn, and the camera's effect is applied to the result. Before a frame of the window the same
 * Collect feeds the snapshot, so a camera may be collected twice in one frame. The list holds one
 * camera at a time: it has to be drawn or added to the snapshot before the next Collect.
 */
#include "engine/graphics/drawing.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/fade_group.h"
#include "engine/graphics/glyph_atlas.h"
#include "engine/graphics/pending_textures.h"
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
Drawing::FrameStatistics s_Statistics;
constexpr double WATCHED_FOR = 10;
// Starts a full period back: at time 0 the difference is 10, which isn't less than 10, so nothing
// counts as watched before the first picture.
double s_LastPicture = -WATCHED_FOR; // on the game's clock
constexpr Color BLACK{0, 0, 0, 1};
Color s_LetterboxColor = BLACK;
bool s_IsFrozen = false;
Picture s_Frozen; // what a hidden window would show meanwhile
void ResetDrawing() {
    s_LastPicture = -WATCHED_FOR;
    s_LetterboxColor = BLACK;
    s_IsFrozen = false;
    s_Frozen = {};
}
RESET_HOOK(ResetDrawing)

// The left, right, lower and upper clipping planes of an orthographic view.
std::array<ClipPlane, 4> ViewPlanes(const Camera& camera) {
    const Vector3 position = camera.Owner().Position();
    const Quaternion turn = camera.Owner().Rotation();
    const Vector3 right = turn * Vector3(1, 0, 0), up = turn * Vector3(0, 1, 0);
    // Inside is what lies less than `reach` beyond the position, against `inward`. At x = 10 with
    // half a width of 5, the right vector gives x - 5 >= 0 and its opposite -x + 15 >= 0, so x
    // from 5 to 15 is inside.
    const auto plane = [&](Vector3 inward, float reach) {
        return ClipPlane(inward, reach - glm::dot(inward, position));
    };
    const float height = camera.Size(), width = height * camera.Aspect();
    return {plane(right, width), plane(-right, width), plane(up, height), plane(-up, height)};
}

int Collect(const Camera& camera) {
    s_List.Begin(camera);
    const Vector3 forward = camera.Forward(), position = camera.Owner().Position();
    const std::array<ClipPlane, 4> planes = ViewPlanes(camera);
    // Perspective views aren't culled.
    const std::span<const ClipPlane> view(planes.data(), camera.IsOrthographic() ? planes.size() : 0);
    int count = 0;
    for (Renderer* renderer : Renderer::All()) {
        if (!renderer->IsActiveAndEnabled() || !camera.Layers().Has(renderer->Owner().Layer())) continue;
        // Measured along the view direction, not as the distance to the camera: seen from the
        // origin along z, a point at (3, 0, 10) has depth 10.
        const float depth = glm::dot(renderer->DepthObject().Position() - position, forward);
        if (depth < camera.Near() || depth > camera.Far()) continue;
        const Bounds bounds = renderer->WorldBounds();
        if (Cull(bounds, view) == eCulling::OUTSIDE) continue;
        const IClipRegion* clipRegion = renderer->ClipRegion();
        const eCulling culling = clipRegion ? Cull(bounds, clipRegion->Planes()) : eCulling::INSIDE;
        if (culling == eCulling::OUTSIDE) continue;
        // Group, mask and key apply to what is added afterwards, so they are set before Draw.
        // SetSortKey also marks where Clip begins: one call per renderer keeps Clip away from the
        // triangles of the others.
        if (!s_List.SetFadeGroup(FadeGroup::Above(&renderer->Owner()))) continue;
        s_List.SetStencilMask(renderer->StencilMask());
        s_List.SetSortKey(depth, renderer->DrawOrder(), renderer->Serial());
        renderer->Draw(s_List);
        if (culling == eCulling::INTERSECTING) s_List.Clip(clipRegion->Planes());
        ++count;
    }
    return count;
}

void ApplyEffect(const Camera& camera, uint32_t buffer) {
    const Rect pixels = camera.PixelRect();
    const Rect whole{0, 0, std::round(pixels.width), std::round(pixels.height)};
    if (whole.width < 1 || whole.height < 1) return;
    // A shader can't reliably read the buffer it draws to, so the effect reads a copy of the
    // camera's part.
    const auto seen = RenderTexture::Create(int(whole.width), int(whole.height));
    Gpu::SetTarget(seen->Target(), whole);
    Gpu::Copy(buffer, pixels);
    Gpu::SetTarget(buffer, pixels);
    static constexpr Vector2 CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    static constexpr uint32_t INDICES[] = {0, 1, 2, 0, 2, 3};
    Gpu::Vertex vertices[4];
    // Corner (1, 0) becomes (1, -1, 0): with the identity matrix the quad spans -1 to 1 and fills
    // the target rectangle.
    for (int i = 0; i < 4; ++i)
        vertices[i] = {Vector3(CORNERS[i] * 2.0f - 1.0f, 0), CORNERS[i], CORNERS[i], {}};
    Gpu::Upload(vertices, INDICES);
    Gpu::Draw(*camera.Effect(), seen.get(), Matrix(1), 0, std::size(INDICES));
}

void Draw(const Camera& camera, uint32_t buffer) {
    const uint32_t generation = GlyphAtlas::Generation();
    // Counts the first pass alone, so that collecting again doesn't count the renderers twice.
    s_Statistics.Renderers += Collect(camera);
    // Once more when the glyph atlas was full and was cleared: the first texts' glyphs are overwritten then.
    if (generation != GlyphAtlas::Generation()) Collect(camera);
    s_Statistics.Calls += s_List.Draw(buffer);
    s_Statistics.Triangles += s_List.Triangles();
    if (camera.Effect()) ApplyEffect(camera, buffer);
}

void DrawScreen(uint32_t buffer) {
    s_Statistics = {};
    Gpu::SetTarget(buffer, {0, 0, float(Screen::Width()), float(Screen::Height())});
    Gpu::Clear(s_LetterboxColor);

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
bool HasChanged() {
    // Once this is false, the remaining cameras aren't collected for the comparison. A camera with
    // a target texture makes it false too.
    bool isComplete = !Window::IsAtFullFrameRate() && PendingTextures::AreComplete();
    for (const Camera* camera : Camera::All()) {
        if (!isComplete || !camera->IsActiveAndEnabled()) continue;
        Collect(*camera);
        s_List.AddToSnapshot();
        isComplete = !camera->Target();
    }
    return s_List.HasChanged(isComplete);
}

void DrawFrame() {
    if (!Window::IsVisible()) return;
    if (!s_IsFrozen && HasChanged())
        DrawScreen(0);
    else
        Window::SkipPresent();
}
FRAME_HOOK(DRAW, DrawFrame)

} // namespace

void Drawing::Render(const Camera& camera) {
    if (!Window::CanDraw()) return;
    s_Statistics = {};
    Draw(camera, camera.Target()->Target());
    camera.Target()->MarkDrawn();
}

Picture Drawing::Capture() {
    if (!Window::CanDraw()) return {};
    // Noted before a frozen picture is returned, so that asking for that one also counts as
    // watching.
    s_LastPicture = Clock::Now();
    if (!s_Frozen.IsEmpty()) return s_Frozen;
    const auto target = RenderTexture::Create(Screen::Width(), Screen::Height());
    DrawScreen(target->Target());
    return target->Pixels();
}

void Drawing::Freeze(bool isFrozen) {
    if (s_IsFrozen == isFrozen) return;
    // A visible window simply keeps its picture. For a hidden one Capture runs while s_Frozen is
    // still empty, so it draws the present frame.
    s_Frozen = isFrozen && !Window::IsVisible() && IsWatched() ? Capture() : Picture();
    s_IsFrozen = isFrozen;
}

void Drawing::SetLetterboxColor(const Color& color) {
    // Blends the colour over black, so the bars are opaque: (1, 0.5, 0) with an alpha of 0.5
    // becomes (0.5, 0.25, 0, 1).
    s_LetterboxColor = {color.r * color.a, color.g * color.a, color.b * color.a, 1};
}

bool Drawing::IsWatched() { return Window::IsVisible() || Clock::Now() - s_LastPicture < WATCHED_FOR; }

const Drawing::FrameStatistics& Drawing::Statistics() { return s_Statistics; }

} // namespace engine
