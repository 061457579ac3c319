#pragma once
// Cloud saving as a module of start-up. Without a data server, which alone can switch it on, there is no service.
#include "core/start/module_initializer.h"

namespace com::plumo::saving::cloud {

class CloudSettings final : public Plumo::ModuleSettings {
public:
    static void Describe(engine::Type<CloudSettings>& type);
    std::string m_Url; // of the account service; empty: nobody is asked, unless the configuration names one
};

class CloudInitializer final : public Plumo::ModuleInitializerOf<CloudSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace com::plumo::saving::cloud
