/*
 * Builds the menus of debug settings from a table. DrawSettingMenus walks through kItems and
 * begins a menu whenever the name changes; in an open menu DrawItem reads the current value,
 * derives the check mark and the next value from the item's rule, and draws the item. A click
 * changes nothing at once: it puts a task into the state, which carries the value to be set.
 * Drawing thus leaves the settings and the engine alone until the tasks run.
 */
#include "diagnostics/SettingMenus.h"

#include "diagnostics/OverlayState.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"
#include "settings/qdDebugSettings.h"

#include <imgui.h>

#include <cstdlib>
#include <string_view>

namespace Verifier
{
namespace
{
/// How an item shows and changes a setting.
enum class Rule
{
    Toggle,  ///< checked unless the setting is 0
    Inverse, ///< checked when it is 0
    Flip     ///< checked when it has the first value; a click changes to the other one
};

// One row of the table. The members first and second matter just for Flip; the other rules switch
// between 0 and 1.
struct Item
{
    const char* menu;
    const char* label;
    const char* setting;
    Rule rule = Rule::Toggle;
    int first = 1;
    int second = 0;
    // Whether the engine has to redraw once the setting is changed.
    bool changesPicture = false;
    const char* reason = nullptr; ///< why it can't be clicked, without nails to be seen
};

// Rows of one menu must stand together, as a menu ends where the name changes.
constexpr Item kItems[] = {
    {"Simulation", "Log Simulation-Results", "DebugVerificationResults"},
    {"Stock", "Show Points", "ShowPoints", Rule::Toggle, 1, 0, true},
    {"Stock", "Show Normals", "ShowNormals", Rule::Toggle, 1, 0, true},
    {"Stock", "Show Dexels", "ShowSegments", Rule::Toggle, 1, 0, true},
    {"Stock", "Show Nail-Groups", "ShowNailGroups", Rule::Toggle, 1, 0, true},
    {"Stock", "X-Nails", "ShowXNails", Rule::Toggle, 1, 0, true, "Needs Nail-Groups to be shown."},
    {"Stock", "Y-Nails", "ShowYNails", Rule::Toggle, 1, 0, true, "Needs Nail-Groups to be shown."},
    {"Stock", "Z-Nails", "ShowZNails", Rule::Toggle, 1, 0, true, "Needs Nail-Groups to be shown."},
    {"Stock", "Show Sub-Volumes", "ShowSubVolumes", Rule::Toggle, 1, 0, true},
    {"Intersectors", "Disable Parallelization", "UseParallelSolidIntersection", Rule::Inverse},
    {"Intersectors", "Perform Delayed-Cuts Immediately", "DelayCollisionCuts", Rule::Inverse},
    {"Intersectors", "Discard Delayed-Cuts", "CutWithFullCollisionElement", Rule::Inverse},
    {"Healing", "Suppress Healing", "Heal", Rule::Flip, 0, 1},
    {"Healing", "Debug Healing", "DebugHeal"},
    {"Triangulation", "Disable Parallelization", "ParallelTriangulation", Rule::Inverse},
    {"Triangulation", "Disable Normal-Enhancement", "UseSweepDist", Rule::Flip, 0, 1},
    {"Mesh-Collision-Detection", "Show Collision-Meshes", "DrawCollisionMeshes"},
    {"Rendering", "Hide Debug-Draw", "HideDebugDraw", Rule::Toggle, 1, 0, true},
    {"Refinement", "Suppress Refinement", "Refine", Rule::Inverse},
    {"Refinement", "Limit with factor 2", "RefineFactor", Rule::Flip, 2, 0},
    {"Logging", "Show Messages", "ShowDebugMessages"},
    {"Logging", "Log Durations", "LogDurations"},
    {"Logging", "Suppress Draw-Calls of Replays", "ZrbDraw", Rule::Inverse},
    {"Logging", "Suppress changing of Cutting-History-Mode", "ZrbCutHistory", Rule::Inverse},
    {"Logging", "Suppress Console Output of Replays", "HideZrb"},
};

int GetNumber(const char* setting)
{
    const std::string text = qdDebugSettings::GetValue(setting).ToUtf8();
    return text == "true" ? 1 : std::atoi(text.c_str());
}

void DrawItem(const Item& item, OverlayState& state)
{
    const int value = GetNumber(item.setting);
    const bool isFirst = value == item.first;
    const bool isChecked = item.rule == Rule::Toggle ? value != 0 : item.rule == Rule::Inverse ? value == 0 : isFirst;
    // Toggle and Inverse both go from 0 to 1 and from anything else to 0; they differ in the check
    // mark. Flip with 2 and 0, as for RefineFactor, goes from 2 to 0 and from 3 to 2.
    const int next = item.rule == Rule::Flip ? (isFirst ? item.second : item.first) : value == 0;
    // An item with a reason can be clicked while ShowSegments or ShowNailGroups is on, one without
    // a reason at any time.
    const bool isEnabled = !item.reason || qdDebugSettings::GetShowSegments() || qdDebugSettings::GetShowNailGroups();
    const std::string text = std::to_string(next);
    // The task outlives this call. It may refer to item, which lies in the static table, and to
    // state, which holds the tasks, but it needs its own copy of the local text.
    if (ImGui::MenuItem(item.label, nullptr, isChecked, isEnabled))
        state.tasks.push_back(
            [&item, &state, text]
            {
                SettingOverrides::GetInstance().Set(item.setting, text);
                if (item.changesPicture)
                    state.engine.ForceRedraw();
            });
    else if (ImGui::IsItemHovered(ImGuiHoveredFlags_AllowWhenDisabled))
        ImGui::SetTooltip("%s", isEnabled ? (std::string(item.setting) + " := " + text + "\n" +
                                                qdDebugSettings::GetDescription(item.setting).ToUtf8())
                                                .c_str()
                                          : item.reason);
}
} // namespace

void DrawSettingMenus(OverlayState& state)
{
    std::string_view menu;
    bool isOpen = false;
    for (const Item& item : kItems)
    {
        if (item.menu != menu)
        {
            // ImGui wants EndMenu only after a BeginMenu that returned true.
            if (isOpen)
                ImGui::EndMenu();
            menu = item.menu;
            isOpen = ImGui::BeginMenu(item.menu);
        }
        if (isOpen)
            DrawItem(item, state);
    }
    // The loop closes a menu when the next one starts, so the last one is left for here.
    if (isOpen)
        ImGui::EndMenu();
}
} // namespace Verifier
