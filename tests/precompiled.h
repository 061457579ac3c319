#pragma once
// What nearly every test includes, compiled once.
#include "engine/precompiled.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
