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
class Leftovers;
} // namespace Verifier::SI

namespace Verifier
{
class qdvIntersectorCache;

/// The result of cutting a movement. Results of several intersectors are combined with `|=`.
struct qdvSolidIntersectionResult
{
    bool changed = false; ///< nails change, maybe only with the next call; in a check, they would
    bool stamped = false; ///< the tool turned, so its movement was divided into steps

    qdvSolidIntersectionResult& operator|=(const qdvSolidIntersectionResult& other)
    {
        changed |= other.changed;
        stamped |= other.stamped;
        return *this;
    }
};

/// Options that an intersector is created for. Other options need another intersector.
struct qdvSolidIntersectorStaticOptions
{
    qdvFieldInterleaving m_interleaving;
    float m_offset = 0; ///< grows the solid, or shrinks it when negative
    float m_cuttingTolerance = 0;
    double m_contourTolerance = 0.1;     ///< allowed error of the walls that replace concave arcs, in nail distances
    bool m_applyImmediately = false;     ///< the end of a movement is never left to be cut with the next one
    geom::TAlignedBox3<float> m_clipBox; ///< bounds moves that add material
};

/// Whether an intersector made for the offered options can do the work of the wanted ones.
bool AreOptionsCompatible(
    const qdvSolidIntersectorStaticOptions& offered, const qdvSolidIntersectorStaticOptions& wanted);

/// Parameters of one call of an intersector.
struct IntersectorCallContext
{
    qdvFieldInterleaving interleaving;
    bool reportsNails = false; ///< a callback wants each change at once, so nothing may be cut later
    qdvNailCallbackCaller caller;

    /// `cuts` removes material, and `adds` adds it. With both or neither, the call only reports what would be removed.
    bool cuts = true;
    bool adds = false;
    float stampingStep = 0;
    float deviation = 0;          ///< how far the new surfaces may be from the true ones
    bool checks = false;          ///< each change counts as a collision, so rounding errors must not change anything
    bool stopsAtFirstHit = false; ///< the caller only wants to know whether anything changes

    // Material that a check ignores: what other parts cut before, what earlier moves should have removed, what is still
    // to be cut at the end of a movement, and what is thinner than `thinnest` on a nail.
    const SI::EarlierCuts* earlierCuts = nullptr;
    const SI::Leftovers* leftovers = nullptr;
    const qdvIntersectorCache* waiting = nullptr;
    float thinnest = 0;

    /// Set if the movement is an arc about this centre. The arc lies at right angles to the nails, and the tool axis is
    /// parallel to them.
    std::optional<cadcam::qdTPoint3d<float>> center{};

    geom::TAlignedBox3<float>* cutBox = nullptr; ///< is extended around all cuts; x and y are column and row numbers

    geom::TAlignedBox3<float> workspace{}; ///< new material stays within this box

    /// Contains all material that the move can reach, in the coordinates of the nails.
    geom::TAlignedBox3<float> material{{-3e38f, -3e38f, -3e38f}, {3e38f, 3e38f, 3e38f}};
};

/// Removes what one part of a tool sweeps. The end of a movement may be left to be cut with the next call; `Flush` cuts
/// it at once.
class qdvSolidIntersectorInterface
{
public:
    explicit qdvSolidIntersectorInterface(const qdvSolidIntersectorStaticOptions& options) : m_options(options) {}
    virtual ~qdvSolidIntersectorInterface() = default;

    /// Cuts successive segments of one move. There may be several only if no callback wants to know of each of them.
    virtual qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) = 0;
    qdvSolidIntersectionResult Intersect(const qdvRevolvedLinearToolTrace& segment,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
    {
        return IntersectChain({&segment, 1}, stamp, context);
    }

    /// Returns whether nails changed.
    virtual bool Flush() = 0;

    /// Calls `take` with each interval of a nail that is still to be cut.
    using Take = std::function<void(const Range<float>&)>;
    virtual void ForWaiting(std::int32_t /*column*/, std::int32_t /*row*/, const Take& /*take*/) const {}

    const qdvSolidIntersectorStaticOptions& GetOptions() const { return m_options; }

protected:
    qdvSolidIntersectorStaticOptions m_options;
};
} // namespace Verifier
