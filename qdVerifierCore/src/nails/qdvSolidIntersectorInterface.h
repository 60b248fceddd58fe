#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/Range.h"

#include <functional>
#include <optional>
#include <span>

namespace Verifier::SI
{
class EarlierCuts;
}

namespace Verifier
{
class qdvIntersectorCache;

/// What one linear segment of a move did; results of several intersectors are united with `|=`.
struct qdvSolidIntersectionResult
{
    bool changed = false; ///< the move changes nails, maybe only with the next call, or would in a check
    bool stamped = false; ///< the solid was set down step by step instead of swept

    qdvSolidIntersectionResult& operator|=(const qdvSolidIntersectionResult& other)
    {
        changed |= other.changed;
        stamped |= other.stamped;
        return *this;
    }
};

/// What an intersector is made for; another set of options needs another intersector.
struct qdvSolidIntersectorStaticOptions
{
    qdvFieldInterleaving m_interleaving;
    float m_offset = 0; ///< grows the solid, or shrinks it when negative
    float m_cuttingTolerance = 0;
    double m_contourTolerance = 0.1;     ///< of the walls that stand for concave arcs, in nail distances
    bool m_applyImmediately = false;     ///< removed material is not collected over several calls
    geom::TAlignedBox3<float> m_clipBox; ///< bounds moves that add material
};

/// Whether an intersector made for the offered options can do the work of the wanted ones.
bool AreOptionsCompatible(
    const qdvSolidIntersectorStaticOptions& offered, const qdvSolidIntersectorStaticOptions& wanted);

/// What every call of an intersector gets.
struct IntersectorCallContext
{
    qdvFieldInterleaving interleaving;
    bool reportsNails = false; ///< somebody wants every change at once, so nothing may be collected
    qdvNailCallbackCaller caller;

    /// Together they choose what happens to the nails: cutting alone removes material, adding alone adds it; both or
    /// none only report what would be removed.
    bool cuts = true;
    bool adds = false;
    float stampingStep = 0;
    float deviation = 0;          ///< how far surfaces that cuts leave may be from the true ones
    bool checks = false;          ///< what it changes counts as hit, so that rounding must not change anything
    bool stopsAtFirstHit = false; ///< only whether anything changes matters

    // A check leaves that out, what waits to be cut there, and what is thinner on a nail.
    const SI::EarlierCuts* earlierCuts = nullptr;
    const qdvIntersectorCache* waiting = nullptr;
    float thinnest = 0;

    /// The way is an arc about it, which is level as seen from the nails, and the solid stands upright.
    std::optional<cadcam::qdTPoint3d<float>> center{};

    geom::TAlignedBox3<float>* cutBox = nullptr; ///< extended around what is taken, by the numbers of the nails

    geom::TAlignedBox3<float> workspace{}; ///< bounds added material

    /// All material lies in it that the move can reach, in the frame of the nails.
    geom::TAlignedBox3<float> material{{-3e38f, -3e38f, -3e38f}, {3e38f, 3e38f, 3e38f}};
};

/// Removes what one solid of a tool sweeps. Some of it may wait for the next call; `Flush` does the rest.
class qdvSolidIntersectorInterface
{
public:
    explicit qdvSolidIntersectorInterface(const qdvSolidIntersectorStaticOptions& options) : m_options(options) {}
    virtual ~qdvSolidIntersectorInterface() = default;

    /// The segments of one move begin where the last one ended. Several are for a cut that nobody follows.
    virtual qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) = 0;
    qdvSolidIntersectionResult Intersect(const qdvRevolvedLinearToolTrace& segment,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    {
        return IntersectChain({&segment, 1}, stamp, context);
    }

    /// Returns whether nails changed.
    virtual bool Flush() = 0;

    /// Calls `take` with all that this will take from a nail.
    using Take = std::function<void(const Range<float>&)>;
    virtual void ForWaiting(std::int32_t /*column*/, std::int32_t /*row*/, const Take& /*take*/) const {}

    const qdvSolidIntersectorStaticOptions& GetOptions() const { return m_options; }

protected:
    qdvSolidIntersectorStaticOptions m_options;
};
} // namespace Verifier
