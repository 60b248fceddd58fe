#pragma once

#include "diagnostics/OverlayWindow.h"

#include <string>
#include <vector>

namespace Verifier
{
/// Shows what the library last told its user, like the settings that a settings file asks for. Overlays open it by
/// themselves.
class MessagesWindow final : public OverlayWindow
{
public:
    explicit MessagesWindow(OverlayState& state) : OverlayWindow(state, "Message", 600) {}

    /// Lets these windows have the messages of this process, besides the debugger output.
    static void TakeMessages();

private:
    void DrawContent() override;
    bool TakeNews() override;
    bool NeedsEngine() const override { return false; }
    bool ClosesOnEscape() const override { return true; }

    std::vector<std::string> m_lines;
    int m_selectedLine = -1;
};
} // namespace Verifier
