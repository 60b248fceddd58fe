/*
 * Tests how the verifier engine makes a finer stock inside given boxes and shows it. A test cuts a
 * small block, calls Refine, StartRefine, StartAutoRefine or a zoom, and compares the outcome with
 * volumes, areas, edge lengths or slot widths worked out from the sizes of tool and stock. Results
 * are seen by three routes that have to agree: pixels of an OpenGL view, triangles handed to a
 * renderer, and meshes taken from the engine. Counters in a notifier tell whether runs started,
 * finished, failed or asked for a redraw. The later tests run the refinement in the background
 * while the host cuts, draws, saves, stops or ends, so their order of locking, waiting and reading
 * counters matters.
 */
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/NotificationHandler.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <mutex>
#include <numbers>
#include <thread>

/// A finer stock for pictures.
namespace
{
using Box = VerifierUtil::RefineBox;

// Counts what the engine reports. The members are atomic because a test may read them while a
// background run reports, as WaitFor does in its loop.
class Notifier : public VerifierUtil::RefineNotifier
{
public:
    void OnRedrawNeeded() override { ++redraws; }
    void OnStarted(bool) override { ++starts; }
    void OnFinished() override { ++finishes; }
    void OnFailed(misc::qdAutoPointer<misc::qdException> exception) override
    {
        // Counts calls with an empty exception too, so an interrupted run and a failed one can be
        // told apart by hasFailed.
        ++interruptions;
        // Once set, this stays set: a later interruption without an exception doesn't wipe out an
        // earlier failure.
        hasFailed = hasFailed || exception;
    }
    void OnProgress(float all, float, float) override { progress = all; }

    std::atomic<int> redraws = 0;
    std::atomic<int> starts = 0;
    std::atomic<int> finishes = 0;
    std::atomic<int> interruptions = 0;
    std::atomic<bool> hasFailed = false;
    std::atomic<float> progress = 0;
};

class RefiningHost : public MillingHost
{
public:
    // The base class is built first, so the engine is there when the body uses it, and the member
    // notifier exists before it is handed over.
    explicit RefiningHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_DEXELBLOCK)
        : MillingHost({0, 0, 0}, {64, 64, 10}, 4, model)
    {
        engine->SetRefineNotifier(notifier);
        engine->SetTool(MakeEndMill(3, 40), 0);
        // The slot is 3 wide around y = 33.3, so it reaches from 31.8 to 34.8. Its floor is at
        // half the height of 10. The path starts and ends outside the stock, so the slot is open
        // at both ends.
        engine->Cut({{-5, 33.3f, 5}, {}}, {{70, 33.3f, 5}, {}});
    }

    /// How wide the slot looks, in pixels of 1 mm.
    int MeasureSlot()
    {
        // Clears the last picture first, so that no pixel of an earlier drawing is counted.
        m_view.Clear();
        engine->Draw();
        // The pixel centre 33.5 lies inside the slot from 31.8 to 34.8, so its colour is that of
        // the floor. If there is no slot, it is the colour of the top, and the whole column of 64
        // pixels matches.
        const auto floor = m_view.GetColor(0.5, 33.5 / 64);
        int width = 0;
        // Walks along one column in the middle of the picture. Pixel centres 32.5, 33.5 and 34.5
        // lie in the slot while 31.5 and 35.5 don't, which gives a width of 3.
        for (int y = 0; y < 64; ++y)
            width += m_view.GetColor(0.5, (y + 0.5) / 64) == floor;
        return width;
    }

    // Gives up after about 1000 * 10 ms, so a run that doesn't report makes the test fail rather
    // than hang. The count is read once more at the end, which decides the result.
    bool WaitFor(const std::atomic<int>& count, int least) const
    {
        for (int i = 0; i < 1000 && count < least; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return count >= least;
    }

    const misc::qdAutoPointer<Notifier> notifier = misc::MakeAutoPointer<Notifier>();

private:
    // 64 pixels for a stock 64 wide make one pixel per millimetre, which MeasureSlot relies on.
    OpenGLView m_view{64};
};

// Reaches beyond the stocks it is used for, so they are refined as a whole, with a factor of 8.
constexpr Box kAll{{-10, -10, -10}, {100, 100, 100}, 8, 0};

TEST(Refining, ShowsDetailsBetweenTheNails)
{
    RefiningHost host;
    host.engine->Refine({kAll});
    EXPECT_EQ(host.notifier->finishes, 1);
    EXPECT_EQ(host.notifier->progress, 1);
    // Pixels are counted in whole numbers, so the edge of the slot may win or lose one.
    EXPECT_NEAR(host.MeasureSlot(), 3, 1);
}

TEST(Refining, WorksWithNailsAlongZAlone)
{
    RefiningHost host(VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->Refine({kAll});
    EXPECT_EQ(host.notifier->progress, 1);
    EXPECT_NEAR(host.MeasureSlot(), 2, 1); // the walls lean inwards
}

TEST(Refining, MakesMeshesFinerThatStayOnePiece)
{
    // Cross-section of the groove. The ball has a radius of 10 and its lowest point at z = 12, so
    // its centre is at 22, 2 above the top at 20. The segment below the top is 10² * acos(2 / 10)
    // - 2 * sqrt(10² - 2²), about 117.3.
    const double groove = 100 * std::acos(0.2) - 2 * std::sqrt(96.0);
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 2, model);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdSpherMill>(20, cadcam::MakeCylinderHolder(20, 10, MillingHost::kMetric), 40,
                30, cadcam::MakeCylinderArbor(20, 5, MillingHost::kMetric), MillingHost::kMetric),
            0);
        host.engine->Cut(host.At(-20, 20, 12), host.At(80, 20, 12));
        // Checks the shape and returns the error of the volume in one go, so the surface is
        // checked anew at each of the three stages.
        const auto getError = [&]
        {
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);
            // One closed surface without a handle has an Euler number of 2. A gap or a tunnel
            // where finer and coarser cells meet would change the number or the pieces.
            EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
            return std::abs(cadcam::GetVolume(*mesh) - 60 * (40 * 20 - groove));
        };
        const double coarse = getError();
        // Two parts with different factors touch at x = 30, and both border on coarse stock, at 10
        // and 44. They cover 34 of the 60 along the groove, so the error must shrink but needn't
        // vanish.
        host.engine->Refine({{{10, 0, 0}, {30, 40, 20}, 4, 0}, {{30, 0, 0}, {44, 40, 20}, 2, 0}});
        const double partly = getError();
        EXPECT_LT(partly, coarse);
        // The box over everything replaces the mixed state, so the error is now that of the factor
        // 8 throughout.
        host.engine->Refine({{{0, 0, 0}, {60, 40, 20}, 8, 0}});
        EXPECT_LT(getError(), coarse / 4);
    }
}

/// Measures what the engine draws.
class Ruler : public VerifierUtil::qdvAbstractRenderer
{
public:
    // Measures at once: the sums are set to zero by their initialisers before this body runs, and
    // the engine's calls reach the overrides below. A Ruler is thus a snapshot, and a new one is
    // needed after a change.
    explicit Ruler(qdKinetraVerifier& engine) { engine.Render(this); }

    void DeleteGroup(std::uint32_t) override {}
    void UpdateTrianglesBasic(
        std::uint32_t, const VerifierUtil::qdvRenderTriangle* triangles, std::size_t count) override
    {
        for (const auto& triangle : std::span(triangles, count))
        {
            const auto& [a, b, c] = triangle.positions;
            // Half the cross product: its length is the area of the triangle, and its direction
            // gives the sign that the volume needs.
            const auto normal = Cross(b - a, c - a) / 2;
            area += Length(normal);
            // Signed volume of the tetrahedron between the triangle and the origin. The parts
            // outside the body cancel out only if the surface is closed and its triangles turn the
            // same way, so a hole shows up as a wrong volume.
            volume += Dot(a, normal) / 3;
        }
    }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine* lines, std::size_t count) override
    {
        for (const auto& line : std::span(lines, count))
            edges += Length(line.end - line.start);
    }
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t,
        const VerifierUtil::qdvRenderAttributeArrays& attributes) override
    {
        // The array is absent unless deviations were requested. Then deepest stays 0, as it does
        // when no deviation is negative.
        for (std::uint32_t i = 0; attributes.deviations && i < attributes.vertexCount; ++i)
            deepest = std::min(deepest, attributes.deviations[i]);
    }

    double area = 0;
    double volume = 0;
    double edges = 0;
    float deepest = 0; ///< deviation
};

/// Only upright nails of the coarse stock know the plate.
TEST(Refining, KeepsWhatIsThinnerThanTheNailsAreApart)
{
    MillingHost host({0, 0, 0}, {40, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(50, 60), 0);
    // The tool is 50 wide and the stock 20, so a single pass takes off everything above 0.4 and
    // leaves a plate.
    host.engine->Cut(host.At(-30, 10, 0.4f), host.At(70, 10, 0.4f));
    host.engine->Refine({kAll});
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 40 * 20 * 0.4, 20);
}

/// Behind the last whole block of nails there can be very little of it, which gets another factor here.
TEST(Refining, LeavesTheSidesOfTheStockWhereTheyAre)
{
    // The ball of radius 10 moves along y = 89 with its centre at the height of the top, z = 20.
    // It reaches to y = 79 and so just nicks the edge of the stock at y = 80.
    MillingHost host({0, 0, 0}, {80, 80, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(20), 0);
    host.engine->Cut(host.At(-15, 89, 10), host.At(95, 89, 10));
    // The boxes reach 1 beyond the stock. The strip from y = 70 gets the factor 2 and the rest 4,
    // so the nicked side lies in a part of its own.
    host.engine->Refine({{{-1, -1, -1}, {81, 70, 21}, 4, 0}, {{-1, 70, -1}, {81, 81, 21}, 2, 0}});
    // Half of a circular segment 9 away from the centre: (100 * acos(0.9) - 9 * sqrt(19)) / 2,
    // with acos written as pi / 2 - asin. That is about 2.94, so the nick takes about 235 from
    // 128000.
    const double groove = 25 * std::numbers::pi - 4.5 * std::sqrt(19) - 50 * std::asin(0.9);
    EXPECT_NEAR(Ruler(*host.engine).volume, 80 * (80 * 20 - groove), 3);
}

TEST(Refining, JoinsTheFinerPartsToTheSurfaceAroundThem)
{
    // The slot is 8 wide, so its walls are at 16 and 24 for the first place and at 16.3 and 24.3
    // for the second.
    for (const float middle : {20.0f, 20.3f}) // with walls between the parts, or not
    {
        SCOPED_TRACE(middle);
        MillingHost host({0, 0, 0}, {64, 64, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(8, 40), 0);
        host.engine->Cut({{-10, middle, 12}, {}}, {{74, middle, 12}, {}});
        // The body has flat faces, so refining must not change these numbers. The same check
        // therefore serves before and after each call.
        const auto expectSlot = [&]
        {
            const Ruler ruler(*host.engine);
            // Top and slot floor together are as large as the bottom. The two walls add 8 * 64
            // each, and the two open ends take 8 * 8 each from the sides: 14208 in all.
            EXPECT_NEAR(ruler.area, 2 * 64 * 64 + 4 * 64 * 20 + 2 * (8 * 64 - 8 * 8), 20);
            EXPECT_NEAR(ruler.volume, 64 * (64 * 20 - 8 * 8), 20);
            // Ten edges of 64: eight along the slot, four of them its own, and two across the
            // bottom. Then come four upright corners, the top edges across with a gap of 8, and
            // the outline of the slot at both ends: 880 in all. Extra lines at the border of a
            // part would make it longer.
            EXPECT_NEAR(ruler.edges, 10 * 64 + 4 * 20 + 2 * (64 - 8) + 2 * (8 + 2 * 8), 10);
        };
        expectSlot();
        // The slot runs through both parts and through the coarse stock before, between and behind
        // them.
        host.engine->Refine({{{10, 10, 0}, {30, 30, 20}, 2, 0}, {{40, 0, 0}, {64, 40, 20}, 4, 0}});
        expectSlot();
        // Overlaps the first part from x = 20 to 30 and ends at the second one. Its border at y =
        // 20 runs lengthwise along the floor of the slot.
        host.engine->Refine({{{20, 20, 0}, {40, 30, 20}, 8, 0}}); // over a part of them
        expectSlot();
    }
}

/// Grooves run along the borders of parts, through them, and just beside them.
TEST(Refining, ShowsOneBodyWhoeverAsks)
{
    // The parts overlap from x = 30 to 47 above y = 40 and z = 12, with factors 4 and 3, whose
    // finer nails don't fall on the same places.
    constexpr Box kParts[] = {{{30, 0, 0}, {47, 80, 30}, 4, 0}, {{-1, 40, 12}, {81, 81, 31}, 3, 1}};
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const float place : {30.9f, 31.0f, 31.3f, 33.0f})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", groove at " << place);
            MillingHost host({0, 0, 0}, {80, 80, 30}, 1, model);
            host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
            host.engine->Cut(host.At(place, -10, 24), host.At(place, 90, 24));
            // Runs askew, rising by 20 in y over 100 in x, so it meets the cells at changing
            // places.
            host.engine->Cut(host.At(-10, place - 10, 14), host.At(90, place + 10, 14));
            const double coarse = cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false));
            host.engine->Refine({std::begin(kParts), std::end(kParts)});
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);
            const auto topology = cadcam::GetTopology(GetCorners(*mesh));
            // Pieces and Euler number are left open here; what counts is that the edges of the
            // triangles fit together.
            EXPECT_EQ(topology.badEdges, 0);
            const double volume = cadcam::GetVolume(*mesh);
            EXPECT_NEAR(volume, coarse, 150);
            // The picture and the mesh are made by different calls but have to show the same body,
            // hence a much smaller tolerance than against the coarse stock.
            EXPECT_NEAR(Ruler(*host.engine).volume, volume, 5);
            // The two boxes meet at x = 32, inside the finer part and through the groove. If
            // material were lost or doubled at the cut, the sum of the halves would differ from
            // the whole.
            const auto left = host.engine->GetMeshInBoundingBox({-1, -1, -1}, {32, 81, 31}, 0);
            const auto right = host.engine->GetMeshInBoundingBox({32, -1, -1}, {81, 81, 31}, 0);
            EXPECT_NEAR(cadcam::GetVolume(*left) + cadcam::GetVolume(*right), volume, 2);
        }
}

/// The groove leans over the border, so there is a thin wedge of material all along it.
TEST(Refining, KeepsBothSidesOfAWedgeApartAtTheBorder)
{
    const MillingHost host({0, 0, 0}, {44, 31, 17}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
    // A direction of unit length that tilts the tool towards smaller x, so that one wall of the
    // groove overhangs.
    const auto leaning = MATH::Quaternion<float>::FromDirection({-0.372f, 0.138f, 0.918f});
    host.engine->Cut({{30, -12, 11.6f}, leaning}, {{30, 43, 11.6f}, leaning});
    // Only 0.1 wide in x, and beyond the stock in y, where that ends at 31. Such a box still has
    // to give a closed surface with the coarse stock around it.
    host.engine->Refine({{{35, 5, 3}, {35.1f, 33, 12}, 4, 0}});
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, 0, false))),
        (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
}

/// It is thinner than the nails are apart, and runs along the border.
TEST(Refining, KeepsBothSidesOfAWallApartAtTheBorder)
{
    for (const float thickness : {0.3f, 0.6f})
    {
        SCOPED_TRACE(thickness);
        const MillingHost host({0, 0, 0}, {44, 31, 17}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
        // Slots 6 wide around 12.2 and 18.2 + thickness end at 15.2 and begin at 15.2 + thickness,
        // so exactly the wanted wall stays between them.
        for (const float y : {12.2f, 18.2f + thickness})
            host.engine->Cut({{-5, y, 6}, {}}, {{50, y, 6}, {}});
        host.engine->Refine({{{20, 5, 0}, {25, 14, 17}, 4, 0}});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
        // Two slots, 6 wide and 17 - 6 = 11 deep. A lost wall of 0.3 would take away 44 * 0.3 *
        // 11, about 145, far more than the tolerance.
        EXPECT_NEAR(cadcam::GetVolume(*mesh), 44 * (31 * 17 - 2 * 6 * 11), 10);
    }
}

TEST(Refining, KeepsPartsThatACutDoesntReach)
{
    MillingHost host({0, 0, 0}, {100, 40, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
    host.engine->Cut(host.At(-10, 20, 6), host.At(110, 20, 6));
    // The cross-section of the uncut stock is 40 * 10 = 400. The box for the mesh reaches beyond
    // the stock in y and z, so only the two places along x limit what is measured.
    const auto getHollow = [&](float from, float to) // between two places along the groove
    {
        return (to - from) * 400 -
               cadcam::GetVolume(*host.engine->GetMeshInBoundingBox({from, -1, -1}, {to, 41, 11}, 0));
    };
    const double coarse = getHollow(70, 100);
    host.engine->Refine({kAll});
    const double fine = getHollow(70, 100);
    // Makes sure that the coarse and the finer stock differ here by much more than the 0.1 allowed
    // below. Otherwise the later checks couldn't tell whether the finer part was kept.
    EXPECT_GT(std::abs(fine - coarse), 1);
    const double picture = Ruler(*host.engine).volume;
    // A short groove around x = 5, far from the measured stretch between 70 and 100.
    host.engine->Cut(host.At(5, 5, 8), host.At(5, 15, 8));
    EXPECT_NEAR(getHollow(70, 100), fine, 0.1);
    EXPECT_NEAR(Ruler(*host.engine).volume, cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 7);
    // The new groove must be in the picture as well, without another call of Refine.
    EXPECT_LT(Ruler(*host.engine).volume, picture);
    host.engine->Refine({kAll});
    EXPECT_NEAR(getHollow(70, 100), fine, 0.1);

    auto& methods = host.engine->GetExperimentalMethods();
    // Taken after the short groove was cut, so going back undoes the deeper cut alone. The finer
    // part has to be there afterwards without refining anew.
    const misc::qdstring point = methods.CreateRestorePoint();
    host.engine->Cut(host.At(5, 5, 6), host.At(5, 15, 6));
    methods.Restore(point);
    EXPECT_NEAR(getHollow(70, 100), fine, 0.1);
}

TEST(Refining, LeavesTurningStocksAlone)
{
    MillingHost host({0, 0, 0}, {20, 20, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTurningRotaryAxis(VerifierUtil::X_AXIS);
    engine.SetStockCube({0, -10, -10}, {50, 10, 10}, {}, {});
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.SetTool(MillingHost::MakeBallMill(6), 0);
    // A groove along the middle of one flat side, 2 deep. It leaves the four corners of the square
    // bar alone, and these decide how far out the bar reaches when it turns.
    engine.Cut(host.At(-10, 0, 8), host.At(60, 0, 8));
    const std::vector<Box> boxes{{{0, -20, -20}, {20, 20, 20}, 4, 0}};
    engine.Refine(boxes);
    const double standing = Ruler(engine).volume;
    EXPECT_NEAR(standing, cadcam::GetVolume(*engine.GetMesh(nullptr, 0, false)), 0.3);

    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const double turning = Ruler(engine).volume;
    // The corners are sqrt(200) away from the axis, so the turning bar fills pi * 200 * 50, about
    // 31400, while the standing one has about 19600. The ratio is near 1.6.
    EXPECT_GT(turning, 1.4 * standing); // all that the bar passes
    EXPECT_NEAR(turning, cadcam::GetVolume(*engine.GetMesh(nullptr, 0, false)), 0.1);
    engine.Refine(boxes);
    // Exactly equal: with the spindle on, Refine must leave the picture as it was.
    EXPECT_EQ(Ruler(engine).volume, turning);
    {
        const Switched section(engine, "TurningSection");
        // The ratio is taken to the standing volume, not the turning one, and three quarters of it
        // are left.
        EXPECT_NEAR(Ruler(engine).volume / standing, 0.75, 0.01); // one looks into the bar itself
        EXPECT_NEAR(cadcam::GetVolume(*engine.GetMesh(nullptr, 0, false)), Ruler(engine).volume, 0.1);
    }
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    // The tolerance is wide because the finer part is gone after turning, so the coarse stock is
    // compared with the earlier, finer one.
    EXPECT_NEAR(Ruler(engine).volume, standing, 50); // without the finer part
}

/// Upright nails beside a part stand for those on its side, where the surface still looks up.
TEST(Refining, LeavesNoSlitBesidePartsWithNailsAlongZAlone)
{
    MillingHost host({0, 0, 0}, {40, 30, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeEndMill(60, 40), 0);
    // The tool of 60 covers the width of 30 in one pass, so a plain block 5 high is left.
    host.engine->Cut(host.At(-30, 15, 5), host.At(70, 15, 5));
    host.engine->Refine({{{33, 8, 0}, {35, 20, 10}, 2, 0}});
    const Ruler ruler(*host.engine);
    // Surface of a block of 40 * 30 * 5, which is 3100. A slit around the part would add walls on
    // both of its sides.
    EXPECT_NEAR(ruler.area, 2 * (40 * 30 + 40 * 5 + 30 * 5), 5);
    EXPECT_NEAR(ruler.volume, 40 * 30 * 5, 10);
}

TEST(Refining, ShowsOnlyTheFinerPartsIfWanted)
{
    MillingHost host({0, 0, 0}, {64, 64, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 40), 0);
    host.engine->Cut({{-10, 40, 12}, {}}, {{74, 40, 12}, {}});
    host.engine->Refine({{{0, 40, 0}, {10, 44, 20}, 2, 0}});
    const double whole = Ruler(*host.engine).area;
    {
        // Holds for this block alone: the check after it expects the whole surface again.
        const Switched setting(*host.engine, "ShowOnlyRefined");
        EXPECT_LT(Ruler(*host.engine).area, whole / 4);
    }
    EXPECT_NEAR(Ruler(*host.engine).area, whole, 1);
}

TEST(Refining, ShowsFinerPartsWithFewerTrianglesToo)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(20), 0);
    host.engine->Cut(host.At(-20, 20, 12), host.At(80, 20, 12));
    const double coarse = Ruler(*host.engine).volume;
    host.engine->Refine({{{10, 0, 0}, {44, 40, 20}, 8, 0}});
    const double fine = Ruler(*host.engine).volume;
    // The count belongs to the last drawing, so it has to be read after the Ruler for the finer
    // stock was made and before the next one.
    const std::uint64_t triangleCount = host.engine->GetTrianglesDrawn();
    VerifierUtil::qdvExperimentalSettings settings;
    // Reads the settings first, so that only the quality of the decimation changes.
    host.engine->GetExperimentalSettings(settings);
    settings.m_decimationQuality = 0.01f;
    host.engine->SetExperimentalSettings(settings);
    // Allows a quarter of what refining had gained, so falling back to the coarse stock wouldn't
    // pass.
    EXPECT_NEAR(Ruler(*host.engine).volume, fine, std::abs(fine - coarse) / 4);
    EXPECT_LT(host.engine->GetTrianglesDrawn(), triangleCount / 2);
}

TEST(Refining, ShowsNothingOfHiddenChunks)
{
    MillingHost host({0, 0, 0}, {60, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 0);
    // The slot goes right through, from x = 28 to 32, and leaves two chunks 28 long.
    host.engine->Cut({{30, -10, -1}, {}}, {{30, 30, -1}, {}});
    std::vector<int> ids;
    host.engine->FindChunksAtPositions({{10, 10, 5}}, 1, ids);
    // Stops the test here, since ids.front() needs an entry.
    ASSERT_EQ(ids.size(), 1);
    host.engine->GetExperimentalMethods().SetChunkVisible(ids.front(), false);
    host.engine->Refine({kAll});
    EXPECT_NEAR(Ruler(*host.engine).volume, 28 * 20 * 10, 10);
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 28 * 20 * 10, 10);
}

TEST(Refining, MeasuresGougesBetweenTheNails)
{
    RefiningHost host;
    // The target is the whole block, so whatever the slot took away is a gouge.
    host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {64, 64, 10})), false);
    host.engine->SetDrawMode(VerifierUtil::WDM_DEVIATION);
    VerifierUtil::RenderOptions options;
    // Without this request the Ruler gets no deviations and would report 0.
    options.requestedAttributes = VerifierUtil::RenderOptions::RequestDeviationAttributes;
    host.engine->SetRenderOptions(options);
    host.engine->Refine({kAll});
    // The floor at z = 5 is 5 below the top and 5 above the bottom of the target, and no other
    // point of the slot lies deeper in it.
    EXPECT_NEAR(Ruler(*host.engine).deepest, -5, 0.1);
}

/// The constrain box cuts something off; moves may add material beside the first stock.
TEST(Refining, KeepsToTheSpaceOfTheStock)
{
    // Both ways to finer nails, Refine and the zoom, have to respect the same limits.
    for (const bool zooms : {false, true})
    {
        SCOPED_TRACE(zooms);
        const auto findEnd = [&](MillingHost& host)
        {
            if (zooms)
                host.engine->IncreaseZoomToBB({-5, -15, -15}, {39, 15, 15});
            else
                host.engine->Refine({kAll});
            return host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().x;
        };
        MillingHost host({0, 0, 0}, {20, 20, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetConstrainBox(true, {-10, -10, -10}, {10, 10, 10});
        // Reaches to 15, but the constrain box ends at 10, and so must the mesh.
        host.engine->SetStockCube({-15, -15, -15}, {15, 15, 15}, {}, {});
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
        host.engine->Cut(host.At(-20, 0, 5), host.At(20, 0, 5));
        EXPECT_NEAR(findEnd(host), 10, 0.01);

        host.engine->SetConstrainBox(false, {}, {});
        host.engine->SetStockCube({0, -10, -10}, {20, 10, 0}, {-20, -20, -20}, {40, 20, 20});
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
        VerifierUtil::qdvToolBehavior adding;
        // The flute adds material instead of removing it. The tool has a radius of 3 and stops at
        // x = 32, so the stock grows from 20 to 35.
        adding.Flute = {.RemovesMaterial = false, .AddMaterial = true};
        host.engine->SetToolBehavior(adding, false);
        host.engine->Cut(host.At(18, 0, -5), host.At(32, 0, -5));
        EXPECT_NEAR(findEnd(host), 35, 0.5);
    }
}

/// A rib between the nails goes on to the border of the finer part. The cells beside it reach beyond the stock.
TEST(Refining, EndsRibsWithinTheStock)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    // The slots reach from 10.2 to 20.2 and from 20.8 to 30.8, which leaves a rib of 0.6 between
    // them.
    for (const float x : {15.2f, 25.8f})
        host.engine->Cut(host.At(x, -10, 5), host.At(x, 50, 5));
    host.engine->Refine({{{-1, 15, -1}, {41, 31, 11}, 4, 0}});
    // The rib keeps the full height of 10. The tolerance is tight because a vertex taken from a
    // cell that reaches beyond the stock would lie above the top.
    EXPECT_NEAR(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().z, 10, 1e-3);
}

TEST(Refining, ShowsOneStepAfterTheOther)
{
    MillingHost host({0, 0, 0}, {64, 64, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto notifier = misc::MakeAutoPointer<Notifier>();
    host.engine->SetRefineNotifier(notifier);
    host.engine->SetTool(MillingHost::MakeEndMill(3, 40), 0);
    host.engine->Cut({{-5, 33.3f, 5}, {}}, {{70, 33.3f, 5}, {}});
    // Two boxes that differ in their last number as well as in their range. The smaller one lies
    // inside the larger, and the two steps are expected to give one redraw each.
    host.engine->Refine({{{-10, -10, -10}, {100, 100, 100}, 4, 1}, {{0, 0, 0}, {30, 64, 10}, 4, 0}});
    EXPECT_EQ(notifier->redraws, 2);
}

TEST(Refining, MakesDoWithTheMemoryThatIsThere)
{
    RefiningHost host;
    const float load = host.engine->GetMaxMemoryLoad();
    // With no memory allowed, Refine ends without an exception and without a redraw but still
    // reports its finish, while GetMesh throws.
    host.engine->SetMaxMemoryLoad(0);
    host.engine->Refine({kAll});
    EXPECT_EQ(GetError([&] { host.engine->GetMesh(nullptr, 0, false); }), "Out of memory.");
    host.engine->SetMaxMemoryLoad(load);
    EXPECT_EQ(host.notifier->finishes, 1);
    EXPECT_EQ(host.notifier->redraws, 0);
    host.engine->Refine({kAll});
    // The same call works once the limit is back, so the shortage left nothing behind that blocks
    // later runs.
    EXPECT_EQ(host.notifier->redraws, 1);
}

class Warnings : public VerifierUtil::NotificationHandler
{
public:
    void OnWarning(std::uint32_t code, const misc::qdstring&) override { codes.push_back(code); }

    std::vector<std::uint32_t> codes;
};

/// What is left of the slot's floor fits between the nails.
void CutIntoTwoThatHardlyHang(qdKinetraVerifier& engine)
{
    // Cuts a slot from x = 38 to 42 that leaves a floor of 0.4. The next two cuts go right
    // through, up to y = 8.3 + 2 = 10.3 and from 12.7 - 2 = 10.7. At its narrowest the bridge is
    // thus 0.4 wide and 0.4 high. It joins a block 38 long to one 18 long.
    engine.SetTool(MillingHost::MakeEndMill(4, 40), 0);
    engine.Cut({{40, -10, 0.4f}, {}}, {{40, 30, 0.4f}, {}});
    engine.Cut({{40, -10, -1}, {}}, {{40, 8.3f, -1}, {}});
    engine.Cut({{40, 12.7f, -1}, {}}, {{40, 30, -1}, {}});
}

TEST(Refining, WarnsOfChunksThatWereHeldByLittle)
{
    MillingHost host({0, 0, 0}, {60, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto warnings = misc::MakeAutoPointer<Warnings>();
    host.engine->SetNotificationHandler(warnings);
    CutIntoTwoThatHardlyHang(*host.engine);
    // Takes away the shorter block, which leaves 38 * 20 * 10.
    host.engine->DeleteChunksTouching({{50, 10, 5}}, 1);
    host.engine->Refine({kAll});
    // Compares the whole list: the code must come once, and neither the cuts nor the deletion may
    // warn of anything else.
    EXPECT_EQ(warnings->codes, std::vector<std::uint32_t>{3327});
    EXPECT_NEAR(Ruler(*host.engine).volume, 38 * 20 * 10, 30);
}

TEST(Refining, ShowsEachChunkAlsoWhereTheyHardlyHang)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {60, 20, 10}, 1, model);
        CutIntoTwoThatHardlyHang(*host.engine);
        host.engine->MarkChunks();
        host.engine->Refine({kAll});
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetChunkMesh(1, nullptr, 0)), 38 * 20 * 10, 30);
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetChunkMesh(2, nullptr, 0)), 18 * 20 * 10, 30);
        // Only the second chunk may be left after refining anew. The finer stock must not bring
        // back the first one through the thin bridge.
        host.engine->DeleteChunk(1);
        host.engine->Refine({kAll});
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 18 * 20 * 10, 30);
    }
}

/// A single nail knows of it, so looking for chunks has taken it.
TEST(Refining, BringsNoSplinterBack)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        host.engine->SetTool(MillingHost::MakeEndMill(50, 60), 0);
        host.engine->Cut(host.At(-30, 10, 5), host.At(60, 10, 5));
        // Unites the stock, which was cut down to 5, with a box that floats above it. The box is
        // 0.9 wide around x = 8 and y = 4, so the next whole millimetres, 7 and 9 or 3 and 5, lie
        // outside it.
        host.engine->BooleanUnify(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(
            cadcam::MakeBox<float>({7.55f, 3.55f, 7.2f}, {8.45f, 4.45f, 7.9f})));
        const auto countPieces = [&]
        { return cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, 0, false))).pieces; };
        // Without the loose box to begin with, the check at the end would prove nothing.
        ASSERT_EQ(countPieces(), 2);
        host.engine->MarkChunks();
        host.engine->Refine({kAll});
        EXPECT_EQ(countPieces(), 1) << model;
    }
}

/// No nail of the whole stock knows of it, so nobody could delete it.
TEST(Refining, LeavesOutLoosePiecesBetweenTheNails)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
        const auto makeBox = [](const auto& low, const auto& high)
        { return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low, high)); };
        using Point = qdKinetraVerifier::Point;
        host.engine->SetMeshes(
            {makeBox(Point{0, 0, 0}, Point{30, 20, 5}), makeBox(Point{7.2f, 3.2f, 7.2f}, Point{7.8f, 3.8f, 7.8f})}, -1,
            {}, {});
        host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 0);
        host.engine->Cut(host.At(-10, 8, 4), host.At(40, 8, 4));
        host.engine->MarkChunks();
        host.engine->Refine({kAll});
        const auto countPieces = [](const auto& mesh) { return cadcam::GetTopology(GetCorners(*mesh)).pieces; };
        EXPECT_EQ(countPieces(host.engine->GetMesh(nullptr, 0, false)), 1) << model;
        EXPECT_EQ(countPieces(host.engine->GetChunkMesh(1, nullptr, 0)), 1) << model;
    }
}

TEST(Refining, KeepsMeshesOfChunksThatFitBetweenTheNails)
{
    const MillingHost host({0, 0, 0}, {60, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 0);
    // The slot reaches from 55.4 to 59.4 and goes right through. It leaves a plate 0.6 thick at
    // the end of the stock.
    host.engine->Cut({{57.4f, -10, -1}, {}}, {{57.4f, 30, -1}, {}});
    host.engine->MarkChunks();
    // Both chunks together: 55.4 and 0.6 make 56.
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 56 * 20 * 10, 1);
    const auto getPlate = [&] { return cadcam::GetVolume(*host.engine->GetChunkMesh(2, nullptr, 0)); };
    EXPECT_NEAR(getPlate(), 0.6 * 20 * 10, 1);
    host.engine->Refine({kAll});
    EXPECT_NEAR(getPlate(), 0.6 * 20 * 10, 1);
}

TEST(Refining, ShowsWhatIsReadyWhenItFails)
{
    RefiningHost host;
    // Declared after the host, so it ends before the engine that it refers to.
    const Switched fault(*host.engine, "ThrowByRefine");
    // The exception reaches the caller of Refine as well as the notifier, and one redraw is still
    // asked for.
    EXPECT_EQ(GetError([&] { host.engine->Refine({kAll}); }), "Test exception!");
    EXPECT_TRUE(host.notifier->hasFailed);
    EXPECT_EQ(host.notifier->redraws, 1);
}

TEST(Refining, LeavesStocksAloneThatOtherMovesHaveCut)
{
    RefiningHost other;
    misc::qdMemoryIOStream stream;
    other.engine->SaveRestorePoint(stream);
    stream.SetPosition(0);
    RefiningHost host;
    // The stream holds a restore point of another engine, so loading it throws. The cut after that
    // still works, but Refine must not ask for a redraw.
    EXPECT_EQ(GetError([&] { host.engine->LoadRestorePoint(stream); }), "Invalid restore point.");
    host.engine->Cut({{-5, 10, 8}, {}}, {{70, 10, 8}, {}});
    host.engine->Refine({kAll});
    EXPECT_EQ(host.notifier->redraws, 0);
}

/// A host with a slot across its stock, which can be changed by more than moves.
class ChangingHost : public MillingHost
{
public:
    ChangingHost() : MillingHost({0, 0, 0}, {60, 30, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK)
    {
        CutSlot(15, 5);
        // Taken after the slot was cut, so going back to start gives the stock with its slot, not
        // the bare block.
        start = methods.CreateRestorePoint();
    }

    // Takes away a stretch 6 wide over the full 30 of the stock, from bottom up to 10. For a
    // bottom of 5 that is 900.
    void CutSlot(float x, float bottom)
    {
        engine->SetTool(MakeEndMill(6, 40), 0);
        engine->Cut(At(x, -10, bottom), At(x, 40, bottom));
    }

    void SubtractPocket() { engine->BooleanSubtract(MakeBox({10, 10, 2}, {20, 20, 20})); }

    /// Saves something of another host, and loads it.
    template <class Save, class Load>
    void Take(ChangingHost& source, const Save& save, const Load& load)
    {
        // The stream has to go back to its beginning between saving and loading. The source may be
        // this host itself, as in Reload.
        misc::qdMemoryIOStream stream;
        save(*source.engine, stream);
        stream.SetPosition(0);
        load(*engine, stream);
    }

    void Reload()
    {
        Take(
            *this, [](auto& from, auto& stream) { from.SaveSimulation(stream, nullptr); },
            [](auto& to, auto& stream) { to.LoadSimulation(stream, nullptr); });
    }

    /// How much of its box the stock that is shown doesn't fill.
    double MeasureHollows() const
    {
        const auto mesh = engine->GetMesh(nullptr, 0, false);
        // The box of what is left, not of the first stock, so the space of a deleted chunk at the
        // end doesn't count as hollow.
        const auto box = mesh->GetBoundingBox();
        const Point size = box.GetMaximum() - box.GetMinimum();
        // Starts with a double, so that the product isn't rounded to float before the volume is
        // subtracted.
        return double{size.x} * size.y * size.z - cadcam::GetVolume(*mesh);
    }

    static misc::qdAutoPointer<cadcam::qdTMesh<float>> MakeBox(const Point& low, const Point& high)
    {
        return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low, high));
    }

    // Initialised after the base class, which holds the engine, and before the constructor's body,
    // which uses it.
    VerifierUtil::qdExperimentalMethods& methods = engine->GetExperimentalMethods();
    misc::qdstring start; ///< to go back to
};

TEST(Refining, ShowsWhatElseThanMovesHasChangedTheStock)
{
    constexpr double kSlot = 6 * 30 * 5;
    // The pocket is 10 by 10 and goes from 2 to the top at 10, so 800. The slot has taken 6 * 10 *
    // 5 = 300 of that already, so 500 are new.
    constexpr double kPocket = 10 * 10 * 8 - 6 * 10 * 5; // beside the slot
    struct Case
    {
        const char* name;
        void (*change)(ChangingHost& host);
        double hollows;
        bool isRefined = true; ///< or else the stock stays as it is
    };
    const Case cases[] = {
        {"subtracted", [](ChangingHost& host) { host.SubtractPocket(); }, kSlot + kPocket},
        {"united and cut",
            [](ChangingHost& host)
            {
                // Fills the slot again, from below its floor to the top, so the only hollow left
                // is that of the shallower cut after it: 6 * 30 * 2.
                host.engine->BooleanUnify(host.MakeBox({10, 0, 4}, {20, 30, 10}));
                host.CutSlot(15, 8);
            },
            6 * 30 * 2},
        {"taken back",
            [](ChangingHost& host)
            {
                host.SubtractPocket();
                host.methods.Restore(host.start);
            },
            kSlot},
        {"taken back and forward",
            [](ChangingHost& host)
            {
                host.SubtractPocket();
                const misc::qdstring end = host.methods.CreateRestorePoint();
                host.methods.Restore(host.start);
                host.methods.Restore(end);
            },
            kSlot + kPocket},
        {"simulated again with another precision",
            [](ChangingHost& host)
            {
                host.SubtractPocket();
                host.engine->SetPrecision(0.7f);
                host.engine->ResimulateStock();
            },
            kSlot + kPocket},
        {"without a chunk",
            [](ChangingHost& host)
            {
                // The gap from 22 to 24 separates the end of the stock, which is then deleted. The
                // box of the rest ends at 22, so only the slot counts as hollow.
                host.engine->BooleanSubtract(host.MakeBox({22, -5, -5}, {24, 40, 20}));
                host.engine->DeleteChunksTouching({{50, 15, 5}}, 1);
            },
            kSlot},
        {"loaded",
            [](ChangingHost& host)
            {
                host.SubtractPocket();
                host.Reload();
            },
            kSlot + kPocket},
        {"loaded without its moves",
            [](ChangingHost& host)
            {
                host.Take(
                    host, [](auto& from, auto& stream) { from.SerializeCurrentStock(stream); },
                    [](auto& to, auto& stream) { to.LoadStock(stream, nullptr); });
                // Cuts from 18 to 24, right beside the first slot from 12 to 18. They touch but
                // don't overlap, so the hollows are twice those of one slot.
                host.CutSlot(21, 5);
            },
            2 * kSlot, false},
        {"loaded from others, and once more",
            [](ChangingHost& host)
            {
                // Has the slot at 15 from its constructor and gets another at 30. With the cut at
                // 40 after loading, that makes three.
                ChangingHost other;
                other.CutSlot(30, 5);
                host.Take(
                    other, [](auto& from, auto& stream) { from.SerializeCurrentStock(stream); },
                    [](auto& to, auto& stream) { to.DeserializeCurrentStock(stream); });
                host.Reload();
                host.CutSlot(40, 5);
            },
            3 * kSlot, false},
        {"inverted twice",
            [](ChangingHost& host)
            {
                host.methods.InvertStock();
                host.methods.InvertStock();
            },
            kSlot},
        {"inverted, taken back and inverted",
            [](ChangingHost& host)
            {
                host.methods.InvertStock();
                host.methods.Restore(host.start);
                // Inverting the stock leaves what filled the slot, a block of 6 * 30 * 5. It fills
                // its own box, so the hollows are 0.
                host.methods.InvertStock();
            },
            0, false},
        {"inverted and loaded",
            [](ChangingHost& host)
            {
                host.methods.InvertStock();
                host.Reload();
            },
            0, false},
        {"cut while it was inverted",
            [](ChangingHost& host)
            {
                host.methods.InvertStock();
                // The inverted stock is the block between z = 5 and 10, and the cut leaves the
                // part between 5 and 7. Inverted again, that part is a hollow of 6 * 30 * 2 inside
                // the stock.
                host.CutSlot(15, 7);
                host.methods.InvertStock();
            },
            6 * 30 * 2, false},
    };
    for (const auto& [name, change, hollows, isRefined] : cases)
    {
        SCOPED_TRACE(name);
        ChangingHost host;
        change(host);
        // Set after the change, so that redraws counted here come from the Refine below.
        const auto notifier = misc::MakeAutoPointer<Notifier>();
        host.engine->SetRefineNotifier(notifier);
        host.engine->Refine({kAll});
        EXPECT_EQ(notifier->redraws > 0, isRefined);
        EXPECT_NEAR(host.MeasureHollows(), hollows, 10);
        // Zooms to x from 5 to 25. The hollows must stay the same, including those of slots at 30
        // and 40, outside that range.
        host.engine->IncreaseZoomToBB({5, -1, -1}, {25, 31, 11});
        EXPECT_NEAR(host.MeasureHollows(), hollows, 10);
    }
}

/// No nail of the whole stock meets the groove.
TEST(Refining, FollowsCutsBetweenTheNails)
{
    ChangingHost host;
    host.engine->Refine({kAll});
    // Measured on the finer stock, so the groove is compared with the same nails and not with the
    // coarse ones.
    const double slot = host.MeasureHollows();
    const auto expectGroove = [&](double size)
    {
        EXPECT_NEAR(host.MeasureHollows() - slot, size, 0.5);
        EXPECT_NEAR(Ruler(*host.engine).volume, 60 * 30 * 10 - slot - size, 0.5);
    };
    expectGroove(0);
    host.engine->SetTool(host.MakeEndMill(0.4, 10), 0);
    // The groove is 0.4 wide, from 20.3 to 20.7, and 0.4 deep, so 4.8 in all, about ten times the
    // tolerance. It must show up without another call of Refine.
    host.engine->Cut(host.At(20.5f, -5, 9.6f), host.At(20.5f, 35, 9.6f));
    expectGroove(0.4 * 0.4 * 30);
    host.methods.Restore(host.start);
    expectGroove(0);
}

TEST(Refining, ShowsMeshesThatWereTakenAwayBetweenTheNails)
{
    ChangingHost host;
    host.engine->Refine({kAll});
    const double slot = host.MeasureHollows();
    host.engine->BooleanSubtract(host.MakeBox({20.3f, -5, 9.6f}, {20.7f, 35, 12}));
    host.engine->Refine({kAll});
    EXPECT_NEAR(host.MeasureHollows() - slot, 0.4 * 0.4 * 30, 0.5);
    // Lies within the slot, which is open from 12 to 18 down to z = 5, so it takes away nothing.
    // The thin groove must still be there afterwards.
    host.engine->BooleanSubtract(host.MakeBox({14, -5, 7}, {16, 35, 12})); // in the air
    EXPECT_NEAR(host.MeasureHollows() - slot, 0.4 * 0.4 * 30, 0.5);
}

/// The end of the last movement, too, though a later one may go on there.
TEST(Refining, ShowsCutsBetweenTheNailsUpToTheirEnd)
{
    ChangingHost host;
    host.engine->Refine({kAll});
    const double slot = host.MeasureHollows();
    host.engine->SetTool(host.MakeEndMill(0.8, 10), 0);
    host.engine->Cut(host.At(20.5f, 5, 9.5f), host.At(20.5f, 7.5f, 9.2f));
    // The move goes down from a depth of 0.5 to 0.8 over a length of 2.5, so the mean depth is
    // 0.65 and the swept part 1.3. At the end the whole disc of radius 0.4 stands 0.8 deep, which
    // adds about 0.4.
    EXPECT_NEAR(host.MeasureHollows() - slot, 0.8 * 2.5 * 0.65 + std::numbers::pi * 0.4 * 0.4 * 0.8, 0.05);
}

/// The first groove meets no nail, the second one only those at its end.
TEST(Refining, FindsCutsBetweenTheNails)
{
    // Without a slant the groove keeps between 10.1 and 10.5. With 0.6 its upper edge passes y =
    // 11 at about x = 87, so the nails there meet the last stretch of it.
    for (const float slant : {0.0f, 0.6f})
    {
        const MillingHost host({0, 0, 0}, {100, 30, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(0.4, 10), 0);
        host.engine->Cut(host.At(-5, 10.3f, 9.6f), host.At(105, 10.3f + slant, 9.6f));
        host.engine->Refine({kAll});
        EXPECT_NEAR(100 * 30 * 10 - cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 0.4 * 0.4 * 100, 0.5);
    }
}

/// What the tolerance forgives a checked flute waits until it has left, and no move tells of that beside the stock.
TEST(Refining, ShowsWhatWaitsAsCut)
{
    const MillingHost host({0, 0, 0}, {100, 60, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto measure = [&] { return 100 * 60 * 10 - cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)); };
    host.engine->SetCollisionTolerance(0.05f);
    host.engine->SetTool(MillingHost::MakeEndMill(2, 10), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.RemovesMaterial = true, .IsCollisionChecked = true};
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(host.At(20, -5, 9), host.At(20, 65, 9));
    host.engine->Refine({kAll});
    EXPECT_NEAR(measure(), 2 * 60, 0.5);
    host.engine->SetTool(MillingHost::MakeEndMill(0.4, 10), 0);
    host.engine->Cut(host.At(25.5f, -5, 9.6f), host.At(25.5f, 65, 9.6f)); // between the nails of the whole stock
    // 120 for the first groove, 2 wide and 1 deep, and 9.6 for the second one. Neither may be
    // missing, though the engine was refined only before the second.
    EXPECT_NEAR(measure(), 2 * 60 + 0.4 * 0.4 * 60, 0.5);
}

TEST(Refining, GoesOnInTheBackgroundWhileTheHostWorks)
{
    RefiningHost host;
    host.engine->StartAutoRefine(0, {kAll});
    EXPECT_TRUE(host.engine->IsAutoRefine());
    for (int i = 0; i < 40; ++i)
    {
        const float y = 2.0f + static_cast<float>(i) * 1.3f;
        host.engine->Cut({{-5, y, 8}, {}}, {{70, y, 8}, {}});
        host.MeasureSlot();
        // Waits 0, 25, 50 or 75 ms in turn, so the cuts come at different moments of the
        // background run.
        std::this_thread::sleep_for(std::chrono::milliseconds(i % 4 * 25));
    }
    host.engine->Cut({{20, 20, 7}, {}}, {{40, 40, 7}, {}});
    // Read after the last cut, so the wait below asks for one more finish than had been counted by
    // then.
    const int finishes = host.notifier->finishes;
    EXPECT_TRUE(host.WaitFor(host.notifier->finishes, finishes + 1));
    EXPECT_FALSE(host.notifier->hasFailed);
    host.engine->StopAutoRefine();
    EXPECT_FALSE(host.engine->IsAutoRefine());
    host.engine->StartRefine({kAll}, 0); // and the engine ends while that goes on
}

TEST(Refining, ForgetsTheStockThatWasThere)
{
    RefiningHost host;
    host.engine->Refine({kAll});
    host.engine->Reset();
    host.engine->SetStockCube({0, 0, 0}, {64, 64, 10}, {0, 0, 0}, {64, 64, 10});
    // The new stock has no slot, so the whole column has the colour of the top. A finer part left
    // over from before the reset would show a width of about 3.
    EXPECT_EQ(host.MeasureSlot(), 64);
}

TEST(Refining, GoesOnWithALoadedSimulation)
{
    RefiningHost host;
    host.engine->StartAutoRefine(100'000, {kAll});
    const auto file = std::filesystem::temp_directory_path() / "refining.qdsim";
    host.engine->SaveSimulation(misc::qdstring(file.string().c_str()), nullptr);

    RefiningHost other;
    other.engine->LoadSimulation(misc::qdstring(file.string().c_str()), nullptr);
    // Removed before the refinement goes on, so the loaded simulation has to do without its file.
    std::filesystem::remove(file);
    EXPECT_TRUE(other.engine->IsAutoRefine());
    other.engine->StartAutoRefine(0, {kAll});
    EXPECT_TRUE(other.WaitFor(other.notifier->finishes, 1));
    EXPECT_NEAR(other.MeasureSlot(), 3, 1);
}

TEST(Refining, GoesOnWhileTheHostOnlyDraws)
{
    RefiningHost host;
    host.engine->StartAutoRefine(0, {kAll});
    for (int i = 0; i < 1000 && host.notifier->finishes == 0; ++i)
    {
        host.MeasureSlot();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    // Read once for both checks. The drawing and the pause after it give a needless second run
    // time to start, which the last check would see.
    const int finishes = host.notifier->finishes;
    EXPECT_EQ(finishes, 1);
    host.MeasureSlot();
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_EQ(host.notifier->starts, finishes) << "nothing has changed";
}

/// The next picture is ready before anybody wants to see it, and whoever comes between changes nothing.
TEST(Refining, MakesItsPicturesWhileTheHostWorks)
{
    const auto makeHost = []
    {
        auto host = std::make_unique<MillingHost>(
            MillingHost::Point(0, 0, 0), MillingHost::Point(90, 60, 20), 1.0f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host->engine->SetTool(MillingHost::MakeBallMill(8), 0);
        // 21 grooves, 3 apart and rising from 12 to 16, give the background run enough to do. A
        // step of 3 is exact in float, so the groove at 60 is included.
        for (float y = 0; y <= 60; y += 3)
            host->engine->Cut(host->At(-10, y, 12), host->At(100, y, 16));
        return host;
    };
    const std::vector<Box> boxes{{{0, 0, 0}, {40, 60, 20}, 4, 0}, {{40, 0, 0}, {70, 60, 20}, 2, 0}};
    const auto atOnce = makeHost();
    atOnce->engine->Refine(boxes);
    // Draws as well as measures, so the triangle count of this engine, which is compared below, is
    // that of the finished picture.
    const Ruler expected(*atOnce->engine);

    for (const bool changesLook : {false, true})
    {
        SCOPED_TRACE(changesLook);
        const auto host = makeHost();
        const auto notifier = misc::MakeAutoPointer<Notifier>();
        host->engine->SetRefineNotifier(notifier);
        const Ruler coarse(*host->engine);
        // Belongs to the coarse picture that was drawn just before, and has to be read before the
        // run starts.
        const std::uint64_t triangleCount = host->engine->GetTrianglesDrawn();
        host->engine->StartRefine(boxes, 0);
        for (int i = 0; i < 20'000 && notifier->finishes == 0; ++i)
        {
            EXPECT_GT(host->engine->GetCurrentStockVolume(), 0);
            EXPECT_GT(host->engine->GetTrianglesDrawn(), 0u);
            // Changes colours and thresholds while pictures are being made. The result must still
            // have the same triangles as the one made at once.
            if (changesLook && i % 100 == 0)
            {
                host->engine->SetSharpEdgeColor(0, 0, static_cast<float>(i % 300) / 300, 1);
                host->engine->SetClimbAndConventionalThreshold(static_cast<float>(i % 90));
                host->engine->SetMeshColor(0.5f, 0.5f, static_cast<float>(i % 300) / 300, 1);
                host->engine->GetColorScheme(VerifierUtil::WDM_OPERATION)->Add(static_cast<float>(i), 1, 1, 1);
            }
            if (i % 50 == 0)
                Ruler(*host->engine);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(notifier->finishes, 1);
        // No Ruler is made between the finish and this line, so the count must have risen without
        // a new drawing. With changes of the look this isn't asked for.
        EXPECT_TRUE(changesLook || host->engine->GetTrianglesDrawn() > 2 * triangleCount);
        const Ruler ruler(*host->engine);
        EXPECT_EQ(host->engine->GetTrianglesDrawn(), atOnce->engine->GetTrianglesDrawn());
        EXPECT_NEAR(ruler.volume, expected.volume, 0.01);
        EXPECT_NEAR(ruler.area, expected.area, 0.01);
    }
}

/// Ends the refinement in the midst of a cut.
class StoppingProgress : public qdKinetraVerifierProgressHandler
{
public:
    explicit StoppingProgress(RefiningHost& host) : m_host(host) {}

    bool IsAborted() override
    {
        // The engine asks this in the midst of its work, and the stops are called from there. The
        // flag goes up before them, so that a question from within these calls wouldn't stop a
        // second time.
        if (!hasStopped)
        {
            hasStopped = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(100)); // a part gets ready meanwhile
            m_host.engine->StopRefine();
            m_host.engine->StopAutoRefine();
        }
        // The refinement is what ends; the work that asked goes on.
        return false;
    }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}

    bool hasStopped = false;

private:
    RefiningHost& m_host;
};

TEST(Refining, EndsWhileTheEngineIsBusy)
{
    RefiningHost host;
    StoppingProgress progress(host);
    host.engine->SetProgressHandler(&progress);
    // Keeps the handler from stopping anything until the run has reported its start. After that it
    // is armed for the GetMesh below.
    progress.hasStopped = true;
    host.engine->StartRefine({kAll}, 0);
    ASSERT_TRUE(host.WaitFor(host.notifier->starts, 1));
    progress.hasStopped = false;
    host.engine->GetMesh(nullptr, 0, false);
    // Proves that GetMesh did ask, as otherwise the test would pass without any stop.
    EXPECT_TRUE(progress.hasStopped);
    // The progress is destroyed before the host, so the engine must let go of the pointer here.
    host.engine->SetProgressHandler(nullptr);
}

/// Asks the engine when a run starts, with the lock that the host takes for its calls.
class AskingNotifier : public Notifier
{
public:
    AskingNotifier(qdKinetraVerifier& engine, std::recursive_mutex& mutex) : m_engine(engine), m_mutex(mutex) {}

    void OnStarted(bool isOrdered) override
    {
        // Counts the start before it takes the lock. The test waits for this count while it holds
        // the same lock, so the other order would block both until WaitFor gives up.
        Notifier::OnStarted(isOrdered);
        const std::lock_guard lock(m_mutex);
        EXPECT_GT(m_engine.GetCurrentStockVolume(), 0);
        ++answers;
    }

    std::atomic<int> answers = 0;

private:
    qdKinetraVerifier& m_engine;
    std::recursive_mutex& m_mutex;
};

TEST(Refining, NeverWaitsForANotifierThatWaitsForTheHost)
{
    // Recursive, so that OnStarted can take it again if it is called on the thread that already
    // holds it. Declared before the host, so it still exists while the engine ends.
    std::recursive_mutex mutex;
    RefiningHost host;
    qdKinetraVerifier& engine = *host.engine;
    const auto notifier = misc::MakeAutoPointer<AskingNotifier>(engine, mutex);
    engine.SetRefineNotifier(notifier);
    misc::qdMemoryIOStream stream;
    engine.SaveSimulation(stream, nullptr);
    stream.SetPosition(0);

    const std::function<void()> calls[] = {
        [&] { engine.StopRefine(); },
        [&] {
            engine.IncreaseZoomToBB({10, 10, 0}, {20, 20, 10});
        },
        [&] { engine.LoadSimulation(stream, nullptr); }, [&] { engine.Refine({kAll}); }, [] {}, // but the engine ends
    };
    for (const auto& call : calls)
    {
        // Lets the notifier of the round before get its answer first, so that starts stands still
        // when it is read under the lock.
        ASSERT_TRUE(host.WaitFor(notifier->answers, notifier->starts));
        // Held until the end of the round: the notifier of the background run hangs in OnStarted
        // while call() runs. If the engine waited for it there, neither side could go on.
        const std::lock_guard lock(mutex);
        const int starts = notifier->starts;
        engine.StartRefine({kAll}, 0);
        ASSERT_TRUE(host.WaitFor(notifier->starts, starts + 1));
        call();
    }
}

TEST(Refining, OutlivesExceptionsOfTheNotifier)
{
    class Faulty : public Notifier
    {
    public:
        void OnStarted(bool) override
        {
            ++starts;
            throw std::runtime_error("lost");
        }
        void OnFailed(misc::qdAutoPointer<misc::qdException> exception) override
        {
            // Counts before it throws, so the test can still wait for the interruptions.
            Notifier::OnFailed(exception);
            throw 1;
        }
    };
    RefiningHost host;
    const auto faulty = misc::MakeAutoPointer<Faulty>();
    host.engine->SetRefineNotifier(faulty);
    // The caller gets the exception of OnStarted, not the int that OnFailed throws after it.
    EXPECT_THROW(host.engine->Refine({kAll}), std::runtime_error);
    EXPECT_TRUE(faulty->hasFailed);
    host.engine->StartRefine({kAll}, 0);
    // The first interruption came from Refine and the second comes from the background run, where
    // no caller can catch the exceptions.
    EXPECT_TRUE(host.WaitFor(faulty->interruptions, 2));
}

TEST(Refining, IgnoresBoxesThatAskForNothing)
{
    RefiningHost host;
    Box flat = kAll;
    // A box without height holds no material.
    flat.maximum[2] = flat.minimum[2];
    Box same = kAll;
    same.factor = -1;
    host.engine->Refine({});
    host.engine->Refine({flat, same});
    host.engine->StartRefine({flat, same}, 0);
    // None of the three calls may even report a start, whether the list is empty or holds nothing
    // but such boxes.
    EXPECT_EQ(host.notifier->starts, 0);
    // Begins exactly where the stock ends, at x = 64, so the two share a face but no volume.
    host.engine->Refine({{{64, -10, -10}, {100, 100, 100}, 8, 0}}); // beside the stock
    EXPECT_EQ(host.notifier->progress, 0);

    host.engine->SetNoCutHistory(true);
    // Without a history of cuts Refine throws instead of doing nothing, and the message names the
    // call.
    EXPECT_NE(GetError([&] { host.engine->Refine({kAll}); }).find("qdvEngine::Refine"), std::string::npos);
}
} // namespace
