#pragma once

#include <cstdint>
#include <functional>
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
} // namespace Verifier
