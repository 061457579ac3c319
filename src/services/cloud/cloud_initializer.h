#pragma once
// The start-up module of cloud saving. Only the data server can switch cloud saving on, so it isn't created without
// one.
#include "core/start/module_initializer.h"

namespace com::plumo::saving::cloud {

class CloudSettings final : public Plumo::ModuleSettings {
public:
    static void Describe(engine::Type<CloudSettings>& type);
    std::string m_Url; // of the account service; when it is empty, the configuration has to name one
};

class CloudInitializer final : public Plumo::ModuleInitializerOf<CloudSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace com::plumo::saving::cloud
