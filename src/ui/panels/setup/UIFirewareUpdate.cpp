// Lists the firmware versions of the board that the app knows of. It flashes none of them.
#include "engine/assets/Catalogue.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/PanelFrame.h"

namespace Zantor {

class UIFirewareUpdate : public PanelAbout<> {
public:
    void Bind(engine::Binder& bind) override {
        bind("parent", parent);
        bind("updateProgressText", updateProgressText);
    }

protected:
    void Show() override {
        updateProgressText->SetText(Localization::GetText("UIFirewareUpdate.text02"));
        for (const auto& row : ConfigMgr::Instance()->mFirewareVersionList->FirewareVersions) {
            engine::SceneObject* item = engine::Catalogue::Instantiate(ItemAddress, parent.Get());
            item->FindBelow("caption")->Get<engine::Text>()->SetText(row.version);
            item->GetInChildren<engine::Button>()->AddListener([this] { Choose(); });
            items_.emplace_back(item);
        }
    }
    void Hide() override {
        for (auto& item : items_)
            if (item) item->Destroy();
        items_.clear();
    }

private:
    static constexpr const char* ItemAddress = "Assets/Prefabs/Pieces/FirewareVersionItem.prefab";

    void Choose() {
        parent->SetActive(false);
        updateProgress(0);
    }
    void updateProgress(float fraction) {
        updateProgressText->SetText(Localization::GetText("UIFirewareUpdate.text01", fraction * 100));
    }

    engine::Ref<engine::SceneObject> parent;  // of the versions
    engine::Ref<engine::Text> updateProgressText;
    std::vector<engine::Ref<engine::SceneObject>> items_;
};
ZANTOR_CLASS(UIFirewareUpdate, "UIFirewareUpdate");

}  // namespace Zantor
