/*
 * Simulates square particles and draws them as quads. Emit appends particles with random values
 * from the ranges, OnFrame moves them and removes those whose life is over, and Draw writes the
 * rest into a draw list. They share m_Particles, whose positions are in the world; LocalBounds
 * converts them to the object's space.
 */
#include "engine/graphics/particles.h"

#include "engine/graphics/draw_list.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(ParticleBurst)

void ParticleBurst::Describe(Type<ParticleBurst>& type) {
    type.Inherits<Renderer>();
    // The list of particles and the pause aren't described here: they are the state of a running
    // emitter, not its settings.
    type.Field("m_Count", &ParticleBurst::m_Count);
    type.Field("m_PlaysOnEnable", &ParticleBurst::m_PlaysOnEnable);
    type.Field("m_Life", &ParticleBurst::m_Life);
    type.Field("m_Speed", &ParticleBurst::m_Speed);
    type.Field("m_Directions", &ParticleBurst::m_Directions);
    type.Field("m_Size", &ParticleBurst::m_Size);
    type.Field("m_Spin", &ParticleBurst::m_Spin);
    type.Field("m_Gravity", &ParticleBurst::m_Gravity);
    type.Field("m_Radius", &ParticleBurst::m_Radius);
    type.Field("m_EndScale", &ParticleBurst::m_EndScale);
    type.Field("m_StartColor", &ParticleBurst::m_StartColor);
    type.Method("Play", &ParticleBurst::Play);
}

void ParticleBurst::OnEnable() {
    if (m_PlaysOnEnable) Play();
}

void ParticleBurst::Emit(int count) {
    const auto between = [](Vector2 range) { return Random::Float(range.x, range.y); };
    for (int i = 0; i < count; ++i) {
        const float angle = glm::radians(between(m_Directions)),
                    around = Random::Float(0, glm::radians(360.0f));
        // The area of a disc grows with the square of its radius, so the root spreads the
        // particles evenly; without it they would crowd at the centre. With a radius of 10, a
        // random 0.25 gives 5: a quarter of them begin in the inner half.
        const float speed = between(m_Speed), away = m_Radius * std::sqrt(Random::Float(0, 1));
        Particle particle;
        particle.Position = Owner().Position() + Vector3(std::cos(around), std::sin(around), 0) * away;
        particle.Velocity = Vector3(std::cos(angle), std::sin(angle), 0) * speed;
        particle.Angle = Random::Float(0, 360);
        particle.Spin = between(m_Spin);
        particle.Size = between(m_Size);
        particle.Age = 0;
        // Draw divides by the life, so it must not be 0.
        particle.Life = std::max(between(m_Life), 0.01f);
        particle.Tint = ToColor32(m_StartColor);
        m_Particles.push_back(particle);
    }
}

void ParticleBurst::OnFrame() {
    // Paused particles neither move nor age, but are still drawn.
    if (m_IsPaused) return;
    const float time = Clock::Delta();
    for (Particle& particle : m_Particles) {
        particle.Age += time;
        // The new velocity already counts for this frame's move: from rest, with a gravity of 100
        // and 0.1 seconds, it becomes -10 and the particle falls by 1.
        particle.Velocity.y -= m_Gravity * time;
        particle.Position += particle.Velocity * time;
        particle.Angle += particle.Spin * time;
    }
    // Those that stay have an age below their life, which keeps the fraction in Draw below 1.
    std::erase_if(m_Particles, [](const Particle& particle) { return particle.Age >= particle.Life; });
}

Bounds ParticleBurst::LocalBounds() const {
    Bounds bounds;
    for (const Particle& particle : m_Particles) {
        const Vector3 center = Owner().ToLocal(particle.Position),
                      half(particle.Size / 2, particle.Size / 2, 0);
        bounds.Add(center - half);
        bounds.Add(center + half);
    }
    return bounds;
}

void ParticleBurst::Draw(DrawList& list) {
    const Material* material = SharedMaterial().get();
    if (!material || m_Particles.empty()) return;
    const size_t count = m_Particles.size();
    // Four vertices and six indices a particle: three particles take 12 and 18. Exactly as many
    // must be written below.
    const auto geometry = list.Add(*material, material->MainTexture().get(), count * 4, count * 6);
    Gpu::Vertex* vertex = geometry.Vertices;
    uint32_t *index = geometry.Indices, first = geometry.First;
    for (const Particle& particle : m_Particles) {
        // The alpha below stays whole until 0.6, where (1 - 0.6) * 2.5 is 1; at 0.8 half of it is
        // left.
        const float age = particle.Age / particle.Life;
        // Half a side: a size of 32 with an end scale of 0.5 is 32 * 0.75 / 2 = 12 at half its
        // life.
        const float half = particle.Size * Lerp(1.0f, m_EndScale, age) / 2,
                    angle = glm::radians(particle.Angle);
        // The particle's own axes: y is x turned by 90 degrees. The corners' 0 and 1 become -1 and
        // 1 along them.
        const Vector3 x(std::cos(angle) * half, std::sin(angle) * half, 0), y(-x.y, x.x, 0);
        Color32 tint = Multiply(particle.Tint, ToColor32(material->MainColor()));
        // Fades in the last part of its life.
        tint.a = uint8_t(float(tint.a) * std::min(1.0f, (1 - age) * 2.5f));
        for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
            *vertex++ = {particle.Position + x * (corner.x * 2 - 1) + y * (corner.y * 2 - 1), corner, corner,
                         tint};
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) *index++ = first + corner;
        first += 4;
    }
}

} // namespace engine
