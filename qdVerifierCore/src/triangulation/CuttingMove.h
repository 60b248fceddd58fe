#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace Verifier
{
class qdvRevolvedToolElementProfileData;
class qdvToolTrace;

/// The way of a tool in one move, and the outlines of what cut there; none where that isn't known.
struct CuttingMove
{
    const qdvToolTrace* trace = nullptr;
    std::vector<const qdvRevolvedToolElementProfileData*> outlines{};
};

/// By the word for its move and part that a nail has got from its cut.
using MoveFinder = std::function<CuttingMove(std::uint32_t moveWord)>;
} // namespace Verifier
