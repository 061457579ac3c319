#pragma once
// Components that give the colours of a style to what stands beside them.
#include "ui/controls/images.h"
#include "ui/styles/style_resource.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

class GraphicColorStyler : public engine::Component, public IPLUIStylable {
public:
    enum class eColorType {
        DEFAULT,
        NEUTRAL,
        NEUTRAL_INVERTED,
        PRIMARY,
        PRIMARY_INVERTED,
        TEXT,
        TEXT_INVERTED
    };
    static void Describe(engine::Type<GraphicColorStyler>& type);
    void SetStyle(PLUIStyleResource* style) override;
    static Color32 GetColor(const PLUIStyleResource& style, eColorType type);

private:
    engine::Ref<engine::Graphic> m_Target; // that of its own object when none is given
    eColorType m_ColorType = eColorType::DEFAULT;
};
ENUM_NAMES(GraphicColorStyler::eColorType, DEFAULT, NEUTRAL, NEUTRAL_INVERTED, PRIMARY, PRIMARY_INVERTED,
           TEXT, TEXT_INVERTED)

class TextFieldStyler : public engine::Component, public IPLUIStylable {
public:
    static void Describe(engine::Type<TextFieldStyler>& type);
    void SetStyle(PLUIStyleResource* style) override;

private:
    engine::Ref<PLUIImage> m_Background;
    engine::Ref<PLUIText> m_Text;
};

// Its image is seen while it is enabled.
class PLUIBackground : public engine::Component, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUIBackground>& type);
    void SetStyle(PLUIStyleResource* style) override;
    void OnCreate() override;
    void OnEnable() override { SetImageEnabled(true); }
    void OnDisable() override { SetImageEnabled(false); }

private:
    void SetImageEnabled(bool isEnabled);
    engine::Ref<PLUIStyleResource> m_Style;
    engine::Ref<PLUIImage> m_Image;
};

// Painted in the style's three colours.
class PLUIGrayscaleImage : public PLUIImage, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUIGrayscaleImage>& type) { type.Inherits<PLUIImage>(); }
    void SetStyle(PLUIStyleResource* style) override;
};

// Gives the style of all to what stands below it, on a screen that is no view of the flow.
class StyledScreen : public engine::Component {
public:
    static void Describe(engine::Type<StyledScreen>& type) { type.Inherits<Component>(); }
    void OnStart() override;
};

} // namespace PlumoStudios::PlumoUI
