/*
 * Makes round stocks from 2D profiles, in which x runs along the axis and y is the radius, and
 * checks their volume, symmetry, meshes, files and the profiles read back from them. Small
 * builders supply the contours, and GetDistance and GetArea measure the engine's outlines against
 * them. Further tests ask for the outline of angular or milled stocks, where it shows the farthest
 * reach at each place along the axis. Precision is set before the stock is made, and the rotary
 * axis is set by hand where the body is not round by itself.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <tuple>

namespace
{
using Contour = cadcam::qd2dContour<float>;
using Point2d = cadcam::qdTPoint2d<float>;
using Axis = VerifierUtil::TurningRotaryAxis;

constexpr float kPi = std::numbers::pi_v<float>;

// Joins neighbouring points by lines and does not close the outline; repeat the first point at the
// end for that. With no point or a single one the contour stays empty.
Contour MakeProfile(const std::vector<Point2d>& points)
{
    Contour profile;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(points[i], points[i + 1]));
    return profile;
}

/// Open at the axis: a shaft of radius 20 up to 30, then a cone down to 10 at 60.
Contour MakeShaft()
{
    return MakeProfile({{0, 0}, {0, 20}, {30, 20}, {60, 10}, {60, 0}});
}

/// Away from the axis.
Contour MakeRing(float distance, float radius)
{
    // A radius larger than the distance reaches below y = 0, which one of the refused profiles
    // relies on.
    Contour profile;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(Point2d{0, distance}, radius, 0.0f, 360.0f));
    return profile;
}

/// Closed.
Contour MakeBall(float radius)
{
    Contour profile;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(Point2d{-radius, 0}, Point2d{radius, 0}));
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(Point2d{0, 0}, radius, 0.0f, 180.0f));
    return profile;
}

/// From the curves, or from the axis where the profile is open.
float GetDistance(const Point2d& point, const Contour& profile)
{
    // The engine closes an open profile along the axis, so points there count as lying on the
    // outline.
    float distance = std::abs(point.y);
    for (const auto& element : profile.GetElements())
    {
        const auto* const arc = dynamic_cast<const cadcam::qd2dArc<float>*>(&*element);
        if (arc)
        {
            // Measures to the whole circle, whatever part of it the arc covers.
            distance = std::min(distance, std::abs(Length(point - arc->GetCenter()) - arc->GetRadius()));
            continue;
        }
        const Point2d along = element->GetEndPoint() - element->GetStartPoint();
        const Point2d offset = point - element->GetStartPoint();
        // Clamping keeps the nearest point on the line between its ends. The line must have a
        // length, since its square is the divisor.
        const float share = std::clamp(Dot(offset, along) / Dot(along, along), 0.0f, 1.0f);
        distance = std::min(distance, Length(offset - along * share));
    }
    return distance;
}

// Sums the signed triangles between the origin and each element. A gap along the axis adds
// nothing, because the cross product of two points with y = 0 is 0, so open profiles need no
// closing line.
float GetArea(const Contour& profile)
{
    float area = 0;
    for (const auto& element : profile.GetElements())
    {
        area += Cross(element->GetStartPoint(), element->GetEndPoint()) / 2;
        // Adds the arc's sector, pi * r * r for 360 degrees. Together with the chord above this is
        // exact for arcs of 180 and 360 degrees, as in the ball and the ring; at other angles the
        // triangle between centre and ends would count twice.
        if (const auto* const arc = dynamic_cast<const cadcam::qd2dArc<float>*>(&*element))
            area += arc->GetRadius() * arc->GetRadius() * arc->GetSweepAngle() * kPi / 360;
    }
    // The sign depends on the direction in which the profile runs.
    return std::abs(area);
}

/// A bar from 5 to 35 along an axis.
misc::qdAutoPointer<cadcam::qdTMesh<float>> MakeFlatSidedBar(Axis axis, float radius, int sideCount)
{
    const auto upright = cadcam::MakeCylinder(radius, 5, 35, sideCount);
    std::vector<cadcam::qdTPoint3d<float>> points;
    // Moves x, y and z to the places axis + 1, axis + 2 and axis, counted round. For the X axis,
    // (x, y, z) becomes (z, x, y). Such a cyclic swap mirrors nothing, so the triangles keep
    // facing outwards.
    for (const auto& point : upright.GetPoints())
        for (int i = 0; i < 3; ++i)
            (i == 0 ? points.emplace_back() : points.back())[(axis + 1 + i) % 3] = static_cast<float>(point[i]);
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeMesh(points, cadcam::GetCorners(upright)));
}

// Starts with a box of three different side lengths, which is round about no axis, so a test can
// tell whether a later stock has replaced it.
class TurningHost : public MillingHost
{
public:
    explicit TurningHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_DEXELBLOCK)
        : MillingHost({0, 0, 0}, {10, 20, 30}, 0.5f, model)
    {
    }

    void SetStock(const Contour& profile, Axis axis = VerifierUtil::X_AXIS)
    {
        engine->SetStockRevolved(profile, axis, {}, {});
    }
};
} // namespace

// The expected volumes are a cylinder with a cone's frustum, pi * (12000 + 7000), a torus, a ball
// and a tube, pi * (100 - 25) * 40.
TEST(TurnedStocks, HaveTheVolumeOfTheirProfile)
{
    const struct
    {
        Contour profile;
        float volume;
    } cases[] = {
        {MakeShaft(), kPi * (400 * 30 + 30 * (400 + 200 + 100) / 3.0f)},
        {MakeRing(20, 5), 2 * kPi * 20 * kPi * 25},
        {MakeBall(15), 4 * kPi * 15 * 15 * 15 / 3},
        {MakeProfile({{0, 5}, {40, 5}, {40, 10}, {0, 10}, {0, 5}}), kPi * 75 * 40},
    };
    TurningHost host;
    for (const auto& [profile, volume] : cases)
        for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
            for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
            {
                // The model is chosen before the stock, so that the stock is made in it.
                host.engine->ForceDataModel(model);
                host.SetStock(profile, axis);
                EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, volume * 0.025f) << axis << ", " << model;
            }
}

TEST(TurnedStocks, RefuseProfilesThatMakeNoSense)
{
    // A contour inside a contour beside plain lines.
    Contour mixed = MakeShaft();
    mixed.AddGeometry(misc::MakeAutoPointer<Contour>(MakeRing(20, 5)));
    const struct
    {
        Contour profile;
        const char* error;
    } cases[] = {
        {{}, "SetStockRevolved: Could not process empty contour."},
        {mixed, "Contour with mix of arcs/lines and subcontours found."},
        {MakeProfile({{0, 0}, {0, 20}, {30, 0}, {30, 20}, {0, 0}}),
            "2d contour for revolved stock has self-intersections."},
        {MakeProfile({{0, 5}, {0, 20}, {30, 20}}), "2d contour for revolved stock may only be open at y=0."},
        {MakeRing(4, 5), "2d contour for revolved stock must satisfy y>=0."},
    };
    TurningHost host;
    const float volume = host.engine->GetCurrentStockVolume();
    for (const auto& [profile, error] : cases)
    {
        EXPECT_EQ(GetError([&] { host.SetStock(profile); }), error);
        // Compared exactly: a refused profile must leave the former stock as it was.
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

TEST(TurnedStocks, AreFoundToBeSymmetric)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        TurningHost host(model);
        EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric());
        host.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
        EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric());
        for (const Contour& profile : {MakeShaft(), MakeRing(20, 5), MakeBall(15)})
            for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
            {
                // Set back before each stock, so that a right answer below comes from the stock
                // and not from the round before.
                host.engine->SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
                host.SetStock(profile, axis);
                EXPECT_TRUE(host.engine->GetStockIsRotationalSymmetric()) << "model " << model << ", axis " << axis;
                // Only the ball starts at x = -15. It is round about every axis, and the engine
                // then reports Z whichever axis the profile was turned about.
                EXPECT_EQ(host.engine->GetTurningRotaryAxis(),
                    profile.GetBoundingBox().GetMinimum().x == -15 ? VerifierUtil::Z_AXIS : axis);
            }
    }
}

TEST(TurnedStocks, ArentPolygonsWhoseCornersStickOutByTwoNailDistances)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const int sideCount : {4, 5, 6, 7, 8, 12})
        {
            TurningHost host(model);
            host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
            // A corner lies radius * (1 - cos(pi / n)) farther out than the middle of a side.
            // Solved for 2.1 nail distances of 0.5, this gives a radius of 3.6 for 4 sides and
            // 30.8 for 12, so each bar misses roundness by the same amount.
            const float radius = 2.1f * 0.5f / (1 - std::cos(kPi / static_cast<float>(sideCount)));
            host.engine->SetMesh(MakeFlatSidedBar(VerifierUtil::Z_AXIS, radius, sideCount), -1, {}, {});
            EXPECT_FALSE(host.engine->GetStockIsRotationalSymmetric()) << "model " << model << ", sides " << sideCount;
        }
}

/// A mesh of a bar with flat sides; a few of them are no round bar.
TEST(TurnedStocks, FindTheirAxisWhateverTheyAreMadeOf)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
            for (const int sideCount : {4, 5, 6, 8, 24, 36, 1000})
            {
                SCOPED_TRACE(testing::Message() << "model " << model << ", axis " << axis << ", sides " << sideCount);
                TurningHost host(model);
                // Differs from the bar's own axis, so the result shows whether the engine changed
                // it.
                const Axis other = axis == VerifierUtil::X_AXIS ? VerifierUtil::Y_AXIS : VerifierUtil::X_AXIS;
                host.engine->SetTurningRotaryAxis(other);
                host.engine->SetMesh(MakeFlatSidedBar(axis, 15, sideCount), -1, {}, {});
                // With radius 15, the corners of 8 sides stand out by 1.14, more than two nail
                // distances, while those of 24 sides stand out by 0.13. Bars that are not round
                // must leave the chosen axis alone.
                EXPECT_EQ(host.engine->GetTurningRotaryAxis(), sideCount < 24 ? other : axis);
            }
}

TEST(TurnedStocks, GiveTheirProfileBack)
{
    // Some edges lie between the lines of the grid. The thin ring loses what lies beyond the last ones.
    const struct
    {
        Contour profile;
        // Counts the line along the axis where the profile is open: five lines and the axis make
        // 6.
        std::size_t elementCount;
        float lostArea = 0;
    } cases[] = {
        {MakeProfile({{0, 0}, {0, 20}, {30.2f, 20}, {30.2f, 12.7f}, {60.1f, 10}, {60.1f, 0}}), 6},
        {MakeProfile({{0, 5.3f}, {40, 5.3f}, {40, 10.1f}, {0, 10.1f}, {0, 5.3f}}), 4},
        {MakeProfile({{3, 20}, {40, 20}, {40, 20.3f}, {3, 20.3f}, {3, 20}}), 4, 0.3f},
        {MakeRing(20, 5), 1},
        {MakeBall(15), 2},
    };
    TurningHost host;
    for (const auto& [profile, elementCount, lostArea] : cases)
        for (const Axis axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
        {
            SCOPED_TRACE(std::to_string(elementCount) + " elements about " + std::to_string(axis));
            host.SetStock(profile, axis);
            // Needed for the ball, which is found to turn about Z whatever axis it was made about.
            host.engine->SetTurningRotaryAxis(axis);
            const auto polyLines = host.engine->GetRotationalProfileLinearized(0.001f);
            ASSERT_EQ(polyLines->size(), 1u);
            EXPECT_TRUE(polyLines->front().IsClosed());
            // Points on the curves alone would not show a corner that was cut off; the area below
            // does.
            for (const Point2d& point : polyLines->front().GetPoints())
                EXPECT_LT(GetDistance(point, profile), 0.01f) << point.x << ", " << point.y;
            const float area = GetArea(profile);
            // The area must also come out positive, so the direction of the outline is checked
            // along with its size.
            EXPECT_NEAR(polyLines->front().GetSignedArea(), area, area * 0.002f + lostArea);

            const auto contours = host.engine->GetRotationalProfile(0.01f);
            ASSERT_EQ(contours->size(), 1u);
            // Arcs and lines have to be recognised again. A ring given back as many short lines
            // would exceed 1 + 3 elements.
            EXPECT_LE(contours->front().GetElements().size(), elementCount + 3);
        }
}

TEST(TurnedStocks, HaveFlatEndsWhereNoNailRunsAlongTheAxis)
{
    for (const float precision : {0.3f, 0.5f, 1.0f, 1.7f})
        for (const float radius : {3.0f, 12.5f, 20.0f})
        {
            SCOPED_TRACE(std::to_string(precision) + ", " + std::to_string(radius));
            TurningHost host;
            // Before the stock, which is then made with this nail distance.
            host.engine->SetPrecision(precision);
            host.engine->SetStockCylinder(30, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
            const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
            ASSERT_EQ(profile->size(), 1u);
            // Four corners and the first one again, as the outline is closed. A slanted or stepped
            // end would need more.
            EXPECT_EQ(profile->front().GetPoints().size(), 5u);
            EXPECT_NEAR(profile->front().GetSignedArea(), 30 * radius, 0.1f);
        }
}

TEST(TurnedStocks, KeepWhatIsThinnerThanTheirNailsLieApart)
{
    // The nails lie 0.5 apart, so a feature that is 0.3 long can fall between two of them.
    const struct
    {
        const char* name;
        float radius;
        float radiusBetween; ///< where it is 0.3 long
        std::size_t bodies;
    } cases[] = {{"disc", 5, 15, 1}, {"groove", 15, 5, 1}, {"parting cut", 15, 0, 2}};
    // Shifts the feature against the nails, as its place decides which of them meet it.
    for (const auto& [name, radius, radiusBetween, bodies] : cases)
        for (const float place : {10.1f, 10.15f, 10.6f})
        {
            SCOPED_TRACE(std::string(name) + " at " + std::to_string(place));
            const float end = place + 0.3f;
            TurningHost host;
            // For the parting cut the stock starts as a whole bar, and a box takes out the slice
            // afterwards.
            host.SetStock(radiusBetween > 0 ? MakeProfile({{0, 0}, {0, radius}, {place, radius}, {place, radiusBetween},
                                                  {end, radiusBetween}, {end, radius}, {20, radius}, {20, 0}})
                                            : MakeProfile({{0, 0}, {0, radius}, {20, radius}, {20, 0}}));
            if (radiusBetween == 0)
                host.engine->BooleanSubtract(
                    misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox({place, -20, -20}, {end, 20, 20})));
            const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
            EXPECT_EQ(profile->size(), bodies);
            float area = 0;
            for (const auto& outline : *profile)
                area += outline.GetSignedArea();
            // The feature is worth 3 for the disc and the groove and 4.5 for the parting cut, so
            // losing it would exceed the tolerance of 0.2 by far.
            EXPECT_NEAR(area, 20 * radius + 0.3f * (radiusBetween - radius), 0.2f);
        }
}

TEST(TurnedStocks, KeepThinDiscsBesideLargerOnes)
{
    TurningHost host;
    host.engine->SetPrecision(1);
    // The disc is 0.8 long at a nail distance of 1 and stays below the radius of 14 at the end of
    // the bar, so nails along the axis that pass through the disc also meet the larger part.
    host.SetStock(MakeProfile(
        {{0, 0}, {0, 5}, {10.1f, 5}, {10.1f, 12}, {10.9f, 12}, {10.9f, 5}, {20, 5}, {20, 14}, {25, 14}, {25, 0}}));
    const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
    ASSERT_EQ(profile->size(), 1u);
    // 20 * 5 for the thin bar, 5 * 14 for the thick end and 0.8 * 7 for what the disc adds.
    EXPECT_NEAR(profile->front().GetSignedArea(), 100 + 70 + 0.8f * 7, 0.2f);
}

TEST(TurnedStocks, AreOneBodyUpToTheirSharpEdges)
{
    Contour profile = MakeProfile({{0, 0}, {0, 5}, {10, 10}});
    // The arcs of radius 2 meet at (14, 10), where the ridge between them runs out to a point.
    for (const float middle : {12.0f, 16.0f}) // grooves with a ridge between them
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(
            Point2d{middle, 10}, Point2d{middle - 2, 10}, Point2d{middle + 2, 10}, false));
    profile.AddGeometries(MakeProfile({{18, 10}, {30, 10}, {30, 0}}));
    // Each distance places the nails differently against the sharp ridge. None may split off its
    // tip as a body of its own.
    for (const float precision : {0.1f, 0.17f, 0.25f, 0.4f})
    {
        TurningHost host;
        host.engine->SetPrecision(precision);
        host.SetStock(profile);
        EXPECT_EQ(host.engine->GetRotationalProfileLinearized(0.001f)->size(), 1u) << precision;
    }
}

TEST(TurnedStocks, LeaveNoSpecksBesideTheirOutline)
{
    Contour profile = MakeProfile({{3.5f, 0}, {3.5f, 7.5f}});
    // The arc starts at right angles to the axis, in line with the end face at x = 3.5, and ends
    // at the point at 7.1 where the notch begins. Stock that tapers like this could leave small
    // separate outlines.
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(
        Point2d{5.3f, 7.5f}, Point2d{3.5f, 7.5f}, Point2d{7.1f, 7.5f}, false));
    profile.AddGeometries(MakeProfile({{7.1f, 7.5f}, {7.35f, 7}, {7.6f, 7.25f}, {10, 7.25f}, {10, 0}}));
    TurningHost host;
    host.SetStock(profile, VerifierUtil::Y_AXIS);
    EXPECT_EQ(host.engine->GetRotationalProfileLinearized(0.001f)->size(), 1u);
}

// The bar has a square section of 20 by 20. While it turns about X, its corners sweep a cylinder
// whose squared radius is 10 * 10 + 10 * 10 = 200.
TEST(TurnedStocks, ShowAllThatTheyPassWhileTheSpindleIsOn)
{
    TurningHost host;
    host.engine->SetPrecision(0.2f);
    host.engine->SetStockCube({-15, -10, -10}, {15, 10, 10}, {}, {});
    // Asked before the spindle is switched on, to show that the mesh follows the mode and the
    // stock itself stays a box of 30 * 20 * 20.
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 12000, 1);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const float swept = kPi * 200 * 30;
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), swept, 0.03f * swept);
}

TEST(TurnedStocks, ShowTheSameBodyWhoeverAsksWhileTheSpindleIsOn)
{
    constexpr float kFar = 1000;
    TurningHost host;
    host.engine->SetStockCube({0, -10, -10}, {50, 10, 10}, {}, {});
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const double whole = cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false));
    // The bar alone has 50 * 20 * 20; its swept body has pi / 2 times as much, so 1.4 tells them
    // apart.
    EXPECT_GT(whole, 1.4 * 50 * 20 * 20);
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMeshAboveZLevel(-kFar, 0)), whole, 1);
    // The box begins at y = 11, beyond the bar's flat side at 10 but within the swept radius of
    // 14.1, so triangles there come from the swept body.
    EXPECT_GT(host.engine->GetMeshInBoundingBox({0, 11, -kFar}, {kFar, kFar, kFar}, 0)->GetTrianglesCount(), 0u);

    const auto sections = host.engine->GetIntersectionPlanesStock({1, 0, 0}, {25});
    ASSERT_EQ(sections->front().size(), 1u);
    double area = 0;
    const auto& points = sections->front().front().polyLine.GetPoints();
    // The section lies in the YZ plane, so the x part of the cross product holds twice the area of
    // each triangle.
    for (std::size_t i = 1; i < points.size(); ++i)
        area += Cross(points[i - 1], points[i]).x / 2;
    // The body has the same section along its whole length of 50.
    EXPECT_NEAR(std::abs(area), whole / 50, 1);
    EXPECT_EQ(
        host.engine->GetIntersectionPlanesStock({0, 1, 0}, {12})->front().size(), 1u); // beside the bar as it stands
}

TEST(TurnedStocks, ShowRoundPiecesOfMilledBarsAsTheyLookInTheWhole)
{
    TurningHost host;
    host.engine->SetStockCylinder(40, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    // The mill is 10 wide, as both cuts below rely on.
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    // With the spindle off this mills a flat at z = 8 from x = 30 to the end, so one of the later
    // pieces is not round.
    host.engine->Cut(MillingHost::At(35, -20, 8), MillingHost::At(35, 20, 8));
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // With the spindle on, the plunge past the axis clears everything from x = 10 to 20 and parts
    // the bar in two.
    host.engine->Cut(MillingHost::At(15, 0, 20), MillingHost::At(15, 0, -5));
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    std::vector<int> ids;
    // Ends the test if there are not two pieces, since both ids are used below.
    ASSERT_EQ(host.engine->GetChunks(ids), 2u);
    const double whole = cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false));
    const double pieces = cadcam::GetVolume(*host.engine->GetChunkMesh(ids[0], nullptr, 0)) +
                          cadcam::GetVolume(*host.engine->GetChunkMesh(ids[1], nullptr, 0));
    // A piece that was shown by other rules than the whole bar would change the sum.
    EXPECT_NEAR(pieces, whole, 1e-4 * whole);
}

TEST(TurnedStocks, LeaveFlangesAngularThatAreThinnerThanTheirNailsLieApart)
{
    TurningHost host;
    host.engine->SetPrecision(1);
    host.engine->SetStockCube({-10.5f, -7.5f, 0}, {10.5f, 7.5f, 17}, {}, {});
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    // The flange's radius of 20 exceeds the 12.9 to the box's corners, so it cuts nothing there
    // and the flange keeps its four sides.
    host.engine->BooleanIntersect(
        MakeProfile({{0, 0}, {0, 20}, {0.25f, 20}, {0.25f, 4}, {17, 4}, {17, 0}}), VerifierUtil::Z_AXIS);
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    // 78.75 for the flange of 21 * 15 * 0.25 and 842 for the shaft. A flange rounded out to the
    // corners would have 131, which the tolerance of 10 excludes.
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 21 * 15 * 0.25f + kPi * 16 * 16.75f, 10);
}

/// Its edges pass between the nails, which leaves gaps between the rings that these show.
TEST(TurnedStocks, AreOneBodyWhereAnAngularBarGetsThinner)
{
    for (const float precision : {0.2f, 0.5f})
    {
        cadcam::FloatMesh bar = cadcam::MakeBox<float>({0, -5.05f, -5.05f}, {30, 5.05f, 5.05f});
        // Turns the section by 45 degrees, which puts the corners at 10.1 on the Y and Z axes, and
        // shrinks it to half at x = 30. The pair is complete before tie assigns it, so z is still
        // worked out from the old y.
        for (auto& [x, y, z] : bar.GetPoints())
            std::tie(y, z) = std::pair((y - z) * (1 - x / 60), (y + z) * (1 - x / 60));
        TurningHost host;
        host.engine->SetPrecision(precision);
        host.engine->SetMeshes({misc::MakeAutoPointer<cadcam::FloatMesh>(bar)}, -1, {}, {});
        const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
        ASSERT_EQ(profile->size(), 1u);
        // The outline follows the corners, from 10.1 down to 5.05 over a length of 30.
        EXPECT_NEAR(profile->front().GetSignedArea(), 30 * (10.1 + 5.05) / 2, precision);
    }
}

TEST(TurnedStocks, ReachToTheirEdgesAndHaveFlatEndsWhereTheyAreAngular)
{
    for (const float precision : {0.2f, 0.5f, 2.0f})
        for (const auto& [width, height] : {std::pair(15.0f, 10.0f), {11.22f, 19.1f}, {20.81f, 7.7f}})
        {
            SCOPED_TRACE(std::to_string(precision) + ", " + std::to_string(width));
            TurningHost host;
            host.engine->SetPrecision(precision);
            // A box is not found to be round, so the axis has to be set by hand below.
            host.engine->SetStockCube({-width, -height, 0}, {width, height, 30}, {}, {});
            host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
            const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
            ASSERT_EQ(profile->size(), 1u);
            for (const Point2d& point : profile->front().GetPoints())
                EXPECT_LT(std::min(std::abs(point.x), std::abs(point.x - 30)), 0.001f) << point.x << ", " << point.y;
            // The corner's distance from the axis, 18.03 for 15 and 10, has to be met within 0.001
            // even where the nails lie 2 apart.
            EXPECT_NEAR(profile->front().GetBoundingBox().GetMaximum().y, std::hypot(width, height), 0.001f);
        }
}

TEST(TurnedStocks, FollowTheEdgesOfAngularTapersThatStandBesideTheAxis)
{
    // Radius of the corners, loss of radius per unit of length, and the shift of the bar along Z.
    for (const auto& [radius, taper, beside] :
        {std::array{17.0f, 0.2f, 1.6f}, {10.0f, 0.1f, 1.88f}, {15.6f, 0.13f, 1.94f}})
    {
        SCOPED_TRACE(radius);
        const auto bar = MakeFlatSidedBar(VerifierUtil::X_AXIS, radius, 4);
        auto points = bar->GetPoints();
        // Gives radius - (place - 5) * taper once multiplied by the radius: 17 at x = 5 and 11 at
        // x = 35 in the first case.
        const auto getSize = [radius, taper](float place) { return 1 - (place - 5) * taper / radius; };
        for (auto& point : points)
            point = {point.x, point.y * getSize(point.x), point.z * getSize(point.x) + beside};
        TurningHost host;
        host.engine->SetPrecision(0.3f);
        host.engine->SetMesh(
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, bar->GetTriangles(), host.kMetric), -1, {}, {});
        const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
        ASSERT_EQ(profile->size(), 1u);
        // The corner that was shifted away from the axis reaches farthest and forms the outline.
        // In the first case it stands at 17 - 2 + 1.6 = 16.6 for x = 15.
        for (const Point2d& point : profile->front().GetPoints())
        {
            // Leaves out the points on the axis and those within 1 of the end faces, where the
            // outline does not follow the taper.
            const bool isOnSide = point.y > 0 && point.x > 6 && point.x < 34;
            EXPECT_TRUE(!isOnSide || std::abs(point.y - radius * getSize(point.x) - beside) < 0.03f)
                << point.x << ", " << point.y;
        }
    }
}

/// Near an edge, each nail shows other radii, and those along the axis end in the sides beside it.
TEST(TurnedStocks, HaveNoDentsWhereAngularTapersStandAskew)
{
    for (const auto& [sideCount, radius, share, angle] : {std::tuple(4, 13.27f, 0.34f, 24.0f), {6, 8.1f, 0.5f, 38.0f},
             {6, 11.05f, 0.31f, 14.0f}, {8, 5.5f, 0.28f, 0.0f}})
    {
        SCOPED_TRACE(radius);
        const auto bar = MakeFlatSidedBar(VerifierUtil::X_AXIS, radius, sideCount);
        auto points = bar->GetPoints();
        // Shrinks the section evenly from the full size at x = 5 to 1 - share at x = 35, so 13.27
        // becomes 8.76 in the first case.
        const auto getSize = [share](float place) { return 1 - (place - 5) * share / 30; };
        // Turning about X moves the corners against the nails but leaves their distance from the
        // axis alone, so the check below needs no angle.
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(angle, {1, 0, 0});
        for (auto& point : points)
            point = turn.Rotate({point.x, point.y * getSize(point.x), point.z * getSize(point.x)});
        TurningHost host;
        host.engine->SetPrecision(0.3f);
        host.engine->SetMesh(
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, bar->GetTriangles(), host.kMetric), -1, {}, {});
        const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
        ASSERT_EQ(profile->size(), 1u);
        for (const Point2d& point : profile->front().GetPoints())
        {
            const bool isOnSide = point.y > 0 && point.x > 6 && point.x < 34;
            // A fifteenth of the nail distance of 0.3, so an outline made of single nail ends
            // would not pass.
            EXPECT_TRUE(!isOnSide || std::abs(point.y - radius * getSize(point.x)) < 0.02f)
                << point.x << ", " << point.y;
        }
    }
}

TEST(TurnedStocks, KeepEndsWhoseRimIsThinnerThanTheirNailsLieApart)
{
    constexpr float kRadius = 6.809f;
    TurningHost host;
    host.engine->SetPrecision(1);
    host.engine->SetStockCube({-6.5f, -10, 0}, {6.5f, 10, 16.5f}, {}, {});
    // The cone's base is wider than the box's half width of 6.5 and reaches its full radius only
    // towards Y. What lies beyond 6.5 is just 0.43 long, less than the nail distance of 1.
    host.engine->BooleanIntersect(MakeProfile({{0, 0}, {0, kRadius}, {9.5f, 0}}), VerifierUtil::Z_AXIS);
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    const auto profile = host.engine->GetRotationalProfileLinearized(0.001f);
    ASSERT_EQ(profile->size(), 1u);
    // The outline takes the farthest reach at each place, so it is the whole triangle under the
    // cone, although the box has cut its base on two sides.
    EXPECT_NEAR(profile->front().GetSignedArea(), kRadius * 9.5f / 2, 0.1f);
}

TEST(TurnedStocks, HaveFinerProfilesWhenTheHostWants)
{
    TurningHost host;
    host.SetStock(MakeProfile({{0, 0}, {0, 20}, {30, 10}, {30, 0}}));
    // A tolerance of 0 asks for the outline without simplifying it, so the count shows how densely
    // it was sampled.
    const auto countPoints = [&] { return host.engine->GetRotationalProfileLinearized(0)->front().GetPoints().size(); };
    const std::size_t count = countPoints();
    VerifierUtil::qdvExperimentalSettings settings;
    // Read first, so that writing them back changes this one setting only.
    host.engine->GetExperimentalSettings(settings);
    settings.m_refineFactorParallelNails = 4;
    host.engine->SetExperimentalSettings(settings);
    EXPECT_GT(countPoints(), 2 * count);
}

TEST(TurnedStocks, KeepOnlyWhatLiesInATurnedProfile)
{
    TurningHost host;
    host.engine->SetStockCube({-50, -50, -50}, {50, 50, 50}, {}, {});
    // The corners of the cube lie 70.7 from the X axis, within the profile's 99, so nothing is cut
    // and the result is false.
    EXPECT_FALSE(
        host.engine->BooleanIntersect(MakeProfile({{-99, 0}, {-99, 99}, {99, 99}, {99, 0}}), VerifierUtil::X_AXIS));
    // The ball of radius 40 fits into the cube, so nothing of the cube's own faces remains.
    EXPECT_TRUE(host.engine->BooleanIntersect(MakeBall(40), VerifierUtil::X_AXIS));
    const float ball = 4 * kPi * 40 * 40 * 40 / 3;
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), ball, ball * 0.005f);
    EXPECT_TRUE(host.engine->GetStockIsRotationalSymmetric());

    // A bore along Z of radius 10.
    EXPECT_TRUE(host.engine->BooleanIntersect(
        MakeProfile({{-60, 10}, {-60, 60}, {60, 60}, {60, 10}, {-60, 10}}), VerifierUtil::Z_AXIS));
    // A ball with a bore through its centre keeps 4 / 3 * pi * (R * R - r * r) ^ 1.5, here with
    // 1600 - 100.
    const float rest = 4 * kPi / 3 * std::pow(40.0f * 40 - 100, 1.5f);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), rest, rest * 0.005f);

    const float volume = host.engine->GetCurrentStockVolume();
    // Replays what was done to the stock, which must include both intersections.
    host.engine->ResimulateStock();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, 1);
}

TEST(TurnedStocks, KeepSmallStepsOfProfilesThatReachFar)
{
    // The last value is close to the largest float, about 3.4e38. Its square, or twice its amount,
    // would overflow.
    for (const float far : {100.0f, 1e5f, 1e8f, 3e38f})
    {
        SCOPED_TRACE(far);
        TurningHost host;
        host.engine->SetStockCylinder(20, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
        const float before = host.engine->GetCurrentStockVolume();
        EXPECT_TRUE(host.engine->BooleanIntersect(
            MakeProfile({{-far, 0}, {far, 0}, {far, 5}, {5, 5}, {5, 6}, {far, 6}, {far, far}, {-far, far}, {-far, 0}}),
            VerifierUtil::X_AXIS));
        // The profile leaves out a slot between the radii 5 and 6 from x = 5 to the bar's end at
        // 20, which is pi * (36 - 25) * 15 = 518.
        EXPECT_NEAR(before - host.engine->GetCurrentStockVolume(), kPi * 11 * 15, 20);
    }
}

TEST(TurnedStocks, KeepWhatLiesBetweenSteepLinesThatPassEachOtherFarAway)
{
    TurningHost host;
    host.engine->SetStockCylinder(20, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    // Within the bar's radius of 10 only the first line matters: it runs along x = y / 30. The
    // other lines stay outside the bar from x = 0 to 20 but reach up to y = 400.
    EXPECT_TRUE(host.engine->BooleanIntersect(
        MakeProfile({{0, 0}, {10, 300}, {-20, 10}, {-10, 400}, {100, 0}}), VerifierUtil::X_AXIS));
    // The first line takes 2 * pi times the integral of y * y / 30 from 0 to 10, which is 2 * pi *
    // 1000 / 90, or about 70. The tolerance of 20 is small enough to notice it.
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), kPi * (100 * 20 - 2 * 1000 / 90.0f), 20);
}

TEST(TurnedStocks, ShowSmallHolesInLongBars)
{
    TurningHost host;
    host.engine->SetStockCylinder(1000, 50, {0, 0, 0}, {1, 0, 0}, {}, {});
    host.engine->SetTool(MillingHost::MakeEndMill(2, 30), 1);
    // A hole of radius 1 and depth 3 in a bar that is 1000 long, so a mesh with evenly coarse
    // steps along the bar could miss it.
    host.engine->Cut(MillingHost::At(300, 0, 55), MillingHost::At(300, 0, 47));
    host.engine->OnSimulationEnded(); // the bar still counts as round
    // The bottom lies at z = 47, at most 47.01 from the axis, while the bar's surface is at 50.
    // Points below 48 thus belong to the hole.
    const auto isAtBottom = [](const auto& point)
    { return std::abs(point.x - 300) < 2 && std::hypot(point.y, point.z) < 48; };
    EXPECT_TRUE(std::ranges::any_of(host.engine->GetMesh(nullptr, 0.01f, false)->GetPoints(), isAtBottom));
}

TEST(TurnedStocks, HaveRoundMeshesUntilTheyAreMilled)
{
    TurningHost host;
    host.SetStock(MakeShaft());
    const float volume = kPi * (400 * 30 + 30 * (400 + 200 + 100) / 3.0f);
    // The share of a circle's area that a regular polygon of 48 corners covers, n * sin(2 * pi /
    // n) / (2 * pi) = 0.9971. Each section of the shaft shrinks by it, so the volume does too.
    const float inscribed = 48 * std::sin(2 * kPi / 48) / (2 * kPi); // of a circle that is one by 48 corners
    const auto round = host.engine->GetMesh(nullptr, 0, false);
    // No bad edges means that the mesh is closed, which its volume relies on.
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*round)).badEdges, 0);
    EXPECT_NEAR(cadcam::GetVolume(*round), volume * inscribed, volume * 1e-4f);
    // A tolerance above 0 asks for more corners than the 48 used with 0, so the full volume is
    // nearly reached.
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0.001f, false)), volume, volume * 2e-4f);

    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("coloured.stl"));
    host.engine->GetMesh(&file, 0, true);
    // A binary STL file has 80 bytes of header and 4 for the number of facets, then 50 for each
    // facet. The size thus shows that the file holds as many triangles as the mesh.
    constexpr std::size_t kHeader = 84;
    constexpr std::size_t kFacet = 50;
    EXPECT_EQ(LoadBytes(folder.File("coloured.stl")).size(), kHeader + kFacet * round->GetTrianglesCount());

    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    // Crosses the shaft at z = 10 and leaves a flat, after which the mesh has to follow the stock
    // and no longer the round outline.
    host.engine->Cut(MillingHost::At(10, -40, 10), MillingHost::At(10, 40, 10));
    const auto milled = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_NEAR(cadcam::GetVolume(*milled), host.engine->GetCurrentStockVolume(), volume * 0.01f);
}

TEST(TurnedStocks, CanBeLookedInto)
{
    TurningHost host;
    host.SetStock(MakeShaft());
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const double whole = cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false));
    // The share of the body that stays visible: one view takes away half of it, the other a
    // quarter.
    for (const auto& [setting, share] : {std::pair("RotationalDebugView", 0.5), {"TurningSection", 0.75}})
    {
        const Switched section(*host.engine, setting);
        const auto open = host.engine->GetMesh(nullptr, 0, false);
        // The cut faces have to be closed as well, or the volume below would mean nothing.
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*open)).badEdges, 0);
        EXPECT_NEAR(cadcam::GetVolume(*open) / whole, share, 0.01);
    }
}

TEST(TurnedStocks, SurviveInFiles)
{
    TurningHost host;
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.SetStock(MakeShaft(), VerifierUtil::Y_AXIS);
    // The ball's radius of 40 ends the shaft, which was 60 long, so the file has to carry an
    // intersection as well as a profile.
    host.engine->BooleanIntersect(MakeBall(40), VerifierUtil::Y_AXIS);
    host.engine->ResetTurningSpindleAutoMode();
    const float volume = host.engine->GetCurrentStockVolume();

    for (const bool isSimulation : {true, false})
    {
        misc::qdMemoryIOStream saved;
        if (isSimulation)
            host.engine->SaveSimulation(saved, nullptr);
        else
            host.engine->SaveStock(saved, nullptr);
        std::string bytes = GetContent(saved);
        misc::qdMemoryIOStream file;
        file.Attach(bytes.data(), bytes.size());
        // A new host, so that nothing but the file can bring the axis, the symmetry and the
        // volume.
        TurningHost other;
        if (isSimulation)
            other.engine->LoadSimulation(file, nullptr);
        else
            other.engine->LoadStock(file, nullptr);
        EXPECT_EQ(other.engine->GetTurningRotaryAxis(), VerifierUtil::Y_AXIS);
        EXPECT_TRUE(other.engine->GetStockIsRotationalSymmetric());
        // Exactly equal, as loading restores the stock and does not cut it anew. Only the replay
        // below may differ by rounding.
        EXPECT_EQ(other.engine->GetCurrentStockVolume(), volume);
        other.engine->ResimulateStock();
        EXPECT_NEAR(other.engine->GetCurrentStockVolume(), volume, volume * 1e-5f);
    }
}

TEST(TurnedStocks, CountAsAMoveWhenTheHostWants)
{
    TurningHost host;
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    VerifierUtil::qdvExperimentalSettings settings;
    // Fetched before the change so that the other settings keep their values.
    host.engine->GetExperimentalSettings(settings);
    settings.m_treatBooleanAsToolOperation = true;
    host.engine->SetExperimentalSettings(settings);
    host.SetStock(MakeShaft());
    EXPECT_TRUE(host.engine->BooleanIntersect(MakeBall(25), VerifierUtil::X_AXIS));
    // The intersection counts as a move here, but it must not switch the spindle mode.
    EXPECT_EQ(host.engine->GetTurningSpindleMode(), VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    const float volume = host.engine->GetCurrentStockVolume();
    // Far beyond the shaft's end at x = 60, so it removes nothing and only adds a move to replay.
    EXPECT_FALSE(host.engine->Cut(MillingHost::At(200, 0, 0), MillingHost::At(210, 0, 0)));
    host.engine->ResimulateStock();
    // The replay has to repeat the intersection too; without it the shaft would come back at its
    // full length.
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, volume * 1e-5f);
}

TEST(TurnedStocks, RefuseWhatIsNoAxisOrMode)
{
    TurningHost host;
    // No mode has the value 3, so the cast makes one that the engine must refuse.
    EXPECT_EQ(GetError([&] { host.engine->SetTurningSpindleMode(static_cast<VerifierUtil::TurningSpindleMode>(3)); }),
        "Unknown turning mode in qdvTurningSpindleState::IsOn!");
    // The refused mode must not remain set.
    EXPECT_EQ(host.engine->GetTurningSpindleMode(), VerifierUtil::TURNING_SPINDLE_AUTO_SELECT);
    EXPECT_EQ(GetError([&] { host.engine->SetTurningRotaryAxis(static_cast<Axis>(-1)); }),
        "Unknown turning axis in IsRotational!");

    // This model takes neither turned intersections nor profiles, but asking for symmetry is
    // allowed and answered with false.
    TurningHost field(VerifierUtil::QDV_FM_FIELD);
    EXPECT_FALSE(field.engine->GetStockIsRotationalSymmetric());
    EXPECT_EQ(GetError([&] { field.engine->BooleanIntersect(MakeBall(5), VerifierUtil::X_AXIS); }),
        "Verifier::qdvEngine::BooleanIntersect: Cannot use boolean intersect for 3axis model yet!");
    EXPECT_EQ(GetError([&] { field.engine->GetRotationalProfile(0); }),
        "GetRotationalProfile() called for unsupported data-model. Please use 5axis-model!");
}
