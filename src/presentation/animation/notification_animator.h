#pragma once
// A character that reacts to the game: it plays clips when a subject notifies it, and then returns to its previous
// clip. A notification is a text, a number, or an enumerator.
//
//     { "type": "NotificationAnimator", "m_SubjectsList": ["sky:CustomDotsController"],
//       "m_Reactions": { "TouchingDots": ["Happy"], "MINI_GAME_OVER": ["Wave", "Yawn", "Sleep"] } }
//
// Clips are played one after another; a looping clip has to be the last.
#include "core/patterns/observer.h"

#include <map>
#include <string>
#include <vector>

namespace Plumo {

class NotificationAnimator final : public Observer {
public:
    static void Describe(engine::Type<NotificationAnimator>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    std::map<std::string, std::vector<std::string>> m_Reactions;
};

} // namespace Plumo
