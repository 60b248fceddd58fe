#pragma once

#include "diagnostics/OverlayWindow.h"

#include <imgui.h>

namespace Verifier
{
/// Shows where the last move's tool met the material. The surface of the tool is unrolled into a plane: the direction
/// of motion is in the middle, the tip at the bottom. The mouse moves the map and zooms.
///
/// With the setting DebugEngagementProjection contacts that go on in the next piece of the profile are linked, and with
/// DebugEngagementResults there are boxes around them, as EngagementResultsAlgorithm wants them.
class EngagementMapWindow final : public OverlayWindow
{
public:
    explicit EngagementMapWindow(OverlayState& state) : OverlayWindow(state, "Engagement Map", 600) {}

    /// While the host has the engagement of its moves tracked.
    bool IsAvailable() const override;

    /// Of the picture, without anything to click on.
    void DrawInCorner();

private:
    /// Where the map lies on the screen.
    struct View
    {
        ImVec2 origin; ///< of what the pan brings to the middle of the bottom
        ImVec2 pan;
        float scale; ///< pixels for a unit of the map

        ImVec2 ToScreen(float x, float y) const
        {
            return {origin.x + (x - pan.x) * scale, origin.y - (y - pan.y) * scale};
        }
        ImVec2 ToMap(const ImVec2& place) const
        {
            return {pan.x + (place.x - origin.x) / scale, pan.y + (origin.y - place.y) / scale};
        }
    };

    void DrawContent() override;
    void DrawMap(float height);

    /// What the mouse does to the last item moves the map. The scale is that without zoom.
    View MoveView(const ImVec2& origin, float scale);

    ImVec2 m_pan{0, 0}; ///< in units of the map
    float m_zoom = 1;
};
} // namespace Verifier
