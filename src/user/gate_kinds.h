#pragma once
// What a gate for grown-ups may ask. Those who open one name a kind; shell/gates knows the questions.
#include "engine/objects/names.h"

namespace PlumoStudios::AgeGates {

enum class eChallengeType {
    DEFAULT, // the configuration's
    AGE,
    BIRTH_YEAR,
    MULTIPLICATION,
    SEQUENCE,
    SHAPE,
    CUSTOM_MIXED_AUDIENCE_GATE,
    SHAPE_IMAGE,
    ACCESS_CODE,
    EXIT_GATE,
    EXIT_SHAPE_IMAGE
};
ENUM_NAMES(eChallengeType, DEFAULT, AGE, BIRTH_YEAR, MULTIPLICATION, SEQUENCE, SHAPE,
           CUSTOM_MIXED_AUDIENCE_GATE, SHAPE_IMAGE, ACCESS_CODE, EXIT_GATE, EXIT_SHAPE_IMAGE)

} // namespace PlumoStudios::AgeGates
