/*
 * Holds the colours and measures of the overlay in one constant object that all engines share. It
 * is built at the first call of Get and never changes afterwards, so threads that draw different
 * overlays can read it without a lock.
 */
#pragma once

#include <imgui.h>

namespace Verifier
{
/// How the overlays of all engines look.
struct OverlayStyle
{
    static const OverlayStyle& Get()
    {
        static const OverlayStyle style;
        return style;
    }

    // The library wants channels from 0 to 1: 255 becomes 1, and an alpha of 80 about 0.31.
    // Without an alpha the colour is opaque.
    static ImVec4 FromBytes(float red, float green, float blue, float alpha = 255)
    {
        return {red / 255, green / 255, blue / 255, alpha / 255};
    }

    ImVec4 errorText = FromBytes(220, 0, 40);

    ImVec2 mainButtonPosition{5, 5};
    // The bars of the icon are placed in proportion to this, but their thickness isn't.
    float mainButtonSize = 32;
    float mainButtonIconThickness = 3;
    // Black that covers more of the picture the more the button is used: alpha 80, 100, then 150.
    ImVec4 mainButton = FromBytes(0, 0, 0, 80);
    ImVec4 mainButtonHovered = FromBytes(0, 0, 0, 100);
    ImVec4 mainButtonActive = FromBytes(0, 0, 0, 150);
    ImVec4 mainButtonIcon = FromBytes(255, 255, 255, 220);

    ImVec4 consoleLogLine = FromBytes(255, 255, 255);
    ImVec4 consoleCommandLine = FromBytes(180, 255, 128);
    ImVec4 consoleHighlightedLine = FromBytes(255, 210, 0);
    ImVec4 consoleErrorLine = FromBytes(220, 0, 40);

    ImVec4 engagementMapBackground = FromBytes(255, 255, 255);

    ImVec4 rapidMoveLabel = FromBytes(125, 200, 255);
    ImVec4 simulatedMoveText = FromBytes(200, 255, 170);
    ImVec4 collidedMoveText = FromBytes(220, 0, 40);
    ImVec4 sdeMoveText = FromBytes(220, 0, 171);
    ImVec4 bufferedMoveText = FromBytes(128, 128, 128);

    // Of the indicators that are on. Those that mean the same share a colour.
    ImVec4 offIndicator = FromBytes(255, 255, 255, 20);
    // The first four are darker tones of the move texts above, with 140 as their largest channel:
    // 255, 200 and 125 become 140, 111 and 69.
    ImVec4 rapidIndicator = FromBytes(69, 111, 140);
    ImVec4 simulatedIndicator = FromBytes(110, 140, 93);
    ImVec4 collidedIndicator = FromBytes(140, 0, 26);
    ImVec4 sdeIndicator = FromBytes(140, 0, 109);
    ImVec4 millingIndicator = FromBytes(140, 115, 55);
    ImVec4 turningIndicator = FromBytes(55, 81, 140);
    ImVec4 grindingIndicator = FromBytes(101, 140, 55);
    ImVec4 stampingIndicator = FromBytes(140, 81, 55);
    ImVec4 meshIndicator = FromBytes(101, 55, 140);
    ImVec4 additiveIndicator = FromBytes(108, 138, 180);
    ImVec4 holesIndicator = FromBytes(128, 128, 128);
    ImVec4 sttIndicator = FromBytes(128, 128, 128);
    ImVec4 unsureIndicator = FromBytes(128, 128, 128);
};
} // namespace Verifier
