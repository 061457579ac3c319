// Simulates the phone's web view on a desktop: a panel that shows the URL. It waits while the flow is busy, since a page is
// often opened by a gate that is just closing.
#include "engine/host/platform_calls.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "ui/texts/plui_text.h"
#include "ui/views/plui_view.h"

#include <utility>

namespace PlumoStudios::NativeUtilities::NativeWebView {

static void NotifyClosed() { engine::PlatformMessage("NativeWebViewManager", "CloseCurrentWebView", ""); }

class WebPageView final : public PlumoUI::PLUIView {
public:
    static void Describe(engine::Type<WebPageView>& type) {
        type.Inherits<PLUIView>();
        type.Field("m_Address", &WebPageView::m_Address);
    }
    void OnViewLoaded(const engine::Table& parameters) override {
        PLUIView::OnViewLoaded(parameters);
        Show(parameters);
    }
    void HandleAction(const std::string& action, const engine::Table& parameters) override {
        PLUIView::HandleAction(action, parameters);
        Show(parameters);
    }
    void OnDestroy() override { // however it is closed
        NotifyClosed();
        PLUIView::OnDestroy();
    }

private:
    void Show(const engine::Table& parameters) {
        if (m_Address) m_Address->SetValue(parameters["URL"].Or<std::string>(""));
    }
    engine::Ref<PlumoUI::PLUIText> m_Address;
};
REGISTER_TYPE(WebPageView)

static void Open(const std::string& url) {
    if (Plumo::FlowManager::IsInstanceNull()) return NotifyClosed();
    Plumo::FlowManager& flow = Plumo::FlowManager::Instance();
    if (flow.IsBusy()) return engine::Post([url] { Open(url); });
    if (!flow.TriggerAction("GO_TO_WEB_PAGE", {{"URL", url}})) NotifyClosed();
}

static engine::Value ShowWebView(const engine::List& arguments) {
    Open(arguments.at(0).Text());
    return {};
}
static const engine::PlatformClass s_WebView("com.NativeUtilities.NativeWebView.NativeWebViewController",
                                             {{"ShowWebView", ShowWebView}});

} // namespace PlumoStudios::NativeUtilities::NativeWebView
