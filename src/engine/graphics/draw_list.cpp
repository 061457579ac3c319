/*
 * Gathers triangles for one camera in shared vertex and index arrays, with items that refer to
 * ranges of the indices, and draws them in few calls. Begin starts a list; the current sort key,
 * stencil mask and fade group are then copied into each new item, so they must be set before
 * geometry is added. Clip cuts what was added since the last key. Draw replaces fade groups by
 * quads, sorts, uploads and draws. Masks and groups are stored with outer ones before inner ones,
 * and -1 means none. Snapshots tell whether a frame looks different from the one last shown.
 */
#include "engine/graphics/draw_list.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/fade_group.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/host/device.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

int Difference(Color32 a, Color32 b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
}

// Positive on the side that is kept. Callers use its sign, ratios, or a comparison with a reach
// that scales alike, so the plane's normal needn't have length 1.
float Distance(const ClipPlane& plane, Vector3 point) { return glm::dot(Vector3(plane), point) + plane.w; }

Gpu::Vertex Interpolate(const Gpu::Vertex& a, const Gpu::Vertex& b, float t) {
    const auto mix = [t](uint8_t from, uint8_t to) {
        // The difference is a signed int, so falling channels work too, and 0.5 rounds to the
        // nearest: from 200 to 100 at 0.25 gives 175.
        return uint8_t(float(from) + float(to - from) * t + 0.5f);
    };
    return {
        glm::mix(a.Position, b.Position, t),
        glm::mix(a.TextureCoordinate, b.TextureCoordinate, t),
        glm::mix(a.Uv2, b.Uv2, t),
        {mix(a.Tint.r, b.Tint.r), mix(a.Tint.g, b.Tint.g), mix(a.Tint.b, b.Tint.b), mix(a.Tint.a, b.Tint.a)}};
}

// A triangle that is clipped by one plane after the other.
struct Polygon {
    static constexpr size_t MAX_CORNERS = 24; // each plane adds one corner at most
    Gpu::Vertex Corners[MAX_CORNERS];
    size_t Count = 0;

    // Walks the edges, keeps corners on the plane's positive side and adds one where an edge
    // crosses it, so the order round the polygon stays. Corners beyond MAX_CORNERS are dropped; a
    // triangle needs more than 21 planes to get there.
    void Clip(const ClipPlane& plane) {
        Polygon rest;
        for (size_t i = 0; i < Count; ++i) {
            const Gpu::Vertex &from = Corners[i], &to = Corners[(i + 1) % Count];
            const float a = Distance(plane, from.Position), b = Distance(plane, to.Position);
            if (a >= 0 && rest.Count < MAX_CORNERS) rest.Corners[rest.Count++] = from;
            // The signs differ here, so a - b is never 0. With a = 3 and b = -1 the cut is at 0.75
            // of the edge.
            if ((a >= 0) != (b >= 0) && rest.Count < MAX_CORNERS)
                rest.Corners[rest.Count++] = Interpolate(from, to, a / (a - b));
        }
        Count = rest.Count;
        std::copy_n(rest.Corners, Count, Corners);
    }
};

} // namespace

// Compares the centre's distance to each plane with the box's reach along the plane's normal. With
// a half size of 1, a normal along x and a centre 0.5 behind the plane, the reach is 1, so the box
// intersects. A box outside, but near where two planes meet, can also count as INTERSECTING.
// Without planes the result is INSIDE.
eCulling Cull(const Bounds& bounds, std::span<const ClipPlane> planes) {
    const Vector3 center = bounds.Center(), half = bounds.Size() * 0.5f;
    eCulling culling = eCulling::INSIDE;
    for (const ClipPlane& plane : planes) {
        const float middle = Distance(plane, center), reach = glm::dot(glm::abs(Vector3(plane)), half);
        if (middle + reach < 0) return eCulling::OUTSIDE;
        if (middle - reach < 0) culling = eCulling::INTERSECTING;
    }
    return culling;
}

// The camera is kept by pointer and must outlive the use of this list. The sort key isn't reset
// here, and neither is m_Next, which gathers lists until HasChanged.
void DrawList::Begin(const Camera& camera) {
    m_Camera = &camera;
    m_Vertices.Size = m_Indices.Size = m_Sorted.Size = m_KeyBegin = 0;
    m_Items.clear();
    m_Masks.clear();
    m_Groups.clear();
    m_Mask = m_Fade = -1;
}

// Depth is kept in whole thousandths: 1.2341 and 1.2344 both become 1234, and the other two values
// must tell them apart. Items from here on are the ones that Clip cuts.
void DrawList::SetSortKey(float depth, uint64_t order, uint32_t serial) {
    m_SortKey = {int32_t(std::lround(depth * 1000)), serial, order};
    m_KeyBegin = m_Items.size();
}

// Divides the height in pixels by the height in units that is visible at the position: 1080 pixels
// and an orthographic size of 5 give 108. In perspective the distance counts along the view
// direction. At or behind the camera the limit avoids a division by zero or a negative result, and
// the value gets huge.
float DrawList::PixelsPerUnit(Vector3 position) const {
    const float height = m_Camera->PixelRect().height;
    if (m_Camera->IsOrthographic()) return height / std::max(2 * m_Camera->Size(), 1e-6f);
    const float distance = glm::dot(position - m_Camera->Owner().Position(), m_Camera->Forward());
    return height / std::max(2 * distance * std::tan(glm::radians(m_Camera->FieldOfView()) / 2), 1e-6f);
}

// Reserves room that the caller must fill. Indices count from the start of the shared vertex
// array, so the caller adds First to its own. Extending the last item works because its indices
// end where the new ones begin.
DrawList::Geometry DrawList::Add(const Material& material, Texture* mainTexture, size_t vertices,
                                 size_t indices) {
    DrawItem* last = m_Items.empty() ? nullptr : &m_Items.back();
    if (last && last->Material == &material && last->Image == mainTexture && last->Key == m_SortKey &&
        last->Mask == m_Mask) {
        last->Count += uint32_t(indices);
    } else {
        // Starts to decode its file on another thread, while the list is still being filled.
        if (mainTexture && !(last && last->Image == mainTexture)) mainTexture->Prepare();
        m_Items.push_back(
            {m_SortKey, &material, mainTexture, uint32_t(m_Indices.Size), uint32_t(indices), m_Mask, m_Fade});
    }
    const auto first = uint32_t(m_Vertices.Size);
    return {m_Vertices.Add(vertices), m_Indices.Add(indices), first};
}

void DrawList::Add(const Material& material, const Matrix& world, const Mesh& mesh) {
    const size_t count = mesh.m_Vertices.size();
    // Returns before anything is reserved, so that no item without indices gets into the list.
    if (mesh.m_Triangles.empty()) return;
    const Geometry geometry = Add(material, material.MainTexture().get(), count, mesh.m_Triangles.size());

    const Vector3 x(world[0]), y(world[1]), z(world[2]), origin(world[3]);
    const Vector2 scale = material.TextureScale();
    if ((scale.x > 1 || scale.y > 1) && material.MainTexture()) material.MainTexture()->SetRepeating(true);
    const Color32 color = ToColor32(material.MainColor());
    const bool isWhite = color == Color32{};
    // An array shorter than the vertices counts as missing, so the loop below never reads past its
    // end.
    const bool hasUvs = mesh.m_Uvs.size() >= count, hasColors = mesh.m_Colors.size() >= count;
    for (size_t i = 0; i < count; ++i) {
        const Vector3 corner = mesh.m_Vertices[i];
        Gpu::Vertex& vertex = geometry.Vertices[i];
        vertex.Position = origin + x * corner.x + y * corner.y + z * corner.z;
        vertex.TextureCoordinate = hasUvs ? mesh.m_Uvs[i] * scale : Vector2(0);
        vertex.Tint = !hasColors ? color : isWhite ? mesh.m_Colors[i] : Multiply(mesh.m_Colors[i], color);
    }
    for (size_t i = 0; i < mesh.m_Triangles.size(); ++i)
        geometry.Indices[i] = geometry.First + mesh.m_Triangles[i];

    if (!material.GetShader()->UsesUv2()) return;
    // Without a second set of coordinates, the position within the mesh's bounds serves: with x
    // from -2 to 2, a corner at 1 gets 0.75. The lower limit avoids a division by zero for flat
    // meshes.
    const Vector3 low = mesh.m_Bounds.Min, size = glm::max(mesh.m_Bounds.Size(), Vector3(1e-6f));
    const bool hasUvs2 = mesh.m_Uvs2.size() >= count;
    for (size_t i = 0; i < count; ++i)
        geometry.Vertices[i].Uv2 = hasUvs2 ? mesh.m_Uvs2[i] : Vector2((mesh.m_Vertices[i] - low) / size);
}

// Cuts the triangles added since the last SetSortKey and rewrites their indices in place, so it
// must run before the next key is set. Vertices of dropped triangles stay in the array,
// unreferenced.
void DrawList::Clip(std::span<const ClipPlane> planes) {
    if (m_KeyBegin >= m_Items.size()) return;
    const size_t begin = m_Items[m_KeyBegin].First;
    // Reads from a copy, since the output can outgrow the input: a triangle cut to five corners
    // becomes three triangles, and its nine indices would overwrite the next ones before they are
    // read.
    m_Unclipped.assign(m_Indices.Items.get() + begin, m_Indices.Items.get() + m_Indices.Size);
    m_Indices.Size = begin;
    for (size_t i = m_KeyBegin; i < m_Items.size(); ++i) {
        DrawItem& item = m_Items[i];
        const uint32_t* corner = m_Unclipped.data() + (item.First - begin);
        const uint32_t* const end = corner + item.Count;
        item.First = uint32_t(m_Indices.Size);
        for (; corner < end; corner += 3) {
            Bounds bounds;
            for (int k = 0; k < 3; ++k) bounds.Add(m_Vertices.Items[corner[k]].Position);
            const eCulling culling = Cull(bounds, planes);
            if (culling == eCulling::INSIDE) std::copy_n(corner, 3, m_Indices.Add(3));
            if (culling != eCulling::INTERSECTING) continue;
            Polygon rest;
            for (int k = 0; k < 3; ++k) rest.Corners[rest.Count++] = m_Vertices.Items[corner[k]];
            for (const ClipPlane& plane : planes) rest.Clip(plane);
            // The test by bounds is coarse, so a triangle may turn out to lie outside only here.
            if (rest.Count < 3) continue;
            const auto first = uint32_t(m_Vertices.Size);
            std::copy_n(rest.Corners, rest.Count, m_Vertices.Add(rest.Count));
            // A fan round the first corner: four corners give 0 1 2 and 0 2 3.
            uint32_t* index = m_Indices.Add((rest.Count - 2) * 3);
            for (uint32_t k = 2; k < rest.Count; ++k)
                for (const uint32_t offset : {0u, k - 1, k}) *index++ = first + offset;
        }
        item.Count = uint32_t(m_Indices.Size) - item.First;
    }
    const auto isEmpty = [](const DrawItem& item) { return item.Count == 0; };
    m_Items.erase(std::remove_if(m_Items.begin() + ptrdiff_t(m_KeyBegin), m_Items.end(), isEmpty),
                  m_Items.end());
}

// Makes a mask current for the items that follow. A new one is drawn into the list at once, and
// its items are then moved to m_Masks, while their vertices and indices stay in the shared arrays.
// This overwrites the sort key, so call SetSortKey afterwards.
void DrawList::SetStencilMask(Renderer* mask) {
    m_Mask = -1;
    if (!mask) return;
    const auto known = std::ranges::find(m_Masks, mask, &StencilMask::Source);
    if (known != m_Masks.end()) {
        m_Mask = int(known - m_Masks.begin());
        return;
    }
    // Registers the outer mask first and leaves it in m_Mask, so the mask's own items are clipped
    // by it and Outer gets its index.
    SetStencilMask(mask->StencilMask());
    StencilMask stencil{mask, m_Mask, {}};
    const size_t begin = m_Items.size();
    m_SortKey = {0, mask->Serial(), ~uint64_t(0)}; // a key that nothing else has
    mask->Draw(*this);
    stencil.Items.assign(m_Items.begin() + ptrdiff_t(begin), m_Items.end());
    m_Items.resize(begin);
    // Keeps the mask's indices out of the range that a later Clip rewrites.
    m_KeyBegin = begin;
    m_Masks.push_back(std::move(stencil));
    m_Mask = int(m_Masks.size()) - 1;
}

// Draws a mask into the stencil buffer, after the masks that clip it. -1: no mask from now on.
void DrawList::UseStencilMask(int mask, const Matrix& viewProjection) {
    if (mask < 0) return Gpu::SetStencil(0, Gpu::eStencil::TEST);
    static const auto& material = *new std::shared_ptr<Material>(Material::Create("Stencil Mask"));
    std::vector<int> chain;
    // Follows Outer from the inside out but inserts at the front, so the outermost mask is written
    // first, with 1, and the innermost last, with the depth that items are tested against.
    for (int each = mask; each >= 0; each = m_Masks[size_t(each)].Outer) chain.insert(chain.begin(), each);
    Gpu::ClearStencil();
    int depth = 0;
    for (const int each : chain) {
        Gpu::SetStencil(++depth, Gpu::eStencil::WRITE);
        for (const DrawItem& item : m_Masks[size_t(each)].Items)
            Gpu::Draw(*material, item.Image, viewProjection, item.First, item.Count);
    }
    Gpu::SetStencil(depth, Gpu::eStencil::TEST);
}

// Returns false when this group or one around it has an alpha of 0; m_Fade is then -1 and the
// caller can skip the object.
bool DrawList::SetFadeGroup(const FadeGroup* group) {
    m_Fade = -1;
    if (!group) return true;
    if (group->GetAlpha() == 0 || !SetFadeGroup(FadeGroup::Above(group->Owner().Parent()))) return false;
    // Searched only after the recursion above, which may grow m_Groups and so invalidate
    // iterators. For a new group the position found is the end, which is just the index it gets
    // below.
    const auto known = std::ranges::find(m_Groups, group, &FadeLayer::Source);
    const int above = m_Fade;
    m_Fade = int(known - m_Groups.begin());
    if (known == m_Groups.end()) m_Groups.push_back({group, above, {}, {}});
    return true;
}

// Replaces the items of each fading group by one quad, inner groups first. Draw renders the group to the quad's texture
// before anything else.
void DrawList::ReplaceFadeGroups(const Matrix& viewProjection) {
    static const auto& plain = *new std::shared_ptr<Material>(Material::Create());
    const Rect screen = m_Camera->PixelRect();
    // Backwards, so that an inner group's quad, which belongs to Outer, is already among the items
    // when the outer group collects its own.
    for (int i = int(m_Groups.size()) - 1; i >= 0; --i) {
        FadeLayer& layer = m_Groups[size_t(i)];
        const auto isOther = [i](const DrawItem& item) { return item.Fade != i; };
        const auto own = std::stable_partition(m_Items.begin(), m_Items.end(), isOther);
        layer.Items.assign(own, m_Items.end());
        m_Items.erase(own, m_Items.end());
        std::sort(layer.Items.begin(), layer.Items.end());

        // Starts inverted, so a group without items gets a negative size and is skipped below,
        // before back() is called on an empty list.
        Vector2 low(1), high(0); // in fractions of the camera's viewport
        for (const DrawItem& item : layer.Items)
            for (uint32_t k = 0; k < item.Count; ++k) {
                const Vector3 corner = m_Vertices.Items[m_Indices.Items[item.First + k]].Position;
                const Vector4 position = viewProjection * Vector4(corner, 1);
                // Maps -1 to 1 onto 0 to 1. For points behind the camera the limit on w gives huge
                // fractions, which are cut to the viewport below.
                const Vector2 seen = Vector2(position) / std::max(position.w, 1e-6f) * 0.5f + 0.5f;
                low = glm::min(low, seen);
                high = glm::max(high, seen);
            }
        const Vector2 size(screen.width, screen.height);
        // Rounds outwards to whole pixels, so that no edge of the group is cut off.
        low = glm::floor(glm::max(low, Vector2(0)) * size);
        high = glm::ceil(glm::min(high, Vector2(1)) * size);
        layer.Pixels = {low.x, low.y, high.x - low.x, high.y - low.y};
        if (layer.Pixels.width < 1 || layer.Pixels.height < 1) {
            layer.Items.clear();
            continue;
        }
        RenderTexture& canvas = *layer.Source->Canvas(int(layer.Pixels.width), int(layer.Pixels.height));
        // The quad takes the place of the group's last item in the sorted order.
        m_SortKey = layer.Items.back().Key;
        m_Mask = -1;
        m_Fade = layer.Outer;
        const Geometry geometry = Add(*plain, &canvas, 4, 6);
        // Turns the key's thousandths back into units, but not nearer than the near plane, which
        // would cut the quad away.
        const float depth = std::max(float(m_SortKey.Depth) / 1000, m_Camera->Near());
        for (uint32_t k = 0; k < 4; ++k) {
            const Vector2 corner(k == 1 || k == 2 ? high.x : low.x, k >= 2 ? high.y : low.y);
            Gpu::Vertex& vertex = geometry.Vertices[k];
            vertex.Position = m_Camera->ScreenToWorld({screen.x + corner.x, screen.y + corner.y, depth});
            // Divides by the canvas's real size, so a larger canvas shows only its used part: 200
            // pixels of 256 end at 0.78125.
            vertex.TextureCoordinate = vertex.Uv2 = (corner - low) / Vector2(canvas.Width(), canvas.Height());
            vertex.Tint = ToColor32({1, 1, 1, layer.Source->GetAlpha()});
        }
        for (uint32_t k = 0; const uint32_t corner : {0, 1, 2, 0, 2, 3})
            geometry.Indices[k++] = geometry.First + corner;
    }
}

// Returns the number of batches, without the draws of stencil masks. Call it once after each
// Begin, since it makes each item's First refer to m_Sorted instead of m_Indices.
int DrawList::Draw(uint32_t buffer) {
    const Matrix viewProjection = m_Camera->ViewProjection();
    if (!m_Groups.empty()) ReplaceFadeGroups(viewProjection);
    if (!std::is_sorted(m_Items.begin(), m_Items.end())) std::sort(m_Items.begin(), m_Items.end());
    // Copies the indices in drawing order, so that neighbouring items lie side by side and one
    // call can cover a batch. No index belongs to two items, so this size is enough for items,
    // masks and groups together.
    uint32_t* sorted = m_Sorted.Add(m_Indices.Size);
    const auto copyIndices = [this, &sorted](std::vector<DrawItem>& items) {
        for (DrawItem& item : items) {
            const uint32_t* from = m_Indices.Items.get() + item.First;
            item.First = uint32_t(sorted - m_Sorted.Items.get());
            sorted = std::copy_n(from, item.Count, sorted);
        }
    };
    copyIndices(m_Items);
    for (StencilMask& stencil : m_Masks) copyIndices(stencil.Items);
    for (FadeLayer& layer : m_Groups) copyIndices(layer.Items);
    m_Sorted.Size = size_t(sorted - m_Sorted.Items.get());
    if (m_Sorted.Size)
        Gpu::Upload({m_Vertices.Items.get(), m_Vertices.Size}, {m_Sorted.Items.get(), m_Sorted.Size});

    int calls = 0;
    const auto draw = [&](const std::vector<DrawItem>& items) {
        int mask = -1;
        for (size_t i = 0; i < items.size(); ++calls) {
            const DrawItem& item = items[i];
            if (item.Mask != mask) UseStencilMask(mask = item.Mask, viewProjection);
            size_t count = 0;
            // Items of 6, 6 and 12 indices that can be batched become one call with 24.
            for (; i < items.size() && items[i].CanBatchWith(item); ++i) count += items[i].Count;
            Gpu::Draw(*item.Material, item.Image, viewProjection, item.First, count);
        }
        if (mask >= 0) UseStencilMask(-1, viewProjection);
    };
    const Rect screen = m_Camera->PixelRect();
    // Inner groups first, as the canvas of an outer one shows their quads.
    for (size_t i = m_Groups.size(); i-- > 0;) {
        const FadeLayer& layer = m_Groups[i];
        if (layer.Items.empty()) continue;
        RenderTexture& canvas = *layer.Source->Canvas(1, 1);
        // Shifts the viewport without scaling it: when the group starts at pixel 300, that pixel
        // lands on the canvas at 0.
        Gpu::SetTarget(canvas.Target(), {-layer.Pixels.x, -layer.Pixels.y, screen.width, screen.height},
                       {0, 0, float(canvas.Width()), float(canvas.Height())});
        Gpu::Clear({0, 0, 0, 0});
        draw(layer.Items);
        canvas.MarkDrawn();
    }

    Gpu::SetTarget(buffer, screen);
    if (m_Camera->ClearMode() == eClear::COLOR) {
        const Color color = m_Camera->ClearColor();
        // Colours are multiplied by their alpha: 1, 0.5, 0 with alpha 0.5 clears to 0.5, 0.25, 0,
        // 0.5.
        Gpu::Clear({color.r * color.a, color.g * color.a, color.b * color.a, color.a});
    }
    draw(m_Items);
    return calls;
}

// Counts after clipping, including the shapes of masks and, once Draw has run, the quads of fade
// groups.
size_t DrawList::Triangles() const { return m_Indices.Size / 3; }

// Appends this list to the frame's snapshot, in screen coordinates so that a moving camera counts
// as a change. LooksLike matches items to indices by running counts, which needs the order in
// which they were added, before Draw sorts them. Once IsStatic is false the rest is skipped, as
// such a snapshot never looks like another.
void DrawList::AddToSnapshot() {
    const auto isStatic = [](const DrawItem& item) {
        return item.Material->GetShader()->IsPlain() && (!item.Image || item.Image->IsStatic());
    };
    m_Next.IsStatic &= m_Masks.empty() && m_Groups.empty() && std::ranges::all_of(m_Items, isStatic);
    if (!m_Next.IsStatic) return;
    const auto first = uint32_t(m_Next.Vertices.size());
    for (size_t i = 0; i < m_Vertices.Size; ++i) {
        Gpu::Vertex corner = m_Vertices.Items[i];
        corner.Position = m_Camera->WorldToScreen(corner.Position);
        m_Next.Vertices.push_back(corner);
    }
    for (size_t i = 0; i < m_Indices.Size; ++i) m_Next.Indices.push_back(first + m_Indices.Items[i]);
    m_Next.Items.insert(m_Next.Items.end(), m_Items.begin(), m_Items.end());
}

// Whether nothing has moved by more than a two-thousandth of the screen's height, and colours changed little or only on small
// items, such as a star.
bool DrawList::FrameSnapshot::LooksLike(const FrameSnapshot& other) const {
    const auto isSameItem = [](const DrawItem& x, const DrawItem& y) {
        return x.Image == y.Image && x.Key == y.Key && x.Count == y.Count;
    };
    const Vector3 tolerance(float(Screen::Height()) / 2000);
    const auto isSamePlace = [=](const Gpu::Vertex& x, const Gpu::Vertex& y) {
        return x.TextureCoordinate == y.TextureCoordinate &&
               glm::all(glm::lessThan(glm::abs(x.Position - y.Position), tolerance));
    };
    // Equal indices and equally many vertices make it valid to use one index for both snapshots
    // below.
    if (!IsStatic || !other.IsStatic || Indices != other.Indices ||
        !std::ranges::equal(Items, other.Items, isSameItem) ||
        !std::ranges::equal(Vertices, other.Vertices, isSamePlace))
        return false;
    size_t i = 0;
    for (const DrawItem& item : Items) {
        float change = 0; // 1 for each pixel that turned from black to white
        for (const size_t end = i + item.Count; i < end; i += 3) {
            int difference = 0;
            Vector2 corners[3];
            for (size_t k = 0; k < 3; ++k) {
                const uint32_t index = Indices[i + k];
                difference =
                    std::max(difference, Difference(Vertices[index].Tint, other.Vertices[index].Tint));
                corners[k] = Vertices[index].Position;
            }
            const Vector2 x = corners[1] - corners[0], y = corners[2] - corners[0];
            // The triangle's area in pixels times its largest change of colour. At a height of
            // 1080 the limit for each item is 116.64: a square of 100 by 100 pixels may change by
            // 2 of 255, which gives 78.4, but not by 3, which gives 117.6.
            change += std::abs(x.x * y.y - x.y * y.x) / 2 * float(difference) / 255;
        }
        if (change > 400 * tolerance.x * tolerance.x) return false;
    }
    return true;
}

// Ends the frame's snapshot; an incomplete one counts as changed.
bool DrawList::HasChanged(bool isComplete) {
    m_Next.IsStatic &= isComplete;
    const bool hasChanged = !m_Shown.LooksLike(m_Next);
    // Replaces m_Shown only on a change, so slow movements add up against the same frame until
    // they are noticed.
    if (hasChanged) std::swap(m_Shown, m_Next);
    m_Next.Clear();
    return hasChanged;
}

} // namespace engine
