#pragma once
// Fades the whole screen, or any object, by its material's alpha. The two events name the object whose fade is complete;
// for the screen that is FadePlane().
#include "core/patterns/singleton.h"
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

namespace engine {
class Material;
class MeshRenderer;
} // namespace engine

namespace Plumo {

class FadeController final : public SceneSingleton<FadeController> {
public:
    static constexpr const char* PLANE_PREFAB_PATH = "Prefabs/GameScene/FadeTransition";
    static constexpr engine::Color WHITE{1, 1, 1, 1};

    engine::Event<engine::SceneObject*> m_FadeFromComplete, m_FadeToComplete;

    // Fades the screen, or a target. Returns false and logs a warning when the target has nothing to fade; then no
    // event is raised.
    bool FadeToColor(const engine::Color& color, float duration, engine::SceneObject* target = nullptr,
                     float endAlpha = 1, float startAlpha = 0);
    bool FadeFromColor(const engine::Color& color, float duration, engine::SceneObject* target = nullptr,
                       float endAlpha = 0, float startAlpha = 1);
    bool IsFadeCompleted() const; // whether the screen's fade is fully opaque or gone
    engine::SceneObject* FadePlane() const { return m_FadePlane.Get(); }

private:
    using Completed = engine::Event<engine::SceneObject*> FadeController::*;
    bool Fade(const engine::Color& color, float duration, engine::SceneObject* target, float endAlpha,
              float startAlpha, Completed completed, bool stopsOthers);
    engine::SceneObject* SetUpPlane(const engine::Color& color);
    std::shared_ptr<engine::Material> PlaneMaterial() const;

    engine::Ref<engine::SceneObject> m_FadePlane;
};

// A shared background behind screens, visible until each Show has had its Hide; never shown on low-end devices.
class PersistentBackground final : public engine::Component {
public:
    static constexpr const char* PREFAB_PATH = "Prefabs/PersistentBackground";
    static PersistentBackground* Instance(); // null when the template is missing
    static bool IsInstanceNull() { return !m_Instance; }

    void Show(float depth);
    void Hide();
    void Pause() { SetPlaying(false); }
    void Resume() { SetPlaying(true); }
    void OnCreate() override;
    void OnDestroy() override;

private:
    void SetPlaying(bool isPlaying);
    void SetVisible(bool isVisible);

    static engine::Ref<PersistentBackground> m_Instance;
    int m_ShowCount = 0;
};

} // namespace Plumo
