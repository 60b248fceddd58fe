/*
 * Draws moves, and the elements or tools that make them, into named debug groups. Most functions
 * first check their debug setting and whether they run for the first slice, then place a copy of
 * the element's mesh at a frame and add its triangles to a group. Some groups are cleared before
 * each drawing and show only the latest state, while the others keep collecting. `ShowCollision`
 * checks no setting itself, so that is left to its caller.
 */
#include "qdVerifierCore/src/intersection/ShowSweeps.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Group = qdvDebugDrawGroup;
using Mesh = cadcam::qdTMesh<float>;

/// All threads would draw the same, so only one does.
bool IsFirstSlice(const Parameters& parameters)
{
    // Division numbers count from 0, so the slice with that number does the drawing.
    return parameters.interleaving.GetDivisionNumber() == 0;
}

// Moves a copy of the element's mesh, so the element keeps its own. The normals have to be
// computed again because only the points are transformed, and a turned frame would leave the old
// ones pointing the wrong way.
Mesh PlaceElement(const qdvToolElement& element, const Frame& frame)
{
    Mesh mesh(element.GetMesh());
    for (auto& point : mesh.GetPoints())
        point = frame.Transform(point);
    mesh.UpdateAllTriangleNormals();
    return mesh;
}

void AddMesh(Group& group, const Mesh& mesh, const Group::Color& color)
{
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        group.AddTriangle(
            {mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, color);
}

std::string Format(const cadcam::qdTPoint3d<float>& place)
{
    constexpr std::uint16_t kDecimals = 5;
    const auto format = [](float value) { return misc::FormatNumber(value, kDecimals, false).ToUtf8(); };
    return std::string("(") + format(place.x) + ", " + format(place.y) + ", " + format(place.z) + ")";
}

// The name holds the element's indices and both end positions, but no orientation. Moves of one
// element whose ends agree to five decimals therefore get the same file name.
void Export(const Mesh& mesh, const qdvGeneralLinearToolTrace& way, const qdvToolElementId& id)
{
    ExportMesh("TurningMesh_Tool_ID_" + std::to_string(id.toolIndex) + "(" + std::to_string(id.elementIndex) +
                   ")_Move_" + Format(way.GetStartPosition().position) + "-" + Format(way.GetEndPosition().position) +
                   ".stl",
        mesh);
}
} // namespace

void ShowTurnedRegion(
    const cadcam::qd2dRegion& region, const qdvSpindleAxis& axis, const Parameters& parameters, bool hasCut)
{
    const bool isFlute = parameters.toolElement->GetType() == qdvToolElementType::Flute;
    // The conditional binds weaker than `||`, so in eccentric turning only the setting for the
    // eccentric buffer counts. In other modes the trace polygon setting is enough for a flute,
    // while other elements need the one for turning arcs.
    const bool isWanted =
        parameters.spindle.mode == MoveMode::EccentricTurning
            ? qdDebugSettings::GetDebugEccentricBuffer()
            : qdDebugSettings::GetDebugTurningArcs() || (isFlute && qdDebugSettings::GetDrawTracePolygon());
    if (!isWanted || !IsFirstSlice(parameters))
        return;
    // The region is flat and given in spindle coordinates, so its points get z = 0 before they are
    // taken back from the spindle.
    const auto toPlace = [&axis](const cadcam::qdTPoint2d<double>& point) {
        return Group::Place(axis.FromSpindle({point.x, point.y, 0}));
    };
    Group& group = Group::Get("TurningArcs");
    // The modulo joins the last point of a polygon to its first: with 4 points, the edge from
    // point 3 ends at point 0.
    for (const cadcam::qd2dPolygon& polygon : region)
        for (std::size_t i = 0; i < polygon.size(); ++i)
            group.AddLine(
                toPlace(polygon[i]), toPlace(polygon[(i + 1) % polygon.size()]), hasCut ? Group::kRed : Group::kYellow);
}

void ShowTurnedBody(const qdvGeneralLinearToolTrace& way, const Parameters& parameters)
{
    if (!qdDebugSettings::GetDebugTurningMeshes()) // one slice sweeps it for all others
        return;
    Mesh mesh = PlaceElement(*parameters.toolElement, way.GetStartPosition());
    // Both ends go into one mesh, so that the export below writes a single file for the move.
    mesh.Merge(PlaceElement(*parameters.toolElement, way.GetEndPosition()));
    AddMesh(Group::Get("TurningMeshes"), mesh, Group::kYellow);
    if (qdDebugSettings::GetExportMeshTools())
        Export(mesh, way, parameters.toolElement->GetId());
}

void ShowRevolvedElement(const Frame& end, const Parameters& parameters)
{
    if (!qdDebugSettings::GetDebugIntersectors() || !IsFirstSlice(parameters))
        return;
    Group& group = Group::Get("revolvedIntersectors");
    group.Clear(); // only the last pass is of interest
    AddMesh(group, PlaceElement(*parameters.toolElement, end), parameters.collisionCheck ? Group::kRed : Group::kGreen);
}

void ShowMeshSweep(const qdvGeneralLinearToolTrace& way, const Parameters& parameters, bool hasCut)
{
    const int detail = qdDebugSettings::GetDebugMeshTools();
    if (detail <= 0 || !IsFirstSlice(parameters))
        return;
    const Frame start = way.GetStartPosition();
    const Frame end = way.GetEndPosition();
    Group& group = Group::Get("meshTools");
    // The colours are the reverse of those in `ShowTurnedRegion`: here green means that material
    // was cut, and red that none was.
    group.AddBox(qdSweepBBox::ComputeBoxSweep(start, end, parameters.toolElement->GetMesh().GetBoundingBox()),
        hasCut ? Group::kGreen : Group::kRed);
    // The box is drawn from detail 1 on, the meshes at both ends only from 2 on.
    if (detail > 1)
        for (const Frame& frame : {start, end})
            AddMesh(group, PlaceElement(*parameters.toolElement, frame), Group::kYellow);
}

void ShowGrinding(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    constexpr float kWidth = 2;
    constexpr float kPointSize = 5;
    constexpr float kLastPointSize = 9;
    if (!IsFirstSlice(parameters))
        return;
    // The two settings work independently. The path in `GrindingPath` grows from move to move,
    // whereas the wheels and the marker of the current position are replaced each time.
    const bool showsWay = qdDebugSettings::GetDebugGrindingInterpolation() > 0;
    const bool showsWheel = qdDebugSettings::GetDebugGrinding() > 0;
    if (showsWheel)
        Group::Get("GrindingIntersector").Clear(); // only the last move is of interest
    if (showsWay)
    {
        Group& last = Group::Get("GrindingPathCurrentPos");
        last.Clear();
        // `back()` needs at least one segment, so an empty trace must not get here while the path
        // is shown.
        last.AddPoint(segments.segments.back().GetEndPosition().position, kLastPointSize, Group::kYellow);
    }
    for (const qdvGeneralLinearToolTrace& segment : segments.segments)
    {
        const Frame end = segment.GetEndPosition();
        if (showsWay)
        {
            Group& group = Group::Get("GrindingPath");
            group.AddLine(segment.GetStartPosition().position, end.position, Group::kRed, kWidth);
            group.AddPoint(end.position, kPointSize, Group::kRed);
        }
        if (showsWheel)
            AddMesh(Group::Get("GrindingIntersector"), PlaceElement(*parameters.toolElement, end), Group::kOrange);
    }
}

void ShowCollision(
    const qdvTool& tool, std::span<const qdvGeneralLinearToolTrace> way, const std::optional<Frame>& collision)
{
    const Group::Color color = collision ? Group::kRed : Group::kGreen;
    // This group isn't cleared here, so the movements of successive searches stay visible side by
    // side.
    Group& group = Group::Get("CollisionTimes");
    for (const qdvGeneralLinearToolTrace& piece : way)
        group.AddLine(piece.GetStartPosition().position, piece.GetEndPosition().position, color);
    // All elements of the tool are drawn, not just the one that collided.
    if (collision)
        for (const qdvToolElement& element : tool.GetElements())
            AddMesh(group, PlaceElement(element, *collision), color);
}
} // namespace Verifier::qdvMoveIntersection
