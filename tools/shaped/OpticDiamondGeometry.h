#pragma once

#include "qdVerifierGeom/qdTPlane3d.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstddef>
#include <optional>

/// The faces of a diamond insert: planes, and the cone or cylinder of its clearance. Angles are in radians.
namespace cadcam::OpticDiamond
{
using Vector = qdTPoint3d<double>;
using Quadric = qdMatrix<double, 4, 4>;
using Plane = qdTPlane3d<double>;

/// Throws for a null normal.
inline Plane BuildPlane(const Vector& normal, const Vector& point)
{
    return {normal, point};
}

/// Empty when the planes don't meet in one point; the other form throws then.
std::optional<Vector> SolveThreePlanes(const Plane& a, const Plane& b, const Plane& c);
Vector IntersectThreePlanes(const Plane& a, const Plane& b, const Plane& c);

/// The surface behind the cutting edge: a cone or a cylinder about an axis.
struct ClearanceSurface
{
    Vector point; ///< on the axis
    Vector axis;
    Vector towardsEdge;
    double radius = 0;   ///< at the point
    double widening = 0; ///< of the radius along the axis
    double flankCosine = 1;
};

struct Edge
{
    double radius;
    bool isConical;
    double clearanceAngle;
    double rakeAngle;
};
ClearanceSurface BuildClearanceSurface(const Edge& edge);

/// A plane that touches the clearance surface.
struct Flank
{
    Plane plane;
    Vector point; ///< where it touches
    Vector along; ///< the way on which it goes on touching
};

/// Where the clearance surface is turned about its axis by the angle, 0 being the middle of the cutting edge.
Flank BuildFlank(const ClearanceSurface& surface, double angle, double inset);

/// All points p with (p, 1)ᵀ · Q · (p, 1) = 0. The inset moves every face into the insert.
Quadric BuildClearanceQuadric(const ClearanceSurface& surface, const Edge& edge, double inset);

enum Face : std::size_t
{
    Top,
    Back,
    RightSide,
    LeftSide,
    End,
    Rake,
    Tip,
    Slant,
    RightFlank,
    LeftFlank,
    Middle, ///< halves the cutting edge, or bounds half a one
    FaceCount
};
using Faces = std::array<Plane, FaceCount>;

struct Body
{
    double includedAngle;
    double length;
    double width;
    double thickness;
    bool hasHalfEdge;
    double sideOffset = 0; ///< of the middle
};
Faces BuildToolPlanes(const Body& body, const Edge& edge, const ClearanceSurface& surface, double inset);

/// The first place of the line on the surface; none when it misses.
std::optional<Vector> IntersectLineWithQuadric(const Quadric& quadric, const Vector& direction, const Vector& origin);
} // namespace cadcam::OpticDiamond
