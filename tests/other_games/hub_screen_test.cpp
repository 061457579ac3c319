// The hub's screen and its sections, with the game's own templates and the sample pictures and films.
#include "core/texts/text.h"
#include "engine/canvas/scroll_view.h"
#include "engine/data_folder.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/texture.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/objects/template.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/hub_header.h"
#include "other_games/hub/hub_screen.h"
#include "other_games/hub/hub_sections.h"
#include "other_games/hub/hub_wrapper.h"
#include "other_games/hub/user_activity.h"
#include "servers/file_server.h"
#include "services/saving/save_manager.h"
#include "temporary_content.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/store_pages.h"

#include <sstream>

using namespace Plumo::PlumoNetwork;
using engine::Scenes;
using Plumo::Advertisements::eAdvertisementServiceStatus;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Videos::PlumoVideoPlayer;

namespace {

// Copies the whole sample file into a string through the stream's buffer and lets a new
// configuration of type T parse it. If the file can't be opened the string stays empty, and
// nothing is reported at this point.
template <class T> std::shared_ptr<T> Sample(const char* name) {
    std::ostringstream text;
    text << std::ifstream(SAMPLES "/" + std::string(name) + ".json").rdbuf();
    auto configuration = DynamicConfiguration::Create<T>();
    configuration->LoadFromJsonString(text.str());
    return configuration;
}

// Each test gets its own data folder, runtime, local picture server and freshly parsed
// configurations, so a test may change the app metadata or load other JSON without touching the
// next one.
class HubScreen : public DataFolder {
protected:
    HubScreen() {
        Plumo::SaveManager::PrewarmInstance();
        m_Network.LoadProfile();
        m_Network.Initialize("TST");
        // Pictures are asked of the local file server, so its address has to be set before
        // anything is downloaded. The server is a member, and so it already runs when this body
        // starts.
        PlumoNetworkService::Configuration()->BaseURI = m_Pictures.Url("/prod/{0}");
        m_Creatives = Sample<PlumoNetworkCreativesConfiguration>("PlumoNetworkCreatives");
        m_Campaigns = Sample<PlumoNetworkHubCampaignConfiguration>("PlumoNetworkHubCampaign");
    }
    // Loads the hub, and shows it once it is loaded.
    void Show(eLayout layout) {
        // The same ad object is filled again on each call, so a test can show the hub several
        // times with other layouts.
        m_Ad->App = PlumoNetworkCreativesConfiguration::GetAppMetadata("AAA");
        m_Ad->CurrentServingRequest = m_Campaigns->GetLocationByType("Auto");
        m_Ad->Layout = PlumoNetworkHubLayoutConfiguration::GetLayoutFromType(layout);
        PlumoNetworkHubMorePlumoAdService::Status status;
        // The lambda's parameter hides the delegate of the same name. Only the latest status is
        // kept, which is what the loop and the assertion below look at.
        status.Add({&m_Network, [this](eAdvertisementServiceStatus status) { m_Status = status; }});
        m_Screens.Cache(status, m_Ad);
        using enum eAdvertisementServiceStatus;
        // Loading needs frames to go on. The loop ends at AD_CACHE_SUCCESS, or after 1200 frames,
        // so a load that never succeeds can't hang the test.
        for (int frame = 0; frame < 1200 && m_Status != AD_CACHE_SUCCESS; ++frame) m_Runtime.Frame();
        // No frame runs between this call and the check, so the screen has to report AD_DISPLAYED
        // during the call. A failed ASSERT leaves only this method, and the calling test
        // continues.
        m_Screens.Show(status, m_Ad);
        ASSERT_EQ(m_Status, AD_DISPLAYED);
    }

    // The order of these members matters: the runtime is given the folder of the templates, so
    // they must be built before it and are destroyed after it.
    TemporaryContent m_Templates;
    engine::Runtime m_Runtime{{.Content = {m_Templates.Folder(), "content", "build/content"}}};
    FileServer m_Pictures{SAMPLES "/files"};
    PlumoNetworkService m_Network;
    std::shared_ptr<PlumoNetworkCreativesConfiguration> m_Creatives;
    std::shared_ptr<PlumoNetworkHubCampaignConfiguration> m_Campaigns;
    PlumoNetworkHubMorePlumoAdService m_Screens;
    std::shared_ptr<CachedAd> m_Ad = std::make_shared<CachedAd>();
    eAdvertisementServiceStatus m_Status{};
};

} // namespace

// Each reason to pause is switched on and off again, and the film must stop and go on each time.
TEST_F(HubScreen, FilmsPauseWhileTheStoreIsOpen) {
    Show(eLayout::VideoPopup);
    auto& player = *Scenes::FindFirst<PlumoVideoPlayer>();
    // Tells whether the film advances, by comparing its frame number before and after half a
    // second of running.
    const auto play = [&] {
        const int64_t before = player.Frame();
        m_Runtime.RunFor(0.5);
        return player.Frame() != before;
    };
    // Gives the film a second to begin, so that the first measurement doesn't fall into its start.
    m_Runtime.RunFor(1);
    EXPECT_TRUE(play());
    // The event is raised by hand in place of a real store: true when it opens, false when it
    // closes.
    auto& opened = PlumoNetworkService::Distributer()->StoreViewOpened();
    opened(true);
    EXPECT_FALSE(play());
    opened(false);
    EXPECT_TRUE(play());
    PlumoNetworkHubAdService::OnAgeGateSuccess(); // the store is next
    EXPECT_FALSE(play());
    PlumoNetworkHubAdService::OnAgeGateClosed();
    EXPECT_TRUE(play());

    // Closing is final, unlike the pauses above: the film stands still and its picture object
    // becomes inactive. The player is still read afterwards, so closing mustn't destroy it.
    auto& film = *Scenes::FindFirst<PlumoNetworkVideoPlayer>();
    film.ClosePlayer();
    EXPECT_FALSE(play());
    EXPECT_FALSE(film.Owner().Child("Film")->IsActive());
}

// Also when the focus was lost before the film began, and returns.
TEST_F(HubScreen, TheGamesMusicWaitsUntilAFilmEnds) {
    Plumo::AudioManager& audio = Plumo::AudioManager::Instance();
    audio.PlayMusic(Level("title", 60), false);
    PlumoNetworkHubWrapper::Load();
    auto& attempt = engine::SceneObject::Create(PlumoNetworkHubWrapper::MODULE_KEY)
                        .AddComponent<PlumoNetworkHubAdHandler>();
    Plumo::Advertisements::AdConfig::AdEntry film;
    film.Type = "Video";
    attempt.ManageAd({film}, {}, false);
    // The order is the point here: focus goes away, the film is displayed, then focus comes back.
    // The returning focus alone mustn't start the music again; only AD_DISMISSED does.
    m_Runtime.Focus(false);
    m_Runtime.Frames(2);
    PlumoNetworkHubAdService::HubAdStatusUpdated(eAdvertisementServiceStatus::AD_DISPLAYED);
    m_Runtime.Focus(true);
    EXPECT_FALSE(audio.IsPlayingMusic());
    PlumoNetworkHubAdService::HubAdStatusUpdated(eAdvertisementServiceStatus::AD_DISMISSED);
    EXPECT_TRUE(audio.IsPlayingMusic());
}

// With more apps than fit, the list scrolls, and the panel stays inside the screen.
TEST_F(HubScreen, ShowsEveryApp) {
    // All nine apps share one icon, so a single download serves the whole list.
    const std::string icon = "AAA_Bakery_Icon_256x256.png";
    std::string apps, names;
    // The names carry their JSON quotes, because each is used both as a key of the creatives and
    // as an entry of the campaign's list.
    for (const char* name :
         {"\"A\"", "\"B\"", "\"C\"", "\"D\"", "\"E\"", "\"F\"", "\"G\"", "\"H\"", "\"I\""}) {
        // The first pass adds "A": {"IconURI": [{"URI": "AAA_Bakery_Icon_256x256.png"}]} to the
        // apps.
        Plumo::Join(apps, std::string(name) + R"(: {"IconURI": [{"URI": ")" + icon + "\"}]}");
        Plumo::Join(names, name);
    }
    m_Creatives->LoadFromJsonString("{\"Creatives\": {" + apps + "}}");
    // The campaign is named Auto because the fixture asks for the location of that type.
    m_Campaigns->LoadFromJsonString(R"({"Campaigns": {"Auto": {"Apps": [)" + names + "]}}}");
    PlumoNetworkContentProvider::Download({m_Pictures.Url("/prod/" + icon)}, {}, false);
    // Waits until no request is active, for at most 600 frames, so that the icon has arrived
    // before the hub is shown.
    for (int frame = 0; frame < 600 && PlumoNetworkContentProvider::ActiveRequestsCount(); ++frame)
        m_Runtime.Frame();
    // One wide and one tall screen, as the panel has to fit both.
    for (const engine::Vector2 size : {engine::Vector2(1024, 768), engine::Vector2(768, 1366)}) {
        engine::Screen::Resize(int(size.x), int(size.y));
        Show(eLayout::LargeIcons);
        m_Runtime.Frames(2);
        EXPECT_EQ(Scenes::FindAll<UIIcon>().size(), 9u);
        auto& list = *Scenes::FindFirst<engine::ScrollView>();
        EXPECT_TRUE(list.CanScroll());
        const auto card = list.Viewport().WorldCorners();
        const engine::Camera& camera = *m_Screens.MorePlumoHub()->HubCamera();
        // The camera's size is taken as half the visible height around zero, so the lower corner
        // must lie above its negative and the upper corner below it.
        EXPECT_GT(card[0].y, -camera.Size());
        EXPECT_LT(card[1].y, camera.Size());
        // Ends this pass's screen before the next size, so that its nine icons aren't counted
        // again.
        m_Screens.MorePlumoHub()->OnClosePressed();
        m_Runtime.Frame();
    }
}

TEST_F(HubScreen, TheHeaderFollowsTheLanguage) {
    m_Creatives->LoadFromJsonString("{\"HubUIAssetPath\": \"" + m_Pictures.Url("/PlumoNetworkHub/") + "\"}");
    // The header's address is set first, since this notice makes the hub fetch the picture for the
    // current language.
    Plumo::ILocalizationService::LocaleUpdated(nullptr);
    for (int frame = 0; frame < 600 && m_Pictures.TakeRequests().empty(); ++frame) m_Runtime.Frame();
    EXPECT_TRUE(LocalizedHeaderRequest::HeaderRemoteURL().ends_with("/MorePlumoMagic_EN.png"));
}

TEST_F(HubScreen, TheBrandingCanBeHidden) {
    for (const bool isHidden : {false, true}) {
        // The flag is set before the hub is built, on the same app that Show puts into the ad.
        PlumoNetworkCreativesConfiguration::GetAppMetadata("AAA")->HidoRizuvBranding = isHidden;
        Show(eLayout::ImagePopup);
        // The header is found in both passes, and hiding the branding only disables its image.
        EXPECT_EQ(Scenes::FindFirst<UIMorePlumoHeader>()->FindComponent<engine::Image>()->IsEnabled(),
                  !isHidden);
        m_Screens.MorePlumoHub()->OnClosePressed();
        m_Runtime.Frame();
    }
}

TEST_F(HubScreen, BannersAreReportedAndOpenTheirApp) {
    // The ids tie the component's two fields to the images of the child objects.
    m_Templates.Write("resources/Banner.json", R"({"name": "Banner", "children": [
        {"name": "Icon", "id": "icon", "image": {}}, {"name": "Picture", "id": "picture", "image": {}}],
        "components": [{"type": "UIBanner", "m_IconImage": "icon", "m_BannerImage": "picture"}]})");
    auto& banner = *engine::Instantiate<UIBanner>(*engine::Template::LoadResource("Banner"));
    // The widths differ, so the check for 32 proves that the banner picture, and not the icon,
    // went into the wide place.
    const auto icon = engine::Texture::Create(engine::Picture(8, 8)),
               wide = engine::Texture::Create(engine::Picture(32, 8));
    banner.SetupBanner(icon, wide, "com.plumo.aaa", "AAA", "AAA_Banner.png");
    EXPECT_EQ(banner.Owner().Child("Picture")->FindComponent<engine::Image>()->GetSprite()->Size.x, 32);
    std::string tapped;
    // Keys are appended and not replaced, so a second tap that got through would show up as the
    // key written twice.
    banner.ButtonTapped.Add(&banner, [&](const UIIcon::IconMetadata& app) { tapped += app.StoreKey; });
    banner.OnIconClicked();
    EXPECT_EQ(tapped, "com.plumo.aaa");
    EXPECT_EQ(UserActivity::GetValueForKey(UserActivity::StoreActionType), "Ban");
    PlumoNetworkCreativesConfiguration::GetAppMetadata("AAA")->CheckUserInterest = true;
    banner.OnIconClicked();
    EXPECT_EQ(tapped, "com.plumo.aaa") << "a planned app has no store page";
}
