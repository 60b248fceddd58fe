#pragma once

#include "diagnostics/OverlayStyle.h"

#include <imgui.h>

#include <string>

/// What several windows are made of.
namespace Verifier::Widgets
{
/// A lamp: in its colour when it is on. Without a width it is as wide as the label.
void ShowIndicator(const char* label, bool isOn, const ImVec4& color, const char* tooltip, float width = 0);

void DrawFrame(const ImVec2& corner, const ImVec2& oppositeCorner, const ImVec4& color);

/// Of the last item, while the mouse is over it. The text is no format.
void ShowTooltip(const std::string& text);

/// As short as eight decimals allow.
std::string Format(double value);
} // namespace Verifier::Widgets
