/*
 * Runs tools and fixtures through a shared sequence of frames, so that the same index means the
 * same moment in all motions. The motions are checked first, then the tools' behaviours are read,
 * probing finds how far the tools can cut in one go, and the rest runs step by step, tools before
 * meshes. Moves go through the host's selected tool and rapid mode, which all tools share, so a
 * tool has to be taken before each use. A guard puts the settings back at the end, even after an
 * exception.
 */
#include "qdVerifierCore/src/engine/qdvMotionSimulation.h"

#include "foundation/AtEnd.h"
#include "foundation/Require.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"
#include "qdVerifierCore/src/engine/ActiveTools.h"
#include "qdVerifierCore/src/engine/CurrentStock.h"
#include "qdVerifierCore/src/engine/MoveRunner.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Replaces each motion by one that stays at its first position, so that a standing tool cuts what it fills.
VerifierUtil::qdMotions StayInPlace(VerifierUtil::qdMotions motions)
{
    for (VerifierUtil::qdMotionMap* map : {&motions.toolMotions, &motions.meshMotions})
        for (const auto& [id, motion] : map->GetAll())
            map->Set(id, {{motion.GetFrame(0), motion.GetFrame(0)}, motion.rapid});
    return motions;
}
} // namespace

bool qdvMotionSimulation::Simulate(const Motions& motions, const Options& options, Results& results)
{
    results.Reset();
    // Steps lie between frames: 5 frames give lastStep 4, with moves from 0-1 to 3-4. Without any
    // frames it is -1, and there is nothing to do.
    const auto lastStep = static_cast<std::int32_t>(motions.GetMaxFrameCount()) - 1;
    if (lastStep < 0)
        return false;
    CheckMotions(motions);
    if (lastStep == 0)
    {
        // A single frame has no move to cut, so it is doubled. The nested call then sees lastStep
        // 1, and its index is set back to 0, the only frame the caller knows.
        const bool collides = Simulate(StayInPlace(motions), options, results);
        results.lastSimulatedFrameIdx = 0;
        return collides;
    }

    std::vector<ToolMotion> tools;
    // Set up before the tools are prepared, because that already selects tools and may throw. The
    // selected tool and the rapid mode are copied now, while they are still the host's; the list
    // of tools is captured by reference, since it is filled later.
    const misc::AtEnd end(
        [&, cutTool = m_tools.GetSelected(), isRapid = m_moves.GetOptions().isRapid]
        {
            for (const ToolMotion& tool : tools) // restores the host's settings
                m_tools.RestoreBehavior(tool.toolId, tool.behavior);
            m_tools.Select(cutTool);
            m_moves.GetOptions().isRapid = isRapid;
        });
    tools = PrepareTools(motions);

    const auto adds = [](const ToolMotion& tool) { return tool.behavior.AddsMaterial(); };
    const bool movesMeshes = !motions.meshMotions.GetAll().empty();
    const bool growsInTheWay = options.stopsOnCollision && std::ranges::any_of(tools, adds);
    // Probing uses the stock as it is now. That holds for later steps only while no material is
    // added and no mesh moves; otherwise 0 leaves all steps to the loop below.
    std::int32_t firstCollision = movesMeshes || growsInTheWay ? 0 : lastStep;
    // Each tool is probed only as far as the earliest collision so far. If the first is free up to
    // step 3 of 4, the second is probed up to 3; if it returns 2, all tools cut up to frame 2
    // together.
    if (options.stopsOnCollision)
        for (const ToolMotion& tool : tools)
            firstCollision = std::min(firstCollision, FindFirstCollision(tool, firstCollision));

    bool collides = false;
    // 0 doesn't tell whether a tool already collides where it stands or only on its first move. In
    // the first case no step may run, so the start is probed separately.
    if (firstCollision == 0 && options.stopsOnCollision)
        for (ToolMotion& tool : tools)
            collides |= StartsInCollision(tool);
    collides |= Cut(tools, 0, firstCollision);
    collides |= MoveMeshes(motions, firstCollision, options.reportsChunks, results);
    std::int32_t step = firstCollision;
    // A step that collides is still completed and counted: if the move from frame 2 to 3 collides,
    // the loop ends with 3 as the last simulated frame.
    for (; step < lastStep && !(collides && options.stopsOnCollision); ++step)
    {
        collides |= Cut(tools, step, step + 1);
        collides |= MoveMeshes(motions, step + 1, options.reportsChunks, results);
    }

    for (const ToolMotion& tool : tools)
        if (tool.result.collisionFlags != 0 || tool.result.removedMaterial)
            results.AddToolResult(tool.result);
    results.lastSimulatedFrameIdx = step;
    return collides;
}

void qdvMotionSimulation::CheckMotions(const Motions& motions)
{
    for (const VerifierUtil::qdMotionMap* map : {&motions.toolMotions, &motions.meshMotions})
        for (const auto& [id, motion] : map->GetAll())
        {
            misc::Require(motion.frames.size() == motions.GetMaxFrameCount(),
                "What moves together needs a frame for each step: some motions have fewer frames than others!");
            std::ranges::for_each(motion.frames, MoveRunner::CheckPosition);
        }
    for (const auto& [id, motion] : motions.meshMotions.GetAll())
        m_fixtures.RequireCheckableMesh(m_stock.Require(), id);
}

std::vector<qdvMotionSimulation::ToolMotion> qdvMotionSimulation::PrepareTools(const Motions& motions)
{
    std::vector<ToolMotion> tools;
    for (const auto& [id, motion] : motions.toolMotions.GetAll())
    {
        m_host.SetCurrentCutTool(id);
        m_tools.GetCutTool(); // throws without a tool: otherwise the behaviour would be set for future tools, too
        // Points into the caller's motions, which therefore have to outlive the list.
        ToolMotion& tool = tools.emplace_back(ToolMotion{id, &motion, {}, {}, {}});
        m_host.GetToolBehavior(tool.behavior, true);
        tool.probing = tool.behavior;
        for (VerifierUtil::qdvToolElementBehavior* part : tool.probing.GetParts())
        {
            // Only parts that must not touch the stock at this speed are checked, so normal
            // cutting doesn't count as a collision.
            part->IsCollisionChecked = part->MustNotTouch(motion.rapid);
            part->RemovesMaterial = false;
            part->AddMaterial = false;
        }
    }
    return tools;
}

void qdvMotionSimulation::TakeTool(const ToolMotion& tool)
{
    // Tools alternate within a step and may differ in rapid mode, so both are set each time.
    m_host.SetCurrentCutTool(tool.toolId);
    m_host.SetRapidMode(tool.motion->rapid);
}

std::int32_t qdvMotionSimulation::FindFirstCollision(const ToolMotion& tool, std::int32_t lastStep)
{
    TakeTool(tool);
    m_host.SetToolBehavior(tool.probing, true);
    const std::vector<MATH::Frame<float>>& frames = tool.motion->frames;
    const auto collides = [&](std::int32_t from, std::int32_t to)
    { return m_moves.Probe(frames[from], frames[to]).collisionFlags != 0; };
    const bool isStraight = VerifierUtil::AreFramePositionsCollinear(frames, 0, lastStep) &&
                            std::all_of(frames.begin(), frames.begin() + lastStep + 1,
                                [&](const MATH::Frame<float>& frame) { return frame.rotation == frames[0].rotation; });

    // A straight path without rotation is first tried as one long move, which saves the single
    // steps if it is free. Otherwise the steps are probed in turn: a hit between frames 2 and 3
    // returns 2.
    std::int32_t step = isStraight && !collides(0, lastStep) ? lastStep : 0;
    while (step < lastStep && !collides(step, step + 1))
        ++step;
    m_host.SetToolBehavior(tool.behavior, true);
    return step;
}

bool qdvMotionSimulation::StartsInCollision(ToolMotion& tool)
{
    TakeTool(tool);
    m_host.SetToolBehavior(tool.probing, true);
    // A move of no length tests just the starting position. The result is kept, so that the
    // collision is reported although no cut follows.
    tool.result = m_moves.Probe(tool.motion->frames[0], tool.motion->frames[0]);
    m_host.SetToolBehavior(tool.behavior, true);
    return tool.result.collisionFlags != 0;
}

/// Simulates all moves that were handed in. The engine may stop at each collision, so it is called again until all are
/// done. It does nothing while the simulation is switched off.
std::vector<VerifierUtil::VerificationResult> qdvMotionSimulation::SimulateAll()
{
    std::vector<VerifierUtil::VerificationResult> all;
    while (m_moves.HasPendingMoves())
    {
        std::vector<VerifierUtil::VerificationResult> results;
        m_host.SimulateBufferedCuts(results);
        // Without results no progress was made, and the loop would never end if the moves stayed.
        if (results.empty())
            m_moves.DiscardPendingMoves();
        all.insert(all.end(), results.begin(), results.end());
        // An abort matters only if moves are left; when all are done, their results are still
        // returned.
        if (m_moves.HasPendingMoves() && m_stock.GetProgressHandler() && m_stock.GetProgressHandler()->IsAborted())
            throw qdAbortedOperationException();
    }
    return all;
}

bool qdvMotionSimulation::Cut(std::vector<ToolMotion>& tools, std::int32_t from, std::int32_t to)
{
    for (std::int32_t step = from; step < to; ++step)
        for (const ToolMotion& tool : tools)
        {
            TakeTool(tool);
            m_host.BufferedCut(tool.motion->GetFrame(step), tool.motion->GetFrame(step + 1));
        }
    bool collides = false;
    std::size_t move = 0;
    for (const VerifierUtil::VerificationResult& result : SimulateAll())
    {
        collides |= result.collisionFlags != 0;
        // Results come in the order in which the moves were handed in, so they go round the tools:
        // with 2 tools, results 0 and 2 belong to the first, 1 and 3 to the second.
        VerifierUtil::VerificationResult& ofTool = tools[move++ % tools.size()].result;
        const std::uint32_t flags = ofTool.collisionFlags | result.collisionFlags;
        const bool removedMaterial = ofTool.removedMaterial || result.removedMaterial;
        // The latest result replaces the older one, but a collision or removed material from an
        // earlier step must not get lost.
        ofTool = result;
        ofTool.collisionFlags = flags;
        ofTool.removedMaterial = removedMaterial;
    }
    return collides;
}

bool qdvMotionSimulation::MoveMeshes(const Motions& motions, std::int32_t step, bool reportsChunks, Results& results)
{
    using Report = VerifierUtil::MeshCollisionReport;
    bool collides = false;
    if (reportsChunks)
        m_stock.CatchUp();
    for (const auto& [id, motion] : motions.meshMotions.GetAll())
    {
        m_fixtures.MoveMesh(id, motion.GetFrame(step));
        for (const Report& report : m_fixtures.CheckMesh(m_stock.Require(), id, reportsChunks))
        {
            collides = true;
            // One entry is kept for each pair of mesh and chunk. After distances of 0.5, 0.2 and
            // 0.3, the entry with 0.2 remains.
            const auto known = std::ranges::find_if(results.collidingMeshes,
                [&](const Report& other) { return other.meshId == id && other.chunkId == report.chunkId; });
            if (known == results.collidingMeshes.end())
                results.AddCollidingMesh(report);
            else if (report.safetyDistance < known->safetyDistance)
                *known = report;
        }
    }
    return collides;
}
} // namespace Verifier
