// Keeps the drawing of a scene up to date with the least work.
//
// All graphics that can be seen stand in rows, in drawing order; each row owns a run of vertices and indices.
// The rows are collected anew only after the tree changed. A graphic that changed writes its own run; one
// that only moved has its positions computed again from those in its own space, which are kept in a row
// beside them.
//
// Nothing is built before somebody draws: until then rows know only which graphics there are.
#pragma once
#include <vector>

#include "engine/render/Drawing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace engine {

class Canvas;
class CanvasGroup;
class Graphic;
class RectMask;

class DrawList {
public:
    static DrawList& Of(const Scene& scene) { return scene.Part<DrawList>(); }
    explicit DrawList(const Scene& scene) : scene_(scene) {}

    void MarkTree() { treeDirty_ = true; }  // what is drawn, or in which order, is no longer the same

    void MarkAlphas() { alphasDirty_ = true; }

    void Update();
    const Drawing& Result() const { return drawing_; }
    std::vector<Graphic*> GraphicsAt(Vector2 point);
    // False while others cover all of it: what moves on it may stand still then.
    static bool IsSeen(const Graphic& graphic);

    // What an object looked like when the scene was last drawn, alone: pictures as large as the screen. The
    // ground ends with the last thing that fills the screen. There is no picture of what nobody saw lately.
    struct Likeness {
        std::shared_ptr<Texture> ground, rest;
        PixelRect bounds;  // of the rest
    };
    Likeness LikenessOf(const SceneObject& object) const;
    // What was seen then of all that lies below this sorting order, on black.
    std::shared_ptr<Texture> LikenessBelow(int order) const;

private:
    friend class Graphic;

    // What is looked at in every frame, apart from all else so that it is at hand.
    struct Mover {
        const Transform* transform = nullptr;
        unsigned version = 0;               // for which the positions were computed
        int first = 0, count = 0;           // its vertices; none while it can't be seen
        bool unseen = false;                // wherever it stands
        bool special = false;               // its piece needs a look at the row
        bool solid = false;                 // nothing is seen through it, if it stands upright
        std::array<Vector2, 2> box{};       // two corners around its vertices, in its own space ...
        PixelRect bounds;                   // ... and the pixels of the screen that it touches
        std::uint64_t place = 0, look = 0;  // numbers for where it stands, and for all else
    };
    struct Seen {  // what becomes of a piece
        std::uint64_t look = 0;
        PixelRect bounds;
    };
    struct Moved {
        Mover* mover;
        Transform::FlatPlace place;
    };
    struct Row {
        Graphic* graphic;
        int group, clip, mask;  // -1 for none
        bool concealed;         // a shape that only cuts others
        float alpha = -1;       // apart from that of its sheet
        int sheet = -1;
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Material> material;  // none for the default one
        unsigned materialVersion = 0;
        bool plain = true;  // drawn with the default shader
        Drawing::Choice choice;
        int first = 0, count = 0, capacity = 0;  // vertices
        int firstIndex = 0, indexCount = 0, indexCapacity = 0;
        std::uint64_t paint = 0, triangles = 0;  // numbers of what was written of its mesh

        unsigned Strength() const;  // its alpha, from 0 to 256
    };
    struct Group {
        const CanvasGroup* group;
        int parent;
        int graphics = 0;  // in it
        float own = -1;
        float alpha = 1;  // with those above, apart from that of its sheet
        int sheet = -1;
    };
    struct Clip {
        const RectMask* mask;
        int parent;
        PixelRect rect;
    };
    struct Shape {
        const Graphic* graphic;
        int parent;
    };
    struct Place {  // where the walk through the tree stands
        int layer = -1, group = -1, clip = -1, mask = -1;
    };
    struct Layer {
        int order;
        int count;
    };

    bool TreeChanged() const { return treeDirty_ || treeVersion_ != scene_.TreeVersion(); }
    void Collect();
    void Walk(SceneObject& object, Place place);
    void BuildDirty();
    void BuildAll();
    void AssignRuns();
    bool BuildRow(int number);  // false when its run is too short
    void WriteRow(int number);
    void WriteColors(int number);
    void WriteIndices(int number);
    void ShowOrHide(int number);
    void LookAtSources();
    // Without writing when all rows are about to be written anyway.
    void UpdateAlphas(bool write);
    void PutOnSheet(const void* owner, float& alpha, int& sheet);
    void UpdateMaterials();
    void UpdateClips();
    void UpdateScreen();
    void UpdatePositions();
    void UpdatePieces();
    void UpdateLook(int number);
    Seen LookCloser(int number) const;
    PixelRect SolidPart(int number) const;
    void ReadSources(int number);
    void MakeBatches(bool write);
    void MakeMasks();
    template <class Chosen>
    std::vector<PixelRect> SeenLately(Chosen chosen) const;
    std::shared_ptr<Texture> PictureOf(const std::vector<PixelRect>& parts, const Color& ground) const;

    const Scene& scene_;
    Drawing drawing_;
    std::vector<Vector2> local_;  // beside drawing_.positions: the same vertices in their graphic's space
    std::vector<Mover> movers_;   // beside rows_
    std::vector<Moved> moved_;    // room for as many that moved since the last picture
    std::vector<Row> rows_;       // beside drawing_.pieces
    std::vector<Group> groups_;
    std::vector<Clip> clips_;
    std::vector<Shape> shapes_;               // beside drawing_.masks
    std::vector<int> dirty_;                  // rows whose graphic changed
    std::vector<int> withMaterial_;           // rows
    std::vector<std::pair<int, Row>> found_;  // by layer
    std::vector<Layer> layers_;
    bool treeDirty_ = true, unbuilt_ = true, batchesDirty_ = true, alphasDirty_ = true, piecesDirty_ = true,
         looksDirty_ = true;
    std::uint64_t drawnFrame_ = 0;
    std::uint64_t textures_ = 0, materials_ = 0;  // numbers for what they all show
    PixelRect screen_;
    unsigned treeVersion_ = 0, fontGeneration_ = 0;
};

}  // namespace engine
