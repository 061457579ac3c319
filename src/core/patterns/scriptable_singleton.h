#pragma once
// A settings asset that exists once, at a fixed resource path:
//
//     class FrameworkSettings : public ScriptableSingleton<FrameworkSettings> {
//         static constexpr std::string_view RESOURCE_PATH = "Initialization/FrameworkSettings";
//
// It is loaded on first use. While the asset is missing, Instance() returns null and looks for it again each time.
#include "engine/objects/asset.h"
#include "engine/objects/resources.h"

#include <string>
#include <string_view>

namespace Plumo {

template <class T> class ScriptableSingleton : public engine::Asset {
public:
    static T* Instance() {
        static_assert(!T::RESOURCE_PATH.empty() && T::RESOURCE_PATH[0] != '/', "a path below the resources");
        if (!m_Instance) m_Instance = engine::Resources::LoadAsset<T>(std::string(T::RESOURCE_PATH));
        return m_Instance.Get();
    }
    static bool IsInstanceNull() { return !m_Instance; }

private:
    inline static engine::Ref<T> m_Instance;
};

} // namespace Plumo
