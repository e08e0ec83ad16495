#include "engine/core/Preferences.h"

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"

namespace engine {
namespace {

class Store {
public:
    explicit Store(const char* fileName) : fileName_(fileName) {}

    Json::Object& Values() { return values_ ? *values_ : values_.emplace(Load()); }

    const Json* Find(std::string_view key, Json::Type type) {
        const Json* value = Values().Find(key);
        return value && value->Is(type) ? value : nullptr;
    }

    // A setting that cannot be kept is no reason to stop the game.
    void Save() {
        try {
            Files::WriteWhole(Path(), Json(Values()).Write(true));
        } catch (const std::exception& exception) {
            LogWarning("Preferences are not saved: {0}", exception.what());
        }
    }

    void Forget() { values_.reset(); }

private:
    std::string Path() const { return JoinPath(Device::DataFolder(), fileName_); }

    Json::Object Load() const {
        try {
            if (Files::Exists(Path())) return Json::Parse(Files::Read(Path())).AsObject();
        } catch (const std::exception& exception) {
            LogWarning("{0} is damaged and counts as empty: {1}", fileName_, exception.what());
        }
        return {};
    }

    const char* fileName_;
    std::optional<Json::Object> values_;
};

Store game("GamePreferences.json");
Store plain("Preferences.json");

const bool forgottenAtReset = Reset::Also(Preferences::Forget);

float FloatOr(Store& store, std::string_view key, float absent) {
    const Json* value = store.Find(key, Json::Type::Real);
    return value ? static_cast<float>(value->AsReal()) : absent;
}

}  // namespace

bool GamePreferences::GetBool(std::string_view key, bool absent) {
    const Json* value = game.Find(key, Json::Type::Bool);
    return value ? value->AsBool() : absent;
}
float GamePreferences::GetFloat(std::string_view key, float absent) {
    return FloatOr(game, key, absent);
}
bool GamePreferences::HasBool(std::string_view key) {
    return game.Find(key, Json::Type::Bool) != nullptr;
}
bool GamePreferences::HasFloat(std::string_view key) {
    return game.Find(key, Json::Type::Real) != nullptr;
}
void GamePreferences::SetBool(std::string_view key, bool value) {
    game.Values()[key] = value;
    game.Save();
}
void GamePreferences::SetFloat(std::string_view key, float value) {
    game.Values()[key] = value;
    game.Save();
}

int Preferences::GetInt(std::string_view key, int absent) {
    const Json* value = plain.Find(key, Json::Type::Integer);
    return value && std::in_range<int>(value->AsInteger()) ? value->AsInt() : absent;
}
float Preferences::GetFloat(std::string_view key, float absent) {
    return FloatOr(plain, key, absent);
}
std::string Preferences::GetText(std::string_view key, std::string_view absent) {
    const Json* value = plain.Find(key, Json::Type::Text);
    return value ? value->AsText() : std::string(absent);
}
void Preferences::SetInt(std::string_view key, int value) {
    plain.Values()[key] = value;
}
void Preferences::SetFloat(std::string_view key, float value) {
    plain.Values()[key] = value;
}
void Preferences::SetText(std::string_view key, std::string_view value) {
    plain.Values()[key] = value;
}
void Preferences::Delete(std::string_view key) {
    plain.Values().Remove(key);
}
void Preferences::Save() {
    plain.Save();
}

void Preferences::Forget() {
    game.Forget();
    plain.Forget();
}

}  // namespace engine
