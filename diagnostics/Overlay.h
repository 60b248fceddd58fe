#pragma once

#include "diagnostics/OverlayMenu.h"

#include <chrono>
#include <cstdint>

struct ImGuiContext;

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
    Overlay(const Overlay&) = delete;
    Overlay& operator=(const Overlay&) = delete;

    /// Into the current OpenGL context; returns false when there is none. While the engine isn't idle, its windows
    /// wait.
    bool Draw(bool isEngineIdle);

    /// Into the picture of the engine.
    void DrawShapes() { m_menu.DrawShapes(); }

    /// Takes the messages of a window with their usual numbers. Returns 1 for those that were meant for the overlay.
    std::int64_t HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam);

private:
    void StartFrame();

    ImGuiContext* m_context = nullptr;
    std::chrono::steady_clock::time_point m_lastFrame = std::chrono::steady_clock::now();
    OverlayMenu m_menu;
};
} // namespace Verifier
