/*
 * Turns the nails of a stock into triangles, for an STL file or as a mesh in memory.
 * `HasRoundMesh` decides between two ways: a general triangulator reads the nails directly,
 * whereas for a round body `MakeRoundSurface` traces the profile, turns it about the spindle axis
 * and hands over a finished surface. `ExportStock` then either streams the triangles to the file
 * or first builds the whole mesh, which it needs for reduction or when the caller wants the mesh
 * itself.
 */
#include "qdVerifierCore/src/stockmesh/ExportStock.h"

#include "foundation/qdPerformanceTimer.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "meshes/WriteMeshToSTL.h"
#include "meshes/qdMeshHelper.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/stockmesh/MakeSweepFinder.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierGeom/CircleSegmentCount.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/meshing/CreateRevolvedMesh.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <numbers>
#include <ranges>

namespace Verifier
{
namespace
{
/// The number of sides of a mesh that imitates a round body. The mesh may differ from the body by the tolerance, or by
/// a nail distance if the tolerance is 0. Sides needn't be shorter than a nail distance.
int CountSides(const std::vector<cadcam::qd2dPolyLine<double>>& outlines, float precision, float tolerance)
{
    constexpr int kFewest = 48;
    double radius = 0;
    // The outlines have the position along the axis as x and the radius as y, so the largest y is
    // the widest place.
    for (const auto& outline : outlines)
        for (const auto& point : outline.GetPoints())
            radius = std::max(radius, point.y);
    const auto diameter = static_cast<float>(2 * radius);
    // The last argument is at least a nail distance, even if the body is thinner than that or
    // there are no outlines and the radius stays 0.
    return std::max(kFewest, math::CircleSegmentCount(diameter / 2, tolerance > 0 ? tolerance : precision, precision,
                                 std::max(diameter, precision)));
}

std::unique_ptr<qdvTriangulator> CreateTriangulator(qdvWorkpiece& stock, const SurfaceWish& wish, bool isRound)
{
    // The caller passes `isRound`, so that `ExportStock`, which also bases other choices on it,
    // tests the roundness just once.
    if (!isRound)
        return qdvTriangulator::Create(stock, wish);
    return std::make_unique<qdvExtFieldTriangulator>(MakeRoundSurface(stock, wish));
}

/// Writes the triangles one by one, so that the whole mesh never has to be in memory.
void WriteToSTL(const qdvTriangulator& triangulator, const misc::qdstring& fileName, bool hasColors)
{
    std::size_t count = 0;
    std::size_t discarded = 0; // triangles with two equal corners
    qdvSTLExport file(fileName, hasColors);
    triangulator.Triangulate(
        [&](std::span<const qdvTriangulator::Triangle> triangles)
        {
            for (const auto& [corners, kind] : triangles)
            {
                const auto& [a, b, c] = corners;
                // With colors, `kind` holds the bits of a `qdvColorData` and is reinterpreted, not
                // converted. The return value tells whether the triangle was written, and only
                // then does it count as such.
                const bool isWritten = hasColors ? file.AddTriangleWithColor(a, b, c, std::bit_cast<qdvColorData>(kind))
                                                 : file.AddTriangle(a, b, c);
                ++(isWritten ? count : discarded);
            }
        });
    file.Close();
    LogLine() << "Number of discarded degenerated triangles: " << discarded;
    LogLine() << "Number of triangles written: " << count;
}

/// The solid of revolution that closed outlines make when they turn about X, Y or Z. The material is on their left.
cadcam::qdTMesh<float> Turn(
    const std::vector<cadcam::qd2dPolyLine<double>>& outlines, VerifierUtil::TurningRotaryAxis axis, int sideCount)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    cadcam::qdTMesh<float> all(kMetric);
    for (const auto& outline : outlines)
    {
        cadcam::qd2dPolyLine<double> mirrored; // `RevolveOutline` wants the radius as x
        // Swapping the coordinates mirrors the outline and so reverses its sense. (0,0), (1,0),
        // (1,1) runs counter-clockwise, but (0,0), (0,1), (1,1) runs clockwise. Going through the
        // points backwards puts the material on the left again.
        for (const auto& point : outline.GetPoints() | std::views::reverse)
            mirrored.AddPoint({point.y, point.x});
        all.Merge(*cadcam::qdMeshHelper::ToFloatMesh(*cadcam::RevolveOutline(mirrored, sideCount, kMetric)));
    }
    // The outlines were turned about Z; this carries the points over to the real rotary axis. The
    // normals must be computed after it.
    for (auto& point : all.GetPoints())
        point = util::FromNewZ(axis, point);
    all.UpdateAllTriangleNormals();
    return all;
}

/// Finds which cut has made a point on the surface of a turned body. The point stands for the whole circle around the
/// axis, so the nails at several angles are looked at. The one that ends nearest to the circle decides: at other angles
/// a mill may have removed the turned surface.
qdvVertexData FindDataOfCircle(const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis,
    const Dual::Vector& place, const Dual::Vector& normal)
{
    constexpr int kAngles = 24;
    const Dual::Vector own = util::ToNewZ(axis, place);
    const Dual::Vector ownNormal = util::ToNewZ(axis, normal);
    const float radius = std::hypot(own.x, own.y);
    // The part of the normal that points away from the axis. For the point (3, 4) and the normal
    // (0.6, 0.8) it is (1.8 + 3.2) / 5 = 1. On the axis itself there is no such direction, hence
    // 0.
    const float outwards = radius > 0 ? (own.x * ownNormal.x + own.y * ownNormal.y) / radius : 0;
    const float spacing = stock.GetPrecision();
    // If no angle yields a nail end, this is returned as it is, with just the normal filled in.
    qdvVertexData nearest{.normal = normal};
    float least = std::numeric_limits<float>::max();
    for (int i = 0; i < kAngles; ++i)
    {
        // The angles are 4.5, 19.5, 34.5 degrees and so on, which never hits a multiple of 45.
        const float angle = 2 * std::numbers::pi_v<float> * (static_cast<float>(i) + 0.3f) / kAngles; // beside the grid
        const Dual::Vector way(std::cos(angle), std::sin(angle), 0);
        // Point and normal are both rotated to this angle. The board is chosen anew each time,
        // because the rotated normal points in another direction.
        const Dual::Vector turned = util::FromNewZ(axis, way * outwards + Dual::Vector(0, 0, ownNormal.z));
        const qdvBoard& board = stock.GetSteepestBoard(turned);
        const Dual::Vector there = board.ToBoard(util::FromNewZ(axis, way * radius + Dual::Vector(0, 0, own.z)));
        qdvBoard::Room room;
        // Looks along the nail nearest to the rotated point. The last argument tells whether the
        // surface faces down the nail, which separates its lower ends from its upper ones.
        const auto* const end =
            qdvBoard::FindEnd(board.ReadNail(board.GetIndex(SI::FindNearestLine(board.GetFirstAxis(), there.x),
                                                 SI::FindNearestLine(board.GetSecondAxis(), there.y)),
                                  room),
                there.z, turned[board.GetDirection()] < 0);
        if (!end)
            continue;
        const Dual::Vector found = util::FromNewZ(board.GetDirection(), end->data.GetShownNormal());
        // A deviating normal counts like a distance: nothing if both agree, one nail distance if
        // they are perpendicular, two if they are opposite. With a spacing of 0.1, an end that is
        // off by 0.02 but perpendicular gets 0.12 and loses to one that is off by 0.05 with the
        // same normal.
        const float distance = std::abs(end->height - there.z) + spacing * (1 - Dot(found, turned));
        if (distance >= least)
            continue;
        least = distance;
        nearest = end->data;
        // The nail's normal belongs to another angle, so the caller's is put back.
        nearest.normal = normal;
    }
    return nearest;
}

/// What a space shows of a stock along its axis. The outline there depends on the nails next to it.
Range<float> FindPart(const qdvWorkpiece& stock, const qdvWorkpiece::Box& space)
{
    constexpr float kMargin = 4; // in nail distances
    const int axis = stock.GetSpindleState().GetTurningAxis();
    const float margin = kMargin * stock.GetPrecision();
    // With a nail distance of 0.1, a space from 10 to 20 gives 9.6 to 20.4.
    return {space.min[axis] - margin, space.max[axis] + margin};
}
} // namespace

bool IsShownSpinning(const qdvWorkpiece& stock)
{
    return stock.HasLevelNails() && stock.GetSpindleState().IsAlwaysOn() && !GetTurningSection(stock).IsValid();
}

bool HasRoundMesh(const qdvWorkpiece& stock)
{
    // A stock that is shown spinning gets a round mesh even if its nails aren't round. Otherwise
    // the roundness must be exact, and it is only tested once the cheaper conditions hold.
    const qdvTurningSpindleState& spindle = stock.GetSpindleState();
    return IsShownSpinning(stock) ||
           (stock.HasLevelNails() && spindle.IsOn() && IsRotational(stock, spindle.GetTurningAxis(), Roundness::Exact));
}

Dual::Surface MakeRoundSurface(const qdvWorkpiece& stock, const SurfaceWish& wish)
{
    const VerifierUtil::TurningRotaryAxis axis = stock.GetSpindleState().GetTurningAxis();
    auto outlines = TraceProfile(CreateRotationalField(stock, axis, wish.refineFactor, FindPart(stock, wish.space)));
    // Done before turning, because each point that remains becomes a whole ring of corners, with
    // 48 sides or more.
    for (auto& outline : outlines)
        cadcam::qdParallelSegmentsEliminator::Eliminate(outline, stock.GetRelativeEpsilon());
    Dual::Surface surface =
        Dual::ToSurface(Turn(outlines, axis, CountSides(outlines, stock.GetPrecision(), wish.tolerance)));
    if (wish.findKind)
        for (Dual::Triangle& triangle : surface.triangles)
        {
            const auto& [a, b, c] = triangle.corners;
            // The triangle's centre stands for all of it, so a triangle gets one kind even if
            // several cuts meet in it.
            const Dual::Vector middle = (surface.vertices[a] + surface.vertices[b] + surface.vertices[c]) / 3;
            triangle.kind = wish.findKind(FindDataOfCircle(stock, axis, middle, triangle.normal), middle);
        }
    surface.DropHidden();
    return surface;
}

std::unique_ptr<qdvTriangulator> CreateTriangulator(qdvWorkpiece& stock, const SurfaceWish& wish)
{
    return CreateTriangulator(stock, wish, HasRoundMesh(stock));
}

qdvWorkpiece::Box GetShownBox(const qdvWorkpiece& stock)
{
    const qdvWorkpiece::Box& box = stock.GetStockBox();
    // While spinning, the stock sweeps more room than its own box, so the box is turned about the
    // axis too.
    return IsShownSpinning(stock) ? qdSweepBBox::ComputeTurnedBox(box, stock.GetSpindleState().GetTurningAxis()) : box;
}

qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish)
{
    LogLine() << "Triangulate export mesh - begin ";
    const misc::qdPerformanceTimer timer;
    const bool isRound = HasRoundMesh(stock);
    const bool isExact = qdDebugSettings::GetUseNailNeighbourTriangulator();
    // Only a mesh that comes from the general triangulator is reduced, and only if a tolerance is
    // wished.
    const bool isReduced = wish.surface.tolerance != 0 && !isRound && !isExact;
    if (wish.hasColors && isReduced)
        LogLine() << "WARNING: Colored STL files with decimation are not yet supported. If you need this feature "
                     "please contact Quandor.";

    // The quality sets a lower limit: a wished 0.01 with a quality tolerance of 0.05 gives 0.05.
    // Without reduction, the quality alone counts.
    const float tolerance =
        std::max(isReduced ? wish.surface.tolerance : 0, qdvTriangulator::GetTolerance(stock, wish.quality));
    SurfaceWish surface = wish.surface;
    surface.tolerance = tolerance;
    if (wish.simulation && qdDebugSettings::GetUseSweepDistTriangulator())
        surface.findSweep = MakeSweepFinder(stock, *wish.simulation);
    // A round stock gets the unchanged wish, since `CountSides` must see the caller's tolerance,
    // where 0 means a nail distance.
    const std::unique_ptr<qdvTriangulator> triangulator =
        CreateTriangulator(stock, isRound ? wish.surface : surface, isRound);
    // Here the triangles can go to the file as they are produced. No mesh exists afterwards, so
    // the result is null.
    if (wish.fileName && !isReduced && !isExact)
    {
        WriteToSTL(*triangulator, *wish.fileName, wish.hasColors);
        return {};
    }
    const auto mesh = triangulator->CreateMesh();
    if (!wish.fileName)
        return mesh;
    cadcam::WriteMeshToSTL(*wish.fileName, *mesh, true, true);
    LogLine() << "Write mesh done after " << timer.GetElapsed();
    // After writing a file, the mesh is returned only if it was reduced and the stock has level
    // nails; otherwise the caller gets null.
    const bool isReturned = isReduced && stock.HasLevelNails();
    return isReturned ? mesh : qdvTriangulator::MeshPointer();
}
} // namespace Verifier
