#pragma once

#include <cstdint>

namespace MATH
{
template <class T>
struct Frame;
}

namespace Verifier
{
class qdvToolMove;
class qdvToolTrace;
class qdvCoordinateSelector;
struct qdvAdditionalMoveParameters;
class qdvInterpolationInterval;
struct qdvVertexData;
} // namespace Verifier

namespace VerifierUtil
{
struct qdvToolElementBehavior;
}

namespace Verifier
{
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
    float low;  ///< where a point was that moves
    float high; ///< where it is now, which may be lower
    const qdvVertexData* lowData;
    const qdvVertexData* highData;
    qdvNailChangeKind kind;
};

/// Follows a move through the simulation, down to every nail that it changes, for whoever measures engagement or
/// collisions. Its operations come in the order in which they are declared, and delayed cuts in between, all on one
/// thread.
class qdvAbstractNailCallback
{
public:
    virtual ~qdvAbstractNailCallback() = default;

    virtual void BeginMoves(std::uint64_t count) = 0;
    virtual void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) = 0;
    virtual void BeginToolElement(
        std::uint32_t elementId, std::int32_t elementType, const VerifierUtil::qdvToolElementBehavior& behavior) = 0;

    /// Whether `NailChanged` is wanted; without it cuts are faster.
    virtual bool NeedsNails() const = 0;

    virtual void BeginSegment(
        const qdvInterpolationInterval& interval, const MATH::Frame<float>& start, const MATH::Frame<float>& end) = 0;
    virtual void SetCoordinateSelector(const qdvCoordinateSelector& selector) = 0;

    /// The nail (i, j) is about to change. The height offset turns the heights into coordinates. What the second change
    /// tells depends on the kind of the first; it is mostly the same.
    virtual void NailChanged(std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& first,
        const qdvNailChange& second) = 0;

    /// What a cut of an earlier move changes, which has waited until now, comes between these two.
    virtual void BeginDelayedCut(const qdvToolMove& move) = 0;
    virtual void EndDelayedCut() = 0;

    virtual void EndMove() = 0;
};

/// For callbacks that want only some of the calls.
class qdvNailCallbackDoNothing : public qdvAbstractNailCallback
{
public:
    void BeginMoves(std::uint64_t) override {}
    void BeginMove(const qdvToolMove&, const qdvAdditionalMoveParameters&, const qdvToolTrace&) override {}
    void BeginToolElement(std::uint32_t, std::int32_t, const VerifierUtil::qdvToolElementBehavior&) override {}
    bool NeedsNails() const override { return false; }
    void BeginSegment(const qdvInterpolationInterval&, const MATH::Frame<float>&, const MATH::Frame<float>&) override {}
    void SetCoordinateSelector(const qdvCoordinateSelector&) override {}
    void NailChanged(std::uint32_t, std::uint32_t, float, const qdvNailChange&, const qdvNailChange&) override {}
    void BeginDelayedCut(const qdvToolMove&) override {}
    void EndDelayedCut() override {}
    void EndMove() override {}
};
} // namespace Verifier
