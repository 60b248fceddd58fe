#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Verifier
{
class qdvRecordedEngine;

/// How the replay of a log came to a move.
struct ReplayedMove
{
    std::string step = "-"; ///< its number, if one brought the move
    std::string text;       ///< of the step, in several lines
    std::string whyNot;     ///< what to do to get to know all that
};

/// None when the engine has replayed nothing.
std::optional<ReplayedMove> FindReplayedMove(qdvRecordedEngine& engine, std::int64_t move);
} // namespace Verifier
