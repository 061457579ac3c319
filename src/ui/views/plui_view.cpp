/*
 * Passes a style to the components below the view and switches touch input along the view's life
 * cycle. Loading picks the style from the flow parameter "STYLE", stores it and applies it.
 * Creation turns the event system off; opening and gaining focus turn touch on, and losing focus
 * turns it off.
 */
#include "ui/views/plui_view.h"

#include "core/texts/dorizuv.h"
#include "engine/objects/resources.h"

namespace PlumoStudios::PlumoUI {

void PLUIView::Describe(engine::Type<PLUIView>& type) {
    type.Inherits<View>();
    type.Field("m_Canvas", &PLUIView::m_Canvas);
    type.Field("m_EventSystem", &PLUIView::m_EventSystem);
}

void PLUIView::SetStyle(PLUIStyleResource* style) {
    if (!style) return;
    // A derived view may be stylable itself, and the search would then return this very view.
    // Skipping it keeps the view from styling itself.
    for (IPLUIStylable* stylable : Owner().FindAllInChildren<IPLUIStylable>(true))
        if (dynamic_cast<PLUIView*>(stylable) != this) stylable->SetStyle(style);
}

PLUIStyleResource* PLUIView::ParseStyleResource(const engine::Value& value) {
    PLUIStyleResource* style = nullptr;
    if (value.IsText() && !value.Text().empty()) {
        style = engine::Resources::LoadAsset<PLUIStyleResource>(value.Text());
        if (!style)
            Plumo::Dorizuv::LogWarningFormat("PlumoUI", "Failed to load PLUIResource: \"{0}\".",
                                             value.Text());
    } else if (!value.IsText()) {
        style = dynamic_cast<PLUIStyleResource*>(value.GetObject());
    }
    // Empty text, a path that failed to load, an object of another type and a missing parameter
    // all end here with null.
    if (!style) style = PLUIStyle::Style();
    return style ? style : engine::Resources::LoadAsset<PLUIStyleResource>("UI/Styles/DefaultStyle");
}

void PLUIView::SetTouchable(bool isTouchable) {
    if (m_Canvas) m_Canvas->SetIsTouchable(isTouchable);
    if (m_EventSystem) m_EventSystem->Owner().SetActive(isTouchable);
}

void PLUIView::OnCreate() {
    // A view that is created but not yet opened must not react to touches; OnViewOpened turns this
    // on again.
    if (m_EventSystem) m_EventSystem->Owner().SetActive(false);
    View::OnCreate();
}

void PLUIView::OnViewLoaded(const engine::Table& parameters) {
    View::OnViewLoaded(parameters);
    m_Style = ParseStyleResource(GetParameter("STYLE"));
    SetStyle(m_Style.Get());
}

void PLUIView::OnViewOpened() {
    View::OnViewOpened();
    SetTouchable(true);
}

void PLUIView::OnFocusGain() {
    SetTouchable(true);
    View::OnFocusGain();
}

void PLUIView::OnFocusLost() {
    SetTouchable(false);
    View::OnFocusLost();
}

} // namespace PlumoStudios::PlumoUI
