#include "core/start/project_metadata.h"

#include "core/texts/dorizuv.h"
#include "core/texts/version.h"

#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>

namespace Plumo {

REGISTER_TYPE(ProjectMetadata)
REGISTER_TYPE(UniqueProjectIdentifier)

void SerializableVersion::Describe(engine::Type<SerializableVersion>& type) {
    type.Field("m_Value", &SerializableVersion::m_Value);
    type.Field("m_IsDev", &SerializableVersion::m_IsDev);
}

SerializableVersion SerializableVersion::Parse(std::string_view text) {
    const std::vector<std::string_view> parts = Split(text, "_-");
    std::string last(parts.empty() ? "" : parts[0]);
    for (const std::string_view part : parts) {
        if (parts.size() == 1 || part.find_first_not_of("0123456789.") != part.npos) continue;
        const bool isWhole = !part.empty() && part.find('.') == part.npos;
        last = std::string(part) + (isWhole ? ".0" : "");
    }
    return {Version::Parse(last).value_or(Version()).ToText(), text.ends_with("-dev")};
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

std::vector<ModuleMetadata> ProjectMetadata::GetModulesMetadata(const std::string& folder) {
    namespace fs = std::filesystem;
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
        if (at->path().filename() == "version.xml") files.push_back(at->path());
    if (error) Dorizuv::LogErrorFormat(Dorizuv::DEFAULT_TAG, "{0}: {1}", folder, error.message());
    std::ranges::sort(files);

    std::vector<ModuleMetadata> modules;
    for (const fs::path& path : files) {
        VersionXmlFile file;
        file.Load(path.string());
        const std::string sdk = file.SdkVersion().value_or("");
        modules.push_back({file.Name().value_or(""), SerializableVersion::Parse(file.Version().value_or("")),
                           sdk.empty() ? std::nullopt : std::optional(SerializableVersion::Parse(sdk))});
    }
    return modules;
}

VersionXmlFile::VersionXmlFile()
    : m_Document(std::make_unique<pugi::xml_document>()) {}
VersionXmlFile::~VersionXmlFile() = default;

void VersionXmlFile::Load(const std::string& filePath) {
    const auto read = m_Document->load_file(filePath.c_str());
    if (read.status == pugi::status_file_not_found) throw engine::FileNotFound(filePath);
    if (!m_Document->child("module"))
        throw engine::FormatError(filePath + ": " + (read ? "there is no module" : read.description()));
}

void VersionXmlFile::Save(const std::string& filePath) const {
    if (!m_Document->save_file(filePath.c_str())) throw std::runtime_error(filePath + " can't be written");
}

std::optional<std::string> VersionXmlFile::GetAttributeValue(const char* name) const {
    const pugi::xml_attribute attribute = m_Document->child("module").attribute(name);
    return attribute ? std::optional<std::string>(attribute.value()) : std::nullopt;
}

void VersionXmlFile::SetAttributeValue(const char* name, const std::string& value) {
    m_Document->child("module").attribute(name).set_value(value.c_str()); // nothing for one that isn't there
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

} // namespace Plumo
