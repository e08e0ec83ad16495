// What people can type after the app's name.
#pragma once
#include <string>

namespace Zantor {

struct Options {
    bool offscreen = false;
    bool android = false, speedTest = false, developer = false;
    std::string language, picture, tablePicture, script, board, servers;
    double seconds = 1e9;
    int players = 0, bots = 0;  // so many play at once, see PlayTable
};

// Ends the process when somebody asks for help or mistypes something.
Options ReadOptions(int count, char** arguments);

}  // namespace Zantor
