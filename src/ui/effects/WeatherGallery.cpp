#include "ui/effects/WeatherGallery.h"

#include <cmath>
#include <sstream>
#include <vector>

#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/GameUtil_Art.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor {

ZANTOR_CLASS(WeatherGallery, "WeatherGallery");

void WeatherGallery::Bind(engine::Binder& bind) {
    bind("squares", squares);
}

void WeatherGallery::OnStarted() {
    const std::string folder =
        GameUtil::UseAlternatePlotBackground() ? "Assets/Arts/UI/plotBg2/bg_" : "Assets/Arts/UI/plotBg/bg_";
    std::vector<std::string> pictures;
    std::istringstream names(squares->GetText());
    for (std::string name; names >> name;) pictures.push_back(folder + name + ".png");
    if (pictures.empty())
        for (const std::string& address : engine::Catalogue::Addresses())
            if (address.starts_with(folder)) pictures.push_back(address);

    const int columns = static_cast<int>(std::ceil(std::sqrt(pictures.size())));
    const engine::Vector2 cell(1.0f / static_cast<float>(columns));
    for (int i = 0; i < static_cast<int>(pictures.size()); ++i) {
        const engine::Vector2 corner = cell * engine::Vector2(i % columns, columns - 1 - i / columns);
        engine::SceneObject& object = Object().GetScene().CreateRect("picture", &Object());
        object.GetTransform().Stretch(corner, corner + cell);
        auto& image = object.Add<engine::Image>();
        image.SetSprite(engine::Catalogue::Load<engine::Sprite>(pictures[i]).Result());
        UIImageCover::Apply(&image);
    }
}

}  // namespace Zantor
