/*
 * Turns template XML into a tree of TemplateNodes in which conditions, repeats, parameters and
 * pieces are already worked out. ParseTemplate opens the text and expands its root. Expand settles
 * if and repeat, ExpandOnce makes a node after expanding its children, and UsePiece puts the body
 * of a piece in place of its name by calling Expand on the piece's file. Values go down with the
 * calls, and what the user put into a piece travels along as Content. Problems are gathered in the
 * caller's list, and parsing goes on where it can.
 */
#include "engine/ui/TemplateNode.h"

#include <charconv>
#include <pugixml.hpp>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/scene/ClassInfo.h"
#include "engine/ui/Template.h"

namespace engine {
namespace {

using Values = std::map<std::string, std::string, std::less<>>;

// The text is kept beside the parsed document because Where counts line breaks in it.
struct File {
    std::string name;  // without folder and ending
    std::string text;
    pugi::xml_document xml;

    std::string Where(std::ptrdiff_t offset) const {
        auto line = 1 + std::count(text.begin(), text.begin() + std::max<std::ptrdiff_t>(offset, 0), '\n');
        return name + ":" + std::to_string(line);
    }
    std::string Where(const pugi::xml_node& element) const { return Where(element.offset_debug()); }
};

// Puts pieces in place. A piece is a template of its own whose first line names its parameters.
class Expander {
public:
    explicit Expander(std::vector<std::string>& problems) : problems_(problems) {}

    const File* Open(const std::string& address, std::string text) {
        auto& file = files_[address] = std::make_unique<File>();
        // Without a slash npos + 1 gives 0, so the name starts at the front.
        // "Assets/Prefabs/Pieces/Row.prefab" gives "Row".
        auto slash = address.rfind('/') + 1;
        file->name = address.substr(slash, address.rfind('.') - slash);
        file->text = std::move(text);
        auto result = file->xml.load_buffer(file->text.data(), file->text.size());
        if (!result) problems_.push_back(file->Where(result.offset) + ": " + result.description());
        return result ? file.get() : nullptr;
    }

    // What the user of a piece wrote into it: it comes where the piece has <Content/>, or at the end of its
    // outermost object.
    struct Content {
        pugi::xml_node outermost;
        std::vector<TemplateNode> nodes;

        // Empties the list, so the content comes once: a second <Content/> or a repeated one gets
        // nothing.
        void MoveTo(std::vector<TemplateNode>& out) {
            std::move(nodes.begin(), nodes.end(), std::back_inserter(out));
            nodes.clear();
        }
    };

    void Expand(const File& file, const pugi::xml_node& element, const Values& values, Content* content,
                std::vector<TemplateNode>& out) {
        const std::string_view tag = element.name();
        // For a file that is parsed by itself the content is empty, and <Content/> simply
        // disappears.
        if (tag == "Content" && content) return content->MoveTo(out);
        if (auto condition = element.attribute("if")) {
            const std::string value = FillIn(condition.value(), values);
            // Any other text keeps the element, even "0" or a name in braces that is no parameter.
            // This comes before repeat, so the element's own {i} is not yet known here.
            if (value.empty() || value == "false") return;
        }
        const pugi::xml_attribute repeat = element.attribute("repeat");
        if (!repeat) return ExpandOnce(file, element, values, content, out);

        const std::string text = FillIn(repeat.value(), values);
        // Stays 0 when the text does not start with a number; that is reported and makes no
        // copies. A count above 1000 is reported too but still makes 1000.
        int count = 0;
        std::from_chars(text.data(), text.data() + text.size(), count);
        if (count <= 0 || count > 1000)
            problems_.push_back(file.Where(element) + ": repeat: '" + text + "' is not a count");
        // A copy, so that i holds for this element and what is below it. With repeat="3" it is 1,
        // 2 and 3, and a repeat further in hides it with its own.
        Values inner = values;
        for (int i = 1; i <= std::min(count, 1000); ++i) {
            inner["i"] = std::to_string(i);
            ExpandOnce(file, element, inner, content, out);
        }
    }

private:
    void ExpandOnce(const File& file, const pugi::xml_node& element, const Values& values, Content* content,
                    std::vector<TemplateNode>& out) {
        TemplateNode node;
        node.tag = element.name();
        node.where = file.Where(element);
        node.text = FillIn(element.text().get(), values);
        for (auto attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            if (name != "if" && name != "repeat")
                node.attributes.emplace_back(name, FillIn(attribute.value(), values));
        }
        // Children come before the piece is looked up, so what the user wrote into it is filled in
        // with the user's values and not the piece's.
        for (auto child : element.children())
            if (child.type() == pugi::node_element) Expand(file, child, values, content, node.children);
        // Adds nothing if a <Content/> further in has already taken the nodes.
        if (content && element == content->outermost) content->MoveTo(node.children);

        // Just the first name of a tag can be a piece: "Row.Button" looks for Row.
        const std::string first = node.tag.substr(0, node.tag.find('.'));
        // A piece may have the name of its component: then that is written Node.RoleInfoItem.
        const File* piece = node.IsField() || first == "Node" ? nullptr : FindPiece(first);
        out.push_back(piece ? UsePiece(*piece, first, std::move(node)) : std::move(node));
    }

    TemplateNode UsePiece(const File& piece, const std::string& name, TemplateNode use) {
        const pugi::xml_node head = piece.xml.document_element();
        const pugi::xml_node body =
            head.find_child([](auto& child) { return child.type() == pugi::node_element; });
        // depth_ counts the piece bodies being expanded, and without this limit a piece that
        // contains itself would go on without end.
        if (std::string_view(head.name()) != "Piece" || !body || depth_ > 20) {
            problems_.push_back(use.where + ": " + name +
                                (depth_ > 20 ? " lies within itself" : " is not a <Piece> with an object"));
            // Still built as a plain object, with the attributes and children it was given.
            use.tag = "Node";
            return use;
        }

        Values values;
        // The attributes in the piece's first line are its parameters with their defaults. An
        // attribute of the same name at the use replaces the default, and the others go to the
        // root of the piece.
        for (auto parameter : head.attributes()) values[parameter.name()] = parameter.value();
        std::vector<std::pair<std::string, std::string>> rest;
        for (auto& [attribute, value] : use.attributes)
            if (auto parameter = values.find(attribute); parameter != values.end())
                parameter->second = std::move(value);
            else
                rest.emplace_back(std::move(attribute), std::move(value));

        Content content{body, {}};
        std::vector<TemplateNode> fields;
        // Fields belong to the root object of the piece, objects to its content.
        for (auto& child : use.children)
            (child.IsField() ? fields : content.nodes).push_back(std::move(child));

        std::vector<TemplateNode> built;
        ++depth_;
        Expand(piece, body, values, &content, built);
        --depth_;
        if (built.empty()) return use;
        TemplateNode& root = built[0];
        // Further components at the use are added to the root: <Row.Button> with a root tagged
        // Node.Image becomes Node.Image.Button.
        root.tag += use.tag.substr(name.size());
        // Problems with the root are then told at the line where the piece is used.
        root.where = use.where;
        // The name of the piece is a fallback; a name written at the use replaces it in the loop
        // below.
        if (!root.Find("name")) root.attributes.emplace_back("name", name);
        for (auto& [attribute, value] : rest) {
            // The old value is removed first, so the user's value wins and no name stands there
            // twice.
            std::erase_if(root.attributes, [&](auto& other) { return other.first == attribute; });
            root.attributes.emplace_back(std::move(attribute), std::move(value));
        }
        std::move(fields.begin(), fields.end(), std::back_inserter(root.children));
        // root is a reference into built, so without the move the whole tree would be copied.
        return std::move(root);
    }

    const File* FindPiece(const std::string& name) {
        const std::string address = Template::PiecesFolder + name + ".prefab";
        // A file that was opened before is used again, so it is parsed once however often the
        // piece occurs.
        if (auto known = files_.find(address); known != files_.end()) return known->second.get();
        const AssetEntry* entry = Catalogue::Find(address);
        // Not an error: the name may be that of a component, which the builder looks up.
        if (!entry) return nullptr;
        return Open(address, Files::Read(entry->file));
    }

    // Names in braces that are no parameter stay: texts have placeholders of their own.
    static std::string FillIn(std::string_view text, const Values& values) {
        std::string result;
        for (;;) {
            const auto open = text.find('{');
            const auto close = text.find('}', open);
            // Covers a missing opening brace as well, because a search that starts at npos finds
            // nothing.
            if (close == std::string_view::npos) return result.append(text);
            auto value = values.find(text.substr(open + 1, close - open - 1));
            result.append(text.substr(0, open));
            // With item set to Plot, "Buy {item} for {0}" gives "Buy Plot for {0}". Text that was
            // put in is not searched again, so braces within a value stay.
            result.append(value == values.end() ? text.substr(open, close - open + 1) : value->second);
            text.remove_prefix(close + 1);
        }
    }

    std::vector<std::string>& problems_;
    std::map<std::string, std::unique_ptr<File>> files_;
    int depth_ = 0;
};

}  // namespace

std::vector<TemplateNode> ParseTemplate(const std::string& xml, const std::string& address,
                                        std::vector<std::string>& problems) {
    Expander expander(problems);
    std::vector<TemplateNode> nodes;
    const File* file = expander.Open(address, xml);
    // Open has already noted the problem.
    if (!file) return nodes;
    // A piece can be looked at by itself, with the values that stand in its first line.
    pugi::xml_node root = file->xml.document_element();
    Values values;
    if (std::string_view(root.name()) == "Piece") {
        for (auto parameter : root.attributes()) values[parameter.name()] = parameter.value();
        root = root.find_child([](auto& child) { return child.type() == pugi::node_element; });
    }
    Expander::Content nothing;
    if (root) expander.Expand(*file, root, values, &nothing, nodes);
    // Also the case when the root has an if that is not met.
    if (nodes.empty()) problems.push_back(file->name + ": has no objects");
    return nodes;
}

}  // namespace engine
