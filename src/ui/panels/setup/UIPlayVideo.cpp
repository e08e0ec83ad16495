#include "ui/panels/setup/UIPlayVideo.h"

namespace Zantor {

ZANTOR_CLASS(UIPlayVideo, "UIPlayVideo");

}  // namespace Zantor
