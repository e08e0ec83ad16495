#include "board_link/MessageProcessor.h"

namespace Zantor {

ZANTOR_CLASS(MessageProcessor, "Zantor.Protocol.Processing.MessageProcessor");

}  // namespace Zantor
