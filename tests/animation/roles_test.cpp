// The figures of the four players, as they are shipped.
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Template.h"
#include "support/Harness.h"

namespace engine {
namespace {

class RoleFigures : public EngineTest {};

// Every point of the figure at a moment of its animation; the hidden ones count as nowhere.
std::vector<Vector2> PoseAt(const std::shared_ptr<SkeletonData>& data, const std::string& animation,
                            float time) {
    Skeleton figure(data);
    SkeletonTracks tracks;
    tracks.SetData(data);
    // Not looped, or the end of the animation could show as its start again and the comparison
    // below would prove nothing.
    tracks.Set(0, animation, false);
    tracks.Advance(time);
    tracks.Apply(figure);
    std::vector<Vector2> places;
    for (std::size_t i = 0; i < data->Parts().size(); ++i) {
        const int part = static_cast<int>(i);
        places.push_back(figure.PlaceOf(part));
        // A change of shows by 1 puts the points 1000 apart, far beyond the limit of the test. The
        // turn goes in beside it, so it is held to the same limit, in degrees.
        places.push_back({figure.At(part).shows * 1000, figure.At(part).turn});
    }
    return places;
}

TEST_F(RoleFigures, HaveTheirMoodsAndLoopWithoutAJerk) {
    for (const char* icon : {"tiaotiaowa", "dandanya", "fengzhangyu", "haiketu"}) {
        const std::string address =
            "Assets/Arts/Animation/Spine/Role/" + std::string(icon) + "/spineAnim.asset";
        const auto data = Catalogue::Load<SkeletonData>(address).Result();
        ASSERT_TRUE(data) << address;
        for (const char* name : {"idle", "move", "happy", "happy2", "sad"}) {
            const SkeletonAnimation* animation = data->FindAnimation(name);
            ASSERT_TRUE(animation) << icon << " " << name;
            const std::string mood = name;
            // These two needn't end where they begin; being there is enough.
            if (mood == "happy" || mood == "sad") continue;  // played once
            const auto first = PoseAt(data, name, 0), last = PoseAt(data, name, animation->seconds);
            // PoseAt gives two points for each part, so i / 2 is the part again: points 6 and 7
            // belong to part 3.
            for (std::size_t i = 0; i < first.size(); ++i)
                EXPECT_LT(glm::distance(first[i], last[i]), 1.5f)
                    << icon << " " << name << ": " << data->Parts()[i / 2].name;
        }
    }
}

TEST_F(RoleFigures, StandInTemplates) {
    const auto shown = Template::Parse(
        R"(<Skeleton size="200 300" animation="idle" loop="true"
            data="Assets/Arts/Animation/Spine/Role/haiketu/spineAnim.asset"/>)",
        "shown");
    EXPECT_THAT(shown->Check(), testing::IsEmpty());
    SceneObject& figure = *shown->Instantiate(Scene::App());
    StepFor(1);
    EXPECT_EQ(figure.Get<SkeletonGraphic>()->Tracks().Current(0)->Name(), "idle");
    // A mesh without vertices leaves this as it is and fails the last check.
    float top = -1000;
    for (const Vertex& vertex : figure.Get<SkeletonGraphic>()->DrawnMesh().vertices)
        top = std::max(top, vertex.position.y);
    // The frame is 300 high and the vertices count from its middle, so its upper edge is at 150;
    // the moving figure may pass it by less than 5.
    EXPECT_LT(top, 155);
    EXPECT_GT(top, 50);
}

}  // namespace
}  // namespace engine
