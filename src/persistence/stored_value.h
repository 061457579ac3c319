#pragma once
// A stored value as the kind that its reader asks for: numbers to the nearest whole one, truth as 1 and 0,
// texts of numbers and of truth parsed whatever the device's language. False when it can't be.
#include "engine/objects/value.h"

#include <string>

namespace Plumo {

bool ReadAs(const engine::Value& value, bool& result);
bool ReadAs(const engine::Value& value, int32_t& result);
bool ReadAs(const engine::Value& value, float& result);
bool ReadAs(const engine::Value& value, double& result);
bool ReadAs(const engine::Value& value, std::string& result);

} // namespace Plumo
