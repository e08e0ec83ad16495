// The moods of a role's figure.
#pragma once

namespace Zantor {

enum class RoleSpineAnimation { Idle = 0, Move = 1, Happy = 2, Happy2 = 3, Sad = 4, None = 5 };

}  // namespace Zantor
