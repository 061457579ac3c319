#pragma once
// The precompiled header: what nearly every file includes.
#include "engine/objects/component.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>
