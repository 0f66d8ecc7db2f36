/*
 * Builds a branch from JSON in two rounds. On the way down the tree, makeNode makes or copies a
 * node and fill sets its name, pose and rectangle, but component data is only listed in parts_.
 * Then readBranch reads the fields of each listed part, checks the links and drops the nodes that
 * misfit has gathered in broken_. Throughout, node_ and the Steps tell where reading stands, for
 * the log. The parts point into the JSON data, which must therefore outlive the call.
 */
#include "engine/scene/scene_reader.h"

#include <algorithm>
#include <utility>

#include "engine/base/field_types.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/scene/node_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"

namespace engine {
namespace {

// One of these is enough to give a node a RectTransform. "at" is not among them, since plain nodes
// have it too.
constexpr std::string_view rectangleKeys[] = {"anchor", "pivot", "size", "width", "height",
                                              "left",   "right", "top",  "bottom"};
constexpr std::string_view otherKeys[] = {"name", "tag",   "active",   "from",   "at",
                                          "turn", "scale", "children", "changes"};

template <std::size_t count>
bool isOneOf(const std::string_view (&keys)[count], std::string_view key) {
    return std::find(std::begin(keys), std::end(keys), key) != std::end(keys);
}

// The capital letter alone tells components from a node's own members, so those in the two lists
// above must begin with a small one.
bool isComponentKey(std::string_view key) {
    return !key.empty() && key[0] >= 'A' && key[0] <= 'Z';
}

// "top left", "fill": lower and upper anchors. False for words that aren't known.
bool readAnchorWords(std::string_view words, Vec2& min, Vec2& max) {
    // Starts in the middle, and each word then changes only its own axis: "bottom wide" gives y 0
    // to 0 and x 0 to 1, while "wide" alone leaves y at 0.5.
    min = max = {0.5f, 0.5f};
    while (!words.empty()) {
        const std::string_view word = words.substr(0, words.find(' '));
        // The last word has no space after it, so the step is cut to what is left: 4 rather than 5
        // for "left". Two spaces in a row give an empty word, which counts as unknown.
        words.remove_prefix(std::min(word.size() + 1, words.size()));
        if (word == "left") {
            min.x = max.x = 0;
        } else if (word == "right") {
            min.x = max.x = 1;
        } else if (word == "bottom") {
            min.y = max.y = 0;
        } else if (word == "top") {
            min.y = max.y = 1;
        } else if (word == "wide") {
            min.x = 0, max.x = 1;
        } else if (word == "tall") {
            min.y = 0, max.y = 1;
        } else if (word == "fill") {
            min = {0, 0}, max = {1, 1};
        } else if (word != "center") {
            return false;
        }
    }
    return true;
}

}  // namespace

std::string SceneReader::where(const std::string& place) const {
    return file_ + ".json: " + (node_ ? node_->path() + ": " : "") + (place.empty() ? "" : place + ": ");
}

// The node is only noted here, because the callers are still working on it; readBranch drops it at
// the end. For a data asset there is no node, and the message is all that happens.
void SceneReader::misfit(const std::string& place, const std::string& problem) {
    logError(where(place) + problem + (node_ ? ". The node is left out." : "."));
    if (node_) broken_.push_back(node_);
}

void SceneReader::unknownMember(const std::string& place) {
    logWarning(where(place) + "there is no such field.");
}

void SceneReader::warn(const std::string& problem) {
    logWarning(where(path()) + problem + ".");
}

std::unique_ptr<Node> SceneReader::readBranch(const Json& data) {
    std::unique_ptr<Node> root = makeNode(data, false);
    if (!root) return nullptr;
    fill(*root, data);
    for (const Part& part : parts_) {
        // Messages about the fields name this node.
        node_ = &part.component->node();
        const TypeInfo& type = part.component->type();
        const Step step(*this, type.name());
        readObject(type, DescribedObject::of(*part.component), *part.fields);
    }
    // A round of its own, after all fields are read, so that it sees the final values.
    for (const Part& part : parts_) checkLinks(*part.component);
    node_ = nullptr;
    for (const Ref<Node>& broken : broken_) {
        // Without its root nothing of the branch can stay, and the return frees all of it.
        if (broken == root.get()) return nullptr;
        // The Ref is tested because an earlier drop may have taken the node along, either as a
        // descendant or because it was noted twice.
        if (broken) NodeBuilder::drop(*broken);
    }
    return root;
}

// Looks at the present values rather than at the data, so a link that came with a template counts
// as well. Base types are walked too, since their fields must be linked just the same.
void SceneReader::checkLinks(Component& component) {
    node_ = &component.node();
    const Step step(*this, component.type().name());
    for (const TypeInfo* type = &component.type(); type; type = type->base()) {
        for (const FieldInfo& field : type->fields()) {
            if (field.isOptional || !field.kind->isLoose(field.address(DescribedObject::of(component))))
                continue;
            const Step inField(*this, field.name);
            report("nothing is linked");
        }
    }
}

void SceneReader::readObject(const TypeInfo& type, void* object, const Json& fields) {
    if (!fields.isObject()) return report("expected the fields, found " + fields.write());
    readFields(type, object, fields, *this);
}

std::unique_ptr<Node> SceneReader::makeNode(const Json& data, bool isInRectangle) {
    if (!data.isObject()) {
        logError(where(path()) + "expected a node, found " + data.write() + ". It is left out.");
        return nullptr;
    }
    std::unique_ptr<Node> node;
    if (const std::string from = data["from"].text(); !from.empty()) {
        const Node* original = findTemplate(from);
        if (!original) {
            logError(where(path()) + "from: there is no template " + from + ". The node is left out.");
            return nullptr;
        }
        // A copy, so that what the data changes doesn't reach the template.
        node = NodeBuilder::copy(*original);
    } else {
        // Unnamed nodes are called after their first component.
        const auto isComponent = [](const Json::Member& member) { return isComponentKey(member.first); };
        const auto first = std::ranges::find_if(data.members(), isComponent);
        node = NodeBuilder::make(first == data.members().end() ? "Node" : first->first);
    }
    const auto isRectangleKey = [](const Json::Member& member) {
        return isOneOf(rectangleKeys, member.first);
    };
    // A node inside a rectangle becomes one even without such keys. This has to be settled before
    // fill, which asks for the rectangle to decide how "at" is read and what the children become.
    if (!node->rectangle() && (isInRectangle || std::ranges::any_of(data.members(), isRectangleKey))) {
        node->add<RectTransform>();
    }
    return node;
}

void SceneReader::fill(Node& node, const Json& data) {
    // Put back at the end, since fill calls itself for children and changes and the outer node
    // goes on afterwards.
    Node* outer = std::exchange(node_, &node);
    if (data.has("name")) node.setName(data["name"].text());
    for (const auto& [key, value] : data.members()) {
        const Step step(*this, key);
        if (isComponentKey(key)) {
            readComponents(node, key, value);
        } else if (!isOneOf(otherKeys, key) && !isOneOf(rectangleKeys, key)) {
            report("a node has no such member");
        }
    }
    if (data.has("tag")) node.setTag(data["tag"].text());
    if (data.has("active")) node.setActive(data["active"].flag());
    readPose(node, data);
    if (node.rectangle()) readRectangle(node, data);
    // Comes before the children are made, so the paths reach what the template brought and not the
    // children listed beside them.
    if (data.has("changes")) readChanges(node, data["changes"]);
    for (const Json& child : data["children"].elements()) {
        std::unique_ptr<Node> made = makeNode(child, node.rectangle() != nullptr);
        // Placed before it is filled, so that its path in messages includes the nodes above it.
        if (made) fill(NodeBuilder::place(std::move(made), &node), child);
    }
    node_ = outer;
}

void SceneReader::readComponents(Node& node, std::string_view name, const Json& data) {
    const TypeInfo* type = Session::current().get<TypeRegistry>().find(name);
    if (!type || !type->is(Component::staticType()) || !type->canMake())
        return report("no component has this name");
    // Those that the node has from a template are changed, others are added.
    std::vector<Component*> present;
    for (Component* component : node.components()) {
        // The exact type counts; a component of a derived type is not changed under its base's
        // name.
        if (&component->type() == type) present.push_back(component);
    }
    const Json* all = data.isArray() ? data.elements().data() : &data;
    for (std::size_t i = 0, count = data.isArray() ? data.size() : 1; i < count; ++i) {
        // Matched by position: if the template has one component of the type and the data lists
        // two, the first entry changes it and the second adds another. A single object counts as a
        // list of one. Components beyond the end of the list stay as they are.
        parts_.push_back({i < present.size() ? present[i] : &node.add(*type), &all[i]});
    }
}

void SceneReader::readChanges(Node& node, const Json& data) {
    const Step step(*this, "changes");
    for (const auto& [path, change] : data.members()) {
        const bool found = findBelow(node, path, [&](Node& changed) {
            fill(changed, change);
            return true;
        });
        // Only a warning, as a misfit would leave out the whole node.
        if (!found) warn("there is no node " + path);
    }
}

// The caller passes the present value, which comes back when the key is missing. So a copy keeps
// whatever its data doesn't mention.
template <class T>
T SceneReader::readValue(const Json& data, std::string_view key, T value) {
    if (const Json* member = data.find(key)) {
        const Step step(*this, key);
        kindOf<T>().read(&value, *member, *this);
    }
    return value;
}

void SceneReader::readPose(Node& node, const Json& data) {
    // A plain number turns around z: 90 stands for [0, 0, 90].
    if (const Json* turn = data.find("turn"); turn && turn->isNumber()) {
        node.setLocalEuler({0, 0, static_cast<float>(turn->number())});
    } else if (turn) {
        node.setLocalEuler(readValue(data, "turn", Vec3()));
    }
    if (const Json* scale = data.find("scale"); scale && scale->isNumber()) {
        const float all = static_cast<float>(scale->number());
        node.setLocalScale({all, all, all});
    } else if (scale) {
        node.setLocalScale(readValue(data, "scale", Vec3(1, 1, 1)));
    }
    // A rectangle's x and y count from its anchors.
    const Vec3 at = readValue(data, "at", node.localPosition());
    // Only z is taken from "at" for a rectangle; readRectangle reads the same member again for x
    // and y.
    node.setLocalPosition(node.rectangle() ? Vec3(node.localPosition().xy(), at.z) : at);
}

void SceneReader::readRectangle(Node& node, const Json& data) {
    RectTransform& rectangle = *node.rectangle();
    Vec2 min = rectangle.anchorMin(), max = rectangle.anchorMax(), size = rectangle.sizeDelta();
    if (const Json* anchor = data.find("anchor")) {
        const Step step(*this, "anchor");
        if (anchor->isArray()) {
            // Two numbers put both anchors on one point; four give the lower corner, then the
            // upper one.
            const bool isPoint = anchor->size() == 2;
            const auto number = [&](int i) { return static_cast<float>((*anchor)[i].number()); };
            min = {number(0), number(1)};
            max = isPoint ? min : Vec2{number(2), number(3)};
        } else if (!readAnchorWords(anchor->text(), min, max)) {
            report("expected words such as \"top left\", \"bottom wide\", \"fill\", found " +
                   anchor->write());
        }
        // Where the anchors stretch it, the rectangle fills the space between them unless told otherwise.
        if (min.x != max.x) size.x = 0;
        if (min.y != max.y) size.y = 0;
    }
    size = readValue(data, "size", size);
    // Read after "size", so they win on their axis: size [100, 50] with width 80 gives 80 by 50.
    size = {readValue(data, "width", size.x), readValue(data, "height", size.y)};
    const Vec2 pivot = readValue(data, "pivot", rectangle.pivot());
    Vec2 at = readValue(data, "at", rectangle.anchoredPosition());
    // Distances of the edges from the anchors, inwards. Two of them on one axis give the size; where the
    // anchors stretch the rectangle, the other edge is at its anchor unless there is a size.
    const auto placeEdges = [&](std::string_view low, std::string_view high, bool isStretched, float pivot,
                                float& at, float& size) {
        if (!data.has(low) && !data.has(high)) return;
        const float fromLow = readValue(data, low, 0.f), fromHigh = readValue(data, high, 0.f);
        // Between stretched anchors, left 10 and right 20 give a size of -30, which is 30 less
        // than the space there. With the pivot at 0.5 the next line then gives -20 + 15 = -5.
        // Without stretching, left 10 and width 100 leave the size alone and give 10 + 50 = 60.
        if ((data.has(low) && data.has(high)) || (isStretched && size == 0)) size = -fromLow - fromHigh;
        at = data.has(high) ? -fromHigh - size * (1 - pivot) : fromLow + size * pivot;
    };
    placeEdges("left", "right", min.x != max.x, pivot.x, at.x, size.x);
    // The bottom is the low edge, since y grows upwards. An edge given here replaces the position
    // from "at" on its axis.
    placeEdges("bottom", "top", min.y != max.y, pivot.y, at.y, size.y);
    rectangle.setAnchorMin(min);
    rectangle.setAnchorMax(max);
    rectangle.setPivot(pivot);
    rectangle.setSizeDelta(size);
    rectangle.setAnchoredPosition(at);
}

}  // namespace engine
