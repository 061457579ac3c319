#pragma once
// A gate that asks for an access code, for functions that only developers may use. The code is in an asset of the application;
// without that asset no code is accepted.
//
//     AccessCodeAgeGate::Show([] { ... });
#include "core/patterns/scriptable_singleton.h"

#include <functional>
#include <string>

namespace PlumoStudios::AgeGates {

class AccessCodeAgeGate final : public Plumo::ScriptableSingleton<AccessCodeAgeGate> {
public:
    static constexpr std::string_view RESOURCE_PATH = "Security/AccessCodeAgeGate";
    static void Describe(engine::Type<AccessCodeAgeGate>& type) {
        type.Inherits<Asset>();
        type.Field("m_AccessCode", &AccessCodeAgeGate::m_AccessCode);
    }
    const std::string& AccessCode() const { return m_AccessCode; }
    static void Show(std::function<void()> succeeded);

private:
    std::string m_AccessCode;
};

} // namespace PlumoStudios::AgeGates
