#pragma once
// Gives each widget of the gallery a visible effect: buttons open the panel and turn on the shower, the slider darkens the
// scene, the toggles choose a text, and dropping the soap into the tub plays a star animation.
#include "core/patterns/observer.h"
#include "presentation/texts/text_extras.h"

#include <string>
#include <vector>

namespace Plumo {

class BoundedText;
class CycleAnimation;
class DraggableItem;
class PlumoSprite;
class SingleAnimationWrapper;
class ToggleButtonGroup;
class UIButton;
class UIPanel;
class UISlider;

class Gallery : public SubjectObserver {
public:
    static void Describe(engine::Type<Gallery>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void RegisterSubjectsList() override;

private:
    void OnDarkness(float darkness);

    engine::Ref<UIButton> m_PanelButton, m_CloseButton;
    engine::Ref<UIPanel> m_Panel;
    engine::Ref<UIButton> m_ShowerButton;
    engine::Ref<CycleAnimation> m_Shower;
    engine::Ref<UISlider> m_Slider;
    engine::Ref<DataInfoTextView> m_Number;
    engine::Ref<PlumoSprite> m_Night;
    engine::Ref<ToggleButtonGroup> m_Toggles;
    engine::Ref<BoundedText> m_Title;
    std::vector<std::string> m_Titles; // by the toggles' ids
    engine::Ref<DraggableItem> m_Soap;
    engine::Ref<SingleAnimationWrapper> m_Stars;
    bool m_IsShowering = false;
};

// Shows a value from 0 to 1 as a percentage.
class PercentView : public DataInfoTextView {
protected:
    std::string FormatData(float value) const override;
};

} // namespace Plumo
