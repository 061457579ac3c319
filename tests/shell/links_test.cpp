// Links out of the game and into it: web pages, the store's rating, deep links.
#include "engine/host/input.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "platform/internet_reachability.h"
#include "services/saving/test_installation.h"
#include "shell/links/deep_links.h"
#include "shell/links/native_web_view.h"
#include "shell/links/rate_this_app.h"
#include "shell/native_listener.h"
#include "ui/game_screens.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using PlumoStudios::RateThisApp::RateThisAppManager;
using testing::HasSubstr;

// --- Links into the game

namespace {
// Each handler leaves its mark here and the test clears it before each case, so an empty text
// afterwards means that no handler ran.
std::string s_Opened;
void OpenShelf() { s_Opened = "shelf"; }
void OpenBook(std::string title) { s_Opened = "book " + title; }
void OpenPage(std::string title, int page) { s_Opened = title + " at " + std::to_string(page); }
// Takes two parameters like OpenPage, which is registered before it for the same address, so this
// one is refused. If it ran after all, "never" would turn up in a case.
void OpenPageAgain(std::string, bool) { s_Opened = "never"; }
void OpenAll(std::string path) { s_Opened = "all of " + path; }
void OpenTooLate(int, int) { s_Opened = "never"; }
// The light is cut to whole percents: 0.25 and true give "lamp at 25%, warm".
void DimLamp(double light, bool isWarm) {
    s_Opened = "lamp at " + std::to_string(int(light * 100)) + (isWarm ? "%, warm" : "%");
}
void OpenLamps(std::string path) { s_Opened = "lamps " + path; }
} // namespace
DEEP_LINK("test://books", OpenShelf)
DEEP_LINK("test://books", OpenBook)
DEEP_LINK("test://books", OpenPage)
DEEP_LINK("test://books", OpenPageAgain)
DEEP_LINK_CATCH_ALL("test://all", OpenAll)
DEEP_LINK("test://all", OpenTooLate)
DEEP_LINK_CATCH_ALL("test://pair", OpenPage)
DEEP_LINK("test://lamp", DimLamp)
DEEP_LINK("test://lamps", DimLamp)
DEEP_LINK_CATCH_ALL("test://lamps", OpenLamps)

TEST(DeepLinks, CallTheirHandlerOrLogAnError) {
    using PlumoStudios::Utilities::DeepLinks::DeepLinkManager;
    engine::Runtime runtime;
    LogCapture log(engine::eLogLevel::ERROR);
    DeepLinkManager& links = DeepLinkManager::Instance();
    // By the time this link has been opened, the clashes among the registrations are in the log.
    // Taking them out here leaves an empty log, so the cases below see only their own errors.
    links.OnOpenUrl("test://books");
    EXPECT_THAT(
        log.Take(),
        testing::AllOf(HasSubstr("test://books already has a handler which takes 2 "
                                 "parameters! OpenPageAgain will not be called!"),
                       HasSubstr("test://all already has a handler that will get all "
                                 "parameters, so OpenTooLate will never be called"),
                       HasSubstr("Adding handler OpenLamps which will recieve all parameters, so 1 other "
                                 "handlers for test://lamps will never be called.")));

    const struct {
        const char* Link;
        std::string Opened, Error;
    } CASES[] = {
        {"test://books", "shelf", ""},
        {"  TEST://Books/ \n", "shelf", ""},
        {"test://books//the%20sheep", "book the sheep", ""},
        {"test://books///sheep//3?from=mail#top", "sheep at 3", ""},
        {R"({"url": "test://books/sheep"})", "book sheep", ""},
        {R"({"link": "test://books/sheep"})", "", "Invalid Uri Format"},
        {"test://all/a/b/c", "all of a/b/c", ""},
        {"test://pair/a/2", "a at 2", ""},
        {"test://pair/a", "",
         "TargetParameterCountException: parameters do not match signature for Uri: test://pair/a"},
        {"test://books/sheep/three", "", "TargetParameterCountException"},
        {"test://books/a/2/c", "", "No Handler for test://books takes 3 parameters!"},
        {"test://lamp/0.25/true", "lamp at 25%, warm", ""},
        {"test://lamp/0.25/maybe", "", "TargetParameterCountException"},
        {"test://lamps/0.25/true", "lamps 0.25/true", ""},
        {"test://films", "", "Received deep link URI with an unexpected host (films)."},
        {"https://example.com/books", "", "Received deep link URI with an unexpected scheme (https)."},
        {"test://books/100%", "", "Received malformed deep link URI (test://books/100%)."},
        {"books", "", "Invalid Uri Format"},
        {"", "", ""},
    };
    for (const auto& c : CASES) {
        // A refused link leaves the text alone, so without this the result of the case before
        // would still stand here.
        s_Opened.clear();
        links.OpenUri(c.Link);
        EXPECT_EQ(s_Opened, c.Opened) << c.Link;
        const std::string said = log.Take();
        // HasSubstr with an empty text matches anything, so this line is what catches an
        // unexpected error in a case that should log none.
        EXPECT_EQ(said.empty(), c.Error.empty()) << c.Link << ": " << said;
        EXPECT_THAT(said, HasSubstr(c.Error)) << c.Link;
    }
    using PlumoStudios::Utilities::DeepLinks::DeepLinkHandler::VerifyUri;
    // Verifying neither calls a handler nor counts parameters: the same link with three parameters
    // is refused by OpenUri above.
    EXPECT_TRUE(VerifyUri("test://books/a/2/c")) << "only its scheme and host count";
    for (const char* refused : {"test://films", "test://books/100%", "books"})
        EXPECT_FALSE(VerifyUri(refused));
}

// --- Web pages

static size_t CountFingers(engine::Runtime& runtime) {
    using engine::Input;
    // Both fingers go down before the frame runs, at x 100 and 200, so they are counted as two
    // touches of the same frame.
    for (const uint64_t finger : {1, 2}) Input::Touch(finger, Input::eTouch::DOWN, {100 * finger, 100});
    runtime.Frame();
    // Has to be read before the fingers are lifted again; the frames after the lifting leave no
    // touch behind for the next count.
    const size_t count = Input::Fingers().size();
    for (const uint64_t finger : {1, 2}) Input::Touch(finger, Input::eTouch::UP, {100 * finger, 100});
    runtime.Frames(2);
    return count;
}

// Whether a page is open is seen from the touches: with a page open only one of two fingers
// counts, and after each way of closing it both count again.
TEST(WebPages, AcceptOneFingerWhileOpen) {
    using namespace PlumoStudios::NativeUtilities::NativeWebView;
    engine::Runtime runtime;
    std::string shown, told;
    // Takes the place of the platform's call and notes its first argument, the address. A refused
    // request must not get this far, which the comparison of shown at the end proves.
    engine::OverridePlatformCall("com.NativeUtilities.NativeWebView.NativeWebViewController", "ShowWebView",
                                 [&](const engine::List& arguments) -> engine::Value {
                                     shown += arguments.at(0).Text() + " ";
                                     return {};
                                 });
    auto& pages = NativeWebViewManager::Instance();
    // The manager has to be marked as closed before it calls back, so that the callback could open
    // another page.
    const auto closed = NativeWebViewOption::OnClose([&] {
        told += "closed ";
        EXPECT_FALSE(pages.IsWebViewOpen());
    });
    // An empty address, two schemes other than the web's and a host with a blank. Both ways of
    // opening must refuse them without an exception, without opening a page and without calling
    // closed.
    for (const char* refused : {"", "file:///etc/passwd", "javascript:alert(1)", "https://a b"}) {
        pages.OpenNativeWebView(refused, {closed});
        pages.OpenUrlInNativeWebView(refused);
        EXPECT_FALSE(pages.IsWebViewOpen()) << refused;
    }
    // Destroying comes last because it takes away the manager that pages refers to, and the closed
    // callback reads pages.
    for (const char* way : {"CLOSE", "plain", "destroyed"}) {
        auto& open = NativeWebViewManager::Instance();
        open.OpenNativeWebView("https://example.com", {closed, NativeWebViewOption::SetZoomable(true)});
        // The second request fails while the first page stays open. It must not reach the platform
        // either: shown has one address a round, not two.
        EXPECT_THROW(open.OpenNativeWebView("https://example.com", {closed}), engine::ArgumentError);
        open.HandleWebViewCallback("close"); // no such answer
        EXPECT_EQ(CountFingers(runtime), 1u) << way;
        if (way == std::string("CLOSE"))
            engine::SendMessage("NativeWebViewManager", "HandleWebViewCallback", "CLOSE");
        if (way == std::string("plain"))
            engine::SendMessage("NativeWebViewManager", "CloseCurrentWebView", "");
        // Destroys the object the manager sits on, with the page still open; the limit to one
        // finger must not outlive it.
        if (way == std::string("destroyed")) engine::DestroyNow(&open.Owner());
        EXPECT_EQ(CountFingers(runtime), 2u) << way;
    }
    EXPECT_EQ(shown, "https://example.com https://example.com https://example.com ");
    // Three pages were opened but only two report their closing: destroying the manager doesn't
    // call closed.
    EXPECT_EQ(told, "closed closed ");
}

// Runs the game's screens with documents of its own: lists of hosts for the web pages, a gate that
// asks for the year of birth, which a test below answers with digits, and a small rating request
// whose parts refer to each other by their ids.
class PagesOverTheGame : public GameScreens {
protected:
    PagesOverTheGame()
        : GameScreens(
              {{"resources/Configs/NativeWebView.json",
                R"({"Whitelist": ["a.example", "b.example"], "Blacklist": ["c.example"]})"},
               {"resources/Configs/AgeGate.json", R"({"DefaultAgeGateChallengeType": "BIRTH_YEAR"})"},
               {"resources/Request.json",
                R"({"name": "Request", "components": [{"type": "RateThisAppView", "m_StarsContainer": "stars",
                    "m_Message": "message", "NewPosition": [3, 4, 0]}], "children": [
                    {"name": "Stars", "id": "stars", "components": [{"type": "RateThisAppPromptStars",
                        "m_Images": ["star"]}], "children": [
                        {"name": "Star", "id": "star", "rect": ["center"], "components": [{"type": "PLUIImage"}]}]},
                    {"name": "Message", "id": "message"}]})"}}) {}
};

TEST_F(PagesOverTheGame, CallTheirCallbacks) {
    using namespace PlumoStudios::NativeUtilities::NativeWebView;
    std::string told;
    // Warnings are needed as well as errors, because the calls which the plugin doesn't know are
    // read from this log.
    LogCapture log(engine::eLogLevel::WARNING);
    NativeWebViewManager::Instance().OpenNativeWebView(
        "https://a.example",
        {NativeWebViewOption::OnPageLoad([&] { told += "loaded "; }),
         NativeWebViewOption::OnTimeout([&] { told += "timeout "; }), NativeWebViewOption::Javascript(""),
         NativeWebViewOption::Javascript("play()"), NativeWebViewOption::SetScrollable(true)});
    std::string missing; // the phone's plugin accepts only a URL
    std::istringstream lines(log.Take());
    // Collects the word after "Method " from each line that has one. The start skips those 7
    // characters, and the length is one more than the name's, so the blank after it comes along:
    // with "Method " at 0 and a name of 6 letters the blank is at 13, and 13 - 0 - 6 gives 7
    // characters.
    for (std::string line; std::getline(lines, line);)
        if (const size_t at = line.find("Method "); at != line.npos)
            missing += line.substr(at + 7, line.find(' ', at + 7) - at - 6);
    // Two scripts were given but there is one call, as the empty one adds none. The whitelist is
    // no option of this page; it comes from the fixture's document.
    EXPECT_EQ(missing, "SetupPageLoadJavascript SetupAllowScrolling SetupDomainWhitelist ");
    WaitFor("WEB_PAGE");
    // Sends what the plugin would send, by the names of object and method, so these names must
    // stay as they are.
    const auto answer = [](const char* text) {
        engine::SendMessage("NativeWebViewManager", "HandleWebViewCallback", text);
    };
    answer("PAGE_LOAD");
    answer("TIMEOUT");
    // A timeout does two things: it calls the page's own callback and it puts a dialog over the
    // page. The page itself stays open and is there again once the dialog is confirmed.
    WaitFor("DIALOG_PROMPT");
    EXPECT_EQ(told, "loaded timeout ");
    EXPECT_EQ(TextOf("Message"), "The internet is asleep. Please check your connection and try again.");
    Tap("ConfirmButton");
    WaitFor("WEB_PAGE");
    NativeWebViewManager::Instance().OpenNativeWebView("https://b.example"); // replaces the open page
    // The view has the same name before and after, so waiting for WEB_PAGE couldn't tell the new
    // page from the old one.
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(TextOf("Address"), "https://b.example");
    Tap("CloseWebPage");
    WaitFor("MAIN_MENU");
    EXPECT_FALSE(NativeWebViewManager::Instance().IsWebViewOpen());

    // For older callers: an object gets a message when its page is closed.
    class Shelf final : public PlumoStudios::NativeUtilities::NativeListener {
    public:
        // The method is later called by its name as a text, so it has to be described here under
        // exactly that name.
        static void Describe(engine::Type<Shelf>& type) {
            type.Inherits<Component>();
            type.Method("OnRead", &Shelf::OnRead);
        }
        void OnRead() { BuildDialogBox("CONFIRM_BUTTON_MSG", "GOOD_NIGHT"); }
    };
    // Must come before the page is opened, which names the listener only by the text "Shelf".
    Shelf::RegisterListener<Shelf>();
    NativeWebViewManager::NativeWebViewShowViewWithCallback("Shelf", "OnRead", "https://a.example");
    WaitFor("WEB_PAGE");
    // Stays empty even while a page is open, so the address is checked on the screen instead.
    EXPECT_EQ(NativeWebViewManager::GetCurrentURL(), "");
    Tap("CloseWebPage");
    // The dialog is built by OnRead alone, so its appearance proves that the message arrived after
    // the page was closed.
    WaitFor("DIALOG_PROMPT");
    EXPECT_EQ(TextOf("Message"), "Good night, sleep tight!");
    Tap("ConfirmButton");
    WaitFor("MAIN_MENU");
    NativeWebViewManager::NativeWebViewShowView("https://b.example");
    WaitFor("WEB_PAGE");
    EXPECT_EQ(TextOf("Address"), "https://b.example");
}

// --- The store's rating

// The evenings of one run, a letter each: "a" when the store asks for a rating.
static std::string Play(TestInstallation& installation, int evenings, bool isOnline) {
    std::string asked;
    // Each call of Play is one run, thus one session. What a run saves stays in the installation
    // and counts in the next one.
    installation.Run([&](Plumo::SaveManager&) {
        // Creates the object first, since the message below finds its receiver by name.
        Plumo::PlumoInternetReachability::Instance();
        engine::SendMessage("PlumoInternetReachability", "InternetIsReachableCallback",
                            isOnline ? "true" : "false");
        while (evenings-- > 0) asked += RateThisAppManager::Instance().TriggerPopup() ? 'a' : '-';
    });
    return asked;
}

// All runs share one installation, so their order is part of the test. The first run asks on its
// sixth evening, a run without internet doesn't ask at all, and the next one asks on its second
// evening.
TEST(RateThisApp, AsksRarelyAndNotAfterARating) {
    constexpr const char* DOCUMENT = "resources/Configs/RateThisApp.json";
    TestInstallation installation;
    EXPECT_EQ(Play(installation, 7, true), "-----a-");
    EXPECT_EQ(Play(installation, 3, false), "---");
    EXPECT_EQ(Play(installation, 3, true), "-a-");
    // A limit of 0 a session switches the requests off. The empty document below lifts that limit
    // again, and the next online run asks as before.
    installation.AddContent(DOCUMENT, R"({"MaxPerSession": 0})");
    EXPECT_EQ(Play(installation, 3, true), "---");

    installation.AddContent(DOCUMENT, "{}");
    // Presses the button in a run of its own and returns what that run logged, which shows whether
    // a store was opened.
    const auto rate = [&] {
        LogCapture log;
        installation.Run([](Plumo::SaveManager&) { RateThisAppManager::Instance().HandleRateItPressed(); });
        return log.Take();
    };
    rate(); // there is no store to rate in
    // A rating that opened no store doesn't count as one, so the game goes on asking.
    EXPECT_EQ(Play(installation, 3, true), "-a-");
    installation.AddContent(DOCUMENT, R"({"Url": {"GOOGLEPLAY": "https://example.com/apps?id={0}"}})");
    // The {0} of the configured address is replaced by the app's id. The line break at the end
    // makes sure that nothing follows it.
    EXPECT_THAT(rate(), HasSubstr("opens https://example.com/apps?id=com.example.game\n"));
    // Now a store was opened, which is saved, and later runs don't ask any more.
    EXPECT_EQ(Play(installation, 3, true), "---");
}

TEST_F(PagesOverTheGame, MayHideTheStarsOfARating) {
    auto& request = engine::Instantiate(*engine::Resources::Load<engine::Template>("Request"));
    engine::SceneObject &stars = *request.Children()[0], &message = *request.Children()[1];
    // Creating the request is enough to hide the stars and to move the message to NewPosition, (3,
    // 4, 0).
    EXPECT_FALSE(stars.IsActive());
    EXPECT_EQ(message.Position(), engine::Vector3(3, 4, 0));

    auto* style =
        engine::Resources::LoadAsset<PlumoStudios::PlumoUI::PLUIStyleResource>("UI/Styles/DefaultStyle");
    // The container is hidden at this point, yet a style given to it must still reach the picture
    // of the star below it.
    stars.FindComponent<PlumoStudios::PlumoUI::IPLUIStylable>()->SetStyle(style);
    EXPECT_EQ(stars.FindInChildren<engine::Image>(true)->Tint(), engine::ToColor(style->PrimaryColor()));
}

// Without a store prompt, the game's own dialog asks, and opens the store behind a parental gate.
TEST_F(PagesOverTheGame, AskForARatingBehindAGate) {
    LogCapture log;
    engine::CallPlatform("com.RateThisApp.RateThisAppWrapper", "TryRate");
    WaitFor("DIALOG_PROMPT");
    EXPECT_EQ(TextOf("Title"), "Do you like our game?");
    Tap("ConfirmButton");
    WaitFor("AGE_GATE");
    // 9999 can't be a year of birth and must not open the store; 1985 does. After four digits the
    // gate gets 1.5 seconds to deal with the answer before the next digits are tapped.
    for (const char* year : {"9999", "1985"}) {
        for (const char* digit = year; *digit; ++digit) Tap("Key" + std::string(1, *digit));
        m_Runtime.RunFor(1.5);
    }
    WaitFor("MAIN_MENU"); // the dialog closes itself
    EXPECT_TRUE(RateThisAppManager::IsAppRated());
    EXPECT_THAT(log.Take(), HasSubstr("opens https://play.google.com/store/apps/details?id="));
    EXPECT_EQ(RateThisAppManager::GetStoreRegionCode(), "xx"); // the store's country is unknown
}
