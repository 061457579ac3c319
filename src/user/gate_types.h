/*
 * Lists the challenges that an age gate can pose and the ways in which it can end, and gives both
 * enums a table of names.
 */
#pragma once
// The types of age gates, and their results.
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
// The names are listed separately from the enum, so a new challenge has to be added in both
// places.
ENUM_NAMES(eChallengeType, DEFAULT, AGE, BIRTH_YEAR, MULTIPLICATION, SEQUENCE, SHAPE,
           CUSTOM_MIXED_AUDIENCE_GATE, SHAPE_IMAGE, ACCESS_CODE, EXIT_GATE, EXIT_SHAPE_IMAGE)

enum class eResult { SUCCESS, FAILED, CANCELLED };
ENUM_NAMES(eResult, SUCCESS, FAILED, CANCELLED)

} // namespace PlumoStudios::AgeGates
