#pragma once
// What nearly every file includes, compiled once.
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
