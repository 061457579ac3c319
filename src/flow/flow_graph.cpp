/*
 * Reads the flow's XML into a graph of views and actions that are looked up by key. Load parses
 * the text, takes the defaults from the root element, then adds the root's actions and its views;
 * each node fills itself from its element. A view copies what it lacks from its base, so the base
 * has to be in the graph first. A missing key or unreadable XML throws ContentError, while a
 * duplicate key is logged and the first entry stays.
 */
#include "flow/flow_graph.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"

#include <pugixml.hpp>

#include <algorithm>
#include <optional>

namespace Plumo {

using namespace engine;

namespace {

// Tells an absent attribute (nullopt) from an empty one (""), which a view needs to override an
// inherited text with nothing.
std::optional<std::string> Attribute(const pugi::xml_node& element, const char* name) {
    const pugi::xml_attribute attribute = element.attribute(name);
    return attribute ? std::optional<std::string>(attribute.value()) : std::nullopt;
}

[[noreturn]] void Fail(const pugi::xml_node& element, const std::string& reason) {
    // pugixml gives an empty text for an absent attribute, so a missing key shows as key="" in the
    // message.
    throw ContentError("<" + std::string(element.name()) + " key=\"" + element.attribute("key").value() +
                       "\">: " + reason);
}

// Absent and empty attributes leave the value as it is.
void Read(const pugi::xml_node& element, const char* name, bool& value) {
    const std::string text = element.attribute(name).value();
    if (!text.empty()) value = ParseBool(text);
}
void Read(const pugi::xml_node& element, const char* name, float& value) {
    const std::string text = element.attribute(name).value();
    if (!text.empty()) value = float(ParseDouble(text));
}

Value ParameterValue(const pugi::xml_node& element) {
    const std::string_view type = element.attribute("type").value();
    const std::string text = element.child_value();
    if (type == "string") return text;
    if (type == "bool") return ParseBool(text);
    if (type == "float") return float(ParseDouble(text));
    if (type == "int") return ParseInt(text);
    // An absent or unknown type gives an empty Value; the key is still added.
    return {};
}

template <class Node> void ReadParameters(const pugi::xml_node& element, Node& node) {
    for (const pugi::xml_node& parameter : element.children("parameter")) {
        const auto key = Attribute(parameter, "key");
        if (!key) Fail(element, "a parameter needs its key");
        node.AddParameter(*key, ParameterValue(parameter));
    }
}

template <class Node> std::shared_ptr<const Node> Find(const std::vector<std::shared_ptr<const Node>>& nodes,
                                                       std::string_view key) {
    const auto found = std::ranges::find(nodes, key, &Node::Key);
    return found == nodes.end() ? nullptr : *found;
}

// Keeps an existing entry and logs the duplicate.
void Add(Table& parameters, const std::string& key, Value value, const std::string& owner) {
    if (!parameters.Contains(key))
        parameters.Append(key, std::move(value));
    else
        Log::Info("A parameter with the key " + key + " already exists in the " + owner);
}
void Add(std::vector<std::shared_ptr<const ActionNode>>& actions, std::shared_ptr<const ActionNode> action,
         const std::string& owner) {
    if (!Find(actions, action->Key))
        actions.push_back(std::move(action));
    else
        Log::Info("An action with the key " + action->Key + " already exists in the " + owner);
}

void ReadDefaults(const pugi::xml_node& root, FlowDefaults& defaults) {
    Read(root, "clearActionQueue", defaults.ClearActionQueue);
    Read(root, "loadingDepth", defaults.LoadingDepth);
    Read(root, "overlayDepth", defaults.OverlayDepth);
    Read(root, "popupDepth", defaults.PopupDepth);
    Read(root, "popupDepthOffset", defaults.PopupDepthOffset);
    Read(root, "overlayOffset", defaults.OverlayOffset);
    // True as soon as the attribute is present, even when it is empty and Read has left
    // OverlayOffset alone.
    defaults.HasOverlayOffset = bool(root.attribute("overlayOffset"));
}

// A view can be added once its base is there, so this takes as many passes as the longest chain of bases.
void AddViews(const pugi::xml_node& root, FlowGraph& graph) {
    std::vector<pugi::xml_node> pending(root.children("view").begin(), root.children("view").end());
    while (!pending.empty()) {
        const size_t before = pending.size();
        // Returning true removes the element from the pending ones. A view sees those added
        // earlier in the same pass: A, B based on A, and C based on B are done in one pass in this
        // order, but in three when the file lists C, B, A.
        std::erase_if(pending, [&](const pugi::xml_node& element) {
            const std::string base = element.attribute("base").value();
            const auto baseNode = graph.FindView(base);
            if (!base.empty() && !baseNode) return false;
            auto node = std::make_shared<ViewNode>(element, baseNode.get());
            if (graph.FindView(node->Key)) {
                Log::Warning("A view with the key " + node->Key + " already exists");
                return false;
            }
            graph.Views.push_back(std::move(node));
            return true;
        });
        // A pass that adds nothing would repeat forever, as with a base that doesn't exist or two
        // views based on each other. The loop then ends, and the graph keeps the views it has.
        if (pending.size() < before) continue;
        Log::Error("There are remaining views to be added, however no more views can be qualified. "
                   "Fix your inheritance hierarchies!");
        return;
    }
}

} // namespace

ActionNode::ActionNode(std::string key, std::string view)
    : Key(std::move(key))
    , View(std::move(view)) {
    Parameters.Set(ACTION_PARAM, Key);
}

ActionNode::ActionNode(const pugi::xml_node& element) {
    const auto key = Attribute(element, "key");
    if (!key) Fail(element, "an action needs its key");
    Key = *key;
    View = element.attribute("view").value();
    Read(element, "loading", Loading);
    Read(element, "popup", Popup);
    Read(element, "reload", Reload);
    Read(element, "reposition", Reposition);
    Read(element, "overlay", Overlay);
    Read(element, "queue", Queue);
    Read(element, "unstackAllPopup", UnstackAllPopup);
    Read(element, "unstackPreviousPopup", UnstackPreviousPopup);
    // Set before the parameters are read: Add keeps existing entries, so a parameter in the XML
    // can't replace the action's own key.
    Parameters.Set(ACTION_PARAM, Key);
    ReadParameters(element, *this);
}

void ActionNode::AddParameter(const std::string& key, Value value) {
    Add(Parameters, key, std::move(value), "action " + Key);
}

ViewNode::ViewNode(const pugi::xml_node& element, const ViewNode* base) {
    const auto attributeOr = [&](const char* name, const std::string& inherited) {
        return Attribute(element, name).value_or(inherited); // an empty attribute overrides the base, too
    };
    static const std::string EMPTY;
    Key = attributeOr("key", base ? base->Key : EMPTY);
    if (!base && !element.attribute("key")) Fail(element, "a view needs its key");
    Name = attributeOr("name", base ? base->Name : EMPTY);
    DefaultAction = attributeOr("defaultAction", base ? base->DefaultAction : EMPTY);
    // Unlike the texts above, an empty attribute inherits here. With a base that exits on back, an
    // absent attribute gives true, while "false" and "True" both give false.
    const std::string exitsOnBack = element.attribute("exitsOnBack").value();
    // Only the exact text "true" counts.
    ExitsOnBack = exitsOnBack.empty() && base ? base->ExitsOnBack : exitsOnBack == "true";
    // Not copied from the base: without an attribute of its own, the view keeps the member's
    // initial value. The same goes for the two flags read below.
    Read(element, "overlayOffset", OverlayOffset);
    const std::string contextName = element.attribute("contextName").value();
    // The view's own contextName wins, then its own name, then the base's context. With a base
    // named "Game" whose context is "Play", a view with the name "Sheep" gets "Sheep", and one
    // without a name gets "Play".
    ContextName = !contextName.empty()                 ? contextName
                  : element.attribute("name") || !base ? Name
                                                       : base->ContextName;
    Read(element, "trackTelemetry", TrackTelemetry);
    Read(element, "clearActionQueue", ClearActionQueue);
    ReadParameters(element, *this);
    for (const pugi::xml_node& action : element.children("action"))
        AddAction(std::make_shared<ActionNode>(action));
    if (!base) return;
    // The base comes last because Add keeps the first entry: the view's own actions and parameters
    // win. An action replaces the base's action of the same key as a whole, without merging their
    // parameters. Inherited actions are shared with the base, not copied, and since the base
    // already holds those of its own base, one level is enough.
    for (const auto& action : base->Actions) AddAction(action);
    for (const auto& [key, value] : base->Parameters) AddParameter(key, value);
}

void ViewNode::AddParameter(const std::string& key, Value value) {
    Add(Parameters, key, std::move(value), "view " + Key);
}

void ViewNode::AddAction(std::shared_ptr<const ActionNode> action) {
    Add(Actions, std::move(action), "view " + Key);
}

std::shared_ptr<const ActionNode> ViewNode::GetAction(std::string_view key) const {
    return Find(Actions, key);
}

std::shared_ptr<const ViewNode> FlowGraph::FindView(std::string_view key) const { return Find(Views, key); }
// Searches only the actions directly under the root; those of a view are found through its
// GetAction.
std::shared_ptr<const ActionNode> FlowGraph::FindAction(std::string_view key) const {
    return Find(Actions, key);
}

// The caller's defaults are kept where the root has no attribute for them. They are written before
// the nodes are read, so they may have changed even when a later element throws.
FlowGraph FlowGraph::Load(const std::string& path, FlowDefaults& defaults) {
    const auto text = Resources::Load<TextResource>(path);
    if (!text) throw ContentError("The flow graph \"" + path + "\" is missing");
    pugi::xml_document document;
    // The document lives only during this call; the nodes copy their texts out of it, so nothing
    // in the graph refers to it afterwards.
    const pugi::xml_parse_result result = document.load_buffer(text->Text.data(), text->Text.size());
    if (!result)
        throw ContentError("The flow graph \"" + path + "\" is no XML at character " +
                           std::to_string(result.offset) + ": " + result.description());
    const pugi::xml_node root = document.document_element();
    ReadDefaults(root, defaults);
    FlowGraph graph;
    for (const pugi::xml_node& element : root.children("action"))
        Add(graph.Actions, std::make_shared<ActionNode>(element), "FlowManager");
    AddViews(root, graph);
    return graph;
}

} // namespace Plumo
