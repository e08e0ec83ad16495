/*
 * Moves pieces and dice between the places the simulated table gives them. In each frame WhereTo
 * names the goal, Toy::Move brings ground, height and tilt nearer to it in small steps, and
 * Toy::OnUpdate draws the result. Dragging replaces the goal by the hand; Lift and LetGo pass the
 * change on to the simulated table, whose view then sets the next goal. The subclasses set sprites
 * and angle first and call Toy::OnUpdate last.
 */
#include "simulator/window/Toys.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "simulator/window/Fixtures.h"
#include "simulator/window/Ring.h"

namespace simulator {

using namespace engine;

namespace {

constexpr float CarriedHeight = 34, Gravity = 2600, Bounce = 0.42f, LeastImpact = 150;
constexpr float LongestStep = 1.0f / 60, LongestFrame = 0.25f;

// The corner is the lower left one, as y points up: in the drawing this reaches from 798 to 1018
// across and from 274 to 508 down.
constexpr Rect ChargerPlace{At(798, 508).x, At(798, 508).y, 220, 234};
constexpr Vector2 ChargerMiddle = At(908, 361), FirstInBox = At(1123, 361);
constexpr float BoxSpacing = 136;
constexpr Vector2 TrayPlaces[DieCount] = {At(451, 368), At(615, 368)};
constexpr float RestAngles[DieCount] = {10, -8};

// The share of the way made in some time by what always makes this much of it in a second.
float Share(float rate, float time) {
    // Exponential, so that the result does not depend on how the time is cut up: two half steps
    // make the same way as a whole one. A rate of 11 covers about 17 percent in a sixtieth of a
    // second.
    return 1 - std::exp(-rate * time);
}

}  // namespace

void Toy::Bind(Binder& bind) {
    bind("body", body_);
    bind("shadow", shadow_);
    bind("battery", battery_);
}

void Toy::OnStarted() {
    // Has to be read before the first update, which moves the body away from it.
    home_ = body_->GetTransform().AnchoredPosition();
}

bool Toy::IsOverCharger(Vector2 point) {
    return ChargerPlace.Contains(point);
}

// Ignored in the air, so a rolling die can ask in every frame and jumps again only after landing.
// A speed of 420 reaches about 34 units, one of 320 just under 20.
void Toy::Hop(float speed) {
    if (height_ <= 0) speed_ = speed;
}

void Toy::ShowBattery(const TableView::Thing& thing, bool still) {
    battery_->Object().SetActive(thing.place == Place::Away && thing.battery <= 100 && still);
    battery_->SetSprite(Screen().BatteryPicture(thing.battery));
}

// One step of the motion. The time must be above zero, as the tilt is worked out by dividing by
// it.
void Toy::Move(const Rest& rest, float time) {
    const Vector2 way = rest.place - ground_;
    const Vector2 made = way * Share(dragged_ ? 45 : 11, time);
    ground_ += made;
    size_ += (rest.size - size_) * Share(12, time);
    // The tilt follows the sideways speed and is full at about 1333 units a second.
    const float leaning = std::clamp(-made.x / time * 0.012f, -16.0f, 16.0f);
    sway_ += (leaning - sway_) * Share(12, time);
    sinceImpact_ += time;

    // Far from its goal a toy travels in the air, and it falls only within the last 40 units.
    // Clearing the speed lets that fall begin from rest.
    if (rest.lifted || glm::length(way) > 40) {
        height_ += (CarriedHeight - height_) * Share(16, time);
        speed_ = 0;
        return;
    }
    if (height_ <= 0 && speed_ <= 0) return;
    speed_ -= Gravity * time;
    height_ += speed_ * time;
    if (height_ > 0) return;
    height_ = 0;
    // A fall from 34 units lands at about 420, bounces with 177, lands again and bounces with 74;
    // the next landing is below LeastImpact and ends it.
    if (speed_ > -LeastImpact) {
        speed_ = 0;
        return;
    }
    impact_ = softness_ * std::min(-speed_ / 600, 1.0f);
    sinceImpact_ = 0;
    speed_ *= -Bounce;
}

void Toy::OnUpdate() {
    Rest rest = WhereTo();
    // The ground point lies below the hand by the carried height, so that the lifted body itself
    // is at the pointer.
    if (dragged_) rest = {hand_ - Vector2(0, CarriedHeight), 0.8f, true};
    // In the first update it appears at its place instead of gliding there from the table's
    // middle.
    if (!std::exchange(placed_, true)) {
        ground_ = rest.place;
        size_ = rest.size;
    }
    // A frame of 0.04 seconds becomes two steps of a sixtieth and a short rest. After a long pause
    // at most a quarter of a second is made up for.
    for (float time = std::min(Clock::UnscaledDelta(), LongestFrame); time > 0; time -= LongestStep)
        Move(rest, std::min(time, LongestStep));

    Transform& place = GetTransform();
    place.SetAnchoredPosition(ground_);
    place.SetLocalScale({size_, size_, 1});
    Transform& body = body_->GetTransform();
    // A fading swing after a landing: first broad and flat, then narrow and tall. impact_ sets how
    // far it goes.
    const float squash = impact_ * std::exp(-9 * sinceImpact_) * std::cos(24 * sinceImpact_);
    // The object is scaled by size_, so dividing by it keeps the height in table units.
    body.SetAnchoredPosition(home_ + Vector2(0, height_ / size_));
    body.SetLocalScale({1 + squash, 1 - squash, 1});
    body.SetLocalAngle(angle_ + sway_);
    const float alpha = 0.4f * std::min(height_ / 10, 1.0f);
    if (shadow_->Color().a != alpha) shadow_->SetAlpha(alpha);
}

void Toy::OnDragBegan(const PointerEvent& event) {
    dragged_ = true;
    hand_ = Screen().ToTable(event.position);
    Lift();
}

void Toy::OnDrag(const PointerEvent& event) {
    hand_ = Screen().ToTable(event.position);
    Aim(hand_);
}

void Toy::OnDragEnded(const PointerEvent& event) {
    dragged_ = false;
    LetGo(Screen().ToTable(event.position));
}

// Pieces

int TablePiece::Number() const {
    // The order gives the index into the view's pieces and the number passed to Table. The object
    // must bear one of these names, as the result is used as an index unchecked.
    static constexpr std::string_view names[PieceCount] = {"frog", "duck", "octopus", "rabbit"};
    return static_cast<int>(std::find(names, names + PieceCount, Object().Name()) - names);
}

void TablePiece::OnUpdate() {
    ShowBattery(Screen().View().pieces[static_cast<std::size_t>(Number())]);
    Toy::OnUpdate();
}

Toy::Rest TablePiece::WhereTo() {
    const auto& pieces = Screen().View().pieces;
    const auto& own = pieces[static_cast<std::size_t>(Number())];
    // Lower numbers stand first: if frog and rabbit share a square, the rabbit has one before it
    // and two together.
    int before = 0, together = 0;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (pieces[i].place != own.place || pieces[i].square != own.square) continue;
        before += i < static_cast<std::size_t>(Number());
        ++together;
    }
    switch (own.place) {
        case Place::Hand:
            // A held piece that is not being dragged hangs above its last place, so last_ is
            // renewed in the other cases.
            last_.lifted = true;
            return last_;
        case Place::Square: {
            const Stand stand = StandAt(own.square, before, together);
            return last_ = {stand.place, stand.size};
        }
        case Place::Charger:
            return last_ = {ChargerMiddle, 0.8f};
        case Place::Away:
            break;
    }
    return last_ = {FirstInBox + Vector2(static_cast<float>(Number()) * BoxSpacing, 0), 0.8f};
}

void TablePiece::Lift() {
    Screen().With([&](Table& table) { table.Lift(Number()); });
}

void TablePiece::Aim(Vector2 point) {
    Screen().aimedAt = IsOverCharger(point) ? -1 : SquareAt(point);
}

void TablePiece::LetGo(Vector2 point) {
    // Aims once more, as the pointer may have moved since the last drag event; the exchange then
    // clears the shared mark.
    Aim(point);
    const int square = std::exchange(Screen().aimedAt, -1);
    Screen().With([&](Table& table) {
        if (square >= 0)
            table.PutDown(Number(), square);
        else if (IsOverCharger(point))
            table.Charge({Device::Piece, Number()});
        else
            table.PutAway(Number());
    });
}

// Dice

void TableDie::Bind(Binder& bind) {
    Toy::Bind(bind);
    bind("faces", faces_);
    bind("light", light_);
}

int TableDie::Number() const {
    return Object().Name() == "die1" ? 0 : 1;
}

Toy::Rest TableDie::WhereTo() {
    const auto& die = Screen().View().dice[static_cast<std::size_t>(Number())];
    if (die.place == Place::Charger) return {ChargerMiddle, 0.9f};
    Vector2 place = TrayPlaces[Number()];
    if (die.rolling) {
        // The dice circle on flat ellipses, the second one 2 radians ahead, about one round a
        // second.
        const double turn = Clock::UnscaledTime() * 6 + Number() * 2;
        place += Vector2(34 * std::sin(turn), 10 * std::cos(turn));
    }
    return {place, 1, die.place == Place::Hand};
}

void TableDie::OnUpdate() {
    const auto& die = Screen().View().dice[static_cast<std::size_t>(Number())];
    const float time = std::min(Clock::UnscaledDelta(), LongestFrame);
    // Wrapped at 1000 seconds, as a float would grow too coarse for the fast shaking below.
    const auto now = static_cast<float>(std::fmod(Clock::UnscaledTime(), 1000));
    ShowBattery(die, !die.rolling);
    Shine(*light_, die.light);

    if (die.rolling) {
        Hop(420);
        spin_ = Number() ? -620 : 620;
    } else {
        spin_ *= 1 - Share(9, time);
    }
    angle_ += spin_ * time;
    if (die.place == Place::Hand) {
        angle_ = 16 * std::sin(now * 31 + static_cast<float>(Number()));
    } else if (!die.rolling) {
        // To the nearest way of lying: a die looks alike at every quarter turn, but for its shadow side.
        const float rest = RestAngles[Number()];
        // Goes to the nearest whole turn from the resting angle: from 500 with a rest of 10 it
        // turns back to 370.
        angle_ += (rest + 360 * std::round((angle_ - rest) / 360) - angle_) * Share(14, time);
    }

    const bool moving = die.rolling || die.place == Place::Hand;
    untilNextFace_ -= time;
    int face = die.face - 1;
    if (moving) {
        // Between two changes of face the die must still move, hence the call before leaving.
        if (untilNextFace_ > 0) return Toy::OnUpdate();
        untilNextFace_ = 0.07f;
        // Adds 1 to 5, so the same face never follows itself: from 2 with the largest step comes
        // 1.
        face = (shown_ + 1 + (static_cast<int>(now * 1000) + Number()) % 5) % 6;
    }
    shown_ = face;
    body_->SetSprite(faces_[static_cast<std::size_t>(shown_)]);
    Toy::OnUpdate();
}

void TableDie::OnClick(const PointerEvent&) {
    Screen().faces->Throw();
}

void TableDie::Lift() {
    Screen().With([&](Table& table) { table.PickUp(Number()); });
}

// Anywhere but over the charger, letting go counts as a drop.
void TableDie::LetGo(Vector2 point) {
    Screen().With([&](Table& table) {
        if (IsOverCharger(point))
            table.Charge({Device::Die, Number()});
        else
            table.Drop(Number());
    });
}

ZANTOR_CLASS(TablePiece, "TablePiece");
ZANTOR_CLASS(TableDie, "TableDie");

}  // namespace simulator
