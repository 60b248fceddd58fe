#pragma once

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/simulation/qdvNailCallbackTable.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

namespace Verifier::qdvMoveSimulation
{
/// What all elements of a tool share in one move.
struct MoveContext
{
    const qdvToolMove& move;
    const qdvToolTrace& trace; ///< of the stretch of the move that is simulated now
    const qdvTool& tool;
    const VerifierUtil::qdvToolBehavior& behavior;
    const MoveParameters& parameters;
    const qdvMoveIntersection::LinearizedToolTrace& segments;
    const qdvFieldInterleaving& slice;
    qdvInterleavedCommonIntersectionStructures& structures;
    const qdvMoveSpindle& spindle;
    float stampingAngle;
    const std::vector<const qdvToolElement*>& elements; ///< that take part
};

/// Takes one element of a tool through one move: for listeners, for safety, for collisions, and to cut.
class ToolElementPasses
{
public:
    ToolElementPasses(const MoveContext& context, const qdvToolElement& element, qdvToolMoveSimulationResults& results);

    /// To be called before any element cuts.
    void CheckSafetyDistance();
    void Run();

private:
    using Frame = qdvMoveIntersection::Frame;
    using Result = qdvMoveIntersection::Result;
    using Segments = qdvMoveIntersection::LinearizedToolTrace;
    using PassParameters = qdvMoveIntersection::Parameters;

    /// One more pass, with what all passes of the element share.
    PassParameters MakePass(qdvNailCallbackKind kind) const;
    /// Does nothing where only one result is sought, and an earlier stretch of the move had it.
    Result Intersect(
        const qdvToolTrace& trace, const Segments& segments, const PassParameters& pass, std::uint32_t sought = 0);

    void Announce() const;
    bool IsFollowedBy(const qdvToolElement& other, float offset) const;
    const SI::EarlierCuts* FindEarlierCuts(float offset);
    void TouchBefore();

    /// Both return whether nothing is left to cut.
    bool CheckCollisions();
    bool CheckAndCut(const qdvToolTrace& trace, const Segments& segments);

    bool HealStock(const Result& hit);
    void CutStretch(const qdvToolTrace& trace, const Segments& segments);
    void Cut();
    void TouchAtEnd();

    void AddCutResult(const Result& result);
    bool HasOpenCaps(const qdvMoveIntersection::NailCallbacks& listeners) const;

    const MoveContext& m_context;
    const BatchParameters& m_batch;
    const qdvToolElement& m_element;
    const VerifierUtil::qdvToolElementBehavior& m_behavior;
    const bool m_isRapid;
    const bool m_cuts;
    const bool m_adds;
    const qdvRapidMoveSplitter::ElementKey m_key;
    Frame m_start; ///< where the element last ended, or where the move starts
    const Frame m_end;
    bool m_isCollisionChecked = false;
    bool m_hasCutStretch = false;                 ///< of a rapid move that still counted as cut
    bool m_touches = false;                       ///< what it has not hit deeper than nails can tell
    std::optional<SI::EarlierCuts> m_earlierCuts; ///< for the check at work, when other elements cut, too
    qdvToolMoveSimulationResults& m_results;
};
} // namespace Verifier::qdvMoveSimulation
