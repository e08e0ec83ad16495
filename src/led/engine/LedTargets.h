// What some light sequences are given: one property, or one reach of the octopus.
#pragma once
#include <memory>

namespace Zantor {

struct PlotData;

struct PropertyLightTarget {
    int Square = 0;
    int Level = 0;
};

enum class CrazyOctopusTentacleLedChangeType { None, Obtain, Upgrade, Downgrade };

struct CrazyOctopusTentacleLedTarget {
    std::shared_ptr<PlotData> Plot;
    int StreetCountry = 0;  // 1 to 8
    int OwnerRoleId = 0;
    int FromLevel = 0, ToLevel = 0;
    CrazyOctopusTentacleLedChangeType ChangeType = CrazyOctopusTentacleLedChangeType::None;
};

}  // namespace Zantor
