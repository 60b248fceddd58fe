/*
 * Counts the points that a qdvPointDataMesh keeps where triangles meet, to show that places within
 * the builder's tolerance are joined only if their vertex data agree too. Each case gives one
 * centre per triangle.
 */
#include "qdVerifierCore/src/triangulation/qdvPointDataMesh.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace Verifier;

qdvMeshPoint MakePoint(float x, float y, std::int32_t move)
{
    qdvMeshPoint point{{}, {x, y, 0}};
    point.data.SetMove(move);
    return point;
}

/// Triangles that meet in one point, each with its own idea of the move that left it.
std::size_t CountPointsAtCentre(std::initializer_list<qdvMeshPoint> centres)
{
    qdvPointDataMesh::Builder builder(1e-6f);
    for (const qdvMeshPoint& centre : centres)
        builder.AddTriangle(centre, MakePoint(1, 0, 0), MakePoint(0, 1, 0));
    const qdvPointDataMesh mesh(builder, measures::qdMeasurable::Units::Metric);
    // The triangles share their two outer points, which agree in place and data and so count once
    // each.
    return mesh.GetPoints().size() - 2;
}

TEST(PointDataMesh, JoinsPointsOnlyWhenTheirDataAgree)
{
    EXPECT_EQ(CountPointsAtCentre({MakePoint(0, 0, 3), MakePoint(0, 0, 3)}), 1u);
    EXPECT_EQ(CountPointsAtCentre({MakePoint(0, 0, 3), MakePoint(0, 0, 4), MakePoint(0, 0, 3)}), 2u);
    // 5e-7 lies within the tolerance of 1e-6, so the first and the third join, while move 4 keeps
    // its own point.
    EXPECT_EQ(CountPointsAtCentre({MakePoint(0, 0, 3), MakePoint(5e-7f, 0, 4), MakePoint(5e-7f, 0, 3)}), 2u);

    qdvMeshPoint touched = MakePoint(0, 0, 3);
    touched.data.extraValue = 7; // of no account while its flag is off
    touched.data.flags = qdvVertexData::FlagInitial;
    EXPECT_EQ(CountPointsAtCentre({MakePoint(0, 0, 3), touched}), 1u);

    qdvMeshPoint withoutNormal = MakePoint(0, 0, 3);
    withoutNormal.data.normal.x = std::numeric_limits<float>::quiet_NaN();
    // NaN equals nothing, itself included, so even the two copies stay apart.
    EXPECT_EQ(CountPointsAtCentre({withoutNormal, withoutNormal, MakePoint(0, 0, 3)}), 3u);
}
} // namespace
