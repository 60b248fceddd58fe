/*
 * Decides whether a threading flute can cut with its flat outline instead of its extruded solid,
 * and makes that outline as a closed surface. `CutsWithOutline` compares both ends of a trace and
 * refuses movements that stay within the outline's plane. `FlattenToOutline` pushes the far side
 * of the solid back onto the near one. It reads the extruded data without a check, so the element
 * must have some, which `CutsWithOutline` tests.
 */
#include "qdVerifierCore/src/intersection/SweptOutline.h"

#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Solid = cadcam::qdExtrudedSolidDefinition<double>;
using Vector = cadcam::qdTPoint3d<double>;

const Solid& GetSolid(const Parameters& parameters)
{
    return parameters.toolData->GetExtrudedToolElementData(parameters.toolElement->GetId());
}
} // namespace

bool CutsWithOutline(const qdvGeneralLinearToolTrace& trace, const Parameters& parameters)
{
    const qdvToolElement& element = *parameters.toolElement;
    if (parameters.spindle.mode != MoveMode::Threading || element.GetType() != qdvToolElementType::Flute ||
        !parameters.toolData->HasExtrudedToolElementData(element.GetId()))
        return false;

    // Within its own plane an outline sweeps no volume.
    constexpr float kNoTurn = 1e-6f;
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    const cadcam::qdTPoint3d<float> outline(GetSolid(parameters).GetContour().normal);
    const auto normal = start.rotation.Rotate(outline);
    // Turning about the normal itself leaves it unchanged and doesn't count here; such a movement
    // is judged by its way below.
    if (Length(end.rotation.Rotate(outline) - normal) > kNoTurn)
        return true;
    const auto way = end.position - start.position;
    const float length = Length(way);
    // The way has to leave the plane by a share of its own length: with a normal of length 1, a
    // way of 10 needs at least 0.00001 along it. The check of the length comes first because a way
    // of zero would pass the second one, as 0 >= 0.
    return length > parameters.workpiece->GetRelativeEpsilon(kNoTurn) && std::abs(Dot(normal, way)) >= kNoTurn * length;
}

/// The solid is the outline moved along a line, and moved back it has two sides and no thickness.
std::shared_ptr<const SI::ClosedSurface> FlattenToOutline(const Parameters& parameters, float tolerance)
{
    const Solid& solid = GetSolid(parameters);
    const auto toTool = [&](const Vector& local)
    { return Vector(parameters.toolElement->GetSolidTransform().matrix.TransformPoint(solid.ToTool(local))); };
    const Vector onPlane = toTool({0, 0, solid.GetContour().offset});
    // The difference of two transformed points cancels the shift, which a direction must not
    // contain.
    const Vector normal = toTool({0, 0, 1}) - toTool({});
    const Vector extrusion = toTool(solid.GetExtrusionVector()) - toTool({});
    const double height = Dot(extrusion, normal);

    // A negative offset counts as zero, so the outline never shrinks.
    const float growth = std::max(parameters.offset, 0.0f);
    const auto flat = std::make_shared<SI::ClosedSurface>(*parameters.toolElement->GetClosedSurface(growth, tolerance));
    // Half the height separates the two sides, whichever way the extrusion points. With a height
    // of 4, a point 4 away from the plane is moved back onto it, and one at distance 0 stays.
    for (Vector& point : flat->points)
        if (std::abs(Dot(point - onPlane, normal)) > std::abs(height / 2))
            point -= extrusion;
    // The normals were copied along with the unflattened surface and no longer fit the moved
    // points.
    SI::ComputeNormals(*flat);
    return flat;
}
} // namespace Verifier::qdvMoveIntersection
