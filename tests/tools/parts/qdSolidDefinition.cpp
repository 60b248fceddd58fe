/*
 * Builds small solids of several kinds and compares their boxes, heights and errors with values
 * that can be worked out by hand. The tests of extruded solids share one rectangle, made from a
 * point list by a helper that other outlines use too. Several tests copy, clone or assign a solid,
 * convert one of the two to other units and then read the other, so that state shared by mistake
 * shows up as a changed number. Default-constructed solids cover the case of no geometry.
 */
#include "tools/parts/qdSolidDefinition.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tests/GetError.h"
#include "tests/tools/GetErrors.h"
#include "tools/parts/qdCasting2SolidDefinitionChecker.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidExtractor.h"
#include "tools/parts/qdSolidDefinitionCloner.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Box = qd3dBoundingBox<double>;
using Contour = qd2dContour<double>;
using Errors = std::vector<std::uint32_t>;
using Mesh = qdTMesh<double>;
using MeshSolid = qdMeshSolidDefinition<double>;
using Extruded = qdExtrudedSolidDefinition<double>;
using Revolved = qdRevolvedSolidDefinition<double>;
using Wire = qdWireSolidDefinition<double>;

// Joins each point to the one before it, so n points give n - 1 lines and fewer than two give an
// empty contour. The outline is closed only if the last point repeats the first.
Contour MakeContour(const std::vector<qdTPoint2d<double>>& points)
{
    Contour contour;
    for (std::size_t i = 1; i < points.size(); ++i)
        contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
    return contour;
}

// Runs counter-clockwise, 3 wide and 6 high, so its signed area is +18. The unequal sides and
// offsets show which tool axis each contour axis lands on.
const Contour kRectangle = MakeContour({{1, 2}, {4, 2}, {4, 8}, {1, 8}, {1, 2}});

TEST(qdRevolvedSolidDefinition, TurnsItsProfileAboutTheAxis)
{
    const Revolved solid(MakeCylinderProfile(10, 4), Units::Metric);
    // The diameter of 10 becomes a radius of 5 on both sides of the axis, while the height of 4
    // starts at zero.
    EXPECT_EQ(solid.GetBoundingBox(), Box({-5, -5, 0}, {5, 5, 4}));
    EXPECT_EQ(solid.GetProfile().GetStartPoint(), (qdTPoint2d<double>{0, 0}));
    EXPECT_EQ(solid.GetProfile().GetEndPoint(), (qdTPoint2d<double>{0, 4}));
    // The profile itself has no negative x, but its box covers the mirrored half as well.
    EXPECT_EQ(solid.GetProfileBoundingBox(), (qd2dBoundingBox<double>({-5, 0}, {5, 4})));

    const Revolved empty(Units::Metric);
    // Without a profile the box stays uninitialised, yet the heights are plain zeros, so callers
    // must test the box before they use its corners.
    EXPECT_FALSE(empty.GetBoundingBox().IsInitialized());
    EXPECT_EQ(empty.GetHeight(), 0);
    EXPECT_EQ(empty.GetMinHeight(), 0);
}

TEST(qdExtrudedSolidDefinition, LiesAsItsNormalSays)
{
    // The 10 is the position along the normal and the vector's -3 leads back from there, so the
    // solid fills 7 to 10 on that axis. The contour's x and y take the two remaining axes in
    // order.
    const auto getBox = [](const qdTPoint3d<double>& normal) {
        return Extruded({{kRectangle}, 10, normal}, {0, 0, -3}, Units::Metric).GetBoundingBox();
    };
    EXPECT_EQ(getBox({1, 0, 0}), Box({7, 1, 2}, {10, 4, 8}));
    EXPECT_EQ(getBox({0, 1, 0}), Box({1, 7, 2}, {4, 10, 8}));
    EXPECT_EQ(getBox({0, 0, 1}), Box({1, 2, 7}, {4, 8, 10}));
    // A normal against an axis gives no box, although points can still be converted: y and z
    // change places just as for the normal {0, 1, 0}.
    EXPECT_FALSE(getBox({0, -1, 0}).IsInitialized());
    const Extruded leaning({{kRectangle}, 10, {0, -1, 0}}, {0, 0, -3}, Units::Metric);
    EXPECT_EQ(leaning.ToTool({1, 2, 3}), (qdTPoint3d<double>{1, 3, 2}));
    EXPECT_FALSE(Extruded(Units::Metric).GetBoundingBox().IsInitialized());
}

TEST(qdExtrudedSolidDefinition, ClosesItsContours)
{
    const Contour open = MakeContour({{1, 2}, {4, 2}, {4, 8}, {1, 8}});
    const Contour line = MakeContour({{0, 0}, {5, 0}});
    const Extruded solid({open, Contour(), line}, 1e-3, {0, 0, 3}, 0, Units::Metric);
    // The empty contour is dropped, so the line moves up to second place.
    ASSERT_EQ(solid.GetContour().outlines.size(), 2);
    EXPECT_TRUE(solid.GetContour().outlines[0].IsClosed());
    ASSERT_EQ(solid.GetPolygon().outlines.size(), 1); // the line encloses nothing
    // The missing side from (1, 8) to (1, 2) has been added: 3 * 6 = 18.
    EXPECT_NEAR(solid.GetPolygon().outlines[0].GetSignedArea(), 18, 1e-12);
}

TEST(qdExtrudedSolidDefinition, ConvertsBothItsProfiles)
{
    // This constructor takes no normal and lays the solid along y, from 10 to 10 + 3 = 13. The
    // height is therefore the contour's extent from 2 to 8.
    Extruded solid({kRectangle}, 0, {0, 0, 3}, 10, Units::Inch);
    const Extruded inch = solid;
    solid.SetUnits(Units::Metric, false);
    EXPECT_DOUBLE_EQ(solid.GetHeight(), 6 * 25.4);
    EXPECT_DOUBLE_EQ(solid.GetBoundingBox().GetMaximum().y, 13 * 25.4);
    // The polygon is kept beside the contour and must be scaled with it, or the two would disagree
    // after a conversion.
    EXPECT_DOUBLE_EQ(solid.GetPolygon().outlines[0].GetBoundingBox().GetMaxX(), 4 * 25.4);
    EXPECT_EQ(inch.GetBoundingBox(), Box({1, 10, 2}, {4, 13, 8}));

    // Assignment has to separate the two solids just as copy construction did above.
    solid = inch;
    solid.SetUnits(Units::Metric, false);
    EXPECT_EQ(inch.GetBoundingBox(), Box({1, 10, 2}, {4, 13, 8}));
}

// There are three vertices, so 2 is the last valid index and 3 points past the end.
Mesh MakeTriangle(std::uint32_t lastCorner)
{
    return Mesh({{0, 0, 0}, {25.4, 0, 0}, {0, 0, 50.8}}, {{.vertexIndices = {0, 1, lastCorner}}}, Units::Metric);
}

TEST(qdMeshSolidDefinition, SharesItsMeshUntilItIsConverted)
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(MakeTriangle(2));
    const MeshSolid solid(mesh);
    const auto clone = qdSolidDefinitionCloner<double>::Clone(solid);
    // Equal addresses prove that cloning did not duplicate the mesh.
    EXPECT_EQ(&dynamic_cast<const MeshSolid&>(*clone).GetMesh(), mesh.Get());

    // Conversion must give the clone a mesh of its own: 50.8 / 25.4 = 2 there, while the shared
    // mesh stays metric.
    clone->SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(clone->GetHeight(), 2);
    EXPECT_EQ(solid.GetHeight(), 50.8);
    EXPECT_EQ(mesh->GetUnits(), Units::Metric);
}

TEST(qdMeshSolidDefinition, RefusesMeshesThatNamePointsOutside)
{
    EXPECT_THROW(MeshSolid{MakeTriangle(3)}, misc::qdException);
    MeshSolid solid(Units::Metric);
    EXPECT_THROW(solid.SetMesh(misc::MakeAutoPointer<Mesh>(MakeTriangle(3))), misc::qdException);
    // The mesh is checked before it is taken over, so the solid is still empty after the
    // exception.
    EXPECT_EQ(solid.GetHeight(), 0);
}

TEST(qdWireSolidDefinition, MayBeEndless)
{
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(Wire(2, 5, Units::Metric, false).GetBoundingBox(), Box({-1, -1, 0}, {1, 1, 5}));
    // An endless wire ignores the length of 5 and reaches to infinity both ways, so its box has no
    // finite height.
    EXPECT_EQ(Wire(2, 5, Units::Metric, true).GetBoundingBox(), Box({-1, -1, -kInfinity}, {1, 1, kInfinity}));
}

TEST(qdToolPartDefinition, HasItsSolidToItself)
{
    const Revolved solid(MakeCylinderProfile(10, 25.4), Units::Metric);
    const qdArborDefinition<double> arbor(solid);
    qdArborDefinition<double> copy = arbor;
    copy.SetUnits(Units::Inch, false);
    // The 25.4 mm become 1 inch in the copy alone, which needs a solid of its own behind each
    // part.
    EXPECT_DOUBLE_EQ(copy.GetSolidDefinition().GetHeight(), 1);
    EXPECT_DOUBLE_EQ(arbor.GetSolidDefinition().GetHeight(), 25.4);

    copy = arbor;
    copy.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(arbor.GetSolidDefinition().GetHeight(), 25.4);
    EXPECT_DOUBLE_EQ(solid.GetHeight(), 25.4);
}

TEST(CastToRevolvedSolidDefinition, TakesOnlyRevolvedSolids)
{
    const Revolved revolved(Units::Metric);
    // The cast hands back the same object, not a copy, so the result lives only as long as the
    // argument.
    EXPECT_EQ(&CastToRevolvedSolidDefinition(revolved), &revolved);
    EXPECT_EQ(GetError([] { CastToRevolvedSolidDefinition(Wire(2, 5, Units::Metric, true)); }),
        "Illegal conversion of qdWireSolidDefinition& to qdRevolvedSolidDefinition& type object");
}

TEST(qdRevolvedSolidExtractor, CopiesOnlyRevolvedSolids)
{
    qdRevolvedSolidExtractor<double> extractor;
    Revolved(MakeCylinderProfile(10, 4), Units::Inch).AcceptVisitor(extractor);
    // The visited solid was a temporary and is gone by now, so the extractor must hold a copy.
    EXPECT_EQ(extractor.GetSolid().GetHeight(), 4);
    EXPECT_EQ(extractor.GetSolid().GetUnits(), Units::Inch);
    // Each kind of solid that does not fit has its own error code, so the caller can tell which
    // one was offered.
    EXPECT_EQ(GetErrors([&] { Wire(2, 5, Units::Metric, true).AcceptVisitor(extractor); }), Errors{2173});
    EXPECT_EQ(GetErrors([&] { Extruded(Units::Metric).AcceptVisitor(extractor); }), Errors{2171});
}
} // namespace
