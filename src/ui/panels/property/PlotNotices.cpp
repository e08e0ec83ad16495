#include "ui/panels/property/PlotNotices.h"

#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlotData.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotDown, "UIPlotDown");
ZANTOR_CLASS(UILuZhang, "UILuZhang");
ZANTOR_CLASS(UIPlotAnim, "UIPlotAnim");

void UIPlotDown::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("title", title);
    bind("caption", caption);
    bind("stars", stars);
    bind("ownedStar", ownedStar);
    bind("emptyStar", emptyStar);
    bind("tolls", tolls);
    bind("masks", masks);
}

void UIPlotDown::Show() {
    const PlotItem* config = param->plotData ? param->plotData->Config() : nullptr;
    if (!config) return CloseSelf();
    title->SetText(config->LocalizedName());
    caption->SetText(config->LocalizedName());
    for (std::size_t i = 0; i < stars.size(); ++i)
        stars[i]->SetSprite(static_cast<int>(i) < param->plotData->level ? ownedStar : emptyStar);
    title->SetColor(GameConst::GetPlotColor(param->plotData->id));
    GameUtil::ShowPlotArt(*bg, GameUtil::GetPlotIocnPathById(param->plotData->id));
    const int rents[] = {config->passExpens, config->passExpens1, config->passExpens2, config->passExpens3,
                         config->passExpens4};
    for (std::size_t i = 0; i < tolls.size(); ++i) {
        // Only what cities ask is written in a table.
        tolls[i]->SetText(config->type == PlotType::City
                              ? Localization::GetText("UIPlotDown.text01", rents[i])
                              : Localization::GetText("UIPlotDown.text0" + std::to_string(i + 2)));
        masks[i]->SetActive(static_cast<int>(i) >= param->plotData->level);
    }
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Failed);
    CloseWithDelay(DisplaySeconds);
}

void UILuZhang::Show() {
    figure.Play("roadblock");
    CloseWithDelay(DisplaySeconds);
}

void UIPlotAnim::Show() {
    if (param->animName.empty()) {
        engine::LogError("[UIPlotAnim] animName is empty.");
    } else if (!figure.Spine()) {
        engine::LogError("[UIPlotAnim] plotAnim is missing.");
    } else if (const auto track = figure.Play(param->animName)) {
        return CloseAfter(figure.Over());
    } else {
        engine::LogError("[UIPlotAnim] There is no animation '{0}'.", param->animName);
    }
    CloseSelf();
}

}  // namespace Zantor
