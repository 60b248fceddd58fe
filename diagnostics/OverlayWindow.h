#pragma once

#include "diagnostics/OverlayState.h"

namespace Verifier
{
/// A window of an overlay, which the user opens and closes.
class OverlayWindow
{
public:
    /// The height counts when the window opens for the first time; with 0 it fits the content.
    OverlayWindow(OverlayState& state, const char* title, float height)
        : m_state(state), m_title(title), m_height(height)
    {
    }
    virtual ~OverlayWindow() = default;

    /// Whether it has something to show. An open window waits for that.
    virtual bool IsAvailable() const { return true; }

    void Draw(bool& isOpen);

protected:
    virtual void DrawContent() = 0;

    /// The others show what they have even while a call of the host is at work.
    virtual bool ClosesOnEscape() const { return false; }
    virtual bool NeedsEngine() const { return true; }

    OverlayState& m_state;

private:
    const char* m_title;
    float m_height;
};
} // namespace Verifier
