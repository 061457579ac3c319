#pragma once
// The base of every screen built with the framework. It applies its style to all components below it. Its canvas and
// event system take touches only while the view is open and has the focus.
#include "flow/view.h"
#include "ui/layout/screen.h"
#include "ui/styles/style_resource.h"

namespace PlumoStudios::PlumoUI {

class PLUIView : public Plumo::View {
public:
    static void Describe(engine::Type<PLUIView>& type);

    void SetStyle(PLUIStyleResource* style); // null does nothing
    // The style that a flow parameter names (an asset, or its path); else PLUIStyle's, else the default one. May be null.
    static PLUIStyleResource* ParseStyleResource(const engine::Value& value);
    // The parameter as a T: its default when it is missing; another kind throws.
    template <class T> T GetParameterValue(std::string_view key) const {
        const engine::Value& value = GetParameter(key);
        return value.IsNull() ? T() : value.As<T>();
    }

    void OnCreate() override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    void OnFocusGain() override;
    void OnFocusLost() override;

protected:
    PLUIStyleResource* Style() const { return m_Style.Get(); }
    virtual void SetTouchable(bool isTouchable);

private:
    engine::Ref<PLUIStyleResource> m_Style;
    engine::Ref<PLUICanvas> m_Canvas;
    engine::Ref<PLUIEventSystem> m_EventSystem;
};

} // namespace PlumoStudios::PlumoUI
