/*
 * Tests oriented boxes for overlap and measures what they share. One helper walks the directions
 * that can part two boxes and hands distance and reach to a test: the yes-or-no query stops at the
 * first gap, while the depth query goes on to the end. The bounds of the common part need that yes
 * first, then come from the edges of both boxes, clipped by the other one. Clipping an aligned box
 * turns it into an oriented one and moves the result back.
 */
#include "qdVerifierGeom/TBox3.h"

#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::geom
{
namespace
{
using math::TMatrix3;
using math::TVector3;

template <class T>
TVector3<T> GetAbsolute(const TVector3<T>& v)
{
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

/// Extends bounds in the container's frame, and others in the box's own, by the edges of the box within the container.
template <class T>
void CollectEdges(const TBox3<T>& container, const TBox3<T>& box, TAlignedBox3<T>& there, TAlignedBox3<T>& here)
{
    constexpr T kWidening = 1 + Math::Epsilon<T>(); // keeps what rounding has pushed out of a face by a hair
    const TVector3<T> extent = container.extent * kWidening;
    const TMatrix3<T> toContainer = container.rotation.GetTransposed();
    std::array<TVector3<T>, 8> corners;
    ListCorners<TVector3<T>>(-box.extent, box.extent, CornerOrder::LastAxisFastest, corners);
    // From the box's own frame through the world into the container's, where the faces lie at plus
    // and minus the extent.
    const auto toThere = [&](const TVector3<T>& point)
    { return toContainer * (box.center + box.rotation * point - container.center); };
    for (int a = 0; a < 8; ++a)
        for (const int bit : {1, 2, 4}) // corners whose numbers differ in one bit share an edge
        {
            if (a & bit)
                continue;
            const TVector3<T> start = toThere(corners[a]);
            const TVector3<T> way = toThere(corners[a | bit]) - start;
            Range<T> inside{0, 1};
            for (int axis = 0; axis < 3; ++axis)
                Clip(inside, start[axis], way[axis], {-extent[axis], extent[axis]});
            if (inside.IsEmpty())
                continue;
            for (const T t : {inside.first, inside.last})
            {
                there.Extend(start + way * t);
                // The same point in the box's own frame; mixing the corners gives them exactly at
                // t = 0 and t = 1.
                here.Extend(corners[a] * (1 - t) + corners[a | bit] * t);
            }
        }
}

/// Asks of every direction that can part two boxes how far their centres lie apart along it and how far the boxes reach
/// towards each other, until one fails the test. The directions are at most 1 long; so much shorter are the distances.
template <class T>
bool HoldsInAllDirections(const TBox3<T>& a, const TBox3<T>& b, const auto& test)
{
    constexpr T kParallel = T(0.999999);
    const TMatrix3<T> toA = a.rotation.GetTransposed();
    const TMatrix3<T> cosines = toA * b.rotation;
    // Absolute cosines, since the corner that reaches furthest is wanted, whatever the signs of
    // the axes.
    const TMatrix3<T> reach{GetAbsolute(cosines[0]), GetAbsolute(cosines[1]), GetAbsolute(cosines[2])};
    const TVector3<T> way = toA * (b.center - a.center);
    const TVector3<T> wayInB = b.rotation.GetTransposed() * (b.center - a.center);

    for (int i = 0; i < 3; ++i)
        if (!test(way[i], a.extent[i] + Dot(b.extent, reach[i]), a.rotation.GetColumn(i)))
            return false;
    for (int j = 0; j < 3; ++j)
        if (!test(wayInB[j], Dot(a.extent, reach.GetColumn(j)) + b.extent[j], b.rotation.GetColumn(j)))
            return false;

    // The cross product of parallel axes has no direction, and the faces have told all there is to know.
    for (int i = 0; i < 3; ++i)
        if (std::max({reach[i].x, reach[i].y, reach[i].z}) > kParallel)
            return true;

    // In the frame of a its axis i is a unit vector, so one term drops out. For i = 0 the cross
    // product is (0, -cosines[2][j], cosines[1][j]), and the distance is its dot product with
    // `way`.
    for (int i = 0; i < 3; ++i)
    {
        const int i1 = (i + 1) % 3;
        const int i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j)
        {
            const int j1 = (j + 1) % 3;
            const int j2 = (j + 2) % 3;
            const T distance = way[i2] * cosines[i1][j] - way[i1] * cosines[i2][j];
            const T sum = a.extent[i1] * reach[i2][j] + a.extent[i2] * reach[i1][j] + b.extent[j1] * reach[i][j2] +
                          b.extent[j2] * reach[i][j1];
            if (!test(distance, sum, Cross(a.rotation.GetColumn(i), b.rotation.GetColumn(j))))
                return false;
        }
    }
    return true;
}

template <class T>
void Clamp(TAlignedBox3<T>& bounds, const TVector3<T>& extent)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        bounds.min[axis] = std::clamp(bounds.min[axis], -extent[axis], extent[axis]);
        bounds.max[axis] = std::clamp(bounds.max[axis], -extent[axis], extent[axis]);
    }
}
} // namespace

template <class T>
void TBox3<T>::GetCorners(std::array<Vector, 8>& corners, CornerOrder order) const
{
    std::array<Vector, 8> local;
    // Into a local array first, so that an unknown order leaves the caller's corners alone.
    if (!ListCorners<Vector>(-extent, extent, order, local))
        return;
    for (int k = 0; k < 8; ++k)
        corners[k] = center + rotation * local[k];
}

TBox3<float> OrientedBoxFromAlignedBox(const TAlignedBox3<float>& box, const TMatrix3<float>& rotation)
{
    if (!box.IsValid())
        return {};
    return {box.GetCenter(), box.GetSize() * 0.5f, rotation};
}

TAlignedBox3<float> AlignedBoxOfOrientedBox(const TBox3<float>& box)
{
    const TMatrix3<float>& r = box.rotation;
    // Adds up what the axes contribute: turned by 45 degrees about z, extents of 1 reach 0.707 +
    // 0.707 = 1.414 along x.
    const TVector3<float> reach{
        Dot(GetAbsolute(r[0]), box.extent), Dot(GetAbsolute(r[1]), box.extent), Dot(GetAbsolute(r[2]), box.extent)};
    return {box.center - reach, box.center + reach};
}

TAlignedBox3<float> ClipAlignedBoxByOrientedBox(const TAlignedBox3<float>& box, const TBox3<float>& orientedBox)
{
    if (!box.IsValid())
        return {};
    TAlignedBox3<float> common = ComputeOverlapBounds(OrientedBoxFromAlignedBox(box), orientedBox).first;
    if (!common.IsValid())
        return {};
    // The bounds are local to the aligned box, whose frame differs from the world only by its
    // centre.
    common.min += box.GetCenter();
    common.max += box.GetCenter();
    // Rounding in the centre and the half size may have pushed them past the box.
    common.Intersect(box);
    return common;
}

Range<float> OrientedBoxColumnExtent(const TBox3<float>& orientedBox, const TAlignedBox3<float>& column)
{
    // A miss gives the default box, whose min.z lies above its max.z, so the range is empty.
    const TAlignedBox3<float> common = ClipAlignedBoxByOrientedBox(column, orientedBox);
    return {common.min.z, common.max.z};
}

template <class T>
bool TestIntersection(const TBox3<T>& a, const TBox3<T>& b)
{
    // Equality passes, so touching counts, and so does NaN.
    return HoldsInAllDirections(
        a, b, [](T distance, T reach, const TVector3<T>&) { return !(std::abs(distance) > reach); });
}

bool TestIntersection(const TAlignedBox3<float>& a, const TBox3<float>& b)
{
    // An invalid box would become a point at the origin and could hit b there.
    return a.IsValid() && TestIntersection(OrientedBoxFromAlignedBox(a), b);
}

template <class T>
BoxOverlap<T> FindLeastOverlap(const TBox3<T>& a, const TBox3<T>& b)
{
    BoxOverlap<T> least{std::numeric_limits<T>::max(), {}};
    HoldsInAllDirections(a, b,
        [&least](T distance, T reach, const TVector3<T>& direction)
        {
            const T length = Length(direction);
            // Cross products may be shorter than 1, and distance and reach shrink with them. With
            // reach 3, distance -2 and length 0.5 the depth is 2, and the direction is turned
            // round to point towards b.
            const T depth = (reach - std::abs(distance)) / length;
            if (depth < least.depth)
                least = {depth, direction / std::copysign(length, distance)};
            return true;
        });
    return least;
}

template <class T>
std::pair<TAlignedBox3<T>, TAlignedBox3<T>> ComputeOverlapBounds(const TBox3<T>& a, const TBox3<T>& b)
{
    std::pair<TAlignedBox3<T>, TAlignedBox3<T>> bounds;
    if (!TestIntersection(a, b))
        return bounds;
    CollectEdges(a, b, bounds.first, bounds.second);
    // A corner of the common part lies on an edge of one box within the other, so both turns are
    // needed; the frames swap with the boxes.
    CollectEdges(b, a, bounds.second, bounds.first);
    // Takes back the widening from CollectEdges.
    Clamp(bounds.first, a.extent);
    Clamp(bounds.second, b.extent);
    return bounds;
}

// The templates are defined here, so a further type needs its own lines or won't link.
template struct TBox3<float>;
template struct TBox3<double>;
template bool TestIntersection(const TBox3<float>&, const TBox3<float>&);
template bool TestIntersection(const TBox3<double>&, const TBox3<double>&);
template BoxOverlap<float> FindLeastOverlap(const TBox3<float>&, const TBox3<float>&);
template BoxOverlap<double> FindLeastOverlap(const TBox3<double>&, const TBox3<double>&);
template std::pair<TAlignedBox3<float>, TAlignedBox3<float>> ComputeOverlapBounds(
    const TBox3<float>&, const TBox3<float>&);
template std::pair<TAlignedBox3<double>, TAlignedBox3<double>> ComputeOverlapBounds(
    const TBox3<double>&, const TBox3<double>&);
} // namespace Verifier::geom
