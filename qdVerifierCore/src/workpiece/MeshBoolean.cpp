/*
 * Adds a mesh to a stock or cuts it out, by turning the mesh into nails on the stock's own grid
 * and combining these nail by nail. Stocks made of boards get one set of nails for each board,
 * while a height field keeps a single height per nail and so has its own path. Both paths report
 * whether a nail changed. Finish then updates what depends on the stock's shape, and it must run
 * after the nails are combined because it needs that result.
 */
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"

#include "meshes/qdTFractedMesh.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/workpiece/MeshNails.h"
#include "qdVerifierCore/src/workpiece/OffsetMeshNails.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Nails = MeshNails::Nails;

// Each two successive points of a solid's nail bound one stretch of material, so points at 2, 5, 8
// and 9 remove 2 to 5 and 8 to 9 and leave 5 to 8 alone. The solid must have the board's grid, as
// both use the same index.
bool Subtract(const Nails& solid, qdvListSurface& board)
{
    constexpr float kSameNormal = 0.999f;
    const float tolerance = board.GetNailTolerance();
    qdvNailSetParameters parameters{tolerance, tolerance, kSameNormal, {{}, board.GetNailDirection()}};
    bool changed = false;
    for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
        {
            const qdvNail& nail = solid[board.GetIndex(i, j)];
            for (std::size_t point = 0; point + 1 < nail.size(); point += 2)
            {
                auto [low, lowData] = nail[point];
                auto [high, highData] = nail[point + 1];
                // The wall of a cut faces the opposite way to the surface of the solid that made
                // it.
                lowData.normal = -lowData.normal;
                highData.normal = -highData.normal;
                changed |= board.Subtract(i, j, low, high, lowData, highData, parameters);
            }
        }
    return changed;
}

/// The nails of a solid for each board.
bool Combine(qdvExtFieldWorkpiece& stock, std::vector<Nails> nails, MeshBoolean how)
{
    const qdvWorkpiece::Box& workspace = stock.GetWorkspace();
    bool changed = false;
    // Entry i must hold the nails made for surface i, since they are matched by position only.
    for (std::size_t i = 0; i < nails.size(); ++i)
    {
        qdvListSurface& board = stock.GetSurfaces()[i];
        // A temporary board with the same grid and base lets the solid's nails be clipped in the
        // board's own coordinates before they touch the stock.
        qdvListSurface solid(board.GetDirection());
        solid.Initialize(board.GetFirstAxis(), board.GetSecondAxis(), board.GetBase(), board.GetLength());
        solid.SetNails({}, std::move(nails[i]));
        if (workspace.IsValid())
            solid.ClipToBox(board.ToBoard(workspace));
        changed |= how == MeshBoolean::Unite ? board.Unite(solid.GetNails()) : Subtract(solid.GetNails(), board);
    }
    return changed;
}

// Expects at most one stretch to matter per nail, since a height field can't hold material above a
// gap.
bool Combine(qdvFieldWorkpiece& stock, const Mesh& mesh, MeshBoolean how)
{
    qdvHeightField2d& field = stock.GetHeightField();
    Nails solid = MeshNails(stock).FindReach(mesh);
    // A mesh that only touches the bottom must not remove everything above it.
    const float tolerance = stock.GetNailTolerance();
    // With a height of 50 and a tolerance of 0.01, a nail that starts at 49.995 or ends at 0.005
    // is dropped.
    for (qdvNail& nail : solid)
        if (!nail.empty() && (nail.front().height >= stock.GetSize().z - tolerance || nail.back().height <= tolerance))
            nail = {};
    if (how == MeshBoolean::Unite)
    {
        const bool changed = field.Unite(std::move(solid));
        if (field.KnowsUncut()) // else that waits until somebody asks
            field.NoteUncut();
        return changed;
    }
    bool changed = false;
    for (std::size_t index = 0; index < solid.size(); ++index)
    {
        if (solid[index].empty())
            continue;
        // Only the lowest point counts: a mesh from 10 to 20 lowers a nail of height 30 to 10, and
        // what was above the mesh goes too.
        auto [height, data] = solid[index].front();
        data.normal = -data.normal;
        // This comes before the check below, so it also happens for nails that the mesh doesn't
        // cut.
        field.LowerUncut(index, {height, data.normal});
        // Written as a negation so that a height that is not a number is skipped as well.
        if (!field.IsFilled(index) || !(height < field.GetHeight(index)))
            continue;
        field.SetNail(index, height, data);
        changed = true;
    }
    return changed;
}

/// The box is in the board's coordinates.
bool HasMaterial(const qdvBoard& board, const qdvWorkpiece::Box& box)
{
    // Material that merely touches the box in height doesn't count: for a box from 2 to 5, a
    // stretch from 5 to 7 is not found.
    bool found = false;
    qdvBoard::Room room;
    board.FindNails(box).ForEach(
        [&](std::int32_t i, std::int32_t j)
        {
            const auto nail = board.ReadNail(board.GetIndex(i, j), room);
            for (std::size_t point = 0; !found && point + 1 < nail.size(); point += 2)
                found = nail[point].height < box.max.z && nail[point + 1].height > box.min.z;
        });
    return found;
}

/// Whether the nails around a mesh have material beside it. That may reach into the mesh, though no nail shows it.
bool IsNearMaterial(qdvWorkpiece& stock, const Mesh& mesh)
{
    // The box grows by the stock's precision so that material just beside the part is noticed too.
    const auto isNear = [&stock](const qdvWorkpiece::Box& part)
    {
        const qdvWorkpiece::Box box = part.Grown(stock.GetPrecision());
        const auto hasMaterial = [&box](const qdvBoard* board) { return HasMaterial(*board, board->ToBoard(box)); };
        return !stock.IsFreeOfMaterial(box, {}) && std::ranges::any_of(stock.GetBoards(), hasMaterial);
    };
    const auto isTriangleNear = [&](const Mesh::Triangle& triangle)
    {
        qdvWorkpiece::Box box;
        for (const std::uint32_t corner : triangle.vertexIndices)
            box.Extend(mesh.GetPoints()[corner]);
        return isNear(box);
    };
    // The whole box is tested first, which spares a distant mesh the test of each triangle. The
    // triangles then decide, as the box of a slanted or hollow mesh may hold material far from its
    // surface.
    return isNear(mesh.GetBoundingBox()) && std::ranges::any_of(mesh.GetTriangles(), isTriangleNear);
}

// Passes `changed` through unaltered. For a union, wire cuts are filled in the box even if no nail
// changed.
bool Finish(qdvWorkpiece& stock, bool changed, const qdvWorkpiece::Box& box, MeshBoolean how)
{
    if (changed && how == MeshBoolean::Unite)
        stock.SetMoveMemory(nullptr); // there may now be material where the tools are
    if (qdvExtFieldWorkpiece* const boards = stock.FindExtended(); boards && how == MeshBoolean::Unite)
        boards->GetWireCuts().Fill(box);
    stock.MarkChangedInBox(box); // in any case, as finer parts of it may show what lies between its nails
    return changed;
}
} // namespace

bool CombineWithMesh(qdvWorkpiece& stock, const Mesh& mesh, MeshBoolean how)
{
    const bool changed = VisitWorkpiece(
        stock, [&](qdvFieldWorkpiece& field) { return Combine(field, mesh, how); },
        [&](qdvExtFieldWorkpiece& boards) { return Combine(boards, MeshNails(boards).FindMaterial(mesh), how); });
    // A union goes on to Finish in any case. A subtraction that changed no nail but has material
    // near still marks its box, yet returns false, so the result speaks of nails only.
    if (!changed && how == MeshBoolean::Subtract && !IsNearMaterial(stock, mesh))
        return false; // finer nails wouldn't show anything either
    return Finish(stock, changed, mesh.GetBoundingBox(), how);
}

bool CombineWithMesh(qdvExtFieldWorkpiece& stock, const cadcam::qdTFractedMesh<float>& mesh, MeshBoolean how)
{
    std::vector<Nails> nails;
    LogLine() << "Mesh offsetting has been started.";
    // Follows the order of the surfaces, on which Combine relies.
    for (const qdvListSurface& board : stock.GetSurfaces())
        nails.push_back(FindOffsetMaterial(mesh, board, stock.GetProgressHandler()));
    LogLine() << "After parallel sections";
    LogLine() << "Mesh offsetting is done.";
    return Finish(stock, Combine(stock, std::move(nails), how), mesh.GetBoundingBox(), how);
}
} // namespace Verifier
