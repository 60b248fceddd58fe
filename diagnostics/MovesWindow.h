#pragma once

#include "diagnostics/OverlayWindow.h"
#include "diagnostics/PictureShapes.h"

namespace Verifier
{
/// Lists the moves of the simulation, and lets those that wait be simulated. The way of the tool on the move below the
/// mouse shows in the picture.
class MovesWindow final : public OverlayWindow
{
public:
    explicit MovesWindow(OverlayState& state) : OverlayWindow(state, "Moves", 600) {}

    bool IsAvailable() const override;

private:
    void DrawContent() override;
    void DrawRow(std::int64_t index);
    void DrawPendingMoves();
    void DrawDelayedCuts();

    PictureShapes m_way;
};
} // namespace Verifier
