#include "qdVerifierCore/src/intersection/WireCutting.h"

#include "foundation/float_mask_scope.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>;
using Box = geom::TAlignedBox3<float>;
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

/// A stretch of the way on which the wire counts as keeping its direction and length.
struct WireStep
{
    Vector axis;
    double bottom; ///< of the wire, from its middle
    double top;
    Vector from; ///< of the middle
    Vector to;
    double startTime;
    double endTime;
};

/// The way of one wire, which has its ends or those that it needs to cross the stock.
class WireWay
{
public:
    WireWay(const Wire& wire, const qdvRevolvedLinearToolTrace& trace, const qdvWirePlane& planes, const Box& stock,
        double radius)
        : m_start(Place(trace.GetStartAxisPosition(), wire)), m_end(Place(trace.GetEndAxisPosition(), wire))
    {
        if (!wire.HasInfiniteLength())
            return;
        WirePosition start = m_start;
        WirePosition end = m_end;
        if (MoveToPlanes(start, planes) && MoveToPlanes(end, planes))
        {
            m_start = start;
            m_end = end;
        }
        const Vector center = Vector(stock.min + stock.max) / 2;
        m_endlessHalf = Length(Vector(stock.max) - center) + 2 * radius +
                        std::max(Length(m_start.GetMiddle() - center), Length(m_end.GetMiddle() - center));
        m_halfInStock = FindHalfInStock(stock, radius);
    }

    /// No point of the wire leaves its true way by more than the error, as far as the number of steps has a limit, nor
    /// turns it by more than the angle, if that is above 0. The first and the last step are half as long, and the wire
    /// stands exactly there.
    std::vector<WireStep> Divide(double error, double largestAngle) const
    {
        const int count = CountSteps(error, largestAngle);
        if (count == 0)
            return {{GetAxis(0), -GetHalfLength(0), GetHalfLength(0), m_start.GetMiddle(), m_end.GetMiddle(), 0, 1}};
        std::vector<WireStep> steps;
        for (int i = 0; i <= count; ++i)
        {
            const double from = std::max((i - 0.5) / count, 0.0);
            const double to = std::min((i + 0.5) / count, 1.0);
            const double time = static_cast<double>(i) / count;
            const double half = GetHalfLength(time);
            steps.push_back({GetAxis(time), -half, half, GetMiddle(from), GetMiddle(to), from, to});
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

    /// How far from the middle of an endless wire its points can meet the stock while it turns.
    double FindHalfInStock(const Box& stock, double radius) const
    {
        double half = m_endlessHalf;
        const Vector start = GetAxis(0);
        const Vector end = GetAxis(1);
        for (int i = 0; i < 3; ++i)
        {
            if (start[i] * end[i] <= 0) // half way it may lie along the stock
                continue;
            const double first = std::min(m_start.GetMiddle()[i], m_end.GetMiddle()[i]);
            const double last = std::max(m_start.GetMiddle()[i], m_end.GetMiddle()[i]);
            const double depth = std::max(stock.max[i] - first, last - stock.min[i]) + radius;
            half = std::min(half, depth / std::min(std::abs(start[i]), std::abs(end[i])));
        }
        return half;
    }

    Vector GetMiddle(double time) const { return Interpolate(m_start, m_end, time).GetMiddle(); }

    /// Both ends of a wire go straight, so it is shorter while it turns. Turning over, it still is a solid.
    double GetHalfLength(double time) const
    {
        constexpr double kShortest = 1e-6;
        return m_endlessHalf > 0 ? m_endlessHalf
                                 : std::max(Length(Interpolate(m_start, m_end, time).GetDirection()) / 2, kShortest);
    }

    /// A wire that turns over has no direction half way.
    Vector GetAxis(double time) const
    {
        constexpr double kShortest = 1e-9;
        const Vector direction = Interpolate(m_start, m_end, time).GetDirection();
        return cadcam::Normalized(Length(direction) > kShortest ? direction : m_start.GetDirection());
    }

    int CountSteps(double error, double largestAngle) const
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
        const double angle = std::atan2(Length(Cross(start, start + change)), Dot(start, start + change));
        const double half = m_endlessHalf > 0 ? m_halfInStock : GetHalfLength(0);
        const double count = std::max(turn * half / (2 * error), largestAngle > 0 ? angle / largestAngle : 0);
        return static_cast<int>(std::ceil(std::clamp(count, 1.0, kMostSteps)));
    }

    WirePosition m_start;
    WirePosition m_end;
    double m_endlessHalf = 0; ///< what an endless wire needs
    double m_halfInStock = 0; ///< and what of it counts
};

/// Leaves only the steps, and the parts of the wire, that the settings ask for; a setting below 0 leaves them all.
/// Parts are about as long as a step, or ten times as long as the way when there is only one.
void KeepWanted(const CutSettings& settings, std::vector<WireStep>& steps)
{
    const auto getWindow = [](std::size_t count, int first, int last)
    {
        const int end = static_cast<int>(count);
        return std::pair(std::clamp(first, 0, end), last < 0 ? end : std::min(last, end - 1) + 1);
    };
    constexpr double kMostParts = 1000;
    const double length = steps.front().top - steps.front().bottom;
    const double way = Length(steps.back().to - steps.front().from);
    const double part = steps.size() == 1 ? 10 * way : way / static_cast<double>(steps.size());
    const double count = part > 0 ? std::floor(std::min(1 + length / part, kMostParts)) : 1;
    const auto [firstPart, partEnd] =
        getWindow(static_cast<std::size_t>(count), settings.wireMinPartition, settings.wireMaxPartition);
    for (WireStep& step : steps)
    {
        const double bottom = step.bottom;
        step.bottom = std::lerp(bottom, step.top, firstPart / count);
        step.top = std::lerp(bottom, step.top, partEnd / count);
    }
    const auto [first, end] = getWindow(steps.size(), settings.wireMinStep, settings.wireMaxStep);
    if (firstPart >= partEnd || first >= end)
        steps.clear();
    else
        steps = {steps.begin() + first, steps.begin() + end};
}

/// What the wire can reach.
Box GetReach(const std::vector<WireStep>& steps, double radius)
{
    Box reach;
    for (const WireStep& step : steps)
        for (const Vector& middle : {step.from, step.to})
            for (const double end : {step.bottom, step.top})
                reach.Extend(cadcam::qdTPoint3d<float>(middle + step.axis * end));
    return reach.Grown(static_cast<float>(radius));
}

qdvRevolvedLinearToolTrace ToTrace(const WireStep& step)
{
    using Point = cadcam::qdTPoint3d<float>;
    return {Point(step.from), Point(step.axis), Point(step.to), Point(step.axis)};
}

std::uint32_t CutWithWire(const std::vector<WireStep>& steps, double radius, const LinearSegment& segment,
    qdvListSurface& board, const Box& material, const Parameters& parameters)
{
    if (!material.IsValid())
        return 0;

    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_applyImmediately = true;
    IntersectorCallContext context = MakeContext(segment.interval, parameters, board, material);
    context.reportsNails = true;
    bool changed = false;
    for (const WireStep& step : steps)
    {
        const qdvRevolvedLinearToolTrace trace = board.ToBoard(ToTrace(step));
        if (steps.size() > 1)
            context.caller.BeginStep({static_cast<float>(step.startTime), static_cast<float>(step.endTime)},
                trace.GetStartPoint(), trace.GetEndPoint(), trace.GetStartAxis());
        qdvSolidIntersectorTwoSides intersector(
            board, options, SI::qdvConvexSolid({{radius, step.bottom}, {radius, step.top}}, {{0, 0}}));
        changed |= intersector.Intersect(trace, parameters.moveInfo, context).changed;
        if (changed && parameters.stopAtFirstHit)
            break;
    }
    return changed ? std::uint32_t{Result::Intersected} : 0;
}
} // namespace

Result IntersectMove_Wire(
    const Wire& wire, const LinearSegment& segment, qdvWorkpiece& workpiece, const Parameters& parameters)
{
    RequireExtended(workpiece, "Wire-simulation only supported for 5ax-mode. Please choose a 5ax-workpiece-model!");
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: <not implemented>";

    const misc::float_mask_scope infinitiesAreMeant;
    const double radius = std::max(wire.GetWireDiameter() / 2 + segment.deviation + parameters.offset,
        static_cast<double>(parameters.snapDistance));
    const WireWay way(
        wire, qdvRevolvedLinearToolTrace(segment.trace), parameters.wirePlane, workpiece.GetStockBox(), radius);
    constexpr double kErrorShare = 0.1; // of the distance between nails
    std::vector<WireStep> steps =
        way.Divide(kErrorShare * workpiece.GetMinNailDistance(), parameters.settings.wireMaxStepAngle);
    KeepWanted(parameters.settings, steps);
    Box reach = GetReach(steps, radius);
    reach.Intersect(workpiece.GetStockBox());
    if (!reach.IsValid())
        return {};
    return CutBoards(reach, parameters,
        [&](qdvBoard& board, const Box& material)
        { return CutWithWire(steps, radius, segment, dynamic_cast<qdvListSurface&>(board), material, parameters); });
}
} // namespace Verifier::qdvMoveIntersection
