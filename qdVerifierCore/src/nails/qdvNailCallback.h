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
    NailLowered, ///< a nail of a height field gets lower
    IntervalRemoved,
    IntervalSplit,
    WouldLoseLowerPart, ///< this and all others below: found by a check, which changes nothing
    WouldLoseUpperPart,
    WouldBeRemoved,
    WouldBeSplit
};

/// An interval of a nail that changes, with the surface data at its ends before the change.
struct qdvNailChange
{
    float from; ///< lower end of the interval; for `PointMoves` the old height of the point
    float to;   ///< upper end of the interval; for `PointMoves` its new height, which may be lower
    const qdvVertexData* fromData;
    const qdvVertexData* toData;
    qdvNailChangeKind kind;
};

/// Is called while a move is simulated, down to each nail that changes, to measure engagement or collisions. The
/// functions are called in the order in which they are declared here, all on the same thread. Override those that you
/// need.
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

    /// Whether `NailChanged` must be called. Cuts are faster without it.
    virtual bool NeedsNails() const { return false; }

    virtual void BeginSegment(
        const qdvInterpolationInterval& interval, const MATH::Frame<float>& start, const MATH::Frame<float>& end)
    {
    }

    /// Called before the nail (i, j) changes on the board with this direction. For cuts, `first` and `second` are the
    /// same. For checks, `first` is the interval of material, and `second` the part of it that would change.
    virtual void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction,
        const qdvNailChange& first, const qdvNailChange& second)
    {
    }

    /// Between these two calls, nails change by an earlier move: its cut was delayed until now.
    virtual void BeginDelayedCut(const qdvToolMove& move) {}
    virtual void EndDelayedCut() {}

    virtual void EndMove() {}
};
} // namespace Verifier
