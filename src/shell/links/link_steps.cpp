// page ADDRESS: opens a web page, as a link on a grown-ups' screen does.
#include "engine/rehearsal.h"
#include "shell/links/native_web_view.h"

namespace PlumoStudios::NativeUtilities::NativeWebView {

static bool OpenPage(engine::RehearsalStep& step) {
    NativeWebViewManager::Instance().OpenNativeWebView(step.Rest());
    return true;
}
REHEARSAL_STEP("page", OpenPage)

} // namespace PlumoStudios::NativeUtilities::NativeWebView
