#include "qdVerifierCore/src/collision/MeasureTurnedClearance.h"

#include "qdVerifierCore/src/collision/MeasureNails.h"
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
using Triangle = cadcam::TriangleTree::Triangle;

/// Collects what triangles pass when they turn.
class TurnedMesh
{
public:
    TurnedMesh(const qdvTurnedSpace& space, double tolerance) : m_space(space), m_tolerance(tolerance) {}

    /// By corners as the axis sees them. Distances from the axis change unevenly, so it is divided where they do most.
    /// Beyond the space it need not be right.
    void Add(const std::array<Vector, 3>& corners, int depth = 0)
    {
        if (IsOutside(corners, m_space))
            return;
        const auto getRadius = [](const Vector& place) { return std::hypot(place.y, place.z); };
        constexpr int kDeepest = 30;
        double most = m_tolerance;
        int side = -1;
        for (int i = 0; i < 3 && depth < kDeepest; ++i)
        {
            const Vector& from = corners[i];
            const Vector& to = corners[(i + 1) % 3];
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
            Add({from, middle, other}, depth + 1);
            Add({middle, to, other}, depth + 1);
            return;
        }
        Triangle& turned = m_triangles.emplace_back();
        std::ranges::transform(corners, turned.corners.begin(),
            [&](const Vector& corner) {
                return Point(Vector{corner.x, getRadius(corner), 0});
            });
    }

    const std::vector<Triangle>& GetTriangles() const { return m_triangles; }

private:
    qdvTurnedSpace m_space;
    double m_tolerance;
    std::vector<Triangle> m_triangles;
};

/// Where a body passes the half-plane. Between its corners it can come nearer to the axis, or lie around it.
class BodyTurner
{
public:
    explicit BodyTurner(VerifierUtil::TurningRotaryAxis axis) : m_axis(axis), m_along(static_cast<int>(axis)) {}

    void operator()(MaterialAroundNails::ConvexBody& body, std::vector<cadcam::TriangleTree::ExactPoint>& placed) const
    {
        AddNearestToAxis(body);
        for (const Point& corner : body.GetCorners())
        {
            const auto place = m_axis.ToSpindle(Vector(corner));
            placed.push_back({place.x, std::hypot(place.y, place.z), 0});
        }
    }

private:
    void AddNearestToAxis(MaterialAroundNails::ConvexBody& body) const
    {
        qdvListSurface::AlignedBox box;
        for (const Point& corner : body.GetCorners())
            box.Extend(corner);
        bool isBetweenCorners = false;
        for (const int across : {(m_along + 1) % 3, (m_along + 2) % 3})
        {
            isBetweenCorners |= box.min[across] < 0 && box.max[across] > 0;
            box.min[across] = box.max[across] = std::clamp(0.0f, box.min[across], box.max[across]);
        }
        if (!isBetweenCorners)
            return;
        body.Add(box.min);
        body.Add(box.max);
    }

    qdvSpindleAxis m_axis;
    int m_along;
};
} // namespace

std::vector<Clearance> MeasureTurnedClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    workpiece.FlushChanges();
    const VerifierUtil::TurningRotaryAxis spindle = workpiece.GetSpindleState().GetTurningAxis();
    const qdvSpindleAxis axis(spindle);
    const qdvTurnedSpace material = FindMaterialAround(axis, workpiece, {});
    if (material.IsEmpty())
        return {};
    const float width = reach + workpiece.GetPrecision(); // there is some material around the nails
    const qdvTurnedSpace space = material.Grown(width);
    constexpr double kCoarseness = 0.05; // as a share of the precision: nails tell no more
    TurnedMesh turned(space, kCoarseness * workpiece.GetPrecision());
    for (const Triangle& triangle : mesh.GetTriangles())
    {
        std::array<Vector, 3> corners;
        std::ranges::transform(triangle.corners, corners.begin(),
            [&](const Point& corner) { return axis.ToSpindle(Vector(placement.Transform(corner))); });
        turned.Add(corners);
    }
    const cadcam::TriangleTree obstacle(turned.GetTriangles());
    if (obstacle.IsEmpty())
        return {};

    double first = space.last;
    double last = space.first;
    for (const Triangle& triangle : obstacle.GetTriangles())
        for (const Point& corner : triangle.corners)
        {
            first = std::min<double>(first, corner.x);
            last = std::max<double>(last, corner.x);
        }
    const geom::TAlignedBox3<float> region = axis.GetBoxAroundCylinder(first - width, last + width, space.radius);
    return MeasureNails(workpiece, region, obstacle, BodyTurner(spindle), reach);
}
} // namespace Verifier
