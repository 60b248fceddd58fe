#include "qdVerifierCore/src/intersection/WireCutting.h"

#include "foundation/float_mask_scope.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierGeom/ToAlignedBox.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>;
using AlignedBox = qdvWorkpiece::AlignedBox;
using Wire = cadcam::qdWireSolidDefinition<double>;

/// Where a wire is: two points on it.
struct WirePosition
{
    Vector first;
    Vector second;

    Vector GetMiddle() const { return (first + second) / 2; }
    Vector GetDirection() const { return second - first; }
};

WirePosition Interpolate(const WirePosition& start, const WirePosition& end, double time)
{
    return {start.first + (end.first - start.first) * time, start.second + (end.second - start.second) * time};
}

/// Where the wire crosses the guide planes, unless there are none or it runs along them.
bool MoveToPlanes(WirePosition& position, const qdvWirePlane& planes)
{
    constexpr double kSmallest = 1e-6;
    const Vector normal(planes.normal);
    const Vector direction = cadcam::Normalized(position.GetDirection());
    const double lean = Dot(direction, normal);
    if (planes.upper - planes.lower <= kSmallest || std::abs(lean) <= kSmallest)
        return false;
    const auto cross = [&, point = position.first](double plane)
    { return point + direction * ((plane - Dot(point, normal)) / lean); };
    position = {cross(planes.lower), cross(planes.upper)};
    return true;
}

/// A stretch of the way on which the wire counts as keeping its direction.
struct WireStep
{
    Vector axis;
    Vector from; ///< of the wire's middle
    Vector to;
    double startTime;
    double endTime;
};

/// The way of one wire, which has its ends or those that it needs to cross the stock.
class WireWay
{
public:
    WireWay(const Wire& wire, const qdvRevolvedLinearToolTrace& trace, const qdvWirePlane& planes,
        const cadcam::qd3dBoundingBox<float>& stock, double radius)
        : m_start(Place(trace.GetStartAxisPosition(), wire)), m_end(Place(trace.GetEndAxisPosition(), wire))
    {
        if (!wire.HasInfiniteLength())
        {
            m_halfLength = wire.GetWireLength() / 2;
            return;
        }
        WirePosition start = m_start;
        WirePosition end = m_end;
        if (MoveToPlanes(start, planes) && MoveToPlanes(end, planes))
        {
            m_start = start;
            m_end = end;
        }
        const Vector center = Vector(stock.GetMinimum() + stock.GetMaximum()) / 2;
        m_halfLength = Length(Vector(stock.GetMaximum()) - center) + 2 * radius +
                       std::max(Length(m_start.GetMiddle() - center), Length(m_end.GetMiddle() - center));
    }

    double GetHalfLength() const { return m_halfLength; }

    /// No point of the wire leaves its true way by more than the error, as far as the number of steps has a limit. The
    /// first and the last step are half as long, and the wire stands exactly there.
    std::vector<WireStep> Divide(double error) const
    {
        const int count = CountSteps(error);
        if (count == 0)
            return {{GetAxis(0), m_start.GetMiddle(), m_end.GetMiddle(), 0, 1}};
        std::vector<WireStep> steps;
        for (int i = 0; i <= count; ++i)
        {
            const double from = std::max((i - 0.5) / count, 0.0);
            const double to = std::min((i + 0.5) / count, 1.0);
            steps.push_back({GetAxis(static_cast<double>(i) / count), GetMiddle(from), GetMiddle(to), from, to});
        }
        return steps;
    }

private:
    static WirePosition Place(const qdvPosition& position, const Wire& wire)
    {
        const Vector point(position.point);
        const Vector axis = cadcam::Normalized(Vector(position.axis));
        return wire.HasInfiniteLength() ? WirePosition{point - axis, point + axis}
                                        : WirePosition{point, point + axis * wire.GetWireLength()};
    }

    Vector GetMiddle(double time) const { return Interpolate(m_start, m_end, time).GetMiddle(); }

    /// A wire that turns over has no direction half way.
    Vector GetAxis(double time) const
    {
        constexpr double kShortest = 1e-9;
        const Vector direction = Interpolate(m_start, m_end, time).GetDirection();
        return cadcam::Normalized(Length(direction) > kShortest ? direction : m_start.GetDirection());
    }

    int CountSteps(double error) const
    {
        constexpr double kSameDirection = 1e-7;
        constexpr double kMostSteps = 10000;
        const Vector start = m_start.GetDirection();
        const Vector change = m_end.GetDirection() - start;
        if (Length(Cross(start, change)) <= kSameDirection * Dot(start, start))
            return 0;
        // The wire turns fastest where the two points are nearest to each other.
        const double time = std::clamp(-Dot(start, change) / Dot(change, change), 0.0, 1.0);
        const double turn = Length(Cross(start, change)) / std::pow(Length(start + change * time), 2);
        return static_cast<int>(std::ceil(std::clamp(turn * m_halfLength / (2 * error), 1.0, kMostSteps)));
    }

    WirePosition m_start;
    WirePosition m_end;
    double m_halfLength;
};

/// What the wire can reach.
AlignedBox GetReach(const std::vector<WireStep>& steps, double halfLength, double radius)
{
    AlignedBox reach;
    for (const WireStep& step : steps)
        for (const Vector& middle : {step.from, step.to})
            for (const double end : {-halfLength, halfLength})
            {
                const Vector point = middle + step.axis * end;
                const Vector corner{radius, radius, radius};
                reach.Extend(
                    AlignedBox{cadcam::qdTPoint3d<float>(point - corner), cadcam::qdTPoint3d<float>(point + corner)});
            }
    return reach;
}

qdvRevolvedLinearToolTrace ToTrace(const WireStep& step)
{
    using Point = cadcam::qdTPoint3d<float>;
    return {Point(step.from), Point(step.axis), Point(step.to), Point(step.axis)};
}

bool IntersectBoard(qdvListSurface& board, const std::vector<WireStep>& steps, const SI::qdvConvexSolid& solid,
    const AlignedBox& reach, const LinearSegment& segment, const Parameters& parameters)
{
    const AlignedBox material = PrepareBoard(board, reach, parameters);
    if (!material.IsValid())
        return false;

    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_applyImmediately = true;
    const IntersectorCallContext context{
        .options = options,
        .reportsNails = true,
        .caller = {*parameters.callbacks, board.GetNailDirection(), segment.interval},
        .renderProxy = {},
        .cuts = parameters.cutting,
        .material = material,
    };
    qdvSolidIntersectorTwoSides intersector(board, options, solid);
    bool changed = false;
    for (const WireStep& step : steps)
    {
        const qdvRevolvedLinearToolTrace trace = ToBoard(ToTrace(step), board);
        if (steps.size() > 1)
            context.caller.BeginStep({static_cast<float>(step.startTime), static_cast<float>(step.endTime)},
                trace.GetStartPoint(), trace.GetEndPoint(), trace.GetStartAxis());
        changed |= intersector.Intersect(trace, parameters.moveInfo, context).changed;
        if (changed && parameters.stopAtFirstHit)
            break;
    }
    return changed;
}
} // namespace

Result IntersectMove_Wire(
    const Wire& wire, const LinearSegment& segment, qdvWorkpiece& workpiece, const Parameters& parameters)
{
    auto* const stock = dynamic_cast<qdvExtFieldWorkpiece*>(&workpiece);
    if (!stock)
        misc::ThrowException("Wire-simulation only supported for 5ax-mode. Please choose a 5ax-workpiece-model!");
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: <not implemented>";

    const misc::float_mask_scope infinitiesAreMeant;
    const double radius = std::max(wire.GetWireDiameter() / 2 + segment.deviation + parameters.offset,
        static_cast<double>(parameters.snapDistance));
    const WireWay way(
        wire, qdvRevolvedLinearToolTrace(segment.trace), parameters.wirePlane, workpiece.GetStockBox(), radius);
    constexpr double kErrorShare = 0.1; // of the distance between nails
    const std::vector<WireStep> steps = way.Divide(kErrorShare * workpiece.GetMinNailDistance());
    AlignedBox reach = GetReach(steps, way.GetHalfLength(), radius);
    reach.Intersect(geom::ToAlignedBox(workpiece.GetStockBox()));
    Result result;
    if (!reach.IsValid())
        return result;

    const SI::qdvConvexSolid solid({{radius, -way.GetHalfLength()}, {radius, way.GetHalfLength()}}, {{0, 0}});
    for (const std::uint32_t direction : {2u, 1u, 0u})
    {
        if (direction != 2 && !stock->Is3Ortho())
            break;
        if (IntersectBoard(stock->GetSurface(direction), steps, solid, reach, segment, parameters))
            result.flags |= Result::Intersected;
        if (result.flags != 0 && parameters.stopAtFirstHit)
            break;
    }
    if (result.flags != 0)
        result.changedBox = {reach.min, reach.max};
    return result;
}
} // namespace Verifier::qdvMoveIntersection
