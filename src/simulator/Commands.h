// The table's language: what a person does with the mouse, in words.
//
//   throw 3 5             both dice; faces are optional        throw die1 6       only that one
//   move frog 12          lift a piece, put it on a square     lift duck          put duck 7      away duck
//   stand rabbit 3        it stood there all the time
//   button 1              press it; "button 1 3" together      swipe 16           swipe frog
//   charge duck 60        on the charger, from 60 percent      charge none
//
//   battery die1 8        cut link          silence die1       jolt duck (with the next lift)
//   charger stall|short|ok                  lose 2 (answers)   delay 0.5 (for answers)
//   refuse LED_CTRL ERROR_BUSY              refuse die1 DICE_STATUS ERROR_UNSUPPORTED      refuse none
//   firmware main|rf 0.8.0.1                overflow (with the next button)
//   mac main|rf none|C4:7F:0E:51:A2:99      forget main|rf 500 (bytes of the new firmware that arrived)
//   restart main|rf old|late                (the next one: into the old firmware, or told as timed out)
//   bluetooth off|on      scan error        permission ask|deny|never|granted
//   permission install ask|deny|granted     (to install packages)
//   board off|on          die1 off|on       (out of reach)
//   exchange board        (another one with dice of its own; a saved game may go on there)
//
// In a script each line may begin with its time in seconds since the script began; a line without one follows
// at once.
#pragma once
#include <string>

namespace simulator {

class World;

// What was wrong with the line; nothing when it was done.
std::string RunCommand(World& world, const std::string& line);

// Plans every line of a script, and gives those that are wrong, each with the reason; nothing when all are
// planned.
std::string PlayScript(World& world, const std::string& script);

}  // namespace simulator
