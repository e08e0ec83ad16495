#include "ui/panels/property/UIPlotChange.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotChange, "UIPlotChange");

}  // namespace Zantor
