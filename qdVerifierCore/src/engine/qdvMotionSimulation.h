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

/// Moves several tools at the same time, step by step, and cuts until something collides.
///
/// If it is to stop at a collision, each tool is first moved without cutting, to find its first collision. Then all
/// tools cut up to the earliest one. From there they continue step by step, because a cut of one tool may remove what
/// another one would hit. With moving fixtures, and with tools that leave material standing, everything is done step by
/// step. Impossible requests throw before anything changes.
class qdvMotionSimulation
{
public:
    using Motions = VerifierUtil::qdMotions;
    using Results = VerifierUtil::qdSimulateMotionResults;

    struct Options
    {
        bool stopsOnCollision;
        bool reportsChunks; ///< reports chunks that fixtures come too close to
    };

    /// Cuts are made through `host`, like the host's own calls. All parameters belong to the engine.
    qdvMotionSimulation(qdKinetraVerifier& host, const CurrentStock& stock, ActiveTools& tools, MoveRunner& moves,
        qdvMeshCollisionChecker& fixtures)
        : m_host(host), m_stock(stock), m_tools(tools), m_moves(moves), m_fixtures(fixtures)
    {
    }

    /// Returns whether it ended with a collision.
    bool Simulate(const Motions& motions, const Options& options, Results& results);

private:
    struct ToolMotion
    {
        std::int32_t toolId;
        const VerifierUtil::qdMotion* motion;
        VerifierUtil::qdvToolBehavior behavior;
        VerifierUtil::qdvToolBehavior probing; ///< the same behaviour, but without changing the stock
        VerifierUtil::VerificationResult result;
    };

    void CheckMotions(const Motions& motions);
    std::vector<ToolMotion> PrepareTools(const Motions& motions);
    void TakeTool(const ToolMotion& tool);

    /// The last step before the tool's first collision, or `lastStep` if there is none.
    std::int32_t FindFirstCollision(const ToolMotion& tool, std::int32_t lastStep);

    /// Whether the tool collides at its first position.
    bool StartsInCollision(ToolMotion& tool);

    /// Simulates all moves that were handed in, and returns their results.
    std::vector<VerifierUtil::VerificationResult> SimulateAll();

    /// Cuts step by step, one tool after the other. Returns whether one collided.
    bool Cut(std::vector<ToolMotion>& tools, std::int32_t from, std::int32_t to);

    /// Moves the fixtures to their positions after a step, and returns whether one comes too close to the stock. If a
    /// fixture collides with the same chunk repeatedly, the results keep the closest one.
    bool MoveMeshes(const Motions& motions, std::int32_t step, bool reportsChunks, Results& results);

    qdKinetraVerifier& m_host;
    const CurrentStock& m_stock;
    ActiveTools& m_tools;
    MoveRunner& m_moves;
    qdvMeshCollisionChecker& m_fixtures;
};
} // namespace Verifier
