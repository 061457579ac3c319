#pragma once
// Somebody in the picture who takes part: plays clips of his own when a subject tells something, and then goes on with
// what he did before. What is told is a text, a number, or an enumeration's member.
//
//     { "type": "Spectator", "m_SubjectsList": ["sky:CustomDotsController"],
//       "m_Reactions": { "TouchingDots": ["Happy"], "MINI_GAME_OVER": ["Wave", "Yawn", "Sleep"] } }
//
// Clips follow each other; one that goes round is the last.
#include "core/patterns/observer.h"

#include <map>
#include <string>
#include <vector>

namespace Plumo {

class Spectator final : public Observer {
public:
    static void Describe(engine::Type<Spectator>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    std::map<std::string, std::vector<std::string>> m_Reactions;
};

} // namespace Plumo
