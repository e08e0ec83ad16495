// One animation to be played, as a panel or a table describes it.
#pragma once
#include <functional>
#include <string>

namespace Zantor {

enum class SpineAnimType { Once = 0, Loop = 1, Sequence = 2 };

struct SpineAnimConfig {
    std::string animName;
    SpineAnimType animType = SpineAnimType::Once;
    float timeScale = 1;
    float delay = 0;  // seconds
    bool autoPlay = true;
    std::function<void()> onComplete;
    std::string nextAnimName;
};

}  // namespace Zantor
