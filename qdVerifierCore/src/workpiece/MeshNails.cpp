#include "qdVerifierCore/src/workpiece/MeshNails.h"

#include "foundation/ThrowIfStopped.h"
#include "meshes/MeshBorder.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/src/bodies/HangWalls.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Mesh = MeshNails::Mesh;
using Nails = MeshNails::Nails;
using Surface = SI::ClosedSurface;

constexpr float kSamePlace = 0.0001f;

/// The mesh's triangles, with the normals that the host has given their corners.
Surface TakeTriangles(const Mesh& mesh)
{
    Surface surface;
    surface.points.reserve(mesh.GetPoints().size());
    surface.triangles.reserve(mesh.GetTrianglesCount());
    for (const auto& point : mesh.GetPoints())
        surface.points.emplace_back(point);
    for (const auto& triangle : mesh.GetTriangles())
        surface.triangles.push_back({triangle.vertexIndices, {}});
    SI::ComputeNormals(surface);
    if (mesh.GetNormalsCount() == 0)
        return surface;

    for (const auto& normal : mesh.GetNormals())
    {
        const auto unit = cadcam::Normalized(normal);
        surface.cornerNormals.push_back(std::isfinite(Dot(unit, unit)) ? unit : util::Vector());
    }
    for (std::size_t i = 0; i < surface.triangles.size(); ++i)
    {
        const auto& given = mesh.GetTriangles()[i].normalIndices;
        Surface::Triangle& triangle = surface.triangles[i];
        const auto flat = static_cast<std::uint32_t>(surface.cornerNormals.size());
        if (std::ranges::count(given, Mesh::Triangle::kNoNormal) > 0)
            surface.cornerNormals.emplace_back(triangle.normal);
        std::ranges::transform(given, triangle.cornerNormals.begin(),
            [flat](std::int32_t index)
            { return index == Mesh::Triangle::kNoNormal ? flat : static_cast<std::uint32_t>(index); });
    }
    return surface;
}

/// Intersects a closed surface with the nails of a board.
class SurfaceOverBoard
{
public:
    using End = SI::NailCrossings::End;

    /// The middle of the surface must be the origin.
    SurfaceOverBoard(const Surface& surface, const qdvBoard& board)
        : m_surface(surface), m_board(board), m_sweep(surface, {})
    {
    }

    /// Calls `useClosed` with the intervals of nails that run through the surface, and `useOpen` with all crossings of
    /// nails where it has holes.
    template <class UseClosed, class UseOpen>
    void ForNails(const UseClosed& useClosed, const UseOpen& useOpen) const
    {
        SI::NailCrossings crossings(m_board.GetFirstAxis(), m_board.GetSecondAxis(), {1, 0},
            m_board.ToBoard(m_sweep.GetBox()), 0, nullptr, m_board.GetNailDirection());
        m_sweep.AddTo(crossings);
        crossings.TakeNails(useClosed, useOpen);
    }

    /// The point where the nail enters the material or leaves it.
    qdvSurfaceElement MakePoint(std::int32_t column, std::int32_t row, const End& end, bool isEntry) const
    {
        constexpr float kSmallestSlope = 0.0001f;
        util::Vector normal =
            util::ToNewZ(m_board.GetDirection(), util::Vector(m_surface.triangles[end.triangle].normal));
        if ((normal.z < 0) != isEntry)
            normal = -normal;
        normal.z = isEntry ? std::min(normal.z, -kSmallestSlope) : std::max(normal.z, kSmallestSlope);
        qdvSurfaceElement point = MakeInitialPoint(end.height, normal);
        if (!m_surface.cornerNormals.empty())
            point.data.SetShownNormal(
                util::ToNewZ(m_board.GetDirection(), util::Vector(m_sweep.GetNormal(end.triangle,
                                                         Surface::Vector(m_board.ToStock(column, row, end.height))))));
        return point;
    }

private:
    const Surface& m_surface;
    const qdvBoard& m_board;
    SI::SurfaceSweep m_sweep;
};

void AddStretch(qdvNail& nail, const qdvSurfaceElement& low, const qdvSurfaceElement& high)
{
    if (high.height - low.height <= kSamePlace)
        return;
    if (!nail.empty() && low.height - nail.back().height <= kSamePlace)
        nail.back() = high;
    else
        nail.insert(nail.end(), {low, high});
}

/// Values of the setting `ElementListRepairMode`.
enum RepairMode
{
    CloseBelow,
    CloseBothEnds,
    TakeTurns,
    CountSurfaces
};

/// Keeps the intervals that lie in any surface. If a surface is left once too often, the last interval ends there
/// instead.
void CountThrough(qdvNail& points)
{
    qdvNail kept;
    int depth = 0;
    for (const qdvSurfaceElement& point : points)
        if (NailOps::HasDownwardNormal(point))
        {
            if (depth++ == 0)
                kept.push_back(point);
        }
        else if (depth == 0 && !kept.empty())
            kept.back() = point;
        else if (depth > 0 && --depth == 0)
            kept.push_back(point);
    if (depth > 0)
        kept.push_back(points.back());
    points = std::move(kept);
}

/// Guesses the intervals of material from the points where a nail crosses a mesh that has holes there.
qdvNail RepairNail(const qdvNail& crossings, float length, int mode)
{
    qdvNail points;
    for (const qdvSurfaceElement& point : crossings)
        if (points.empty() || point.height - points.back().height > kSamePlace ||
            NailOps::HasDownwardNormal(point) != NailOps::HasDownwardNormal(points.back()))
            points.push_back(point);

    const auto closeBelow = [&points] { points.insert(points.begin(), {MakeInitialPoint(0, {0, 0, -1})}); };
    if (mode == CloseBelow && points.size() % 2 != 0 && points.front().height > 0)
        closeBelow();
    if (mode == CloseBothEnds && !NailOps::HasDownwardNormal(points.front()))
        closeBelow();
    if (mode == CloseBothEnds && NailOps::HasDownwardNormal(points.back()))
        points.push_back(MakeInitialPoint(length, {0, 0, 1}));
    if (mode == CountSurfaces)
        CountThrough(points);

    if (points.size() % 2 != 0)
    {
        const auto odd = NailOps::HasDownwardNormal(points.front()) ? points.end() - 1 : points.begin();
        points.erase(odd, odd + 1);
    }
    qdvNail nail;
    for (std::size_t i = 0; i < points.size(); i += 2)
    {
        if (!NailOps::HasDownwardNormal(points[i]))
            NailOps::FlipNormal(points[i]);
        if (NailOps::HasDownwardNormal(points[i + 1]))
            NailOps::FlipNormal(points[i + 1]);
        AddStretch(nail, points[i], points[i + 1]);
    }
    return nail;
}

struct Material
{
    std::vector<Nails> boards;
    bool isClosed = true; ///< no nail had to be repaired
};

void Fill(const Surface& surface, const qdvBoard& board, int repairMode,
    qdKinetraVerifierProgressHandler* progressHandler, Material& material)
{
    const SurfaceOverBoard place(surface, board);
    ThrowIfStopped(progressHandler);
    Nails& nails = material.boards.emplace_back(board.GetNailCount());
    std::int32_t row = -1;
    place.ForNails(
        [&](std::int32_t i, std::int32_t j, const auto& intervals)
        {
            if (std::exchange(row, j) != j)
                ThrowIfStopped(progressHandler);
            for (const auto& [low, high] : intervals)
                AddStretch(
                    nails[board.GetIndex(i, j)], place.MakePoint(i, j, low, true), place.MakePoint(i, j, high, false));
        },
        [&](std::int32_t i, std::int32_t j, const auto& crossings)
        {
            qdvNail points;
            for (const auto& crossing : crossings)
                points.push_back(place.MakePoint(i, j, crossing.end, crossing.change > 0));
            nails[board.GetIndex(i, j)] = RepairNail(points, board.GetLength(), repairMode);
            material.isClosed = false;
        });
}

/// Whether a mesh is a single layer without thickness, like a scanned surface: it shows one side from above and the
/// other from below. The same is true of a pot, but that goes down from its rim all around. If the rim looks up, the
/// mesh is a pot turned inside out, or a valley unless it is steep.
bool IsSkin(const Mesh& mesh)
{
    constexpr double kOverhangs = 0.1; // share of overhangs that scanned surfaces may have
    double up = 0;
    double down = 0;
    const auto getPoint = [&points = mesh.GetPoints()](std::uint32_t index) { return points[index]; };
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        const double area = GetFaceNormal(getPoint(a), getPoint(b), getPoint(c)).z;
        (area > 0 ? up : down) += std::abs(area);
    }
    const auto isOfPot = [&](const cadcam::BorderSide& side)
    {
        constexpr float kSteep = 0.5f;
        const auto from = getPoint(side.from);
        const auto to = getPoint(side.to);
        const auto below = getPoint(side.opposite);
        const auto normal = GetFaceNormal(from, to, below);
        return below.z < std::min(from.z, to.z) && (up < down || normal.z < kSteep * Length(normal));
    };
    return std::min(up, down) < kOverhangs * std::max(up, down) && !std::ranges::all_of(FindBorder(mesh), isOfPot);
}
} // namespace

MeshNails::MeshNails(const qdvWorkpiece& stock, std::size_t meshCount)
    : m_boards(stock.GetBoards()), m_seamWidth(stock.GetEpsilon()), m_progressHandler(stock.GetProgressHandler())
{
    if (m_progressHandler)
        m_progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::StockOfMesh);
    m_progress = {m_progressHandler, 1, static_cast<std::int32_t>(m_boards.size() * meshCount)};
}

/// First closes the mesh: patches are sewn together, single layers get walls down to the floor, and remaining holes get
/// covers. Then a nail is in material wherever it has entered the mesh more often than left it.
std::vector<Nails> MeshNails::FindMaterial(const Mesh& mesh)
{
    qdvRuntime::CheckMemoryLoad("MeshNails::FindMaterial");
    const int repairMode = qdDebugSettings::GetElementListRepairMode();
    const auto fill = [this, repairMode](const Surface& surface)
    {
        Material material;
        for (const qdvBoard* const board : m_boards)
        {
            Fill(surface, *board, repairMode, m_progressHandler, material);
            m_progress.Update(++m_doneBoards);
        }
        return material;
    };
    const bool staysOpen = repairMode != TakeTurns;
    if (staysOpen || (!m_looksRound && FindBorder(mesh).empty()))
    {
        Material found = fill(TakeTriangles(mesh));
        if (found.isClosed || staysOpen)
            return std::move(found.boards);
        // The mesh needs repair, so all boards are done again.
        m_doneBoards -= static_cast<std::int32_t>(m_boards.size());
    }

    Mesh closed(mesh);
    SewSeams(closed, m_seamWidth);
    if (m_floor && IsSkin(closed))
    {
        LogLine() << "Detected open Z-bottom => closing.";
        const std::size_t wallCount = HangWalls(closed, *m_floor);
        LogLine() << "Create additional " << wallCount << " triangles. ";
    }
    constexpr double kSoftest = 0.4999; // 60 degrees
    Surface surface = SI::MakeClosedSurface(closed, 0, m_looksRound || mesh.GetNormalsCount() > 0 ? kSoftest : 1);
    surface.middle = {};
    return fill(surface).boards;
}

Nails MeshNails::FindReach(const Mesh& mesh)
{
    const qdvBoard& board = *m_boards.back();
    Nails nails(board.GetNailCount());
    const Surface triangles = TakeTriangles(mesh);
    const SurfaceOverBoard place(triangles, board);
    const auto add = [&](std::int32_t i, std::int32_t j, const auto& low, const auto& high) {
        nails[board.GetIndex(i, j)] = {place.MakePoint(i, j, low, true), place.MakePoint(i, j, high, false)};
    };
    place.ForNails([&](std::int32_t i, std::int32_t j, const auto& intervals)
        { add(i, j, intervals.front().low, intervals.back().high); },
        [&](std::int32_t i, std::int32_t j, const auto& crossings)
        { add(i, j, crossings.front().end, crossings.back().end); });
    m_progress.Finish();
    return nails;
}
} // namespace Verifier
