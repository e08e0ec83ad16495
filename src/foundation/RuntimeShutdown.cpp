#include "foundation/RuntimeShutdown.h"

#include "engine/core/Reset.h"
#include "engine/platform/Device.h"

namespace Zantor {
namespace {
const bool reset = engine::Reset::Also([] { RuntimeShutdown::Reset(); });
int quitting = 0;
}  // namespace

void RuntimeShutdown::Reset() {
    isStopping_ = false;
    engine::Device::RemoveQuitting(quitting);
    quitting = engine::Device::AddQuitting(&RuntimeShutdown::OnQuitting);
}

}  // namespace Zantor
