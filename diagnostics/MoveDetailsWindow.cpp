#include "diagnostics/MoveDetailsWindow.h"

#include "diagnostics/MoveSections.h"
#include "diagnostics/OverlayStyle.h"
#include "diagnostics/ReplayedMove.h"
#include "diagnostics/SelectedMove.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include <algorithm>

namespace Verifier
{
namespace
{
struct Fact
{
    const char* label;
    bool holds;
    const ImVec4& color;
    const char* tooltip;
};

void DrawFacts(std::initializer_list<Fact> facts)
{
    for (const Fact& fact : facts)
    {
        Widgets::ShowIndicator(fact.label, fact.holds, fact.color, fact.tooltip);
        ImGui::SameLine();
    }
    ImGui::NewLine();
}

/// The caption stands in place of the value.
bool AddSlider(const char* caption, float& value)
{
    ImGui::SetNextItemWidth(-1);
    return ImGui::SliderFloat((std::string("##") + caption).c_str(), &value, 0, 1, caption,
        ImGuiSliderFlags_AlwaysClamp | ImGuiSliderFlags_NoInput);
}
} // namespace

bool MoveDetailsWindow::IsAvailable() const
{
    return m_state.selectedMove >= 0 && !m_state.engine.GetNoCutHistory() &&
           !m_state.engine.GetSimulationList().GetMoveList().IsEmpty();
}

void MoveDetailsWindow::DrawContent()
{
    const OverlayStyle& style = OverlayStyle::Get();
    const SelectedMove selected(m_state.engine, m_state.selectedMove);
    const std::uint32_t state = selected.move.GetState();
    DrawFacts({{"Rapid", selected.IsRapid(), style.rapidIndicator, "Rapid mode."},
        {"Simulated", (state & qdvToolMove::kTouched) != 0, style.simulatedIndicator, "Stock was or could be changed."},
        {"Collided", selected.move.HasCollided(), style.collidedIndicator, "Collision was detected."},
        {"SDE", (state & qdvToolMove::kTooClose) != 0, style.sdeIndicator, "Safety distance was exceeded."}});
    DrawNames(selected);
    ImGui::Separator();
    DrawPictureOptions(selected);
    ImGui::Separator();
    const bool isMilling = (state & (qdvToolMove::kTurned | qdvToolMove::kGround)) == 0;
    DrawFacts({{"Milling", isMilling, style.millingIndicator, "Milling simulation mode."},
        {"Turning", (state & qdvToolMove::kTurned) != 0, style.turningIndicator, "Turning simulation mode."},
        {"Grinding", (state & qdvToolMove::kGround) != 0, style.grindingIndicator, "Grinding simulation mode."},
        {"Stamping", (state & qdvToolMove::kInSteps) != 0, style.stampingIndicator, "Used Stamping-Technique."},
        {"Mesh", (state & qdvToolMove::kWithMesh) != 0, style.meshIndicator, "Used Mesh-Cutting method."},
        {"Additive", (state & qdvToolMove::kAdded) != 0, style.additiveIndicator, "Additive manufacturing."}});

    using namespace MoveSections;
    if (ImGui::CollapsingHeader("Tool"))
        DrawTool(selected);
    if (ImGui::CollapsingHeader("Tool-Trace"))
        DrawTrace(selected.trace);
    if (ImGui::CollapsingHeader("Simulation Results"))
        DrawResults(selected);
    m_state.shapes.push_back(&m_picture.Update(selected, ImGui::GetIO().DeltaTime));
}

void MoveDetailsWindow::DrawNames(const SelectedMove& selected)
{
    const auto last = static_cast<int>(m_state.engine.GetSimulationList().GetMoveList().GetCount()) - 1;
    int index = static_cast<int>(selected.index);
    ImGui::AlignTextToFramePadding();
    ImGui::TextUnformatted("Index:");
    ImGui::SameLine();
    ImGui::SetNextItemWidth(100);
    if (ImGui::InputInt("##index", &index, 1, 100))
        m_state.selectedMove = std::clamp(index, 0, last);

    const qdvAdditionalMoveParameters& parameters = selected.move.GetParameters();
    ImGui::Text("Number: %s", parameters.moveId < 0 ? "-" : Widgets::Format(parameters.moveId).c_str());
    if (!parameters.description.empty())
    {
        ImGui::SameLine();
        ImGui::Text("\"%s\"", parameters.description.ToUtf8().c_str());
    }
    const auto replayed = FindReplayedMove(m_state.engine, selected.index);
    if (!replayed)
        return;
    if (replayed->whyNot.empty())
        ImGui::Text("ZRB Step: %s", replayed->step.c_str());
    else
        ImGui::TextDisabled("ZRB Step: %s", replayed->whyNot.c_str());
    Widgets::ShowTooltip(replayed->text);
}

void MoveDetailsWindow::DrawPictureOptions(const SelectedMove& selected)
{
    ImGui::Checkbox("Show Tool", &m_picture.showsTool);
    if (m_picture.showsTool)
    {
        ImGui::SameLine();
        ImGui::BeginGroup();
        if (MovePicture::CanInterpolate(selected))
            DrawAnimationOptions((selected.move.GetState() & qdvToolMove::kInSteps) != 0);
        else
        {
            int isAtEnd = m_picture.toolPosition >= 0.5f;
            ImGui::SetNextItemWidth(-1);
            if (ImGui::SliderInt("##end", &isAtEnd, 0, 1, "Position (no interpolation!)", ImGuiSliderFlags_NoInput))
                m_picture.toolPosition = static_cast<float>(isAtEnd);
        }
        ImGui::EndGroup();
    }
    ImGui::Checkbox("Show Tool-Trace", &m_picture.showsWay);
    ImGui::Checkbox("Show Sweep Box", &m_picture.showsSweptBox);
}

void MoveDetailsWindow::DrawAnimationOptions(bool isStamped)
{
    constexpr float kSlowest = 1e-5f;
    constexpr float kFastest = 100;
    if (AddSlider("Position", m_picture.toolPosition))
        m_picture.isAnimated = false;
    AddSlider("Sweep Size", m_picture.sweepSize);
    AddSlider("Sweep Density", m_picture.sweepDensity);
    ImGui::Checkbox("Animate Movement", &m_picture.isAnimated);
    const float side = ImGui::GetFrameHeight();
    ImGui::SameLine();
    if (ImGui::Button("-", {side, side}))
        m_picture.animationSpeed = std::max(m_picture.animationSpeed / 2, kSlowest);
    ImGui::SameLine();
    if (ImGui::Button("+", {side, side}))
        m_picture.animationSpeed = std::min(m_picture.animationSpeed * 2, kFastest);
    ImGui::PushStyleColor(
        ImGuiCol_Text, isStamped ? OverlayStyle::Get().errorText : ImGui::GetStyleColorVec4(ImGuiCol_Text));
    ImGui::Checkbox("Show Collision-Elements (offsetted)", &m_picture.showsCollisionElements);
    ImGui::PopStyleColor();
    if (isStamped)
        Widgets::ShowTooltip(
            "Stamping cutting is quite inaccurate and usually does not correspond to the shown sweep!");
}
} // namespace Verifier
