// What a square costs that is bought whether its owner likes it or not: no more than the buyer has in cash.
// "UIQiangMaiPlot"
#pragma once
#include "ui/panels/property/UIQiangMaiPlotParam.h"

namespace Zantor::QiangMaiPlotRules {

int GetPayment(const UIQiangMaiPlotParam& param);  // nothing when it was paid elsewhere
void Pay(const UIQiangMaiPlotParam& param);

}  // namespace Zantor::QiangMaiPlotRules
