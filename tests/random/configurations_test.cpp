// A configuration and its server, over real connections: the owner always knows the present content, and in the end that is what
// the server's document says for this country, whatever happened to the server, the network and the handlers before.
#include "random/model.h"

#include "engine/objects/clock.h"
#include "platform/desktop_platform.h"
#include "servers/document_server.h"
#include "services/ab_tests/ab_test.h"
#include "services/configuration/data_server_client.h"
#include "services/configuration/filterable_configuration.h"

using namespace PlumoStudios::Configurations;
using namespace PlumoStudios::DataServerClientModule;
using engine::eReachability;
using eFault = DocumentServer::eFault;

namespace {

class Lamp final : public SwrveDynamicConfiguration {
public:
    // The key is also the name of the document, both in the installed content and on the server.
    std::string Key() const override { return "Lamp"; }
    // A document without a colour gives an empty text, which never equals a published colour.
    void LoadFromJsonFile(const JSONFile& file) override { Color = Read(file, "Color", ""); }
    std::string Color;
};

// A Model whose constructor starts the client and registers the steps that can happen in a
// sequence. Finish() then repairs whatever is still broken and checks that the owner ends up with
// the server's colour.
class Configurations final : public Model {
public:
    explicit Configurations(unsigned seed)
        : Model(seed) {
        m_Installation.AddContent("resources/Initialization/FrameworkSettings.json",
                                  R"({"type": "FrameworkSettings", "m_Settings": ["Server"]})");
        m_Installation.AddContent(
            "resources/Server.json",
            R"({"type": "DataServerClientSettings", "m_BrandName": "B", "m_AppName": "A", "m_Url": ")" +
                s_Server->Url() + R"(", "m_PublicKey": ")" + s_Server->PublicKey() + "\"}");
        m_Installation.AddContent("resources/Configs/Lamp.json", Document());
        Publish();
        Start();
        Step("load the configuration", [this] { Load(); });
        Step("the server gets another document", [this] {
            m_Color = m_Color == "green" ? "blue" : "green";
            Publish();
        });
        Step("the server fails or works again", [this] {
            constexpr eFault FAULTS[] = {eFault::BUSY, eFault::MISSING, eFault::CORRUPTED};
            // Flips m_IsBroken within the condition, so the step alternates between one of the
            // three faults and a working server.
            s_Server->InjectFault((m_IsBroken = !m_IsBroken) ? Pick(FAULTS) : eFault::NONE);
        });
        Step("the network is lost or returns", [this] {
            m_IsOffline = !m_IsOffline;
            Plumo::SetReachability(m_IsOffline ? eReachability::NONE : eReachability::LAN);
        });
        // The handler clears m_Throws when it throws, but m_LogsErrors stays set, so Finish()
        // knows that the log may hold errors.
        Step("the next handler throws", [this] { m_Throws = m_LogsErrors = true; });
    }

    // Set by the test before the first sequence, because the constructor already uses both.
    inline static TemporaryContent* s_Documents;
    inline static DocumentServer* s_Server;

private:
    // The server reports that the device is in Canada.
    std::string Document() const {
        // The base colour is white and the override for CA carries m_Color. A client that skipped
        // the filter would show white, which is never the expected colour.
        return R"({"Color": "white", "Filters": {"RegionFilter": {"Content": [
            {"Countries": ["CA"], "Overrides": {"Color": ")" +
               m_Color + R"("}}]}}})";
    }
    void Publish() {
        s_Documents->Write("next", Document());
        // Written under another name first and then renamed, so the server doesn't meet a
        // half-written document.
        std::filesystem::rename(s_Documents->Folder() + "/next", s_Documents->Folder() + "/Lamp.json");
    }
    void Start() {
        m_Runtime.emplace(m_Installation.Options());
        engine::Clock::SetFrameLength(0.004);
        engine::Clock::SetScale(20); // the client's seconds pass quickly
        Plumo::SaveManager::Instance();
        m_Lamp = DynamicConfiguration::Create<Lamp>();
        m_Lamp->Updated.Add(m_Lamp.get(), [this](DynamicConfiguration&) {
            // Noted before the throw, so a failing handler still leaves the owner with the present
            // colour.
            m_Known = m_Lamp->Color;
            Called("Updated");
            if (std::exchange(m_Throws, false)) throw engine::ArgumentError("a handler's fault");
        });
        Load();
        DataServerClient::Instance().Initialize(
            *Plumo::FrameworkSettings::Instance()->Get<DataServerClientSettings>());
        PlumoStudios::ABTests::ABTest::Initialize();
    }
    void Load() {
        // An exception from the handler can come out of Load(). It is logged here, so the sequence
        // goes on.
        engine::CatchAndLog("Load", [this] { m_Lamp->Load(); });
    }
    void Finish() override {
        Expect(m_Known == m_Lamp->Color, "the owner knows the colour", m_Known + " is " + m_Lamp->Color);
        if (m_IsBroken) s_Server->InjectFault(eFault::NONE);
        if (m_IsOffline) Plumo::SetReachability(eReachability::LAN);
        // A frame of 0.004 s at scale 20 is 0.08 s for the client, so the loop waits up to 80 of
        // its seconds and loads again every 8.
        for (int frame = 0; frame < 1000 && m_Known != m_Color; ++frame) {
            if (frame % 100 == 0) Load(); // the first may still join an older request
            m_Runtime->Frame();
        }
        Expect(m_Known == m_Color, "the owner knows the server's colour", m_Known + " is " + m_Color);
        // The configuration goes before the runtime it was created in, and Start() then builds
        // both anew from the same installation.
        m_Lamp.reset();
        m_Runtime.reset();
        Start();
        Expect(m_Known == m_Color, "also at the next start", m_Known + " is " + m_Color);
        // Takes the logged errors away only if a handler was set to throw. In other sequences they
        // stay in the log.
        if (m_LogsErrors) m_Log.Take();
    }

    std::shared_ptr<Lamp> m_Lamp;
    std::string m_Color = "green", m_Known;
    bool m_IsBroken = false, m_IsOffline = false, m_Throws = false, m_LogsErrors = false;
};

} // namespace

TEST(Random, Configurations) {
    TemporaryContent documents;
    DocumentServer server(documents.Folder()); // for all sequences: its key takes a moment
    Configurations::s_Documents = &documents;
    Configurations::s_Server = &server;
    PlaySequences<Configurations>(50, 10);
}
