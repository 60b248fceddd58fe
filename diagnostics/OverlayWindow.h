#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Verifier
{
class PictureShapes;
class qdvRecordedEngine;

/// What the windows of an overlay have in common.
struct OverlayState
{
    qdvRecordedEngine& engine;

    /// Whether the engine can be looked at during this frame: no call of the host is at work.
    bool isEngineIdle = true;

    /// What was clicked that concerns the engine. It is done between two frames, when no call is at work.
    std::vector<std::function<void()>> tasks{};

    std::int64_t selectedMove = -1; ///< may lie behind the last one
    bool showsSelectedMove = false; ///< since it was clicked

    /// What pictures of the engine show besides the simulation until it can be looked at again.
    std::vector<const PictureShapes*> shapes{};
};

/// A window of an overlay, which the user opens and closes.
class OverlayWindow
{
public:
    /// The height counts when the window opens for the first time. With 0 it always fits the content.
    OverlayWindow(OverlayState& state, const char* title, float height)
        : m_state(state), m_title(title), m_height(height)
    {
    }
    virtual ~OverlayWindow() = default;

    /// Whether it has something to show. An open window waits for that.
    virtual bool IsAvailable() const { return true; }

    void Draw();

    bool isOpen = false;

protected:
    virtual void DrawContent() = 0;

    /// The others show what they have even while a call of the host is at work.
    virtual bool ClosesOnEscape() const { return false; }
    virtual bool NeedsEngine() const { return true; }

    /// Whether there is something new since the last call for which it opens by itself.
    virtual bool TakeNews() { return false; }

    OverlayState& m_state;

private:
    void PlaceNext() const;

    const char* m_title;
    float m_height;
};

// These windows are only opened from the menu. Their source files say what they show.
std::unique_ptr<OverlayWindow> MakeEngagementAnglesWindow(OverlayState& state);
std::unique_ptr<OverlayWindow> MakeMoveDetailsWindow(OverlayState& state);
std::unique_ptr<OverlayWindow> MakeMovesWindow(OverlayState& state);
std::unique_ptr<OverlayWindow> MakeReplayMemoryWindow(OverlayState& state);
std::unique_ptr<OverlayWindow> MakeStockClipWindow(OverlayState& state);
} // namespace Verifier
