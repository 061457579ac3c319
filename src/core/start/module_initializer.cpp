#include "core/start/module_initializer.h"

#include "core/texts/text.h"
#include "engine/host/device.h"
#include "engine/objects/content.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"

namespace Plumo {

REGISTER_TYPE(ModuleSettings)
REGISTER_TYPE(FrameworkSettings)

void ScriptableInitializer::Describe(engine::Type<ScriptableInitializer>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_HaltOnFailure", &ScriptableInitializer::m_HaltOnFailure);
}

void ScriptableInitializer::Reset() {
    m_IsInitialized = false;
    Succeeded.Clear();
    Failed.Clear();
}

void ScriptableInitializer::OnSuccess() {
    m_IsInitialized = true;
    Succeeded(*this);
}

void ScriptableInitializer::OnFailure() {
    m_IsInitialized = false;
    Failed(*this);
}

void ModuleInitializer::Describe(engine::Type<ModuleInitializer>& type) {
    type.Inherits<ScriptableInitializer>();
    type.Field("m_Dependencies", &ModuleInitializer::m_Dependencies);
}

void ModuleInitializer::Initialize() {
    try {
        AttemptInitialization();
        return;
    } catch (const std::exception& error) {
        if (HaltOnFailure())
            engine::Log::Exception("start-up");
        else
            engine::Log::Warning(error.what());
    }
    OnFailure();
}

void ModuleInitializer::AttemptInitialization() {
    std::string missing;
    for (const auto& dependency : m_Dependencies)
        if (dependency && !dependency->IsInitialized())
            missing += (missing.empty() ? "" : ", ") + std::string(dependency->GetType().Name);

    if (!missing.empty()) Fail(Format("Uninitialized dependencies ({0}).", missing));
    if (IsInitialized()) return OnSuccess();
    if (!IsEnabled()) return engine::Log::Warning("Module is disabled.");
    InitializeModule();
}

void ModuleInitializer::Fail(const std::string& reason) const {
    const std::string name(GetType().Name);
    throw engine::InvalidOperation(reason.empty() ? name : Format("{0}: {1}", name, reason));
}

std::vector<engine::SceneObject*>
InitializerUtility::Instantiate(const std::vector<std::shared_ptr<engine::Template>>& sources) {
    std::vector<engine::SceneObject*> copies;
    for (const auto& source : sources)
        if (source) copies.push_back(&engine::Instantiate(*source));
    return copies;
}

void InitializerUtility::DontDestroyOnLoad(const std::vector<engine::SceneObject*>& objects) {
    for (engine::SceneObject* object : objects)
        if (object) object->Persist();
}

void ModuleSettings::Describe(engine::Type<ModuleSettings>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_IsEnabled", &ModuleSettings::m_IsEnabled);
}

void FrameworkSettings::Describe(engine::Type<FrameworkSettings>& type) {
    type.Inherits<engine::Asset>();
    type.Field("m_Settings", &FrameworkSettings::m_Settings);
}

void FrameworkSettings::ApplyProfile(ModuleSettings& settings) {
    const std::string prefix = std::string(settings.GetType().Name) + ".";
    for (const auto& [name, value] : engine::Device::Profile().Settings) {
        if (!name.starts_with(prefix)) continue;
        engine::DataReader reader("the device's profile, " + name);
        const engine::FieldInfo* field = settings.GetType().FindField(name.substr(prefix.size()));
        if (field)
            field->Read(field->Owner->Cast(&settings), value, reader);
        else
            reader.Warn("there is no such field");
    }
}

} // namespace Plumo
