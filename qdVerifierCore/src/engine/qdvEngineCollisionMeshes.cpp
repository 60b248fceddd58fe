/*
 * Keeps the bodies around the stock in the mesh collision checker, logs their adding and moving,
 * and checks them against the stock. `CheckCollisionMeshes` stores its reports, and
 * `GetCollidingMeshes` only reads those, so a check must come first.
 */
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

/// Fixtures and other bodies around the stock.
namespace Verifier
{
int qdvEngine::AddCollisionMesh(MeshPointer mesh, const std::vector<float>& safetyDistances, const Frame& position)
{
    RequireNumber("AddCollisionMesh", position);
    const int id = m_meshCollisionChecker.AddMesh(mesh, safetyDistances, position);
    // The log gets the id from the checker, which later moves of this mesh refer to.
    m_ncLogger.AddCollisionMesh(id, *mesh, safetyDistances, position);
    return id;
}

void qdvEngine::MoveCollisionMesh(int id, const Frame& position)
{
    RequireNumber("MoveCollisionMesh", position);
    m_meshCollisionChecker.MoveMesh(id, position);
    m_ncLogger.MoveCollisionMesh(id, position);
}

bool qdvEngine::CheckCollisionMeshes()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::CheckCollisionMeshes");
    if (m_parameters.m_collidingChunksEnabled)
    {
        GetActiveWorkpiece(); // throws without a stock
        m_chunks.BringUpToDate();
    }
    // Starts after the chunks are updated, so that the statistics only count the check itself.
    const misc::qdPerformanceTimer timer;
    m_meshCollisionReports =
        m_meshCollisionChecker.CheckMeshes(GetActiveWorkpiece(), m_parameters.m_collidingChunksEnabled);
    m_meshCheckTimes.Add(timer.GetElapsed());
    return !m_meshCollisionReports.empty();
}

void qdvEngine::GetCollidingMeshes(std::vector<int>& ids)
{
    ids.clear();
    // Gives one id per report, in their order, without removing duplicates.
    for (const VerifierUtil::MeshCollisionReport& report : m_meshCollisionReports)
        ids.push_back(report.meshId);
}

void qdvEngine::SetCollidingChunksEnabled(bool enable)
{
    // The check reads the parameter, while the follower has a switch of its own, so both must
    // change together.
    m_parameters.m_collidingChunksEnabled = enable;
    m_followers.chunkCollisions.SetEnabled(enable);
}
} // namespace Verifier
