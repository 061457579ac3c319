/*
 * Connects the buttons of the developer menu with the menu itself, the advertising console's
 * window and the greyscale camera.
 */
#include "tools/galleries/developer_tools.h"

#include "core/start/app_initializer.h"
#include "engine/canvas/selectable.h"
#include "engine/objects/scenes.h"
#include "tools/debug/advertisement_console.h"
#include "tools/debug/greyscale_effect.h"

namespace Plumo {

using Advertisements::Debugging::AdvertisementConsole;
using PlumoStudios::Cameras::DebugTools::GrayscaleContrast::GrayscaleContrastRendering;

REGISTER_TYPE(DeveloperTools)

void DeveloperTools::Describe(engine::Type<DeveloperTools>& type) {
    type.Inherits<Component>();
    type.Field("m_Menu", &DeveloperTools::m_Menu);
    type.Field("m_OpenButton", &DeveloperTools::m_OpenButton);
    type.Field("m_WindowButton", &DeveloperTools::m_WindowButton);
    type.Field("m_GrayscaleButton", &DeveloperTools::m_GrayscaleButton);
}

// Asks the console for its current state instead of keeping one, so the button stays right if the
// window is switched elsewhere.
static void ToggleWindow() {
    AdvertisementConsole::ToggleGUIConsole(!AdvertisementConsole::ShowGUIConsole());
}

void DeveloperTools::OnStart() {
    Owner().Persist();
    // Find can come back with null, and the active scene then stays as it is.
    if (engine::Scene* game = engine::Scenes::Find(InitializationSceneLoader::SCENE))
        engine::Scenes::SetActive(*game);
    m_OpenButton->Clicked.Add(this, &DeveloperTools::ToggleMenu);
    m_WindowButton->Clicked.Add(&ToggleWindow);
    m_GrayscaleButton->Clicked.Add(&GrayscaleContrastRendering::Toggle);
}

} // namespace Plumo
