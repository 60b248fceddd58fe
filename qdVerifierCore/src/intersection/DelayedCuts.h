#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <deque>
#include <map>
#include <memory>

namespace Verifier
{
/// Cuts that are done only after the tool has left. A part that cuts and is also checked for collisions may enter the
/// material as deep as the collision tolerance. That material is removed later: otherwise many short moves could go
/// ever deeper, each within the tolerance.
///
/// Every slice of the stock has its own list. The region of a delayed cut appears in the results of the move during
/// which it is done, but the removed material doesn't count for that move.
class DelayedCuts
{
public:
    using Results = qdvToolMoveSimulationResults;
    using MoveMode = qdvMoveIntersection::MoveMode;
    using Frame = MATH::Frame<float>;

    bool IsEmpty() const { return m_cuts.empty(); }

    /// For moves that are only followed or tried. While it lives, delayed cuts are only deleted when their time comes,
    /// and don't change the stock.
    class Following
    {
    public:
        explicit Following(DelayedCuts& cuts) : m_cuts(cuts) { cuts.m_isFollowing = true; }
        ~Following() { m_cuts.m_isFollowing = false; }
        Following& operator=(Following&&) = delete;

    private:
        DelayedCuts& m_cuts;
    };

    /// Sets another stock that is in the same state.
    void SetStock(qdvWorkpiece& stock) { m_stock = &stock; }

    /// Moves with delayed cuts, and the volume that each has removed until now.
    using Volumes = std::vector<std::pair<boost::intrusive_ptr<const qdvToolMove>, double>>;
    Volumes GetVolumes() const;

    /// The boxes of the tool parts whose cuts are delayed, at the end of their moves.
    std::vector<geom::TAlignedBox3<float>> GetBoxes() const;

    /// The movements of a tool whose cuts are delayed, followed by its next one.
    qdvMoveIntersection::LinearizedToolTrace GetWholeWay(
        const qdvTool& tool, const qdvMoveIntersection::LinearizedToolTrace& way) const;

    void AddCut(const qdvToolMove& move, const qdvToolTrace& trace,
        const qdvMoveIntersection::LinearizedToolTrace& segments, const qdvMoveIntersection::Parameters& parameters);

    void PerformAll(Results& results, const qdvFieldInterleaving& slice);
    void PerformToolCuts(Results& results, const qdvTool& tool, const qdvFieldInterleaving& slice);

    /// Must be called before a move. Does the delayed cuts that the tool has left; all of them if the tool isn't where
    /// the last cut ended.
    void PerformPossibleCutsOfTool(Results& results, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid, const qdvFieldInterleaving& slice);

    /// Does those cuts that no checked part of the tool touches at this position.
    void PerformCutsOutOfTheWay(Results& results, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid, const qdvFieldInterleaving& slice);

private:
    struct DelayedCut;
    using Queue = std::deque<std::shared_ptr<const DelayedCut>>; ///< oldest first

    void PerformCut(Results& results, const DelayedCut& cut, const qdvFieldInterleaving& slice) const;
    template <class MayCut>
    void PerformWhile(const MayCut& mayCut, Results& results, const qdvFieldInterleaving& slice);
    bool IsInTheWay(const DelayedCut& cut, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
        const Frame& position, bool isRapid) const;

    std::map<qdvToolElementId, Queue> m_cuts; ///< contains no empty queues
    qdvWorkpiece* m_stock = nullptr;          ///< set while there are delayed cuts
    bool m_isFollowing = false;
};
} // namespace Verifier
