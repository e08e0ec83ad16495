/*
 * Spells a list of numbers with a row of pictures, hiding each picture that has no number or no
 * sprite for it.
 */
#include "ui/widgets/NumberImages.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace Zantor {

void NumberImages::Show(const std::vector<int>& numbers) {
    for (std::size_t i = 0; i < numImage.size(); ++i) {
        // With First at 2, a 7 takes sprite 5. A 1, or a place beyond the list, gives -1.
        const int sprite = i < numbers.size() ? numbers[i] - First : -1;
        const bool known = sprite >= 0 && sprite < static_cast<int>(numSprite.size());
        numImage[i]->Object().SetActive(known);
        if (known) numImage[i]->SetSprite(numSprite[static_cast<std::size_t>(sprite)]);
    }
}

void NumberImages::Bind(engine::Binder& bind) {
    bind("numImage", numImage);
    bind("numSprite", numSprite);
}

}  // namespace Zantor
