#pragma once
// A gallery of animations: an object that follows a path, and a figure with an animator.
#include "core/patterns/observer.h"
#include "presentation/animation/bezier_path.h"

namespace PlumoStudios::PlumoAnimations {
class PlumoAnimator;
}

namespace Plumo {

class UIButton;

// Follows a path in a loop, at constant speed and turned in its direction.
class PathFollower : public engine::Component {
public:
    static void Describe(engine::Type<PathFollower>& type);
    void OnFrame() override;

private:
    engine::Ref<BezierPath> m_Path;
    float m_Seconds = 4; // for the whole path
    float m_Ratio = 0;
};

class MotionGallery : public SubjectObserver {
public:
    static void Describe(engine::Type<MotionGallery>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void RegisterSubjectsList() override;

private:
    engine::Ref<PlumoStudios::PlumoAnimations::PlumoAnimator> m_Animator;
    engine::Ref<UIButton> m_NowButton, m_LaterButton;
};

} // namespace Plumo
