#pragma once
// The console of the advertising module: shows its log as coloured rows of a list, with a toggle for each level, one for all
// and a button that clears the list. A developer scene contains the list. Without one, the log is kept for the next console.
//
// Recording is off by default.
#include "tools/debug/gui.h"

#include <string>
#include <vector>

namespace engine {
class Button;
class EventSystem;
class LayoutGroup;
class ScrollView;
class Text;
class Toggle;
} // namespace engine

namespace Plumo::Advertisements::Debugging {

// State that all windows share.
struct sSharedState {
    float m_FontSize = 16;
    engine::Rect m_ConsoleWindowRect;
    engine::Ref<engine::EventSystem> m_CurrentEventSystem;
};

// A translucent window near the top of the screen. While it is touched, the game gets no touches.
class GUIWindow : public GuiBehaviour {
public:
    static constexpr float FONT_SCALE = 40; // the number of lines that fill the shorter side of the screen

    void OnCreate() override;
    void OnDisable() override;
    void OnGui() override;

protected:
    virtual void DrawConsoleWindow(int id);
    virtual void EnableTouches();
    virtual void DisableTouches();

    inline static engine::RuntimeScoped<sSharedState> Shared;

private:
    bool m_ConsoleTouchesEnabled = false; // the game's touches are blocked
};

class AdvertisementConsole : public GUIWindow {
public:
    enum class eLevel { SUCCESS, INFO, WARNING, ERROR };
    static void Describe(engine::Type<AdvertisementConsole>& type);

    // --- Without effect
    static void Load() {}
    static void LogServiceResponse(eLevel, const std::string&) {}
    static void SetToggleButtonVisibility(bool) {}

    static void SetRecording(bool isRecording) { m_DrawConsole = isRecording; }
    static void LogMessage(eLevel level, const std::string& log); // after 200 messages the list is cleared
    static bool ShowGUIConsole() { return m_ShowGUIConsole; }
    static void ToggleGUIConsole(bool show);

    void OnCreate() override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnGui() override;

private:
    struct AdvertisementEvent {
        std::string log;
        eLevel level;
        engine::Ref<engine::SceneObject> logObject; // its row; destroyed with the console's scene
    };
    static void RefreshConsole();
    static void ScrollToBottom();
    static void ClearConsole();
    void Filter(const engine::Toggle& toggle);

    inline static engine::RuntimeScoped<bool> m_DrawConsole, m_ShowGUIConsole;
    inline static engine::RuntimeScoped<std::vector<AdvertisementEvent>> m_ConsoleContents;
    inline static engine::RuntimeScoped<engine::Ref<AdvertisementConsole>> m_Instance;

    engine::Ref<engine::SceneObject> m_GridTemplate; // a row: an object with a text
    engine::Ref<engine::LayoutGroup> m_GridParent;
    engine::Ref<engine::ScrollView> m_ConsoleScrollRect;
    engine::Ref<engine::Button> m_ClearButton;
    std::vector<engine::Ref<engine::Toggle>> m_Toggles; // their names are those of the levels, and "All"
};
ENUM_NAMES(AdvertisementConsole::eLevel, SUCCESS, INFO, WARNING, ERROR)

} // namespace Plumo::Advertisements::Debugging

namespace Plumo::PlumoNetwork {

// A hidden menu with a button for the console.
class PLNWDebug : public engine::Component {
public:
    static void Describe(engine::Type<PLNWDebug>& type);
    void OnCreate() override;

private:
    engine::Ref<engine::SceneObject> m_DebugMenu;
    engine::Ref<engine::Button> m_CloseMenuButton, m_RemoveUUIDKeyChain, m_ToggleAdvertisementHelperConsole;
    engine::Ref<engine::Text> m_UUIDKeyChain;
};

} // namespace Plumo::PlumoNetwork
