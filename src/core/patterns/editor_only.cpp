/*
 * Destroys the owner immediately from the component's own creation callback.
 */
#include "core/patterns/editor_only.h"

namespace Plumo {

REGISTER_TYPE(EditorOnly)

void EditorOnly::OnCreate() { engine::DestroyNow(&Owner()); }

} // namespace Plumo
