#pragma once
// A particle emitter: bursts of small pictures that fly, fall and fade, such as crumbs, puffs and stars. They live in the
// world, so that a moved emitter leaves them where they are.
#include "engine/graphics/renderer.h"

#include <vector>

namespace engine {

class ParticleBurst : public Renderer {
public:
    static void Describe(Type<ParticleBurst>& type);

    void Play() { Emit(m_Count); } // its burst
    void Emit(int count);          // now, at the object's place
    void Clear() { m_Particles.clear(); }
    void SetPaused(bool paused) { m_IsPaused = paused; }
    bool HasParticles() const { return !m_Particles.empty(); } // any still alive
    bool IsPlaying() const { return !m_IsPaused && HasParticles(); }

    void SetStartColor(const Color& color) { m_StartColor = color; } // of those emitted from now on

    Bounds LocalBounds() const override;
    void Draw(DrawList& list) override;
    void OnEnable() override;
    void OnFrame() override;

private:
    struct Particle {
        Vector3 Position, Velocity;
        float Angle, Spin, Size, Age, Life;
        Color32 Tint;
    };

    // Set in content; pairs are a minimum and a maximum.
    int m_Count = 12; // of a burst
    bool m_PlaysOnEnable = false;
    Vector2 m_Life{0.6f, 1};      // seconds
    Vector2 m_Speed{80, 160};     // units a second
    Vector2 m_Directions{0, 360}; // degrees from +x, counter-clockwise
    Vector2 m_Size{16, 32};       // units
    Vector2 m_Spin{-90, 90};      // degrees a second
    float m_Gravity = 0;          // downwards, units a second squared
    float m_Radius = 0;           // of the disc in which they begin
    float m_EndScale = 0.5f;      // of the size, at the end of life
    Color m_StartColor;

    std::vector<Particle> m_Particles;
    bool m_IsPaused = false;
};

} // namespace engine
