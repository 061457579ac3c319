#pragma once
// The widgets of the hub's screen: an app's icon, logo or banner, each of which can be tapped, and some others. Templates place
// them and bind "OnIconClicked" to a button.
//
// A tap is reported to telemetry. For a planned app it opens the question whether the user likes the idea; for all others it
// raises ButtonTapped.
#include "engine/canvas/graphic.h"
#include "engine/objects/event.h"
#include "ui/controls/images.h"

#include <memory>
#include <string>

namespace Plumo {
class UIPanel;
}
namespace PlumoStudios::PlumoUI {
class PLUIText;
}

namespace Plumo::PlumoNetwork {

using TexturePtr = std::shared_ptr<engine::Texture>;

// Types of pictures, with their names in telemetry.
struct TappableHubAsset {
    enum class eType { None, Img, Ico, Vid, Scr, Ban, Log };
};
ENUM_NAMES(TappableHubAsset::eType, None, Img, Ico, Vid, Scr, Ban, Log)

class UIIcon : public engine::Component {
public:
    struct IconMetadata {
        std::string AppNameLine1, AppNameLine2;
        std::string StoreKey; // empty: the app has no page in the store
        std::string AppAcronym;
        std::string AppAssetName; // the file shown
        TexturePtr IconTexture;
        int AppPosition = 1; // in its section
    };
    static void Describe(engine::Type<UIIcon>& type);

    engine::Event<const IconMetadata&> ButtonTapped;

    void SetupIcon(TexturePtr texture, const std::string& storeKey, const std::string& appNameLine1,
                   const std::string& appNameLine2, const std::string& appName, const std::string& assetName,
                   int iconPosition);
    void EnableUI() { ShowFrame(true); }
    void DisableUI() { ShowFrame(false); }
    void ToggleTouch(bool enable);
    void OnIconClicked();

protected:
    virtual void SetupIcon(); // displays the metadata

    engine::Ref<engine::Image> m_IconImage; // the child of a frame
    IconMetadata m_IconMetadata;

private:
    void ShowFrame(bool isShown);
    bool m_UserInterestSupported = true;
    bool m_SplitTitle = true; // the name in two lines; else in one
    TappableHubAsset::eType m_AssetType = TappableHubAsset::eType::None;
    engine::Ref<engine::Text> m_AppNameLine1, m_AppNameLine2, m_SingleLineAppName;
};

class UILogo final : public UIIcon {
public:
    void SetupIcon(TexturePtr iconTexture, TexturePtr logoTexture, const std::string& storeKey,
                   const std::string& appName, const std::string& assetName);

protected:
    void SetupIcon() override;

private:
    TexturePtr m_LogoTexture;
};

class UIBanner final : public engine::Component {
public:
    static void Describe(engine::Type<UIBanner>& type);
    engine::Event<const UIIcon::IconMetadata&> ButtonTapped;
    void SetupBanner(TexturePtr icon, TexturePtr banner, const std::string& storeKey,
                     const std::string& bannerName, const std::string& assetName);
    void OnIconClicked();

private:
    engine::Ref<engine::Image> m_IconImage, m_BannerImage;
    TappableHubAsset::eType m_AssetType = TappableHubAsset::eType::Ban;
    TexturePtr m_BannerTextureToAssign;
    UIIcon::IconMetadata m_IconMetadata;
};

// The panel above a section on portrait screens. Its height is adjusted to the section.
class UIContentContainer final : public engine::Component {
public:
    static void Describe(engine::Type<UIContentContainer>& type);
    void AdjustPanelHeight(float offset) { Grow(m_PanelTransform.Get(), offset); }
    void AdjustBlurbPosition(float offset) { Grow(m_BlurbTransform.Get(), offset); }

private:
    static void Grow(engine::RectTransform* rect, float height);
    engine::Ref<engine::RectTransform> m_PanelTransform, m_BlurbTransform;
};

// Fades in an image.
class UIImageAlpha final : public engine::Component {
public:
    static void Describe(engine::Type<UIImageAlpha>& type);
    void StartFadeIn();
    void OnCreate() override;
    void OnDisable() override;

private:
    engine::Routine FadeIn();
    engine::Ref<engine::Image> m_TargetImage;
    float m_StartAlpha = 0, m_EndAlpha = 1, m_Speed = 3;
    engine::Color m_StartColor;
};

// The label that marks the screen as advertising; its background is as wide as the localised word.
class UILocalizedAdText final : public engine::Component {
public:
    static constexpr float REFERENCE_FILL_WIDTH = 12;
    static void Describe(engine::Type<UILocalizedAdText>& type);
    void UpdateAdText();
    void OnCreate() override;
    void OnLateFrame() override { UpdateAdText(); } // the language may change

private:
    engine::Ref<PlumoStudios::PlumoUI::PLUIText> m_AdText;
    engine::Ref<engine::Image> m_AdTextColorFill;
    float m_RectLength = 0;
};

// Moves its object once when the store's bar (an object "StoreBar" with a panel) is shown, to make room for it.
class MoreAppsMainMenu final : public engine::Component {
public:
    static void Describe(engine::Type<MoreAppsMainMenu>& type);
    void OnFrame() override;

private:
    engine::Ref<UIPanel> m_Panel;
    bool m_Flag = true;
};

} // namespace Plumo::PlumoNetwork
