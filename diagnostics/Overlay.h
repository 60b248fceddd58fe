#pragma once

#include "diagnostics/OverlayMenu.h"

#include <imgui.h>

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>

namespace Verifier
{
/// The windows of one engine, drawn over the host's picture, and what the host hands them of its user's doing.
///
/// Engines may have their overlays drawn by several threads, and beside windows that the host draws with the same
/// library.
class Overlay
{
public:
    explicit Overlay(qdvRecordedEngine& engine);
    ~Overlay();
    Overlay& operator=(Overlay&&) = delete;

    /// Into the current OpenGL context; returns false when there is none. While the engine is busy for a moment, the
    /// last frame stays, and what the user does waits.
    bool Draw(bool isEngineIdle);

    /// Into the corner of the engine's picture, in place of all windows.
    void DrawEngagementMap();

    /// Into the picture of the engine, once for every frame.
    void DrawShapes();

    /// Takes the messages of a window with their usual numbers; the next frames answer them. Returns 1 for those that
    /// were meant for the overlay.
    std::int64_t HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam);

private:
    using Clock = std::chrono::steady_clock;

    enum class EventKind
    {
        Press, ///< or release
        Letter,
        Movement,
        Wheel
    };
    struct Event
    {
        EventKind kind;
        std::function<void(ImGuiIO&)> tell;
    };

    void Show(const std::function<void()>& drawFrame);
    void DrawFrame(const std::function<void()>& drawWindows);
    void TakeEvents();
    std::int64_t Press(std::uint64_t key, bool isDown, bool isForOverlay);

    ImGuiContext* m_context = nullptr;
    Clock::time_point m_lastFrame = Clock::now();
    Clock::time_point m_lastIdleFrame; ///< when the engine could be looked at last
    std::deque<Event> m_events;        ///< that no frame has answered yet
    ImVec2 m_mouse;
    std::map<std::uint64_t, bool> m_downKeys; ///< and mouse buttons, and whether that was meant for the overlay
    std::atomic<bool> m_hasNewFrame = false;  ///< since the last picture of the engine
    OverlayMenu m_menu;
};
} // namespace Verifier
