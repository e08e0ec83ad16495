// What goes on in the app at one moment: panels, routines, tweens, timers and sounds by their owners, and how
// many scene objects there are. Between two turns it is always about the same; what grows was left over.
#pragma once
#include <map>
#include <string>

namespace Zantor {

std::map<std::string, int> WhatGoesOn();

}  // namespace Zantor
