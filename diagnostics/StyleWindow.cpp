/*
 * Offers editors for the colours and sizes in OverlayStyle. Tables pair a label with a pointer to
 * a member of the style, and EditColors and EditTextColors run through such a table, so a further
 * colour in a group needs just a row. The widgets write straight into the object that
 * OverlayStyle::Get returns, with no step to apply or undo a change.
 */
#include "diagnostics/OverlayStyle.h"
#include "diagnostics/OverlayWindow.h"
#include "diagnostics/Widgets.h"

#include <span>

namespace Verifier
{
namespace
{
struct Color
{
    // Also the ImGui ID of the editor. The headers open no ID scope of their own, so a label has
    // to be unique in the whole window.
    const char* label;
    // Names a member, not an object; it is joined with the style when used.
    ImVec4 OverlayStyle::*color;
};

constexpr Color kGeneral[] = {{"Error Text", &OverlayStyle::errorText}};
constexpr Color kButton[] = {{"Button", &OverlayStyle::mainButton},
    {"Hovered Button", &OverlayStyle::mainButtonHovered}, {"Active Button", &OverlayStyle::mainButtonActive},
    {"Icon", &OverlayStyle::mainButtonIcon}};
constexpr Color kLines[] = {{"Log Line", &OverlayStyle::consoleLogLine},
    {"Command Line", &OverlayStyle::consoleCommandLine}, {"Highlighted Line", &OverlayStyle::consoleHighlightedLine},
    {"Error or Warning Line", &OverlayStyle::consoleErrorLine}};
constexpr Color kMoves[] = {{"Simulated Move Text", &OverlayStyle::simulatedMoveText},
    {"Collided Move Text", &OverlayStyle::collidedMoveText}, {"SDE Move Text", &OverlayStyle::sdeMoveText},
    {"Buffered Move Text", &OverlayStyle::bufferedMoveText}};
constexpr Color kIndicators[] = {{"Rapid", &OverlayStyle::rapidIndicator},
    {"Simulated", &OverlayStyle::simulatedIndicator}, {"Collided", &OverlayStyle::collidedIndicator},
    {"SDE", &OverlayStyle::sdeIndicator}, {"Milling", &OverlayStyle::millingIndicator},
    {"Turning", &OverlayStyle::turningIndicator}, {"Grinding", &OverlayStyle::grindingIndicator},
    {"Stamping", &OverlayStyle::stampingIndicator}, {"Mesh", &OverlayStyle::meshIndicator},
    {"Additive", &OverlayStyle::additiveIndicator}, {"SH", &OverlayStyle::holesIndicator},
    {"STT", &OverlayStyle::sttIndicator}, {"Unsure", &OverlayStyle::unsureIndicator},
    {"Off", &OverlayStyle::offIndicator}};

void EditColors(std::span<const Color> colors)
{
    // ColorEdit4 wants four floats in a row, which the address of x gives, as ImVec4 holds x, y, z
    // and w.
    for (const auto& [label, color] : colors)
        ImGui::ColorEdit4(label, &(OverlayStyle::Get().*color).x);
}

/// Each in its colour.
void EditTextColors(std::span<const Color> colors)
{
    // The label goes through "%s" so that it isn't read as a format.
    for (const auto& [label, color] : colors)
        ImGui::TextColored(OverlayStyle::Get().*color, "%s", label);
    EditColors(colors);
}

/// Changes how the overlays of this process look, until it ends.
class StyleWindow final : public OverlayWindow
{
public:
    explicit StyleWindow(OverlayState& state) : OverlayWindow(state, "Customization", 0) {}

private:
    void DrawContent() override
    {
        OverlayStyle& style = OverlayStyle::Get();
        if (ImGui::CollapsingHeader("General"))
            EditTextColors(kGeneral);
        if (ImGui::CollapsingHeader("Main Menu"))
        {
            // Equal bounds mean no limit to ImGui, so the position isn't restricted here.
            ImGui::DragFloat2("Position", &style.mainButtonPosition.x, 1, 0, 0, "%.0f");
            // Clamped for typed numbers too: 500 becomes 100.
            ImGui::DragFloat("Button Size", &style.mainButtonSize, 1, 1, 100, "%.0f", ImGuiSliderFlags_AlwaysClamp);
            ImGui::DragFloat("Button Icon Thickness", &style.mainButtonIconThickness, 1, 1, 10, "%.0f",
                ImGuiSliderFlags_AlwaysClamp);
            EditColors(kButton);
        }
        if (ImGui::CollapsingHeader("Console"))
            EditTextColors(kLines);
        if (ImGui::CollapsingHeader("Moves"))
        {
            EditTextColors(kMoves);
            ImGui::ColorEdit4("Rapid Move Label", &style.rapidMoveLabel.x);
            for (const auto& [label, color] : kIndicators)
            {
                Widgets::ShowIndicator(label, true, style.*color, "");
                // Keeps the indicators in one row; NewLine then ends it, so that the editors start
                // below.
                ImGui::SameLine();
            }
            ImGui::NewLine();
            EditColors(kIndicators);
        }
    }

    // The style doesn't depend on the engine, so the window can be drawn while a call of the host
    // is at work.
    bool NeedsEngine() const override { return false; }
};
} // namespace

std::unique_ptr<OverlayWindow> MakeStyleWindow(OverlayState& state)
{
    return std::make_unique<StyleWindow>(state);
}
} // namespace Verifier
