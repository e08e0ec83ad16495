#include "ui/panels/cards/UICardSpinePresentation.h"

#include "ui/panels/cards/UICardSpinePresentationParam.h"

namespace Zantor {

ZANTOR_CLASS(UICardSpinePresentation, "UICardSpinePresentation");

void UICardSpinePresentation::Show(CardType cardType, Action onClose) {
    auto param = std::make_shared<UICardSpinePresentationParam>();
    param->cardType = cardType;
    param->onClose = std::move(onClose);
    GameUIMgr::Instance()->ShowPanel(
        cardType == CardType::Wish ? "UIWishCardPresentation" : "UICardSpinePresentation", param);
}

engine::Routine UICardSpinePresentation::Prewarm(engine::Ref<engine::SceneObject> owner,
                                                 CardPresentationCache* cache) {
    co_return;
}

}  // namespace Zantor
