// What every test file uses, compiled once for all test programs.
#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/Precompiled.h"
