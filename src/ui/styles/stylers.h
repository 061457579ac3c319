#pragma once
// Components that apply a style's colours to the graphics on their object.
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
    engine::Ref<engine::Graphic> m_Target; // the one on its own object if not set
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

// Shows its image only while it is enabled.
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
    void SetStyle(PLUIStyleResource* style) override;
};

// Applies the default style to everything below its object, on screens that aren't views of the flow.
class StyledScreen : public engine::Component {
public:
    void OnStart() override;
};

} // namespace PlumoStudios::PlumoUI
