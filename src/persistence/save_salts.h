#pragma once
// The fixed texts that go into the signature of the save file and into the names of enciphered preferences.
// They are a setting: whoever changes one there makes every file and entry written before unreadable. They
// never go into a log.
#include "core/patterns/scriptable_singleton.h"

namespace Plumo {

class SaveSalts final : public ScriptableSingleton<SaveSalts> {
public:
    static constexpr std::string_view RESOURCE_PATH = "Initialization/SaveSalts";
    static void Describe(engine::Type<SaveSalts>& type);
    static const SaveSalts& Get(); // empty texts without the setting

    std::string SignaturePrefix, SignatureSuffix;
    std::string NamePrefix, NameSuffix;
};

} // namespace Plumo
