// Squares that rise, fall or change hands are shown, one card each. The levels change with the cards, at the
// latest when the panel closes.
#pragma once
#include <deque>
#include <optional>

#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace engine {
class HorizontalLayoutGroup;
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class PlotInfoItem;

class UIPlotChange : public PanelAbout<UIPlotChangeParam> {
public:
    static constexpr float ShowBeforeRefreshDelay = 1.2f, ShowAfterRefreshDelay = 1,
                           StreetCompletionBeforeRefreshDelay = 0.35f,
                           StreetCompletionAfterRefreshDelay = 0.25f, ManualRevealRefreshDelay = 0.18f;

    // For an opener that reveals the cards himself, in step with the board (manualPlotReveal). The square may
    // be a copy from before the change; onAppear runs when its card has come in.
    void AddManualPlotItem(const std::shared_ptr<PlotData>& plot, bool showOwnerAvatar,
                           std::optional<int> levelChange, const Action& onAppear);
    void CompleteManualPlotReveal();

    bool CanAutoClose() const;
    void OnBack() override;

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIPlotChangeParam& last) override;
    void Replaced(UIPlotChangeParam& earlier) override { Answer(earlier); }

private:
    using Card = engine::Ref<PlotInfoItem>;
    using Plots = std::vector<std::shared_ptr<PlotData>>;

    void ShowNews();
    Card AddCard(const std::shared_ptr<PlotData>& plot, std::optional<int> levelChange, bool showOwner,
                 const Action& onAppear);
    engine::Routine PlayPlotItemAnimations();
    void KeepInView(const PlotInfoItem& card);
    bool AreItemsAppearing() const;

    // One of them runs, and closes the panel at its end.
    engine::Routine Update();
    engine::Routine RevealOneByOne();
    engine::Routine CompleteReveal();
    engine::Routine CloseWhenAllowed();

    engine::Routine RefreshStreet();
    engine::Routine RefreshWhenItHasCome(Card card);
    engine::Routine RaiseStepByStep(Card card);
    void RefreshItems();
    void LightChangedLevels(const std::vector<int>& before);
    void Celebrate();
    void Hop(const PlotInfoItem& item, double delay = 0);

    std::vector<Card> cards;                      // all that were made
    std::size_t shown = 0;                        // of them in this showing
    std::deque<std::pair<Card, Action>> pending;  // have still to come in
    engine::RoutineHandle appearing, main;
    double revealReadyAt = 0;
    int pendingManualRefreshes = 0;
    Plots due;                    // whose levels have still to change
    bool isReadyToClose = false;  // nothing more is to come
    bool isGood = false;
    bool batchLevelLights = false;

    float plotItemStartDelay = 0.2f, plotItemAnimationInterval = 0.08f;
    engine::Ref<engine::Image> bgIcon;
    engine::Ref<engine::Text> tips;
    engine::Ref<engine::SceneObject> PlotItemPrefab;
    engine::Ref<engine::HorizontalLayoutGroup> PlotItemParent;
};

}  // namespace Zantor
