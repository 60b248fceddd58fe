#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierGeom/CornerOrder.h"
#include "qdverifiermath/MATH.h"

#include <cmath>

namespace Verifier::qdSweepBBox
{
namespace
{
/// How far the tool axis leaves the straight line between its two directions, for a tool of length 1.
float GetBulge(const Point& startAxis, const Point& endAxis)
{
    return std::max(0.f, 1 - Length(startAxis + endAxis) / 2);
}

Point GetLargestAbs(const Box& box)
{
    const Point a = Maximum(box.max, -box.min);
    return {std::abs(a.x), std::abs(a.y), std::abs(a.z)};
}

std::array<Point, 8> GetCorners(const Box& box)
{
    std::array<Point, 8> corners;
    geom::ListCorners<Point>(box.min, box.max, geom::CornerOrder::FirstAxisFastest, corners);
    return corners;
}

/// How far a tool that turns both ways at once leaves the straight lines between its two ends, for a length of 1.
float GetTurningBulge(const Frame& start, const Frame& end)
{
    // The tool axis swings and the tool turns about it, each evenly: so the acceleration has a bound, and the way
    // leaves its chord by no more than an eighth of that.
    const auto& p = start.rotation;
    const auto& q = end.rotation;
    const float halfWay = Length(start.GetAxis() + end.GetAxis()) / 2;
    const float common = std::abs(p.w * q.w + p.x * q.x + p.y * q.y + p.z * q.z);
    const float swing = 2 * MATH::AcosClamped(halfWay);
    const float turn = 2 * MATH::AcosClamped(common / std::max(halfWay, 1e-6f));
    return std::min(2.f, (swing * swing + turn * turn + swing * turn) / 8);
}
} // namespace

Box ComputeElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox)
{
    if (element.wireDiameter > 0)
        return ComputeWireSweep(pieces, element.wireDiameter, stockBox);

    Box swept;
    for (const qdvGeneralLinearToolTrace& piece : pieces)
    {
        const Frame start = piece.GetStartPosition();
        const Frame end = piece.GetEndPosition();
        swept.Extend(element.cylinder.radius > 0 ? ComputeCylinderSweep(start.position, end.position, start.GetAxis(),
                                                       end.GetAxis(), element.cylinder)
                                                 : ComputeBoxSweep(start, end, element.box));
    }
    return swept;
}

Box ComputeEccentricElementSweep(const Pieces& pieces, const SweptElement& element, const Box& stockBox,
    const Point& spindlePosition, const Point& spindleDirection)
{
    const Frame spindle{spindlePosition, MATH::Quaternion<float>::FromDirection(spindleDirection)};
    const Frame toSpindle = spindle.Inverse();
    const Box swept =
        ComputeElementSweep(TransformPieces(pieces, toSpindle), element, TransformBoxByFrame(toSpindle, stockBox));
    return TransformBoxByFrame(spindle, ComputeTurnedBox(swept, VerifierUtil::Z_AXIS));
}

Box ComputeCylinderSweep(
    const Point& startTip, const Point& endTip, const Point& startAxis, const Point& endAxis, const Cylinder& cylinder)
{
    if (!(cylinder.radius > 0 && cylinder.top > cylinder.bottom))
        return {};

    // All directions that the axis takes on its way, and the line between the cylinder's ends for all of them.
    const Box axes = Box::Between(startAxis, endAxis).Grown(GetBulge(startAxis, endAxis));
    Box line;
    for (const float end : {cylinder.bottom, cylinder.top})
        line.Extend(Box::Between(axes.min * end, axes.max * end));

    // A disc reaches the further along a coordinate, the more its axis leans away from that.
    const Point lean = GetLargestAbs(axes);
    const Point rim = Minimum(Point{std::hypot(lean.y, lean.z), std::hypot(lean.z, lean.x), std::hypot(lean.x, lean.y)},
                          Point{1, 1, 1}) *
                      cylinder.radius;
    return {Minimum(startTip, endTip) + line.min - rim, Maximum(startTip, endTip) + line.max + rim};
}

Box ComputeBoxSweep(const Frame& start, const Frame& end, const Box& box)
{
    if (!box.IsValid())
        return {};
    Box swept = TransformBoxByFrame(start, box);
    swept.Extend(TransformBoxByFrame(end, box));
    return swept.Grown(Length(GetLargestAbs(box)) * GetTurningBulge(start, end));
}

Box ComputeWireSweep(const Pieces& pieces, float diameter, const Box& stockBox)
{
    constexpr float kSteepest = 0.5f; // the planes cut a wire that leans more wider than twice its diameter
    Box swept;
    for (const qdvGeneralLinearToolTrace& piece : pieces)
    {
        const Point places[]{piece.GetStartPosition().position, piece.GetEndPosition().position};
        const Point axes[]{piece.GetStartPosition().GetAxis(), piece.GetEndPosition().GetAxis()};
        const Point halfWay = axes[0] + axes[1];
        const Point lean{std::abs(halfWay.x), std::abs(halfWay.y), std::abs(halfWay.z)};
        const int main = lean.x > std::max(lean.y, lean.z) ? 0 : lean.y > lean.z ? 1 : 2;
        const auto [first, last] = std::minmax({axes[0][main], axes[1][main]});
        if (first < kSteepest && last > -kSteepest) // so it turns, and may come anywhere
        {
            swept.Extend(stockBox);
            continue;
        }
        // Between the planes of the stock that the wire crosses most directly, wherever it crosses them. On its way it
        // stays between where it would at both ends with either direction.
        for (const float plane : {stockBox.min[main], stockBox.max[main]})
            for (const Point& place : places)
                for (const Point& axis : axes)
                    swept.Extend(place + axis * ((plane - place[main]) / axis[main]));
    }
    return swept.Grown(diameter);
}

Box ComputeTurnedBox(const Box& box, VerifierUtil::TurningRotaryAxis axis)
{
    if (!box.IsValid())
        return {};
    Point reach = GetLargestAbs(box);
    reach[axis] = 0;
    const float radius = Length(reach);
    Point minimum{-radius, -radius, -radius};
    Point maximum{radius, radius, radius};
    minimum[axis] = box.min[axis];
    maximum[axis] = box.max[axis];
    return {minimum, maximum};
}

Pieces TransformPieces(const Pieces& pieces, const Frame& frame)
{
    Pieces result;
    result.reserve(pieces.size());
    for (const qdvGeneralLinearToolTrace& piece : pieces)
        result.emplace_back(frame * piece.GetStartPosition(), frame * piece.GetEndPosition());
    return result;
}

Box TransformBoxByFrame(const Frame& frame, const Box& box)
{
    Box result;
    if (box.IsValid())
        for (const Point& corner : GetCorners(box))
            result.Extend(frame.Transform(corner));
    return result;
}
} // namespace Verifier::qdSweepBBox
