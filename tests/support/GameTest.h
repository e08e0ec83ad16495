// For tests of the game: its tables are loaded, and thin panels answer in place of all others, so that the
// rules and the flow are tested whatever the panels have become. Tests of panels derive from PanelTest.
#pragma once
#include "foundation/config/ConfigMgr.h"
#include "foundation/GameEventMgr.h"
#include "support/Harness.h"
#include "thin_panels/ThinPanel.h"

namespace Zantor {

class GameTest : public engine::EngineTest {
protected:
    GameTest() {
        ThinPanel::StandInForAll();
        ConfigMgr::Instance()->Load();
        StepUntil(1, [] { return ConfigMgr::Instance()->IsAllConfigLoaded(); });
    }

    // Changes a setting for this test.
    static void Set(const std::string& name, const std::string& value) {
        auto settings = std::make_shared<MisconfigList>(*ConfigMgr::Instance()->mMisconfigList);
        std::erase_if(settings->Misconfigs, [&](auto& setting) { return setting.name == name; });
        settings->Misconfigs.push_back({name, value});
        ConfigMgr::Instance()->mMisconfigList = settings;
    }

    // Those that are dealt have the ids from 1 to this one.
    static int LastCard() {
        const auto& cards = ConfigMgr::Instance()->mCardList->Cards;
        return static_cast<int>(std::ranges::count_if(cards, [](auto& card) { return card.id < 1000; }));
    }

    // A row that this test may change: Row(&ConfigMgr::mPlotItemList, 3).buyPrice = 1001;
    template <class Table>
    static auto& Row(std::shared_ptr<const Table> ConfigMgr::* table, int id) {
        auto copy = std::make_shared<Table>(*((*ConfigMgr::Instance()).*table));
        (*ConfigMgr::Instance()).*table = copy;
        return *std::find_if(copy->Rows().begin(), copy->Rows().end(),
                             [&](auto& row) { return row.id == id; });
    }
};

// Listens to the bus while it lives.
template <class Event>
class Heard {
public:
    Heard() { GameEventMgr::AddListener(this, &Heard::On); }
    ~Heard() { GameEventMgr::RemoveListener(this, &Heard::On); }
    Heard(const Heard&) = delete;

    std::size_t Count() const { return events.size(); }
    std::vector<Event> events;

private:
    void On(const Event& event) { events.push_back(event); }
};

}  // namespace Zantor
