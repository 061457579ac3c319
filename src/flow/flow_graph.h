#pragma once
// The flow graph: every screen of the game (a view) and every named transition between screens (an action), read from an
// XML text:
//
//     <flow clearActionQueue="true">
//       <action key="GO_TO_PLAY_MENU" view="PLAY_MENU" queue="true"/>
//       <view key="PLAY_MENU" name="PlayMenu">
//         <action key="CLOSE" view="MAIN_MENU"/>             only while this view is on top
//         <parameter key="MOOD" type="string">calm</parameter>
//       </view>
//     </flow>
//
// An action without `view` closes the top view. A view with `base` inherits all attributes that it doesn't set itself.
#include "engine/objects/value.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_node;
}

namespace Plumo {

struct ActionNode {
    static constexpr const char* ACTION_PARAM = "ACTION"; // the action's key, first in its parameters
    static constexpr const char* FROM_PARAM = "FROM";     // the view that was left

    explicit ActionNode(const pugi::xml_node& element);
    ActionNode(std::string key, std::string view);
    void AddParameter(const std::string& key, engine::Value value);

    std::string Key;
    std::string View;                  // empty: closes the top view
    bool Loading = false;              // behind the loading screen
    bool Popup = false;                // over the current view
    bool Reload = false;               // loads the view's scene again when it is already open
    bool Reposition = true;            // puts the view at its depth
    bool Overlay = true;               // a pop-up has the overlay behind it
    bool Queue = false;                // queued while the flow manager is busy
    bool UnstackAllPopup = false;      // a pop-up first removes all but the bottom view
    bool UnstackPreviousPopup = false; // a pop-up first removes the top view
    engine::Table Parameters;
};

struct ViewNode {
    static constexpr float OVERLAY_OFFSET = 1;

    explicit ViewNode(const pugi::xml_node& element, const ViewNode* base = nullptr);
    void AddParameter(const std::string& key, engine::Value value);
    void AddAction(std::shared_ptr<const ActionNode> action);
    std::shared_ptr<const ActionNode> GetAction(std::string_view key) const; // null when there is none

    std::string Key;
    std::string Name;          // of the scene, and of the view's object in it
    std::string DefaultAction; // of the back key
    std::string ContextName;   // for telemetry
    bool ExitsOnBack = false;
    bool TrackTelemetry = true;
    bool ClearActionQueue = false;
    float OverlayOffset = ViewNode::OVERLAY_OFFSET; // from the view to the overlay behind it
    engine::Table Parameters;
    std::vector<std::shared_ptr<const ActionNode>> Actions;
};

// Settings for all views. A graph sets those that its root names; the others keep their values.
struct FlowDefaults {
    bool ClearActionQueue = true; // after each transition
    float LoadingDepth = -75;
    float OverlayDepth = -2.9f; // the furthest
    float PopupDepth = -3;
    float PopupDepthOffset = -1; // for each view below
    float OverlayOffset = 0;
    bool HasOverlayOffset = false;
};

struct FlowGraph {
    std::vector<std::shared_ptr<const ViewNode>> Views; // bases before the views that inherit from them
    std::vector<std::shared_ptr<const ActionNode>> Actions;

    std::shared_ptr<const ViewNode> FindView(std::string_view key) const;
    std::shared_ptr<const ActionNode> FindAction(std::string_view key) const;

    // Throws ContentError when the file is missing or invalid; `defaults` may have changed by then.
    static FlowGraph Load(const std::string& path, FlowDefaults& defaults);
};

} // namespace Plumo
