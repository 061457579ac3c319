#pragma once
// What moves by itself, in the gallery: somebody along a path, and somebody who is brought to life by an animator.
#include "core/patterns/observer.h"
#include "presentation/motion/bezier_path.h"

namespace PlumoStudios::PlumoAnimations {
class PlumoAnimator;
}

namespace Plumo {

class UIButton;

// Goes round and round, evenly, and looks ahead.
class PathFollower : public engine::Component {
public:
    static void Describe(engine::Type<PathFollower>& type);
    void OnFrame() override;

private:
    engine::Ref<BezierPath> m_Path;
    float m_Seconds = 4; // for the whole way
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
