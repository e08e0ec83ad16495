// A cell of a wheel: a picture, an amount or a factor. The piece of the same name.
#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

struct LuckyWheelData;
struct PrisonData;

class LuckyWheelItem : public engine::Component {
public:
    void InitPrisonItem(const PrisonData* data);
    void InitLuckyItem(const LuckyWheelData* data);
    void InitCoefficient(int coefficient);  // below 0: backwards
    void InitPrice(int price);
    void InitLevel(int level);  // of a card
    void SetSelected(bool selected) { SetAlpha(selected ? 1 : 0.3f); }
    void SetAlpha(float alpha);

    engine::Image* Background() const { return bg.Get(); }

    void Bind(engine::Binder& bind) override;

private:
    void ShowPicture(const std::string& name);
    void ShowAmount(const std::string& text);
    void ShowParts(bool picture, const std::string& amount, const std::string& factor);

    engine::Ref<engine::Image> bg, cardImage;
    engine::Ref<engine::SceneObject> cashGo, arrow;
    engine::Ref<engine::Text> cashCount, coefficientText;
    int spriteLoadVersion = 0;  // a picture that arrives for an earlier content is dropped
};

}  // namespace Zantor
