#include "diagnostics/MovePicture.h"
#include "diagnostics/OverlayWindow.h"
#include "diagnostics/ReplayedMove.h"
#include "diagnostics/SelectedMove.h"
#include "diagnostics/SettingItems.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;
using Vector = qdvToolTrace::Vector;
using Behavior = VerifierUtil::qdvToolElementBehavior;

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

constexpr double kDegrees = 180 / std::numbers::pi;

/// From the top of the tool to its tip.
constexpr std::pair<const char*, qdvToolElementType> kParts[] = {{"Holder", qdvToolElementType::Holder},
    {"Arbor", qdvToolElementType::Arbor}, {"Shaft", qdvToolElementType::Shaft}, {"Flute", qdvToolElementType::Flute}};

std::string FormatUnlessZero(float value)
{
    return value == 0 ? "-" : Widgets::Format(value);
}

void DrawVector(const char* name, const Vector& vector)
{
    ImGui::Text("%s: (%f, %f, %f)", name, vector.x, vector.y, vector.z);
}

/// How far the tool turns about its own axis, from 0 to 360 degrees.
double GetRoll(const Frame& start, const Frame& end)
{
    constexpr double kNoRoll = 1e-4; // what rounding may leave, in degrees
    const Vector axis = start.GetAxis();
    const auto tiltBack = MATH::Quaternion<float>::FromVectorToVector(end.GetAxis(), axis);
    const Vector from = start.rotation.Rotate({1, 0, 0});
    const Vector to = tiltBack.Rotate(end.rotation.Rotate({1, 0, 0}));
    const double angle = std::atan2(Dot(Cross(from, to), axis), Dot(from, to)) * kDegrees;
    return angle < -kNoRoll ? angle + 360 : std::max(angle, 0.);
}

void DrawGeometry(const char* type, const qdvToolTrace& trace)
{
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    ImGui::Text("Type: %s", type);
    ImGui::Spacing();
    DrawVector("Start Position", start.position);
    DrawVector("End Position", end.position);
    ImGui::Spacing();
    DrawVector("Start Orientation", start.GetAxis());
    DrawVector("End Orientation", end.GetAxis());
    ImGui::Text("Roll: %s", Widgets::Format(GetRoll(start, end)).c_str());
}

void DrawThread(const qdvThreadToolTrace::Data& thread)
{
    constexpr const char* kAxes[] = {"X", "Y", "Z"};
    const auto format = [&](double angle)
    { return thread.hasSpindleAngles ? Widgets::Format(angle * kDegrees) : std::string("-"); };
    ImGui::Spacing();
    DrawVector("Start Position (world)", thread.machineStart.position);
    DrawVector("End Position (world)", thread.machineEnd.position);
    ImGui::Spacing();
    DrawVector("Start Orientation (world)", thread.machineStart.GetAxis());
    DrawVector("End Orientation (world)", thread.machineEnd.GetAxis());
    ImGui::Spacing();
    ImGui::Text("Start Spindle Position: %s", format(thread.startSpindleAngle).c_str());
    ImGui::Text("End Spindle Position: %s", format(thread.endSpindleAngle).c_str());
    ImGui::Spacing();
    ImGui::Text("Spindle Axis: %s", kAxes[thread.spindleAxis]);
}

void DrawBehavior(const Behavior& behavior)
{
    const OverlayStyle& style = OverlayStyle::Get();
    const Fact switches[] = {
        {"Cut", behavior.RemovesMaterial, style.millingIndicator, "Cutting: tool-element changes the stock."},
        {"CC", behavior.IsCollisionChecked, style.collidedIndicator,
            "Collision Check: tool-element signals a collision."},
        {"RCR", behavior.RapidCollisionReportSuppressed, style.rapidIndicator,
            "Rapid Collision Report Suppressed: rapid collision is no longer signaled"},
        {"SH", behavior.SimulateHoles, style.holesIndicator, "Simulate Holes"},
        {"STT", behavior.SimulateThicknessInTurning, style.sttIndicator, "Simulate Thickness in Turning"},
        {"SD", behavior.IsSafetyDistanceChecked, style.sdeIndicator, "Safety Distance Check"},
        {"Add", behavior.AddMaterial, style.additiveIndicator, "Add Material"},
    };
    const float width = 2 * ImGui::GetStyle().FramePadding.x + ImGui::CalcTextSize("XXX").x;
    for (const auto& [label, isOn, color, tooltip] : switches)
    {
        ImGui::TableNextColumn();
        Widgets::ShowIndicator(label, isOn, color, tooltip, width);
    }
}

void DrawText(const std::string& text, bool isEnabled = true)
{
    ImGui::BeginDisabled(!isEnabled);
    ImGui::TextUnformatted(text.c_str());
    ImGui::EndDisabled();
}

// What the details show in their collapsing sections.

/// What each part of the tool was to do, and how near it may come to the material.
void DrawTool(const SelectedMove& selected)
{
    constexpr int kColumns = 10;
    const bool isRapid = selected.IsRapid();
    const auto& tolerances = selected.parameters.collisionTolerances;
    ImGui::Text("Index: %lld", static_cast<long long>(selected.move.GetParameters().cutToolIndex));
    ImGui::Text("Number: %d", selected.engine.GetSimulationList().GetCustomToolId(selected.move.GetParameters()));
    if (ImGui::BeginTable("##parts", kColumns, ImGuiTableFlags_SizingFixedFit))
    {
        ImGui::TableNextRow();
        ImGui::TableSetColumnIndex(kColumns - 2);
        ImGui::TextUnformatted("CT");
        Widgets::ShowTooltip("Collision Tolerance");
        ImGui::TableNextColumn();
        ImGui::TextUnformatted("SD");
        Widgets::ShowTooltip("Safety Distance");
        for (const auto& [name, part] : kParts)
        {
            const Behavior& behavior = GetToolElementBehavior(selected.behavior, part);
            const float tolerance = qdvCollisionHandling::GetToolElementCollisionTolerance(part, tolerances);
            ImGui::PushID(name);
            ImGui::TableNextRow();
            ImGui::TableNextColumn();
            ImGui::AlignTextToFramePadding();
            ImGui::TextUnformatted(name);
            DrawBehavior(behavior);
            ImGui::TableNextColumn();
            DrawText(FormatUnlessZero(isRapid || !behavior.IsCollisionChecked ? 0 : tolerance), !isRapid);
            ImGui::TableNextColumn();
            DrawText(FormatUnlessZero(selected.parameters.safetyDistances.GetForToolElement(part)));
            ImGui::PopID();
        }
        ImGui::EndTable();
    }
    DrawText("Cutting Tolerance: " + FormatUnlessZero(selected.parameters.cuttingTolerance));
    DrawText("Rapid Collision Tolerance: " + FormatUnlessZero(isRapid ? tolerances.m_rapid : 0), isRapid);
    const std::string acceleration = FormatUnlessZero(isRapid ? tolerances.m_rapidAcceleration : 0); // holds for both
    DrawText("Rapid Acceleration / Retraction: " + acceleration + " / " + acceleration, isRapid);
}

void DrawTrace(const qdvToolTrace& trace)
{
    VisitToolTrace(
        trace, [](const qdvGeneralLinearToolTrace& linear) { DrawGeometry("Linear", linear); },
        [](const qdvRevolvedLinearToolTrace& linear) { DrawGeometry("Linear (revolved)", linear); },
        [](const qdvHelixToolTrace& helix) { DrawGeometry("Helix", helix); },
        [](const qdvTwoPointHelixToolTrace& helix) { DrawGeometry("Helix (2-point)", helix); },
        [](const qdvOldThreadToolTrace& thread)
        {
            DrawGeometry("Thread (deprecated)", thread);
            ImGui::Spacing();
            ImGui::Text("Pitch: %f", thread.GetPitch());
            ImGui::Text("Offset: %f", thread.GetOffset());
        },
        [](const qdvThreadToolTrace& thread)
        {
            DrawGeometry("Thread", thread);
            DrawThread(thread.GetData());
        });
}

/// What the simulation of the move told.
void DrawResults(const SelectedMove& selected)
{
    constexpr const char* kSetting = "DebugVerificationResults";
    const OverlayStyle& style = OverlayStyle::Get();
    if (!selected.result)
    {
        if (qdDebugSettings::GetDebugVerificationResults())
            return ImGui::TextUnformatted("Please restart the simulation.");
        ImGui::TextUnformatted("You need to enable logging of simulation-results\nand restart the simulation.");
        if (ImGui::Button("Enable", {80, 0}))
            SettingItems::Set(kSetting, 1);
        else
            SettingItems::ShowTooltip(kSetting, 1);
        return;
    }

    const VerifierUtil::VerificationResult& result = *selected.result;
    const auto show = [&](const char* label, const char* unsureLabel, bool isOn, bool isUnsure, const ImVec4& color,
                          const char* tooltip, const char* unsureTooltip)
    {
        if (isUnsure)
            Widgets::ShowIndicator(unsureLabel, true, style.unsureIndicator, unsureTooltip);
        else
            Widgets::ShowIndicator(label, isOn, color, tooltip);
        ImGui::SameLine();
    };
    show("Removed", "Removed?", result.removedMaterial, result.maybeCutting, style.simulatedIndicator,
        "Material has been removed.", "Material could be removed.");
    show("Added", "Added?", result.addedMaterial, result.maybeCutting, style.additiveIndicator,
        "Material has been added.", "Material could be added.");
    ImGui::NewLine();
    for (const auto& [name, part] : kParts)
    {
        ImGui::PushID(name);
        ImGui::AlignTextToFramePadding();
        ImGui::Text("%-6s", name);
        ImGui::SameLine();
        show("Collided", "Collided?", selected.HasCollided(part), result.maybeCollision, style.collidedIndicator,
            "Tool-element signals a collision.", "Tool-element could signal a collision.");
        Widgets::ShowIndicator("SDE", result.collisionFlags & result.FluteProximity << ToIndex(part),
            style.sdeIndicator, "Safety distance was exceeded.");
        ImGui::PopID();
    }
}

/// Tells all about the selected move, and shows it in the picture.
class MoveDetailsWindow final : public OverlayWindow
{
public:
    explicit MoveDetailsWindow(OverlayState& state) : OverlayWindow(state, "Move Details", 0) {}

    /// Once a move was selected.
    bool IsAvailable() const override
    {
        return m_state.selectedMove >= 0 && !m_state.engine.GetNoCutHistory() &&
               !m_state.engine.GetSimulationList().GetMoveList().IsEmpty();
    }

private:
    void DrawContent() override
    {
        const OverlayStyle& style = OverlayStyle::Get();
        const SelectedMove selected(m_state.engine, m_state.selectedMove);
        const std::uint32_t state = selected.move.GetState();
        DrawFacts({{"Rapid", selected.IsRapid(), style.rapidIndicator, "Rapid mode."},
            {"Simulated", (state & qdvToolMove::Touched) != 0, style.simulatedIndicator,
                "Stock was or could be changed."},
            {"Collided", selected.move.HasCollided(), style.collidedIndicator, "Collision was detected."},
            {"SDE", (state & qdvToolMove::TooClose) != 0, style.sdeIndicator, "Safety distance was exceeded."}});
        DrawNames(selected);
        ImGui::Separator();
        DrawPictureOptions(selected);
        ImGui::Separator();
        const bool isMilling = (state & (qdvToolMove::Turned | qdvToolMove::Ground)) == 0;
        DrawFacts({{"Milling", isMilling, style.millingIndicator, "Milling simulation mode."},
            {"Turning", (state & qdvToolMove::Turned) != 0, style.turningIndicator, "Turning simulation mode."},
            {"Grinding", (state & qdvToolMove::Ground) != 0, style.grindingIndicator, "Grinding simulation mode."},
            {"Stamping", (state & qdvToolMove::InSteps) != 0, style.stampingIndicator, "Used Stamping-Technique."},
            {"Mesh", (state & qdvToolMove::WithMesh) != 0, style.meshIndicator, "Used Mesh-Cutting method."},
            {"Additive", (state & qdvToolMove::Added) != 0, style.additiveIndicator, "Additive manufacturing."}});

        if (ImGui::CollapsingHeader("Tool"))
            DrawTool(selected);
        if (ImGui::CollapsingHeader("Tool-Trace"))
            DrawTrace(selected.trace);
        if (ImGui::CollapsingHeader("Simulation Results"))
            DrawResults(selected);
        m_state.shapes.push_back(&m_picture.Update(selected, ImGui::GetIO().DeltaTime));
    }

    bool TakeNews() override { return std::exchange(m_state.showsSelectedMove, false); }
    void DrawNames(const SelectedMove& selected)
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

    void DrawPictureOptions(const SelectedMove& selected)
    {
        ImGui::Checkbox("Show Tool", &m_picture.showsTool);
        if (m_picture.showsTool)
        {
            ImGui::SameLine();
            ImGui::BeginGroup();
            if (MovePicture::CanInterpolate(selected))
                DrawAnimationOptions((selected.move.GetState() & qdvToolMove::InSteps) != 0);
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

    void DrawAnimationOptions(bool isStamped)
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

    MovePicture m_picture;
};
} // namespace

std::unique_ptr<OverlayWindow> MakeMoveDetailsWindow(OverlayState& state)
{
    return std::make_unique<MoveDetailsWindow>(state);
}
} // namespace Verifier
