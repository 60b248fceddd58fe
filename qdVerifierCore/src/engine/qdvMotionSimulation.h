#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <vector>

class qdKinetraVerifier;

namespace Verifier
{
class MoveRunner;
class qdvMeshCollisionChecker;

/// Moves several tools together, step by step, and cuts with them as far as nothing collides.
///
/// Where it stops at a collision, each tool first looks for its own without cutting. All tools then cut up to the
/// earliest one; from there they go on a step at a time, because what one cuts may set another one free. They do so
/// from the start with fixtures that move, too, and with tools that leave material in the way. What can't be done
/// throws before anything changes.
class qdvMotionSimulation
{
public:
    using Motions = VerifierUtil::qdMotions;
    using Results = VerifierUtil::qdSimulateMotionResults;

    struct Options
    {
        bool stopsOnCollision;
        bool reportsChunks; ///< that fixtures come too near to
    };

    /// The engine cuts as for a host, and all else belongs to it.
    qdvMotionSimulation(qdKinetraVerifier& host, const CurrentStock& stock, ActiveTools& tools, MoveRunner& moves,
        qdvMeshCollisionChecker& fixtures)
        : m_host(host), m_stock(stock), m_tools(tools), m_moves(moves), m_fixtures(fixtures)
    {
    }

    /// Returns whether something collided at the end.
    bool Simulate(const Motions& motions, const Options& options, Results& results);

private:
    struct ToolMotion
    {
        std::int32_t toolId;
        const VerifierUtil::qdMotion* motion;
        VerifierUtil::qdvToolBehavior behavior;
        VerifierUtil::qdvToolBehavior probing; ///< the same without a change of the stock
        VerifierUtil::VerificationResult result;
    };

    void CheckMotions(const Motions& motions);
    std::vector<ToolMotion> PrepareTools(const Motions& motions);
    void TakeTool(const ToolMotion& tool);

    /// The last step before it, or the last of all.
    std::int32_t FindFirstCollision(const ToolMotion& tool, std::int32_t lastStep);

    /// Whether the tool collides where it stands at first.
    bool StartsInCollision(ToolMotion& tool);

    /// What every move did that waits.
    std::vector<VerifierUtil::VerificationResult> SimulateAll();

    /// Step by step, one tool after the other. Returns whether one collided.
    bool Cut(std::vector<ToolMotion>& tools, std::int32_t from, std::int32_t to);

    /// Moves the fixtures to where they are after a step; returns whether one comes too near to the stock. Of a
    /// fixture's repeated collisions with a chunk the closest stays in the results.
    bool MoveMeshes(const Motions& motions, std::int32_t step, bool reportsChunks, Results& results);

    qdKinetraVerifier& m_host;
    const CurrentStock& m_stock;
    ActiveTools& m_tools;
    MoveRunner& m_moves;
    qdvMeshCollisionChecker& m_fixtures;
};
} // namespace Verifier
