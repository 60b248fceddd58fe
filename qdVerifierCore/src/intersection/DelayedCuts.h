#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <deque>
#include <map>
#include <memory>

namespace Verifier
{
/// Cuts that wait until the tool has left them. A part that is checked for collisions removes what its tolerance
/// forgives only then: however short its moves are, it may not go deeper.
///
/// Every slice of the stock has its own. The move that lets a cut happen tells where, but it has not removed that.
class DelayedCuts
{
public:
    using Results = qdvToolMoveSimulationResults;
    using MoveMode = qdvMoveIntersection::MoveMode;
    using Frame = MATH::Frame<float>;

    bool IsEmpty() const { return m_cuts.empty(); }

    /// While moves are only followed or tried, what waits no longer leaves the stock as it is.
    void SetFollowing(bool isFollowing) { m_isFollowing = isFollowing; }

    /// Another one that has come to where the last one was.
    void SetStock(qdvWorkpiece& stock) { m_stock = &stock; }

    /// The moves that have still to remove more, and what they have until now.
    using Volumes = std::vector<std::pair<boost::intrusive_ptr<const qdvToolMove>, double>>;
    Volumes GetVolumes() const;

    /// Where the parts of tools stand that have cut.
    std::vector<geom::TAlignedBox3<float>> GetBoxes() const;

    /// Where a tool has gone whose cuts wait, and then goes.
    qdvMoveIntersection::LinearizedToolTrace GetWholeWay(
        const qdvTool& tool, const qdvMoveIntersection::LinearizedToolTrace& way) const;

    void AddCut(const qdvToolMove& move, const qdvToolTrace& trace,
        const qdvMoveIntersection::LinearizedToolTrace& segments, const qdvMoveIntersection::Parameters& parameters);

    void PerformAll(Results& results, const qdvFieldInterleaving& slice);
    void PerformToolCuts(Results& results, const qdvTool& tool, const qdvFieldInterleaving& slice);

    /// Before a move. When the tool stands elsewhere than at the end of the last cut, that performs all.
    void PerformPossibleCutsOfTool(Results& results, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid, const qdvFieldInterleaving& slice);

    /// Performs those that no checked part of the tool touches at a position.
    void PerformCutsOutOfTheWay(Results& results, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid, const qdvFieldInterleaving& slice);

private:
    struct DelayedCut;
    using Queue = std::deque<std::shared_ptr<const DelayedCut>>; ///< the oldest first

    void PerformCut(Results& results, const DelayedCut& cut, const qdvFieldInterleaving& slice) const;
    template <class MayCut>
    void PerformWhile(const MayCut& mayCut, Results& results, const qdvFieldInterleaving& slice);
    bool IsInTheWay(const DelayedCut& cut, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid) const;

    std::map<qdvToolElementId, Queue> m_cuts; ///< no empty queues
    qdvWorkpiece* m_stock = nullptr;          ///< known while there are any
    bool m_isFollowing = false;
};
} // namespace Verifier
