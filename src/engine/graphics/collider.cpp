/*
 * Finds the colliders that a ray, a point or a sphere meets, and tells components when a trigger
 * begins to overlap another collider. Each shape supplies a flat outline and a depth range in
 * local space; Refresh turns them into world points and bounds and keeps these until something
 * changes. The tests then work in the xy plane, and z only decides about distance and order.
 * Covers and Overlaps read the kept outline as it is, so Refresh has to run before them. All
 * queries walk one shared list of enabled colliders, sorted by serial.
 */
#include "engine/graphics/collider.h"

#include "engine/graphics/renderer.h"
#include "engine/objects/runtime.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(BoxCollider)
REGISTER_TYPE(SphereCollider)
REGISTER_TYPE(CapsuleCollider)
REGISTER_TYPE(BoxCollider2D)
REGISTER_TYPE(PolygonCollider2D)

namespace {

// The enabled ones, by serial. Components are disabled before they are destroyed, so no pointer dangles.
RuntimeScoped<std::vector<Collider*>> s_Colliders;
RuntimeScoped<uint64_t> s_LastSerial;

FRAME_HOOK(OVERLAPS, Colliders::ReportOverlaps)

float Squared(Vector2 v) { return glm::dot(v, v); }

float SquaredDistance(Vector2 point, Vector2 a, Vector2 b) {
    const Vector2 side = b - a;
    const float length = Squared(side);
    // Clamping keeps the nearest point on the side. For the point (3, 4) and the side (0, 0) to
    // (2, 0), t would be 1.5 and becomes 1, so the result is 1 + 16 = 17. A side without length
    // counts as the point a.
    const float t = length > 0 ? std::clamp(glm::dot(point - a, side) / length, 0.0f, 1.0f) : 0;
    return Squared(point - a - side * t);
}

float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

float SquaredDistance(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    const float c1 = Cross(b - a, c - a), d1 = Cross(b - a, d - a), a2 = Cross(d - c, a - c),
                b2 = Cross(d - c, b - c);
    // They cross when the ends of each lie on different sides of the other. Merely touching gives
    // a product of 0 and is left to the distances below, where it results in 0. Lines that don't
    // cross are always nearest at one of the four ends.
    if (c1 * d1 < 0 && a2 * b2 < 0) return 0; // they cross
    return std::min({SquaredDistance(a, c, d), SquaredDistance(b, c, d), SquaredDistance(c, a, b),
                     SquaredDistance(d, a, b)});
}

// A line has one side, a point a side without length, a polygon as many as corners.
size_t Sides(const Outline& outline) { return outline.Points.size() < 3 ? 1 : outline.Points.size(); }

// Counts the sides that lie to the right of the point at its height: an odd number means inside.
// From (1, 1) in a square from (0, 0) to (2, 2) only the side at x = 2 counts. This works for
// concave outlines and for either direction of the corners.
bool IsInside(const Outline& outline, Vector2 point) {
    const auto& points = outline.Points;
    if (points.size() < 3) return false;
    bool inside = false;
    for (size_t i = 0, before = points.size() - 1; i < points.size(); before = i++) {
        const Vector2 a = points[i], b = points[before];
        // Comparing both ends with the same > skips horizontal sides, which would divide by zero,
        // and counts a corner at the point's height for just one of two sides that pass through
        // it.
        if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}

// The corners go around the box, as neighbours in the list are joined by a side.
void AddBox(Outline& outline, Vector2 min, Vector2 max) {
    outline.Points.push_back(min);
    outline.Points.push_back({max.x, min.y});
    outline.Points.push_back(max);
    outline.Points.push_back({min.x, max.y});
}

bool IsInQuery(const Collider& collider, LayerMask layers) {
    const int layer = collider.Owner().Layer();
    // The ignored layer stays out even if the mask contains it.
    return layers.Has(layer) && layer != Layers::IGNORED;
}

// At equal depth later objects come first, because they are drawn over earlier ones.
bool IsNearer(float a, const Collider& first, float b, const Collider& second) {
    return a != b ? a < b : first.Owner().Id() > second.Owner().Id();
}

void SortHits(std::vector<ColliderHit>& hits) {
    std::sort(hits.begin(), hits.end(), [](const ColliderHit& a, const ColliderHit& b) {
        return IsNearer(a.Distance, *a.Target, b.Distance, *b.Target);
    });
}

} // namespace

// --- One collider

void Collider::Describe(Type<Collider>& type) {
    type.Inherits<Component>();
    type.Field("m_IsTrigger", &Collider::m_IsTrigger);
}

void Collider::OnEnable() {
    // A new, larger serial at the end keeps the list sorted. The binary search in OnDisable and
    // the pass in ReportOverlaps depend on that.
    m_Serial = ++s_LastSerial;
    s_Colliders.push_back(this);
}

void Collider::OnDisable() {
    const auto found =
        std::lower_bound(s_Colliders.begin(), s_Colliders.end(), m_Serial,
                         [](const Collider* a, uint64_t serial) { return a->m_Serial < serial; });
    // The comparison covers a collider that isn't in the list.
    if (found != s_Colliders.end() && *found == this) s_Colliders.erase(found);
    // Forgotten, so that after enabling it again every overlap counts as new.
    m_Inside.clear();
}

void Collider::Refresh() const {
    const SceneObject& self = Owner();
    const uint32_t version = self.MatrixVersion();
    // The matrix version shows that the object moved, HasChanged that the shape itself did.
    // Without either, the kept outline still holds.
    if (version == m_SeenVersion && !HasChanged()) return;
    m_SeenVersion = version;
    m_Outline.Points.clear();
    m_Outline.Radius = 0;
    const Vector2 depth = Shape(m_Outline);
    const Matrix& world = self.WorldMatrix();
    const Vector3 x(world[0]), y(world[1]), z(world[2]);
    // The outline is placed halfway through the depth: a range of 2 to 6 shifts it by 4 along the
    // object's z axis.
    const Vector3 middle = Vector3(world[3]) + z * ((depth.x + depth.y) / 2);
    m_Bounds = Bounds();
    for (Vector2& point : m_Outline.Points) {
        const Vector3 position = middle + x * point.x + y * point.y;
        // The bounds need the z that the next line drops.
        m_Bounds.Add(position);
        point = Vector2(position);
    }
    // Widening is only for bounds that contain something.
    if (m_Bounds.IsEmpty()) return;
    // A circle stays a circle under uneven scale, and the longer axis decides: radius 5 at a scale
    // of (2, 3) becomes 15.
    if (m_Outline.Radius > 0)
        m_Outline.Radius *= std::sqrt(std::max(Squared(Vector2(x)), Squared(Vector2(y))));
    // Half of the depth along the turned z axis, taken as absolute values so that turning or
    // mirroring can't shrink the bounds, plus the radius in all directions.
    const Vector3 around = glm::abs(z) * ((depth.y - depth.x) / 2) + m_Outline.Radius;
    m_Bounds.Min -= around;
    m_Bounds.Max += around;
}

const Bounds& Collider::WorldBounds() const {
    Refresh();
    return m_Bounds;
}

// Whether the point is inside the outline or within its radius plus the margin. Needs a Refresh
// before it.
bool Collider::Covers(Vector2 point, float margin) const {
    if (point.x < m_Bounds.Min.x - margin || point.x > m_Bounds.Max.x + margin ||
        point.y < m_Bounds.Min.y - margin || point.y > m_Bounds.Max.y + margin)
        return false;
    if (IsInside(m_Outline, point)) return true;
    const float reach = m_Outline.Radius + margin;
    // Without radius and margin the border adds nothing to the test above.
    if (reach <= 0) return false;
    const auto& points = m_Outline.Points;
    // The last corner joins the first. A single point is joined to itself, which makes a circle of
    // the radius; two points make a capsule.
    for (size_t i = 0; i < Sides(m_Outline); ++i)
        if (SquaredDistance(point, points[i], points[(i + 1) % points.size()]) <= reach * reach) return true;
    return false;
}

// Both colliders need a Refresh before it. Depth doesn't matter: things far apart in z overlap if
// their outlines do.
bool Collider::Overlaps(const Collider& other) const {
    if (!m_Bounds.OverlapsXY(other.m_Bounds)) return false;
    const auto &ours = m_Outline.Points, &theirs = other.m_Outline.Points;
    // One corner is enough. If no borders meet, an outline is either wholly inside the other or
    // wholly outside, and meeting borders are found below.
    if (IsInside(m_Outline, theirs[0]) || IsInside(other.m_Outline, ours[0])) return true;
    // Circles of radius 2 and 3 overlap up to a distance of 5 between their centres.
    const float reach = m_Outline.Radius + other.m_Outline.Radius;
    for (size_t i = 0; i < Sides(m_Outline); ++i)
        for (size_t k = 0; k < Sides(other.m_Outline); ++k)
            if (SquaredDistance(ours[i], ours[(i + 1) % ours.size()], theirs[k],
                                theirs[(k + 1) % theirs.size()]) <= reach * reach)
                return true;
    return false;
}

bool Collider::Contains(Vector2 point) const {
    if (!IsActiveAndEnabled()) return false;
    Refresh();
    return Covers(point, 0);
}

std::optional<float> Collider::IntersectRay(const Ray& ray) const {
    if (ray.Direction.z == 0 || !IsActiveAndEnabled()) return std::nullopt;
    Refresh();
    // Cameras look along z, so the outline is tested where the ray crosses the middle of its depth. The hit is on the near
    // side.
    const auto distanceTo = [&](float z) { return (z - ray.Origin.z) / ray.Direction.z; };
    // With bounds from z = 10 to 20 and a ray from z = 0 along +z, these are 10 and 20. The
    // outline is tested at 15 and the result is 10. A ray that begins between them gets 0.
    const float front = distanceTo(m_Bounds.Min.z), back = distanceTo(m_Bounds.Max.z);
    if (!(std::max(front, back) >= 0)) return std::nullopt; // behind, or nothing there
    const Vector2 point = Vector2(ray.Origin) + Vector2(ray.Direction) * ((front + back) / 2);
    if (!Covers(point, 0)) return std::nullopt;
    return std::max(0.0f, std::min(front, back));
}

// --- Shapes

Bounds RendererBounds::Find(const Component& component) const {
    const Renderer* renderer = m_Renderer.Find(component);
    // Without a renderer it is a box of size 1 around the object's origin.
    return renderer ? renderer->LocalBounds() : Bounds::Around(Vector3(0), Vector3(1));
}

// Remembers what it returns, and HasChanged compares with that. A further Get after a change
// therefore hides the change from HasChanged.
const Bounds& RendererBounds::Get(const Component& component) const { return m_Last = Find(component); }

bool RendererBounds::HasChanged(const Component& component) const {
    const Bounds now = Find(component);
    return now.Min != m_Last.Min || now.Max != m_Last.Max;
}

void BoxCollider::Describe(Type<BoxCollider>& type) {
    type.Inherits<Collider>();
    type.Field("m_Center", &BoxCollider::m_Center);
    type.Field("m_Size", &BoxCollider::m_Size);
}

Vector2 BoxCollider::Shape(Outline& outline) const {
    const Bounds box = Box();
    if (!box.IsEmpty()) AddBox(outline, Vector2(box.Min), Vector2(box.Max));
    return {box.Min.z, box.Max.z};
}

void SphereCollider::Describe(Type<SphereCollider>& type) {
    type.Inherits<Collider>();
    type.Field("m_Center", &SphereCollider::m_Center);
    type.Field("m_Radius", &SphereCollider::m_Radius);
}

// The depth range has no extent, because Refresh adds the radius in z too: centre 10 and radius 3
// without scale reach from 7 to 13.
Vector2 SphereCollider::Shape(Outline& outline) const {
    outline.Points.push_back(Vector2(m_Center));
    outline.Radius = m_Radius;
    return Vector2(m_Center.z);
}

void CapsuleCollider::Describe(Type<CapsuleCollider>& type) {
    type.Inherits<Collider>();
    type.Field("m_Center", &CapsuleCollider::m_Center);
    type.Field("m_Radius", &CapsuleCollider::m_Radius);
    type.Field("m_Height", &CapsuleCollider::m_Height);
    type.Field("m_Direction", &CapsuleCollider::m_Direction);
}

Vector2 CapsuleCollider::Shape(Outline& outline) const {
    Vector3 half(0);
    // From the centre to the middle of a round end: height 10 and radius 2 give 3. A height below
    // twice the radius gives 0, and so a sphere. Along z both points fall together in the outline,
    // and the length goes into the depth range.
    half[int(m_Direction)] = std::max(0.0f, m_Height / 2 - m_Radius);
    outline.Points.push_back(Vector2(m_Center - half));
    outline.Points.push_back(Vector2(m_Center + half));
    outline.Radius = m_Radius;
    return {m_Center.z - half.z, m_Center.z + half.z};
}

void Collider2D::Describe(Type<Collider2D>& type) { type.Inherits<Collider>(); }

void BoxCollider2D::Describe(Type<BoxCollider2D>& type) {
    type.Inherits<Collider2D>();
    type.Field("m_Center", &BoxCollider2D::m_Center);
    type.Field("m_Size", &BoxCollider2D::m_Size);
}

Bounds BoxCollider2D::Box() const {
    // m_Center only counts together with a size of its own; otherwise the renderer's bounds are
    // used as they are.
    return m_Size ? Bounds::Around(Vector3(m_Center, 0), Vector3(*m_Size, 0)) : m_RendererBounds.Get(*this);
}

Vector2 BoxCollider2D::Shape(Outline& outline) const {
    const Bounds box = Box();
    if (!box.IsEmpty()) AddBox(outline, Vector2(box.Min), Vector2(box.Max));
    return Vector2(0);
}

void PolygonCollider2D::Describe(Type<PolygonCollider2D>& type) {
    type.Inherits<Collider2D>();
    type.Field("m_Points", &PolygonCollider2D::m_Points);
}

Vector2 PolygonCollider2D::Shape(Outline& outline) const {
    // Taken in the given order; the last point is joined to the first.
    outline.Points.assign(m_Points.begin(), m_Points.end());
    return Vector2(0);
}

// --- All of them

const std::vector<ColliderHit>& Colliders::RayCast(const Ray& ray, LayerMask layers) {
    // Reused: the returned list holds until the next RayCast, so copy it before calling code that
    // may cast again. FindAtPoint and SphereCast each keep such a list as well.
    static std::vector<ColliderHit> hits;
    hits.clear();
    for (Collider* collider : s_Colliders) {
        if (collider->Is2D() || !IsInQuery(*collider, layers)) continue;
        if (const auto distance = collider->IntersectRay(ray)) hits.push_back({collider, *distance});
    }
    SortHits(hits);
    return hits;
}

const std::vector<Collider2D*>& Colliders::FindAtPoint(Vector2 point, LayerMask layers) {
    static std::vector<Collider2D*> found;
    found.clear();
    for (Collider* collider : s_Colliders)
        if (collider->Is2D() && IsInQuery(*collider, layers) && collider->Contains(point))
            found.push_back(static_cast<Collider2D*>(collider));
    // Ordered by the z of the objects, smallest first, since these shapes have no depth of their
    // own.
    std::sort(found.begin(), found.end(), [](const Collider2D* a, const Collider2D* b) {
        return IsNearer(a->Owner().Position().z, *a, b->Owner().Position().z, *b);
    });
    return found;
}

// Moves a sphere from the given point along +z, without an end.
const std::vector<ColliderHit>& Colliders::SphereCast(Vector3 from, float radius, LayerMask layers) {
    static std::vector<ColliderHit> hits;
    hits.clear();
    for (Collider* collider : s_Colliders) {
        if (collider->Is2D() || !IsInQuery(*collider, layers)) continue;
        // Also refreshes the outline that Covers reads below.
        const Bounds& bounds = collider->WorldBounds();
        // Skips what lies wholly behind the start, then tests the outline with the radius as a
        // margin.
        if (bounds.Max.z + radius < from.z || !collider->Covers(Vector2(from), radius)) continue;
        // Measured to the front of the bounds, whatever the shape is: a front at 10 and a radius
        // of 2 give 8 from z = 0. What the sphere touches at the start gets 0.
        hits.push_back({collider, std::max(0.0f, bounds.Min.z - radius - from.z)});
    }
    SortHits(hits);
    return hits;
}

namespace {

struct Overlap {
    // References instead of pointers, as a callback can destroy either of them before its turn
    // comes.
    Ref<Collider> Trigger, Other;
};
std::vector<Overlap> s_NewOverlaps; // of this frame

void Notify(const Ref<Collider>& listener, const Ref<Collider>& other) {
    // Callbacks may add, destroy and disable components and colliders.
    for (size_t i = 0; listener && other && i < listener->Owner().Components().size(); ++i) {
        // Asked again before each component, because the callback before it may have disabled one
        // of the two.
        if (!listener->IsActiveAndEnabled() || !other->IsActiveAndEnabled()) return;
        Component* component = listener->Owner().Components()[i];
        if (!component->GetType().HasOverlap || !component->IsActiveAndEnabled()) continue;
        CatchAndLog(component->Name(), [&] { component->OnOverlap(*other); });
    }
}

} // namespace

// Each trigger remembers the serials of those that it overlaps, in the order of s_Colliders, so that one pass finds
// the new ones. Disabling and enabling a collider gives it another serial, and so causes another OnOverlap.
void Colliders::ReportOverlaps() {
    static std::vector<uint64_t> inside;
    for (Collider* trigger : s_Colliders) {
        if (!trigger->m_IsTrigger) {
            // If it becomes a trigger again, it starts without known overlaps.
            if (!trigger->m_Inside.empty()) trigger->m_Inside.clear();
            continue;
        }
        trigger->Refresh();
        inside.clear();
        // Both lists rise by serial, so this only moves forward. With 2, 5, 9 known and 5, 7
        // overlapping now, 2 is passed, 5 is known, and 7 is new because 9 comes next. What no
        // longer overlaps just drops out, without a callback.
        auto known = trigger->m_Inside.begin();
        for (Collider* other : s_Colliders) {
            // Colliders of the same object don't report each other.
            if (&other->Owner() == &trigger->Owner()) continue;
            // Of two triggers with serials 3 and 7 only 3 reports, so neither gets the callback
            // twice.
            if (other->m_IsTrigger && other->m_Serial < trigger->m_Serial)
                continue; // that one reports the pair
            other->Refresh();
            if (!trigger->Overlaps(*other)) continue;
            inside.push_back(other->m_Serial);
            while (known != trigger->m_Inside.end() && *known < other->m_Serial) ++known;
            if (known == trigger->m_Inside.end() || *known != other->m_Serial)
                s_NewOverlaps.push_back({trigger, other});
        }
        // The old list's memory serves the next trigger.
        trigger->m_Inside.swap(inside);
    }
    // Callbacks wait until the pass is over, because they may enable or disable colliders and so
    // change the list that it walks.
    for (size_t i = 0; i < s_NewOverlaps.size(); ++i) {
        // A copy, which stays valid whatever happens to the list during the callbacks. Both sides
        // are told, the trigger's object first.
        const Overlap overlap = s_NewOverlaps[i];
        Notify(overlap.Trigger, overlap.Other);
        Notify(overlap.Other, overlap.Trigger);
    }
    s_NewOverlaps.clear();
}

} // namespace engine
