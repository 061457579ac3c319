#pragma once
// Debug displays at the edge of the screen: the frame rate, whether the time is validated, and whether the device is one of
// the maker's; and a button that resets the cloud account. Only scenes that contain them show them.
#include "tools/debug/gui.h"

#include <optional>
#include <string>

namespace PlumoStudios::PlumoUI {
class PLUIText;
}

namespace Plumo {

class ShowFPS : public GuiBehaviour {
public:
    static constexpr float UPDATE_INTERVAL = 0.5f;
    static void Describe(engine::Type<ShowFPS>& type);

    void OnStart() override { m_TimeLeft = UPDATE_INTERVAL; }
    void OnFrame() override;
    void OnGui() override;
    const std::string& OutputText() const { return m_OutputText; } // "59.98 fps 60.01 avg fps"

private:
    bool m_ShowFPS = false;
    float m_AccumulatedTime = 0, m_TimeLeft = 0;
    double m_TotalAccumulated = 0;
    int m_Frames = 0, m_TotalFrames = 0;
    std::string m_OutputText;
};

// Shows whether this is an internal device; else hides its object.
class InternalDeviceText : public engine::Component {
public:
    static void Describe(engine::Type<InternalDeviceText>& type);
    static bool IsInternalDevice();
    static bool IsDeviceAuthenticated() { return false; }
    std::string GetDeviceInfo() const;
    void OnCreate() override;

private:
    engine::Ref<PlumoStudios::PlumoUI::PLUIText> m_Text;
};

class PLNCloudStorageDebugButtons : public GuiBehaviour {
public:
    static constexpr float BUTTON_WIDTH = 200, BUTTON_HEIGHT = 50;
    static void Describe(engine::Type<PLNCloudStorageDebugButtons>& type);
    static void ShowMessageBox(const std::string& message, const std::string& title, bool isLocalized);

    void OnCreate() override;
    void OnGui() override;

private:
    engine::Rect m_ButtonRect{0, 0, BUTTON_WIDTH, BUTTON_HEIGHT};
    bool m_ShowOnProdBuild = false;
};

} // namespace Plumo

namespace PlumoStudios::Utilities {

class ValidatedTimeDebugGUI : public Plumo::GuiBehaviour {
public:
    static void Describe(engine::Type<ValidatedTimeDebugGUI>& type);
    const Plumo::GuiStyle& BoxStyle(); // created when it is first used
    void OnGui() override;

private:
    static Plumo::GuiStyle CreateBoxStyle();
    std::optional<Plumo::GuiStyle> m_BoxStyle;
};

} // namespace PlumoStudios::Utilities
