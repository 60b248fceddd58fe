#pragma once

#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <vector>

namespace Verifier
{
class qdvEngine;

/// Moves several tools together, step by step, and cuts with them as far as nothing collides.
///
/// First each tool looks for its first collision without cutting. All tools then cut up to the earliest one; from there
/// they go on a step at a time, because what one cuts may set another one free. With fixtures that move, too, they do
/// so from the start.
class qdvMotionSimulation
{
public:
    using Motions = VerifierUtil::qdMotions;
    using Results = VerifierUtil::qdSimulateMotionResults;

    explicit qdvMotionSimulation(qdvEngine& engine) : m_engine(engine) {}

    /// Returns whether something collided at the end.
    bool Simulate(const Motions& motions, bool stopsOnCollision, Results& results);

private:
    struct ToolMotion
    {
        std::int32_t toolId;
        const VerifierUtil::qdMotion* motion;
        VerifierUtil::qdvToolBehavior behavior;
        VerifierUtil::VerificationResult result;
    };
    class StateGuard;

    std::vector<ToolMotion> PrepareMotions(const Motions& motions, std::int32_t lastStep);
    std::int32_t FindFirstCollision(const ToolMotion& tool, std::int32_t lastStep);

    /// Returns whether a tool collided.
    bool Cut(std::vector<ToolMotion>& tools, std::int32_t from, std::int32_t to);

    /// Moves the fixtures to where they are after a step; returns whether one comes too near to the stock. Of a
    /// fixture's repeated collisions with a chunk the closest stays in the results.
    bool MoveMeshes(const Motions& motions, std::int32_t step, Results& results);

    qdvEngine& m_engine;
};
} // namespace Verifier
