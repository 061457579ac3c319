// The configuration of campaigns: which apps are offered, which pictures are picked, and which app is next.
#include "engine/graphics/texture.h"
#include "engine/host/device.h"
#include "log_capture.h"
#include "other_games/downloads/bicubic_texture.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/hub_campaigns.h"
#include "services/configuration/data_server_cache.h"
#include "services/saving/test_installation.h"
#include "user/network_service.h"
#include "user/network_user.h"
#include "user/store_pages.h"

#include <gmock/gmock.h>

using namespace Plumo::PlumoNetwork;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::DataServerClientModule::DataServerClientLocale;
using testing::ElementsAre;
using Creatives = PlumoNetworkCreativesConfiguration;
using Campaigns = PlumoNetworkHubCampaignConfiguration;
using Distribution = PlumoNetworkDistributionUtility;

namespace {

// Loads small configurations as text and checks what the game would offer from them. Run gives
// each check a runtime and a network service of its own, while the installation stays the same for
// the whole test, so whatever is saved in one run is found by the next. Read creates a
// configuration and fills it from a document. The country is fixed to CA, which decides the
// resolution of films and the blocked brands.
class CampaignsTest : public testing::Test {
protected:
    void Run(const std::function<void()>& play) {
        engine::Runtime runtime(m_Installation.Options());
        Plumo::SaveManager::Instance();
        DataServerClientLocale::Instance().SetCountryCode("CA");
        // Lives until play returns, since the checks reach the user through it.
        PlumoNetworkService service;
        service.LoadProfile();
        play();
    }
    template <class T> static std::shared_ptr<T> Read(const char* document) {
        auto configuration = DynamicConfiguration::Create<T>();
        configuration->LoadFromJsonString(document);
        return configuration;
    }
    TestInstallation m_Installation;
};

} // namespace

TEST_F(CampaignsTest, TiersChangeTheFilmResolutionByCountry) {
    Run([] {
        const auto creatives = Read<Creatives>(R"({
            "Creatives": {"AAA": {"AppNameLine1": "Boat", "VideoURI": [{"URI": "Promo720/Clip_720.mp4"},
                {"URI": "plain"}, {"URI": ".mp4"}, {"Weight": 5}, 7]}, "BBB": 3},
            "Tiers": {"Other": {"Resolution": "240", "Countries": ["FR"]},
                      "Small": {"Resolution": "480", "Countries": ["US", "CA"]}}})");
        const auto app = Creatives::GetAppMetadata("AAA");
        ASSERT_TRUE(app);
        std::vector<std::string> films;
        for (const CreativeInfo& film : app->VideoURIInfo.Creatives) films.push_back(film.URI);
        // CA belongs to the tier with 480, so 720 is replaced in the folder and in the file name.
        // Names without a resolution stay unchanged, and entries without a URI or of another type
        // are dropped.
        EXPECT_THAT(films, ElementsAre("Promo480/Clip_480.mp4", "plain", ".mp4"));
        // The names of apps are case-sensitive.
        EXPECT_FALSE(Creatives::GetAppMetadata("aaa"));
        creatives->LoadFromJsonString(R"({"Creatives": {}})");
        EXPECT_FALSE(Creatives::GetAppMetadata("AAA"));
        EXPECT_EQ(app->AppNameLine1, "Boat") << "it stays valid while it is in use";
    });
}

TEST_F(CampaignsTest, PicturesArePickedByWeight) {
    Run([] {
        ConfigURIs uris{{{"a", 100}, {"b", 300}}, ""};
        int count = 0;
        for (int i = 0; i < 4000; ++i) count += AppMetadata::SetWeightSelectedURI(uris) == "a";
        // 100 of 400 is a quarter, so 1000 of 4000 draws are expected. The spread is about 27,
        // which makes the tolerance of 120 more than four times as wide.
        EXPECT_NEAR(count, 1000, 120);
        // When the weights add up to zero nothing can be picked, and the answer is an empty text.
        ConfigURIs nothing{{{"a", 0}, {"b", 0}}, ""};
        EXPECT_EQ(AppMetadata::SetWeightSelectedURI(nothing), "");
    });
}

TEST_F(CampaignsTest, InstalledAndBlockedAppsAreLeftOut) {
    // BBB counts as installed: it is left out, moved to the end, or kept in its place, depending
    // on the options. NOT is blocked through its brand. KVX moves to the fifth place, or to the
    // end of a shorter list. A list that is null becomes Default.
    const struct {
        const char* Apps;
        const char* Options;
        std::vector<std::string> Shown;
    } CASES[] = {
        {R"(["AAA", "BBB", "CCC"])", "", {"AAA", "CCC"}},
        {R"(["AAA", "BBB", "CCC"])", R"("ShowInstalledApps": true,)", {"AAA", "CCC", "BBB"}},
        {R"(["AAA", "BBB"])",
         R"("ShowInstalledApps": true, "ReprioritizeInstalledApps": false,)",
         {"AAA", "BBB"}},
        {R"(["NOT", "AAA"])", "", {"AAA"}},
        {R"(["KVX", "A", "B", "C", "D", "E"])", "", {"A", "B", "C", "D", "KVX", "E"}},
        {R"(["KVX", "A", "B"])", "", {"A", "B", "KVX"}},
        {"null", "", {"Default"}},
    };
    Run([&] {
        PlumoNetworkService::User()->UserTelemetry().ListOfInstalledApps = "XXX,BBB";
        struct Listener : engine::Object {
            void OnAnswer(DynamicConfiguration&) {}
        } listener;
        // Before the brands are loaded nothing is blocked, so NOT is still available.
        EXPECT_TRUE(Distribution::IsAppAvailable("NOT"));
        // The country has to match exactly: CA blocks the boats, but ca doesn't block the trains.
        // CCC has no brand and stays available.
        m_Installation.AddContent("resources/Configs/PlumoNetworkDistribution.json",
                                  R"({"APP_BRANDS": {"NOT": "Boats", "AAA": "Trains", "CCC": null},
                                      "BRAND_BLOCKED": {"Boats": ["US", "CA"], "Trains": ["ca"]}})");
        const auto early = Read<Campaigns>(R"({"Campaigns": {"Auto": {"Apps": ["NOT", "AAA"]}}})");
        // Both apps are still there. The same configuration must lose NOT once the brands arrive,
        // without being read again.
        EXPECT_EQ(early->Locations()[0]->Apps.size(), 2u);
        Distribution::LoadConfiguration({&listener, &Listener::OnAnswer});
        EXPECT_THAT(early->Locations()[0]->Apps, ElementsAre("AAA")) << "a later list of brands counts too";

        for (const auto& [apps, options, shown] : CASES) {
            const auto campaigns = Read<Campaigns>(
                (std::string("{") + options + R"("Campaigns": {"Auto": {"Apps": )" + apps + "}}}").c_str());
            EXPECT_EQ(campaigns->Locations().at(0)->Apps, shown) << apps;
        }
    });
}

TEST_F(CampaignsTest, TheCycleTypeDecidesTheNextApp) {
    // After A B C A a resumed cycle goes on with B at the next launch, while a session cycle
    // begins again with A. An unknown type stays with the first app. The type may be written in
    // small letters.
    const struct {
        const char* Cycle;
        const char* First;
        const char* Second; // launch
    } CASES[] = {
        {"resumecycle", "ABCA", "BCAB"}, {"SessionCycle", "ABCA", "ABCA"}, {"Wheel", "AAAA", "AAAA"}};
    for (const auto& [cycle, first, second] : CASES)
        for (const std::string expected : {first, second})
            Run([&] {
                // Each string is checked in a run of its own on the same installation, so the
                // second starts from the position that the first has saved. The campaign is named
                // after its cycle type, which keeps the cases apart.
                const auto campaigns =
                    Read<Campaigns>((std::string(R"({"Campaigns": {")") + cycle +
                                     R"(": {"Apps": ["A", "B", "C"], "CycleType": ")" + cycle + "\"}}}")
                                        .c_str());
                std::string shown;
                for (int i = 0; i < 4; ++i) {
                    shown += campaigns->Locations()[0]->GetApp();
                    // Saving the position is what moves on to the next app; GetApp is asked once
                    // before each step.
                    campaigns->Locations()[0]->SaveAppCyclePosition();
                }
                EXPECT_EQ(shown, expected) << cycle;
            });
}

TEST_F(CampaignsTest, StoreLinksEscapeTheirParameters) {
    Run([] {
        LogCapture log;
        GooglePlay store;
        engine::Table parameters{
            {"utm_campaign", "PLN_RUZ&x=1"}, {"utm_medium", "Ico"}, {"utm_source", "Hub"}};
        store.OpenPreloadedProductPage("com.plumo.aaa", parameters);
        // The & and = within a value become %26 and %3D, so they can't start another parameter of
        // the link.
        EXPECT_THAT(log.Take(), testing::HasSubstr("details?id=com.plumo.aaa&utm_campaign=PLN_RUZ%26x%3D1"
                                                   "&utm_medium=Ico&utm_source=Hub"));
        parameters.Remove("utm_source");
        EXPECT_THROW(store.OpenProductPage("com.plumo.aaa", parameters), engine::KeyNotFound);
        // The source is missing here too, but the empty name of the app is noticed first.
        EXPECT_THROW(store.OpenProductPage("", parameters), engine::ArgumentNull);

        AppleAppStore other;
        engine::Table app{{"id", 123}};
        // Empties the log, so that the next check sees the link of this store alone.
        log.Take();
        other.OpenPreloadedProductPage("ignored", app);
        // The link is built from the id in the table and not from the name passed first.
        EXPECT_THAT(log.Take(), testing::HasSubstr("https://apps.apple.com/app/id123"));
        EXPECT_EQ(app["mt"].ToText(), "8") << "added for the store";
        EXPECT_TRUE(app.Contains("pt"));
        AmazonAppStore none;
        none.OpenProductPage("com.plumo.aaa", app);
        // This store writes nothing to the log, yet the next line shows that it still refuses an
        // empty name.
        EXPECT_EQ(log.Take(), "");
        EXPECT_THROW(none.OpenProductPage("", app), engine::ArgumentNull);
    });
}

TEST_F(CampaignsTest, BicubicResizingKeepsEdges) {
    Run([] {
        BicubicTexture2DProcessor processor;
        EXPECT_THROW(processor.Process(nullptr), engine::ArgumentNull);
        engine::Picture wide(64, 32); // left half red, right half blue
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 64; ++x)
                wide.Edit(x, y) = x < 32 ? engine::Color32{200, 0, 0, 255} : engine::Color32{0, 0, 200, 255};
        // The width shrinks by four, so the edge at column 32 lands between columns 7 and 8.
        // Columns 3 and 12 are far enough away to keep their pure colours.
        processor.Size = {16, 16};
        const auto small = processor.Process(engine::Texture::Create(wide));
        ASSERT_EQ(small->Width(), 16);
        EXPECT_NEAR(small->Pixels().At(3, 9).r, 200, 2);
        EXPECT_NEAR(small->Pixels().At(12, 15).b, 200, 2);
        EXPECT_NEAR(small->Pixels().At(12, 0).r, 0, 2);
        // Column 8 is the first on the blue side and still takes a quarter of the red: 50 of 200.
        EXPECT_NEAR(small->Pixels().At(8, 9).r, 50, 1) << "the curve smooths the edge";
    });
}
