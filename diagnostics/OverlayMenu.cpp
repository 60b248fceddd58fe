/*
 * Builds each frame of the overlay's menu and windows, and carries out what was clicked in them.
 * Draw notes whether the engine is idle, then draws the button with its menus, the question, the
 * message and the windows, in that order. A change to the engine isn't made while drawing: it goes
 * into m_state.tasks and waits for DoWhatWasAsked. Windows and tasks run through Try, which turns
 * an exception into a message that a later frame shows.
 */
#include "diagnostics/OverlayMenu.h"

#include "diagnostics/PictureShapes.h"
#include "diagnostics/SettingItems.h"
#include "diagnostics/Widgets.h"
#include "foundation/qdFinishing.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "settings/SettingOverrides.h"

#include <imgui_internal.h>

#include <cmath>

namespace Verifier
{
namespace
{
// A height of 0 leaves it to the library, which fits it to the font and the frame padding.
const ImVec2 kButtonSize(80, 0);

void AddMenu(const char* title, const std::function<void()>& addItems)
{
    // EndMenu belongs only to a BeginMenu that returned true. A closed menu ends here, so its
    // items don't even read their settings.
    if (!ImGui::BeginMenu(title))
        return;
    addItems();
    ImGui::EndMenu();
}
} // namespace

void OverlayMenu::Draw(bool isEngineIdle)
{
    m_state.isEngineIdle = isEngineIdle;
    // While the engine is busy the list is kept, so that DrawShapes still shows what the last idle
    // frame added.
    if (isEngineIdle)
        m_state.shapes.clear();
    TryToDraw([this] { DrawAll(); });
}

void OverlayMenu::DrawEngagementMap()
{
    TryToDraw([this] { m_engagementMap.DrawInCorner(); });
}

void OverlayMenu::TryToDraw(const std::function<void()>& windows)
{
    // An exception skips the End and Pop calls that were still due. The library makes up for them
    // here, or the frame couldn't be ended properly. Null means that it logs nothing about it.
    if (!Try(windows))
        ImGui::ErrorCheckEndFrameRecover(nullptr);
}

void OverlayMenu::DoWhatWasAsked()
{
    // The list is emptied before the first task runs, so a task may add another one without
    // disturbing the loop; that one waits for the next call. Each task has its own Try, so one
    // that fails doesn't hold up the rest, but of several errors only the last stays to be shown.
    for (const auto& task : std::exchange(m_state.tasks, {}))
        Try(task);
}

void OverlayMenu::DrawShapes()
{
    // The list only borrows the shapes: whatever a window puts there must live until an idle frame
    // clears it.
    for (const PictureShapes* const shapes : m_state.shapes)
        shapes->Draw();
}

bool OverlayMenu::Try(const std::function<void()>& work)
try
{
    work();
    return true;
}
catch (...)
{
    ShowMessage("Error", misc::GetCurrentMessage().ToUtf8());
    return false;
}

void OverlayMenu::DrawAll()
{
    // The menu comes before the question, so a click on the reset item opens the question in the
    // same frame. A window that throws ends the frame for those behind it in the list, and its
    // message shows in the next one, as DrawMessage has already run. None of the pointers may be
    // null.
    DrawButton();
    DrawQuestion();
    DrawMessage();
    for (OverlayWindow* const window :
        std::initializer_list<OverlayWindow*>{&m_console, &m_messages, m_replayMemory.get(), m_engagementAngles.get(),
            &m_engagementMap, m_moves.get(), m_moveDetails.get(), m_stockClip.get()})
        window->Draw();
}

void OverlayMenu::DrawButton()
{
    constexpr ImGuiWindowFlags kFlags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove |
                                        ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoBackground;
    const OverlayStyle& style = OverlayStyle::Get();
    const float size = style.mainButtonSize;
    // Without padding the button fills its window exactly, and the smaller minimum lets
    // mainButtonSize go below the library's usual limit.
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0, 0));
    ImGui::PushStyleVar(ImGuiStyleVar_WindowMinSize, ImVec2(1, 1));
    ImGui::SetNextWindowPos(style.mainButtonPosition);
    ImGui::SetNextWindowSize({size, size});
    ImGui::Begin("##mainButtonWindow", nullptr, kFlags);
    // Popped right after Begin, so that the menus opened from here keep the usual padding and
    // minimum size.
    ImGui::PopStyleVar(2);

    const ImVec2 corner = ImGui::GetCursorScreenPos();
    ImGui::PushStyleVar(ImGuiStyleVar_FrameRounding, ImGui::GetStyle().WindowRounding);
    ImGui::PushStyleColor(ImGuiCol_Button, style.mainButton);
    ImGui::PushStyleColor(ImGuiCol_ButtonHovered, style.mainButtonHovered);
    ImGui::PushStyleColor(ImGuiCol_ButtonActive, style.mainButtonActive);
    if (ImGui::Button("##mainButton", {size, size}))
        ImGui::OpenPopup("##mainMenu");
    ImGui::PopStyleColor(3);
    ImGui::PopStyleVar();
    // The three bars of the icon. With a size of 32 they lie 10, 16 and 22 below the corner (9.6
    // and 22.4 are rounded) and reach from 8 to 23 across.
    for (const float height : {0.3f, 0.5f, 0.7f})
    {
        const float y = corner.y + std::round(height * size);
        ImGui::GetWindowDrawList()->AddLine({corner.x + std::round(size / 4), y},
            {corner.x + std::round(3 * size / 4) - 1, y}, ImGui::ColorConvertFloat4ToU32(style.mainButtonIcon),
            style.mainButtonIconThickness);
    }
    // Must be at the same level of the ID stack as the OpenPopup above, or the names wouldn't
    // meet.
    if (ImGui::BeginPopup("##mainMenu"))
    {
        DrawMainMenu();
        ImGui::EndPopup();
    }
    ImGui::End();
}

void OverlayMenu::DrawMainMenu()
{
    using namespace SettingItems;
    AddMenu("Simulation", [this] { AddSimulationItems(); });
    AddMenu("Stock", [this] { AddStockItems(); });
    AddMenu("Intersectors",
        []
        {
            AddMenu("General", [] { AddSwitchOff("Disable Parallelization", "UseParallelSolidIntersection"); });
            ImGui::Separator();
            AddSwitchOff("Perform Delayed-Cuts Immediately", "DelayCollisionCuts");
            AddSwitchOff("Discard Delayed-Cuts", "CutWithFullCollisionElement");
        });
    AddMenu("Healing",
        []
        {
            AddChoice("Suppress Healing", "Heal", 0, 1);
            ImGui::Separator();
            AddSwitch("Debug Healing", "DebugHeal");
        });
    AddMenu("Triangulation", [] { AddSwitchOff("Disable Parallelization", "ParallelTriangulation"); });
    AddMenu("Mesh-Collision-Detection", [] { AddSwitch("Show Collision-Meshes", "DrawCollisionMeshes"); });
    AddMenu("Engagement",
        [this]
        {
            AddMenu("Technique",
                []
                {
                    constexpr const char* kSetting = "EngagementAlgorithm";
                    AddChoice("Quads (Default)", kSetting, 0, 0);
                    AddChoice("Experimental Sharpen", kSetting, 1, 1);
                    AddChoice("Experimental Triangulation", kSetting, 2, 2);
                });
            AddSwitch("Show Angles", "ShowEngagementMaps");
            AddSwitch("Show projection on Tool", "DebugEngagementArea");
            AddWindowItem("Engagement Map...", m_engagementMap, "Engagement is not tracked.");
            AddSwitch("Show projection on Stock", "DebugEngagementCallback");
        });
    AddMenu("Rendering", [this] { AddRenderingItems(); });
    AddMenu("Refinement",
        []
        {
            AddSwitchOff("Suppress Refinement", "Refine");
            AddSwitchOff("Suppress Incremental Refinement", "IncrementalRefine");
            AddChoice("Limit with factor 2", "RefineFactor", 2, 0);
            ImGui::Separator();
            AddSwitch("Show Refine Layout", "ShowRefineLayout");
            AddSwitch("Show refined Sub-Volumes", "DebugRefine");
        });
    AddMenu("Logging", [this] { AddMenu("ZRB Playback", [this] { AddReplayItems(); }); });
    ImGui::MenuItem("Console...", nullptr, &m_console.isOpen);
    // Only noted here. A popup opened inside the menu would belong to the menu's ID stack, where
    // DrawQuestion couldn't find it.
    if (ImGui::MenuItem("Reset Settings..."))
        m_asksToReset = true;
}

void OverlayMenu::AddWindowItem(const char* label, OverlayWindow& window, const char* whyNot)
{
    // The window is asked only when the engine is idle, since its answer may depend on the engine.
    const bool isEnabled = m_state.isEngineIdle && window.IsAvailable();
    ImGui::MenuItem(label, nullptr, &window.isOpen, isEnabled);
    if (!isEnabled)
        Widgets::ShowTooltip(whyNot);
}

void OverlayMenu::AddSimulationItems()
{
    AddWindowItem("Moves...", *m_moves, "Needs Cutting-History to be enabled or/and suppressed for ZRB playback.");
    const bool isIdle = m_state.isEngineIdle;
    // A busy engine isn't asked: the history then counts as present, and the item is greyed out
    // anyway. The task takes along the value of this frame, so a click sets the opposite of what
    // the user saw.
    const bool hasHistory = !isIdle || !m_state.engine.GetNoCutHistory();
    if (ImGui::MenuItem("Disable Cutting History", nullptr, !hasHistory, isIdle))
        m_state.tasks.push_back([this, hasHistory] { m_state.engine.SetNoCutHistory(hasHistory); });
    ImGui::Separator();
    SettingItems::AddSwitch("Log Simulation-Results", "DebugVerificationResults");
}

void OverlayMenu::AddStockItems()
{
    using namespace SettingItems;
    AddSwitch("Show Bounding-Box", "ShowCurrentStockBoundingBox");
    AddSwitch("Show Points", "ShowPoints");
    AddSwitch("Show Normals", "ShowNormals");
    AddMenu("Show Nails",
        []
        {
            AddSwitch("Show Dexels", "ShowSegments");
            AddSwitch("Show Nail-Groups", "ShowNailGroups");
            ImGui::Separator();
            // Read after the two switches above, so that the axes follow a click on them in the
            // same frame. Null stands for no objection.
            const bool showsNails = qdDebugSettings::GetShowSegments() || qdDebugSettings::GetShowNailGroups();
            const char* const whyNot = showsNails ? nullptr : "Needs Nail-Groups to be shown.";
            AddSwitch("X-Nails", "ShowXNails", whyNot);
            AddSwitch("Y-Nails", "ShowYNails", whyNot);
            AddSwitch("Z-Nails", "ShowZNails", whyNot);
            ImGui::Separator();
            AddSwitch("Show Rotational-Field Dexels", "RotationalDebugView");
        });
    AddSwitch("Show Sub-Volumes", "ShowSubVolumes");
    AddWindowItem("Display Clipping...", *m_stockClip);
}

void OverlayMenu::AddRenderingItems()
{
    using namespace SettingItems;
    constexpr const char* kSetting = "WireFrame"; // 1 shows only wires, 2 the surface as well
    const char* const whyNot = m_state.engine.IsDrawnByHost() ? "Abstact-renderer is not supported." : nullptr;
    // Taken before the item is drawn, as it decides both the tick and the value that a click sets:
    // 0 when there were wires, 2 when there were none.
    const bool hadWires = qdDebugSettings::GetWireFrame() > 0;
    AddItem("Wireframe", kSetting, hadWires, hadWires ? 0 : 2, whyNot);
    // Read again, because the item above may just have changed it. Shading then switches between 1
    // and 2; at 0 it is ticked but gives the reason why it can't be used. The objection about the
    // host's renderer goes before that one.
    const int wires = qdDebugSettings::GetWireFrame();
    AddItem("Shading", kSetting, wires != 1, wires == 1 ? 2 : 1,
        whyNot || wires > 0 ? whyNot : "Wireframe is not enabled.");
    ImGui::Separator();
    AddSwitch("Hide Debug-Draw", "HideDebugDraw");
}

void OverlayMenu::AddReplayItems()
{
    using namespace SettingItems;
    const bool wasProfiling = qdDebugSettings::GetZrbProfiling();
    AddSwitch("Enable Profiling", "ZrbProfiling");
    // Only in the frame in which profiling was switched on, hence the value from before. The
    // engine is asked last, and only when idle; a playback that already has a profile needs no
    // restart.
    if (!wasProfiling && qdDebugSettings::GetZrbProfiling() && m_state.isEngineIdle && m_state.engine.IsPlaying() &&
        !m_state.engine.GetReplayProfile())
        ShowMessage("Profiling", "Please restart current ZRB playback.");
    AddWindowItem("Memory Usage...", *m_replayMemory);
    ImGui::Separator();
    AddSwitchOff("Suppress Draw-Calls", "ZrbDraw");
    AddSwitchOff("Suppress changing of Cutting-History-Mode", "ZrbCutHistory");
    AddSwitch("Suppress Console Output", "HideZrb");
}

void OverlayMenu::DrawQuestion()
{
    constexpr const char* kTitle = "Reset Settings";
    // The flag is cleared as it is read, so one click opens the question once. The popup itself
    // remembers that it is open.
    if (std::exchange(m_asksToReset, false))
        ImGui::OpenPopup(kTitle);
    if (!ImGui::BeginPopupModal(kTitle, nullptr, ImGuiWindowFlags_AlwaysAutoResize))
        return;
    ImGui::TextUnformatted("Do you really want to reset all settings\nset by debug-overlay?");
    ImGui::Spacing();
    const bool isSure = ImGui::Button("Yes", kButtonSize);
    if (isSure)
        qdDebugSettings::ClearOverrides();
    ImGui::SameLine();
    // The button is the first operand so that it is drawn even in the frame in which "Yes" was
    // clicked.
    if (ImGui::Button("No", kButtonSize) || isSure)
        ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
}

void OverlayMenu::ShowMessage(const std::string& title, const std::string& text)
{
    // The library takes the ID from "###" onwards, so "Error###message" and "Profiling###message"
    // are the same popup with different titles. Nothing is drawn here, which lets tasks report
    // errors between two frames. A newer message replaces one that is still open.
    m_title = title + "###message";
    m_message = text;
}

void OverlayMenu::DrawMessage()
{
    // The text also tells whether there is a message at all, so an empty one would never show.
    if (m_message.empty())
        return;
    // Opened again whenever something else has closed it: only "Ok" clears the text and so ends
    // the message.
    if (!ImGui::IsPopupOpen(m_title.c_str()))
        ImGui::OpenPopup(m_title.c_str());
    if (!ImGui::BeginPopupModal(m_title.c_str(), nullptr, ImGuiWindowFlags_AlwaysAutoResize))
        return;
    ImGui::TextUnformatted(m_message.c_str());
    ImGui::Spacing();
    if (ImGui::Button("Ok", kButtonSize))
    {
        m_message.clear();
        ImGui::CloseCurrentPopup();
    }
    ImGui::EndPopup();
}
} // namespace Verifier
