#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierGeom/CornerOrder.h"
#include "qdverifiermath/MATH.h"

#include <cmath>

namespace Verifier::qdSweepBBox
{
namespace
{
/// How far the end of a tool of length 1 swings out of the straight line between its first and its last position.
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

/// The same for a tool that also turns about its own axis: how far any of its points at the distance 1 leaves its
/// chord.
float GetTurningBulge(const Frame& start, const Frame& end)
{
    // Both rotations are even, so the acceleration is bounded, and a path leaves its chord by an eighth of that at
    // most.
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

    // The box of all directions that the axis takes, and then of the cylinder's axis for all of them.
    const Box axes = Box::Between(startAxis, endAxis).Grown(GetBulge(startAxis, endAxis));
    Box line;
    for (const float end : {cylinder.bottom, cylinder.top})
        line.Extend(Box::Between(axes.min * end, axes.max * end));

    // The more a disc's axis leans away from a coordinate axis, the farther the disc extends along that.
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
    constexpr float kSteepest = 0.5f; // a wire that leans more has a section wider than twice its diameter
    Box swept;
    for (const qdvGeneralLinearToolTrace& piece : pieces)
    {
        const Point places[]{piece.GetStartPosition().position, piece.GetEndPosition().position};
        const Point axes[]{piece.GetStartPosition().GetAxis(), piece.GetEndPosition().GetAxis()};
        const Point halfWay = axes[0] + axes[1];
        const Point lean{std::abs(halfWay.x), std::abs(halfWay.y), std::abs(halfWay.z)};
        const int main = lean.x > std::max(lean.y, lean.z) ? 0 : lean.y > lean.z ? 1 : 2;
        const auto [first, last] = std::minmax({axes[0][main], axes[1][main]});
        if (first < kSteepest && last > -kSteepest) // the wire turns so much that it may come anywhere
        {
            swept.Extend(stockBox);
            continue;
        }
        // The wire matters between the two sides of the stock that it crosses most directly. It stays within the box of
        // the points where it crosses them at the start and the end, with either direction.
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
