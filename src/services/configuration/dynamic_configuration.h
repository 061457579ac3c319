#pragma once
// A configuration is a JSON document with a key, read into typed fields. It comes with the application
// ("Configs/KEY") and may be replaced by the data server while the program runs.
//
//     class HelpConfiguration final : public SwrveDynamicConfiguration {       // filters included
//     public:
//         std::string Key() const override { return "Help"; }
//         void LoadFromJsonFile(const JSONFile& file) override {
//             m_Page = Read(file, "Page", "https://...");
//             m_Delay = Read(file, "Delay", 5.0f);
//         }
//
//     m_Configuration = DynamicConfiguration::Create<HelpConfiguration>();     // hold it: it ends with its owner
//     m_Configuration->Updated.Add(this, &Help::OnConfigurationUpdated);
//     m_Configuration->Load();
//
// Before any content the fields hold what the constructor gave them. LoadFromJsonFile runs whenever there is
// new content, often twice, and must give the same result each time: set every field, from its default where
// the document says nothing. If a value has the wrong type, Read logs it and gives the default.
#include "core/texts/table_reader.h"
#include "engine/objects/asset.h"
#include "engine/objects/event.h"
#include "engine/objects/resources.h"
#include "engine/objects/value.h"
#include "services/configuration/configuration_metadata.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace PlumoStudios::JsonUtilities {
class JSONFile;
}
namespace PlumoStudios::DataServerClientModule {
struct DataServerRequest;
}

namespace PlumoStudios::Configurations {

using DataServerClientModule::DataServerRequest;
using JsonUtilities::JSONFile;

// Where the current content came from.
enum class eLocation { None = 0, Local = 1, DataServer = 2, Swrve = 4, SwrveAndDataServer = 6, ABTest = 8 };
ENUM_NAMES(eLocation, None, Local, DataServer, Swrve, SwrveAndDataServer, ABTest)

class DynamicConfiguration : public engine::Asset {
public:
    static void Describe(engine::Type<DynamicConfiguration>& type);
    template <class T> static std::shared_ptr<T> Create() {
        return engine::Asset::Create<T>(std::string(engine::ShortTypeName<T>()));
    }
    // For a configuration that lasts for the whole run. Loads the asset at that path, or a new one if the resources
    // have none, and calls onUpdated(T&) after each later change.
    template <class T, class Handler>
    static std::shared_ptr<T> Load(const std::string& assetPath, Handler onUpdated) {
        T* asset = engine::Resources::LoadAsset<T>(assetPath);
        const auto configuration = asset ? std::shared_ptr<T>(std::shared_ptr<void>(), asset) : Create<T>();
        configuration->Load();
        configuration->Updated.Add(configuration.get(), [onUpdated](DynamicConfiguration& updated) {
            if (T* own = dynamic_cast<T*>(&updated)) onUpdated(*own);
        });
        return configuration;
    }

    virtual std::string Key() const = 0;
    // Without a cache it takes content from the data server only; a document in the resources is never read.
    virtual bool IsCacheEnabled() const { return true; }

    virtual void Load() { Load(Key()); }
    virtual void Load(const std::string& key);
    void LoadFromJsonString(std::string_view text);
    virtual void Reload(std::shared_ptr<JSONFile> file);
    virtual void LoadFromJsonFile(const JSONFile& file) = 0;

    // After the content changed and the fields were read again.
    engine::Event<DynamicConfiguration&> Updated;
    // After a response of the data server was applied, whether it changed anything or not. Comes after Updated.
    engine::Event<DynamicConfiguration&> ServerResponseReceived;
    bool DidReceiveServerResponse() const { return m_DidReceiveServerResponse; } // errors count too

    std::string_view Location() const { return engine::NameOf(m_Location); }
    void SetLocation(eLocation location);
    bool IsGdprComplianceRequired() const { return m_IsGdprComplianceRequired; }
    const Metadata& GetMetadata() const { return m_Metadata; }
    const std::shared_ptr<JSONFile>& Content() const { return m_Configuration; } // null before there is any

    // The document that came with the game; empty when it is missing or broken.
    static std::shared_ptr<JSONFile> BundledDocument(const std::string& key);
    static bool ContainsContent(const JSONFile* file);
    static bool IsInternalDevice();
    static bool IsDeviceAuthenticated() { return false; }

    void OnEnable() override;
    void OnDisable() override;

protected:
    // Calls LoadFromJsonFile and catches what it throws.
    void ReadFields(const JSONFile& file);
    // Changes the document before the fields are read from it.
    virtual void Preprocess(JSONFile& file) {}
    virtual void OnVersionChanged(Version previous, Version current) {}
    virtual void OnServerResponseError(const DataServerRequest& request) {}
    virtual void OnDataServerResponse(const DataServerRequest& request);

private:
    void OnDataServerClientInitialized();
    void UpdateUserProperties();

    std::shared_ptr<JSONFile> m_Configuration;
    bool m_IsGdprComplianceRequired = true;
    eLocation m_Location = eLocation::Local;
    eLocation m_PreviousLocation = eLocation::None; // the one last reported
    Metadata m_Metadata;
    bool m_DidReceiveServerResponse = false;
};

// A member of a document or of a table in it, in the kind of its default; see table_reader.h.
using Plumo::Read;
const engine::Table& MembersOf(const JSONFile& file);
template <class T> T Read(const JSONFile& file, std::string_view key, const T& defaultValue) {
    return Read(MembersOf(file), key, defaultValue);
}
inline std::string Read(const JSONFile& file, std::string_view key, const char* defaultValue) {
    return Read(MembersOf(file), key, defaultValue);
}

} // namespace PlumoStudios::Configurations
