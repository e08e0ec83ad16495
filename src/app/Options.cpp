#include "app/Options.h"

#include <algorithm>
#include <CLI/CLI.hpp>
#include <cstdlib>

namespace Zantor {

Options ReadOptions(int count, char** arguments) {
    Options options;
    CLI::App app("The companion app of a board game about buying streets, and a table to play it at.",
                 "zantor");
    app.option_defaults()->take_last();  // so that what an alias says can be overruled
    app.add_option("--language", options.language, "Speak English or Chinese, from now on")
        ->transform(CLI::IsMember({"EN", "CN"}, CLI::ignore_case).description(""))
        ->type_name("EN|CN");
    const auto seats = CLI::Range(0, 4).description("");
    app.add_option("--players", options.players, "Play at once, with so many people")
        ->check(seats)
        ->type_name("0-4");
    app.add_option("--bots", options.bots, "... and so many bots")->check(seats)->type_name("0-4");
    app.add_option("--script", options.script, "Do at the table what stands in this file")->type_name("FILE");
    app.add_option("--board", options.board, "Play on a board with this firmware, like 0.9.0.2")
        ->type_name("VERSION");
    app.add_option("--servers", options.servers, "Use the servers that this file names")->type_name("FILE");
    app.add_flag("--android", options.android, "Be a phone that installs packages");
    app.add_flag("--speed-test", options.speedTest, "Write firmware to the board and say how fast");
    app.add_flag("--developer", options.developer, "Take the next event and the prison's dice from keys");
    app.add_flag("--offscreen", options.offscreen, "Open no window and play no sound");
    app.add_option("--seconds", options.seconds, "Quit after so many seconds")->type_name("N");
    app.add_option("--picture", options.picture, "Save the app's last picture")->type_name("PNG");
    app.add_option("--table-picture", options.tablePicture, "Save the table's last picture")
        ->type_name("PNG");
    try {
        app.parse(count, arguments);
        if (std::find(arguments, arguments + count, std::string()) != arguments + count)
            throw CLI::ValidationError("One of the words after the name is empty");
        const int all = options.players + options.bots;
        if (all == 1 || all > 4 || (options.players == 0 && all % 4 != 0))
            throw CLI::ValidationError("Two to four play together, and bots alone in fours");
    } catch (const CLI::ParseError& end) {
        std::exit(app.exit(end) == 0 ? 0 : 2);
    }
    return options;
}

}  // namespace Zantor
