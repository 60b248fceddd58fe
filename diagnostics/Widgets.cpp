/*
 * Draws small pieces that windows share through ImGui, and turns numbers into text. The drawing
 * functions need a current ImGui window, since their output goes into that one. They keep nothing
 * between calls.
 */
#include "diagnostics/Widgets.h"

#include "foundation/qdstring.h"

namespace Verifier::Widgets
{
void ShowIndicator(const char* label, bool isOn, const ImVec4& color, const char* tooltip, float width)
{
    const ImVec4& shown = isOn ? color : OverlayStyle::Get().offIndicator;
    ImGui::PushStyleVar(ImGuiStyleVar_FrameRounding, ImGui::GetStyle().WindowRounding);
    // The same colour for all three states, so the button doesn't react to the mouse and looks
    // like a lamp.
    for (const ImGuiCol state : {ImGuiCol_Button, ImGuiCol_ButtonHovered, ImGuiCol_ButtonActive})
        ImGui::PushStyleColor(state, shown);
    ImGui::PushStyleColor(ImGuiCol_Text, ImGui::GetStyleColorVec4(isOn ? ImGuiCol_Text : ImGuiCol_TextDisabled));
    ImGui::Button(label, {width, 0});
    // The three button colours and the text colour.
    ImGui::PopStyleColor(4);
    ImGui::PopStyleVar();
    // Must directly follow the button, since a tooltip belongs to the last item.
    ShowTooltip(tooltip);
}

void DrawFrame(const ImVec2& corner, const ImVec2& oppositeCorner, const ImVec4& color)
{
    const ImGuiStyle& style = ImGui::GetStyle();
    ImDrawList& list = *ImGui::GetWindowDrawList();
    list.AddRectFilled(corner, oppositeCorner, ImGui::ColorConvertFloat4ToU32(color), style.FrameRounding);
    if (style.FrameBorderSize > 0)
        list.AddRect(
            corner, oppositeCorner, ImGui::GetColorU32(ImGuiCol_Border), style.FrameRounding, 0, style.FrameBorderSize);
}

void ShowTooltip(const std::string& text)
{
    if (!text.empty() && ImGui::IsItemHovered(ImGuiHoveredFlags_AllowWhenDisabled))
        ImGui::SetTooltip("%s", text.c_str());
}

std::string Format(double value)
{
    constexpr std::uint16_t kDecimals = 8;
    return misc::FormatNumber(value, kDecimals, true).ToUtf8();
}
} // namespace Verifier::Widgets
