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
/// Data of one move that all elements of the tool share.
struct MoveContext
{
    const qdvToolMove& move;
    const qdvToolTrace& trace; ///< the stretch of the move that is simulated now
    const qdvTool& tool;
    const VerifierUtil::qdvToolBehavior& behavior;
    const MoveParameters& parameters;
    const qdvMoveIntersection::LinearizedToolTrace& segments;
    const qdvFieldInterleaving& slice;
    qdvInterleavedCommonIntersectionStructures& structures;
    const qdvMoveSpindle& spindle;
    float stampingAngle;
    const std::vector<const qdvToolElement*>& elements; ///< the elements that take part
};

/// Simulates one element of a tool in one move, in several passes: check the safety distance, check for collisions, and
/// cut or add material.
class ToolElementPasses
{
public:
    ToolElementPasses(const MoveContext& context, const qdvToolElement& element, qdvToolMoveSimulationResults& results);

    void Check(); ///< to be called for all elements before any of them changes the stock
    void Change();

private:
    using Frame = qdvMoveIntersection::Frame;
    using Result = qdvMoveIntersection::Result;
    using Segments = qdvMoveIntersection::LinearizedToolTrace;
    using PassParameters = qdvMoveIntersection::Parameters;

    /// Parameters that all passes of the element share.
    PassParameters MakePass(qdvNailCallbackKind kind) const;
    /// Runs a pass on a part of the move; `start` and `end` are between 0 and 1.
    Result Intersect(float start, float end, const PassParameters& pass);

    void Announce() const;
    bool CutsBeside(const qdvToolElement& other) const;
    bool IsFollowedBy(const qdvToolElement& other, float offset) const;
    const SI::EarlierCuts* FindEarlierCuts(float offset);

    void CheckSafetyDistance();
    void CheckCollisions();
    bool MeetsAnything(PassParameters pass);
    bool MeetsOnlyFilms(PassParameters& pass);
    bool MayMeetForgottenFilms(const PassParameters& pass);
    float GetOffset() const;
    float GetTolerance(const qdvCollisionHandling::Tolerances& tolerances) const;
    Frame::Vector FindLead(float film = 0) const;
    float GetErrorOfTurns() const;
    void Look(PassParameters& pass, qdvToolMove::Effect flag);
    bool IsFarAway(float offset) const;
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
    Frame m_start; ///< position of the element after its last move, or the start of this move
    const Frame m_end;
    bool m_isCollisionChecked = false;
    float m_endOfCut = 0;    ///< a rapid move counts as a normal cut up to this share of its length
    Frame::Vector m_lead{};  ///< how much farther than the move collisions are looked for
    bool m_isFree = false;   ///< a rapid move that meets no material
    bool m_forgives = false; ///< the collision tolerance is greater than nails can show
    bool m_hasHit = false;   ///< the collision check has cut nails that now carry this move's number
    bool m_touches = false;  ///< a rapid move that may touch material within the nails' tolerance
    std::optional<SI::EarlierCuts> m_earlierCuts; ///< for the present check, if other elements cut, too
    std::optional<FilmsOfArcs> m_filmsOfArcs;     ///< if a rapid move only touches material
    qdvToolMoveSimulationResults& m_results;
};
} // namespace Verifier::qdvMoveSimulation
