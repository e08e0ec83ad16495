// What every test file uses, compiled once for each test program.
#pragma once
#include "engine/Precompiled.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
