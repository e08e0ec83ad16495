#include "app/PlayTable.h"

#include <poll.h>
#include <unistd.h>

#include <fstream>
#include <iostream>
#include <sstream>

#include "diagnostics/QuickStart.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"

namespace Zantor {

using namespace engine;

PlayTable::~PlayTable() {
    if (window_) Localization::RemoveLanguageChanged(languageListener_);
}

bool PlayTable::Play(const std::string& scriptFile) {
    std::ifstream file(scriptFile);
    std::ostringstream script;
    if (!(script << file.rdbuf())) return false;
    simulator_.Play(script.str());
    return true;
}

void PlayTable::Open(Window::Kind kind) {
    const auto english = [] { return Localization::Language() == TextLanguage::EN; };
    window_ = std::make_unique<simulator::TableWindow>(simulator_, english(), kind);
    languageListener_ = Localization::AddLanguageChanged([this, english] { window_->SetEnglish(english()); });
}

void PlayTable::QuickStart(int players) {
    GameUIMgr::Instance()->ClosePanel("UISelectGame");
    simulator_.With([players](simulator::Table& table) {
        for (int piece = 0; piece < players; ++piece) table.Stand(piece, 0);
    });
    Zantor::QuickStart(players, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
}

void PlayTable::ReadCommands() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    while (typing_ && poll(&input, 1, 0) > 0) {
        char read[256];
        const ssize_t count = ::read(STDIN_FILENO, read, sizeof read);
        typing_ = count > 0;
        if (typing_) typed_.append(read, static_cast<std::size_t>(count));
    }
    for (std::size_t end; (end = typed_.find('\n')) != std::string::npos; typed_.erase(0, end + 1)) {
        const std::string line = typed_.substr(0, end);
        if (const std::string complaint = simulator_.Do(line); !complaint.empty())
            std::cerr << line << ": " << complaint << '\n';
    }
}

}  // namespace Zantor
