#include "foundation/RuntimeShutdown.h"

namespace Zantor {

void RuntimeShutdown::Reset() {
    isStopping_ = false;
}

}  // namespace Zantor
