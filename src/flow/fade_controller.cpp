/*
 * Runs alpha fades on a screen plane or a given object, and keeps one background that screens
 * share. Both fade directions go through Fade, which prepares the material, starts the tween and
 * raises the event picked by its caller. The background counts its Show and Hide calls and
 * switches its renderers and particles with them.
 */
#include "flow/fade_controller.h"

#include "core/texts/dorizuv.h"
#include "engine/animation/tween.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "platform/hardware_manager.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(FadeController)
REGISTER_TYPE(PersistentBackground)

Ref<PersistentBackground> PersistentBackground::m_Instance;

// The plane is created on first use and kept for later fades. Killing its tweens here means that a
// new screen fade replaces the running one in both directions.
SceneObject* FadeController::SetUpPlane(const Color& color) {
    if (!m_FadePlane) {
        const auto plane = Resources::Load<Template>(PLANE_PREFAB_PATH);
        if (!plane) return nullptr;
        m_FadePlane = &Instantiate(*plane, &Owner());
    }
    if (const auto material = PlaneMaterial()) {
        material->SetColor(Material::MAIN_COLOR, color);
        Tweens::Kill(material);
    }
    return m_FadePlane.Get();
}

std::shared_ptr<Material> FadeController::PlaneMaterial() const {
    Renderer* renderer = m_FadePlane ? m_FadePlane->FindInChildren<MeshRenderer>(true) : nullptr;
    return renderer ? renderer->OwnMaterial() : nullptr;
}

bool FadeController::Fade(const Color& color, float duration, SceneObject* target, float endAlpha,
                          float startAlpha, Completed completed, bool stopsOthers) {
    // The colour reaches only the plane; a given target keeps its own and changes in alpha alone.
    if (!target) target = SetUpPlane(color);
    MeshRenderer* renderer = target ? target->FindInChildren<MeshRenderer>(true) : nullptr;
    if (!renderer || !renderer->OwnMaterial()) {
        Dorizuv::LogWarning((renderer ? "Material is NULL on Renderer: " : "Renderer is NULL on Target: ") +
                            (target ? target->Name() : std::string(PLANE_PREFAB_PATH)));
        return false;
    }
    // Matters for a target that was passed in, as SetUpPlane has already stopped the plane's
    // tweens.
    if (stopsOthers) Tweens::Kill(renderer->OwnMaterial());
    renderer->SetAlpha(startAlpha);
    const Ref<SceneObject> faded = target;
    Tweens::Fade(*renderer, endAlpha, duration)
        .Ease(eEase::LINEAR)
        .OnComplete({this, [this, completed, faded] { (this->*completed)(faded.Get()); }});
    return true;
}

bool FadeController::FadeToColor(const Color& color, float duration, SceneObject* target, float endAlpha,
                                 float startAlpha) {
    return Fade(color, duration, target, endAlpha, startAlpha, &FadeController::m_FadeToComplete, true);
}

bool FadeController::FadeFromColor(const Color& color, float duration, SceneObject* target, float endAlpha,
                                   float startAlpha) {
    return Fade(color, duration, target, endAlpha, startAlpha, &FadeController::m_FadeFromComplete, false);
}

bool FadeController::IsFadeCompleted() const {
    const auto material = PlaneMaterial();
    // No material means that no screen fade has begun, which counts as completed. A fade that ends
    // at 0.5 would keep this false, and CustomUIButton would go on dropping its FIRE.
    return !material || material->GetColor().a == 1 || material->GetColor().a == 0;
}

// --- The background

PersistentBackground* PersistentBackground::Instance() {
    if (m_Instance) return m_Instance.Get();
    // OnCreate of the new object sets m_Instance, so the result is read from there.
    if (const auto original = Resources::Load<Template>(PREFAB_PATH)) Instantiate(*original);
    return m_Instance.Get();
}

void PersistentBackground::OnCreate() {
    if (m_Instance) return DestroyNow(&Owner());
    m_Instance = this;
    SetPlaying(false);
}

void PersistentBackground::OnDestroy() {
    // A surplus copy that OnCreate destroys must not clear the reference to the one that stays.
    if (m_Instance == this) m_Instance = nullptr;
}

void PersistentBackground::Show(float depth) {
    if (HardwareManager::Instance().IsLowEndDevice()) return Hide();
    ++m_ShowCount;
    const Vector3 position = Owner().Position();
    Owner().SetPosition({position.x, position.y, depth});
    SetVisible(true);
    SetPlaying(true);
}

void PersistentBackground::Hide() {
    // Two Shows need two Hides: the first finds 2, leaves 1 and returns; the second finds 1 and
    // hides. A Hide without a Show would leave -1, so the count is reset to 0 below.
    if (m_ShowCount-- >= 2) return; // others still show it
    m_ShowCount = 0;
    SetPlaying(false);
    SetVisible(false);
}

void PersistentBackground::SetVisible(bool isVisible) {
    for (Renderer* renderer : Owner().FindAllInChildren<Renderer>(true)) renderer->SetEnabled(isVisible);
}

void PersistentBackground::SetPlaying(bool isPlaying) {
    for (ParticleBurst* particles : Owner().FindAllInChildren<ParticleBurst>(true))
        particles->SetPaused(!isPlaying);
}

} // namespace Plumo
