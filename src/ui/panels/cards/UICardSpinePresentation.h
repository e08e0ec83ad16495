// Shows a card's own presentation.
#pragma once
#include "foundation/panels/GameUIMgr.h"
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UICardSpinePresentation : public ThinPanel {
public:
    static void Show(CardType cardType, Action onClose);

    // Loads the presentations into the cache; they belong to the owner.
    static engine::Routine Prewarm(engine::Ref<engine::SceneObject> owner, CardPresentationCache* cache);
};

}  // namespace Zantor
