/*
 * Splits the profile where its arcs turn back in y, then walks the pieces and looks for an end
 * point that drops below the highest y reached since the last gap.
 */
#include "geometry2d/split/qd2dContourHoleFinder.h"

#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include <algorithm>

namespace cadcam
{
bool qd2dContourHoleFinder::HasHole(const qd2dContour<double>& profile)
{
    const qd2dContour<double> pieces = qd2dGeometryYMonotoneSplitter<double>::Split(profile);
    if (pieces.IsEmpty())
        return false;
    constexpr double kShare = 1e-5;
    const double tolerance = kShare * profile.GetBoundingBox().GetDiagonalLength();
    qdTPoint2d<double> last = pieces.GetStartPoint();
    double highest = last.y; // since the last gap
    for (const auto& piece : pieces.GetElements())
    {
        if (piece->GetBoundingBox().GetMaxX() <= tolerance)
            continue; // along the axis
        const qdTPoint2d<double> end = piece->GetEndPoint();
        // A piece that starts elsewhere, also after skipped ones, begins a new climb, so its start
        // may lie lower without counting as a descent.
        if (Length(piece->GetStartPoint() - last) > tolerance)
            highest = piece->GetStartPoint().y;
        highest = std::max(highest, end.y);
        if (end.y < highest - tolerance)
            return true;
        last = end;
    }
    return false;
}
} // namespace cadcam
