#pragma once
// How a module starts: an initialiser asset with the code, and a settings asset with the module's options.
//
//     class AudioManagerInitializer final : public ModuleInitializerOf<AudioManagerSettings> {
//         void InitializeModule() override {
//             AudioManager::PrewarmInstance();
//             OnSuccess();
//         }
//         bool IsModuleInitialized() const override { return !AudioManager::IsInstanceNull(); }
//     };
//
// InitializeModule calls OnSuccess or OnFailure, at once or later, on the main thread; an exception counts as a
// failure. A module is initialised if it has reported success and IsModuleInitialized returns true. A module that its
// settings disable never starts and never reports.
#include "core/patterns/scriptable_singleton.h"
#include "engine/objects/event.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class SceneObject;
class Template;
} // namespace engine

namespace Plumo {

class ScriptableInitializer : public engine::Asset {
public:
    static void Describe(engine::Type<ScriptableInitializer>& type);

    engine::Event<ScriptableInitializer&> Succeeded, Failed;

    virtual bool IsInitialized() const { return m_IsInitialized; }
    bool HaltOnFailure() const { return m_HaltOnFailure; }
    virtual void Initialize() = 0;
    virtual void OnFailure();
    virtual void OnSuccess();

    void OnEnable() override { Reset(); }
    void OnDisable() override { Reset(); }

private:
    void Reset();
    // Failures are logged as exceptions, and stop start-up if this is the last module.
    bool m_HaltOnFailure = false;
    bool m_IsInitialized = false;
};

class ModuleInitializer : public ScriptableInitializer {
public:
    static void Describe(engine::Type<ModuleInitializer>& type);

    bool IsInitialized() const override {
        return ScriptableInitializer::IsInitialized() && IsModuleInitialized();
    }
    void Initialize() override;
    virtual bool IsEnabled() const { return true; }
    // Whether start-up may wait for its success or failure.
    virtual bool ReportsCompletion() const { return IsEnabled(); }

protected:
    virtual void InitializeModule() = 0;
    virtual bool IsModuleInitialized() const = 0;
    // Fails with a message that names the class.
    [[noreturn]] void Fail(const std::string& reason) const;

private:
    void AttemptInitialization();
    // Modules that must be initialised before this one may start.
    std::vector<engine::Ref<ModuleInitializer>> m_Dependencies;
};

class ModuleSettings : public engine::Asset {
public:
    static void Describe(engine::Type<ModuleSettings>& type);
    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled) { m_IsEnabled = enabled; }

private:
    bool m_IsEnabled = true;
};

// The settings of all modules that don't use the defaults.
class FrameworkSettings final : public ScriptableSingleton<FrameworkSettings> {
public:
    static constexpr std::string_view RESOURCE_PATH = "Initialization/FrameworkSettings";
    static void Describe(engine::Type<FrameworkSettings>& type);

    // The first settings of that type, with the values from the device's profile; null if there are none.
    template <class T> T* Get() const {
        for (const auto& settings : m_Settings)
            if (T* found = dynamic_cast<T*>(settings.Get())) {
                ApplyProfile(*found);
                return found;
            }
        return nullptr;
    }
    template <class T> static T* Find() { // null, too, if there is no such asset
        const FrameworkSettings* settings = Instance();
        return settings ? settings->Get<T>() : nullptr;
    }
    static void ApplyProfile(ModuleSettings& settings);
    std::vector<engine::Ref<ModuleSettings>> m_Settings;
};

template <class T> class ModuleInitializerOf : public ModuleInitializer {
public:
    bool IsEnabled() const override { return !m_Settings || m_Settings->IsEnabled(); }

    void OnEnable() override {
        ModuleInitializer::OnEnable();
        m_Settings = FrameworkSettings::Find<T>();
        if (m_Settings) return;
        m_Defaults = engine::Asset::Create<T>();
        FrameworkSettings::ApplyProfile(*m_Defaults);
        m_Settings = m_Defaults.get();
    }
    void OnDisable() override {
        ModuleInitializer::OnDisable();
        m_Settings = nullptr;
        m_Defaults.reset();
    }

protected:
    engine::Ref<T> m_Settings;

private:
    std::shared_ptr<T> m_Defaults; // when the framework settings have none
};

// Helpers for initialisers that create objects from content.
namespace InitializerUtility {
// A copy of the asset at a path; null when there is none of that type.
template <class T> std::shared_ptr<T> CreateResourceInstance(const std::string& path) {
    const T* asset = path.empty() ? nullptr : engine::Resources::LoadAsset<T>(path);
    return asset ? std::dynamic_pointer_cast<T>(engine::Asset::Copy(*asset)) : nullptr;
}
std::vector<engine::SceneObject*> Instantiate(const std::vector<std::shared_ptr<engine::Template>>& sources);
void DontDestroyOnLoad(const std::vector<engine::SceneObject*>& objects);
} // namespace InitializerUtility

// Runs after start-up, in the order that the start-up scene lists.
class ScriptableAction : public engine::Asset {
public:
    virtual void Invoke() = 0;
};

} // namespace Plumo
