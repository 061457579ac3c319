#pragma once
// What nearly every file includes, compiled once.
#include "engine/component.h"
#include "engine/log.h"
#include "engine/scenes.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>
