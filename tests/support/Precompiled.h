// What every test file uses, compiled once for each test program.
#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/Precompiled.h"
