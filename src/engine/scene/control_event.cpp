/*
 * Turns the text of a bound call into a target and an operation while scene data is read, and runs
 * the result when an event is raised. `read` hands a text to `add`, which splits it and tries
 * `bind` on one node after another until one knows the operation. Names are looked up just there:
 * `run` works from the stored pointers, and `copy` exchanges the targets for those of the copy.
 */
#include "engine/scene/control_event.h"

#include <charconv>
#include <optional>

#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/scene/node.h"

namespace engine {
namespace {

// "Panel/Title:Text.setEnabled(false)": all but the operation may be missing.
struct CallText {
    std::string_view node, component, operation;
    std::optional<std::string_view> argument;
};

// "Panel/Title:Text.setEnabled(false)" gives node "Panel/Title", component "Text", operation
// "setEnabled" and argument "false". The views point into `text`, which must outlive them.
CallText split(std::string_view text) {
    CallText parts;
    const std::size_t open = text.find('(');
    if (open != text.npos && text.ends_with(')'))
        parts.argument = text.substr(open + 1, text.size() - open - 2);
    // Cut before the dot is looked for, so that the one in "Shop.setPrice(2.5)" isn't taken for
    // the dot before the operation.
    text = text.substr(0, open);
    const std::size_t dot = text.rfind('.');
    parts.operation = text.substr(dot + 1);  // from 0 without a dot
    if (dot != text.npos) parts.node = text.substr(0, dot);
    if (const std::size_t colon = parts.node.rfind(':'); colon != text.npos) {
        parts.component = parts.node.substr(colon + 1);
        parts.node = parts.node.substr(0, colon);
    }
    return parts;
}

double numberIn(std::string_view text) {
    // `from_chars` leaves `number` alone when it finds none: "true" stays 1, "false" stays 0, "2"
    // becomes 2.
    double number = text == "true" ? 1 : 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

bool bind(BoundCalls::Call& call, const CallText& parts, Node& node) {
    if (parts.component.empty()) {
        call.operation = Node::staticType().findOperation(parts.operation);
        call.target = &node;
    }
    for (Component* component : node.components()) {
        // In the first round this is the node's own operation, which so wins over one of the same
        // name on a component.
        if (call.operation) return true;
        if (!parts.component.empty() && parts.component != component->type().name()) continue;
        call.operation = component->type().findOperation(parts.operation);
        call.target = component;
    }
    return call.operation != nullptr;
}

}  // namespace

bool BoundCalls::add(std::string_view text, Node* from) {
    const CallText parts = split(text);
    Call call;
    const auto tryNode = [&](Node& node) { return bind(call, parts, node); };
    bool found = false;
    if (parts.node.empty()) {
        for (Node* node = from; node && !found; node = node->parent()) found = tryNode(*node);
    } else {
        // A node of the right name that lacks the operation is refused by `tryNode`, and the
        // search goes on.
        found = findNear(from, parts.node, tryNode);
    }
    if (!found) return false;
    if (parts.argument) {
        call.hasArgument = true;
        call.number = numberIn(*parts.argument);
        call.text = *parts.argument;
    }
    calls.push_back(std::move(call));
    return true;
}

void BoundCalls::run(double number, const std::string& text) const {
    for (const Call& call : calls) {
        Referable* target = call.target.get();
        if (!target) continue;
        auto* component = dynamic_cast<Component*>(target);
        void* object =
            component ? DescribedObject::of(*component) : DescribedObject::of(static_cast<Node&>(*target));
        guarded(call.operation->name, [&] {
            call.operation->call(object, call.hasArgument ? call.number : number,
                                 call.hasArgument ? call.text : text);
        });
    }
}

void BoundCallsKind::read(void* field, const Json& data, ReadContext& context) const {
    auto* scene = dynamic_cast<SceneContext*>(&context);
    BoundCalls& bound = calls_(field);
    bound.calls.clear();
    // A single text is treated as an array of one, null as an empty one.
    const Json* all = data.isArray() ? data.elements().data() : &data;
    for (std::size_t i = 0, count = data.isArray() ? data.size() : data.isNull() ? 0 : 1; i < count; ++i) {
        const std::string* text = all[i].textIf();
        if (!text || !scene) {
            context.report("expected a call such as \"Shop.Open\", found " + all[i].write());
            continue;
        }
        if (!bound.add(*text, scene->node())) scene->warn("nothing there knows the call " + *text);
    }
}

void BoundCallsKind::write(const void*, JsonWriter& writer, RecordStyle) const {
    writer.null();
}

void BoundCallsKind::copy(const void* from, void* to, CopyContext& context) const {
    std::vector<BoundCalls::Call> calls = calls_(const_cast<void*>(from)).calls;
    for (BoundCalls::Call& call : calls) {
        // Without this the copy's event would act on the targets of the original.
        if (call.target) call.target = dynamic_cast<Referable*>(context.counterpart(call.target.get()));
    }
    calls_(to).calls = std::move(calls);
}

}  // namespace engine
