// The views before an advertisement: each continues to the title, whatever the configuration and the gate's result.
#include "ads/fake_ad_network.h"
#include "ads/master_key.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "engine/data_folder.h"
#include "engine/objects/clock.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "shell/gates/age_gate.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Plumo;
using namespace Plumo::Advertisements;
using fake_ads::s_Network;
using PlumoStudios::AgeGates::AgeGate;
using PlumoStudios::AgeGates::eResult;

namespace {

// Follows the flow from a warning, gate or intro action to the title and records the views a
// player meets on the way. SwitchOn serves the configuration, OpenedViews triggers the action and
// calls the test's answer for each view that has to be closed or decided, and the resulting line
// of keys is compared. The last tests leave the views and check the key documents, whose hash has
// to fit their ids and a salt.
class AdViews : public DataFolder {
protected:
    AdViews() {
        Scenes::Load("Initialization");
        m_Runtime.RunFor(3);
        AdWrapper::RegisterService<fake_ads::Wrapper>("COLOUR");
        m_Server.Start();
    }
    // IntroVideo is the only location with an entry, so the title adds nothing to the network's
    // log.
    void SwitchOn(const std::string& more) {
        m_Server.Answer("AdvertisementHelper",
                        R"({"Enabled": true, "ListOfAdServices": ["Colour"])" + more + "}");
        m_Server.Answer("COLOUR", R"({"Enabled": true, "InterstitialsFirstRun": true, "Locations": [)" +
                                      Entry("intro", "", "IntroVideo") + "]}");
    }
    // The views until the title. `answer` is called for each.
    template <class Answer> std::string OpenedViews(const char* action, Answer answer) {
        FlowManager& flow = FlowManager::Instance();
        std::string way;
        // A view stays current for many frames but is recorded and answered once.
        const View* last = nullptr;
        flow.TriggerAction(action);
        // If the title isn't reached in 1800 frames, the incomplete way is returned and the
        // comparison fails.
        for (int i = 0; i < 30 * 60; ++i) {
            m_Runtime.Frame();
            View* view = flow.CurrentView();
            // Waits for the end of a transition, so that the answer meets a view that is ready for
            // it.
            if (flow.IsBusy() || !view || view == last) continue;
            last = view;
            // These views continue by themselves and need no answer. They are left out of the
            // recorded way.
            if (view->Key().starts_with("ADVERTISEMENT")) continue;
            way += (way.empty() ? "" : " ") + view->Key();
            // Leaves before the answer is called, which would otherwise send its CLOSE to the
            // title.
            if (view->Key() == "MAIN_MENU") break;
            answer(view->Key());
        }
        return way;
    }

    Runtime m_Runtime{{.Content = {"content", "build/content"}, .Seed = 3, .Utc = EVENING}};
    DataServer m_Server;
};

struct Case {
    const char *Name, *Action;
    int BirthYear; // saved before the test; 0: none
    // Empty if no gate is expected. Every case that does meet a gate has to set it, because the
    // answer dereferences it.
    std::optional<eResult> Gate;
    int EnteredYear; // at the gate
    const char* Views;
    const char* More = ""; // further members of the configuration
};
class Warning : public AdViews, public testing::WithParamInterface<Case> {};

} // namespace

TEST_P(Warning, EndsAtTheTitle) {
    const Case& test = GetParam();
    // With 0 the key stays unsaved, which is how an unknown birth year looks to the views.
    if (test.BirthYear) SaveManager::Instance().Save("BIRTHYEAR", test.BirthYear);
    SwitchOn(R"(, "AdvertisementWarningEnabled": true, "WarningViewAction": ")" + std::string(test.Action) +
             "\"" + test.More);
    const auto answer = [&](const std::string& screen) {
        // The ending fits both AGE_GATE and MIXED_AUDIENCE_AGE_GATE. Message boxes and cancelled
        // gates are simply closed.
        if (!screen.ends_with("AGE_GATE") || test.Gate == eResult::CANCELLED)
            return void(FlowManager::Instance().TriggerAction("CLOSE"));
        // The year has to be saved before the result, because the result lets the flow continue
        // and the next step depends on the year: in AGE_GATE_MESSAGE_BOX, 2018 leads to the
        // message and 1985 straight to the title.
        if (test.EnteredYear) SaveManager::Instance().Save("BIRTHYEAR", test.EnteredYear);
        Scenes::FindFirst<AgeGate>()->ResultReceived(*test.Gate);
    };
    EXPECT_EQ(OpenedViews("GO_TO_ADVERTISEMENT_WARNING", answer), test.Views);
    // The key records that the gate was answered, not how: it is there after FAILED as well as
    // SUCCESS, but not after a cancelled gate or without one.
    EXPECT_EQ(SaveManager::Instance().ContainsKey("PASSED_ADVERTISEMENT_AGEGATE"),
              test.Gate && test.Gate != eResult::CANCELLED);
}

using enum eResult;
// The order of the words in the action is the order of the views. A saved birth year replaces the
// gate: with AGE_GATE, 1985 leads straight to the title and 2018 to a message box. A failed or
// closed gate doesn't keep the player from the title either. The last case has the same action as
// Gate, but its ChallengeType selects another gate.
INSTANTIATE_TEST_SUITE_P(
    Advertising, Warning,
    testing::Values(
        Case{"Nothing", "NONE", 0, {}, 0, "MAIN_MENU"},
        Case{"Message", "MESSAGE_BOX", 0, {}, 0, "DIALOG_PROMPT MAIN_MENU"},
        Case{"MessageAndGate", "MESSAGE_BOX_AGE_GATE", 0, SUCCESS, 1985, "DIALOG_PROMPT AGE_GATE MAIN_MENU"},
        Case{"MessageWithKnownBirthYear", "MESSAGE_BOX_AGE_GATE", 1985, {}, 0, "DIALOG_PROMPT MAIN_MENU"},
        Case{"Gate", "AGE_GATE", 0, SUCCESS, 1985, "AGE_GATE MAIN_MENU"},
        Case{"FailedGate", "AGE_GATE", 0, FAILED, 0, "AGE_GATE MAIN_MENU"},
        Case{"ClosedGate", "AGE_GATE", 0, CANCELLED, 0, "AGE_GATE MAIN_MENU"},
        Case{"NoGateWithKnownBirthYear", "AGE_GATE", 1985, {}, 0, "MAIN_MENU"},
        Case{"MessageForChildren", "AGE_GATE", 2018, {}, 0, "DIALOG_PROMPT MAIN_MENU"},
        Case{"GateAndMessage", "AGE_GATE_MESSAGE_BOX", 0, SUCCESS, 2018, "AGE_GATE DIALOG_PROMPT MAIN_MENU"},
        Case{"GateAndNoMessage", "AGE_GATE_MESSAGE_BOX", 0, SUCCESS, 1985, "AGE_GATE MAIN_MENU"},
        Case{"GateForEverybody", "AGE_GATE", 0, SUCCESS, 2018, "MIXED_AUDIENCE_AGE_GATE MAIN_MENU",
             R"(, "ChallengeType": "CUSTOM_MIXED_AUDIENCE_GATE")"}),
    [](const auto& info) { return info.param.Name; });

TEST_F(AdViews, QuitAfterAFailedGateIfConfigured) {
    // The pass without quitting comes first, so it can't see a wish to quit left by the other one.
    for (const bool isWanted : {false, true}) {
        SwitchOn(
            R"(, "AdvertisementWarningEnabled": true, "WarningViewAction": "AGE_GATE", "ExitOnAdvertisementAgeGateFail": )" +
            std::string(isWanted ? "true" : "false"));
        OpenedViews("GO_TO_ADVERTISEMENT_WARNING", [](const std::string&) {
            Scenes::FindFirst<AgeGate>()->ResultReceived(eResult::FAILED);
        });
        EXPECT_EQ(Runtime::WantsToQuit(), isWanted);
    }
}

TEST_F(AdViews, ShowTheIntroOrContinue) {
    const auto nobody = [](const std::string&) {};
    const auto take = [&] {
        // A statement of its own, since the log may be taken only after the views have run. Within
        // one expression the order would not be certain.
        const std::string way = OpenedViews("GO_TO_ADVERTISEMENT_INTRO", nobody);
        return way + ": " + s_Network.Take();
    };
    EXPECT_EQ(take(), "MAIN_MENU: ") << "there is none";
    SwitchOn(R"(, "CooldownIntervals": {"0": 0})");
    m_Runtime.Frames(3); // until the connection is known
    EXPECT_EQ(take(), "MAIN_MENU: load:intro show:intro");
    s_Network.Showing = fake_ads::eBehaviour::FAILS_DELAYED;
    EXPECT_EQ(take(), "MAIN_MENU: load:intro show:intro");
    // An advertisement that failed to show would otherwise still be loaded, and there would be no
    // request that could fail.
    s_Network.IsLoaded = false;
    s_Network.Loading = fake_ads::eBehaviour::FAILS_IMMEDIATELY;
    // A failed load is tried once more before the flow continues.
    EXPECT_EQ(take(), "MAIN_MENU: load:intro load:intro");
    s_Network.Loading = fake_ads::eBehaviour::NO_RESPONSE;
    // Measured on the game's clock. The tolerance leaves room for the transitions around the five
    // seconds of waiting.
    const double before = Clock::Now();
    EXPECT_EQ(take(), "MAIN_MENU: load:intro");
    EXPECT_NEAR(Clock::Now() - before, 5, 1.5) << "after its timeout";
    // The configuration served last asks for neither a warning nor a gate, so this action goes
    // straight to the title.
    EXPECT_EQ(OpenedViews("GO_TO_ADVERTISEMENT_AGE_GATE", nobody), "MAIN_MENU");
}

TEST(MasterKeys, MatchTheirDigest) {
    // Whatever the function's name says, the result has 128 lower-case hexadecimal digits, the
    // length of a SHA-512 digest. The documents below are signed with Sha512, too.
    EXPECT_EQ(AdKeyEncryption::SHA1HashStringForUTF8String("", "abc"),
              "ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a"
              "2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f");
    // The signed text is the ids in their order followed by the salt: "a", "b" and "salt" give
    // "absalt".
    TemporaryContent files{{"resources/MasterKeys/colour.json",
                            R"({"ids": ["a", "b"], "hash": ")" + ToLower(ToHex(Sha512("absalt"))) + "\"}"}};
    Runtime runtime({.Content = {files.Folder()}});
    MasterKey key("MasterKeys/colour"), none("MasterKeys/none");
    // A key that hasn't been loaded doesn't match.
    EXPECT_FALSE(key.SecuritySignMatch());
    key.Load("salt");
    none.Load("salt");
    EXPECT_TRUE(key.SecuritySignMatch());
    // A missing document is no error. The key is unsupported and matches nothing.
    EXPECT_FALSE(none.IsSupported() || none.SecuritySignMatch());
    // Loading again with another salt discards the earlier match.
    key.Load("pepper");
    EXPECT_FALSE(key.SecuritySignMatch());
}

TEST_F(Advertising, ServicesLoadTheirMasterKey) {
    // The document has the service's name in lower case, which is how the wrapper finds it without
    // being given a path.
    m_Installation.AddContent("resources/MasterKeys/colour.json",
                              R"({"ids": ["a", "b"], "hash": ")" + ToLower(ToHex(Sha512("absalt"))) + "\"}");
    Start("", "");
    const MasterKey key = AdvertisementHelper::GetAdWrapper<fake_ads::Wrapper>()->LoadMasterKey("salt");
    EXPECT_TRUE(key.SecuritySignMatch());
    EXPECT_EQ(key.AppKeys(), (std::vector<std::string>{"a", "b"}));
}
