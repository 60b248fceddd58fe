/*
 * Builds the cutting part of a ball mill as a closed triangle mesh and wraps it in a generic tool
 * without holder, arbor or noncutting parts. The points come first, in a fixed order: the tip, the
 * middle of the top, then ring after ring from the bottom up. The triangles find their corners by
 * computing indices from that order, so the two parts must change together.
 */
#pragma once

#include "qdverifiermath/qdMatrix.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"

#include <cmath>
#include <cstdint>
#include <numbers>

namespace benchmarks
{
/// The flute of a ball mill as a mesh, with that many points around it.
inline misc::qdAutoPointer<const cadcam::qdTool> MakeBallMillMesh(double radius, std::uint32_t sides)
{
    using Mesh = cadcam::qdTMesh<double>;
    // 64 sides give 16 rings, hence 1026 points and 2048 triangles. Fewer than 4 sides would give
    // no ring at all.
    const std::uint32_t rings = sides / 4;
    Mesh::Points points{{0, 0, 0}, {0, 0, 20}};
    for (std::uint32_t ring = 1; ring <= rings; ++ring)
        for (std::uint32_t side = 0; side < sides; ++side)
        {
            // The last ring but one reaches 90 degrees, the ball's equator; the last ring is the
            // rim of the shank at height 20. With 16 rings the first one lies at 6 degrees, as the
            // tip is a point of its own.
            const double latitude = std::numbers::pi / 2 * ring / (rings - 1);
            const double angle = 2 * std::numbers::pi * side / sides;
            const double width = ring == rings ? radius : radius * std::sin(latitude);
            points.push_back({width * std::cos(angle), width * std::sin(angle),
                ring == rings ? 20 : radius * (1 - std::cos(latitude))});
        }
    Mesh::Triangles triangles;
    const auto add = [&triangles](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::uint32_t side = 0; side < sides; ++side)
    {
        const std::uint32_t next = (side + 1) % sides;
        // Corners run counterclockwise as seen from outside, here as in the triangles below, so
        // that all normals point outwards.
        add(0, 2 + next, 2 + side);
        const std::uint32_t top = 2 + (rings - 1) * sides;
        add(1, top + side, top + next);
        // Here `ring` is the index of a ring's first point, not its number: 2, 66, 130 and so on
        // for 64 sides. The last ring is left out, as each step joins a ring to the one above.
        for (std::uint32_t ring = 2; ring < 2 + (rings - 1) * sides; ring += sides)
        {
            add(ring + side, ring + next, ring + sides + next);
            add(ring + side, ring + sides + next, ring + sides + side);
        }
    }
    const cadcam::qdCuttingPartDefinition<double> flute(
        cadcam::qdMeshSolidDefinition<double>(Mesh(points, triangles, measures::qdMeasurable::Units::Metric)));
    cadcam::qdGenericTool::CuttingParts parts{{misc::MakeAutoPointer<cadcam::qdCuttingPartDefinition<double>>(flute),
        misc::MakeAutoPointer<cadcam::qdGenericTool::Placement>()}};
    return misc::MakeAutoPointer<cadcam::qdGenericTool>(cadcam::qdGenericTool::HolderParts{},
        cadcam::qdGenericTool::ArborParts{}, cadcam::qdGenericTool::NonCuttingParts{}, parts,
        measures::qdMeasurable::Units::Metric);
}
} // namespace benchmarks
