#pragma once
// A small key-value store that a platform may offer in the user's own account. Chosen keys of the save manager are copied
// to it. Android has none: it is always empty, and saving does nothing.
#include "core/patterns/observer.h"

#include <string_view>

namespace Plumo {

class ICloudStorageService {
public:
    virtual ~ICloudStorageService() = default;
    virtual void Init() = 0;
    virtual bool IsCloudAvailable() const = 0;
    virtual bool Sync() = 0; // false if it failed
    virtual bool ContainsKey(std::string_view key) const = 0;
    virtual void Save(std::string_view key, const engine::Value& value) = 0; // a boolean, a number or a text
    virtual engine::Value Load(std::string_view key, const engine::Value& defaultValue) const = 0;
    virtual void ClearCloudAccount() = 0;
};

class CloudStorageService_Android final : public ICloudStorageService {
public:
    void Init() override {}
    bool IsCloudAvailable() const override { return false; }
    bool Sync() override { return false; }
    bool ContainsKey(std::string_view) const override { return false; }
    void Save(std::string_view, const engine::Value&) override {}
    engine::Value Load(std::string_view, const engine::Value& defaultValue) const override {
        return defaultValue;
    }
    void ClearCloudAccount() override {}
};

// Sends pending values each time another view is shown.
class CloudSyncListener final : public Observer {
public:
    bool AllowPushCloudValues = false;
    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
};

} // namespace Plumo
