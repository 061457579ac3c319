#pragma once
// The code behind which a maker may put what is for the maker alone: a gate that asks for it, in an asset of the application's
// own. Without that asset nothing passes.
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
