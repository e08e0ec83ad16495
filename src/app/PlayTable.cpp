#include "app/PlayTable.h"

#include <poll.h>
#include <unistd.h>

#include <fstream>
#include <iostream>
#include <sstream>

#include "diagnostics/QuickStart.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerMgr.h"
#include "simulator/Installer.h"

namespace Zantor {

using namespace engine;

namespace {

// Whoever reads from a terminal in the background is stopped with all his windows.
bool IsInBackground() {
    const pid_t front = tcgetpgrp(STDIN_FILENO);
    return front >= 0 && front != getpgrp();
}

}  // namespace

PlayTable::PlayTable(simulator::Simulator& simulator) : simulator_(simulator) {
    simulator_.With([](simulator::Table& table) {
        table.board.KeepIn(JoinPath(Device::DataFolder(), "simulated-board.json"));
    });
}

PlayTable::~PlayTable() {
    if (window_) Localization::RemoveLanguageChanged(languageListener_);
}

bool PlayTable::SetFirmware(const std::string& version) {
    return simulator_.Do("firmware main " + version).empty() &&
           simulator_.Do("firmware rf " + version).empty();
}

void PlayTable::UseInstaller() {
    PackageInstaller::Use(std::make_shared<simulator::Installer>(simulator_));
}

std::string PlayTable::Play(const std::string& scriptFile) {
    std::ifstream file(scriptFile);
    std::ostringstream script;
    if (!(script << file.rdbuf())) return scriptFile + " cannot be read\n";
    return simulator_.Play(script.str());
}

void PlayTable::Open(Window::Kind kind) {
    const auto english = [] { return Localization::Language() == TextLanguage::EN; };
    window_ = std::make_unique<simulator::TableWindow>(simulator_, english(), kind);
    languageListener_ = Localization::AddLanguageChanged([this, english] { window_->SetEnglish(english()); });
}

void PlayTable::SetOutSavedGame() {
    if (isSetOut_ || !GameUIMgr::Instance()->IsActive("UISelectGame")) return;
    isSetOut_ = true;
    simulator_.With([](simulator::Table& table) {
        for (const auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
            if (!player->isBot) table.Stand(player->roleId - 1, player->curPos);
    });
}

void PlayTable::KeepPlaying(int people, int bots) {
    const auto control = GameControlMgr::Instance();
    const auto ui = GameUIMgr::Instance();
    const bool choosing = ui->IsActive("UISelectGame") && !std::exchange(hasBegun_, true);
    const bool nextMatch = ui->IsActive("UIBindDice");
    if ((!choosing && !nextMatch) || control->IsPreparingResume()) return;

    for (const char* panel : {"UISelectGame", "UIBindDice"}) ui->ClosePanel(panel);
    const auto data = control->GameControlData();
    if (choosing && !control->PlayerMgr().PlayerDatas().empty() && data->startPlayerCount == people + bots &&
        data->robotCount == bots)
        return control->LoadOldGame();
    if (nextMatch && data->robotCount > 0) {  // so many were chosen in the menu, or have just played
        bots = data->robotCount;
        people = std::clamp(people, 1, simulator::PieceCount - bots);
    }
    const auto diceIds = simulator_.With([&](simulator::Table& table) {
        for (int piece = 0; piece < simulator::PieceCount; ++piece) table.PutAway(piece);
        for (int piece = 0; piece < people; ++piece) table.Stand(piece, 0);
        return table.dieHardwareIds;
    });
    QuickStart(people, bots, {diceIds.begin(), diceIds.end()});
}

void PlayTable::ReadCommands() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (typing_ && poll(&input, 1, 0) > 0 && !IsInBackground()) {
        char read[4096];  // in each frame, so that a program that never stops typing stops nobody
        const ssize_t count = ::read(STDIN_FILENO, read, sizeof read);
        typing_ = count > 0;
        if (typing_) typed_.append(read, static_cast<std::size_t>(count));
    }
    for (std::size_t end; (end = typed_.find('\n')) != std::string::npos; typed_.erase(0, end + 1)) {
        const std::string line = typed_.substr(0, end);
        if (const std::string complaint = simulator_.Do(line); !complaint.empty())
            std::cerr << line << ": " << complaint << '\n';
    }
    if (typed_.size() > 4096) typed_.clear();  // no command is that long
}

}  // namespace Zantor
