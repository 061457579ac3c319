#include "engine/graphics/draw_list.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/group_fade.h"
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

float Within(const Side& side, Vector3 point) { return glm::dot(Vector3(side), point) + side.w; }

Gpu::Vertex Between(const Gpu::Vertex& a, const Gpu::Vertex& b, float t) {
    const auto mix = [t](uint8_t from, uint8_t to) {
        return uint8_t(float(from) + float(to - from) * t + 0.5f);
    };
    return {
        glm::mix(a.Position, b.Position, t),
        glm::mix(a.TextureCoordinate, b.TextureCoordinate, t),
        glm::mix(a.Place, b.Place, t),
        {mix(a.Tint.r, b.Tint.r), mix(a.Tint.g, b.Tint.g), mix(a.Tint.b, b.Tint.b), mix(a.Tint.a, b.Tint.a)}};
}

// A triangle that is clipped by one plane after the other.
struct Polygon {
    static constexpr size_t MOST = 24; // each plane adds one corner at most
    Gpu::Vertex Corners[MOST];
    size_t Count = 0;

    void Cut(const Side& side) {
        Polygon rest;
        for (size_t i = 0; i < Count; ++i) {
            const Gpu::Vertex &from = Corners[i], &to = Corners[(i + 1) % Count];
            const float a = Within(side, from.Position), b = Within(side, to.Position);
            if (a >= 0 && rest.Count < MOST) rest.Corners[rest.Count++] = from;
            if ((a >= 0) != (b >= 0) && rest.Count < MOST)
                rest.Corners[rest.Count++] = Between(from, to, a / (a - b));
        }
        Count = rest.Count;
        std::copy_n(rest.Corners, Count, Corners);
    }
};

} // namespace

eSight SightOf(const Bounds& bounds, std::span<const Side> sides) {
    const Vector3 center = bounds.Center(), half = bounds.Size() * 0.5f;
    eSight sight = eSight::WITHIN;
    for (const Side& side : sides) {
        const float middle = Within(side, center), reach = glm::dot(glm::abs(Vector3(side)), half);
        if (middle + reach < 0) return eSight::OUTSIDE;
        if (middle - reach < 0) sight = eSight::ACROSS;
    }
    return sight;
}

void DrawList::Begin(const Camera& camera) {
    m_Camera = &camera;
    m_Vertices.Size = m_Indices.Size = m_Sorted.Size = m_PlaceBegin = 0;
    m_Pieces.clear();
    m_Cutters.clear();
    m_Groups.clear();
    m_Shape = m_Fade = -1;
}

void DrawList::SetPlace(float depth, uint64_t order, uint32_t serial) {
    m_Place = {int32_t(std::lround(depth * 1000)), serial, order};
    m_PlaceBegin = m_Pieces.size();
}

float DrawList::PixelsPerUnit(Vector3 at) const {
    const float height = m_Camera->PixelRect().height;
    if (m_Camera->IsOrthographic()) return height / std::max(2 * m_Camera->Size(), 1e-6f);
    const float distance = glm::dot(at - m_Camera->Owner().Position(), m_Camera->Forward());
    return height / std::max(2 * distance * std::tan(glm::radians(m_Camera->FieldOfView()) / 2), 1e-6f);
}

DrawList::Room DrawList::Add(const Material& material, Texture* picture, size_t vertices, size_t indices) {
    Piece* last = m_Pieces.empty() ? nullptr : &m_Pieces.back();
    if (last && last->Look == &material && last->Image == picture && last->Where == m_Place &&
        last->Shape == m_Shape) {
        last->Count += uint32_t(indices);
    } else {
        // Starts to decode its file on another thread, while the list is still being filled.
        if (picture && !(last && last->Image == picture)) picture->Prepare();
        m_Pieces.push_back(
            {m_Place, &material, picture, uint32_t(m_Indices.Size), uint32_t(indices), m_Shape, m_Fade});
    }
    const auto first = uint32_t(m_Vertices.Size);
    return {m_Vertices.Add(vertices), m_Indices.Add(indices), first};
}

void DrawList::Add(const Material& material, const Matrix& world, const Mesh& mesh) {
    const size_t count = mesh.m_Vertices.size();
    if (mesh.m_Triangles.empty()) return;
    const Room room = Add(material, material.MainTexture().get(), count, mesh.m_Triangles.size());

    const Vector3 x(world[0]), y(world[1]), z(world[2]), origin(world[3]);
    const Vector2 scale = material.TextureScale(), offset = material.TextureOffset();
    if ((scale.x > 1 || scale.y > 1) && material.MainTexture()) material.MainTexture()->SetRepeating(true);
    const Color32 color = ToColor32(material.MainColor());
    const bool isWhite = color == Color32{};
    const bool hasUvs = mesh.m_Uvs.size() >= count, hasColors = mesh.m_Colors.size() >= count;
    for (size_t i = 0; i < count; ++i) {
        const Vector3 corner = mesh.m_Vertices[i];
        Gpu::Vertex& vertex = room.Vertices[i];
        vertex.Position = origin + x * corner.x + y * corner.y + z * corner.z;
        vertex.TextureCoordinate = hasUvs ? mesh.m_Uvs[i] * scale + offset : offset;
        vertex.Tint = !hasColors ? color : isWhite ? mesh.m_Colors[i] : Multiply(mesh.m_Colors[i], color);
    }
    for (size_t i = 0; i < mesh.m_Triangles.size(); ++i) room.Indices[i] = room.First + mesh.m_Triangles[i];

    if (!material.GetShader()->UsesPlace()) return;
    const Vector3 low = mesh.m_Bounds.Min, size = glm::max(mesh.m_Bounds.Size(), Vector3(1e-6f));
    const bool hasPlaces = mesh.m_Uvs2.size() >= count;
    for (size_t i = 0; i < count; ++i)
        room.Vertices[i].Place = hasPlaces ? mesh.m_Uvs2[i] : Vector2((mesh.m_Vertices[i] - low) / size);
}

void DrawList::Cut(std::span<const Side> sides) {
    if (m_PlaceBegin >= m_Pieces.size()) return;
    const size_t begin = m_Pieces[m_PlaceBegin].First;
    m_Uncut.assign(m_Indices.Items.get() + begin, m_Indices.Items.get() + m_Indices.Size);
    m_Indices.Size = begin;
    for (size_t i = m_PlaceBegin; i < m_Pieces.size(); ++i) {
        Piece& piece = m_Pieces[i];
        const uint32_t* corner = m_Uncut.data() + (piece.First - begin);
        const uint32_t* const end = corner + piece.Count;
        piece.First = uint32_t(m_Indices.Size);
        for (; corner < end; corner += 3) {
            Bounds bounds;
            for (int k = 0; k < 3; ++k) bounds.Add(m_Vertices.Items[corner[k]].Position);
            const eSight sight = SightOf(bounds, sides);
            if (sight == eSight::WITHIN) std::copy_n(corner, 3, m_Indices.Add(3));
            if (sight != eSight::ACROSS) continue;
            Polygon rest;
            for (int k = 0; k < 3; ++k) rest.Corners[rest.Count++] = m_Vertices.Items[corner[k]];
            for (const Side& side : sides) rest.Cut(side);
            if (rest.Count < 3) continue;
            const auto first = uint32_t(m_Vertices.Size);
            std::copy_n(rest.Corners, rest.Count, m_Vertices.Add(rest.Count));
            uint32_t* index = m_Indices.Add((rest.Count - 2) * 3);
            for (uint32_t k = 2; k < rest.Count; ++k)
                for (const uint32_t offset : {0u, k - 1, k}) *index++ = first + offset;
        }
        piece.Count = uint32_t(m_Indices.Size) - piece.First;
    }
    const auto isEmpty = [](const Piece& piece) { return piece.Count == 0; };
    m_Pieces.erase(std::remove_if(m_Pieces.begin() + ptrdiff_t(m_PlaceBegin), m_Pieces.end(), isEmpty),
                   m_Pieces.end());
}

void DrawList::SetShape(Renderer* shape) {
    m_Shape = -1;
    if (!shape) return;
    const auto known = std::ranges::find(m_Cutters, shape, &Cutter::Who);
    if (known != m_Cutters.end()) {
        m_Shape = int(known - m_Cutters.begin());
        return;
    }
    SetShape(shape->Shape());
    Cutter cutter{shape, m_Shape, {}};
    const size_t begin = m_Pieces.size();
    m_Place = {0, shape->Serial(), ~uint64_t(0)}; // a key that nothing else has
    shape->Draw(*this);
    cutter.Pieces.assign(m_Pieces.begin() + ptrdiff_t(begin), m_Pieces.end());
    m_Pieces.resize(begin);
    m_PlaceBegin = begin;
    m_Cutters.push_back(std::move(cutter));
    m_Shape = int(m_Cutters.size()) - 1;
}

// Draws a mask into the stencil buffer, after the masks that clip it. -1: no mask from now on.
void DrawList::EnterShape(int shape, const Matrix& viewProjection) {
    if (shape < 0) return Gpu::SetShapes(0, Gpu::eShape::SHOWN_WITHIN);
    static const auto& mark = *new std::shared_ptr<Material>(Material::Create("Shape"));
    std::vector<int> chain;
    for (int each = shape; each >= 0; each = m_Cutters[size_t(each)].Above) chain.insert(chain.begin(), each);
    Gpu::ClearShapes();
    int depth = 0;
    for (const int each : chain) {
        Gpu::SetShapes(++depth, Gpu::eShape::IS_DRAWN);
        for (const Piece& piece : m_Cutters[size_t(each)].Pieces)
            Gpu::Draw(*mark, piece.Image, viewProjection, piece.First, piece.Count);
    }
    Gpu::SetShapes(depth, Gpu::eShape::SHOWN_WITHIN);
}

bool DrawList::SetFade(const GroupFade* fade) {
    m_Fade = -1;
    if (!fade) return true;
    if (fade->GetAlpha() == 0 || !SetFade(GroupFade::Above(fade->Owner().Parent()))) return false;
    const auto known = std::ranges::find(m_Groups, fade, &Faded::Who);
    const int above = m_Fade;
    m_Fade = int(known - m_Groups.begin());
    if (known == m_Groups.end()) m_Groups.push_back({fade, above, {}, {}});
    return true;
}

// Replaces the pieces of each fading group by one quad, inner groups first. Draw renders the group to the quad's texture
// before anything else.
void DrawList::GatherFades(const Matrix& viewProjection) {
    static const auto& plain = *new std::shared_ptr<Material>(Material::Create());
    const Rect screen = m_Camera->PixelRect();
    for (int i = int(m_Groups.size()) - 1; i >= 0; --i) {
        Faded& faded = m_Groups[size_t(i)];
        const auto isOther = [i](const Piece& piece) { return piece.Fade != i; };
        const auto own = std::stable_partition(m_Pieces.begin(), m_Pieces.end(), isOther);
        faded.Pieces.assign(own, m_Pieces.end());
        m_Pieces.erase(own, m_Pieces.end());
        std::sort(faded.Pieces.begin(), faded.Pieces.end());

        Vector2 low(1), high(0); // in fractions of the camera's viewport
        for (const Piece& piece : faded.Pieces)
            for (uint32_t k = 0; k < piece.Count; ++k) {
                const Vector3 corner = m_Vertices.Items[m_Indices.Items[piece.First + k]].Position;
                const Vector4 place = viewProjection * Vector4(corner, 1);
                const Vector2 seen = Vector2(place) / std::max(place.w, 1e-6f) * 0.5f + 0.5f;
                low = glm::min(low, seen);
                high = glm::max(high, seen);
            }
        const Vector2 size(screen.width, screen.height);
        low = glm::floor(glm::max(low, Vector2(0)) * size);
        high = glm::ceil(glm::min(high, Vector2(1)) * size);
        faded.Pixels = {low.x, low.y, high.x - low.x, high.y - low.y};
        if (faded.Pixels.width < 1 || faded.Pixels.height < 1) {
            faded.Pieces.clear();
            continue;
        }
        RenderTexture& canvas = *faded.Who->Canvas(int(faded.Pixels.width), int(faded.Pixels.height));
        m_Place = faded.Pieces.back().Where;
        m_Shape = -1;
        m_Fade = faded.Above;
        const Room room = Add(*plain, &canvas, 4, 6);
        const float depth = std::max(float(m_Place.Depth) / 1000, m_Camera->Near());
        for (uint32_t k = 0; k < 4; ++k) {
            const Vector2 corner(k == 1 || k == 2 ? high.x : low.x, k >= 2 ? high.y : low.y);
            Gpu::Vertex& vertex = room.Vertices[k];
            vertex.Position = m_Camera->ScreenToWorld({screen.x + corner.x, screen.y + corner.y, depth});
            vertex.TextureCoordinate = vertex.Place =
                (corner - low) / Vector2(canvas.Width(), canvas.Height());
            vertex.Tint = ToColor32({1, 1, 1, faded.Who->GetAlpha()});
        }
        for (uint32_t k = 0; const uint32_t corner : {0, 1, 2, 0, 2, 3})
            room.Indices[k++] = room.First + corner;
    }
}

int DrawList::Draw(uint32_t buffer) {
    const Matrix viewProjection = m_Camera->ViewProjection();
    if (!m_Groups.empty()) GatherFades(viewProjection);
    if (!std::is_sorted(m_Pieces.begin(), m_Pieces.end())) std::sort(m_Pieces.begin(), m_Pieces.end());
    uint32_t* sorted = m_Sorted.Add(m_Indices.Size);
    const auto line = [this, &sorted](std::vector<Piece>& pieces) {
        for (Piece& piece : pieces) {
            const uint32_t* from = m_Indices.Items.get() + piece.First;
            piece.First = uint32_t(sorted - m_Sorted.Items.get());
            sorted = std::copy_n(from, piece.Count, sorted);
        }
    };
    line(m_Pieces);
    for (Cutter& cutter : m_Cutters) line(cutter.Pieces);
    for (Faded& faded : m_Groups) line(faded.Pieces);
    m_Sorted.Size = size_t(sorted - m_Sorted.Items.get());
    if (m_Sorted.Size)
        Gpu::Upload({m_Vertices.Items.get(), m_Vertices.Size}, {m_Sorted.Items.get(), m_Sorted.Size});

    int calls = 0;
    const auto draw = [&](const std::vector<Piece>& pieces) {
        int shape = -1;
        for (size_t i = 0; i < pieces.size(); ++calls) {
            const Piece& piece = pieces[i];
            if (piece.Shape != shape) EnterShape(shape = piece.Shape, viewProjection);
            size_t count = 0;
            for (; i < pieces.size() && pieces[i].DrawsLike(piece); ++i) count += pieces[i].Count;
            Gpu::Draw(*piece.Look, piece.Image, viewProjection, piece.First, count);
        }
        if (shape >= 0) EnterShape(-1, viewProjection);
    };
    const Rect screen = m_Camera->PixelRect();
    for (size_t i = m_Groups.size(); i-- > 0;) {
        const Faded& faded = m_Groups[i];
        if (faded.Pieces.empty()) continue;
        RenderTexture& canvas = *faded.Who->Canvas(1, 1);
        Gpu::SetTarget(canvas.Target(), {-faded.Pixels.x, -faded.Pixels.y, screen.width, screen.height},
                       {0, 0, float(canvas.Width()), float(canvas.Height())});
        Gpu::Clear({0, 0, 0, 0});
        draw(faded.Pieces);
        canvas.MarkDrawn();
    }

    Gpu::SetTarget(buffer, screen);
    if (m_Camera->ClearMode() == eClear::COLOR) {
        const Color color = m_Camera->ClearColor();
        Gpu::Clear({color.r * color.a, color.g * color.a, color.b * color.a, color.a});
    }
    draw(m_Pieces);
    return calls;
}

size_t DrawList::Triangles() const { return m_Indices.Size / 3; }

void DrawList::Note() {
    const auto isSteady = [](const Piece& piece) {
        return piece.Look->GetShader()->IsPlain() && (!piece.Image || piece.Image->IsSteady());
    };
    m_Next.IsSteady &= m_Cutters.empty() && m_Groups.empty() && std::ranges::all_of(m_Pieces, isSteady);
    if (!m_Next.IsSteady) return;
    const auto first = uint32_t(m_Next.Corners.size());
    for (size_t i = 0; i < m_Vertices.Size; ++i) {
        Gpu::Vertex corner = m_Vertices.Items[i];
        corner.Position = m_Camera->WorldToScreen(corner.Position);
        m_Next.Corners.push_back(corner);
    }
    for (size_t i = 0; i < m_Indices.Size; ++i) m_Next.Indices.push_back(first + m_Indices.Items[i]);
    m_Next.Pieces.insert(m_Next.Pieces.end(), m_Pieces.begin(), m_Pieces.end());
}

// Whether nothing has moved by more than a two-thousandth of the screen's height, and only small things, such as a star, are
// a shade lighter or darker.
bool DrawList::Impression::LooksLike(const Impression& other) const {
    const auto isSamePiece = [](const Piece& x, const Piece& y) {
        return x.Image == y.Image && x.Where == y.Where && x.Count == y.Count;
    };
    const Vector3 step(float(Screen::Height()) / 2000);
    const auto isSamePlace = [=](const Gpu::Vertex& x, const Gpu::Vertex& y) {
        return x.TextureCoordinate == y.TextureCoordinate &&
               glm::all(glm::lessThan(glm::abs(x.Position - y.Position), step));
    };
    if (!IsSteady || !other.IsSteady || Indices != other.Indices ||
        !std::ranges::equal(Pieces, other.Pieces, isSamePiece) ||
        !std::ranges::equal(Corners, other.Corners, isSamePlace))
        return false;
    size_t i = 0;
    for (const Piece& piece : Pieces) {
        float light = 0; // as if so many pixels had turned from black to white
        for (const size_t end = i + piece.Count; i < end; i += 3) {
            int difference = 0;
            Vector2 corners[3];
            for (size_t k = 0; k < 3; ++k) {
                const uint32_t index = Indices[i + k];
                difference = std::max(difference, Difference(Corners[index].Tint, other.Corners[index].Tint));
                corners[k] = Corners[index].Position;
            }
            const Vector2 x = corners[1] - corners[0], y = corners[2] - corners[0];
            light += std::abs(x.x * y.y - x.y * y.x) / 2 * float(difference) / 255;
        }
        if (light > 400 * step.x * step.x) return false;
    }
    return true;
}

bool DrawList::IsNoticed(bool isAllNoted) {
    m_Next.IsSteady &= isAllNoted;
    const bool isNoticed = !m_Shown.LooksLike(m_Next);
    if (isNoticed) std::swap(m_Shown, m_Next);
    m_Next.Clear();
    return isNoticed;
}

} // namespace engine
