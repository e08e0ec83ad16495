/*
 * Builds objects by going over one list, built_, after Create has filled it with parents before
 * children. FillFields passes the Binder of each component to Fill, and Place uses the parent's
 * size that an earlier round has stored. Fill wraps a value in a NodeSource, which the field's
 * type asks for text, lists, records, references or assets, and which calls back into the builder
 * for records and Find. Bad input is thrown as FieldError or given to Report, and the work goes
 * on. A builder serves one Build, since built_ is not cleared and its first entry is taken as the
 * root.
 */
#include "engine/ui/TemplateBuilder.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/TypeName.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Template.h"
#include "engine/ui/TemplatePlace.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

// Without a dot rfind gives npos, and npos + 1 is 0, so the whole name is kept: "a.Image" and
// "Image" both give "Image".
std::string_view ShortName(std::string_view className) {
    return className.substr(className.rfind('.') + 1);
}

// Takes off spaces but leaves tabs and line breaks.
std::string_view Trim(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    return text;
}

// Commas within brackets belong to a value: "Select(1, 2), Close".
std::vector<std::string> SplitList(std::string_view text) {
    std::vector<std::string> parts;
    int depth = 0;
    std::size_t start = 0;
    // Goes one step past the end, where a comma is made up to close the last part. In "Select(1,
    // 2), Close" the comma at 8 has depth 1 and is passed over, and the one at 12 ends the first
    // part.
    for (std::size_t i = 0; i <= text.size(); ++i) {
        const char c = i < text.size() ? text[i] : ',';
        depth += c == '(' ? 1 : c == ')' ? -1 : 0;
        // At the end the part is closed even if a bracket is still open.
        if (i < text.size() && (c != ',' || depth > 0)) continue;
        // Empty parts are dropped: "a,,b" gives two parts and an empty text gives none.
        if (auto part = Trim(text.substr(start, i - start)); !part.empty()) parts.emplace_back(part);
        start = i + 1;
    }
    return parts;
}

// The object itself goes before its components, and of these the first that fits is taken.
Managed* Fitting(SceneObject& object, bool (*fits)(Managed&)) {
    if (fits(object)) return &object;
    for (auto& component : object.Components())
        if (fits(*component)) return component.get();
    return nullptr;
}

}  // namespace

// A value out of an attribute, or out of the elements that have the field's name.
class NodeSource : public FieldSource {
public:
    using Elements = std::vector<const TemplateNode*>;

    // Fill sets onlyBelow for a reference that was not written down, which keeps the search
    // beneath the object.
    NodeSource(TemplateBuilder& builder, const TemplateNode& node, SceneObject& object, std::string text,
               Elements elements = {}, bool onlyBelow = false)
        : builder_(builder),
          node_(node),
          object_(object),
          text_(std::move(text)),
          elements_(std::move(elements)),
          onlyBelow_(onlyBelow) {}

    const std::string& Text() const override { return text_; }
    SceneObject& Object() const override { return object_; }

    std::vector<std::unique_ptr<FieldSource>> List() const override {
        std::vector<std::unique_ptr<FieldSource>> list;
        // An element is handed on as its own single element, so that ReadRecord can read an item
        // of the list as a record.
        for (const TemplateNode* element : elements_)
            list.push_back(
                std::make_unique<NodeSource>(builder_, *element, object_, element->text, Elements{element}));
        if (elements_.empty())
            for (auto& part : SplitList(text_))
                list.push_back(std::make_unique<NodeSource>(builder_, node_, object_, std::move(part)));
        return list;
    }

    void ReadRecord(Binder& record) const override {
        // A record cannot be read from an attribute, which brings no elements, nor from several
        // elements of one name.
        if (elements_.size() != 1) throw FieldError("needs one element with its fields");
        // Both lists start empty, because the names in a record have nothing to do with those the
        // components took.
        TemplateBuilder::Names taken, known;
        builder_.Fill(record, *elements_[0], object_, {}, taken);
        for (auto& field : record.fields) known.emplace_back(field.name);
        builder_.ReportUnknown(*elements_[0], object_, taken, known);
    }

    std::vector<Managed*> References(std::string_view paths, bool (*fits)(Managed&),
                                     const std::type_info& type) const override {
        std::vector<Managed*> all;
        for (auto& path : SplitList(paths)) {
            auto found = builder_.Find(object_, path, onlyBelow_, fits);
            // One path without a match fails the whole field, so a list is not filled with part of
            // its references.
            if (found.empty()) throw FieldError("there is no " + TypeName(type) + " named '" + path + "'");
            all.insert(all.end(), found.begin(), found.end());
        }
        return all;
    }

    std::shared_ptr<void> Asset(const std::type_info& type) const override {
        // An empty text means no asset and is no problem.
        if (text_.empty()) return nullptr;
        const bool picture = type == typeid(Sprite) || type == typeid(Texture);
        // For a picture "shop/coin" becomes "Assets/Arts/UI/shop/coin.png"; an address that starts
        // with "Assets/" is used as it is, and so is that of other types.
        const std::string address =
            picture && !text_.starts_with("Assets/") ? "Assets/Arts/UI/" + text_ + ".png" : text_;
        if (auto asset = Catalogue::LoadUntyped(type, address)) return asset;
        const std::string problem = "there is no " + TypeName(type) + " at " + address;
        if (type != typeid(Sprite)) throw FieldError(problem);
        builder_.Report(node_, object_, problem);
        return Sprite::Missing(text_);
    }

private:
    TemplateBuilder& builder_;
    const TemplateNode& node_;
    SceneObject& object_;
    std::string text_;
    Elements elements_;
    bool onlyBelow_;
};

SceneObject& TemplateBuilder::Build(const TemplateNode& root, SceneObject* parent) {
    Create(root, parent, -1);
    for (auto& built : built_) FillFields(built);
    for (auto& built : built_) {
        // Caught for one object at a time, so the others are still placed. The size of the failed
        // one stays 0, 0, and its children reckon with that.
        try {
            Place(built);
        } catch (const FieldError& error) {
            Report(*built.node, *built.object, error.what());
        }
    }
    return *built_[0].object;
}

void TemplateBuilder::Create(const TemplateNode& node, SceneObject* parent, int parentIndex) {
    const std::string* name = node.Find("name");
    SceneObject& object = scene_.CreateRect(name ? *name : node.tag, parent);
    // Children are given this index and not a pointer, because push_back may move the entries of
    // built_.
    const int index = static_cast<int>(built_.size());
    built_.push_back({&node, &object, parentIndex});
    if (const std::string* active = node.Find("active")) {
        if (*active != "true" && *active != "false") Report(node, object, "active is neither true nor false");
        // Other words than "false" leave the object active: "no" is reported and then counts as
        // true.
        object.SetActive(*active != "false");
    }
    AddComponents(node, object);
    for (auto& child : node.children)
        if (!child.IsField()) Create(child, &object, index);
}

void TemplateBuilder::AddComponents(const TemplateNode& node, SceneObject& object) {
    std::string_view rest = node.tag;
    while (!rest.empty()) {
        const std::string_view className = rest.substr(0, rest.find('.'));
        // The last name has no dot after it, so the cut is held to what is left; remove_prefix
        // must not go beyond the end. "Node.Image.Text" gives Node, Image and Text in turn.
        rest.remove_prefix(std::min(className.size() + 1, rest.size()));
        // Node stands for a plain object and adds no component.
        if (className == "Node") continue;
        if (FindClass(className))
            object.Add(className);
        else
            Report(node, object, "there is no component or piece '" + std::string(className) + "'");
    }
    const std::string* disabled = node.Find("disabled");
    if (!disabled) return;
    for (auto& name : SplitList(*disabled)) {
        bool found = false;
        // There is no break on a match, so several components of the same class are all disabled.
        for (auto& component : object.Components())
            if (ShortName(component->ClassName()) == name) {
                component->SetEnabled(false);
                found = true;
            }
        if (!found) Report(node, object, "disabled: it has no " + name);
    }
}

void TemplateBuilder::FillFields(const Built& built) {
    SceneObject& object = *built.object;
    // Create and AddComponents have read these three, so they must not be reported as unknown.
    Names taken{"name", "active", "disabled"}, known;
    // The size is asked anew in each round, so a component added on the way would be filled too.
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        Binder fields;
        component.Bind(fields);
        // The same list of taken names goes from component to component; this is what gives a
        // plain name to the first that has it.
        Fill(fields, *built.node, object, ShortName(component.ClassName()), taken);
        for (auto& field : fields.fields) known.emplace_back(field.name);
    }
    // Place reads these later on, so they count as known here.
    for (std::string_view name : PlaceAttributes) taken.emplace_back(name);
    ReportUnknown(*built.node, object, taken, known);

    // Runs after the fields are filled, since the text is one of them. "@UIBuyPlot.text01" is
    // passed on as "UIBuyPlot.text01"; without withKeys_ it stays as written.
    if (auto* text = object.Get<Text>(); text && withKeys_ && text->GetText().starts_with('@'))
        Template::ShowKey(*text, text->GetText().substr(1));
}

// Checks attributes and field elements against the names that were taken, and lists the known ones
// to help with a misspelling.
void TemplateBuilder::ReportUnknown(const TemplateNode& node, const SceneObject& object, const Names& taken,
                                    const Names& known) {
    auto check = [&](const std::string& name, const TemplateNode& at) {
        if (std::find(taken.begin(), taken.end(), name) != taken.end()) return;
        std::string list;
        for (auto& field : known) list.append(list.empty() ? "" : ", ").append(field);
        Report(at, object, "there is no field '" + name + "' but " + (list.empty() ? "none" : list));
    };
    for (auto& [name, value] : node.attributes) check(name, node);
    for (auto& child : node.children)
        if (child.IsField()) check(child.tag, child);
}

void TemplateBuilder::Fill(Binder& fields, const TemplateNode& node, SceneObject& object,
                           std::string_view className, Names& taken) {
    auto contains = [](auto& list, std::string_view name) {
        return std::find(std::begin(list), std::end(list), name) != std::end(list);
    };
    const bool isRecord = className.empty();
    for (auto& field : fields.fields) {
        // With its class before it a name is always this component's; alone it is that of the first component
        // that has it, and the places of objects come before all.
        std::string name = std::string(className) + "." + std::string(field.name);
        const std::string* value = isRecord ? nullptr : node.Find(name);
        NodeSource::Elements elements;
        // When the full name is found, the plain one is left for a later component. If Image and
        // Text both have a color, Image.color goes to the Image and color to the Text.
        if (!value &&
            (isRecord || (!contains(PlaceAttributes, field.name) && !contains(taken, field.name)))) {
            name = field.name;
            value = node.Find(name);
            for (auto& child : node.children)
                if (child.tag == name) elements.push_back(&child);
        }
        const bool given = value || !elements.empty();
        const auto kind = field.type->kind;
        const bool refers = kind == FieldType::Kind::Reference || kind == FieldType::Kind::ReferenceList;
        // A field that is not given keeps its value. A reference goes on, to be looked up by the
        // field's own name, except an optional one in a record.
        if (!given && (!refers || (isRecord && field.optional))) continue;
        if (given) taken.push_back(name);

        std::string text = value ? *value : given ? elements[0]->text : std::string(field.name);
        if (!given && kind == FieldType::Kind::ReferenceList) text += "/*";
        try {
            // In a record a needed reference is not guessed from its name but reported.
            if (!given && isRecord) throw FieldError("is not given");
            field.type->read(field.address,
                             NodeSource(*this, node, object, std::move(text), std::move(elements), !given));
        } catch (const FieldError& error) {
            // A guess that finds nothing is silent for an optional field; a value that was written
            // down is reported whenever it fails.
            if (given || !field.optional) Report(node, object, name + ": " + error.what());
        }
    }
}

void TemplateBuilder::Place(Built& built) {
    const TemplateNode& node = *built.node;
    // Stays -1, -1 when neither a picture nor a text sets it.
    Vector2 natural{-1, -1};
    if (auto* image = built.object->Get<Image>(); image && image->ActiveSprite()) {
        natural = image->ActiveSprite()->Size();
        // A sprite with a border is sliced unless the node has a type attribute.
        if (!node.Find("type") && image->ActiveSprite()->Border() != Edges{})
            image->SetType(ImageType::Sliced);
    } else if (auto* raw = built.object->Get<RawImage>(); raw && raw->GetTexture()) {
        natural = {raw->GetTexture()->Width(), raw->GetTexture()->Height()};
    }
    if (auto* text = built.object->Get<Text>();
        text && !node.Find("size") && (node.Find("at") || node.Find("center"))) {
        // A text with a position but no size gets a natural size of 0, 0, and with wrapping on it
        // would break its lines at that width.
        text->SetWrap(false);
        natural = {0, 0};
    }
    // The root is reckoned against 1920 by 1080, whatever parent it is built under. For the others
    // the parent's size is ready, as parents come first in the list.
    const Vector2 parent = built.parent < 0 ? Vector2(1920, 1080) : built_[built.parent].size;
    built.size = PlaceInParent(built.object->GetTransform(), node, parent, natural);

    // In a group that gives its children their preferred size, a size that is written down is that.
    const auto* group = built.parent < 0 ? nullptr : built_[built.parent].object->Get<LayoutGroup>();
    // Runs after the fields are filled, so a LayoutElement or SizeFitter from the template is
    // already there and is left alone.
    if (group && group->Control() != Axes{} && node.Find("size") && !built.object->Get<LayoutElement>() &&
        !built.object->Get<SizeFitter>())
        built.object->Add<LayoutElement>().SetPreferred(built.size);
}

void TemplateBuilder::Report(const TemplateNode& node, const SceneObject& object, std::string_view problem) {
    std::string path = object.Name();
    // Stops at the first object that is not below the root, which keeps the names of the
    // surrounding scene out of the path.
    for (const SceneObject* above = object.Parent(); above && above->IsBelow(*built_[0].object);
         above = above->Parent())
        path.insert(0, above->Name() + "/");
    problems_.push_back(node.where + ": " + path + ": " + std::string(problem));
}

std::vector<Managed*> TemplateBuilder::Find(SceneObject& from, std::string_view path, bool onlyBelow,
                                            bool (*fits)(Managed&)) const {
    std::vector<Managed*> result;
    // An object with the right path but nothing that fits adds nothing, so the search goes on past
    // it.
    auto add = [&](SceneObject& object) {
        if (Managed* found = Fitting(object, fits)) result.push_back(found);
    };
    // If the object itself fits, result is filled and the loops below end without searching.
    if (path == ".") add(from);
    const bool children = path.ends_with("/*");
    if (children) path.remove_suffix(2);
    for (SceneObject* start : {&from, built_[0].object}) {
        std::vector<SceneObject*> level{start};
        // The list grows while it is read, which makes the search go level by level, so the
        // nearest match wins.
        for (std::size_t i = 0; i < level.size() && result.empty(); ++i) {
            SceneObject& object = *level[i];
            // Children are queued before the test below, so those of an object that is skipped are
            // still searched.
            level.insert(level.end(), object.Children().begin(), object.Children().end());
            if (&object == &from || !object.EndsPath(path)) continue;
            if (!children) add(object);
            for (SceneObject* child : object.Children())
                if (children) add(*child);
        }
        // The second start, the root of the template, is tried when the first gave nothing and the
        // search may leave the object.
        if (onlyBelow || !result.empty()) break;
    }
    return result;
}

}  // namespace engine
