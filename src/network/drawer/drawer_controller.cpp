/*
 * Registers CrossPromoController, whose code stands entirely in the header.
 */
#include "network/drawer/drawer_controller.h"

#include "engine/objects/type.h"

namespace Plumo::CrossPromo {

REGISTER_TYPE(CrossPromoController)

} // namespace Plumo::CrossPromo
