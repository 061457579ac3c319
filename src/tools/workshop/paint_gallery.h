#pragma once
// Painting, in a gallery for makers: a page to colour in, zone by zone, which finishes itself once most of it is done or when
// its button is pressed, and a night to draw on with a glittering brush.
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
    std::vector<engine::Ref<UIToggleButton>> m_Pots; // of paint; with none chosen the brush erases
    std::vector<engine::Color> m_Colours;            // one a pot
    bool m_IsFinished = false;
};

} // namespace Plumo
