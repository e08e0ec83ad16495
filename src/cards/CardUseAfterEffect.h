// What a used card still shows while the turn goes on.
#pragma once

namespace Zantor {

class CardUseAfterEffect {
public:
    static void StopAll() {}
};

}  // namespace Zantor
