// Every view for parents, at every screen size and in every language: texts fit their rectangles, nothing overlaps, controls
// are large enough and on the screen, and the close button works.
#include "core/start/core_services.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/host/device.h"
#include "localization/localization_service.h"
#include "shell/gates/age_gate.h"
#include "shell/gates/age_gate_builder.h"
#include "shell/links/rate_this_app.h"
#include "ui/controls/plui_toggle.h"
#include "ui/game_screens.h"
#include "ui/views/dialog_builder.h"

#include <gtest/gtest.h>

using namespace engine;
using PlumoStudios::PlumoUI::PLUIButton;
using PlumoStudios::PlumoUI::PLUIText;

namespace {

// The visible area of a text or control in world units. It doesn't own its object and is used only
// during one Check, while the view stays open.
struct Box {
    const SceneObject* Object;
    Vector2 Min, Max;
    bool IsText;
};

// Check gathers the boxes of the texts and controls in the current view and then compares them in
// pairs. Each fault is reported under the name that Check was given.
class WholeScreens : public GameScreens {
protected:
    static constexpr float FINGER = 90; // units: 48 dp on a phone

    // Switches on the optional parts, such as the links of the legal notice, the ESRB badge and
    // the settings' web links, so that the screens are measured at their fullest.
    WholeScreens()
        : GameScreens(
              {{"resources/Configs/LegalPopup.json",
                R"({"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "LEGAL_MESSAGE", "ShowCloseButton": true,
            "ESRB": "{\"Show\": true}", "Links": [{"Text": "SETTINGS_PRIVACY_POLICY_BUTTON"}, {"Text": "SETTINGS_USER_AGREEMENT_BUTTON"}]})"},
               {"resources/Configs/Settings.json",
                R"({"ShowESRB": true, "ESRB": "{\"Show\": true}", "MoreAppsUrl": {"DEFAULT": "https://example.com/games"},
            "PlumoUrl": {"DEFAULT": "https://example.com"}, "YoutubeUrl": "https://example.com/films", "FacebookUrl": "https://example.com/us"})"}}) {
    }

    static void SetLanguage(const char* language) {
        using Plumo::Localization::Locales::Locale;
        Plumo::CoreServices::Get<Plumo::ILocalizationService>()->SetLocale(Locale::Parse(language));
    }

    // Clips a box to the masks of its parents. Returns false if nothing of it is visible.
    static bool ClipToMasks(Box& box) {
        // Starts at the parent, so a mask on the object itself doesn't count. The box shrinks with
        // each mask on the way up, as masks can lie inside each other.
        for (const SceneObject* above = box.Object->Parent(); above; above = above->Parent()) {
            if (!above->FindComponent<RectMask>()) continue;
            const auto corners = above->FindComponent<RectTransform>()->WorldCorners();
            box.Min = glm::max(box.Min, Vector2(corners[0]));
            box.Max = glm::min(box.Max, Vector2(corners[2]));
        }
        // A strip of up to one unit counts as invisible: a box from 0 to 100 under a mask that
        // begins at 99.5 keeps only half a unit.
        return box.Max.x - box.Min.x > 1 && box.Max.y - box.Min.y > 1;
    }

    // An object also counts as below itself. The walk ends at null when the other object isn't
    // among the parents, which makes the result false.
    static bool IsBelow(const SceneObject* object, const SceneObject* above) {
        while (object && object != above) object = object->Parent();
        return object;
    }

    void CheckText(const Text& found, std::vector<Box>& boxes) {
        auto& text = const_cast<Text&>(found);
        if (text.Value().empty() || text.GetColor().a == 0) return; // invisible: the names of shapes
        const Rect place = text.GetRect().LocalRect();
        const float em = text.FittedSize();
        const TextLayout& layout = text.LaidOutText();
        const Vector2 size(layout.Width() * em,
                           layout.LineHeight() * text.m_LineSpacing * em * float(layout.Lines().size()));
        // Allows for rounding, as a text fitted to its rectangle may come out a fraction too
        // large.
        constexpr float NOTHING = 1;
        if (size.x > place.width + NOTHING || size.y > place.height + NOTHING)
            ReportFault(text.Owner(), "\"" + text.Value() + "\" doesn't fit into its rectangle");
        // A line's Begin is an offset in bytes. The bytes of characters beyond ASCII are 128 or
        // more and don't count as alphanumeric in the default locale, so only a break between two
        // plain letters or digits is reported. The first line has nothing before it and gets a
        // blank, so it passes.
        for (const auto& line : layout.Lines()) {
            // Words of letters end at a blank; Chinese and Japanese ones are the line breaker's.
            const unsigned char before = line.Begin ? uint8_t(text.Value()[line.Begin - 1]) : ' ';
            // An empty last line begins at the end of the text, where there is no character to
            // read.
            const unsigned char after =
                line.Begin < text.Value().size() ? uint8_t(text.Value()[line.Begin]) : ' ';
            if (std::isalnum(before) && std::isalnum(after))
                ReportFault(text.Owner(), "\"" + text.Value() + "\" breaks inside a word");
        }
        const Matrix& world = text.Owner().WorldMatrix();
        const Vector2 middle(world * Vector4(place.x + place.width / 2, place.y + place.height / 2, 0, 1));
        const float scale = text.Owner().Scale().x;
        // The box has the size of the text and not of its rectangle, so that empty margins don't
        // count as an overlap. It is laid around the middle of the rectangle, with the scale of x
        // for both directions.
        Box box{&text.Owner(), middle - size * scale * 0.5f, middle + size * scale * 0.5f, true};
        if (ClipToMasks(box)) boxes.push_back(box);
    }

    void CheckControl(const Selectable& control, std::vector<Box>& boxes) {
        if (dynamic_cast<const Scrollbar*>(&control) || !control.TargetGraphic()) return;
        const auto* rect = control.FindComponent<RectTransform>();
        const auto corners = rect->WorldCorners();
        Box box{&control.Owner(), Vector2(corners[0]), Vector2(corners[2]), false};
        // Takes the nearest canvas above the control. There has to be one, since its corners are
        // the limits of the screen in the checks below.
        const GuiCanvas* canvas = nullptr; // fills the visible part of the screen
        for (const SceneObject* above = box.Object; above && !canvas; above = above->Parent())
            canvas = above->FindComponent<GuiCanvas>();
        const auto seen = canvas->FindComponent<RectTransform>()->WorldCorners();
        // The width alone decides: a control as wide as the screen, to within one unit, is left
        // out of all the checks that follow.
        if (box.Max.x - box.Min.x >= seen[2].x - seen[0].x - 1) return; // fills the screen
        const Vector2 size = box.Max - box.Min;
        // Measured before the masks are applied, so that a button half scrolled out of a list
        // isn't called too small. With the allowance, 89.5 units still pass.
        if (std::min(size.x, size.y) < FINGER - 0.5f)
            ReportFault(control.Owner(), "is too small for a finger: " + std::to_string(size.x) + " x " +
                                             std::to_string(size.y));
        // Comes before the check against the screen's edges: a row that has been scrolled out of
        // its list lies beyond them but isn't visible.
        if (!ClipToMasks(box)) return;
        constexpr float RIM = 6; // the transparent border of a close button's picture
        if (box.Min.x < seen[0].x - RIM || box.Min.y < seen[0].y - RIM || box.Max.x > seen[2].x + RIM ||
            box.Max.y > seen[2].y + RIM)
            ReportFault(control.Owner(), "leaves the screen");
        boxes.push_back(box);
    }

    void Check(const std::string& what) {
        m_What = what + ", " + std::to_string(Screen::Width()) + "x" + std::to_string(Screen::Height());
        // A new language, label or size reaches the layout only as frames run, so they have to run
        // before anything is measured.
        m_Runtime.Frames(3);
        const SceneObject& view = Plumo::FlowManager::Instance().CurrentView()->Owner();
        std::vector<Box> boxes;
        for (const auto* text : view.FindAllInChildren<Text>()) CheckText(*text, boxes);
        for (const auto* control : view.FindAllInChildren<Selectable>()) CheckControl(*control, boxes);
        for (size_t i = 0; i < boxes.size(); ++i)
            for (size_t j = i + 1; j < boxes.size(); ++j) {
                const Box &a = boxes[i], &b = boxes[j];
                // A label lies on its own button and a button on its panel, which is no fault.
                if (IsBelow(a.Object, b.Object) || IsBelow(b.Object, a.Object)) continue;
                // The shared area is negative in a direction where the boxes are apart. A box from
                // 0 to 100 and one from 95 to 200 share 5, which the rim allows; from 80 on they
                // share 20, a fault if the heights overlap as much.
                const Vector2 shared = glm::min(a.Max, b.Max) - glm::max(a.Min, b.Min);
                constexpr float RIM = 9; // the transparent border of a close button
                if (shared.x > RIM && shared.y > RIM) ReportFault(*a.Object, "lies on " + b.Object->Name());
            }
    }

    void ReportFault(const SceneObject& object, const std::string& fault) {
        const std::string parent = object.Parent() ? object.Parent()->Name() + "/" : "";
        // Records the failure and goes on, so one run lists the faults of all the screens.
        ADD_FAILURE() << m_What << ": " << parent << object.Name() << " " << fault;
    }

    void Release(const char* name) {
        // Raises the button's event without a tap, so the button may be scrolled out of sight.
        auto* button = Find(name)->FindComponent<PLUIButton>();
        button->Released(*button);
    }

    // Set at the start of each Check and read by ReportFault: the view, the language and the
    // screen's size.
    std::string m_What;
};

constexpr const char* LANGUAGES[] = {"en", "fr", "es-419", "ja", "zh", "zh-Hant", "hi"};
// Width and height; the last one is a phone held upright.
constexpr int SIZES[][2] = {{800, 480}, {1024, 768}, {1920, 1200}, {2400, 1080}, {1080, 2400}};

} // namespace

// Goes through the sizes, then the views, then the languages. Each view is closed again and the
// main menu awaited before the next one opens, since Check looks at whatever view is current.
TEST_F(WholeScreens, ShowEverythingInEveryLanguage) {
    using namespace PlumoStudios::AgeGates;
    const auto flow = [](const char* action) {
        return [action] { Plumo::FlowManager::Instance().TriggerAction(action); };
    };
    for (const auto& [width, height] : SIZES) {
        Screen::Resize(width, height);
        for (const auto kind :
             {eChallengeType::SEQUENCE, eChallengeType::MULTIPLICATION, eChallengeType::BIRTH_YEAR,
              eChallengeType::AGE, eChallengeType::SHAPE, eChallengeType::SHAPE_IMAGE,
              eChallengeType::EXIT_GATE, eChallengeType::EXIT_SHAPE_IMAGE}) {
            // All kinds get the same parameters, the app's name and a picture for the shapes,
            // whether they use them or not.
            AgeGateBuilder builder;
            builder.ChallengeType = kind;
            builder.ChallengeParameters = {{"APP_NAME", "Tobik and the Kites"},
                                           {"IMAGE_SHAPE_GATE", Value::Record(Texture::Create({64, 64}))}};
            builder.ShowAgeGate();
            WaitFor("AGE_GATE");
            auto& gate = *Scenes::FindFirst<AgeGate>();
            for (const char* language : LANGUAGES) {
                SetLanguage(language);
                // The gate stays open while the language changes, so setting its kind again is
                // what renews the challenge.
                gate.SetChallengeType(kind); // in this language
                Check(std::string(NameOf(kind)) + " in " + language);
                // The words that follow an answer are checked with one kind of gate only.
                if (kind != eChallengeType::SEQUENCE) continue;
                for (const char* answer : {"AGEGATE_VALID", "AGEGATE_TRY", "AGEGATE_FAIL"}) {
                    // Writes the words straight into the label, so no answer has to be given and
                    // the gate stays open.
                    gate.Labels()->SetLabel(IAgeGateLabels::eLabel::USER_INPUT, GetLocalizedText(answer));
                    Check(std::string(answer) + " in " + language);
                }
            }
            // Some kinds of gate have a back button in place of the close button.
            Tap(Find("CloseButton") ? "CloseButton" : "BackButton");
            WaitFor("MAIN_MENU");
        }
        const struct {
            const char* View;
            std::function<void()> Open;
            const char* Cross = "CloseButton";
        } SCREENS[] = {
            {"MIXED_AUDIENCE_AGE_GATE", flow("GO_TO_MIXED_AUDIENCE_AGE_GATE")},
            {"LEGAL_PROMPT",
             [] {
                 // Opened through the builder and not just by its action, because this notice
                 // needs its texts. They are keys, hence IsLocalized.
                 PlumoStudios::PlumoUI::DialogBuilder notice;
                 notice.FlowAction = "GO_TO_LEGAL_PROMPT";
                 notice.IsLocalized = true;
                 notice.TitleText = "LEGAL_TITLE";
                 notice.MessageText = "LEGAL_MESSAGE";
                 notice.ConfirmButtonText = "LEGAL_CONFIRM";
                 notice.ShowDialog();
             }},
            {"WEB_PAGE", flow("GO_TO_WEB_PAGE"), "CloseWebPage"},
            {"DIALOG_PROMPT", [] { PlumoStudios::RateThisApp::RateThisAppManager::Instance().ShowPrompt(); }},
            {"SETTINGS", flow("GO_TO_SETTINGS"), "HomeButton"},
        };
        for (const auto& [view, open, cross] : SCREENS)
            for (const char* language : LANGUAGES) {
                // Set before the view opens, so the view is built in this language from the start.
                SetLanguage(language);
                open();
                WaitFor(view);
                Check(std::string(view) + " in " + language);
                if (view == std::string("DIALOG_PROMPT")) // all these messages use the same dialog
                    for (const char* message :
                         {"QUIT_CONFIRMATION_MESSAGE", "NO_MEMORY_POPUP_MSG", "NO_INTERNET_POPUP_MSG",
                          "NO_INTERNET2_POPUP_MSG_2", "PHOTOS_RESTRICTION_TEXT", "RESET_ALL_CONFIRM_MSG",
                          "ADVERTISEMENT_WARNING_MSG"}) {
                        // Changes only the message of the open dialog, which spares opening it
                        // again for each text.
                        Find("Message")->FindComponent<PLUIText>()->SetLocalizationKey(message);
                        Check(std::string(message) + " in " + language);
                    }
                if (view == std::string("SETTINGS")) {
                    // Opens all the sections, which makes the list as long as it gets.
                    for (auto* section : Scenes::FindAll<PlumoStudios::PlumoUI::PLUIToggleButton>())
                        if (section->Name() == "Header") section->SetIsOn(true);
                    // Checks once while the sections are still moving and once, 0.7 seconds later,
                    // when they are open; nothing may overlap on the way either.
                    m_Runtime.RunFor(0.05);
                    Check(std::string("sections that open in ") + language);
                    m_Runtime.RunFor(0.7);
                    Check(std::string("opened sections in ") + language);
                    for (const char* document : {"Help", "Privacy", "Terms"}) {
                        // The fixture gives these three no URL, so each of them opens its text in
                        // a dialog and not a web page.
                        Release(document);
                        WaitFor("DIALOG_PROMPT");
                        Check(std::string(document) + " in " + language);
                        Tap("CloseButton");
                        WaitFor("SETTINGS");
                    }
                }
                Tap(cross);
                WaitFor("MAIN_MENU");
            }
    }
}
