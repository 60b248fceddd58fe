/*
 * Checks the shapes a stock can begin with: cube, cylinder, revolved profile, mesh, offsetted mesh
 * and plain box. Small helpers build the profile and the meshes, and the stocks made from them are
 * judged mainly by their bounding boxes, which are worked out by hand. A visitor tells the kinds
 * apart, so that clones can be compared with their originals. The last test collects the input
 * that constructors refuse, along with the exact messages.
 */
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTFractedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"
#include "tests/GetError.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
using namespace VerifierUtil;
using Box = qdvInitStockGeometry::Box;
using Point = cadcam::qdTPoint3d<float>;
using Mesh = cadcam::qdTMesh<float>;
using FractedMesh = cadcam::qdTFractedMesh<float>;
using Units = measures::qdMeasurable::Units;

// Three sides of a rectangle from x = 2 to 12 and up to y = 4, left open along y = 0, where the
// axis of revolution runs.
cadcam::qd2dContour<float> MakeProfile()
{
    cadcam::qd2dContour<float> profile;
    const cadcam::qdTPoint2d<float> points[] = {{2, 0}, {2, 4}, {12, 4}, {12, 0}};
    // One line fewer than points, as each line also takes the next point.
    for (int i = 0; i < 3; ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(points[i], points[i + 1]));
    return profile;
}

misc::qdAutoPointer<Mesh> MakeBoxMesh(const Point& low, const Point& high)
{
    return misc::MakeAutoPointer<Mesh>(cadcam::MakeBox(low, high));
}

// The triangle spans (0, 0, 0) to (4, 4, 1) and has an offset of 2, which widens its box to (-2,
// -2, -2) and (6, 6, 3).
misc::qdAutoPointer<FractedMesh> MakeFractedMesh()
{
    const auto mesh = misc::MakeAutoPointer<FractedMesh>(0.5f, Units::Metric);
    mesh->AddTriangle({{{{0, 0, 0}, {4, 0, 0}, {0, 4, 1}}}, 2, 0});
    return mesh;
}

void ExpectNear(const Box& box, const Box& expected)
{
    EXPECT_LT(Length(box.GetMinimum() - expected.GetMinimum()), 1e-5f);
    EXPECT_LT(Length(box.GetMaximum() - expected.GetMaximum()), 1e-5f);
}

// A disc of radius r whose unit axis has the component a along x, y or z reaches r * sqrt(1 - a *
// a) in that direction. For the axis (0, 0.6, 0.8) that is 1.6 along y and 1.2 along z, around
// centres that run from (1, 1, 0) to (1, 7, 8). The length of the given axis doesn't matter, only
// its direction; the cylinder is 10 long in each case.
TEST(InitialStocks, CylindersLieInTheirBox)
{
    const float slanted = 2 * std::sqrt(0.5f); // how far a disc of radius 2 reaches that is tilted by 45 degrees
    const struct
    {
        Point axis;
        Box box;
    } cases[] = {
        {{0, 0, 3}, Box({-1, -1, 0}, {3, 3, 10})},
        {{0, 0, -1}, Box({-1, -1, -10}, {3, 3, 0})},
        {{5, 0, 0}, Box({1, -1, -2}, {11, 3, 2})},
        {{0, 0.6f, 0.8f}, Box({-1, 1 - 1.6f, -1.2f}, {3, 7 + 1.6f, 8 + 1.2f})},
        {{1, 0, 1}, Box({1 - slanted, -1, -slanted}, {1 + 5 * slanted + slanted, 3, 5 * slanted + slanted})},
    };
    for (const auto& [axis, box] : cases)
    {
        const qdvInitStockCylinder cylinder(2, 10, axis, {1, 1, 0});
        ExpectNear(cylinder.GetBoundingBox(), box);
        ExpectNear(cylinder.Clone()->GetBoundingBox(), box);
        EXPECT_FLOAT_EQ(Length(cylinder.GetAxis()), 1);
    }
}

// The x of the profile runs along the chosen axis, and its y becomes the radius. So the lowest x,
// 2, gives the origin, 12 - 2 the length and the highest y the radius, whichever axis is taken.
TEST(InitialStocks, RevolvedProfilesTurnAboutTheirAxis)
{
    const qdvInitStockRevolved stock(MakeProfile(), 1);
    EXPECT_EQ(stock.GetLength(), 10);
    EXPECT_EQ(stock.GetRadius(), 4);
    EXPECT_EQ(stock.GetOrigin(), Point(0, 2, 0));
    EXPECT_EQ(stock.GetBoundingBox(), Box({-4, 2, -4}, {4, 12, 4}));
    EXPECT_EQ(qdvInitStockRevolved(MakeProfile(), 0).GetBoundingBox(), Box({2, -4, -4}, {12, 4, 4}));
}

// The second mesh lies apart from the first, so the box must span the gap between them as well.
TEST(InitialStocks, MeshesAreUnited)
{
    const auto low = MakeBoxMesh({0, 0, 0}, {1, 1, 1});
    const auto high = MakeBoxMesh({5, 5, 5}, {6, 6, 7});
    EXPECT_EQ(qdvInitStockMesh({low, high}).GetBoundingBox(), Box({0, 0, 0}, {6, 6, 7}));
    EXPECT_EQ(qdvInitStockMesh(high).GetBoundingBox(), Box({5, 5, 5}, {6, 6, 7}));
    EXPECT_EQ(qdvInitStockOffsettedMesh(MakeFractedMesh()).GetBoundingBox(), Box({-2, -2, -2}, {6, 6, 3}));
}

TEST(InitialStocks, MeshesWithoutSomeOfTheirPointsAreRefused)
{
    const auto mesh = MakeBoxMesh({0, 0, 0}, {1, 1, 1});
    // The triangles still refer to the last of the eight corners, index 7, while 6 is now the
    // highest one there is. The constructor must notice that instead of reading past the points.
    mesh->GetPoints().pop_back();
    EXPECT_EQ(
        GetError([&] { qdvInitStockMesh stock(mesh); }), "Index out of bounds. Max index accepted: 6, index given: 7.");
}

/// Remembers which operation a stock has called.
class KindVisitor : public qdvInitStockGeometryVisitor
{
public:
    void Visit(const qdvInitStockRevolved&) override { kind = "revolved"; }
    void Visit(const qdvInitStockOffsettedMesh&) override { kind = "offsetted mesh"; }
    void Visit(const qdvInitStockMesh&) override { kind = "mesh"; }
    void Visit(const qdvInitStockCylinder&) override { kind = "cylinder"; }
    void Visit(const qdvInitStockCube&) override { kind = "cube"; }
    // Taken for the plain base class. A derived stock that merely inherited Accept would end up
    // here too and give itself away by the wrong kind.
    void Visit(const qdvInitStockGeometry&) override { kind = "box of space"; }

    std::string kind;
};

TEST(InitialStocks, ClonesAreOfTheSameKind)
{
    const auto getKind = [](const qdvInitStockGeometry& stock)
    {
        KindVisitor visitor;
        stock.Accept(visitor);
        // Copied, because the clone's visit overwrites the visitor's answer. A clone cut down to
        // the base class would answer "box of space".
        const std::string kind = visitor.kind;
        stock.Clone()->Accept(visitor);
        EXPECT_EQ(visitor.kind, kind);
        EXPECT_EQ(stock.Clone()->GetBoundingBox(), stock.GetBoundingBox());
        return kind;
    };
    // The corners are given in mixed order: x and z fall from the first to the second while y
    // rises.
    EXPECT_EQ(getKind(qdvInitStockCube({5, 0, 10}, {0, 5, -1})), "cube");
    EXPECT_EQ(getKind(qdvInitStockCylinder(2, 10, {0, 0, 1}, {})), "cylinder");
    EXPECT_EQ(getKind(qdvInitStockRevolved(MakeProfile(), 2)), "revolved");
    EXPECT_EQ(getKind(qdvInitStockMesh(MakeBoxMesh({0, 0, 0}, {1, 1, 1}))), "mesh");
    EXPECT_EQ(getKind(qdvInitStockOffsettedMesh(MakeFractedMesh())), "offsetted mesh");
    EXPECT_EQ(getKind(qdvInitStockGeometry(Box({0, 0, 0}, {1, 2, 3}))), "box of space");
}

TEST(InitialStocks, RefuseWhatIsNoStock)
{
    EXPECT_EQ(GetError(
                  [] {
                      qdvInitStockCylinder(2, 10, {0, 0, 0}, {});
                  }),
        "Cannot define cylinder-stock with zero axis!");
    // The vector is spelled out to choose the constructor for a list of meshes; the next case
    // passes a single null pointer instead, and there the pointer itself complains.
    EXPECT_EQ(GetError([] { qdvInitStockMesh(std::vector<qdvInitStockMesh::MeshPointer>()); }),
        "VerifierUtil::qdvInitStockMesh::qdvInitStockMesh: Cannot define mesh-stock with empty list of meshes!");
    EXPECT_EQ(GetError([] { qdvInitStockMesh(qdvInitStockMesh::MeshPointer()); }), "Accessing QD_NULL pointer");
    EXPECT_EQ(GetError([] { qdvInitStockOffsettedMesh({}); }), "Cannot define offsetted mesh-stock with null pointer!");
    // The mesh exists but has no triangles, so there is nothing to take a bounding box from. The
    // empty contour below fails for the same reason.
    EXPECT_EQ(GetError([] { qdvInitStockOffsettedMesh(misc::MakeAutoPointer<FractedMesh>(1.0f, Units::Metric)); }),
        "There are empty input mesh and so bbox is uninitialized");
    EXPECT_EQ(
        GetError([] { qdvInitStockRevolved(cadcam::qd2dContour<float>(), 0); }), "Uninitialized bounding box used");
    // The nearest values outside the valid axes 0, 1 and 2.
    for (const int axis : {-1, 3})
        EXPECT_EQ(GetError([&] { qdvInitStockRevolved(MakeProfile(), axis); }),
            "Cannot define revolved stock about an axis other than X, Y or Z!");
}
} // namespace
