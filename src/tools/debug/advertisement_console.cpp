/*
 * Collects log entries in a static list and mirrors them as rows of a scroll list, and separately
 * draws a translucent window that takes touches away from the game. LogMessage appends an entry
 * and RefreshConsole makes a row for each entry that has none, but only while a console with a
 * scroll view exists. Entries recorded earlier therefore get their rows when OnCreate refreshes
 * the list. The window has its own switch, m_ShowGUIConsole, and its touch blocking must be undone
 * by EnableTouches whenever it stops being drawn.
 */
#include "tools/debug/advertisement_console.h"

#include "core/texts/dorizuv.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/layout_element.h"
#include "engine/canvas/scroll_view.h"
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/objects/scenes.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>
#include <cmath>

namespace Plumo::Advertisements::Debugging {

using namespace engine;

REGISTER_TYPE(AdvertisementConsole)

// Does nothing. It is still registered because scenes may contain it.
class ToggleAdvertisementConsoleButton final : public Component {};
REGISTER_TYPE(ToggleAdvertisementConsoleButton)

void GUIWindow::OnCreate() {
    const float width = float(Screen::Width()), height = float(Screen::Height());
    constexpr float SHARE = 1.3f, TOP = 100;
    // Centred horizontally, but at a fixed distance from the top. A screen of 1300 x 2600 gives x
    // = (1300 - 1000) * 0.5 = 150, y = 100 and a size of 1000 x 2000.
    Shared.m_ConsoleWindowRect = {(width - width / SHARE) * 0.5f, TOP, width / SHARE, height / SHARE};
}

// Also called before it is destroyed.
void GUIWindow::OnDisable() {
    GuiBehaviour::OnDisable();
    // OnGui no longer runs for a disabled window, so a finger that was on it would leave the game
    // blocked.
    EnableTouches();
}

void GUIWindow::OnGui() {
    Gui::Skin.m_Button.m_WrapsWords = true;
    Gui::Skin.m_Button.m_StretchesHeight = Gui::Skin.m_Label.m_StretchesHeight = true;
    // EnableTouches has to switch on the same event system that DisableTouches switched off, so it
    // isn't looked up again while one is held.
    if (!Shared.m_CurrentEventSystem) Shared.m_CurrentEventSystem = EventSystem::Current();
    // The pointer keeps the position of the last finger.
    const bool isTouched = !Input::Fingers().empty() && Shared.m_ConsoleWindowRect.Contains(Gui::Pointer());
    // Both functions return at once if their state is already reached, so only a change gets
    // through to the touch manager.
    isTouched ? DisableTouches() : EnableTouches();
    Gui::Window(Shared.m_ConsoleWindowRect, [this] { DrawConsoleWindow(0); });
}

void GUIWindow::DrawConsoleWindow(int) {
    Gui::Fill({0, 0, Shared.m_ConsoleWindowRect.width, Shared.m_ConsoleWindowRect.height}, {0, 0, 0, 0.7f});
    // A screen of 1170 x 2532 gives 1170 / 40 = 29.25. The shared state keeps the fraction, the
    // skin gets 29.
    Shared.m_FontSize = float(std::min(Screen::Width(), Screen::Height())) / FONT_SCALE;
    Gui::Skin.m_Button.m_FontSize = Gui::Skin.m_Label.m_FontSize = std::trunc(Shared.m_FontSize);
}

void GUIWindow::DisableTouches() {
    if (m_ConsoleTouchesEnabled) return;
    if (!TouchManager::IsInstanceNull()) TouchManager::Instance().SetIsHandlingTouches(false);
    if (Shared.m_CurrentEventSystem) Shared.m_CurrentEventSystem->SetEnabled(false);
    m_ConsoleTouchesEnabled = true;
}

// Without a block of its own the window changes nothing here, so touches that other code has
// switched off stay off.
void GUIWindow::EnableTouches() {
    if (!m_ConsoleTouchesEnabled) return;
    if (!TouchManager::IsInstanceNull()) TouchManager::Instance().SetIsHandlingTouches(true);
    if (Shared.m_CurrentEventSystem) Shared.m_CurrentEventSystem->SetEnabled(true);
    Shared.m_CurrentEventSystem = nullptr; // a dialog may have another one the next time
    m_ConsoleTouchesEnabled = false;
}

// --- The console

void AdvertisementConsole::Describe(Type<AdvertisementConsole>& type) {
    type.Inherits<GUIWindow>();
    type.Field("m_GridTemplate", &AdvertisementConsole::m_GridTemplate);
    type.Field("m_GridParent", &AdvertisementConsole::m_GridParent);
    type.Field("m_ConsoleScrollRect", &AdvertisementConsole::m_ConsoleScrollRect);
    type.Field("m_ClearButton", &AdvertisementConsole::m_ClearButton);
    type.Field("m_Toggles", &AdvertisementConsole::m_Toggles);
}

void AdvertisementConsole::OnCreate() {
    GUIWindow::OnCreate();
    // Must come before RefreshConsole, which returns without an instance.
    m_Instance = this;
    // The value that the callback receives is ignored: Filter asks the toggle itself. Empty places
    // in the list are allowed.
    for (const Ref<Toggle>& toggle : m_Toggles)
        if (toggle) toggle->ValueChanged.Add(Callback<bool>(this, [this, toggle](bool) { Filter(*toggle); }));
    if (m_ClearButton) m_ClearButton->Clicked.Add(&AdvertisementConsole::ClearConsole);
    RefreshConsole();
}

void AdvertisementConsole::OnEnable() {
    GUIWindow::OnEnable();
    ScrollToBottom();
}

void AdvertisementConsole::OnGui() {
    // Only the translucent window depends on this switch. The rows in the scene are shown without
    // it.
    if (m_ShowGUIConsole) GUIWindow::OnGui();
}

void AdvertisementConsole::OnDestroy() {
    for (const Ref<Toggle>& toggle : m_Toggles)
        if (toggle) toggle->ValueChanged.Clear();
}

void AdvertisementConsole::LogMessage(eLevel level, const std::string& log) {
    if (!m_DrawConsole) return;
    // The empty row reference marks the entry as new for RefreshConsole.
    m_ConsoleContents.push_back({log, level, {}});
    RefreshConsole();
}

void AdvertisementConsole::ToggleGUIConsole(bool show) {
    m_ShowGUIConsole = show;
    if (!show && m_Instance) m_Instance->EnableTouches(); // else the game's touches would stay blocked
}

void AdvertisementConsole::RefreshConsole() {
    constexpr size_t MAX_ROWS = 200;
    // Indexed by eLevel, so the order must stay SUCCESS, INFO, WARNING, ERROR.
    constexpr Color COLORS[] = {{0, 1, 0, 1}, {1, 1, 1, 1}, {1, 0.9215686f, 0.01568628f, 1}, {1, 0, 0, 1}};
    if (!m_Instance || !m_Instance->m_ConsoleScrollRect) return;
    // The 201st entry empties the whole list, itself included, and the loop below then has nothing
    // to do.
    if (m_ConsoleContents.size() > MAX_ROWS) ClearConsole();
    const SceneObject* original = m_Instance->m_GridTemplate.Get();
    for (AdvertisementEvent& event : m_ConsoleContents) {
        if (event.logObject) continue;
        const auto parent = m_Instance->m_GridParent;
        SceneObject* row = original ? &Instantiate(*original, parent ? &parent->Owner() : nullptr) : nullptr;
        Text* text = row ? row->FindInChildren<Text>(true) : nullptr;
        // Stored before the text is checked: a template without a text reports one error per
        // entry, while a missing template leaves the reference empty and is tried again at the
        // next refresh.
        event.logObject = row;
        if (!text) {
            Dorizuv::LogError("Problem instantiating console logs");
            continue;
        }
        text->SetValue(event.log);
        // The template may be inactive in the scene; its copies have to be visible.
        row->SetActive(true);
        text->SetColor(COLORS[size_t(event.level)]);
    }
    ScrollToBottom();
}

void AdvertisementConsole::ScrollToBottom() {
    if (!m_Instance || !m_Instance->m_ConsoleScrollRect) return;
    // New rows must be laid out first, because the position is relative to the height of the
    // content.
    GuiCanvas::UpdateAll();
    m_Instance->m_ConsoleScrollRect->SetNormalizedPosition(HEIGHT, 0);
    GuiCanvas::UpdateAll();
}

void AdvertisementConsole::ClearConsole() {
    for (const AdvertisementEvent& event : m_ConsoleContents)
        if (event.logObject) Destroy(event.logObject.Get());
    // RefreshConsole calls this function when the list is too long, so the list has to be empty
    // before the next line or the two would call each other without end.
    m_ConsoleContents.clear();
    RefreshConsole();
}

void AdvertisementConsole::Filter(const Toggle& toggle) {
    for (const AdvertisementEvent& event : m_ConsoleContents) {
        const bool matches = toggle.Name() == NameOf(event.level) || toggle.Name() == "All";
        // Only the toggle that changed counts. Switching WARNING on shows the warnings and hides
        // the other rows; switching it off hides every row, since IsOn is then false for all of
        // them.
        if (event.logObject) event.logObject->SetActive(toggle.IsOn() && matches);
    }
    RefreshConsole();
}

} // namespace Plumo::Advertisements::Debugging

namespace Plumo::PlumoNetwork {

using Advertisements::Debugging::AdvertisementConsole;

REGISTER_TYPE(PLNWDebug)

void PLNWDebug::Describe(engine::Type<PLNWDebug>& type) {
    type.Inherits<Component>();
    type.Field("m_DebugMenu", &PLNWDebug::m_DebugMenu);
    type.Field("m_CloseMenuButton", &PLNWDebug::m_CloseMenuButton);
    type.Field("m_RemoveUUIDKeyChain", &PLNWDebug::m_RemoveUUIDKeyChain);
    type.Field("m_ToggleAdvertisementHelperConsole", &PLNWDebug::m_ToggleAdvertisementHelperConsole);
    type.Field("m_UUIDKeyChain", &PLNWDebug::m_UUIDKeyChain);
}

void PLNWDebug::OnCreate() {
    if (m_DebugMenu) m_DebugMenu->SetActive(false);
    // The plus sign turns the lambda, which captures nothing, into a plain function pointer, so
    // the handler doesn't depend on this object.
    if (m_ToggleAdvertisementHelperConsole)
        m_ToggleAdvertisementHelperConsole->Clicked.Add(
            engine::Callback<>(+[] { AdvertisementConsole::SetToggleButtonVisibility(true); }));
}

} // namespace Plumo::PlumoNetwork
