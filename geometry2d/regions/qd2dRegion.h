#pragma once

#include "qdverifiermath/qdTPoint2d.h"

#include <span>
#include <vector>

/// Regions bounded by straight lines. All of them are put together here, on a grid that is fine enough to keep the
/// corners as exact as they came.
namespace cadcam
{
/// The first point isn't repeated.
using qd2dPolygon = std::vector<qdTPoint2d<double>>;

/// What lies to the left of its polygons: outlines run counter-clockwise, holes clockwise. Several regions in one
/// vector may overlap.
using qd2dRegion = std::vector<qd2dPolygon>;

enum class BooleanOperationType
{
    Intersection,
    Difference,
    SymmetricDifference, ///< what is left of the first, then what is left of the second
    Union
};

/// Whether it runs clockwise.
bool IsHole(const qd2dPolygon& polygon);

/// What lies within an odd number of outlines, whichever way they run.
qd2dRegion MakeRegion(const std::vector<qd2dPolygon>& outlines);

/// Makes one region of several that overlap. Each outline is followed by its holes.
qd2dRegion Unite(const qd2dRegion& regions);

/// The same for many that nearly coincide and so cross each other everywhere: small groups leave little for larger
/// ones.
qd2dRegion Unite(std::span<const qd2dRegion> regions);

qd2dRegion Combine(const qd2dRegion& first, const qd2dRegion& second, BooleanOperationType operation);

/// Moves the border outwards, or inwards by a distance below 0, with round corners.
qd2dRegion Grow(const qd2dRegion& region, double distance, double tolerance);

/// All that outlines enclose within some limits, with a margin around it that closes cracks.
qd2dRegion Cover(const qd2dRegion& outlines, const qd2dRegion& limits, double margin, double tolerance);

/// Leaves out corners, as long as the border moves no farther than the tolerance.
qd2dRegion Simplify(const qd2dRegion& region, double tolerance);

/// Lies between two places along x, its lower and its upper side being straight.
struct qd2dTrapezoid
{
    double first;
    double last;
    double lowFirst;
    double lowLast;
    double highFirst;
    double highLast;
};

/// Pieces of a region without overlaps, by rising places. They only touch.
std::vector<qd2dTrapezoid> SplitIntoTrapezoids(const qd2dRegion& region);
} // namespace cadcam
