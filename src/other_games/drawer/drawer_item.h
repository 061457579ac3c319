#pragma once
// An app's icon in the drawer's tray. A tap opens its page in the store, if configured behind a parental gate.
#include "engine/objects/event.h"
#include "presentation/scrolling/scroll_data.h"
#include "user/hardware_settings.h"

#include <memory>
#include <string>

namespace engine {
class MeshRenderer;
class Texture;
} // namespace engine

namespace Plumo {
class UIButton;
}

namespace Plumo::CrossPromo {

class CrossPromoItem final : public engine::Component {
public:
    static void Describe(engine::Type<CrossPromoItem>& type);
    // The size of an icon in pixels on this screen, and the store's country: "us".
    static int ScreenScale() { return PlumoNetwork::PlumoNetworkHardwareSettings::ScreenScale(); }
    static engine::Vector3 GetButtonResolution();
    static std::string GetStoreRegionCode();

    engine::Event<const std::string&> ButtonFired; // with the app's code

    void SetApp(const std::string& app);
    void SetStore(std::string storeKey) { m_StoreKey = std::move(storeKey); }
    void SetTextures(std::shared_ptr<engine::Texture> icon, std::shared_ptr<engine::Texture> mask,
                     std::shared_ptr<engine::Texture> highlight); // null leaves a texture unchanged

    void OnStart() override;

private:
    void OnTapped();
    void ShowExitGate(const std::string& title, const std::string& iconPath) const;

    engine::Ref<UIButton> m_Button;
    engine::Ref<engine::MeshRenderer> m_Image, m_Highlight;
    std::shared_ptr<engine::Texture> m_Icon; // null until it was loaded
    std::string m_App, m_StoreKey;
};

// The tray's list: the icons of the apps in the current configuration.
class CrossPromoScrollData final : public ScrollData {
public:
    void RefreshComponentList() override;

protected:
    void UnhighlightData(ScrollDataItem&) override {}
};

} // namespace Plumo::CrossPromo
