// The developers' settings: a map of the board, the switches of the game's rules, and tools for the board's
// lights. It stays open from the first turn on, out of sight, so that it can be looked at in play at any
// time.
#pragma once
#include "engine/scene/Routine.h"
#include "foundation/panels/UIPanelBase.h"

namespace engine {
class Text;
class TextField;
class Toggle;
}  // namespace engine

namespace Zantor {

struct CrazyOctopusTentacleLedTarget;
struct PlayerMoveEvent;
struct RGBColor;
class UIPlotItem;

class UISetting : public UIPanelBase {
public:
    void Show();
    void Hide();
    bool IsVisible() const;
    void RefreshSwitches();  // one of their settings was changed elsewhere

    void OnShow(std::shared_ptr<PanelParam> uiParams) override;
    void OnBack() override { Hide(); }
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void Bind(engine::Binder& bind) override;

private:
    void RefreshSpecialDiceStatus();
    void InitPlots();
    void InitPlayers();
    void OnPlayerMove(const PlayerMoveEvent& event) { InitPlayers(); }

    // The lights. They change nothing of the game.
    void TestPropertyLed();
    void SetLevelColor();
    void SetPlotColor();
    void SetBreathColor();
    void StartDaZhaoLedTest(engine::Routine show);
    void StopDaZhaoLedTest();
    static std::vector<CrazyOctopusTentacleLedTarget> OctopusTargets();
    engine::Routine ShowOctopus();
    engine::Routine ShowRabbit();
    double ExpandTo(const std::vector<int>& squares, int rabbit, bool outward);
    void StopDaZhaoTestActors();

    std::vector<engine::Ref<UIPlotItem>> mPlotItems;        // a row for each square
    std::vector<engine::Ref<engine::SceneObject>> players;  // a token for each role
    engine::Ref<engine::Text> fps, specialDiceStatus;
    engine::Ref<engine::Toggle> uiStyleToggle, diceExactStateCheckToggle, passoOpenCardShopToggle,
        guideCheckToggle, languageToggle, specailDiceToggle;
    engine::Ref<engine::TextField> propterLed1, propterLed2;  // what the tools are told

    float _fpsTimer = 0;
    int _frameCount = 0;
    int languageListener_ = 0, diceListener_ = 0;
    engine::RoutineHandle _daZhaoTestRoutine;
    std::vector<int> _daZhaoTestActors;  // light effects that run on the board
};

}  // namespace Zantor
