#include "qdVerifierCore/SolidIntersection/src/MoveSteps.h"

#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier::SI
{
namespace
{
/// The `bend` of a step (see `StraightStep`) for an arc about a centre.
StraightStep::Vector GetBend(const qdvRevolvedLinearToolTrace& arc, const cadcam::qdTPoint3d<float>& center)
{
    using Vector = StraightStep::Vector;
    const Vector axis = cadcam::Normalized(Vector(arc.GetStartAxis()));
    const Vector first = Cross(axis, Vector(arc.GetStartPoint() - center));
    const Vector last = Cross(axis, Vector(arc.GetEndPoint() - center));
    return axis * std::copysign(2 / (Length(first) + Length(last)), Dot(Cross(first, last), axis));
}
} // namespace

void MoveSteps::Divide(std::span<const qdvRevolvedLinearToolTrace> segments,
    const qdvSolidIntersectorStaticOptions& options, const IntersectorCallContext& context)
{
    // The size of the solid without its offset decides how finely a turn is divided: all points of the offset surface
    // move with the points below them.
    const double growth = std::max(options.m_offset, 0.0f);
    const double radius = std::max(m_solid.GetLargestRadius() - growth, 0.0);
    const double halfHeight = std::max(m_solid.GetHalfHeight() - growth, 0.0) + std::min(growth, radius);
    const double reach = std::hypot(radius, halfHeight + std::abs(m_solid.GetPivot()));
    constexpr double kGain = 3; // the solid also turns between its exact positions, so fewer of them suffice
    const TurningSolid solid{
        m_solid.GetMiddle(), m_solid.GetMiddle() + m_solid.GetPivot(), std::max(reach / kGain, 2 * radius)};
    const TurnLimits limits = GetTurnLimits(options.m_cuttingTolerance, m_nails.GetSpacing(), context.stampingStep);

    m_steps.clear();
    for (const qdvRevolvedLinearToolTrace& segment : segments)
    {
        DivideIntoStraightSteps(segment, solid, limits, m_steps);
        if (context.center)
            m_steps.back().bend = GetBend(segment, *context.center);
    }
    if (m_steps.size() > segments.size() && qdDebugSettings::GetPrintSolidStampingStats())
        m_counts.push_back(m_steps.size() / 2 + 1);
}

void MoveSteps::SetStep(qdvSolidSweep& sweep, const StraightStep& step, const IntersectorCallContext& context) const
{
    sweep.SetStep(step, HasUpperSide(step, context), HasUpperEnd(step, context));
}

/// Whether material may stay above the tool. It can't if an upright tool is widest at its top, and this is above the
/// stock. The limit is the stock's greatest possible height, not its present one: each thread sees only its own nails,
/// and all threads must decide the same.
bool MoveSteps::HasUpperSide(const StraightStep& step, const IntersectorCallContext& context) const
{
    const double lowest = std::min(step.from.z, step.to.z);
    const bool lowers = m_nails.IsHeightField() && (context.cuts || !context.adds);
    if (lowers && lowest >= m_solid.GetBoundingRadius())
        return false;
    const Range<double>& heights = m_nails.GetSpace()[2];
    const bool isUpright = step.axis.x == 0 && step.axis.y == 0 && step.axis.z > 0 && !step.IsTurning();
    return !isUpright || m_solid.GetDiscs().back().radius < m_solid.GetLargestRadius() ||
           lowest + m_solid.GetHalfHeight() < (lowers ? heights.first : heights.last);
}

/// Whether material may ever reach beyond the tool's upper end, seen along its axis. A cut removes everything above the
/// tool from a height field, so an upper end that points down always counts there.
bool MoveSteps::HasUpperEnd(const StraightStep& step, const IntersectorCallContext& context) const
{
    if (context.adds || (m_nails.IsHeightField() && step.axis.z < 0))
        return true;
    const qdvTiltedSolid solid(m_solid, step.axis);
    double highest = 0;
    for (int i = 0; i < 3; ++i)
    {
        const Range<double>& space = m_nails.GetSpace()[i];
        const double lean = step.axis[i];
        const double reach = solid.GetReach(lean);
        const double low = std::max(std::min(step.from[i], step.to[i]) - reach, space.first);
        const double high = std::min(std::max(step.from[i], step.to[i]) + reach, space.last);
        highest += std::max(lean * low, lean * high);
    }
    return highest >= std::min(Dot(step.from, step.axis), Dot(step.to, step.axis)) + m_solid.GetHalfHeight();
}

void MoveSteps::LogCounts()
{
    if (m_counts.empty())
        return;
    const std::size_t total = std::accumulate(m_counts.begin(), m_counts.end(), std::size_t(0));
    LogLine() << "Stamping-Steps ---  Total: " << total << " / avg: " << total / m_counts.size()
              << " / max: " << std::ranges::max(m_counts);
    m_counts.clear();
}
} // namespace Verifier::SI
