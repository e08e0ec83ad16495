#include "ui/panels/cards/CardPresentation.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "foundation/Localization.h"

namespace Zantor {
namespace {

const bool registered = engine::Catalogue::RegisterType<CardPresentationAsset>(
    engine::AssetKind::Text, [](const engine::AssetEntry& entry) {
        const std::string text = engine::Files::Read(entry.file);
        return std::make_shared<CardPresentationAsset>(
            engine::FromJson<CardPresentationAsset>(engine::Json::Parse(text)));
    });

const std::string& InLanguage(TextLanguage language, const std::string& name, const std::string& english) {
    return language == TextLanguage::EN && !english.empty() ? english : name;
}

}  // namespace

const std::string& CardPresentation::GetAnimationName(TextLanguage language) const {
    return InLanguage(language, animationName, englishAnimationName);
}

const std::string& CardPresentation::GetSkinName(TextLanguage language) const {
    return InLanguage(language, skinName, englishSkinName);
}

const std::string& CardPresentation::GetSoundAnimationName(const std::string& playing) const {
    return !englishAnimationName.empty() && playing == englishAnimationName ? animationName : playing;
}

std::string CardPresentationAsset::Address(CardType cardType, bool roadblockTrigger) {
    const std::string name =
        roadblockTrigger ? "RoadblockTrigger" : "Card_" + std::to_string(static_cast<int>(cardType));
    return "Assets/Configs/CardPresentations/" + name + ".asset";
}

}  // namespace Zantor
