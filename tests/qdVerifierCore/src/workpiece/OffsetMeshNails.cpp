/*
 * Grows triangles by an offset to all sides and compares the volume of the stock with the exact
 * one. MeasureStock builds the stock and also checks that its three boards agree, and GetVolume
 * gives the expected value.
 */
#include "meshes/qdTFractedMesh.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using namespace Verifier;
using Mesh = cadcam::qdTFractedMesh<float>;
using Point = cadcam::qdTPoint3d<float>;

float MeasureStock(const std::vector<Mesh::m_trianglesStruct>& triangles)
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(0.1f, Mesh::Units::Metric);
    for (const auto& triangle : triangles)
        mesh->AddTriangle(triangle);
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    stock.Initialize(VerifierUtil::qdvInitStockOffsettedMesh(mesh), 0, {}, 0.1f, {});
    EXPECT_EQ(CountNailDefects(stock), 0u);
    return stock.GetMaterialVolume();
}

/// The area grown to both sides, half a cylinder for each edge, and together one ball for the corners.
double GetVolume(double area, double edges, double offset)
{
    // For the triangle with sides 6, 8 and 10 and an offset of 1.5 this is 72 + 84.8 + 14.1, about
    // 171. It holds for flat convex shapes, whose corners add up to one full turn.
    return 2 * offset * area + std::numbers::pi / 2 * offset * offset * edges +
           4 / 3.0 * std::numbers::pi * offset * offset * offset;
}

TEST(OffsetMeshNails, HoldATriangleGrownAtAnyAngle)
{
    const double edges = 6 + 8 + 10;
    // Each pair is square and of length one, so the triangle keeps its sides of 6, 8 and 10 in
    // every position.
    for (const auto& [u, v] : {std::pair(Point{1, 0, 0}, Point{0, 1, 0}), std::pair(Point{0, 0, 1}, Point{1, 0, 0}),
             std::pair(Point{0.6f, 0.8f, 0}, Point{-0.48f, 0.36f, 0.8f})})
    {
        const float volume = MeasureStock({{{Point{}, 6.0f * u, 8.0f * v}, 1.5f, 3}});
        EXPECT_NEAR(volume / GetVolume(24, edges, 1.5), 1, 0.015);
    }
}

TEST(OffsetMeshNails, JoinWhatMeets)
{
    // Together they form a rectangle of 6 by 8. The long side they share lies inside it, so only
    // the outer 28 count as edges.
    const Mesh::m_trianglesStruct lower{{Point{0, 0, 0}, {6, 0, 0}, {0, 8, 0}}, 1.5f, 1};
    const Mesh::m_trianglesStruct upper{{Point{6, 8, 0}, {6, 0, 0}, {0, 8, 0}}, 1.5f, 2};
    EXPECT_NEAR(MeasureStock({lower, upper}) / GetVolume(48, 28, 1.5), 1, 0.015);
}
} // namespace
