/*
 * Moves an object along a path frame by frame, and turns notifications of two buttons into
 * animations. Notifications that carry a key are also logged, whichever subject sent them.
 */
#include "tools/galleries/motion_gallery.h"

#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "presentation/animation/plumo_animator.h"
#include "presentation/widgets/ui_button.h"

#include <cmath>

namespace Plumo {

REGISTER_TYPE(PathFollower)
REGISTER_TYPE(MotionGallery)

void PathFollower::Describe(engine::Type<PathFollower>& type) {
    type.Inherits<Component>();
    type.Field("m_Path", &PathFollower::m_Path);
    type.Field("m_Seconds", &PathFollower::m_Seconds);
}

void PathFollower::OnFrame() {
    // The remainder is kept at the end of a lap: with 4 seconds, a frame of 0.2 adds 0.05, so 0.98
    // becomes 0.03 and not 0.
    m_Ratio = std::fmod(m_Ratio + engine::Clock::Delta() / m_Seconds, 1.0f);
    const engine::Vector3 position = m_Path->GetPointOnPath(m_Ratio);
    const engine::Vector3 delta = m_Path->GetPointOnPath(m_Ratio + 0.01f) - position;
    Owner().SetPosition(position);
    // Movement straight up, (0, 1), gives 90 degrees. Without any movement the last angle stays,
    // as atan2(0, 0) would snap it to 0.
    if (delta.x != 0 || delta.y != 0) Owner().SetAngles({0, 0, glm::degrees(std::atan2(delta.y, delta.x))});
}

void MotionGallery::Describe(engine::Type<MotionGallery>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Animator", &MotionGallery::m_Animator);
    type.Field("m_NowButton", &MotionGallery::m_NowButton);
    type.Field("m_LaterButton", &MotionGallery::m_LaterButton);
}

void MotionGallery::RegisterSubjectsList() {
    m_SubjectsList = {m_Animator, m_NowButton, m_LaterButton};
    SubjectObserver::RegisterSubjectsList();
}

void MotionGallery::OnNotify(ISubject* subject, const engine::Value& args) {
    if (m_NowButton->IsFired(subject, args)) m_Animator->Play("Happy");
    // Queued, where the other button plays its animation without that option.
    if (m_LaterButton->IsFired(subject, args)) m_Animator->Play("Wave", {.Queue = true});
    if (const auto* notification = args.As<const sNotification*>())
        engine::Log::Info(notification->Key + " " + notification->args->at(1).Text());
}

} // namespace Plumo
