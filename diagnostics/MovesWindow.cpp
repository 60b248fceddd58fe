#include "diagnostics/OverlayWindow.h"
#include "diagnostics/PictureShapes.h"
#include "diagnostics/ReplayedMove.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <utility>

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;

constexpr VerifierUtil::Color kWayColor{0, 1, 1, 1};
constexpr float kWayWidth = 7;

ImVec4 GetColor(const qdvToolMove& move, bool isPending)
{
    const OverlayStyle& style = OverlayStyle::Get();
    if (move.HasCollided())
        return style.collidedMoveText;
    if (move.GetState() & qdvToolMove::TooClose)
        return style.sdeMoveText;
    if (move.GetState() & qdvToolMove::Touched)
        return style.simulatedMoveText;
    return isPending ? style.bufferedMoveText : ImGui::GetStyleColorVec4(ImGuiCol_Text);
}

void DrawPlace(const cadcam::qdTPoint3d<float>& place)
{
    for (const float coordinate : {place.x, place.y, place.z})
    {
        ImGui::TableNextColumn();
        ImGui::TextUnformatted(Widgets::Format(coordinate).c_str());
    }
}

/// Its names, and how a replay came to it.
std::string Describe(qdvRecordedEngine& engine, std::int64_t index)
{
    const qdvAdditionalMoveParameters& parameters =
        engine.GetSimulationList().GetMoveList().GetMoveUnsafe(index).GetParameters();
    std::string text;
    if (parameters.moveId >= 0)
        text += "Number: " + Widgets::Format(parameters.moveId);
    if (!parameters.description.empty())
        text += (text.empty() ? "\"" : " \"") + parameters.description.ToUtf8() + "\"";
    if (const auto replayed = FindReplayedMove(engine, index))
    {
        const std::string separator = text.empty() ? "" : "\n";
        if (!replayed->whyNot.empty())
            text += separator + "ZRB Step: " + replayed->whyNot;
        else if (!replayed->text.empty())
            text += separator + "Step " + replayed->step + ":\n" + replayed->text;
    }
    return text;
}

/// Lists the moves of the simulation, and lets those that wait be simulated. The way of the tool on the move below the
/// mouse shows in the picture.
class MovesWindow final : public OverlayWindow
{
public:
    explicit MovesWindow(OverlayState& state) : OverlayWindow(state, "Moves", 600) {}

    bool IsAvailable() const override { return !m_state.engine.GetNoCutHistory(); }

private:
    void DrawContent() override
    {
        constexpr ImGuiTableFlags kFlags = ImGuiTableFlags_ScrollX | ImGuiTableFlags_ScrollY |
                                           ImGuiTableFlags_BordersV | ImGuiTableFlags_Resizable |
                                           ImGuiTableFlags_SizingFixedFit;
        constexpr const char* kCoordinate = "-999.99999999";
        constexpr std::pair<const char*, const char*> kColumns[] = {{"Index", "x999999"}, {"Tool", "Tool"},
            {"End X", kCoordinate}, {"End Y", kCoordinate}, {"End Z", kCoordinate}, {"Start X", kCoordinate},
            {"Start Y", kCoordinate}, {"Start Z", kCoordinate}}; // with what each has room for
        m_way.Clear();
        m_state.shapes.push_back(&m_way);
        const float buttonHeight = 2.5f * ImGui::GetFrameHeightWithSpacing();
        if (ImGui::BeginTable("##moveList", std::size(kColumns), kFlags, {0, -buttonHeight}))
        {
            ImGui::TableSetupScrollFreeze(0, 1);
            for (const auto& [name, widest] : kColumns)
                ImGui::TableSetupColumn(name, 0, ImGui::CalcTextSize(widest).x);
            ImGui::TableHeadersRow();
            ImGuiListClipper clipper;
            clipper.Begin(static_cast<int>(m_state.engine.GetSimulationList().GetMoveList().GetCount()));
            while (clipper.Step())
                for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i)
                    DrawRow(i);
            FollowSelection(clipper.ItemsHeight);
            ImGui::EndTable();
        }
        DrawPendingMoves();
        ImGui::SameLine(0, 2 * ImGui::GetStyle().ItemSpacing.x);
        DrawDelayedCuts();
    }

    /// Scrolls to the move that the details show when they go on to another one.
    void FollowSelection(float rowHeight)
    {
        if (std::exchange(m_lastSelected, m_state.selectedMove) == m_state.selectedMove)
            return;
        const float place = rowHeight * static_cast<float>(m_state.selectedMove);
        const float room = ImGui::GetWindowHeight() - 3 * rowHeight; // without titles and scroll bar
        if (place < ImGui::GetScrollY() || place > ImGui::GetScrollY() + room)
            ImGui::SetScrollY(std::max(place - room / 2, 0.f));
    }

    void DrawRow(std::int64_t index)
    {
        const qdvEngine& engine = m_state.engine;
        const qdvMoveList& moves = engine.GetSimulationList().GetMoveList();
        const auto last = static_cast<std::int64_t>(moves.GetCount()) - 1;
        const qdvToolMove& move = moves.GetMoveUnsafe(index);
        const bool isPending =
            static_cast<std::uint64_t>(index) >= engine.GetSimulationPlayer().GetNextMoveToSimulate();
        ImGui::TableNextRow();
        ImGui::TableNextColumn();

        constexpr float kMarkWidth = 4;
        const ImVec2 corner = ImGui::GetCursorScreenPos();
        if (move.GetParameters().isRapid)
            ImGui::GetWindowDrawList()->AddRectFilled(corner,
                {corner.x + kMarkWidth, corner.y + ImGui::GetTextLineHeight()},
                ImGui::ColorConvertFloat4ToU32(OverlayStyle::Get().rapidMoveLabel));
        ImGui::SetCursorScreenPos({corner.x + 2 * kMarkWidth, corner.y});

        ImGui::PushStyleColor(ImGuiCol_Text, GetColor(move, isPending));
        if (ImGui::Selectable(std::to_string(index).c_str(), index == std::min(m_state.selectedMove, last),
                ImGuiSelectableFlags_SpanAllColumns))
        {
            m_state.selectedMove = index;
            m_state.showsSelectedMove = true;
        }
        const bool isHovered = ImGui::IsItemHovered();
        ImGui::TableNextColumn();
        ImGui::Text("%lld", static_cast<long long>(move.GetParameters().cutToolIndex));
        DrawPlace(move.GetTrace().GetEndPosition().position);
        const Frame start = move.GetTrace().GetStartPosition();
        if (index == 0 || moves.GetMoveUnsafe(index - 1).GetTrace().GetEndPosition() != start)
            DrawPlace(start.position);
        ImGui::PopStyleColor();

        if (!isHovered)
            return;
        if (const std::string text = Describe(m_state.engine, index); !text.empty())
            ImGui::SetTooltip("%s", text.c_str());
        if (engine.HasWorkpiece())
            m_way.AddWay(move.GetTrace(), engine.GetActiveWorkpiece(), kWayColor, kWayWidth);
    }

    void DrawPendingMoves()
    {
        qdvRecordedEngine& engine = m_state.engine;
        const std::uint64_t count =
            engine.GetSimulationList().GetMoveList().GetCount() - engine.GetSimulationPlayer().GetNextMoveToSimulate();
        ImGui::BeginGroup();
        if (count == 0)
            ImGui::TextUnformatted("No buffered moves.");
        else
            ImGui::Text("Buffered moves: %llu", static_cast<unsigned long long>(count));
        ImGui::BeginDisabled(count == 0);
        if (ImGui::Button("Simulate##bufferedMoves"))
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
        ImGui::EndGroup();
    }

    void DrawDelayedCuts()
    {
        qdvRecordedEngine& engine = m_state.engine;
        const bool isDelayed =
            engine.HasWorkpiece() && qdvMoveSimulation::HasPendingPostProcessing(engine.GetActiveWorkpiece());
        ImGui::BeginGroup();
        ImGui::TextUnformatted(isDelayed ? "Delayed cuts:" : "No delayed cuts.");
        ImGui::BeginDisabled(!isDelayed);
        if (ImGui::Button("Simulate##delayedCuts"))
            m_state.tasks.push_back([&engine] { engine.OnSimulationEnded(); });
        ImGui::EndDisabled();
        ImGui::EndGroup();
    }

    PictureShapes m_way;
    std::int64_t m_lastSelected = -1;
};
} // namespace

std::unique_ptr<OverlayWindow> MakeMovesWindow(OverlayState& state)
{
    return std::make_unique<MovesWindow>(state);
}
} // namespace Verifier
