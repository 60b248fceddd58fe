/*
 * Gives the nail ends of a stock the normals of the meshes it was made of, while their heights
 * stay. Each mesh becomes a closed surface, which is swept without movement over the boards. The
 * crossings tell height and triangle, and the nail end found at that height takes the normal that
 * the sweep gives there.
 */
#include "qdVerifierCore/src/workpiece/SmoothMeshNormals.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/qdvInitStockMesh.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Vector = SI::SurfaceSweep::Vector;

/// The end of the nail at that height takes the normal over, as long as it still tells an entry from an exit.
void SetNormal(qdvNail& nail, float height, float tolerance, const Vector& normal)
{
    // Needs points sorted by height. For height 10 and tolerance 0.01 it finds the first point
    // from 9.99 on, which counts up to 10.01. If the z of the two normals differ in sign, or one
    // is 0, the old normal stays.
    const auto point = std::ranges::lower_bound(nail, height - tolerance, {}, &qdvSurfaceElement::height);
    if (point != nail.end() && point->height <= height + tolerance && point->data.normal.z * normal.z > 0)
        point->data.normal = util::Vector(normal);
}

void SmoothBoard(qdvListSurface& board, const SI::ClosedSurface& surface)
{
    const std::uint32_t direction = board.GetDirection();
    // Heights on a board count from its base, so that is taken off after the turn into the board's
    // axes.
    const Vector place(util::ToNewZ(direction, util::Vector(surface.middle)) - util::Vector{0, 0, board.GetBase()});
    const auto [w, x, y, z] = util::ToNewZ(direction, MATH::Quaternion<float>{});
    // Start and end are the same place, so the sweep covers just the mesh itself.
    const SI::SurfaceSweep sweep(surface, {{w, x, y, z}, place, place});

    const auto& columns = board.GetFirstAxis();
    const auto& rows = board.GetSecondAxis();
    SI::NailCrossings crossings(columns, rows, {1, 0}, sweep.GetBox(), SI::NailCrossings::Ends::All);
    sweep.AddTo(crossings);
    crossings.TakeNails(
        [&](std::int32_t column, std::int32_t row, const auto& intervals)
        {
            qdvNail& nail = board.GetNailForMarks(board.GetIndex(column, row));
            for (const auto& [low, high] : intervals)
                for (const SI::NailCrossings::End& end : {low, high})
                    SetNormal(nail, end.height, board.GetNailTolerance(),
                        sweep.GetNormal(
                            end.triangle, {columns.GetCoordinate(column), rows.GetCoordinate(row), end.height}));
        });
}
} // namespace

void SmoothMeshNormals(qdvExtFieldWorkpiece& stock, const VerifierUtil::qdvInitStockMesh& meshes)
{
    for (const auto& mesh : meshes.GetMeshes())
        if (const SI::ClosedSurface surface = SI::MakeClosedSurface(*mesh, 0); !surface.triangles.empty())
            for (qdvListSurface& board : stock.GetSurfaces())
                SmoothBoard(board, surface);
}
} // namespace Verifier
