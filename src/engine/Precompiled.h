// What nearly every file uses, compiled once. Each file includes what it needs all the same.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <coroutine>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
