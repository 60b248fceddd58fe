/*
 * Turns the dimensions of an insert into planes and a quadric, and intersects these.
 * `BuildClearanceSurface` comes first, as its result feeds the flanks, the quadric and the planes.
 * Without an inset, the clearance surface and the rake plane both pass through the origin, which
 * is the tip of the cutting edge. The surface doesn't store an inset, so `BuildClearanceQuadric`
 * and `BuildToolPlanes` need the same one for matching faces.
 */
#include "tools/shaped/OpticDiamondGeometry.h"

#include "foundation/Require.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/TransformationMatrices.h"

#include <cmath>
#include <numbers>

namespace cadcam::OpticDiamond
{
namespace
{
Quadric Transposed(const Quadric& matrix)
{
    Quadric transposed;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            transposed(row, column) = matrix(column, row);
    return transposed;
}
} // namespace

std::optional<Vector> SolveThreePlanes(const Plane& a, const Plane& b, const Plane& c)
{
    const Vector bc = Cross(b.normal, c.normal);
    // Cramer's rule for planes of the form normal · p = offset. The determinant is 0 when two
    // planes are parallel or all three share a direction.
    const double determinant = Dot(a.normal, bc);
    // Written as a negation so that NaN also ends here.
    if (!(std::abs(determinant) > kRounding))
        return std::nullopt;
    return (bc * a.offset + Cross(c.normal, a.normal) * b.offset + Cross(a.normal, b.normal) * c.offset) / determinant;
}

Vector IntersectThreePlanes(const Plane& a, const Plane& b, const Plane& c)
{
    const std::optional<Vector> point = SolveThreePlanes(a, b, c);
    misc::Require(point, "intersect::qdPlaneIntersector<double>::IntersectThreePlanes: failed");
    return *point;
}

ClearanceSurface BuildClearanceSurface(const Edge& edge)
{
    const double lean = edge.isConical ? edge.rakeAngle : edge.clearanceAngle + edge.rakeAngle;
    // Puts the centre on the rake plane, just so far from the origin that the surface touches the
    // origin. A cone with radius 0.5 and rake -15° gets its centre at x = 0.134, z = 0.5.
    const double distance = edge.radius / std::cos(lean);
    const Vector center{-std::sin(edge.rakeAngle) * distance, 0, std::cos(edge.rakeAngle) * distance};
    const double sine = std::sin(edge.clearanceAngle);
    const double cosine = std::cos(edge.clearanceAngle);
    // The radius is given at the centre, not at the tip: with a clearance of 25°, 0.466 * 0.134 +
    // 0.5 = 0.562, which shrinks to 0.5 at x = 0.
    if (edge.isConical)
        return {center, {1, 0, 0}, {0, 0, -1}, sine / cosine * center.x + edge.radius, sine / cosine, cosine};
    return {center, {cosine, 0, -sine}, {-sine, 0, -cosine}, edge.radius, 0, 1};
}

Flank BuildFlank(const ClearanceSurface& surface, double angle, double inset)
{
    const Vector outwards =
        surface.towardsEdge * std::cos(angle) + Cross(surface.axis, surface.towardsEdge) * std::sin(angle);
    // The inset is measured square to the sloping side, so the radius loses more than that: 0.1 /
    // cos 25° = 0.110.
    const Vector point = surface.point + outwards * (surface.radius - inset / surface.flankCosine);
    return {BuildPlane(outwards - surface.axis * surface.widening, point), point,
        surface.axis + outwards * surface.widening};
}

Quadric BuildClearanceQuadric(const ClearanceSurface& surface, const Edge& edge, double inset)
{
    const double radius = surface.radius - inset / surface.flankCosine;
    // Stands for y² + z² - (radius + widening * x)² = 0 about the x axis. The y² and z² terms
    // aren't set here and keep the values of a fresh matrix. The mixed term sits whole in one
    // cell, so the matrix isn't symmetric.
    Quadric local;
    local(0, 0) = -surface.widening * surface.widening;
    local(3, 0) = -2 * radius * surface.widening;
    local(3, 3) = -radius * radius;

    Quadric toLocal = GetTranslationMatrix(-surface.point);
    // Turns the cylinder's axis onto x. The translation must act first, because the rotation is
    // about the origin.
    if (!edge.isConical)
        toLocal = GetRotationMatrix(Vector{0, 1, 0}, -edge.clearanceAngle * 180 / std::numbers::pi) * toLocal;
    return Transposed(toLocal) * local * toLocal;
}

Faces BuildToolPlanes(const Body& body, const Edge& edge, const ClearanceSurface& surface, double inset)
{
    const Vector center = BuildClearanceSurface(edge).point;
    const Vector rake{std::cos(edge.rakeAngle), 0, std::sin(edge.rakeAngle)};
    Faces faces;
    faces[Rake] = BuildPlane(rake, center - rake * inset);
    faces[Top] = BuildPlane({1, 0, 0}, {center.x - inset, 0, 0});
    faces[Back] = BuildPlane({-1, 0, 0}, {center.x - body.thickness + inset, 0, 0});
    faces[RightSide] = BuildPlane({0, -1, 0}, {0, inset - body.width / 2, 0});
    faces[LeftSide] = BuildPlane({0, 1, 0}, {0, body.width / 2 - inset, 0});
    faces[End] = BuildPlane({0, 0, 1}, {0, 0, body.length - inset});
    // Lies at the height of the centre, not at the tip. The tangent of the half angle keeps Rake,
    // Top and this plane meeting in one line under an inset: rake -15° and inset 0.1 raise it by
    // 0.013.
    faces[Tip] = BuildPlane({0, 0, 1}, {0, 0, center.z + std::tan(-edge.rakeAngle / 2) * inset});

    // The angle is turned to each side of the middle, negative towards -y.
    const Flank right = BuildFlank(surface, -body.includedAngle, inset);
    faces[RightFlank] = right.plane;
    // Parallel to y through the right flank's line of contact. By symmetry it holds the left one's
    // too.
    faces[Slant] = BuildPlane({right.along.z, 0, -right.along.x}, right.point);
    faces[LeftFlank] = BuildFlank(surface, body.includedAngle, inset).plane;

    const double sine = std::sin(edge.clearanceAngle);
    const double cosine = std::cos(edge.clearanceAngle);
    // A half edge ends in a real face, which leans by the clearance angle and moves with the
    // inset. For a full edge the plane merely divides, so the inset leaves it alone.
    faces[Middle] = body.hasHalfEdge
                        ? BuildPlane({-sine, cosine, 0}, {inset * sine, body.sideOffset - inset * cosine, 0})
                        : BuildPlane({0, 1, 0}, {0, body.sideOffset, 0});
    return faces;
}

std::optional<Vector> IntersectLineWithQuadric(const Quadric& quadric, const Vector& direction, const Vector& origin)
{
    using Homogeneous = std::array<double, 4>;
    const Homogeneous d{direction.x, direction.y, direction.z, 0};
    const Homogeneous o{origin.x, origin.y, origin.z, 1};
    double square = 0;
    double linear = 0;
    double constant = 0;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
        {
            const double q = quadric(row, column);
            square += d[row] * q * d[column];
            linear += d[row] * q * o[column] + o[row] * q * d[column];
            constant += o[row] * q * o[column];
        }

    // The line runs along the surface's slope: one crossing at most, and none when the linear term
    // vanishes too.
    if (square == 0)
        return linear == 0 ? std::nullopt : std::optional(origin - direction * (constant / linear));
    const double half = linear / square / 2;
    const double discriminant = half * half - constant / square;
    if (!(discriminant >= 0))
        return std::nullopt;
    // The smaller root, which may lie behind the origin. For y² + z² = 1 and a line from z = -3
    // along +z, half is -3 and the discriminant 1, so it moves by 2 to z = -1.
    return origin - direction * (half + std::sqrt(discriminant));
}
} // namespace cadcam::OpticDiamond
