#pragma once
// Modules publish a service under an interface here. Other code finds it without knowing the class:
//
//     CoreServices::Set<ILocalizationService>(service);
//     if (auto* localization = CoreServices::Get<ILocalizationService>()) ...
//
// A missing service reads as null, and so does one that was destroyed: readers test for it.
#include "engine/objects/object.h"
#include "engine/objects/value.h"

#include <map>
#include <memory>

namespace Plumo {

class ServiceLocator {
public:
    // Publishes the service under exactly T, in place of an earlier one; null removes the entry. An object that isn't
    // a T is ignored. The locator owns the service only if it is given as a shared_ptr.
    template <class T> void Set(engine::Object* service) { Set<T>(service, nullptr); }
    template <class T> void Set(std::shared_ptr<engine::Object> service) {
        engine::Object* object = service.get();
        Set<T>(object, std::move(service));
    }

    template <class T> T* Get() const {
        const auto found = m_Services.find(&engine::TypeKey<T>);
        if (found == m_Services.end() || !found->second.Object) return nullptr;
        return static_cast<T*>(found->second.Service);
    }

    void Clear() { m_Services.clear(); }

private:
    struct Entry {
        engine::Ref<engine::Object> Object;
        void* Service; // the same as its key type
        std::shared_ptr<engine::Object> Owned;
    };

    template <class T> void Set(engine::Object* object, std::shared_ptr<engine::Object> owned) {
        if (!object) {
            m_Services.erase(&engine::TypeKey<T>);
            return;
        }
        if (T* service = dynamic_cast<T*>(object))
            m_Services.insert_or_assign(&engine::TypeKey<T>, Entry{object, service, std::move(owned)});
    }

    std::map<const char*, Entry> m_Services;
};

// The application's own locator.
class CoreServices {
public:
    template <class T, class Service> static void Set(Service service) {
        Services().Set<T>(std::move(service));
    }
    template <class T> static T* Get() { return Services().Get<T>(); }

private:
    static ServiceLocator& Services();
};

} // namespace Plumo
