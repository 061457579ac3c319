#pragma once
// A gallery of components that no activity uses yet, each with a visible effect: two arrows scroll a list by one toy at a time,
// and the star button moves the selected toy along a path to the rug.
#include "core/patterns/observer.h"

namespace Plumo {

class AnimationObserver;
class CameraButton;
class CustomUIButton;
class ScrollItemController;
class StarsAnimation;
class TweenPath;
class UIDirectionalButton;

class PropsGallery : public SubjectObserver {
public:
    static void Describe(engine::Type<PropsGallery>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void RegisterSubjectsList() override;

private:
    engine::Routine GiveToy();
    void OnStarsEnded();

    engine::Ref<UIDirectionalButton> m_Arrows;
    engine::Ref<ScrollItemController> m_Toys;
    engine::Ref<CustomUIButton> m_GiveButton;
    engine::Ref<TweenPath> m_Path;
    engine::Ref<StarsAnimation> m_Stars;
    engine::Ref<CameraButton> m_SwapButton;
    engine::Ref<AnimationObserver> m_Bubble;
    engine::Ref<engine::SceneObject> m_Given;
};

} // namespace Plumo
