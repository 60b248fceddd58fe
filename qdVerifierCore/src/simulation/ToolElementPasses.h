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

    void Check(); ///< before any element changes the stock
    void Change();

private:
    using Frame = qdvMoveIntersection::Frame;
    using Result = qdvMoveIntersection::Result;
    using Segments = qdvMoveIntersection::LinearizedToolTrace;
    using PassParameters = qdvMoveIntersection::Parameters;

    /// One more pass, with what all passes of the element share.
    PassParameters MakePass(qdvNailCallbackKind kind) const;
    /// Along a part of the way, which is given by its ends as shares of it.
    Result Intersect(float start, float end, const PassParameters& pass);

    void Announce() const;
    bool CutsBeside(const qdvToolElement& other) const;
    bool IsFollowedBy(const qdvToolElement& other, float offset) const;
    const SI::EarlierCuts* FindEarlierCuts(float offset);

    void CheckSafetyDistance();
    void CheckCollisions();
    float GetTolerance() const;
    float GetErrorOfTurns() const;
    void Look(PassParameters& pass, qdvToolMove::Effect flag);
    bool HealStock(const Result& hit);

    bool CutChecked();
    void Cut();
    void FollowAddedMaterial();

    void AddCutResult(const Result& result);
    bool HasOpenCaps() const;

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
    float m_endOfCut = 0;                         ///< up to this share of the way a rapid move still counts as cut
    bool m_isFree = false;                        ///< a rapid move, of all material
    bool m_forgives = false;                      ///< cuts that are deeper than nails can tell
    bool m_hasHit = false;                        ///< nails that tell so
    bool m_touches = false;                       ///< what it has not hit deeper than nails can tell
    std::optional<SI::EarlierCuts> m_earlierCuts; ///< for the check at work, when other elements cut, too
    qdvToolMoveSimulationResults& m_results;
};
} // namespace Verifier::qdvMoveSimulation
