/*
 * Checks a diamond insert and gives its bounding box. The constructor first tests the single
 * values, then builds the faces without an inset and compares where they meet. That order matters:
 * the geometry divides by cosines and takes tangents, which need the angles limited beforehand.
 * The box uses only length, width and thickness of the shape.
 */
#include "tools/shaped/qdOpticDiamondTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"
#include "tools/shaped/OpticDiamondGeometry.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
qdOpticDiamondTool::qdOpticDiamondTool(
    const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, const Shape& shape, Units units)
    : qdToolKind(holder, arbor, units), m_shape(shape)
{
    ValidateValues();
    ValidateGeometry();
}

void qdOpticDiamondTool::ValidateValues() const
{
    // Keeps tangents finite. The clearance may be 0 and the rake negative, but the included angle
    // must be positive.
    constexpr double kBelowRightAngle = 89.999999999999;
    const Shape& shape = m_shape;
    CheckToolValue(shape.radius >= kRounding, Error::DiamondRadiusNotPositive);
    CheckToolValue(
        shape.includedAngle >= kRounding && shape.includedAngle <= kBelowRightAngle, Error::DiamondIncludedAngle);
    CheckToolValue(std::abs(shape.rakeAngle) <= kBelowRightAngle, Error::DiamondRakeAngle);
    CheckToolValue(shape.clearanceAngle >= 0 && shape.clearanceAngle <= kBelowRightAngle, Error::DiamondClearanceAngle);
    CheckToolValue(shape.length > 0 && shape.width > 0 && shape.thickness > 0, Error::DiamondSizeNotPositive);
}

/// Builds the faces and looks whether they meet as those of a diamond do.
void qdOpticDiamondTool::ValidateGeometry() const
{
    using namespace OpticDiamond;
    constexpr double kRadians = std::numbers::pi / 180;
    const bool isConical = m_shape.clearanceType == CT_CONICAL;
    const bool hasHalfEdge = m_shape.radiusType != RT_FULL;
    const Edge edge{m_shape.radius, isConical, m_shape.clearanceAngle * kRadians, m_shape.rakeAngle * kRadians};
    const ClearanceSurface surface = BuildClearanceSurface(edge);
    const Quadric quadric = BuildClearanceQuadric(surface, edge, 0);
    const Faces faces = BuildToolPlanes(
        {m_shape.includedAngle * kRadians, m_shape.length, m_shape.width, m_shape.thickness, hasHalfEdge}, edge,
        surface, 0);
    // Throws by itself when the planes have no common point, before the comparison around it is
    // made.
    const auto meet = [&faces](Face a, Face b, Face c) { return IntersectThreePlanes(faces[a], faces[b], faces[c]); };

    const double clearance = std::tan(edge.clearanceAngle);
    const double backOffset = faces[Back].offset;
    // A cone narrows towards the back and a cylinder doesn't. The default shape gives 0.5 - 0.466
    // * 0.866 = 0.096; a negative result means that the cone's apex lies in front of the back
    // face.
    const double backRadius = edge.radius - (isConical ? clearance * backOffset : 0);
    // At the centre's height the flank must still be within the width: the default shape has y =
    // -0.65 against -1.
    CheckToolValue(meet(Top, Tip, RightFlank).y >= -m_shape.width / 2, Error::DiamondRakeTooWide);
    CheckToolValue(meet(Back, RightFlank, RightSide).z <= faces[End].offset, Error::DiamondTooShort);
    CheckToolValue(backRadius >= 0, Error::DiamondBackDegenerated);

    // The y at which the middle plane crosses the back face. A half edge leans away there, which
    // leaves less room: with the default sizes -0.404, so -0.096 fails the next check, while a
    // full edge passes with 0.
    const double highest = hasHalfEdge ? -clearance * backOffset : 0;
    CheckToolValue(-backRadius <= highest, Error::DiamondBackFlattened);
    CheckToolValue(meet(Back, Tip, RightFlank).y <= highest, Error::InvalidToolDefinition);

    // The line climbs the rake face from the tip, so the first crossing is the lower one, on the
    // cutting edge. A miss is rejected as well.
    const std::optional<Vector> edgeEnd =
        IntersectLineWithQuadric(quadric, Cross(faces[Rake].normal, faces[Middle].normal), meet(Tip, Top, Middle));
    CheckToolValue(edgeEnd && edgeEnd->z >= -backOffset, Error::InvalidToolDefinition);
    if (hasHalfEdge)
        CheckToolValue(meet(End, Top, Middle).y <= m_shape.width / 2, Error::InvalidToolDefinition);
    CheckToolValue(meet(Back, Slant, RightFlank).y <= highest, Error::InvalidToolDefinition);
}

qd3dBoundingBox<double> qdOpticDiamondTool::GetBoundingBox(std::uint32_t partMask) const
{
    const qd3dBoundingBox<double> body(
        {-m_shape.width / 2, 0, 0}, {m_shape.width / 2, m_shape.thickness, m_shape.length});
    return GetBoundingBoxOnBody(body, partMask);
}
} // namespace cadcam
