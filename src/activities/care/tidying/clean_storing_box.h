#pragma once
// A box where items are stored: toy box, dresser or bookshelf. It opens and glows while something that belongs there is
// held, accepts it, and refuses what belongs elsewhere.
#include "engine/objects/component.h"
#include "engine/objects/names.h"

#include <string>

namespace engine {
class ClipPlayer;
class Collider2D;
} // namespace engine

namespace Plumo {

class CleanStoringBox final : public engine::Component {
public:
    enum class eStoringType { DRESSER, TOYBOX, BOOKSHELF };

    static void Describe(engine::Type<CleanStoringBox>& type);

    eStoringType Type() const { return m_Type; }
    engine::Collider2D* DropZone() const;
    engine::Vector3 Opening() const; // where stored items disappear

    void ResetAnimation();
    void HoverAcceptBox(); // open until the next reset
    void AcceptBox();
    void DenyBox();
    void LightUp(); // once, to point out the place

    void OnStart() override { ResetAnimation(); }
    void OnFrame() override;

private:
    void Show(const std::string& clip);

    eStoringType m_Type = eStoringType::DRESSER;
    engine::Ref<engine::ClipPlayer> m_Animation; // its default clip is the place at rest
    std::string m_GrantedAnimation, m_DenyAnimation, m_LightUpAnimation, m_LightingCycle;
    engine::Ref<engine::SceneObject> m_AnimationObject; // shown while one of them plays
    engine::Ref<engine::SceneObject> m_PoufObject, m_Opening;
    engine::Ref<engine::ClipPlayer> m_PoufAnimation;
    std::string m_PoufAnimationString;
    bool m_StartCycle = false;
};
ENUM_NAMES(CleanStoringBox::eStoringType, DRESSER, TOYBOX, BOOKSHELF)

} // namespace Plumo
