// page URL: opens a web page, as links on the settings screen do.
#include "engine/rehearsal.h"
#include "shell/links/native_web_view.h"

namespace PlumoStudios::NativeUtilities::NativeWebView {

static bool OpenPage(engine::RehearsalStep& step) {
    NativeWebViewManager::Instance().OpenNativeWebView(step.Rest());
    return true;
}
REHEARSAL_STEP("page", OpenPage)

} // namespace PlumoStudios::NativeUtilities::NativeWebView
