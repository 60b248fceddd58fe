/*
 * Cuts with a wire as a thin cylinder whose two ends each move straight, and remembers the slits
 * of such moves. A straight piece of a trace first becomes a `WireWay`, the wire at its start and
 * at its end, and an endless wire gets a length that passes through the stock.
 * `IntersectMove_Wire` divides this way into steps and, if the wire's length changes, into several
 * cylinders, and cuts the boards with them. `RememberWire` uses the same ways but cuts nothing: it
 * hands them to the wire cuts of the workpiece, after filling older slits where the move adds
 * material.
 */
#include "qdVerifierCore/src/intersection/WireCutting.h"

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>;
using Box = geom::TAlignedBox3<float>;
using Wire = cadcam::qdWireSolidDefinition<double>;
using Trace = qdvRevolvedLinearToolTrace;

// Looking at both ends is enough: as the ends of the wire move straight, its length half way is
// never more than the greater of the two.
double GetLongest(const WireWay& way)
{
    return std::max(Length(way.start.GetWire()), Length(way.end.GetWire()));
}

// The wire vector goes straight from `from` to `from + change`, so this is the distance of that
// segment from the origin. From (10, 0, 0) to (0, 10, 0) the nearest place is at 100 / 200 = 0.5,
// with length 7.07. Without a change the square is 0, and the start counts.
double GetShortest(const WireWay& way)
{
    const Vector from = way.start.GetWire();
    const Vector change = way.end.GetWire() - from;
    const double square = Dot(change, change);
    return Length(from + change * (square > 0 ? std::clamp(-Dot(from, change) / square, 0.0, 1.0) : 0));
}

// From 0 to pi. The arc tangent stays exact for tiny angles, which `CountSteps` compares with
// 1e-7; an arc cosine would lose them in rounding.
double GetAngle(const WireWay& way)
{
    const Vector from = way.start.GetWire();
    const Vector to = way.end.GetWire();
    return std::atan2(Length(Cross(from, to)), Dot(from, to));
}

// Both positions get the same shares, since a point of the wire is followed through the move by
// its share of the length.
void Keep(WireWay& way, const Range<double>& shares)
{
    way = {way.start.GetPart(shares), way.end.GetPart(shares)};
}

/// The part of a wire between two planes; nothing if it is parallel to them.
std::optional<Range<double>> FindBetween(
    const WirePosition& position, const Vector& normal, const Range<double>& planes)
{
    constexpr double kAlong = 1e-6;
    const double lean = Dot(position.GetWire(), normal);
    if (std::abs(lean) <= kAlong * Length(position.GetWire()))
        return std::nullopt;
    const double from = Dot(position.first, normal);
    // Shares count from 0 at the first end to 1 at the second, and may lie beyond both. An upright
    // wire from height 5 to 6 gets -5 and 15 for planes at 0 and 20. If it runs against the
    // normal, the first share is the greater one, but still belongs to the first plane.
    return Range<double>{(planes.first - from) / lean, (planes.last - from) / lean};
}

/// Gives an endless wire ends: first at the guide planes, if there are any, and then so that it always reaches through
/// the whole stock.
void SetEnds(WireWay& way, const qdvWirePlane& guides, const Box& stock, double radius)
{
    constexpr double kSmallest = 1e-6;
    const Range<double> planes{guides.lower, guides.upper};
    const auto start = FindBetween(way.start, Vector(guides.normal), planes);
    const auto end = FindBetween(way.end, Vector(guides.normal), planes);
    // The guides decide which points of the two positions belong together, and so how the wire
    // turns in between. If the planes coincide, or the wire is parallel to them at either end, the
    // ends from the tool axis stay.
    if (planes.last - planes.first > kSmallest && start && end)
        way = {way.start.GetPart(*start), way.end.GetPart(*end)};

    constexpr double kTurnedOver = -0.9; // cosine: a wire turned by nearly 180 degrees looks as if it had hardly turned
    const Vector first = cadcam::Normalized(way.start.GetWire());
    Vector last = cadcam::Normalized(way.end.GetWire());
    if (Dot(first, last) < kTurnedOver)
    {
        std::swap(way.end.first, way.end.second);
        last = -last;
    }
    // After the swap above, the two directions are at most about 154 degrees apart, so their sum
    // can't vanish and each leans by at least 0.22 along it. That is why `FindBetween` has a
    // result for both below.
    const Vector along = cadcam::Normalized(first + last);
    const Vector half = Vector(stock.max - stock.min) / 2;
    const double middle = Dot(Vector(stock.min) + half, along);
    // Half the extent of the stock box in this direction, and the radius on top. For a box of 100
    // x 100 x 40, an upright wire and radius 0.1, that is 20.1 on either side of the middle.
    const double reach = std::abs(along.x) * half.x + std::abs(along.y) * half.y + std::abs(along.z) * half.z + radius;
    const Range<double> ofStart = *FindBetween(way.start, along, {middle - reach, middle + reach});
    const Range<double> ofEnd = *FindBetween(way.end, along, {middle - reach, middle + reach});
    // The wider range is used for both ends of the way. The height of a point along `along`
    // changes evenly, so a wire that reaches through at the start and at the end does so in
    // between, too.
    Keep(way, {std::min(ofStart.first, ofEnd.first), std::max(ofStart.last, ofEnd.last)});
}

/// How the wire goes along a straight piece of a move.
WireWay FindWay(
    const Wire& wire, const qdvLinearToolTrace& piece, const qdvWirePlane& guides, const Box& stock, double radius)
{
    const bool isEndless = wire.HasInfiniteLength();
    const auto place = [&](const qdvPosition& position) -> WirePosition
    {
        const Vector point(position.point);
        // An endless wire has length 1 at first, which gives it a direction and a scale for the
        // shares that `SetEnds` finds.
        return {point, point + cadcam::Normalized(Vector(position.axis)) * (isEndless ? 1 : wire.GetWireLength())};
    };
    const Trace trace(piece);
    WireWay way{place(trace.GetStartAxisPosition()), place(trace.GetEndAxisPosition())};
    if (isEndless)
        SetEnds(way, guides, stock, radius);
    return way;
}

/// The slit goes on a little behind both ends of a way, as the wire is round. Upright nails seldom show that.
WireWay WithRoundEnds(const WireWay& way, double radius)
{
    constexpr double kBehind = 0.9; // radii
    const double length = std::max(Length(way.end.first - way.start.first), Length(way.end.second - way.start.second));
    // Measured at the faster end of the wire, so that neither goes further than 0.9 radii. With
    // radius 0.1 and a length of 10 the share is 0.009, and the way runs from -0.009 to 1.009. A
    // wire that stands still keeps its way.
    const double share = length > 0 ? kBehind * radius / length : 0;
    return {way.At(-share), way.At(1 + share)};
}

/// The number of steps into which a turn of the wire is divided.
int CountSteps(const WireWay& way, double largestAngle, double shortestStep)
{
    constexpr double kSameDirection = 1e-7;
    constexpr double kMostSteps = 10000;
    const double angle = GetAngle(way);
    // A wire that keeps its direction moves parallel to itself, which a single step describes
    // exactly.
    if (angle <= kSameDirection)
        return 1;
    const double length = (Length(way.end.first - way.start.first) + Length(way.end.second - way.start.second)) / 2;
    const double most = std::min(length / shortestStep + 1, kMostSteps);
    // The result is rounded down: an angle of 0.35 with at most 0.1 per step gives 3 steps.
    // Without a largest angle, the distance decides: a wire that moves by 5, with 0.01 as the
    // shortest step, gets 501.
    return static_cast<int>(std::clamp(largestAngle > 0 ? angle / largestAngle : most, 1.0, most));
}

/// The range of steps or parts that debug settings choose, as shares of all. A setting below 0 means all.
Range<double> GetWanted(int count, int first, int last)
{
    // `last` is itself included: of 10 steps, 2 to 4 gives the shares 0.2 to 0.5. If `first` is
    // beyond `last`, the range comes out empty or reversed, which the caller has to check.
    const int end = last < 0 ? count : std::min(last, count - 1) + 1;
    return {static_cast<double>(std::clamp(first, 0, count)) / count, static_cast<double>(end) / count};
}

/// Into how many parts the wire is divided along its length. A part is about as long as a step of the movement, or ten
/// times as long if there is only one step.
int CountParts(const WireWay& way, int steps)
{
    constexpr double kMostParts = 1000;
    const double length = Length(way.end.GetPoint(0.5) - way.start.GetPoint(0.5));
    const double part = steps == 1 ? 10 * length : length / steps;
    // A wire of length 100 whose middle moves by 20 in 10 steps has parts of 2, which makes 51. If
    // the middle stands still, there is no length to compare with, and the wire stays whole.
    return part > 0 ? static_cast<int>(std::min(1 + GetLongest(way) / part, kMostParts)) : 1;
}

// Every point of the wire stays between the four end points, as these move straight; so their box,
// grown by the radius, holds the whole sweep.
Box GetSweptBox(const WireWay& way, double radius)
{
    Box box;
    for (const Vector& point : {way.start.first, way.start.second, way.end.first, way.end.second})
        box.Extend(cadcam::qdTPoint3d<float>(point));
    return box.Grown(static_cast<float>(radius));
}

/// A cylinder of constant length, with a point on its axis that moves straight.
struct Part
{
    // Lies along its own axis, with the moving point at 0.
    SI::qdvConvexSolid solid;
    std::vector<Trace> steps;
};

/// Divides the wire into cylinders. As both ends of a turning wire move straight, the distance between them gets
/// shorter half way. If the difference is more than `play`, the wire consists of several cylinders that are never
/// longer than it. Without ends that doesn't matter.
std::vector<Part> MakeParts(const WireWay& way, int steps, double radius, double play, bool isEndless)
{
    constexpr int kMost = 100;
    constexpr double kOverlap = 1.1;
    const double longest = GetLongest(way);
    // A wire that nearly reverses has hardly any length half way. This limit keeps the number of
    // cylinders near 110 at most.
    const double shortest = std::max(GetShortest(way), longest / kMost);
    const bool keepsLength = isEndless || longest - shortest <= play;
    // Example: a wire of length 10 that turns by 90 degrees is 7.07 long half way. 1.1 * 10 / 7.07
    // = 1.56 gives 2 cylinders of length 5.5. They overlap by 1 at the ends of the way, and
    // neither sticks out half way.
    const int count = keepsLength ? 1 : static_cast<int>(std::ceil(kOverlap * longest / shortest));
    const double length = keepsLength ? longest : kOverlap * longest / count;
    std::vector<Part> parts;
    for (int i = 0; i < count; ++i)
    {
        // With several cylinders, the first is held at the first end of the wire and the last at
        // the second end, the others evenly between. `count` is at least 2 then, as the ratio
        // above is at least 1.1. A single one is held in the middle, so that a surplus of length
        // is split between both ends.
        const double share = keepsLength ? 0.5 : static_cast<double>(i) / (count - 1);
        Part& part = parts.emplace_back(
            SI::qdvConvexSolid({{radius, -share * length}, {radius, (1 - share) * length}}, {{0, 0}}));
        part.solid.TurnAboutTip();
        if (isEndless)
            part.solid.SetEndless();
        const auto stand = [&](int step)
        {
            using Point = cadcam::qdTPoint3d<float>;
            const WirePosition position = way.At(static_cast<double>(step) / steps);
            return std::pair(Point(position.GetPoint(share)), Point(cadcam::Normalized(position.GetWire())));
        };
        // Each step starts exactly where the one before ended, because both take that position
        // from the same share of the way.
        for (int step = 0; step < steps; ++step)
        {
            const auto [from, startAxis] = stand(step);
            const auto [to, endAxis] = stand(step + 1);
            part.steps.emplace_back(from, startAxis, to, endAxis);
        }
    }
    return parts;
}

std::uint32_t CutWithPart(const Part& part, const qdvInterpolationInterval& interval, qdvListSurface& board,
    const Box& material, const Parameters& parameters)
{
    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_applyImmediately = true;
    // As a share of the radius: with larger steps, the ends of a long wire would jump over nails.
    constexpr double kLargestSwing = 1.0 / 3;
    // With nails 0.1 apart and a radius of 0.1, half the spacing would be 0.05, but a third of the
    // radius, 0.033, is less and counts.
    options.m_cuttingTolerance =
        std::min(parameters.cuttingTolerance > 0 ? parameters.cuttingTolerance : board.GetFirstAxis().spacing / 2,
            static_cast<float>(kLargestSwing * part.solid.GetLargestRadius()));
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: " << options.m_cuttingTolerance;
    qdvSolidIntersectorTwoSides intersector(board, options, part.solid);
    std::vector<Trace> steps;
    for (const Trace& step : part.steps)
        steps.push_back(board.ToBoard(step));

    // Otherwise it matters which step has cut what.
    const bool isPlainCut = parameters.cutting && parameters.callbacks->empty();
    // A plain cut hands over the whole chain in one call. Otherwise each step is a call with its
    // own share of the interval, and the loop can end after the first step that meets something.
    const std::size_t atOnce = isPlainCut ? steps.size() : 1;
    bool changed = false;
    for (std::size_t i = 0; i < steps.size() && !(changed && parameters.stopAtFirstHit); i += atOnce)
    {
        const auto share = qdvInterpolationInterval::FromStepCount(i / atOnce, steps.size() / atOnce);
        qdvInterpolationInterval ofSteps = interval;
        ofSteps.Restrict(share.GetStart(), share.GetEnd());
        IntersectorCallContext context = MakeContext(ofSteps, parameters, board, material);
        context.reportsNails = true;
        changed |= intersector.IntersectChain({&steps[i], atOnce}, parameters.moveInfo, context).changed;
    }
    return changed ? std::uint32_t{Result::Touched} : 0;
}

// Tells the remembered slits where a move adds material. The mode is asked for each element, as
// not all parts of the tool need to add, and it can differ for rapid moves.
void FillSlits(const qdvSimulationList& list, const qdvListedMove& adding, qdvExtFieldWorkpiece& stock)
{
    std::vector<qdvGeneralLinearToolTrace> pieces;
    ToolTraceUtil::ConvertToGeneralLinearToolTrace(adding.move.GetTrace(), pieces, stock, stock.GetMaxExtent());
    for (const auto& element : qdSweepBBox::DescribeElements(adding.tool, list.GetAdditionalToolData()))
        if (GetToolElementBehavior(adding.behavior, element.type).GetMode(adding.move.GetParameters().isRapid) ==
            VerifierUtil::qdvMaterialMode::Add)
            stock.GetWireCuts().Fill(qdSweepBBox::ComputeElementSweep(pieces, element, stock.GetStockBox()));
}
} // namespace

Result IntersectMove_Wire(
    const Wire& wire, const LinearSegment& segment, qdvWorkpiece& workpiece, const Parameters& parameters)
{
    RequireExtended(workpiece, "Wire-simulation only supported for 5ax-mode. Please choose a 5ax-workpiece-model!");

    // A negative offset can make the wire thinner, but not thinner than the snap distance: a
    // diameter of 0.25 with offset -0.2 would otherwise give a radius below 0.
    const double radius =
        std::max(wire.GetWireDiameter() / 2 + parameters.offset, static_cast<double>(parameters.snapDistance));
    const bool isEndless = wire.HasInfiniteLength();
    WireWay way = FindWay(wire, segment.trace, parameters.wirePlane, workpiece.GetStockBox(), radius);

    const CutSettings& settings = parameters.settings;
    const double play = workpiece.GetMinNailDistance() / 10;
    const int count = CountSteps(way, settings.wireMaxStepAngle, play);
    const auto times = GetWanted(count, settings.wireMinStep, settings.wireMaxStep);
    // Both counts come from the whole way, before it is cut down below, so that the numbers in the
    // settings mean the same steps and parts whatever is chosen.
    const auto shares = GetWanted(CountParts(way, count), settings.wireMinPartition, settings.wireMaxPartition);
    Keep(way, shares);
    way = {way.At(times.first), way.At(times.last)};
    Box reach = GetSweptBox(way, radius + segment.deviation);
    reach.Intersect(workpiece.GetStockBox());
    // Nothing to cut: the wire passes beside the stock, or the settings chose no step or no part.
    // Past this point there is at least one step, which `MakeParts` needs for its division.
    if (!reach.IsValid() || !(times.first < times.last) || !(shares.first < shares.last))
        return {};
    qdvInterpolationInterval interval = segment.interval;
    interval.Restrict(static_cast<float>(times.first), static_cast<float>(times.last));
    // Both times are multiples of 1 / `count`, so the product is a whole number but for rounding
    // errors, which mustn't cost a step: 0.2 to 0.5 of 10 steps are 3.
    const std::vector<Part> parts =
        MakeParts(way, static_cast<int>(std::round((times.last - times.first) * count)), radius, play, isEndless);
    return CutBoards(reach, parameters,
        [&](qdvBoard& board, const Box& material)
        {
            std::uint32_t flags = 0;
            for (std::size_t i = 0; i < parts.size() && material.IsValid(); ++i)
                flags |= CutWithPart(parts[i], interval, dynamic_cast<qdvListSurface&>(board), material, parameters);
            return flags;
        });
}

// Returns the box of the new slits inside the stock, which stays empty if the move leaves none.
Box RememberWire(const qdvSimulationList& list, std::uint64_t move, qdvWorkpiece& workpiece)
{
    qdvExtFieldWorkpiece* const stock = workpiece.FindExtended();
    // Filling comes first, so that a slit which this same move adds below isn't filled by it.
    if (stock && !stock->GetWireCuts().IsEmpty())
        if (const qdvListedMove listed = list.GetMove(move); listed.behavior.AddsMaterial())
            FillSlits(list, listed, *stock);
    const qdvTool& tool = list.GetToolList().GetToolOfMove(list.GetMoveList().GetMoveUnsafe(move));
    if (!stock || stock->GetSpindleState().IsOn() || list.GetAdditionalToolData().GetWireDiameter(tool.GetIndex()) <= 0)
        return {};
    const qdvListedMove listed = list.GetMove(move);
    const qdvToolElement& element = tool.GetElements().front();
    if (GetToolElementBehavior(listed.behavior, element.GetType()).GetMode(listed.move.GetParameters().isRapid) !=
        VerifierUtil::qdvMaterialMode::Cut)
        return {};
    const auto& wire = dynamic_cast<const Wire&>(element.GetSolid());
    const double radius = wire.GetWireDiameter() / 2;
    std::vector<qdvGeneralLinearToolTrace> pieces;
    ToolTraceUtil::ConvertToGeneralLinearToolTrace(listed.move.GetTrace(), pieces, *stock, stock->GetMaxExtent());
    Box box;
    for (const qdvGeneralLinearToolTrace& piece : pieces)
    {
        // Uses the true radius of the wire, without the offset and the snap distance that count
        // when cutting.
        WireWay way = FindWay(wire, piece, listed.parameters.wirePlane, stock->GetStockBox(), radius);
        if (!stock->HasLevelNails())
            way = WithRoundEnds(way, radius);
        Box reach = GetSweptBox(way, radius);
        reach.Intersect(stock->GetStockBox());
        if (!reach.IsValid())
            continue;
        // The way is stored at its full length; only the returned box is limited to the stock.
        stock->GetWireCuts().Add(way, radius);
        box.Extend(reach);
    }
    return box;
}
} // namespace Verifier::qdvMoveIntersection
