// The seats of the running game, on the saved game's own list.
#pragma once

namespace Zantor {

class PlayerMgr {};

}  // namespace Zantor
