#include "devices/BleConnectMgr.h"

namespace Zantor {

ZANTOR_CLASS(BleConnectMgr, "Mgr.BleConnectMgr");

}  // namespace Zantor
