#include "board_link/MessageProcessor.h"

namespace Zantor {

ZANTOR_CLASS(MessageProcessor, "Zantor.Protocol.Processing.MessageProcessor");

bool MessageProcessor::IsDiceInputAllowed(GameMainProcedure mainProcedure,
                                          BindDiceProcedure bindDiceProcedure, PlayGameProcedure state) {
    using enum PlayGameProcedure;
    if (mainProcedure == GameMainProcedure::BindDice)
        return bindDiceProcedure == BindDiceProcedure::StartTestDice ||
               bindDiceProcedure == BindDiceProcedure::PickUpDices;
    if (mainProcedure != GameMainProcedure::PlayGame) return false;
    return state == InPrison || state == WaitUsePropOrThrowDice || state == PickUpDices ||
           state == EnterHotel || state == EnterShoppingPlaza || state == EnterReturnStation ||
           state == EnterPropFactory || state == EnterPrisonPlot || state == DiceStopping;
}

}  // namespace Zantor
