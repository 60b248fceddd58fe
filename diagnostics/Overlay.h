#pragma once

#include "diagnostics/OverlayMenu.h"

#include <chrono>
#include <cstdint>
#include <memory>

struct ImGuiContext;

namespace Verifier
{
/// The windows of one engine, drawn over the host's picture, and what the host hands them of its user's doing.
class Overlay
{
public:
    explicit Overlay(qdvEngine& engine);
    ~Overlay();
    Overlay(const Overlay&) = delete;
    Overlay& operator=(const Overlay&) = delete;

    /// Into the current OpenGL context; returns false when there is none.
    bool Draw();

    /// Takes the messages of a window with their usual numbers. Returns 1 for those that were meant for the overlay.
    std::int64_t HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam);

private:
    void StartFrame();

    ImGuiContext* m_context;
    bool m_hasRenderer = false;
    std::chrono::steady_clock::time_point m_lastFrame = std::chrono::steady_clock::now();
    OverlayMenu m_menu;
};
} // namespace Verifier
