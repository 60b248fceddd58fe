#include "diagnostics/MovesWindow.h"

#include "diagnostics/OverlayState.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

#include <imgui.h>

#include <algorithm>

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;

constexpr const char* kGroup = "__moveListWindow";

/// The bits of a move's state.
constexpr std::uint32_t kSimulated = 1;
constexpr std::uint32_t kSafetyDistanceExceeded = 1 << 2;
constexpr std::uint32_t kAdditive = 1 << 9;
constexpr std::uint32_t kTurning = 1 << 10;
constexpr std::uint32_t kGrinding = 1 << 11;

const qdvMoveList& GetMoves(const OverlayState& state)
{
    return state.engine.GetSimulationList().GetMoveList();
}

ImVec4 GetColor(const qdvToolMove& move, bool isPending)
{
    if (move.HasCollided())
        return {0.86f, 0, 0.16f, 1};
    if (move.GetState() & kSafetyDistanceExceeded)
        return {0.86f, 0, 0.67f, 1};
    if (move.GetState() & kSimulated)
        return {0.78f, 1, 0.67f, 1};
    return isPending ? ImVec4(0.5f, 0.5f, 0.5f, 1) : ImGui::GetStyle().Colors[ImGuiCol_Text];
}

void DrawPlace(const cadcam::qdTPoint3d<float>& place)
{
    for (const float coordinate : {place.x, place.y, place.z})
    {
        ImGui::TableNextColumn();
        ImGui::Text("%.7g", coordinate);
    }
}

void DrawFrame(const char* name, const Frame& frame)
{
    const auto axis = frame.GetAxis();
    ImGui::Text("%s Position: (%f, %f, %f)", name, frame.position.x, frame.position.y, frame.position.z);
    ImGui::Text("%s Orientation: (%f, %f, %f)", name, axis.x, axis.y, axis.z);
}

void AddWay(const qdvToolTrace& trace, const VerifierUtil::Color& color)
{
    constexpr int kSteps = 64;
    constexpr float kWidth = 5;
    qdvDebugDrawGroup& group = qdvDebugDrawGroup::Get(kGroup);
    auto last = trace.GetStartPosition().position;
    for (int i = 1; i <= kSteps; ++i)
    {
        const auto next = trace.GetPositionAt(static_cast<float>(i) / kSteps).position;
        group.AddLine(std::exchange(last, next), next, color, kWidth);
    }
}
} // namespace

MovesWindow::~MovesWindow()
{
    if (m_shownHovered >= 0 || m_shownSelected >= 0)
        qdvDebugDrawGroup::Get(kGroup).Clear();
}

void MovesWindow::Draw(bool& isOpen)
{
    m_hoveredMove = -1;
    ImGui::SetNextWindowSize({500, 600}, ImGuiCond_FirstUseEver);
    if (ImGui::Begin("Moves", &isOpen, ImGuiWindowFlags_NoCollapse))
    {
        constexpr ImGuiTableFlags kFlags = ImGuiTableFlags_ScrollY | ImGuiTableFlags_BordersV;
        constexpr const char* kColumns[] = {
            "Index", "Tool", "End X", "End Y", "End Z", "Start X", "Start Y", "Start Z"};
        const float buttonHeight = 2.5f * ImGui::GetFrameHeightWithSpacing();
        if (ImGui::BeginTable("##moveList", std::size(kColumns), kFlags, {0, -buttonHeight}))
        {
            ImGui::TableSetupScrollFreeze(0, 1);
            for (const char* const column : kColumns)
                ImGui::TableSetupColumn(column);
            ImGui::TableHeadersRow();
            ImGuiListClipper clipper;
            clipper.Begin(static_cast<int>(GetMoves(m_state).GetCount()));
            while (clipper.Step())
                for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i)
                    DrawRow(i);
            ImGui::EndTable();
        }
        DrawButtons();
    }
    ImGui::End();
}

void MovesWindow::DrawRow(std::int64_t index)
{
    const qdvMoveList& moves = GetMoves(m_state);
    const qdvToolMove& move = moves.GetMoveUnsafe(index);
    const auto next = static_cast<std::int64_t>(m_state.engine.GetSimulationPlayer().GetNextMoveToSimulate());
    const qdvAdditionalMoveParameters& parameters = move.GetParameters();
    ImGui::TableNextRow();
    ImGui::TableNextColumn();
    ImGui::PushStyleColor(ImGuiCol_Text, GetColor(move, index >= next));
    const std::string label = std::to_string(index) + (parameters.isRapid ? " R" : "");
    if (ImGui::Selectable(label.c_str(), index == m_state.selectedMove, ImGuiSelectableFlags_SpanAllColumns))
    {
        m_state.selectedMove = index;
        m_state.showsMove = true;
    }
    if (ImGui::IsItemHovered())
    {
        m_hoveredMove = index;
        ImGui::SetTooltip("Number: %g %s", parameters.moveId, parameters.description.ToUtf8().c_str());
    }
    ImGui::TableNextColumn();
    ImGui::Text("%lld", static_cast<long long>(parameters.cutToolIndex));
    DrawPlace(move.GetTrace().GetEndPosition().position);
    const Frame start = move.GetTrace().GetStartPosition();
    if (index == 0 || !(moves.GetMoveUnsafe(index - 1).GetTrace().GetEndPosition() == start))
        DrawPlace(start.position);
    ImGui::PopStyleColor();
}

void MovesWindow::DrawButtons()
{
    qdvEngine& engine = m_state.engine;
    const std::uint64_t pending = GetMoves(m_state).GetCount() - engine.GetSimulationPlayer().GetNextMoveToSimulate();
    ImGui::Text("Buffered moves: %llu", static_cast<unsigned long long>(pending));
    ImGui::BeginDisabled(pending == 0);
    if (ImGui::Button("Simulate"))
        m_state.tasks.push_back(
            [&engine]
            {
                std::vector<VerifierUtil::VerificationResult> unused;
                engine.SimulateBufferedCuts(unused);
            });
    ImGui::SameLine();
    if (ImGui::Button("Discard"))
        m_state.tasks.push_back([&engine] { engine.DiscardBufferedCuts(); });
    ImGui::EndDisabled();
}

void MovesWindow::DrawSelectedMove(bool& isOpen)
{
    const qdvMoveList& moves = GetMoves(m_state);
    const auto count = static_cast<std::int64_t>(moves.GetCount());
    m_state.selectedMove = std::min(m_state.selectedMove, count - 1);
    if (m_state.selectedMove < 0)
        return;
    ImGui::SetNextWindowSize({500, 0}, ImGuiCond_FirstUseEver);
    if (ImGui::Begin("Move Details", &isOpen, ImGuiWindowFlags_NoCollapse))
    {
        int index = static_cast<int>(m_state.selectedMove);
        if (ImGui::InputInt("Index", &index, 1, 100))
            m_state.selectedMove = std::clamp<std::int64_t>(index, 0, count - 1);

        const qdvToolMove& move = moves.GetMoveUnsafe(m_state.selectedMove);
        const qdvAdditionalMoveParameters& parameters = move.GetParameters();
        ImGui::Text("Number: %g %s", parameters.moveId, parameters.description.ToUtf8().c_str());
        const std::uint32_t state = move.GetState();
        const std::pair<const char*, bool> facts[] = {{"Rapid", parameters.isRapid}, {"Simulated", state & kSimulated},
            {"Collided", move.HasCollided()}, {"Safety distance exceeded", state & kSafetyDistanceExceeded},
            {"Turning", state & kTurning}, {"Grinding", state & kGrinding}, {"Additive", state & kAdditive}};
        for (const auto& [name, holds] : facts)
            if (holds)
                ImGui::BulletText("%s", name);

        const qdvSimulationList& simulation = m_state.engine.GetSimulationList();
        ImGui::Text("Tool: %lld, number %d", static_cast<long long>(parameters.cutToolIndex),
            simulation.GetToolList().GetToolOfMove(move).GetCustomId());
        DrawFrame("Start", move.GetTrace().GetStartPosition());
        DrawFrame("End", move.GetTrace().GetEndPosition());
        if (move.GetRemovedVolume() >= 0)
            ImGui::Text("Removed volume: %g", move.GetRemovedVolume());
    }
    ImGui::End();
}

void MovesWindow::ShowInPicture(bool showsHovered, bool showsSelected)
{
    const std::int64_t hovered = showsHovered ? m_hoveredMove : -1;
    const std::int64_t selected = showsSelected ? m_state.selectedMove : -1;
    if (hovered == m_shownHovered && selected == m_shownSelected)
        return;
    m_shownHovered = hovered;
    m_shownSelected = selected;
    qdvDebugDrawGroup::Get(kGroup).Clear();
    const qdvMoveList& moves = GetMoves(m_state);
    if (const qdvToolMove* const move = moves.FindMove(selected))
        AddWay(move->GetTrace(), qdvDebugDrawGroup::kYellow);
    if (const qdvToolMove* const move = moves.FindMove(hovered))
        AddWay(move->GetTrace(), {0, 1, 1, 1});
}
} // namespace Verifier
