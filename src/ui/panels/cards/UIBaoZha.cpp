// What an explosion has done: who was hit stands there in a row, and behind him who had a shield, which
// breaks.
#include "engine/animation/Tween.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/cards/BaoZhaRules.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class BaoZhaRoleItem : public engine::Component {
public:
    static constexpr double ShieldBreakDuration = 0.45;

    void Bind(engine::Binder& bind) override {
        bind("roleSpine", roleSpine);
        bind("baohuzhaoGo", baohuzhaoGo);
        bind("whole", whole);
        bind("breaking", breaking);
        bind("lawn", lawn);
        bind("scorch", scorch);
        bind("snow", snow);
        bind("stars", stars);
    }
    void OnDisabled() override { shieldEffect.Kill(); }

    void Init(const std::shared_ptr<PlayerData>& player, bool baohuzhao, BaoZhaCause cause) {
        showBaoHuZhao = baohuzhao;
        scorch->SetActive(cause == BaoZhaCause::Explosion);
        snow->SetActive(cause == BaoZhaCause::Hail && !baohuzhao);
        stars->SetActive(cause == BaoZhaCause::Crash);
        baohuzhaoGo->SetActive(baohuzhao);
        lawn->SetActive(baohuzhao);
        whole->SetActive(true);
        breaking->SetActive(false);
        roleSpine->SetPlayerData(player);
        roleSpine->Play(baohuzhao ? RoleSpineAnimation::Happy2 : RoleSpineAnimation::Sad, true);
    }
    void ShowBaoHuZhao() {
        if (!showBaoHuZhao) return;
        whole->SetActive(false);
        breaking->SetActive(true);
        engine::Transform& pieces = breaking->GetTransform();
        const engine::Vector3 rest = pieces.LocalScale();
        pieces.SetLocalScale(rest * 1.15f);
        shieldEffect =
            engine::Tween::Scale(pieces, rest, ShieldBreakDuration).SetEase(engine::Ease::OutCubic);
    }
    bool IsShieldEffectPlaying() const { return shieldEffect.IsPlaying(); }

private:
    engine::Ref<RoleSpinePlayer> roleSpine;
    engine::Ref<engine::SceneObject> baohuzhaoGo, whole, breaking, scorch, snow, stars;
    engine::Ref<engine::SceneObject> lawn;  // the ground that a shield has kept, also when it is broken
    bool showBaoHuZhao = false;
    engine::Tween shieldEffect;
};
ZANTOR_CLASS(BaoZhaRoleItem, "BaoZhaRoleItem");

class UIBaoZha : public PanelAbout<UIBaoZhaParam> {
public:
    static constexpr double ShieldLeadInSeconds = 0.25, MixedShieldLeadInSeconds = 0.45,
                            ShieldEndHoldSeconds = 0.1, DamageSeconds = 2;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("baoZhaRoleItemPrefab", baoZhaRoleItemPrefab);
        bind("baozhaoRoleItemParent", baozhaoRoleItemParent);
        bind("tips", tips);
        bind("plate", plate);
        bind("traces", traces);
        bind("lineHeight", lineHeight);
        bind("fullRow", fullRow);
    }
    void OnCreated() override {
        baoZhaRoleItemPrefab->SetActive(false);
        widest = plate->GetTransform().Size().x;
    }

protected:
    void Show() override {
        const BaoZhaOutcome outcome = GetBaoZhaOutcome(*param);
        if (outcome.damaged.empty() && outcome.shielded.empty()) return CloseSelf();
        ShowText(outcome.text);
        // A shield has kept the house open.
        const bool open = param->cause == BaoZhaCause::Seal && outcome.damaged.empty();
        for (std::size_t i = 0; i < traces.size(); ++i)
            traces[i]->SetActive(i == static_cast<std::size_t>(param->cause) && !open);
        for (auto& player : outcome.damaged) AddRow(player, false);
        for (auto& player : outcome.shielded) AddRow(player, true);
        baozhaoRoleItemParent->SetSpacing(baozhaoRoleItems.size() > 3 ? fullRow : 0);
        SoundMgr::Instance()->PlayShortSound("Assets/Sounds/short/failed.mp3");
        StartRoutine(Settle(!outcome.damaged.empty(), !outcome.shielded.empty()));
    }
    void Hide() override {
        for (auto& row : std::exchange(baozhaoRoleItems, {})) row->Object().Destroy();
    }

private:
    void ShowText(const std::string& text) {
        tips->SetText(text);
        const auto lines = 1 + std::ranges::count(text, '\n');
        engine::Transform& frame = plate->GetTransform();
        const float height = plateHeight + lineHeight * static_cast<float>(lines);
        frame.SetSize({widest, height});
        frame.SetSize({std::min(widest, tips->TextBounds().width + 2 * textMargin), height});
    }
    void AddRow(const std::shared_ptr<PlayerData>& player, bool shielded) {
        engine::SceneObject& row =
            Object().GetScene().Clone(*baoZhaRoleItemPrefab, &baozhaoRoleItemParent->Object());
        row.SetActive(true);
        baozhaoRoleItems.push_back(row.Get<BaoZhaRoleItem>());
        baozhaoRoleItems.back()->Init(player, shielded, param->cause);
    }

    engine::Routine Settle(bool damage, bool shields) {
        if (!shields) {
            co_await engine::Seconds(DamageSeconds);
        } else {
            co_await engine::Seconds(damage ? MixedShieldLeadInSeconds : ShieldLeadInSeconds);
            for (auto& row : baozhaoRoleItems) row->ShowBaoHuZhao();
            co_await engine::Until([this] {
                return std::ranges::none_of(baozhaoRoleItems,
                                            [](auto& row) { return row->IsShieldEffectPlaying(); });
            });
            co_await engine::Seconds(ShieldEndHoldSeconds);
        }
        CloseSelf();
    }

    engine::Ref<engine::SceneObject> baoZhaRoleItemPrefab, plate;
    std::vector<engine::Ref<engine::SceneObject>> traces;  // of each cause, in their order
    engine::Ref<engine::HorizontalLayoutGroup> baozhaoRoleItemParent;
    engine::Ref<engine::Text> tips;
    float plateHeight = 64, lineHeight = 84, textMargin = 76, fullRow = 0;
    float widest = 0;  // that the plate may be, as it was drawn
    std::vector<engine::Ref<BaoZhaRoleItem>> baozhaoRoleItems;
};
ZANTOR_CLASS(UIBaoZha, "UIBaoZha");

}  // namespace Zantor
