#include "qdVerifierCore/src/collision/MeasureTurnedClearance.h"

#include "qdVerifierCore/src/collision/ClearanceMeter.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>

/// All is measured in the half-plane beside the axis: x along it, y the distance from it. What turns about the axis
/// comes as near to something there as in space.
namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Vector = qdvSpindleAxis::Vector;
using Corners = ClearanceMeter::Corners;
using Triangle = cadcam::TriangleTree::Triangle;

/// Calls `use` for pieces of a triangle, by corners as the axis sees them, and with these corners in the half-plane.
/// Distances from the axis change unevenly, so it is divided where they do most. What surely lies outside of the space
/// is left out.
class Turner
{
public:
    Turner(const qdvSpindleAxis& axis, const qdvTurnedSpace& space, double tolerance)
        : m_axis(axis), m_space(space), m_tolerance(tolerance)
    {
    }

    void Turn(const Corners& corners, const ClearanceMeter::Measure& use, int depth = 0) const
    {
        Corners seen;
        std::ranges::transform(corners, seen.begin(), [&](const Vector& corner) { return m_axis.ToSpindle(corner); });
        if (IsOutside(seen, m_space))
            return;
        const auto getRadius = [](const Vector& place) { return std::hypot(place.y, place.z); };
        constexpr int kDeepest = 30;
        double most = m_tolerance;
        int side = -1;
        for (int i = 0; i < 3 && depth < kDeepest; ++i)
        {
            const Vector& from = seen[i];
            const Vector& to = seen[(i + 1) % 3];
            const double sag = (getRadius(from) + getRadius(to)) / 2 - getRadius((from + to) / 2);
            if (sag > most)
            {
                most = sag;
                side = i;
            }
        }
        if (side >= 0)
        {
            const Vector& from = corners[side];
            const Vector& to = corners[(side + 1) % 3];
            const Vector& other = corners[(side + 2) % 3];
            const Vector middle = (from + to) / 2;
            Turn({from, middle, other}, use, depth + 1);
            Turn({middle, to, other}, use, depth + 1);
            return;
        }
        for (Vector& corner : seen)
            corner = {corner.x, getRadius(corner), 0};
        use(corners, seen);
    }

private:
    const qdvSpindleAxis& m_axis;
    qdvTurnedSpace m_space;
    double m_tolerance;
};
} // namespace

std::vector<Clearance> MeasureTurnedClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    workpiece.FlushChanges();
    const qdvSpindleAxis axis(workpiece.GetSpindleState().GetTurningAxis());
    const qdvTurnedSpace material = FindMaterialAround(axis, workpiece, {});
    if (material.IsEmpty())
        return {};
    const qdvTurnedSpace space = material.Grown(reach + workpiece.GetPrecision());
    constexpr double kCoarseness = 0.05; // as a share of the precision: nails tell no more
    const Turner turner(axis, space, kCoarseness * workpiece.GetPrecision());
    std::vector<Triangle> turned;
    double first = space.last;
    double last = space.first;
    for (const Triangle& triangle : mesh.GetTriangles())
    {
        Corners corners;
        std::ranges::transform(triangle.corners, corners.begin(),
            [&](const Point& corner) { return Vector(placement.Transform(corner)); });
        turner.Turn(corners,
            [&](const Corners&, const Corners& placed)
            {
                turned.push_back({{Point(placed[0]), Point(placed[1]), Point(placed[2])}, 0});
                for (const Vector& corner : placed)
                {
                    first = std::min(first, corner.x);
                    last = std::max(last, corner.x);
                }
            });
    }
    if (turned.empty())
        return {};
    ClearanceMeter meter(workpiece, reach);
    meter.MeasureInside(mesh, placement);
    meter.MeasureSurface(axis.GetBoxAroundCylinder(first - reach, last + reach, space.radius),
        cadcam::TriangleTree(std::move(turned)),
        [&](const Corners& triangle, const ClearanceMeter::Measure& measure) { turner.Turn(triangle, measure); });
    return meter.GetAll();
}
} // namespace Verifier
