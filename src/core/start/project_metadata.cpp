#include "core/start/project_metadata.h"

#include "core/texts/dorizuv.h"
#include "engine/objects/numbers.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(ProjectMetadata)
REGISTER_TYPE(UniqueProjectIdentifier)

void SerializableVersion::Describe(engine::Type<SerializableVersion>& type) {
    type.Field("m_Value", &SerializableVersion::m_Value);
    type.Field("m_IsDev", &SerializableVersion::m_IsDev);
}

void ModuleMetadata::Describe(engine::Type<ModuleMetadata>& type) {
    type.Field("m_Name", &ModuleMetadata::m_Name);
    type.Field("m_Version", &ModuleMetadata::m_Version);
    type.Field("m_SdkVersion", &ModuleMetadata::m_SdkVersion);
}

void ProjectMetadata::Describe(engine::Type<ProjectMetadata>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_ModulesMetadata", &ProjectMetadata::m_ModulesMetadata);
}

const ModuleMetadata* ProjectMetadata::GetModuleMetadata(std::string_view name) const {
    if (name.empty()) throw engine::ArgumentError("Parameter \"name\" is null or empty.");
    for (const ModuleMetadata& module : m_ModulesMetadata)
        if (EqualsIgnoringCase(module.m_Name, name)) return &module;
    return nullptr;
}

void UniqueProjectIdentifier::Describe(engine::Type<UniqueProjectIdentifier>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_UniqueIdentifier", &UniqueProjectIdentifier::m_UniqueIdentifier);
}

std::string UniqueProjectIdentifier::GlobalIdentifier() {
    const auto* asset =
        engine::Resources::LoadAsset<UniqueProjectIdentifier>("ProjectNaming/UniqueProjectIdentifier");
    return asset ? asset->m_UniqueIdentifier : std::string();
}

int CompareVersion(std::string_view versionA, std::string_view versionB) {
    const auto takePart = [](std::string_view& version) {
        const size_t end = std::min(version.find_first_of("._"), version.size());
        const std::string_view part = version.substr(0, end);
        version.remove_prefix(std::min(end + 1, version.size()));
        return part;
    };
    while (!versionA.empty() || !versionB.empty()) {
        const std::string_view a = versionA.empty() ? "0" : takePart(versionA);
        const std::string_view b = versionB.empty() ? "0" : takePart(versionB);
        int32_t numberA = 0, numberB = 0;
        if (!engine::ReadNumber(a, numberA) || !engine::ReadNumber(b, numberB)) {
            Dorizuv::LogWarningFormat(Dorizuv::DEFAULT_TAG,
                                      "Failure to parse subset of versionA: {0} with subset of versionB: {1}",
                                      a, b);
        } else if (numberA != numberB) {
            return numberA > numberB ? 1 : -1;
        }
    }
    return 0;
}

} // namespace Plumo
