#include "ui/widgets/PlotTrade.h"

#include "engine/animation/UiTweens.h"
#include "engine/core/Format.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlotData.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(PlotTrade, "PlotTrade");

void PlotTrade::Bind(engine::Binder& bind) {
    bind("buyer", buyer);
    bind("seller", seller);
    bind("title", title);
    bind("picture", picture);
    bind("caption", caption);
    bind("stars", stars);
    bind("ownedStar", ownedStar);
    bind("emptyStar", emptyStar);
    bind("cost", cost);
    bind("cash", cash);
    bind("seal", seal);
    bind("successPlate", successPlate);
    bind("success", success);
}

void PlotTrade::Show(const Player& buyPlayer, const Player& sellPlayer, const PlotData& plot, int price,
                     const std::string& titleFormat) {
    buyer->Show(buyPlayer);
    seller->Show(sellPlayer);
    const std::string name = plot.Config() ? plot.Config()->LocalizedName() : "";
    title->SetText(engine::Format(titleFormat, name));
    caption->SetText(name);
    GameUtil::ShowPlotArt(*picture, GameUtil::GetPlotIocnPathById(plot.id));
    for (int i = 0; i < static_cast<int>(stars.size()); ++i)
        stars[static_cast<std::size_t>(i)]->SetSprite(i < plot.level ? ownedStar : emptyStar);
    cost->Show(price);
}

void PlotTrade::ShowSuccess(const std::string& text) {
    SoundMgr::Instance()->PlayShortSound(ShortSound::BuySuccess);
    buyer->role->Play(RoleSpineAnimation::Happy);
    seller->role->Play(RoleSpineAnimation::Sad);
    seal->SetActive(true);
    engine::Transform& place = seal->GetTransform();
    place.SetLocalScale({2.4f, 2.4f, 1});
    engine::Tween::Scale(place, 1, 0.3).SetEase(engine::Ease::InCubic);
    successPlate->SetActive(!text.empty());
    success->SetText(text);
}

}  // namespace Zantor
