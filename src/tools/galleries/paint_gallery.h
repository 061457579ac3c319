#pragma once
// A gallery of painting: a page to colour in, zone by zone, which completes itself once most of it is painted or when its
// button is pressed, and a night sky to draw on with a glittering brush.
#include "activities/care/paint/zone_canvas.h"

namespace Plumo {

class UIButton;
class UIToggleButton;

class PaintGallery : public SubjectObserver {
public:
    static void Describe(engine::Type<PaintGallery>& type);
    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    void RegisterSubjectsList() override;

private:
    void ChooseColour();
    void Finish();

    engine::Ref<ZoneCanvas> m_Page;
    engine::Ref<CanvasProgressionHelper> m_Helper;
    engine::Ref<TouchableCanvas> m_Night;
    engine::Ref<UIButton> m_FinishButton;
    std::vector<engine::Ref<UIToggleButton>> m_Pots; // choose the colour; without a choice the brush erases
    std::vector<engine::Color> m_Colours;            // one for each pot
    bool m_IsFinished = false;
};

} // namespace Plumo
