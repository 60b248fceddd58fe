/*
 * Looks up motions and frames with checks that throw, tests whether a run of frames keeps to a
 * straight line, and gathers simulation results. Adding a result can raise its summary flags but
 * not clear them.
 */
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"

#include "foundation/GetChecked.h"
#include "foundation/qdException.h"

#include <algorithm>

namespace VerifierUtil
{
const qdMotion::Frame& qdMotion::GetFrame(std::size_t index) const
{
    return misc::GetChecked(frames, index);
}

bool AreFramePositionsCollinear(const std::vector<MATH::Frame<float>>& frames, std::size_t first, std::size_t last)
{
    // Fewer than three frames pass before either index is checked.
    if (last < first + 2)
        return true;

    // In double, so that only the coordinates themselves are rounded.
    using Point = cadcam::qdTPoint3d<double>;
    const Point start(frames.at(first).position);
    const Point way = Point(frames.at(last).position) - start;
    const double length = Length(way);
    // Relative for long moves, but at least 1e-6: a length of 500 allows 0.0005.
    const double tolerance = 1e-6 * std::max(1., length);
    // Ends that coincide give no direction to divide out, so each position must then stay within
    // the tolerance of the start.
    const Point direction = length > tolerance ? way / length : Point{};
    double reached = 0;
    for (std::size_t i = first + 1; i <= last; ++i)
    {
        const Point arm = Point(frames[i].position) - start;
        const double distance = Dot(arm, direction);
        // Compared with the farthest point so far, so small backward steps can't add up. Distances
        // 0, 5, 3, 10 fail at 3, though all lie on the line.
        if (Length(arm - direction * distance) > tolerance || distance < reached - tolerance ||
            distance > length + tolerance)
            return false;
        reached = std::max(reached, distance);
    }
    return true;
}

const qdMotion& qdMotionMap::GetMotion(std::int32_t id) const
{
    const auto motion = m_motions.find(id);
    if (motion == m_motions.end())
        throw misc::qdException(0, L"There is no motion defined for id: " + misc::ToString(id));
    return motion->second;
}

void qdMotionMap::GetIds(std::vector<std::int32_t>& ids) const
{
    ids.clear();
    for (const auto& [id, motion] : m_motions)
        ids.push_back(id);
}

std::size_t qdMotionMap::GetMaxFrameCount() const
{
    // Stays 0 when there are no motions.
    std::size_t count = 0;
    for (const auto& [id, motion] : m_motions)
        count = std::max(count, motion.frames.size());
    return count;
}

std::size_t qdMotions::GetMaxFrameCount() const
{
    return std::max(toolMotions.GetMaxFrameCount(), meshMotions.GetMaxFrameCount());
}

void qdSimulateMotionResults::AddToolResult(const VerificationResult& result)
{
    toolResults.push_back(result);
    // Keeps an earlier cut even if this result removed nothing.
    cut |= result.removedMaterial;
    collided |= result.collisionFlags != 0;
}

void qdSimulateMotionResults::AddCollidingMesh(const MeshCollisionReport& report)
{
    collidingMeshes.push_back(report);
    meshCollided = true;
}
} // namespace VerifierUtil
