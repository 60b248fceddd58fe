#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace Verifier
{
class qdvEngine;

/// What the windows of an overlay have in common.
struct OverlayState
{
    qdvEngine& engine;

    /// What was clicked. It is done after the frame, so that a failure can't leave one half drawn.
    std::vector<std::function<void()>> tasks;

    std::int64_t selectedMove = -1;
    bool showsMove = false;
};
} // namespace Verifier
