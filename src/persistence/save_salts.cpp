/*
 * Describes the fields of the salts setting and gives access to it, with empty texts as the
 * fallback.
 */
#include "persistence/save_salts.h"

namespace Plumo {

void SaveSalts::Describe(engine::Type<SaveSalts>& type) {
    type.Inherits<engine::Asset>();
    type.Field("SignaturePrefix", &SaveSalts::SignaturePrefix);
    type.Field("SignatureSuffix", &SaveSalts::SignatureSuffix);
    type.Field("NamePrefix", &SaveSalts::NamePrefix);
    type.Field("NameSuffix", &SaveSalts::NameSuffix);
}
REGISTER_TYPE(SaveSalts)

const SaveSalts& SaveSalts::Get() {
    // Static, so the returned reference stays valid after the call.
    static const auto NONE = std::make_shared<SaveSalts>();
    const SaveSalts* salts = Instance();
    return salts ? *salts : *NONE;
}

} // namespace Plumo
