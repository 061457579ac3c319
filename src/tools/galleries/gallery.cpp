/*
 * Lets the widgets of the gallery act on each other. RegisterSubjectsList names the widgets to
 * listen to, and their notifications arrive in OnNotify, which finds out the sender and triggers
 * the effect. The slider's value goes through OnDarkness to both the number and the night sprite.
 */
#include "tools/galleries/gallery.h"

#include "engine/graphics/text_mesh.h"
#include "engine/objects/log.h"
#include "presentation/animation/animation_components.h"
#include "presentation/animation/cycle_animation.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/texts/bounded_text.h"
#include "presentation/touch/draggable_item.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_panel.h"
#include "presentation/widgets/ui_slider.h"
#include "presentation/widgets/ui_toggle_button.h"

#include <cmath>

namespace Plumo {

REGISTER_TYPE(Gallery)
REGISTER_TYPE(PercentView)

void Gallery::Describe(engine::Type<Gallery>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_PanelButton", &Gallery::m_PanelButton);
    type.Field("m_CloseButton", &Gallery::m_CloseButton);
    type.Field("m_Panel", &Gallery::m_Panel);
    type.Field("m_ShowerButton", &Gallery::m_ShowerButton);
    type.Field("m_Shower", &Gallery::m_Shower);
    type.Field("m_Slider", &Gallery::m_Slider);
    type.Field("m_Number", &Gallery::m_Number);
    type.Field("m_Night", &Gallery::m_Night);
    type.Field("m_Toggles", &Gallery::m_Toggles);
    type.Field("m_Title", &Gallery::m_Title);
    type.Field("m_Titles", &Gallery::m_Titles);
    type.Field("m_Soap", &Gallery::m_Soap);
    type.Field("m_Stars", &Gallery::m_Stars);
}

void Gallery::RegisterSubjectsList() {
    m_SubjectsList = {m_PanelButton, m_CloseButton, m_ShowerButton, m_Shower, m_Slider, m_Toggles, m_Soap};
    SubjectObserver::RegisterSubjectsList();
    // Applies the slider's initial value, since number and night would otherwise keep the scene's
    // settings until it is first moved.
    OnDarkness(m_Slider->CurrentValue());
}

// The type of the arguments depends on the sender: a float from the slider, an index from the
// toggles. The sender must therefore be known before they are converted.
void Gallery::OnNotify(ISubject* subject, const engine::Value& args) {
    if (subject == m_Slider.Get()) {
        OnDarkness(args.As<float>());
    } else if (subject == m_Toggles.Get()) {
        // An id without a title throws here instead of reading past the end.
        m_Title->UpdateText(m_Titles.at(args.As<size_t>()));
    } else if (m_PanelButton->IsFired(subject, args)) {
        // Passes on whether the panel is hidden now, which is also whether it should be visible
        // next.
        m_Panel->Toggle(m_Panel->IsHidden());
    } else if (m_CloseButton->IsFired(subject, args)) {
        m_Panel->Hide();
    } else if (m_ShowerButton->IsFired(subject, args)) {
        m_IsShowering = !m_IsShowering;
        if (m_IsShowering)
            m_Shower->Play();
        else
            m_Shower->Stop();
    } else if (subject == m_Soap.Get() && args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE)) {
        m_Soap->MoveBackToStartPosition();
        m_Stars->Play();
    }
    // Only enum values are logged, so dragging the slider doesn't fill the log with numbers.
    if (args.EnumType()) engine::Log::Info(args.ToText());
}

void Gallery::OnDarkness(float darkness) {
    m_Number->UpdateView(darkness);
    // Even full darkness leaves the scene visible through the night: 1 gives an alpha of 0.7, and
    // 0.5 gives 0.35.
    m_Night->SetAlpha(darkness * 0.7f);
}

std::string PercentView::FormatData(float value) const {
    // Rounds to whole percents, so 0.666 becomes 67 %.
    return std::to_string(std::lround(value * 100)) + " %";
}

} // namespace Plumo
