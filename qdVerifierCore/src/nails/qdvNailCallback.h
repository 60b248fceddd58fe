#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <cstdint>

namespace MATH
{
template <class T>
struct Frame;
}

namespace Verifier
{
class NailDirection;
class qdvInterpolationInterval;

enum class qdvNailChangeKind : std::uint32_t
{
    PointMoves,  ///< an interval of material is clipped at one end
    NailLowered, ///< the top of a three-axis nail comes down
    IntervalRemoved,
    IntervalSplit,
    WouldLoseLowerPart, ///< this and the rest: found by a check that changes nothing
    WouldLoseUpperPart,
    WouldBeRemoved,
    WouldBeSplit
};

/// A stretch of one nail that changes, and the surface at its ends as it was.
struct qdvNailChange
{
    float from; ///< where a point was that moves
    float to;   ///< where it is now, which may be lower
    const qdvVertexData* fromData;
    const qdvVertexData* toData;
    qdvNailChangeKind kind;
};

/// Follows a move through the simulation, down to every nail that it changes, for whoever measures engagement or
/// collisions. Its operations come in the order in which they are declared, and delayed cuts in between, all on one
/// thread. They do nothing unless somebody wants them.
class qdvAbstractNailCallback
{
public:
    virtual ~qdvAbstractNailCallback() = default;

    virtual void BeginMoves(std::uint64_t count) {}
    virtual void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace)
    {
    }
    virtual void BeginToolElement(
        std::uint32_t elementId, std::int32_t elementType, const VerifierUtil::qdvToolElementBehavior& behavior)
    {
    }

    /// Whether `NailChanged` is wanted; without it cuts are faster.
    virtual bool NeedsNails() const { return false; }

    virtual void BeginSegment(
        const qdvInterpolationInterval& interval, const MATH::Frame<float>& start, const MATH::Frame<float>& end)
    {
    }

    /// The nail (i, j) of the direction's board is about to change. What the second change tells depends on the kind of
    /// the first; it is mostly the same.
    virtual void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction,
        const qdvNailChange& first, const qdvNailChange& second)
    {
    }

    /// What a cut of an earlier move changes, which has waited until now, comes between these two.
    virtual void BeginDelayedCut(const qdvToolMove& move) {}
    virtual void EndDelayedCut() {}

    virtual void EndMove() {}
};
} // namespace Verifier
