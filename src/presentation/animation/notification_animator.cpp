/*
 * Turns a notification into text, looks up its reaction, cross-fades to the first clip and queues
 * the others behind it.
 */
#include "presentation/animation/notification_animator.h"

#include "engine/animation/clip_player.h"

namespace Plumo {

REGISTER_TYPE(NotificationAnimator)

void NotificationAnimator::Describe(engine::Type<NotificationAnimator>& type) {
    type.Inherits<Observer>();
    type.Requires<engine::ClipPlayer>();
    type.Field("m_Reactions", &NotificationAnimator::m_Reactions);
}

void NotificationAnimator::OnNotify(ISubject*, const engine::Value& args) {
    // Other values, such as records, are ignored.
    if (!args.IsText() && !args.IsNumber() && !args.EnumType()) return;
    const auto reaction = m_Reactions.find(args.ToText());
    if (reaction == m_Reactions.end() || reaction->second.empty()) return;
    auto& player = *FindComponent<engine::ClipPlayer>();
    player.CrossFade(reaction->second.front());
    for (size_t i = 1; i < reaction->second.size(); ++i) player.Queue(reaction->second[i]);
    // Queued last, so the character falls back to the default clip once the reaction is over.
    if (player.DefaultClip()) player.Queue(player.DefaultClip()->Name);
}

} // namespace Plumo
