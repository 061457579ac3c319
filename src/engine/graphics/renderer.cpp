/*
 * Keeps the list of living renderers and hands their meshes, mesh sources and lines to a DrawList.
 * Several renderers may hold one material or mesh; a copy marked with a renderer's serial number
 * belongs to that renderer, and colour changes go to such a copy. The list and the serial counter
 * are shared without a lock, so renderers have to be made and destroyed on one thread at a time.
 */
#include "engine/graphics/renderer.h"

#include "engine/graphics/draw_list.h"

#include <glm/geometric.hpp>

#include <cmath>

namespace engine {

REGISTER_TYPE(MeshRenderer)
REGISTER_TYPE(LineRenderer)

static std::vector<Renderer*>& Instances() {
    static std::vector<Renderer*> list;
    return list;
}

const std::vector<Renderer*>& Renderer::All() { return Instances(); }

Renderer::Renderer()
    : m_Index(uint32_t(Instances().size())) {
    static uint32_t last = 0;
    // Counts from 1, so that an owner of 0 can mean that a material or mesh belongs to no
    // renderer.
    m_Serial = ++last;
    Instances().push_back(this);
}

Renderer::~Renderer() {
    auto& list = Instances();
    // The last renderer moves into the gap, which changes the list's order. Its index has to
    // follow, or its own removal would hit another entry. For the last renderer itself both
    // assignments change nothing.
    list[m_Index] = list.back();
    list[m_Index]->m_Index = m_Index;
    list.pop_back();
}

void Renderer::Describe(Type<Renderer>& type) {
    type.Inherits<Component>();
    // The material comes before the colour: SetColor changes the material held at that moment, and
    // a later one would replace it together with its colour.
    type.Property("m_Material", &Renderer::SharedMaterial, &Renderer::TakeMaterial);
    type.Property("color", &Renderer::GetColor, &Renderer::SetColor);
    type.Property("alpha", &Renderer::GetAlpha, &Renderer::SetAlpha);
}

const std::shared_ptr<Material>& Renderer::SharedMaterial() const {
    if (!m_Material) m_Material = DefaultMaterial();
    return m_Material;
}

const std::shared_ptr<Material>& Renderer::OwnMaterial() {
    if (SharedMaterial() && !HasOwnMaterial()) {
        m_Material = m_Material->Copy();
        // The mark makes HasOwnMaterial true, so later calls return this copy instead of making
        // another.
        m_Material->m_Owner = m_Serial;
    }
    return m_Material;
}

void Renderer::TakeMaterial(const std::shared_ptr<Material>& material) {
    if (material == m_Material) return;
    m_Material = material;
    // A material marked by another renderer would otherwise be coloured by both; an unmarked one
    // stays shared.
    if (material && material->m_Owner) OwnMaterial();
}

Color Renderer::GetColor() const { return SharedMaterial() ? m_Material->MainColor() : Color(); }

void Renderer::SetColor(const Color& color) {
    if (!SharedMaterial() || color == GetColor()) return; // keeps sharing the material
    OwnMaterial()->SetMainColor(color);
}

void Renderer::SetAlpha(float alpha) {
    Color color = GetColor();
    color.a = alpha;
    SetColor(color);
}

Bounds Renderer::WorldBounds() const {
    const Matrix& world = Owner().WorldMatrix();
    const Bounds local = LocalBounds();
    const Vector3 center(world * Vector4(local.IsEmpty() ? Vector3(0) : local.Center(), 1));
    const Vector3 half = local.Size() * 0.5f;
    // Adds up how far each half side reaches along the world's axes, whatever its sign. A square
    // with half sides of 1, turned by 45 degrees about z, reaches 0.71 + 0.71 = 1.41 along x and
    // y.
    const Vector3 reach = glm::abs(Vector3(world[0])) * half.x + glm::abs(Vector3(world[1])) * half.y +
                          glm::abs(Vector3(world[2])) * half.z;
    return {center - reach, center + reach};
}

// --- Meshes

void MeshRenderer::Describe(Type<MeshRenderer>& type) {
    type.Inherits<Renderer>();
    type.Property("m_Mesh", &MeshRenderer::SharedMesh, &MeshRenderer::TakeMesh);
}

const std::shared_ptr<Mesh>& MeshRenderer::OwnMesh() {
    if (m_Mesh && m_Mesh->m_Owner == Serial()) return m_Mesh;
    m_Mesh = m_Mesh ? m_Mesh->Copy() : Mesh::Create();
    m_Mesh->m_Owner = Serial();
    return m_Mesh;
}

void MeshRenderer::TakeMesh(const std::shared_ptr<Mesh>& mesh) {
    if (mesh == m_Mesh) return;
    m_Mesh = mesh;
    if (mesh && mesh->m_Owner) OwnMesh();
}

std::shared_ptr<Material> MeshRenderer::DefaultMaterial() const {
    // On the heap and never freed, so that it outlives renderers destroyed at the program's end.
    static const auto& text = *new std::shared_ptr<Material>(Material::Create());
    return m_Source.Find(*this) ? text : nullptr;
}

Bounds MeshRenderer::LocalBounds() const {
    if (IMeshSource* source = m_Source.Find(*this)) return source->LocalBounds();
    return m_Mesh ? m_Mesh->GetBounds() : Bounds();
}

void MeshRenderer::Draw(DrawList& list) {
    const Material* material = SharedMaterial().get();
    if (!material || material->IsTransparent()) return;
    if (IMeshSource* source = m_Source.Find(*this))
        source->Draw(list, *material, Owner().WorldMatrix());
    else if (m_Mesh && !m_Mesh->IsTransparent())
        list.Add(*material, Owner().WorldMatrix(), *m_Mesh);
}

// --- Lines

void LineRenderer::Describe(Type<LineRenderer>& type) {
    type.Inherits<Renderer>();
    type.Field("m_Points", &LineRenderer::m_Points);
    type.Field("m_StartWidth", &LineRenderer::m_StartWidth);
    type.Field("m_EndWidth", &LineRenderer::m_EndWidth);
    type.Field("m_StartColor", &LineRenderer::m_StartColor);
    type.Field("m_EndColor", &LineRenderer::m_EndColor);
    type.Field("m_IsInWorld", &LineRenderer::m_IsInWorld);
}

void LineRenderer::SetPoint(int index, Vector3 point) {
    if (index < 0) throw ArgumentOutOfRange("index");
    // Points skipped over get the new one's position: with 2 points, index 4 fills 2, 3 and 4.
    if (size_t(index) >= m_Points.size()) m_Points.resize(size_t(index) + 1, point);
    m_Points[size_t(index)] = point;
}

Bounds LineRenderer::LocalBounds() const {
    Bounds bounds;
    const Vector3 half(std::max(m_StartWidth, m_EndWidth) * 0.5f, std::max(m_StartWidth, m_EndWidth) * 0.5f,
                       0);
    for (const Vector3& point : m_Points) {
        const Vector3 local = m_IsInWorld ? Owner().ToLocal(point) : point;
        bounds.Add(local - half);
        bounds.Add(local + half);
    }
    return bounds;
}

// Antialiased: there are four vertices across the line, so that its edges fade over one pixel.
void LineRenderer::Draw(DrawList& list) {
    const Material* material = SharedMaterial().get();
    const size_t count = m_Points.size();
    if (!material || count < 2) return;
    // Between two points lie three quads of six indices, hence 18: three points take 12 vertices
    // and 36 indices.
    const auto geometry = list.Add(*material, material->MainTexture().get(), count * 4, (count - 1) * 18);

    const Matrix& world = Owner().WorldMatrix();
    const auto position = [&](size_t i) {
        return m_IsInWorld ? m_Points[i] : Vector3(world * Vector4(m_Points[i], 1));
    };
    const auto across = [&](size_t from, size_t to) { // the line's left, or nothing between equal points
        const Vector2 direction = Vector2(position(to)) - Vector2(position(from));
        const float length = glm::length(direction);
        return length > 0 ? Vector2(-direction.y, direction.x) / length : Vector2(0);
    };
    const float scale = m_IsInWorld ? 1 : glm::length(Vector3(world[1]));
    for (size_t i = 0; i < count; ++i) {
        const Vector3 at = position(i);
        const Vector2 before = across(i ? i - 1 : 0, i ? i : 1),
                      after = i + 1 < count ? across(i, i + 1) : before;
        // A straight line gives length 2 and the factor 0.5, so a side of 1. A right angle gives
        // 1.41 and the factor 1, so a side of 1.41, which keeps the width.
        Vector2 side = before + after;
        const float length = glm::length(side);
        // Lengthened in bends, so that the line keeps its width, but no more than to twice.
        if (length > 0)
            side *= std::min(2 / (length * length), 2 / length);
        else
            side = before;

        const float t = float(i) / float(count - 1), pixel = 1 / list.PixelsPerUnit(at);
        const float half = std::max(Lerp(m_StartWidth, m_EndWidth, t) * scale, 0.0f) * 0.5f;
        const Color32 color =
            Multiply(ToColor32(Lerp(m_StartColor, m_EndColor, t)), ToColor32(material->MainColor()));
        const float inner = std::max(half - pixel * 0.5f, 0.0f), outer = half > 0 ? half + pixel * 0.5f : 0;
        const float offsets[] = {-outer, -inner, inner, outer};
        for (size_t k = 0; k < 4; ++k) {
            Gpu::Vertex& vertex = geometry.Vertices[i * 4 + k];
            vertex.Position = at + Vector3(side * offsets[k], 0);
            vertex.TextureCoordinate = vertex.Uv2 = {t, k < 2 ? 0 : 1};
            vertex.Tint = color;
            if (k == 0 || k == 3) vertex.Tint.a = 0;
        }
    }
    uint32_t* index = geometry.Indices;
    for (uint32_t i = 0; i + 1 < count; ++i)
        for (uint32_t k = 0; k < 3; ++k) {
            // The next point's vertices begin 4 later: at point 1 with k = 2 the triangles are 6,
            // 7, 11 and 6, 11, 10, counted from First.
            const uint32_t corner = geometry.First + i * 4 + k;
            for (const uint32_t offset : {0, 1, 5, 0, 5, 4}) *index++ = corner + offset;
        }
}

} // namespace engine
