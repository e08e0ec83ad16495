#include "simulator/window/Cards.h"

#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"

namespace simulator {

using namespace engine;

namespace {

constexpr int LastRoleCard = 15;  // the reader's numbers above it are prop cards, in the order of their ids

// The picture in a card's window; the strip for the name below it is empty here.
std::shared_ptr<Sprite> PictureOf(const std::shared_ptr<Sprite>& card) {
    constexpr Rect Window{45.0f / 348, 133.0f / 468, 258.0f / 348, 290.0f / 468};
    if (!card) return nullptr;
    const Edges& trimmed = card->TrimmedMargins();
    const Vector2 size = card->Size();
    Sprite::Parts parts;
    parts.name = card->Name();
    parts.texture = card->GetTexture();
    parts.textureRect = {card->TextureRect().x - trimmed.left + Window.x * size.x,
                         card->TextureRect().y - trimmed.bottom + Window.y * size.y, Window.width * size.x,
                         Window.height * size.y};
    return Sprite::Create(parts);
}

struct CardRow {
    int id = 0, level = 0;  // level 0: no prop card
    std::string icon;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("level", level);
        visit("icon", icon);
    }
};

}  // namespace

void TableCard::Bind(Binder& bind) {
    bind("card", card_);
    bind("body", body_);
    bind.Optional("picture", picture_);
}

void TableCard::Show(int card, std::shared_ptr<Sprite> picture) {
    card_ = card;
    picture_->SetSprite(std::move(picture));
}

void TableCard::OnClick(const PointerEvent&) {
    if (swipe_.IsActive()) return;
    Transform& body = body_->GetTransform();
    const Vector2 home = body.AnchoredPosition();
    Sequence swipe;
    swipe.Append(Tween::MoveAnchored(body, home + Vector2(0, -46), 0.12).SetEase(Ease::OutCubic));
    swipe.AppendCallback([this] { Screen().With([&](Table& table) { table.Swipe(card_); }); });
    swipe.Append(Tween::MoveAnchored(body, home + Vector2(60, -46), 0.2).SetEase(Ease::InOutSine));
    swipe.Append(Tween::MoveAnchored(body, home, 0.25).SetEase(Ease::OutBack));
    swipe.SetUnscaled().SetTarget(*this);
    swipe_ = swipe;
}

void TableDeck::OnStarted() {
    const auto table = Catalogue::Load<TextAsset>("Assets/Configs/CardList.asset").Result();
    SceneObject& first = *Object().Children().at(0);
    if (table) {
        for (const auto& row : FromJson<std::vector<CardRow>>(Json::Parse(table->text))) {
            if (row.level == 0) continue;
            SceneObject& card = Object().GetScene().Clone(first, &Object());
            card.SetName("card" + std::to_string(row.id));
            card.Get<TableCard>()->Show(
                LastRoleCard + row.id,
                PictureOf(Catalogue::Load<Sprite>("Assets/Arts/UI/cards/" + row.icon + ".png").Result()));
        }
    }
    first.Destroy();
}

ZANTOR_CLASS(TableCard, "TableCard");
ZANTOR_CLASS(TableDeck, "TableDeck");

}  // namespace simulator
