#include "qdVerifierCore/src/stockmesh/ExportStock.h"

#include "foundation/qdPerformanceTimer.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "meshes/WriteMeshToSTL.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/stockmesh/PutOnSweeps.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierCore/src/triangulation/FindKinds.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierGeom/CircleSegmentCount.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
/// For a round body that strays no farther than is wanted, or than nails are apart. Sides as short as that are enough.
int CountSides(const std::vector<cadcam::qd2dPolyLine<double>>& outlines, float precision, float tolerance)
{
    constexpr int kFewest = 48;
    double radius = 0;
    for (const auto& outline : outlines)
        for (const auto& point : outline.GetPoints())
            radius = std::max(radius, point.y);
    const auto diameter = static_cast<float>(2 * radius);
    return std::max(kFewest, math::CircleSegmentCount(diameter / 2, tolerance > 0 ? tolerance : precision, precision,
                                 std::max(diameter, precision)));
}

std::unique_ptr<qdvTriangulator> Show(qdvWorkpiece& stock, const SurfaceWish& wish, int refineFactor, bool isRound)
{
    if (!isRound)
        return qdvTriangulator::Create(stock, wish);
    return std::make_unique<qdvExtFieldTriangulator>(MakeRoundSurface(stock, wish, refineFactor));
}

/// Besides the whole mesh, which needn't be in memory, this is all that a file needs.
void WriteToSTL(const qdvTriangulator& triangulator, const misc::qdstring& fileName, bool hasColors)
{
    std::size_t count = 0;
    std::size_t discarded = 0; // without an area
    qdvSTLExport file(fileName, hasColors);
    triangulator.Triangulate(
        [&](std::span<const qdvTriangulator::Triangle> triangles)
        {
            for (const auto& [corners, kind] : triangles)
            {
                const auto& [a, b, c] = corners;
                const bool isWritten = hasColors ? file.AddTriangleWithColor(a, b, c, std::bit_cast<qdvColorData>(kind))
                                                 : file.AddTriangle(a, b, c);
                ++(isWritten ? count : discarded);
            }
        });
    file.Close();
    LogLine() << "Number of discarded degenerated triangles: " << discarded;
    LogLine() << "Number of triangles written: " << count;
}

/// The solid that closed outlines pass when they turn about X, Y or Z in so many steps. The material lies to their
/// left.
class TurnedMesh
{
public:
    TurnedMesh(VerifierUtil::TurningRotaryAxis axis, int stepCount)
        : m_axis(static_cast<std::uint32_t>(axis)), m_stepCount(static_cast<std::uint32_t>(stepCount))
    {
    }

    void Add(const cadcam::qd2dPolyLine<double>& outline)
    {
        const std::size_t count = outline.GetPoints().size() - 1;
        std::vector<Ring> rings;
        for (std::size_t i = 0; i < count; ++i)
            rings.push_back(AddRing(outline.GetPoints()[i]));
        for (std::size_t i = 0; i < count; ++i)
            for (std::uint32_t step = 0; step < m_stepCount; ++step)
                AddFace(rings[i], rings[(i + 1) % count], step);
    }

    qdvTriangulator::MeshPointer Create() const
    {
        return misc::MakeAutoPointer<Mesh>(m_points, m_triangles, measures::qdMeasurable::Units::Metric);
    }

private:
    using Mesh = cadcam::qdTMesh<float>;

    /// Where a point of the outline passes; on the axis it stays where it is.
    struct Ring
    {
        std::uint32_t first;
        bool isPoint;
    };

    Ring AddRing(const cadcam::qdTPoint2d<double>& point)
    {
        const Ring ring{static_cast<std::uint32_t>(m_points.size()), !(point.y > 0)};
        for (std::uint32_t step = 0; step < (ring.isPoint ? 1 : m_stepCount); ++step)
        {
            const double angle = 2 * std::numbers::pi * step / m_stepCount;
            m_points.push_back(util::FromNewZ(m_axis, util::Vector(cadcam::qdTPoint3d<double>{point.y * std::cos(angle),
                                                          point.y * std::sin(angle), point.x})));
        }
        return ring;
    }

    std::uint32_t GetPoint(const Ring& ring, std::uint32_t step) const
    {
        return ring.isPoint ? ring.first : ring.first + step % m_stepCount;
    }

    void AddFace(const Ring& from, const Ring& to, std::uint32_t step)
    {
        const std::uint32_t a = GetPoint(from, step);
        const std::uint32_t b = GetPoint(to, step);
        const std::uint32_t c = GetPoint(to, step + 1);
        const std::uint32_t d = GetPoint(from, step + 1);
        if (!to.isPoint)
            AddTriangle(a, b, c);
        if (!from.isPoint)
            AddTriangle(a, c, d);
    }

    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        m_triangles.push_back(
            {.vertexIndices = {a, b, c}, .normal = GetFaceNormal(m_points[a], m_points[b], m_points[c])});
    }

    std::uint32_t m_axis;
    std::uint32_t m_stepCount;
    Mesh::Points m_points;
    Mesh::Triangles m_triangles;
};
} // namespace

bool ShowsAllItPasses(const qdvWorkpiece& stock)
{
    return stock.HasLevelNails() && stock.GetSpindleState().IsAlwaysOn() && !GetTurningSection(stock).IsValid();
}

bool ComesOutRound(const qdvWorkpiece& stock)
{
    const qdvTurningSpindleState& spindle = stock.GetSpindleState();
    return ShowsAllItPasses(stock) ||
           (stock.HasLevelNails() && spindle.IsOn() && IsRotational(stock, spindle.GetTurningAxis(), Roundness::Exact));
}

Dual::Surface MakeRoundSurface(const qdvWorkpiece& stock, const SurfaceWish& wish, int refineFactor)
{
    const VerifierUtil::TurningRotaryAxis axis = stock.GetSpindleState().GetTurningAxis();
    auto outlines = TraceProfile(CreateRotationalField(stock, axis, refineFactor));
    for (auto& outline : outlines)
        cadcam::qdParallelSegmentsEliminator::Eliminate(outline, stock.GetRelativeEpsilon());
    TurnedMesh mesh(axis, CountSides(outlines, stock.GetPrecision(), wish.tolerance));
    for (const auto& outline : outlines)
        mesh.Add(outline);
    Dual::Surface surface = Dual::ToSurface(*mesh.Create());
    if (wish.findKind)
        Dual::FindKinds(surface, stock, wish.findKind);
    surface.DropHidden();
    return surface;
}

std::unique_ptr<qdvTriangulator> ShowStock(qdvWorkpiece& stock, const SurfaceWish& wish, int refineFactor)
{
    stock.FlushChanges();
    return Show(stock, wish, refineFactor, ComesOutRound(stock));
}

qdvWorkpiece::Box GetShownBox(const qdvWorkpiece& stock)
{
    const qdvWorkpiece::Box& box = stock.GetStockBox();
    return ShowsAllItPasses(stock) ? qdSweepBBox::ComputeTurnedBox(box, stock.GetSpindleState().GetTurningAxis()) : box;
}

qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish)
{
    LogLine() << "Triangulate export mesh - begin ";
    const misc::qdPerformanceTimer timer;
    stock.FlushChanges();
    const bool isRound = ComesOutRound(stock);
    const bool isExact = qdDebugSettings::GetUseNailNeighbourTriangulator();
    const bool isReduced = wish.surface.tolerance != 0 && !isRound && !isExact;
    if (wish.hasColors && isReduced)
        LogLine() << "WARNING: Colored STL files with decimation are not yet supported. If you need this feature "
                     "please contact Quandor.";

    const float tolerance =
        std::max(isReduced ? wish.surface.tolerance : 0, qdvTriangulator::GetTolerance(stock, wish.quality));
    SurfaceWish surface = wish.surface;
    surface.tolerance = tolerance;
    if (wish.simulation && qdDebugSettings::GetUseSweepDistTriangulator())
        surface.change = [&](Dual::Surface& surface, const auto& space)
        {
            if (wish.surface.change && !wish.surface.change(surface, space))
                return false;
            PutOnSweeps(surface, stock, *wish.simulation);
            return true;
        };
    const std::unique_ptr<qdvTriangulator> triangulator =
        Show(stock, isRound ? wish.surface : surface, wish.refineFactor, isRound);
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
    const bool isWanted = isReduced && stock.HasLevelNails();
    return isWanted ? mesh : qdvTriangulator::MeshPointer();
}
} // namespace Verifier
