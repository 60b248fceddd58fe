#pragma once

#include "diagnostics/Console.h"
#include "diagnostics/EngagementMapWindow.h"
#include "diagnostics/MessagesWindow.h"

#include <string>

namespace Verifier
{
/// A button in the corner of the picture, the menus behind it, and the windows that they open.
class OverlayMenu
{
public:
    explicit OverlayMenu(qdvRecordedEngine& engine) : m_state{engine} {}

    /// One frame. What can't be drawn ends it, and a message tells why.
    void Draw(bool isEngineIdle);

    /// A frame with nothing else.
    void DrawEngagementMap();

    /// Between two frames, while no call of the host is at work.
    void DoWhatWasAsked();

    /// Into the picture of the engine: what the last frame has added to it.
    void DrawShapes();

private:
    /// Returns whether nothing was thrown. Otherwise a message tells what.
    bool Try(const std::function<void()>& work);

    void TryToDraw(const std::function<void()>& windows);
    void DrawAll();
    void DrawButton();
    void DrawMainMenu();
    void AddWindowItem(const char* label, OverlayWindow& window, const char* whyNot = "");
    void AddSimulationItems();
    void AddStockItems();
    void AddRenderingItems();
    void AddReplayItems();
    void DrawQuestion();
    void DrawMessage();
    void ShowMessage(const std::string& title, const std::string& text);

    OverlayState m_state;
    Console m_console{m_state};
    MessagesWindow m_messages{m_state};
    const std::unique_ptr<OverlayWindow> m_replayMemory = MakeReplayMemoryWindow(m_state);
    const std::unique_ptr<OverlayWindow> m_engagementAngles = MakeEngagementAnglesWindow(m_state);
    EngagementMapWindow m_engagementMap{m_state};
    const std::unique_ptr<OverlayWindow> m_moves = MakeMovesWindow(m_state);
    const std::unique_ptr<OverlayWindow> m_moveDetails = MakeMoveDetailsWindow(m_state);
    const std::unique_ptr<OverlayWindow> m_stockClip = MakeStockClipWindow(m_state);

    bool m_asksToReset = false;
    std::string m_title; ///< of the message
    std::string m_message;
};
} // namespace Verifier
