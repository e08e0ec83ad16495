// The connection to the board.
#pragma once
#include <optional>
#include <string>

#include "foundation/SingletonMono.h"

namespace Zantor {

class BleConnectMgr : public SingletonMono<BleConnectMgr> {
public:
    // None while no board is connected.
    std::optional<std::string> ConnectedBoardAddress() const { return std::nullopt; }
};

}  // namespace Zantor
