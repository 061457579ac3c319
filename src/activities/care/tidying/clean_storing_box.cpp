/*
 * Plays the feedback of a place where items are put away. A one-time reaction goes back to rest
 * through ResetAnimation and then fades its own clip in with Show, so the latest call wins.
 * Hovering works differently: it only sets m_StartCycle, and OnFrame keeps asking for the lighting
 * clip until a reset clears the flag.
 */
#include "activities/care/tidying/clean_storing_box.h"

#include "engine/animation/clip_player.h"
#include "engine/graphics/collider.h"

namespace Plumo {

REGISTER_TYPE(CleanStoringBox)

void CleanStoringBox::Describe(engine::Type<CleanStoringBox>& type) {
    type.Inherits<Component>();
    type.Requires<engine::BoxCollider2D>();
    type.Field("m_Type", &CleanStoringBox::m_Type);
    type.Field("m_Animation", &CleanStoringBox::m_Animation);
    type.Field("m_GrantedAnimation", &CleanStoringBox::m_GrantedAnimation);
    type.Field("m_DenyAnimation", &CleanStoringBox::m_DenyAnimation);
    type.Field("m_LightUpAnimation", &CleanStoringBox::m_LightUpAnimation);
    type.Field("m_LightingCycle", &CleanStoringBox::m_LightingCycle);
    type.Field("m_AnimationObject", &CleanStoringBox::m_AnimationObject);
    type.Field("m_PoufObject", &CleanStoringBox::m_PoufObject);
    type.Field("m_PoufAnimation", &CleanStoringBox::m_PoufAnimation);
    type.Field("m_PoufAnimationString", &CleanStoringBox::m_PoufAnimationString);
    type.Field("m_Opening", &CleanStoringBox::m_Opening);
    type.Method("LightUp", &CleanStoringBox::LightUp);
}

engine::Collider2D* CleanStoringBox::DropZone() const { return FindComponent<engine::Collider2D>(); }
// Without an opening object, the box's own position serves.
engine::Vector3 CleanStoringBox::Opening() const { return (m_Opening ? *m_Opening : Owner()).Position(); }

void CleanStoringBox::ResetAnimation() {
    // Has to be cleared, or the next OnFrame would show the lighting clip again over the clip that
    // follows.
    m_StartCycle = false;
    m_AnimationObject->SetActive(false);
    m_PoufObject->SetActive(false);
    if (const auto& rest = m_Animation->DefaultClip())
        m_Animation->CrossFade(rest->Name);
    else
        m_Animation->Stop();
}

void CleanStoringBox::Show(const std::string& clip) {
    m_AnimationObject->SetActive(true);
    m_Animation->CrossFade(clip, 0.15f);
}

void CleanStoringBox::HoverAcceptBox() {
    m_AnimationObject->SetActive(true);
    m_StartCycle = true;
}

void CleanStoringBox::OnFrame() {
    if (m_StartCycle) Show(m_LightingCycle);
}

void CleanStoringBox::AcceptBox() {
    // The reset goes first because it hides the two objects that the following lines show.
    ResetAnimation();
    Show(m_GrantedAnimation);
    m_PoufObject->SetActive(true);
    m_PoufAnimation->Play(m_PoufAnimationString);
}

void CleanStoringBox::DenyBox() {
    ResetAnimation();
    Show(m_DenyAnimation);
}

void CleanStoringBox::LightUp() {
    ResetAnimation();
    Show(m_LightUpAnimation);
}

} // namespace Plumo
