// Layout components that fit the legal notice to languages with long words and to portrait screens.
#include "core/start/core_services.h"
#include "engine/canvas/graphic.h"
#include "engine/host/device.h"
#include "localization/localization_service.h"
#include "platform/hardware_manager.h"

namespace Plumo::LegalRequirements::Popup {

using engine::RectTransform;
using engine::Vector2;

// Landscape comes first and is the default of a row that gives no orientation.
enum class TextOrientationOptions { Landscape, Portrait };
ENUM_NAMES(TextOrientationOptions, Landscape, Portrait)

// Changes the font size in some languages.
class AdjustTextBasedOnLocale final : public engine::Component {
public:
    // One row of the table: the font sizes for one locale in one orientation. A language that
    // needs both orientations takes two rows.
    struct TextOverrideData {
        static void Describe(engine::Type<TextOverrideData>& type) {
            type.Field("FontSize", &TextOverrideData::FontSize);
            type.Field("MinTextSize", &TextOverrideData::MinTextSize);
            type.Field("MaxTextSize", &TextOverrideData::MaxTextSize);
            type.Field("Orientation", &TextOverrideData::Orientation);
            type.Field("LocaleId", &TextOverrideData::LocaleId);
        }
        // FontSize is the fixed size; the other two are the limits for best fit.
        int FontSize = 0, MinTextSize = 0, MaxTextSize = 0;
        TextOrientationOptions Orientation = TextOrientationOptions::Landscape;
        std::string LocaleId;
    };
    static void Describe(engine::Type<AdjustTextBasedOnLocale>& type) {
        type.Inherits<Component>();
        type.Field("_textToAdjust", &AdjustTextBasedOnLocale::_textToAdjust);
        type.Field("_overrideData", &AdjustTextBasedOnLocale::_overrideData);
    }

    // The first row that matches both locale and orientation wins, and later ones are ignored.
    // Without a locale, a text or a matching row, the font stays as it is. This happens at
    // creation, so the choice follows the language and orientation of that moment.
    void OnCreate() override {
        const auto* localization = CoreServices::Get<ILocalizationService>();
        const auto locale = localization ? localization->GetLocale() : nullptr;
        if (!locale || !_textToAdjust) return;
        for (const TextOverrideData& data : _overrideData) {
            const bool isPortrait = data.Orientation == TextOrientationOptions::Portrait;
            // The whole identifier has to match: a row for "pt" doesn't apply to a locale "pt-BR".
            if (data.LocaleId != locale->ID() || isPortrait != HardwareManager::IsPortrait()) continue;
            // Changes a copy and sets it back, so the font's other properties are kept.
            engine::FontData font = _textToAdjust->GetFontData();
            font.m_Size = float(data.FontSize);
            font.m_BestFit = Vector2(data.MinTextSize, data.MaxTextSize);
            return _textToAdjust->SetFontData(std::move(font));
        }
    }

private:
    engine::Ref<engine::Text> _textToAdjust;
    std::vector<TextOverrideData> _overrideData;
};
REGISTER_TYPE(AdjustTextBasedOnLocale)

// On a portrait screen, multiplies the height by the screen's height / width.
class AspectRatioHeightScaler final : public engine::Component {
public:
    static void Describe(engine::Type<AspectRatioHeightScaler>& type) {
        type.Inherits<Component>();
        // OnCreate dereferences the rectangle without a test and relies on this requirement.
        type.Requires<RectTransform>();
    }
    // On a screen of 1080 x 1920 a height of 300 becomes 300 * 1920 / 1080, about 533. The result
    // is built on the present height, so a second run would enlarge it again; that is why it
    // belongs in OnCreate and not in a size listener. The horizontal size delta is replaced by 0.
    void OnCreate() override {
        if (!HardwareManager::IsPortrait()) return;
        auto& rect = *FindComponent<RectTransform>();
        rect.SetSizeDelta(
            {0, rect.SizeDelta().y * float(engine::Screen::Height()) / float(engine::Screen::Width())});
    }
};
REGISTER_TYPE(AspectRatioHeightScaler)

// Sets the height to a fraction of another rectangle's height.
class RelativeHeightScaler final : public engine::Component, public engine::ISizeListener {
public:
    static void Describe(engine::Type<RelativeHeightScaler>& type) {
        type.Inherits<Component>();
        type.Field("m_ContainerRect", &RelativeHeightScaler::m_ContainerRect);
        type.Field("m_RectTransform", &RelativeHeightScaler::m_RectTransform);
        type.Field("m_PercentOfContainer", &RelativeHeightScaler::m_PercentOfContainer);
    }
    // A container height of 800 and a fraction of 0.25 give 200, and the width is kept. The result
    // doesn't depend on the rectangle's own height, so repeated calls with the same container
    // settle on the same value. If either reference is unset, nothing changes.
    void OnSizeChanged() override {
        if (m_ContainerRect && m_RectTransform)
            m_RectTransform->SetSizeDelta(
                {m_RectTransform->SizeDelta().x, m_ContainerRect->SizeDelta().y * m_PercentOfContainer});
    }

private:
    engine::Ref<RectTransform> m_ContainerRect, m_RectTransform;
    // A quarter is 0.25, not 25. The default of 0 sets the height to 0, so the field has to be
    // filled in.
    float m_PercentOfContainer = 0; // a fraction
};
REGISTER_TYPE(RelativeHeightScaler)

// Sets the height to that of the parent, independent of the anchors.
class UIScaleToParent final : public engine::Component, public engine::ISizeListener {
public:
    static void Describe(engine::Type<UIScaleToParent>& type) {
        type.Inherits<Component>();
        // Guarantees the rectangle that OnSizeChanged dereferences.
        type.Requires<RectTransform>();
    }
    // Copies the parent's vertical size delta and keeps the horizontal one, so running it again
    // changes nothing while the parent stays the same. A rectangle without a parent keeps its
    // size.
    void OnSizeChanged() override {
        auto& rect = *FindComponent<RectTransform>();
        if (const RectTransform* parent = rect.Parent())
            rect.SetSizeDelta({rect.SizeDelta().x, parent->SizeDelta().y});
    }
};
REGISTER_TYPE(UIScaleToParent)

} // namespace Plumo::LegalRequirements::Popup
