#pragma once

#include "diagnostics/OverlayWindow.h"

namespace Verifier
{
/// Changes how the overlays of this process look, until it ends.
class StyleWindow final : public OverlayWindow
{
public:
    explicit StyleWindow(OverlayState& state) : OverlayWindow(state, "Customization", 0) {}

private:
    void DrawContent() override;
    bool NeedsEngine() const override { return false; }
};
} // namespace Verifier
