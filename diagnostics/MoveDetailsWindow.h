#pragma once

#include "diagnostics/MovePicture.h"
#include "diagnostics/OverlayWindow.h"

#include <utility>

namespace Verifier
{
/// Tells all about the selected move, and shows it in the picture.
class MoveDetailsWindow final : public OverlayWindow
{
public:
    /// Beside the list of moves.
    explicit MoveDetailsWindow(OverlayState& state) : OverlayWindow(state, "Move Details", 0, kLeft + kWidth + 10) {}

    /// Once a move was selected.
    bool IsAvailable() const override;

private:
    void DrawContent() override;
    bool TakeNews() override { return std::exchange(m_state.showsSelectedMove, false); }
    void DrawNames(const SelectedMove& selected);
    void DrawPictureOptions(const SelectedMove& selected);
    void DrawAnimationOptions(bool isStamped);

    MovePicture m_picture;
};
} // namespace Verifier
