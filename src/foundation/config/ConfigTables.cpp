#include "foundation/config/ConfigTables.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

namespace Zantor {
namespace {

template <class Table>
std::shared_ptr<Table> Read(const engine::AssetEntry& entry) {
    auto table = std::make_shared<Table>();
    engine::FromJson(engine::Json::Parse(engine::Files::Read(entry.file)), table->Rows());
    return table;
}

template <class... Tables>
bool Register() {
    return (engine::Catalogue::RegisterType<Tables>(engine::AssetKind::Text, Read<Tables>) & ...);
}

const bool registered =
    Register<TextList, FirewareVersionList, PlotItemList, MisconfigList, RoleList, CardList, RandomEventList,
             LuckyWheelDataList, PrisonDataList, RandomTipsList, GuideList>();

}  // namespace
}  // namespace Zantor
