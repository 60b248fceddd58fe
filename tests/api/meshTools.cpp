/*
 * Checks tools given as meshes or extruded outlines by the volume they take, against revolved
 * tools of the same form and against volumes worked out by hand. Cut runs a list of moves on a
 * fresh block and returns the fall for each, and ExpectNear compares two such lists. Further tests
 * cover punching, saws and diamonds, tilted tools, settings, errors and warnings, and flutes that
 * add material. Tests that switch settings or change the tool's behavior do so before the cuts
 * concerned.
 */
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using Frame = MATH::Frame<float>;
using Mesh = cadcam::qdTMesh<double>;
using Part = GenericToolBuilder::Part;
using Point = cadcam::qdTPoint3d<double>;
using Solid = cadcam::qdSolidDefinition<double>;

constexpr auto kField = VerifierUtil::QDV_FM_FIELD;
constexpr auto kThreeBoards = VerifierUtil::QDV_FM_DEXELBLOCK;

MillingHost::Tool MakeTool(const Solid& solid)
{
    return GenericToolBuilder().Add(Part::Flute, solid, 0).Build();
}

// Gives the same body as a mesh box centered in x and y that stands on z = 0, so that results of
// both kinds can be compared directly.
cadcam::qdExtrudedSolidDefinition<double> MakeExtrudedRectangle(double width, double depth, double height)
{
    const double x = width / 2;
    const double y = depth / 2;
    cadcam::qd2dContour<double> outline;
    const cadcam::qdTPoint2d<double> corners[] = {{-x, -y}, {x, -y}, {x, y}, {-x, y}};
    // The modulo leads the last side back to the first corner and closes the outline.
    for (int i = 0; i < 4; ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % 4]));
    cadcam::qdExtrudedSolidDefinition<double>::ContourProfile profile;
    profile.outlines = {outline};
    profile.normal = {0, 0, 1};
    return {profile, {0, 0, height}, MillingHost::kMetric};
}

/// How much a tool takes on each of the moves.
std::vector<float> Cut(const MillingHost::Tool& tool, VerifierUtil::WorkpieceRepresentations model,
    const std::vector<std::pair<Frame, Frame>>& moves)
{
    // Every call starts with a new block, but its moves share it: a move finds only what the
    // earlier ones have left.
    MillingHost host({0, 0, 0}, {60, 50, 40}, 0.4f, model);
    host.engine->SetTool(tool, 0);
    // Sets the level from which the first move's fall is counted.
    host.TakeFall();
    std::vector<float> falls;
    for (const auto& [from, to] : moves)
    {
        host.engine->Cut(from, to);
        falls.push_back(host.TakeFall());
    }
    return falls;
}

void ExpectNear(const std::vector<float>& falls, const std::vector<float>& expected, float share)
{
    // Ends this function when the lengths differ, so the loop can't read past the shorter list.
    ASSERT_EQ(falls.size(), expected.size());
    // The constant 1 leaves some room where nothing is expected and a share alone would allow no
    // deviation.
    for (std::size_t i = 0; i < falls.size(); ++i)
        EXPECT_NEAR(falls[i], expected[i], share * expected[i] + 1) << "move " << i;
}

const std::vector<std::pair<Frame, Frame>> kMoves{
    {MillingHost::At(15.1f, 15.2f, 50), MillingHost::At(15.1f, 15.2f, 25)},
    {MillingHost::At(15.1f, 15.2f, 25), MillingHost::At(40.3f, 15.2f, 25)},
    {MillingHost::At(40.3f, 15.2f, 25), MillingHost::At(30.3f, 37.4f, 12)},
    {MillingHost::At(-10, 40.1f, 33), MillingHost::At(70, 20.1f, 31)}};

TEST(MeshTools, CutLikeTheirShapesOfOtherKinds)
{
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-5, -4, 0}, {5, 4, 30}));
    const cadcam::qdMeshSolidDefinition<double> cylinder(cadcam::MakeCylinder(5, 0, 30, 180));
    for (const auto model : {kField, kThreeBoards})
    {
        const std::vector<float> boxFalls = Cut(MakeTool(box), model, kMoves);
        // The box goes from above the top at z = 40 down to 25, so it sinks in by 15.
        EXPECT_NEAR(boxFalls[0], 10 * 8 * 15, 30);
        // The plunge has already cleared x = 10.1 to 20.1. Moving on to x = 40.3 brings the front
        // face to 45.3, so only 25.2 is new.
        EXPECT_NEAR(boxFalls[1], 25.2f * 8 * 15, 60);
        ExpectNear(boxFalls, Cut(MakeTool(MakeExtrudedRectangle(10, 8, 30)), model, kMoves), 1e-5f);
        // A round mesh has flat facets, so it is compared more loosely than the box, whose faces
        // are exact in both forms.
        ExpectNear(Cut(MakeTool(cylinder), model, kMoves), Cut(MillingHost::MakeEndMill(10, 30), model, kMoves), 0.01f);
    }
}

TEST(MeshTools, PunchTheWholeSheetAtOnce)
{
    const MillingHost::Tool punch = MakeTool(MakeExtrudedRectangle(10, 8, 30));
    const auto at = [](float x, float z) { return MillingHost::At(x, 20.2f, z); };
    // The block is 40 high with its middle at z = 20. Ending at 25 takes nothing, going on to 19
    // takes the hole through the full height, 10 * 8 * 40 = 3200, and later strokes there find it
    // empty. Sideways at z = 30, the tool sweeps x = 35 to 55 and 10 deep, which makes 1600.
    const std::vector<std::pair<Frame, Frame>> moves{{at(15, 50), at(15, 25)},       // ends above the middle
        {at(15, 25), at(15, 19)}, {at(15, 19), at(15, 50)}, {at(15, 50), at(15, 5)}, // only the first makes a hole
        {at(40, 5), at(40, 50)},                                                     // up
        {at(40, 30), at(50, 30)}};                                                   // sideways: cuts what it sweeps

    MillingHost host({0, 0, 0}, {60, 50, 40}, 0.4f, kThreeBoards);
    const Switched punching(*host.engine, "EnablePunching");
    host.engine->SetTool(punch, 0);
    host.TakeFall();
    std::vector<float> falls;
    for (const auto& [from, to] : moves)
    {
        host.engine->Cut(from, to);
        falls.push_back(host.TakeFall());
    }
    ExpectNear(falls, {0, 10 * 8 * 40, 0, 0, 0, 20 * 8 * 10}, 0.05f);

    // Punching is still switched on here, and it matters: CutLikeTheirShapesOfOtherKinds expects
    // such tools to cut in this model.
    MillingHost field;
    field.engine->SetTool(punch, 0);
    EXPECT_EQ(GetError([&] { field.engine->Cut(at(15, 50), at(15, 5)); }),
        "Cannot handle extruded tool-part in qdvMoveIntersection::IntersectMove_ExtrudedSolid, "
        "please use 5axis data-model!");
}

TEST(MeshTools, AreSawsAndDiamondsToo)
{
    constexpr double kPi = std::numbers::pi;
    constexpr auto kMetric = MillingHost::kMetric;
    const auto holder = cadcam::MakeCylinderHolder(50, 30, kMetric);
    const auto saw = misc::MakeAutoPointer<cadcam::qdChainSawTool>(holder, 5, 0, 0, 20, 4, 100, 60, 20, kMetric);
    // A bar 20 wide and 4 thick, sunk by 30. Its two lower corners, rounded with radius 5, lack 25
    // * (1 - pi / 4) = 5.4 each, which leaves about 2357.
    const double sawn = (20 * 30 - 2 * 5 * 5 * (1 - kPi / 4)) * 4;

    // A round nose with straight sides, as deep as its radius.
    using Diamond = cadcam::qdOpticDiamondTool;
    const Diamond::Shape shape{
        .radius = 10, .clearanceAngle = 0, .rakeAngle = 0, .length = 60, .width = 30, .thickness = 8};
    const auto diamond =
        misc::MakeAutoPointer<Diamond>(holder, cadcam::MakeCylinderArbor(6, 10, kMetric), shape, kMetric);
    // The section up to the height of the nose's center consists of two sectors of 60 degrees,
    // each r² * pi / 6, and two right triangles between center, end of the arc and straight side,
    // each r² / (2 * tan(pi / 3)). Together they make 162.5, and with a thickness of 8 about 1300.
    const double scraped = 10 * 10 * (kPi / 3 + 1 / std::tan(kPi / 3)) * 8;
    for (const auto model : {kField, kThreeBoards})
    {
        const auto plunge = [&](const MillingHost::Tool& tool, float depth)
        {
            // Starts 5 above the block, so that the fall is that of the given depth alone.
            const Frame above = MillingHost::At(30.1f, 25.1f, 45);
            return Cut(tool, model, {{above, MillingHost::At(30.1f, 25.1f, 40 - depth)}}).front();
        };
        EXPECT_NEAR(plunge(saw, 30), sawn, 0.05 * sawn);
        EXPECT_NEAR(plunge(diamond, 10), scraped, 0.05 * scraped);
    }
}

TEST(MeshTools, TiltLikeRevolvedOnes)
{
    const auto leaning = [](float x, float y, float z, float lean, float sideways) {
        return Frame{{x, y, z}, MATH::Quaternion<float>::FromDirection({lean, sideways, 1})};
    };
    // The first move keeps its lean throughout; the second also turns the tool from upright to
    // leaning while it travels.
    const std::vector<std::pair<Frame, Frame>> moves{
        {leaning(-10, 25, 20, 0.3f, 0.2f), leaning(70, 25, 20, 0.3f, 0.2f)},
        {leaning(20, 10, 15, 0, 0), leaning(40, 40, 12, 1, 0.4f)}};
    const cadcam::qdMeshSolidDefinition<double> cylinder(cadcam::MakeCylinder(5, 0, 30, 180));
    ExpectNear(Cut(MakeTool(cylinder), kThreeBoards, moves), Cut(MillingHost::MakeEndMill(10, 30), kThreeBoards, moves),
        0.01f);
}

TEST(MeshTools, LeaveHeightFieldsAloneThatTheyOnlyTouchFromBelow)
{
    const cadcam::qdMeshSolidDefinition<double> cylinder(cadcam::MakeCylinder(5, 0, 30, 180));
    // Lays the tool along x with its axis 5, its radius, below the given height, so that its upper
    // side just reaches that height.
    const auto lie = [](float y, float top) {
        return Frame{{15, y, top - 5}, MATH::Quaternion<float>::FromDirection({1, 0, 0})};
    };
    for (const MillingHost::Tool& tool : {MakeTool(cylinder), MillingHost::MakeEndMill(10, 30)})
        for (const float top : {0.0f, 1e-6f, 1e-4f})
            EXPECT_EQ(Cut(tool, kField, {{lie(10, top), lie(40, top)}}).front(), 0) << top;
}

/// It stands a little inside the face of the stock.
TEST(MeshTools, TakeALastRowOfNailsThatIsAllThatIsLeft)
{
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-4, -20, 0}, {4, 20, 40}));
    MillingHost host({0, 0, 0}, {16, 16, 16}, 0.2f, kField);
    host.engine->SetTool(MakeTool(box), 0);
    // The tool reaches 20 to the side, so each pass clears the block up to y = edge. The check at
    // the start of the second round shows that a strip 0.1 wide has survived the first; after
    // 15.9997 the volume must be exactly 0.
    for (const float edge : {15.9f, 15.9997f})
    {
        EXPECT_GT(host.engine->GetCurrentStockVolume(), 0);
        host.engine->Cut(host.At(-10, edge - 20, -1), host.At(26, edge - 20, -1));
    }
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
}

TEST(MeshTools, FollowTheirSettings)
{
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-5, -4, 0}, {5, 4, 30}));
    MillingHost host;
    {
        // The setting is made through this host, but Cut creates hosts of its own, so the test
        // relies on it reaching their engines as well.
        const Switched off(*host.engine, "MeshTools", "0");
        for (const auto model : {kField, kThreeBoards})
            for (const MillingHost::Tool& tool : {MakeTool(box), MakeTool(MakeExtrudedRectangle(10, 8, 30))})
                EXPECT_EQ(Cut(tool, model, kMoves), std::vector<float>(kMoves.size()));
    }

    // Corners stay behind when a tool turns about itself in few steps.
    const std::vector<std::pair<Frame, Frame>> turn{
        {{{30, 25, 5}, {}}, {{30, 25, 5}, MATH::Quaternion<float>::FromAxisAngle(90, {0, 0, 1})}}};
    const auto cutWithin = [&](const char* tolerance)
    {
        const Switched coarse(*host.engine, "GeneralMeshToolTolerance", tolerance);
        // A large tolerance allows large steps between the positions cut, and what the corners
        // sweep between them remains. The fine one must therefore take more, by over 10.
        return Cut(MakeTool(box), kThreeBoards, turn).front();
    };
    EXPECT_GT(cutWithin("0.05"), cutWithin("50") + 10);
}

TEST(MeshTools, WarnWhenTheirMeshIsOpen)
{
    MillingHost host;
    std::wostringstream log;
    host.engine->SetDebugOutputStream(log);
    const Switched messages(*host.engine, "ShowDebugMessages");
    // The closed mesh must come first: the log is not emptied between the rounds, so a warning
    // from the open one would still be found.
    for (const bool isOpen : {false, true})
    {
        Mesh mesh = cadcam::MakeBox<double>({-5, -4, 0}, {5, 4, 30});
        // Dropping a single triangle is enough to open the box.
        mesh.GetTriangles().resize(mesh.GetTrianglesCount() - (isOpen ? 1 : 0));
        host.engine->SetTool(MakeTool(cadcam::qdMeshSolidDefinition<double>(mesh)), 0);
        host.engine->Cut(host.At(20, 20, 30), host.At(30, 20, 30));
        EXPECT_EQ(
            log.str().find(L"WARNING: unclosed mesh used for mesh tool simulation!") != std::wstring::npos, isOpen);
    }
}

TEST(MeshTools, ReachNoFartherThanFloatsCanTell)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 1, kThreeBoards);
    // The mesh holds doubles and can store 1e30, so the limit has to be checked when the tool is
    // set, before any cut.
    const cadcam::qdMeshSolidDefinition<double> blade(cadcam::MakeBox<double>({0, 0, 0}, {5, 1e30, 20}));
    EXPECT_EQ(GetError([&] { host.engine->SetTool(MakeTool(blade), 0); }),
        "Tool meshes must lie within 1e7 of their origin!");
}

TEST(MeshTools, StandForRevolvedOnesWithARecessWhenItCounts)
{
    // Radius and height of a cylinder of radius 5 with a recess of radius 3, open at the bottom
    // and 10 deep.
    const std::vector<cadcam::qdTPoint2d<double>> cup{{0, 10}, {3, 10}, {3, 0}, {5, 0}, {5, 30}, {0, 30}};
    const cadcam::qdRevolvedSolidDefinition<double> solid(cadcam::qd2dPolyLine<double>(cup), MillingHost::kMetric);
    for (const bool simulatesHoles : {false, true})
    {
        MillingHost host({-10, -10, 0}, {10, 10, 20}, 0.2f, kThreeBoards);
        host.engine->SetTool(MakeTool(solid), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.SimulateHoles = simulatesHoles;
        host.engine->SetToolBehavior(behavior, false);
        host.TakeFall();
        // Sinks in by 8, less than the recess is deep, so its floor stays clear of the stock and a
        // core can remain.
        host.engine->Cut(host.At(0, 0, 25), host.At(0, 0, 12));
        // With holes simulated, only the ring of pi * (25 - 9) = 50.3 cuts, which makes 402;
        // otherwise the full disk of 78.5 makes 628.
        const double area = std::numbers::pi * (5 * 5 - (simulatesHoles ? 3 * 3 : 0));
        EXPECT_NEAR(host.TakeFall(), 8 * area, 0.02 * 8 * area);
    }
}

TEST(MeshTools, AddMaterialWhereTheyGo)
{
    const cadcam::qdMeshSolidDefinition<double> box(cadcam::MakeBox<double>({-5, -4, 0}, {5, 4, 30}));
    for (const auto model : {kField, kThreeBoards})
    {
        MillingHost host({0, 0, 0}, {60, 50, 40}, 0.4f, model);
        host.engine->SetTool(MakeTool(box), 0);
        host.TakeFall();
        host.engine->Cut(host.At(10, 20, 20), host.At(40, 20, 20));
        const float cut = host.TakeFall();
        // The box is 10 long and moves by 30, so it sweeps x = 5 to 45, from z = 20 up to the top
        // at 40.
        EXPECT_NEAR(cut, 40 * 8 * 20, 150);

        VerifierUtil::qdvToolBehavior behavior;
        // Assigning the whole flute sets its other options back to their defaults.
        behavior.Flute = {.AddMaterial = true};
        host.engine->SetToolBehavior(behavior, false);
        // Goes back over part of the slot, x = 5 to 30, and fills up to 25 * 8 * 20 = 4000, which
        // counts as a negative fall.
        host.engine->Cut(host.At(10, 20, 20), host.At(25, 20, 20));
        EXPECT_NEAR(host.TakeFall(), -25 * 8 * 20, 250); // the uppermost nails stay empty
    }
}
} // namespace
