/*
 * Picks the way to a mesh by the type of the solid. Revolved solids and wires become a profile
 * that is grown, cut into chords and turned about the axis; extruded solids have a mesher of their
 * own, and given meshes are copied. Holders of turning inserts and unknown solids throw.
 */
#include "tools/meshing/CreateSolidMesh.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/approximation/qdProfilePen.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/meshing/CreateExtrudedMesh.h"
#include "tools/meshing/CreateRevolvedMesh.h"
#include "tools/parts/AllSolidDefinitions.h"

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using Mesh = qdTMesh<double>;

/// A wire ends round at the bottom when it is long enough. One without end reaches far both ways.
Contour GetWireProfile(const qdWireSolidDefinition<double>& wire)
{
    constexpr double kFar = 10000;
    const double radius = wire.GetWireDiameter() / 2;
    const double bottom = wire.HasInfiniteLength() ? -kFar : 0;
    const double top = wire.HasInfiniteLength() ? kFar : wire.GetWireLength();
    // The round end takes up one radius of height. Diameter 4 and length 10 give an arc about (0,
    // 2) from (0, 0) to (2, 2), then a line up to (2, 10); with length 1 there is no room for it
    // and the bottom is flat.
    const bool isRound = !wire.HasInfiniteLength() && radius <= top;
    const qdTPoint2d<double> side{radius, isRound ? radius : bottom};

    qdProfilePen pen({0, bottom});
    isRound ? pen.ArcTo({0, radius}, side) : pen.LineTo(side);
    pen.LineTo({radius, top});
    pen.LineTo({0, top});
    return pen.GetContour();
}

misc::qdAutoPointer<Mesh> CopyWithUsualPrecision(const Mesh& mesh)
{
    // The precision of the source isn't passed on, which is the point of this copy. The normals
    // have to follow separately and in the same order, since the triangles refer to them by index.
    const auto copy = misc::MakeAutoPointer<Mesh>(mesh.GetPoints(), mesh.GetTriangles(), mesh.GetUnits());
    copy->GetNormals() = mesh.GetNormals();
    return copy;
}
} // namespace

misc::qdAutoPointer<Mesh> CreateSolidMesh(const qdSolidDefinition<double>& solid, double tolerance, double growth)
{
    using Result = misc::qdAutoPointer<Mesh>;
    // Growth comes before polygonizing, while arcs are still arcs, and with its sign turned, as
    // the helper takes an inset.
    const auto revolve = [&](const Contour& profile)
    {
        const Contour grown = qdRevolvedToolApproximationHelpers::ApproximateContour(profile, tolerance, -growth);
        return CreateRevolvedMesh(
            qd2dGeometryPolygonizer<double>::Polygonize(grown, tolerance), tolerance, solid.GetUnits());
    };
    // The last handler takes every solid without one of its own, so a new type throws until it
    // gets a handler here.
    return misc::Visit(
        solid, &qdSolidDefinition<double>::AcceptVisitor,
        [&](const qdRevolvedSolidDefinition<double>& revolved) { return revolve(revolved.GetProfile()); },
        [&](const qdWireSolidDefinition<double>& wire) { return revolve(GetWireProfile(wire)); },
        [&](const qdExtrudedSolidDefinition<double>& extruded)
        { return CreateExtrudedMesh(extruded, tolerance, growth); },
        [](const qdMeshSolidDefinition<double>& mesh) { return CopyWithUsualPrecision(mesh.GetMesh()); },
        [](const qdContourTurningSolidDefinition<double>&) -> Result
        { throw qdcadcamException(Error::ContourSolidNotHandled); },
        [](const qdTurningSolidDefinition<double>&) -> Result
        { throw qdcadcamException(Error::TurningSolidNotHandled); },
        [](const qdSolidDefinition<double>&) -> Result { throw qdcadcamException(Error::SolidNotHandled); });
}
} // namespace cadcam
