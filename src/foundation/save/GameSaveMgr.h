// Owns the saved game and the one file that keeps it. Whatever happens while it is written (a flat battery, a
// full disk, a killed process), the next start finds the state last saved or the one before:
//
//     gamesave.json       the latest state
//     gamesave.json.tmp   the state being written
//     gamesave.json.bak   the last valid state before the latest
//
// A turn goes into the file whole or not at all. From the moment that nobody can take back (a throw, a move
// without one, a card that leaves the hand) the file keeps the state from before, whatever is saved
// meanwhile: after a restart the player has his whole turn again. See BeginHalfTurn.
//
// Once a minute the file learns that the app was still running, without a change to the state it keeps.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Date.h"
#include "foundation/save/GameSave.h"
#include "foundation/SingletonMono.h"

namespace Zantor {

class GameSaveMgr : public SingletonMono<GameSaveMgr> {
public:
    std::shared_ptr<GameSave> gameSave;  // none before the first load

    // Writes the state now. What fails is thrown, and leaves the files and the record's stamp as they were.
    void SaveGameData();
    // The same for a game that must go on: what fails is logged, and the next save tries again.
    static bool TrySaveGameData();

    // Between these two, saving does nothing and counts as done. Beginning twice is beginning once.
    //
    // The game controller begins with every throw and every move, and ends when the turn has ended (that of
    // the last seat with the round), also by the bankruptcy of whose turn it is, and whenever the player may
    // throw or use a card again. So whoever uses a card only has to begin, before the card leaves the hand,
    // and may save as often as he likes.
    void BeginHalfTurn() { isHalfTurn_ = true; }
    // True when something was to be saved meanwhile: whoever ends it saves the whole state then, or throws it
    // away.
    bool EndHalfTurn() {
        isHalfTurn_ = false;
        return std::exchange(savesHeldBack_, false);
    }
    bool IsHalfTurn() const { return isHalfTurn_; }

    bool LoadGameData();  // false when there was none: the record is a new one then
    void RemoveLocalFile();

    void ConfirmResumeBoard(const std::optional<std::string>& boardId);
    static std::optional<std::string> ConnectedBoardId();
    void RefreshSavedActivityTime() { Refresh(std::nullopt); }

    static std::string GetGameSaveDirectory();
    static std::string GetPath();

    // None for text that is no save, or one of another format.
    static std::shared_ptr<GameSave> TryLoadGameSave(std::string_view json, bool* incompatible = nullptr);
    static bool IsValidGameSave(const GameSave* save);
    void NormalizeGameSave();

    void OnUpdate() override;
    void OnAppPause(bool paused) override;

    // --- Nothing in the game starts this: saves when the frame has ended.
    engine::Routine CoSaveGameDataAfterFrameEnd();
    engine::RoutineHandle _SaveDataRoutine;

private:
    void WriteAllBytesAtomic(const std::string& path, const std::string& text, bool valid);
    bool HoldsValidSave(const std::string& path) const;
    void Refresh(const std::optional<std::string>& confirmedBoardId);

    // What this object wrote last, so that the next save needn't read it to know whether it is worth a
    // backup.
    struct Written {
        std::string path;
        engine::Date time;
        bool valid = false;
    };
    Written written_;
    bool isHalfTurn_ = false, savesHeldBack_ = false;

    double _nextTimestampRefreshAt = 0;  // 0: the first frame sets it
    bool _applicationPaused = false;
};

}  // namespace Zantor
