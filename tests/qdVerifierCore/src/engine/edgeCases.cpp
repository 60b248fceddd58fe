#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "settings/qdDebugSettings.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

/// Cuts that touch a nail, an axis or each other so closely that rounding could decide about them.
namespace
{
using namespace Verifier;
using Programs::Mill;

/// The mill leaves the nail just where one piece of the helix ends.
TEST(HeightField, LosesWhatAMillTouchesLastBetweenTwoPieces)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(1);
    engine.SetCuttingTolerance(0.05f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Line({3, 0}).Line({3, 8}).Line({0, 8}).Make(), 0);
    engine.CircularSweepCut({{0, 11, 10}, {}}, -270, {2, 9, 11}, {0, 0, 1}, -3, 0);
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    EXPECT_LT(field.GetHeight(field.GetIndex(0, 4)), 10);
}

/// Both must answer alike whether a nail at the wall stands: those that only the helix took ended half-way up.
TEST(HeightField, HasNoStepsInABoreThatACircleFinishesAfterAHelix)
{
    for (const auto& [radius, pitch] : {std::pair(6.0f, 2.0f), {2.0f, 3.0f}}) // of the helix
        for (const float precision : {0.5f, 0.2f, 0.1f})
        {
            SCOPED_TRACE(testing::Message() << radius << ", nails " << precision);
            qdvRecordedEngine engine;
            engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
            engine.SetPrecision(precision);
            engine.SetStockCube({0, 0, 0}, {40, 40, 25}, {}, {});
            engine.SetTool(Mill().Line({4, 0}).Line({4, 30}).Line({0, 30}).Make(), 0);
            engine.CircularSweepCut({{20 + radius, 20, 25}, {}}, 360 * 17 / pitch, {20, 20, 25}, {0, 0, 1}, -17, 0);
            engine.CircularSweepCut({{20 + radius, 20, 8}, {}}, 360, {20, 20, 8}, {0, 0, 1}, 0, 0);
            engine.OnSimulationEnded();
            const auto& stock = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece());
            for (const float height : stock.GetHeightField().GetHeights())
                ASSERT_TRUE(height == 25 || std::abs(height - 8) < 1e-4f) << height;
        }
}

/// The arc comes only to some threads' rows. All must begin the next way where it ended, to the last digit.
TEST(HeightField, LosesWhatAMillJustTouchesAfterAnArcWhateverTheNumberOfThreads)
{
    const auto getVolume = [](const wchar_t* threads)
    {
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
        engine.SetPrecision(1);
        engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
        engine.SetTool(Mill().Line({1, 0}).Arc({3, 0}, {3, 2}, true).Line({3, 7}).Line({0, 7}).Make(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.RemovesMaterial = true, .IsCollisionChecked = true};
        engine.SetToolBehavior(behavior, false);
        engine.BufferedCircularSweepCut({{-3, 5, -2}, {}}, -270, {0, -7, -2}, {0, 0, 1}, 0, 4);
        engine.BufferedCut({{-15.88057f, -10.9701425f, -2}, {}}, {{-10, -6, -2}, {}});
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        engine.OnSimulationEnded();
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        return engine.GetCurrentStockVolume();
    };
    EXPECT_EQ(getVolume(L"4"), getVolume(L"1"));
}

TEST(HeightField, KeepsWhatLiesBeyondABallMillThatPointsDown)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(0.5f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Arc({0, 2}, {2, 2}, false).Line({2, 10}).Line({0, 10}).Make(), 0);
    const auto downwards = MATH::Quaternion<float>::FromDirection({1, 0, -1});
    engine.Cut({{3, 4, 2}, downwards}, {{1, 10, 2}, downwards}); // 8.5 ahead the mill ends
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    const auto getHeight = [&field](int x, int y) { return field.GetHeight(field.GetIndex(2 * x, 2 * y)); };
    EXPECT_LE(getHeight(3, 10), 0);
    EXPECT_EQ(getHeight(9, 10), 16); // the mill is there, but below the stock
    EXPECT_EQ(getHeight(11, 10), 16);
}

TEST(HeightField, LosesWhatAMillMeetsThatRisesThroughItsBottom)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(0.5f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Line({2, 0}).Line({2, 10}).Line({0, 10}).Make(), 0);
    engine.Cut({{3, 8, -11}, {}}, {{7, 8, -10}, {}}); // it ends flush with the bottom
    engine.Cut({{7, 8, -10}, {}}, {{11, 8, -9}, {}});
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    EXPECT_EQ(field.GetHeight(field.GetIndex(2 * 4, 2 * 8)), 16);
    EXPECT_LE(field.GetHeight(field.GetIndex(2 * 8, 2 * 8)), 0);
}

/// Some nails end in the wall itself, whose normal has no height.
TEST(HeightField, ShowsTheWallsOfALevelMeshTool)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(1);
    engine.SetFloatingPointExceptionsEnabled(true);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Line({4, 0}).Line({4, 15}).Line({0, 15}).AsMesh().Make(), 0);
    const auto axis = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    engine.Cut({{2, 7, 9}, axis}, {{17, 7, 9}, axis});
    const auto mesh = engine.GetMesh(nullptr, 0, false);
    EXPECT_TRUE(std::ranges::all_of(mesh->GetPoints(), [](const auto& point) { return std::isfinite(point.z); }));
}

/// The nails beside its way are just touched, so some end anywhere in the wall.
TEST(HeightField, ShowsNoLedgeInTheWallOfABallMillThatRisesSteeply)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(0.2f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Arc({0, 3}, {3, 3}, false).Line({3, 20}).Line({0, 20}).Make(), 0);
    engine.Cut({{8, 4, 10}, {}}, {{8, 7.95f, 10}, {}});
    engine.Cut({{8, 7.95f, 10}, {}}, {{8, 8.01f, 13}, {}});
    engine.OnSimulationEnded();
    const auto mesh = engine.GetMesh(nullptr, 0, false);
    const auto& points = mesh->GetPoints();
    for (const auto& triangle : mesh->GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        const auto normal = Normalized(Cross(points[b] - points[a], points[c] - points[a]));
        EXPECT_FALSE(normal.z > 0.9f && points[a].z > 13 && points[a].z < 15.9f) << points[a].z;
    }
}

/// Whoever looks for the move that spoilt a surface must find the rapid one, not the next that comes by.
TEST(HeightField, TellsThatARapidMoveHasCutIt)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Arc({0, 3.2}, {3.2, 3.2}, false).Line({3.2, 10}).Line({0, 10}).Make(), 0);
    engine.SetRapidMode(true);
    engine.Cut({{-4, 8, 10}, {}}, {{20, 10, 9}, {}});
    engine.SetRapidMode(false);
    engine.Cut({{20, 10, 9}, {}}, {{-4, 8, 10}, {}});
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    for (std::size_t i = 0; i < field.GetNailCount(); ++i)
        EXPECT_EQ(field.GetNail(i).data.GetMove(), field.GetHeight(i) < 16 ? 0 : -1);
}

/// Such a mill goes on chords, which don't quite reach the surface.
TEST(Boards, KeepNoFilmWhereAHelixEndsExactlyAtTheirSurface)
{
    const auto bullNose = Mill().Line({2, 0}).Arc({2, 1}, {3, 1}, false).Line({3, 20}).Line({0, 20}).Make();
    const auto ball = Mill().Arc({0, 3}, {3, 3}, false).Line({3, 20}).Line({0, 20}).Make();
    for (const auto& mill : {bullNose, ball})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.5f);
        engine.SetStockCylinder(14, 22, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine.SetTool(mill, 0);
        engine.CircularSweepCut({{19, 0, 3}, {}}, 360, {0, 0, 3}, {0, 0, 1}, 4, 0);
        engine.OnSimulationEnded();
        const auto mesh = engine.GetMesh(nullptr, 0, false);
        for (const auto& point : mesh->GetPoints())
            EXPECT_FALSE(point.z > 10.5f && std::hypot(point.x, point.y) > 16.5f) << point.x << ' ' << point.y;
    }
}

/// The tool leaves the axis so slowly that a little rounding of what it sweeps would keep a long pin there.
TEST(Turning, LeavesNoPinOnTheAxis)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(0.5f);
    engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
    engine.SetTool(Mill().Line({1.5, 0}).Arc({1.5, 1.5}, {3, 1.5}, false).Line({3, 12}).Line({0, 12}).Make(), 0);
    engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.CircularSweepCut(
        {{4, 7, 6}, MATH::Quaternion<float>::FromDirection({0, 1, -1})}, 270, {5, 0, 0}, {0, 0, 1}, -1, 0);
    engine.OnSimulationEnded();
    const auto getTop = [&engine](float x)
    {
        const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurfaces().front();
        return board
            .GetNail(SI::FindNearestLine(board.GetFirstAxis(), x), SI::FindNearestLine(board.GetSecondAxis(), 0))[2]
            .height;
    };
    EXPECT_NEAR(getTop(0), getTop(0.5f), 0.3);
}

/// Where one facet ends and the next begins, just beside the nail, a crack between them would keep a splinter.
TEST(TurningTool, LeavesNoSplinterBetweenTwoFacets)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
    engine.SetTool(Mill().Arc({0, 2}, {2, 2}, false).Line({2, 8}).Line({0, 8}).AsMesh().Make(), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.RemovesMaterial = true;
    behavior.EccentricMode = 1;
    behavior.EccentricPosition = {2, 7, 3};
    behavior.EccentricDirection = {-3, -1, 0};
    engine.SetToolBehavior(behavior, false);
    engine.Cut({{4, 5, -4}, {}}, {{8, 5, -4}, {}});
    engine.OnSimulationEnded();
    const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurfaces().front();
    const auto nail = board.GetNail(
        SI::FindNearestLine(board.GetFirstAxis(), 2.036f), SI::FindNearestLine(board.GetSecondAxis(), 6.108f));
    ASSERT_EQ(nail.size(), 4u);
    EXPECT_NEAR(nail[3].height - nail[2].height, 1.75, 0.05); // of what is left around the spindle
}

/// What lies within all that the facets pass must not count as outside, because of a crack between them.
TEST(TurningTool, TakesTheSameWhetherOrNotItIsAMesh)
{
    const Mill mill = Mill().Line({1.5, 0}).Arc({1.5, 1.5}, {3, 1.5}, false).Line({3, 14}).Line({0, 14});
    float volumes[2];
    for (const bool isMesh : {false, true})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.5f);
        engine.SetCuttingTolerance(0.05f);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
        engine.SetTool(isMesh ? Mill(mill).AsMesh().Make() : mill.Make(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.EccentricMode = 1;
        behavior.EccentricPosition = {12, 13, 7};
        behavior.EccentricDirection = {0, 1, 1};
        engine.SetToolBehavior(behavior, false);
        const auto level = MATH::Quaternion<float>::FromDirection({0, -1, 0});
        engine.Cut({{24.191063f, 20.705702f, 1}, level}, {{2, 3, 1}, level});
        engine.OnSimulationEnded();
        volumes[isMesh] = engine.GetCurrentStockVolume();
    }
    EXPECT_NEAR(volumes[0], volumes[1], 5);
}

/// Only reports of collisions leave out what may be rounding.
TEST(TurningTool, TakesAllThatItPassesInRapidMovesToo)
{
    float volumes[2];
    for (const bool isRapid : {false, true})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
        engine.SetPrecision(0.5f);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
        engine.SetNoCutHistory(true);
        engine.SetTool(Mill().Arc({0, 1}, {1, 1}, false).Line({1, 6}).Line({0, 6}).Make(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.RemovesMaterial = true, .IsCollisionChecked = true};
        behavior.EccentricMode = 1;
        behavior.EccentricPosition = {1, 15, 3};
        behavior.EccentricDirection = {1, 0, 0};
        engine.SetToolBehavior(behavior, false);
        engine.SetRapidMode(isRapid);
        engine.Cut({{6, 13, 7}, {}}, {{4, 5, 3}, {}});
        engine.OnSimulationEnded();
        volumes[isRapid] = engine.GetCurrentStockVolume();
    }
    EXPECT_NEAR(volumes[0], volumes[1], 0.05); // nails that were cut before keep films within their tolerance
}

/// A leaning mill cuts a hole whose walls run nearly along the axis of the stock where they reach it.
TEST(TurningStock, KeepsNoSplintersOnItsAxis)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(0.5);
    constexpr float kBorder = 7.9282515f; // so that a nail stands on the axis
    const cadcam::qdTPoint3d<float> corner{kBorder, kBorder, kBorder};
    engine.SetStockCube(-corner, corner, -corner, corner);
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.SetTool(Mill().Line({2, 0}).Arc({4, 0}, {4, 2}, true).Line({4, 16}).Line({0, 16}).Make(), 0);
    const MATH::Frame<float> place{{-1, 4, 0}, MATH::Quaternion<float>::FromDirection({2, -4, 3})};
    engine.Cut(place, place);
    const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurface(1);
    const std::int32_t middle = board.GetFirstAxis().count / 2;
    ASSERT_NEAR(board.GetFirstAxis().GetLine(middle), 0, 1e-5);
    EXPECT_EQ(board.GetNail(middle, middle).size(), 4u);
}

/// It stands a hair beside its grid line, and the tool ends between them.
TEST(TurningStock, LosesTheLastRowOfNailsThatAToolJustReaches)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    constexpr float kSide = 8 - 0.14349f; // so that nails stand at whole numbers
    engine.SetStockCube({-kSide, -kSide, -kSide}, {kSide, kSide, kSide}, {}, {});
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.SetTool(Mill().Line({3, 0}).Line({3, 10}).Line({0, 10}).Make(), 0);
    const auto down = MATH::Quaternion<float>::FromDirection({0, 1, 0});
    engine.Cut({{0, 12, 0}, down}, {{0, 7.001f, 0}, down});
    engine.OnSimulationEnded();
    const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurfaces().front();
    const auto column = SI::FindNearestLine(board.GetFirstAxis(), 0);
    EXPECT_EQ(board.GetNail(column, SI::FindNearestLine(board.GetSecondAxis(), 7)).size(), 4u);
}

/// The insert ends exactly there.
TEST(TurningStock, KeepsNoFilmOnItsSurfaceThatTheNextMoveWouldHit)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(0.25f);
    engine.SetCollisionTolerance(0.05f);
    engine.SetRapidCollisionTolerance(0.05f);
    engine.SetStockCylinder(24, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const cadcam::qdMeshSolidDefinition<double> insert(cadcam::MakeBox<double>({0, -0.05, 0}, {1, 0, 2}));
    engine.SetTool(GenericToolBuilder().Add(qdvToolElementType::Flute, insert, 0).Build(), 0);
    engine.Cut({{9, 0, 27}, {}}, {{9, 0, 5.5f}, {}});
    engine.SetRapidMode(true);
    engine.Cut({{9, 0, 5.5f}, {}}, {{9.5f, 0, 29}, {}});
    EXPECT_EQ(engine.GetVerificationResult(), 0u);
}

/// Of a shaft that cuts, too, the last cut still waits. Where that has turned, it must not seem to have taken more.
TEST(TurningMill, PushesItsShaftIntoTheRimThatItsFluteLeaves)
{
    using namespace Programs;
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(1);
    engine.SetCuttingTolerance(0.05f);
    engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
    const Mill barrel = Mill().Line({1.5, 0}).Arc({-18.6246118, 6}, {1.5, 12}, false).Line({0, 12});
    engine.SetTool(Mill(barrel).Top(kShaft, 2, 16).Make(), 0);
    engine.SetToolBehavior(MakeBehavior(kFlute | kShaft, kShaft, false), false);
    const auto level = MATH::Quaternion<float>::FromDirection({-1, 0, 0});
    engine.Cut({{-3, 3, 2}, {}}, {{5, -8, 3}, level});
    engine.Cut({{5, -8, 3}, level}, {{7, -8, 3}, level});
    EXPECT_EQ(engine.GetVerificationResult(), kShaft);
}

/// The first row beside a level mill's shoulder may lie just beyond it; the others must not follow its example.
TEST(UprightNails, LoseAllThatALevelMillTakes)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    constexpr float kBorder = 0.1435f; // so that nails stand at whole numbers
    const cadcam::qdTPoint3d<float> corner{kBorder, kBorder - 500, kBorder};
    const cadcam::qdTPoint3d<float> opposite{16 - kBorder, -484 - kBorder, 16 - kBorder};
    engine.SetStockCube(corner, opposite, corner, opposite);
    engine.SetTool(Mill().Line({1, 0}).Arc({3, 0}, {3, 2}, true).Line({3, 10}).Line({0, 10}).Make(), 0);
    const auto level = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    engine.Cut({{14, -485, 9}, level}, {{15, -485, 9}, level}); // the shoulder is at -487
    engine.OnSimulationEnded();
    const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurfaces().front();
    const auto column = SI::FindNearestLine(board.GetFirstAxis(), 14);
    for (const float y : {-494.0f, -491.0f, -488.0f})
        EXPECT_EQ(board.GetNail(column, SI::FindNearestLine(board.GetSecondAxis(), y)).size(), 4u) << y;
}
/// Where a nail is alone with its material, none is there. Nails elsewhere are left for whoever comes there.
/// On a coarse grid, too. The height is that of a cylinder which stands at many places of the way.
TEST(MeshTool, KeepsToTheCuttingToleranceWhereItSwings)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(1);
    engine.SetCuttingTolerance(0.05f);
    engine.SetStockCube({0.143497f, 0.143497f, 0.143497f}, {15.856503f, 15.856503f, 15.856503f}, {}, {});
    engine.SetTool(Mill().Line({2, 0}).Line({2, 40}).Line({0, 40}).AsMesh().Make(), 0);
    engine.Cut({{2, 4, 2}, {}}, {{3, 4, 10}, MATH::Quaternion<float>::FromDirection({1, 1, 0})});
    engine.OnSimulationEnded();
    for (const qdvListSurface& board : engine.GetActiveWorkpiece().FindExtended()->GetSurfaces())
    {
        const auto [first, second, along] = board.GetNailDirection().GetAxisOrder();
        if (along != 0)
            continue;
        float place[3] = {0, 5.33728f, 3.20245f};
        const auto nail = board.GetNail(SI::FindNearestLine(board.GetFirstAxis(), place[first]),
            SI::FindNearestLine(board.GetSecondAxis(), place[second]));
        ASSERT_EQ(nail.size(), 4u);
        EXPECT_NEAR(nail[2].height + board.GetBase(), 3.718, 0.1);
    }
}

/// Programs with six digits turn the axis by that much, and each board rounds it otherwise.
TEST(MeshTool, CutsAllBoardsWhereItsAxisTurnsByAMillionth)
{
    const auto cut = [](float turn)
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
        engine.SetTool(Mill().Line({3, 0}).Line({3, 20}).Line({0, 20}).AsMesh().Make(), 0);
        engine.Cut({{-3, 8, 8}, MATH::Quaternion<float>::FromDirection({0.3f, 0.5f, 1})},
            {{19, 8, 8}, MATH::Quaternion<float>::FromDirection({0.3f, 0.5f + turn, 1})});
        engine.OnSimulationEnded();
        return engine.GetCurrentStockVolume();
    };
    const double straight = cut(0);
    for (int i = 0; i < 20; ++i)
        EXPECT_NEAR(cut(0.8e-6f + 0.05e-6f * static_cast<float>(i)), straight, 1) << i;
}

/// The lower end of what it takes from a nail may tell that it takes what is above, too. Threads see other rows.
TEST(MeshTool, TakesTheSameInASwingWhateverTheNumberOfThreads)
{
    const auto getVolume = [](const wchar_t* threads)
    {
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.2f);
        engine.SetCuttingTolerance(0.05f);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
        engine.ForceCorrectMaterialRemovalFlag(true);
        engine.SetTool(Mill()
                           .Line({1.203, 0})
                           .Arc({1.203, 1.2}, {2.403, 1.2}, false)
                           .Line({2.403, 8.476})
                           .Line({0, 8.476})
                           .AsMesh()
                           .Make(),
            0);
        engine.SetToolBehavior(Programs::MakeBehavior(1, 14, false), false);
        const auto lean = MATH::Quaternion<float>::FromDirection({0, -0.222739702f, -0.974877954f});
        engine.BufferMove(VerifierUtil::qdThreadMove(
            {{0.043f, 14.026f, 4.255f}, {}}, {{1.534f, 11.157f, 8.017f}, {}}, 0, -2.91696882f));
        engine.BufferedCut({{1.534f, -12.6624175f, -5.33048971f}, lean}, {{0.043f, 14.026f, 4.255f}, lean});
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        engine.OnSimulationEnded();
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        return engine.GetCurrentStockVolume();
    };
    EXPECT_EQ(getVolume(L"4"), getVolume(L"1"));
}

TEST(SafeCollisionChecking, HealsWhatAToolHits)
{
    for (const bool isSafe : {false, true})
    {
        qdDebugSettings::SetValue(L"SafeCollisionChecking", isSafe ? L"1" : L"0");
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCube({0, 0, 0}, {20, 20, 10}, {0, 0, 0}, {20, 20, 30});
        auto& stock = *engine.GetActiveWorkpiece().FindExtended();
        qdvListSurface& board = stock.GetSurface(0);
        const auto getNail = [&](float z) -> std::size_t
        {
            return board.GetIndex(
                SI::FindNearestLine(board.GetFirstAxis(), 10), SI::FindNearestLine(board.GetSecondAxis(), z));
        };
        for (const float z : {17.f, 25.f})
            board.GetNailForChange(getNail(z)) = {
                MakeInitialPoint(2.5f, {0, 0, -1}), MakeInitialPoint(12.5f, {0, 0, 1})};
        stock.MarkChangedInBox(stock.GetWorkspace());
        engine.SetTool(Mill().Line({2, 0}).Line({2, 4}).Line({0, 4}).Top(Programs::kShaft, 2, 5).Make(), 0);
        engine.SetToolBehavior(Programs::MakeBehavior(Programs::kFlute, Programs::kShaft, false), false);
        engine.Cut({{-5, 10, 11}, {}}, {{25, 10, 11}, {}});
        EXPECT_EQ(engine.GetVerificationResult(), isSafe ? 0 : Programs::kShaft);
        EXPECT_EQ(board.GetNail(getNail(17)).empty(), isSafe);
        EXPECT_FALSE(board.GetNail(getNail(25)).empty());
    }
    qdDebugSettings::SetValue(L"SafeCollisionChecking", L"0");
}

/// Nails along the first move have lost its end at once, those across it lose it with the next move. Neither is wrong.
TEST(SafeCollisionChecking, HealsNothingWhereAMoveHasJustEnded)
{
    const auto mill = [](const wchar_t* isSafe)
    {
        qdDebugSettings::SetValue(L"SafeCollisionChecking", isSafe);
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCube({0, 0, 0}, {30, 20, 20}, {}, {});
        engine.SetTool(Mill().Line({4, 4}).Line({4, 6}).Line({0, 6}).Top(Programs::kShaft, 4, 10).Make(), 0);
        engine.SetToolBehavior(Programs::MakeBehavior(Programs::kFlute, Programs::kShaft, false), false);
        engine.Cut({{5, 10, 8}, {}}, {{15, 10, 8}, {}});
        engine.Cut({{15, 10, 8}, {}}, {{15, 12, 8}, {}});
        EXPECT_EQ(engine.GetVerificationResult(), Programs::kShaft);
        return engine.GetCurrentStockVolume();
    };
    const float healed = mill(L"1");
    EXPECT_EQ(healed, mill(L"0"));
}
} // namespace
