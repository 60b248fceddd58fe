/*
 * Cuts threads into simulated stock and checks the picture drawn of it for teeth, cracks, gaps and
 * crumbs. Each test builds its own MillingHost with a chosen distance between nails, shapes the
 * stock, puts tools into numbered slots, cuts, and then renders into a Renderer. What follows is
 * arithmetic on the collected lines and triangles: a window in height, radius or angle selects the
 * edges of interest, and their summed length, rise or radial travel is held against a bound. The
 * order matters, since a cut uses the tool set last and a picture shows the stock as it is when
 * Render is called. Tests share no state, so sizes can be changed in one alone, but window, bound
 * and geometry depend on each other within it.
 */
#include "geometry2d/qd2dLine.h"
#include "tests/api/pictures/PictureTesting.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <ranges>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace
{
/// It is flat, but narrower than the nails' distance, and some nails meet it.
TEST(RenderedBoards, HaveNoTeethInTheRootOfAThread)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kPitch = 1.5f;
    // The bar has a radius of 7.7, so the thread is 0.6 deep. The window further down ends at 7.1
    // + 0.3 = 7.4, halfway up the flanks, which keeps the edges of the crests out of the sum.
    constexpr float kRoot = 7.1f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 7.7f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The cut starts 3 above the bar, which is 20 high, and ends 3 below it. At a pitch of 1.5
    // that is two turns of run-in and run-out, so neither end of the thread lies in the bar.
    host.engine->ThreadCut(at(23), at(-3), kPitch, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    // The window leaves out 2.5 at both ends of the bar, more than a pitch, so that the edges
    // where the thread meets the faces don't count. What remains is 15 high.
    const float rise = renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) < kRoot + 0.3f; });
    EXPECT_LT(rise, 25); // a smooth edge along it rises by 15
}

/// Two passes have left a fillet there, in which blocks of the picture meet. Only one of them reaches the thread.
TEST(RenderedBoards, HaveNoCracksFarFromAThread)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(40, 13, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The first pass runs at 13.5 down to 18.5, the second 0.5 further in but stopping 0.25
    // higher. The different ends shape the fillet, so moving one of them alone changes what is
    // tested.
    host.engine->Cut(at(13.5f, 42), at(13.5f, 18.5f));
    host.engine->Cut(at(13, 42), at(13, 18.75f));
    host.engine->SetTool(MakeThreadInsert(3, 0.1), 2);
    // The thread stops at 25.5, nearly 7 above the ends of both passes, so the fillet lies well
    // away from it. Moving this end down would turn the test into one of a thread that meets the
    // fillet.
    host.engine->ThreadCut(host.At(11, 0, 42), host.At(11, 0, 25.5f), 4, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// It is so shallow that few nails along the bar meet its flanks. Those across it do in all blocks of the picture.
TEST(RenderedBoards, HaveNoCracksAlongAScratchedThread)
{
    constexpr float kRadius = 14;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(32.5f, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    // The outline is a V that opens by 1.732 to each side over a depth of 3. At the depth of 0.02
    // used below, the groove is 2 * 0.02 * 1.732 / 3 = 0.023 wide, less than a tenth of the nails'
    // distance of 0.25.
    host.engine->SetTool(MakeInsert(std::array<cadcam::qdTPoint2d<double>, 3>{{{0, 0}, {3, -1.732}, {3, 1.732}}}), 1);
    host.engine->ThreadCut(host.At(kRadius - 0.02f, 0, 34.5f), host.At(kRadius - 0.02f, 0, -3), 2, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// One side of a narrow groove between them ends two nail distances beyond a block of the picture.
TEST(RenderedBoards, HaveNoCracksWhereGroovesMeetInABar)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.07f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(3, 2.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeInsert(std::array<cadcam::qdTPoint2d<double>, 3>{{{0, 0}, {-1, 0.577}, {-1, -0.577}}}), 1);
    // Going from 1.85 to 2.05 at a pitch of 0.7 makes 0.2 / 0.7, or about 0.29 of a turn, while
    // the radius shrinks from 1.3 to 1. The groove is therefore a short spiral and not a whole
    // thread.
    host.engine->ThreadCut(host.At(1.3f, 0, 1.85f), host.At(1, 0, 2.05f), 0.7f, 0, true);
    host.engine->SetTool(
        MakeInsert(std::array<cadcam::qdTPoint2d<double>, 3>{{{0, 0}, {1.5, -0.866}, {1.5, 0.866}}}), 2);
    // This one advances by 0.01 at a pitch of 1, a hundredth of a turn or 3.6 degrees. It is
    // hardly more than the print of the second insert, whose V opens towards the other side than
    // that of the first.
    host.engine->ThreadCut(host.At(1, 0, 2.15f), host.At(1, 0, 2.16f), 1, 0, false);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// They lie just below the surface that the thread leaves beside it.
TEST(RenderedBoards, HaveNoTicksAlongTheSharpCrestsOfAThread)
{
    constexpr float kRadius = 23;
    constexpr float kCrest = 22.9f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.21f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(10, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeThreadInsert(1.4, 0.2), 0);
    // The thread ends at 8, inside the bar, which is 10 high. The window measured below stops at
    // 6, which is 2 away and so more than a pitch of 1.5.
    host.engine->ThreadCut({{21.8f, 0, -5}, {}}, {{21.8f, 0, 8}, {}}, 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float rise = renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place)
        { return place.z > 1 && place.z < 6 && std::hypot(place.x, place.y) > kCrest - 0.2f; });
    // The window from 1 to 6 is 5 high, so one unbroken edge along a sharp crest rises by 5. A
    // crest drawn with two edges would give about 10, a gap gives less, and ticks add their own
    // rise, so the check works in both directions.
    EXPECT_NEAR(rise, 5, 0.2);
}

/// They or the grooves between them are hardly as wide as the nails' distance, so nails miss them for long stretches.
TEST(RenderedBoards, HaveBothEdgesAlongTheCrestsOfAThread)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 7.7f;
    // The first entry names its type, and the bare pairs after it are converted to that. If the
    // cases are reordered or the first is removed, one entry must still be a named pair, or the
    // list's type can't be deduced.
    for (const auto& [precision, pitch] : {std::pair(0.23f, 1.25f), {0.25f, 1.25f}, {0.25f, 1.3f}, {0.7f, 2.1f}})
    {
        // The trace holds both numbers, since neither tells the cases apart alone: 0.25 and 1.25
        // each occur twice.
        SCOPED_TRACE(std::to_string(precision) + " " + std::to_string(pitch));
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMeshColor(0, 0, 1, 1);
        host.engine->SetStockCylinder(20, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<Insert>(
                                 cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)}, 2.0,
                                 Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
            0);
        const auto at = [](float z) -> MATH::Frame<float> {
            // The insert cuts 0.6 deep, which leaves the root at a radius of 7.1. The two windows
            // below each reach 0.05 from their surface, the crest at 7.7 and the root at 7.1, so
            // that edges on the flanks count for neither.
            return {{kRadius - 0.6f, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->ThreadCut(at(23), at(-3), pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) > kRadius - 0.05f; };
        // Each crest has an edge on both sides, and the window is 15 high, so the two together
        // rise by 30. The tolerance of 0.5 is small enough that a gap of a single pitch in one of
        // the edges fails.
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isOnCrest), 2 * 15, 0.5);
        const auto isAtRoot = [](const MillingHost::Point& place)
        { return place.z > 2.5f && place.z < 17.5f && std::hypot(place.x, place.y) < kRadius - 0.55f; };
        // The bound is loose here: at the fine distances 17 to 43 passes, which excludes a root
        // drawn as a single line of 15. At 0.7 a rise of 2 to 28 passes, so there the two edges
        // may merge into one, but not both appear in full.
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isAtRoot), precision > 0.5f ? 15 : 2 * 15, 13);
        // The set collects the answers that occur, not their number. It has to equal {true}, so
        // one crest triangle in another colour than the stock fails, and so does a picture without
        // any crest triangles, which leaves the set empty.
        std::set<bool> looksUncut;
        // Triangles count if their first normal is nearly level and all three corners lie on the
        // crest. This leaves out the faces at the ends and those flank triangles that merely touch
        // the crest with one corner. The stock was coloured pure blue above, which is what the
        // test on blue and red recognises.
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                if (std::abs(triangle.normals[0].z) < 0.5f && std::ranges::all_of(triangle.positions, isOnCrest))
                    looksUncut.insert(triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f);
        EXPECT_EQ(looksUncut, std::set{true});
    }
}

/// Nails miss its crests and roots here and there, in all turns alike where the pitch is a multiple of their distance.
TEST(RenderedBoards, HaveEvenEdgesAlongFineThreads)
{
    constexpr float kRadius = 17;
    // In the second and third case the pitch is 4 and 6 nail distances, so the nails meet every
    // turn at the same places. In the first, 1.058 / 0.28 is about 3.78, and the places shift from
    // turn to turn.
    for (const auto& [precision, pitch] : {std::pair(0.28f, 1.058f), {0.25f, 1.0f}, {0.25f, 1.5f}})
    {
        SCOPED_TRACE(pitch);
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(12, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MakeThreadInsert(1.4, 0.12), 0);
        // The depth grows with the pitch so that the profile keeps its proportions. A pitch of 1.5
        // gives a depth of 0.9 and a root at 16.1, a pitch of 1 gives 0.6 and 16.4.
        const float root = kRadius - 0.6f * pitch;
        host.engine->ThreadCut({{root, 0, 16}, {}}, {{root, 0, -4}, {}}, pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [](const MillingHost::Point& place) { return place.z > 3 && place.z < 9; };
        // The window is 6 high, and a thread with flat crests and roots has four edges in it, two
        // at the crest and two at the root. That makes 24, and 0.5 is less than what one edge
        // gains in a single turn at any of these pitches.
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isInside), 4 * 6, 0.5);
    }
}

/// Nails beside a thread may also meet what isn't round.
TEST(RenderedBoards, HaveEvenThreadsUpToCrossBores)
{
    // Both pictures come from the same steps except for the bore itself. The tool is changed in
    // either case, so that a difference between the results can come from nothing but that cut.
    const auto measure = [](bool hasBore)
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MakeThreadInsert(1.4, 0.12), 0);
        host.engine->ThreadCut({{11.1f, 0, 24}, {}}, {{11.1f, 0, -4}, {}}, 1.5f, 0, true);
        host.engine->SetTool(host.MakeEndMill(3, 30), 1);
        const auto turn = MATH::Quaternion<float>::FromDirection({1, 0, 0}, 0);
        // The mill lies along x and comes from outside the bar's radius of 12 to a depth of 6,
        // without passing through. Its diameter is 3, so at a height of 10 the bore's wall lies at
        // 1.5 on either side.
        if (hasBore)
            host.engine->Cut({{20, 0, 10}, turn}, {{6, 0, 10}, turn});
        Renderer renderer;
        host.engine->Render(&renderer);
        // The strips to both sides start at 1.8, which is 0.3 and so a little more than one nail
        // distance beyond the bore's wall. They reach 3 up and down from its axis, which covers
        // four turns of the thread.
        const auto isBeside = [](const MillingHost::Point& place)
        { return place.x > 0 && std::abs(place.z - 10) < 3 && std::abs(place.y) > 1.8f && std::abs(place.y) < 2.2f; };
        return renderer.MeasureLines({0, 1, 0}, isBeside);
    };
    // The length is measured across the bar, in y. The edges of an undisturbed thread give some
    // amount there, and that of the picture with the bore may differ from it by 1 at most, so no
    // number has to be worked out by hand.
    EXPECT_NEAR(measure(true), measure(false), 1);
}

/// Level nails of the turns beside miss the same as those there, as the pitch is a multiple of their distance.
TEST(RenderedBoards, HaveNoTeethWhereAThreadRunsOutOverAChamferIntoAFace)
{
    // One bar with its thread and its own bound. The members are filled in by position below, so
    // their order is part of the table.
    struct Thread
    {
        float spacing;
        float radius;
        float chamfer;
        float root;
        float pitch;
        double depth;
        double tip;
        float most; ///< ways of edges inwards and outwards there
    };
    constexpr float kTop = 8;
    // The root lies close to the rim of the face, once on either side of it. In the first case the
    // rim is at 5 - 0.4 = 4.6 and the root at 4.55, so the thread cuts into the face. In the
    // second the rim is at 9 - 1 = 8 and the root at 8.08, so it runs out in the chamfer.
    for (const Thread& thread :
        {Thread{0.1f, 5, 0.4f, 4.55f, 2.4f, 0.5, 0.06, 1}, {0.25f, 9, 1, 8.08f, 1.5f, 1.05, 0.1, 3.1f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, thread.spacing, VerifierUtil::QDV_FM_DEXELBLOCK);
        cadcam::qd2dContour<float> profile;
        // The outline has the height along the axis first and the radius second. It goes from the
        // axis out along the lower face, up the side, over the chamfer and back to the axis along
        // the upper face.
        const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, thread.radius},
            {kTop - thread.chamfer, thread.radius}, {kTop, thread.radius - thread.chamfer}, {kTop, 0}}};
        // Each line joins a corner to the one before it, which is why the count starts at 1. Five
        // corners give four lines, and the side on the axis itself is left open.
        for (std::size_t i = 1; i < corners.size(); ++i)
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
        host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
        host.engine->SetTool(MakeThreadInsert(thread.depth, thread.tip), 0);
        // Shifting the start by a share of the pitch turns the whole thread around the bar by the
        // same share of a turn, here 0.375 or 135 degrees. It decides at which angle the groove
        // leaves through the chamfer and the face.
        const float start = kTop + 4 + 0.375f * thread.pitch;
        host.engine->ThreadCut({{thread.root, 0, start}, {}}, {{thread.root, 0, 1}, {}}, thread.pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        float way = 0;
        // The lines are kept in groups, and this view walks through those of all groups in turn.
        // Summing the change of radius without its sign makes teeth add up, while lines that run
        // around the bar add next to nothing.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z > kTop - thread.chamfer / 2)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
        EXPECT_LT(way, thread.most) << thread.pitch;
    }
}

/// Where its root is close below the face, a lip as sharp as a knife ends there.
TEST(RenderedBoards, HaveNoTeethWhereAThreadBeginsInAFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 10.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6.93,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // A step is 10 degrees, so 36 steps make a turn, in which the mill sinks by 2.5. Its axis
    // points away from the bar's, and its tip stays at a radius of 8.6. For example, step 0 is at
    // a height of 13.7, step 36 at 11.2 and step 72 at 8.7.
    const auto at = [](int step) -> MATH::Frame<float>
    {
        const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 18;
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * 8.6f + MillingHost::Point{0, 0, kTop + 1.7f - 2.5f * static_cast<float>(step) / 36},
            MATH::Quaternion<float>::FromDirection(outwards, 0)};
    };
    // The helix is made of 72 straight moves, two turns in all. Each starts at exactly the place
    // where the last one ended, since both come from the same function of the step.
    for (int step = 0; step < 72; ++step)
        host.engine->Cut(at(step), at(step + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    // Both ends of a line must lie within 0.1 of the upper face, which leaves out those that
    // descend into the groove. The limit of 9.7 keeps the outer rim at 10.2 away. Between it and
    // the tip's 8.6 the way in and out again is 2.2, which the bound of 3.3 has to leave room for.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                std::min(line.start.z, line.end.z) > kTop - 0.1f && radius < 9.7f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 3.3f); // from one side of the thread to the other
}

/// It first leaves a lip at the chamfer's rim whose sides are narrower than the nails' distance.
TEST(RenderedBoards, HaveNoCrumbsWhereAThreadBeginsInAChamfer)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 12;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.125f, VerifierUtil::QDV_FM_DEXELBLOCK);
    cadcam::qd2dContour<float> profile;
    // The chamfer takes the radius from 10 to 9 over the last 1 of the height. The root at 9.05 is
    // 0.05 outside the rim, so it meets the chamfer at a height of 11.95, just below the face.
    const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 10}, {kTop - 1, 10}, {kTop, 9}, {kTop, 0}}};
    for (std::size_t i = 1; i < corners.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
    host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.2, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{9.05f, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(kTop + 4), at(3), 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    // Lines that start in the uppermost 0.3 are those around the rim and the thread's beginning.
    // Crumbs there would show as short edges inwards and outwards, and each of them adds to the
    // sum.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > kTop - 0.3f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
    EXPECT_LT(way, 3);
}

/// There both its root and its upper flank are narrower than the nails' distance.
TEST(RenderedBoards, HaveAWholeFirstTurnWhereAThreadComesInOverAChamfer)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 10;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.08f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 3, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.2,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The sum of radius and height is 12.9 at both ends, so this pass turns a chamfer of 45
    // degrees. It has to come before the thread, which is meant to enter through the slope.
    host.engine->Cut(at(2.5f, 10.4f), at(3.4f, 9.5f));
    host.engine->SetTool(MakeThreadInsert(0.32, 0.06), 1);
    host.engine->ThreadCut({{2.7f, 0, 12}, {}}, {{2.7f, 0, 4}, {}}, 0.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float teeth = 0; // the thread itself rises by a thirtieth
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        const MillingHost::Point way = line.end - line.start;
        // A line counts as a tooth if it rises by more than a tenth of its length. The thread
        // rises by 0.5 / (2 * pi * 2.7), about 0.03, so its own edges stay well below that. The
        // heights select lines that begin near the top but don't end in the face.
        if (line.start.z > kTop - 0.2f && line.end.z < kTop - 0.01f && std::abs(way.z) > 0.1f * Length(way))
            teeth += std::abs(way.z);
    }
    EXPECT_LT(teeth, 0.5f);
}

/// The thread's root begins below the cone, which hangs over it with less than two nails' distances.
TEST(RenderedBoards, HaveNoTeethAtTheFootOfAConeWhereAThreadBegins)
{
    constexpr float kTop = 12;
    // The slope of the cone that the corners below describe: its radius falls from 3 at a height
    // of 7 to 1.2 at 12, which is 1.8 / 5 = 0.36. It has to be changed together with them, as the
    // check uses it to find the cone's surface.
    constexpr float kSlope = 0.36f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.12f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 3}, {7, 3}, {kTop, 1.2f}, {kTop, 0}}};
    cadcam::qd2dContour<float> profile;
    for (std::size_t i = 1; i < corners.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
    host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
    host.engine->SetTool(MakeThreadInsert(1.8, 1.6), 0);
    // The cone reaches the root's radius of 2.15 at a height of 12 - 0.95 / 0.36, about 9.36.
    // Above that the insert passes outside the stock, so the thread begins there and not at the
    // upper face.
    host.engine->ThreadCut({{2.15f, 0, 16.7f}, {}}, {{2.15f, 0, 2}, {}}, 2.75f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float teeth = 0; // the thread rises by a fifth
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        const MillingHost::Point way = line.end - line.start;
        // The radius of the cone at the line's height. At 10, for example, it is 1.2 + 0.36 * 2 =
        // 1.92, and lines that start within 0.1 of it are taken to lie on the cone. Well below the
        // cone's foot the formula gives more than the bar's radius of 3, so nothing matches there.
        const float radius = 1.2f + kSlope * (kTop - line.start.z);
        // The thread rises by 2.75 / (2 * pi * 2.15), about 0.2, so the limit of 0.4 is twice the
        // slope of its own edges. Steeper lines are steps, and it is their height that adds up.
        if (std::abs(std::hypot(line.start.x, line.start.y) - radius) < 0.1f && std::abs(way.z) > 0.4f * Length(way))
            teeth += std::abs(way.z);
    }
    EXPECT_LT(teeth, 0.5f);
}

/// Its fillet is smaller than nails show. The thread has no next turn there.
TEST(RenderedBoards, ShowTheFootOfANeckWhereAThreadEnds)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 3;
    constexpr float kFoot = 4;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.12f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(14, 4, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.2,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The first pass leaves 0.5 on the side and above the foot for the second. The third starts
    // where the second ends and goes outwards past the bar's radius of 4, so the neck ends in a
    // slope.
    host.engine->Cut(at(kRadius + 0.5f, 16), at(kRadius + 0.5f, kFoot + 0.5f));
    host.engine->Cut(at(kRadius, 16), at(kRadius, kFoot));
    host.engine->Cut(at(kRadius, kFoot), at(kRadius + 1.2f, kFoot - 2));
    host.engine->SetTool(MakeThreadInsert(1, 1.5), 1);
    // The thread stops 1.1 above the foot, less than half of its pitch of 2.75. The groove
    // therefore ends right beside the neck's foot.
    host.engine->ThreadCut({{2.15f, 0, 17}, {}}, {{2.15f, 0, kFoot + 1.1f}, {}}, 2.75f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Where the thread leaves only a narrow strip of the bar below the chamfer. Its root doesn't end the thin wedge above.
TEST(RenderedBoards, HaveAWholeEdgeAndNoPatchesOfTheBarInAChamferThatAThreadCrosses)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetStockCylinder(16, 4, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, 3, 16);
    host.engine->SetTool(MakeThreadInsert(0.75, 0.12), 1);
    host.engine->ThreadCut({{3.4f, 0, 19}, {}}, {{3.4f, 0, 6}, {}}, 1, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float patches = 0;
    // Adds up the area of triangles that have the stock's blue and lie in the chamfer. A slope of
    // 45 degrees has a normal that rises by 0.707, so 0.6 to 0.8 picks it out from the level face
    // and the upright sides. The cross product is twice a triangle's area, hence the half.
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        if (triangle.colors[0].blue == 1 && std::abs(face.z / Length(face) - 0.7f) < 0.1f)
            patches += Length(face) / 2;
    }
    EXPECT_LT(patches, 0.01f);
    // The search starts at the bar's radius, so if no line is found it stays at 4 and the upper
    // bound fails.
    float edge = 4; // the least radius of the chamfer's lower edge, which is at least 3.47
    // The chamfer's rim is at a radius of 3 and a height of 16, and it falls by 45 degrees. At
    // 15.52 it is 0.48 wider, so the radius is 3.48, in the middle of the accepted range from 3.46
    // to 3.5. The bounds on x and y select one stretch of the edge around the bar.
    for (const MillingHost::Point& place : renderer.lines | std::views::values | std::views::join |
                                               std::views::transform(&VerifierUtil::qdvRenderLine::start))
        if (place.x > -3.1f && place.x < -2.6f && place.y < 0 && std::abs(place.z - 15.52f) < 0.02f)
            edge = std::min(edge, std::hypot(place.x, place.y));
    EXPECT_GT(edge, 3.46f);
    EXPECT_LT(edge, 3.5f);
    // Selects lines that start in a sector from 2 to 2.4 radians just below the rim. The picture
    // may have none at all there, as the groove isn't meant to show before it is deep enough.
    const auto isBeforeThread = [](const VerifierUtil::qdvRenderLine& line) // where it is too shallow for nails
    {
        const float angle = std::atan2(line.start.y, line.start.x);
        return angle > 2 && angle < 2.4f && line.start.z > 15.4f && line.start.z < 15.9f;
    };
    EXPECT_TRUE(std::ranges::none_of(renderer.lines | std::views::values | std::views::join, isBeforeThread));
}

/// The flank between its root and the chamfer lies between two rows of nails for long stretches.
TEST(RenderedBoards, HaveASmoothBorderWhereAThreadLeavesAChamfer)
{
    constexpr float kTop = 8;
    constexpr float kRadius = 14;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, 12.5f, kTop);
    host.engine->SetTool(MakeThreadInsert(1.2, 0.09), 1);
    host.engine->ThreadCut({{13.08f, 0, kTop + 3}, {}}, {{13.08f, 0, -3}, {}}, 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float farthest = 0; // from where the flank meets the chamfer, which falls by the same amount all along
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const float angle = std::atan2(line.start.y, line.start.x);
            angle > -2.6f && angle < -1.8f && std::hypot(line.start.x, line.start.y) > 13.1f &&
            std::abs(line.start.z - 7.2f) < 0.1f)
            farthest = std::max(farthest, std::abs(line.start.z - 6.867f + 0.151f * angle));
    // The expected border falls by 0.151 for each radian. The thread itself falls by 1.5 / (2 *
    // pi) = 0.239, and a flank of 30 degrees that meets a bevel of 45 degrees passes on 1 / (1 +
    // 0.577) of that. At -2.2 radians, for instance, the border is at 6.867 + 0.332 = 7.199. A new
    // pitch or another insert needs new constants.
    EXPECT_LT(farthest, 0.01f);
}

/// The notch that it leaves in the bevel begins just below the rim, or its root is narrower than the nails' distance
/// there.
TEST(RenderedBoards, HaveARoundRimWhereAThreadBegins)
{
    constexpr float kTop = 8;
    struct Case
    {
        float nails;
        float radius;
        float rim;
        float root;
        float start;
        float pitch;
    };
    // In the first case the root is 0.08 outside the rim, so the notch begins that much below the
    // face and the rim stays whole. In the others it is 0.05 and 0.07 inside, and the thread cuts
    // through the rim.
    for (const auto& [nails, radius, rim, root, start, pitch] :
        {Case{0.25f, 7, 6, 6.08f, 11, 1.5f}, {0.1f, 5, 4.6f, 4.55f, 10, 2.4f}, {0.2f, 6, 5, 4.93f, 12, 1.75f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, nails, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(kTop, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        TurnBevel(host, rim, kTop);
        host.engine->SetTool(MakeThreadInsert(1.1, 0.22), 1);
        host.engine->ThreadCut({{root, 0, start}, {}}, {{root, 0, -3}, {}}, pitch, 0, true);
        Renderer renderer;
        host.engine->Render(&renderer);
        // The starting values lie beyond what a bar of these cases can give, as the largest radius
        // is 7. If no line is found in the face, both checks fail.
        float least = 9;
        float most = 0;
        // The height is compared exactly, which selects lines that start in the face itself and
        // none just below it. A height that a float can't hold exactly may need a tolerance here.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z == kTop)
            {
                const float place = std::hypot(line.start.x, line.start.y);
                least = std::min(least, place), most = std::max(most, place);
            }
        // The innermost edge in the face is the rim or, where the thread cuts deeper, its root.
        // The cases expect 6, 4.55 and 4.93, while the outermost must be the rim in all of them.
        EXPECT_NEAR(least, std::min(rim, root), 0.02f);
        EXPECT_NEAR(most, rim, 0.02f);
    }
}

/// It fades in a bevel at the neck's foot, which becomes narrow there.
void TurnThreadAtNeck(MillingHost& host, float start)
{
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    host.engine->SetStockCylinder(14, 13.5f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(MillingHost::kMetric, Holder::InsertType::Diamond)}, 2.0, 0.4,
            6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->Cut(at(12.4f, 16), at(12.4f, 9.667f));
    // The pass moves outwards by 3.166 while it sinks by 3.167, a bevel of 45 degrees that begins
    // where the neck's pass ended. The end at 15.566 is beyond the bar's 13.5, so the tool leaves
    // the stock.
    host.engine->Cut(at(12.4f, 9.667f), at(15.566f, 6.5f));
    host.engine->SetTool(MakeThreadInsert(1.6, 0.24), 1);
    // The start is a height within the bar, whose top is at 14, and it also sets the angle of the
    // thread. The callers pass 9 and 10, which differ by half of the pitch, so their threads are
    // turned by 180 degrees against each other.
    host.engine->ThreadCut({{12.27f, 0, start}, {}}, {{12.27f, 0, -5}, {}}, 2, 0, true);
}

// The thread starts at 9, lower than the 9.667 where the neck turns into the bevel, so its first
// turn is cut beside the neck's foot.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfANeckWhereAThreadFades)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    TurnThreadAtNeck(host, 9);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// The small fillet at the neck's foot doesn't cut it off.
TEST(RenderedBoards, HaveAThreadUpToWhereItFadesAtTheFootOfANeck)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
    TurnThreadAtNeck(host, 10);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of its edges in the bevel, and of the bevel's lower one
    // The window takes in the bevel, which reaches the bar's surface 1.1 below the neck's foot.
    // For scale, a circle around the bar is about 78 long at the neck and about 85 at the surface,
    // so losing a good part of one edge brings the sum below the bound.
    for (const VerifierUtil::qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::hypot(line.start.x, line.start.y) > 12.2f && line.start.z > 8.1f)
            length += Length(line.end - line.start);
    EXPECT_GT(length, 155);
}

/// It leaves only a narrow strip of the bevel below the rim.
TEST(RenderedBoards, HaveAWholeRimWhereAMilledThreadRunsOutThroughABevel)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr float kRadius = 6.2f;
    MillingHost host({0, 0, 0}, {18, 18, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10.2, 40), 0);
    host.engine->Cut(host.At(9, 9, 20), host.At(9, 9, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 14, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    // The mill's tip is flat with a radius of 0.1, and its flank stands at 45 degrees. With the
    // tip at 12 - 6.2 + 0.1 = 5.9, the flank is 6.1 wider at the upper face, which gives the rim
    // the radius of 6.2.
    host.engine->Cut(host.At(9, 9, 20), host.At(9, 9, kTop - kRadius + 0.1f));
    // The outline of the cutter has the radius first and the height second. It runs from the axis
    // at the bottom up past one tooth, whose tip is at 4, and along the shank back to the axis.
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74}, {2.7, 30}, {0, 30}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    // The cutter circles at a distance of 2, so its tooth reaches a radius of 6. Five turns rise
    // by 8.75, or 1.75 each. At the end the tooth is above the face, and the root crosses the
    // bevel 0.2 below the rim, which leaves a strip lower than the nails' distance of 0.3.
    host.engine->CircularSweepCut(host.At(11, 9, 4), 5 * 360, {9, 9, 4}, {0, 0, 1}, 8.75f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    // The search begins at the rim's own radius and can only go down. Lines of the block's outer
    // border also lie in the face, but they are 9 or more from the axis and don't affect the
    // minimum. A notch in the rim does.
    float least = kRadius;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z == kTop)
            least = std::min(least, std::hypot(line.start.x - 9, line.start.y - 9));
    EXPECT_GT(least, kRadius - 0.05f);
}

/// There its notch in the bevel is too narrow for nails.
TEST(RenderedBoards, HaveNoHooksWhereMilledThreadsBeginInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 29.5f;
    MillingHost host({0, 0, 0}, {56, 56, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Three teeth stand 1.75 apart, which equals the rise in one turn. The single turn made below
    // therefore cuts three turns of the thread at once, and the two dimensions must stay equal for
    // the grooves to join.
    const std::array<cadcam::qdTPoint2d<double>, 13> teeth{{{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74},
        {4, 2.51}, {4, 2.73}, {2.7, 3.49}, {4, 4.26}, {4, 4.48}, {2.7, 5.24}, {2.7, 50}, {0, 50}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(teeth, kMetric);
    const std::array<cadcam::qdTPoint2d<float>, 4> holes{{{14, 14}, {42, 14}, {14, 42}, {42, 42}}};
    for (const auto& [x, y] : holes)
    {
        host.engine->SetTool(host.MakeEndMill(10.2, 80), 0);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, -1));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 14, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, kTop - 6.1f));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
            2);
        // After the turn the uppermost tooth has its tip between 29.01 and 29.23. The bevel runs
        // from 28.4 at the bore's radius of 5.1 to 29.5 at the rim, so the thread lies in the
        // bevel there and doesn't reach the face.
        host.engine->CircularSweepCut(host.At(x + 2, y, 23), 360, {x, y, 23}, {0, 0, 1}, 1.75f, 0);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0; // towards the bores and away from them
    // Every line is held against all four holes. They are 28 apart and the window is 6.15 wide, so
    // a line can count for one of them at most. That width also leaves out the rim at 6.2. The
    // bound of 10 is for the four holes together.
    for (const auto& [x, y] : holes)
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        {
            const float start = std::hypot(line.start.x - x, line.start.y - y);
            const float end = std::hypot(line.end.x - x, line.end.y - y);
            if (std::max(start, end) < 6.15f && line.start.z > kTop - 1 && line.start.z < kTop - 0.05f)
                way += std::abs(end - start);
        }
    EXPECT_LT(way, 10);
}

/// The last teeth of the mill go beyond the rim.
TEST(RenderedBoards, HaveNoCrumbsWhereMilledThreadsEndInCountersinks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 48;
    MillingHost host({30, 0, 24}, {60, 34, kTop}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16.5, 80), 0);
    host.engine->Cut(host.At(45, 17, 60), host.At(45, 17, 34));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 24, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(45, 17, 60), host.At(45, 17, kTop - 9.1f));
    std::vector<cadcam::qdTPoint2d<double>> teeth{{0, 0}};
    // Adds four teeth, each 1.5 above the last, from the lowest upwards. The points have to follow
    // the outline in order, since the shank and the way back to the axis are appended after them.
    // The last tooth ends at 1.46 + 4.5 = 5.96.
    for (int i = 0; i < 4; ++i)
        for (const auto& [x, y] : {std::pair(4.9, 0.0), {6.0, 0.635}, {6.0, 0.825}, {4.9, 1.46}})
            teeth.push_back({x, y + 1.5 * i});
    teeth.insert(teeth.end(), {{4.9, 50}, {0, 50}});
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(teeth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    // Six turns rise by 9, which is 1.5 each like the distance of the teeth. At the end the
    // uppermost tooth has its tip at 44 + 4.5 + 0.635 = 49.135 and so above the face at 48. The
    // thread's radius is 3 + 6 = 9, just inside the rim at 9.2.
    host.engine->CircularSweepCut(host.At(48, 17, 35), 6 * 360, {45, 17, 35}, {0, 0, 1}, 9, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of lines across the countersink
    // Lines that rise by more than a fifth of their length run across the countersink. The rim and
    // the thread's own gentle edges stay below that, so what adds up is mostly the borders of
    // crumbs.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z > kTop - 1 && std::abs(line.end.z - line.start.z) > 0.2f * Length(line.end - line.start))
            length += Length(line.end - line.start);
    EXPECT_LT(length, 2);
}

/// The floor is as steep as the thread's flank, and just below it.
TEST(RenderedBoards, HaveNoStepsWhereMilledThreadsBeginInDrilledFloors)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {110, 60, 49.6f}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Makes a cutter by revolving an outline and puts it into the given slot. The same helper
    // serves for the drill and the thread mill, and the tool it sets stays in use until the next
    // call.
    const auto use = [&](const std::vector<cadcam::qdTPoint2d<double>>& outline, int tool)
    {
        const auto cutter = cadcam::MakeRevolvedSolidFromPoints(outline, kMetric);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
            tool);
    };
    constexpr std::array<float, 3> kHoles{25, 55, 85};
    // The drill's tip rises by 4.957 over a radius of 8.25, about 31 degrees, while the flank of
    // the mill's tooth rises by 0.65 over 1.125, about 30. The two surfaces are thus nearly
    // parallel.
    use({{0, 0}, {8.25, 4.957}, {8.25, 80}, {0, 80}}, 0);
    for (const float x : kHoles)
        host.engine->Cut(host.At(x, 30, 60), host.At(x, 30, 31.6f));
    use({{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}, 1);
    for (const float x : kHoles)
        host.engine->CircularSweepCut(host.At(x + 3, 30, 34.6f), 3 * 360, {x, 30, 34.6f}, {0, 0, 1}, 4.5f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto getRadius = [&](const auto& place)
    {
        const auto getDistance = [&](float x) { return std::hypot(place.x - x, place.y - 30); };
        // The inner search finds the hole whose axis is nearest to the place, and the outer call
        // gives the distance from it. One sum can so cover all three holes without telling their
        // lines apart.
        return getDistance(std::ranges::min(kHoles, {}, getDistance));
    };
    float way = 0; // of the flank's border towards the bores and away from them
    // The drill's cone meets the bore's wall at 31.6 + 4.957 = 36.557. The window begins just
    // above that and is 0.2 high, and both ends of a line must be in it.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::min(line.start.z, line.end.z) > 36.6f && std::max(line.start.z, line.end.z) < 36.8f)
            way += std::abs(getRadius(line.end) - getRadius(line.start));
    EXPECT_LT(way, 1);
}

/// The mill comes on half a circle around an axis of its own, and its teeth leave a strip of wall that is narrower than
/// the nails' distance.
TEST(RenderedBoards, HaveEvenBordersWhereThreadMillsComeOnArcs)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kPi = std::numbers::pi_v<float>;
    constexpr float kFloor = 2;
    struct Hole
    {
        float hand;
        float end; // of the drill's tip: the thread begins in the floor, or above it
    };
    // Either hand is tried with two depths. With the tip at 2 the cone ends at 6.957, within the
    // block, so the thread begins in the floor. At -8 the whole cone is below the block and leaves
    // a plain bore.
    for (const auto& [hand, end] : {Hole{1, kFloor}, {-1, kFloor}, {1, -8}, {-1, -8}})
    {
        MillingHost host({0, 0, 0}, {24, 24, 12}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto use = [&](const std::vector<cadcam::qdTPoint2d<double>>& outline, int tool)
        {
            const auto cutter = cadcam::MakeRevolvedSolidFromPoints(outline, kMetric);
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                    cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                    cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
                tool);
        };
        use({{0, 0}, {8.25, 4.957}, {8.25, 80}, {0, 80}}, 0);
        host.engine->Cut(host.At(12, 12, 60), host.At(12, 12, end));
        use({{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}, 1);
        MillingHost::Point last{12, 12, kFloor + 3.25f};
        // Moves on from where the last move ended and remembers the new place. The calls have to
        // come in the order of the path, as each of them depends on the one before.
        const auto go = [&](const MillingHost::Point& next)
        {
            host.engine->Cut(host.At(last.x, last.y, last.z), host.At(next.x, next.y, next.z));
            last = next;
        };
        // Half a circle of radius 1.5 around 13.5 leads from the bore's axis to x = 15. It rises
        // by 20 * 0.0375 = 0.75 to 6, which is half of the pitch for half a turn, so the thread
        // goes on evenly from there.
        for (int i = 1; i <= 20; ++i)
            go({13.5f - 1.5f * std::cos(i * kPi / 20), 12 - hand * 1.5f * std::sin(i * kPi / 20),
                kFloor + 3.25f + 0.0375f * i});
        // Starts at the place and in the direction in which the arc ended. Steps of 6 degrees make
        // two turns around the bore's axis, and 120 * 0.025 = 3 gives a pitch of 1.5. The sign of
        // the hand mirrors both parts in y, and they must keep opposite signs to join smoothly.
        for (int i = 1; i <= 120; ++i)
            go({12 + 3 * std::cos(i * kPi / 30), 12 + hand * 3 * std::sin(i * kPi / 30), kFloor + 4 + 0.025f * i});
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0; // of lines across the border
        // The window is a narrow band of heights around the upper border of the first turn. Lines
        // steeper than 0.3 of their length cross that border instead of following it.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [low, high] = std::minmax(line.start.z, line.end.z);
                low > kFloor && high > kFloor + 4.2f && high < kFloor + 4.9f &&
                high - low > 0.3f * Length(line.end - line.start))
                length += Length(line.end - line.start);
        EXPECT_LT(length, 1) << hand << ' ' << end;
    }
}

/// The mill climbs by a quarter of its way there, so its corners leave roundings nearly as wide as the nails' distance.
TEST(RenderedBoards, HaveWholeEdgesAlongRootsWhereThreadMillsLeave)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kBend = 2.05f; // radius of its way
    constexpr float kRadius = 8;
    constexpr int kFirst = 20; // hundredths of the angle
    constexpr int kEnd = 110;
    for (const float precision : {0.19f, 0.2f, 0.21f})
    {
        MillingHost host({0, 0, 0}, {26, 26, 9}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(20.75f, 20), 0);
        host.engine->Cut(host.At(12, 12, 20), host.At(12, 12, -1));
        const std::vector<cadcam::qdTPoint2d<double>> tooth{
            {0, 0}, {5.75, 0}, {kRadius, 1.3}, {kRadius, 1.675}, {5.75, 2.975}, {5.75, 50}, {0, 50}};
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric)), kMetric),
            1);
        // The cutter starts 4.1 beside the bore's axis and ends on it after half a circle. Its
        // radius of 8 clears the bore's 10.375 there, so it has left the wall. It climbs by 1.5 on
        // a way of pi * 2.05 = 6.44.
        host.engine->CircularSweepCut(host.At(12 + 2 * kBend, 12, 3), 180, {12 + kBend, 12, 3}, {0, 0, 1}, 1.5f, 0);
        Renderer renderer;
        host.engine->Render(&renderer);
        // Holds the hundredths of a radian at which an edge is drawn. As a set it counts a place
        // once even if several lines cover it, so its size tells how much of the range is shown.
        std::set<int> shown;
        const auto getAngle = [](const auto& place) { return 100 * std::atan2(place.y - 12, place.x - 12 - kBend); };
        const auto isAtRoot = [](const auto& place)
        { return std::abs(std::hypot(place.x - 12 - kBend, place.y - 12) - kBend - kRadius) < 0.05f; };
        // The angles are passed to minmax as a list, which returns copies. With two separate
        // arguments it would return references to temporaries that are gone before the condition
        // is read. The limit on the height grows by 1.5 / (100 * pi) = 0.0048 for each hundredth
        // and passes between the tooth's corners, which start at 4.3 and 4.675, so the lower edge
        // alone counts.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [first, last] = std::minmax({getAngle(line.start), getAngle(line.end)});
                isAtRoot(line.start) && isAtRoot(line.end) && line.start.z < 4.5f + 0.0048f * first)
                for (int i = std::max(kFirst, static_cast<int>(std::ceil(first))); i < std::min(last, float{kEnd}); ++i)
                    shown.insert(i);
        // Each hundredth from 20 up to 109 must be covered, 90 in all. A line from 30.4 to 33.2
        // adds 31, 32 and 33, and one that goes on from 33.2 begins with 34, so lines that join
        // leave no gap.
        EXPECT_EQ(shown.size(), kEnd - kFirst) << precision;
    }
}

/// Below a bevel the crest is narrower than the nails' distance for half a turn.
TEST(RenderedBoards, HaveWholeCrestsWhereMilledThreadsBeginInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 10.9f;
    constexpr float kFoot = 12.9f; // of the bevel
    MillingHost host({-14, -14, 4}, {14, 14, 14}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    host.engine->Cut(host.At(0, 0, 20), host.At(0, 0, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 30, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    // The tip has a radius of 1 here, so at 12.9 + 1 - 10.9 = 3 the flank reaches the bore's
    // radius of 10.9 at a height of 12.9. The bevel starts there, and a different tip needs a
    // different offset.
    host.engine->Cut(host.At(0, 0, 30), host.At(0, 0, kFoot + 1 - kRadius));
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {6.5, 0}, {8, 0.866}, {8, 1.116}, {6.5, 1.982}, {6.5, 40}, {0, 40}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        2);
    // Eight turns rise by 16, a pitch of 2, from below the block to above it. The tooth reaches a
    // radius of 4 + 8 = 12, which is also that of the bevel at the upper face.
    host.engine->CircularSweepCut(host.At(4, 0, 1), 8 * 360, {0, 0, 1}, {0, 0, 1}, 16, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0; // of the bevel's foot
    // Both ends must be within 0.02 of the foot's height, so edges of the thread that merely cross
    // it don't count. The foot would be a circle of about 68 without the thread, and what is left
    // of it are the stretches where a crest meets the bevel.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::abs(line.start.z - kFoot) < 0.02f && std::abs(line.end.z - kFoot) < 0.02f)
            length += Length(line.end - line.start);
    EXPECT_GT(length, 18);
}

/// Its root is narrower there than the nails' distance, and only the flanks tell where it is.
TEST(RenderedBoards, HaveWholeGroovesWhereMilledThreadsOfBoltsEndInBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr int kFirst = -300; // hundredths of the angle
    constexpr int kEnd = -135;
    for (const float precision : {0.24f, 0.25f, 0.26f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        const std::array<cadcam::qdTPoint2d<float>, 5> corners{{{0, 0}, {0, 8}, {kTop - 1, 8}, {kTop, 7}, {kTop, 0}}};
        cadcam::qd2dContour<float> profile;
        for (std::size_t i = 1; i < corners.size(); ++i)
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(corners[i - 1], corners[i]));
        host.engine->SetStockRevolved(profile, VerifierUtil::Z_AXIS, {}, {});
        const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
            {{0, 0}, {4.875, 0}, {6, 0.65}, {6, 0.837}, {4.875, 1.487}, {4.875, 50}, {0, 50}}};
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric)), kMetric),
            0);
        // The cutter circles outside the bar, and its tooth reaches in to 13.08 - 6 = 7.08. That
        // is 0.08 outside the rim, so the root ends in the bevel at 11.92. Fourteen turns rise by
        // 21, which is a pitch of 1.5.
        host.engine->CircularSweepCut(host.At(13.08f, 0, -8), 14 * 360, {0, 0, -8}, {0, 0, 1}, 21, 0);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<int> shown;
        const auto getAngle = [](const auto& place) { return 100 * std::atan2(place.y, place.x); };
        const auto isAtRoot = [](const auto& place)
        { return std::hypot(place.x, place.y) < 7.15f && place.z > kTop - 1 && place.z < kTop - 0.01f; };
        // Marks the hundredths of the angle from -300 up to -136 that the root's edges cover. The
        // list form of minmax is needed here too, as the angles are temporaries. The window ends
        // 0.01 below the face to leave out the rim.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto [first, last] = std::minmax({getAngle(line.start), getAngle(line.end)});
                isAtRoot(line.start) && isAtRoot(line.end))
                for (int i = std::max(kFirst, static_cast<int>(std::ceil(first))); i < std::min(last, float{kEnd}); ++i)
                    shown.insert(i);
        EXPECT_EQ(shown.size(), kEnd - kFirst) << precision;
    }
}

/// The moves' places are rounded as in programs.
TEST(RenderedBoards, HaveNoTeethWhereThreadsOfShortMovesBeginInLeaningBevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 6.2f; // of the bevel at the axis' start
    const MillingHost::Point top{12, 12, 9};
    const MillingHost::Point axis{0, -0.5f, std::sqrt(0.75f)};
    // Together with x this spans the plane across the bore. It has length 1 and is square to the
    // axis, as -0.5 * 0.866 + 0.866 * 0.5 = 0, so the path below is a true circle.
    const MillingHost::Point aside{0, axis.z, 0.5f};
    const auto turn = MATH::Quaternion<float>::FromDirection(axis, 0);
    MillingHost host({0, 0, 0}, {24, 24, 12}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto plunge = [&](float depth) { host.engine->Cut({top + axis * 20.0f, turn}, {top - axis * depth, turn}); };
    host.engine->SetTool(host.MakeEndMill(10.2, 40), 0);
    plunge(20);
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74}, {2.7, 30}, {0, 30}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
        1);
    // Sixty steps make a turn with a radius of 2 and climb by 1.75 along the axis. The path starts
    // 7 below the upper end and is 3.5 above it after 360 steps. Each coordinate is rounded to a
    // thousandth, so the short moves deviate a little from the helix.
    const auto getPlace = [&](int step)
    {
        const float angle = step * std::numbers::pi_v<float> / 30;
        const auto place = top + MillingHost::Point{2 * std::cos(angle), 0, 0} + aside * (2 * std::sin(angle)) +
                           axis * (step * 1.75f / 60 - 7);
        const auto round = [](float value) { return std::round(value * 1000) / 1000; };
        return MillingHost::Point{round(place.x), round(place.y), round(place.z)};
    };
    for (int step = 0; step < 360; ++step)
        host.engine->Cut({getPlace(step), turn}, {getPlace(step + 1), turn});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 20, cadcam::qdCornerRadiusType::None, kMetric),
        2);
    // The bevel is cut after the thread. With a flat tip of radius 0.1, a depth of 6.1 gives the
    // bevel a radius of 6.2 at the axis' start.
    plunge(kRadius - 0.1f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0; // off the bevel
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
    {
        // Tells how far a place is above the bevel, measured along the axis. It is 0 on the bevel:
        // at a height of -1 the distance from the axis is 5.2 there, and -1 + 6.2 - 5.2 = 0.
        const auto getHeight = [&](const MillingHost::Point& place)
        {
            const float height = Dot(place - top, axis);
            return height + kRadius - Length(place - top - axis * height);
        };
        const float start = getHeight(line.start);
        const float end = getHeight(line.end);
        // Both ends must be within 0.1 of the bevel, so edges that go down into the groove are
        // left out. What adds up is how far lines in the bevel leave it and come back.
        if (std::max(std::abs(start), std::abs(end)) < 0.1f)
            way += std::abs(end - start);
    }
    EXPECT_LT(way, 0.9f);
}

/// Nails miss it here and there.
TEST(RenderedBoards, HaveNoGapsInTheRootOfAThreadThatIsNarrowerThanTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRoot = 4.4f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(12, 5.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.001, Insert::Parameters{20, 0.185, 5, 9, 30}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(16), at(-4), 1.5f, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    // The window begins within 0.1 of the root and stays 2 away from both ends of the bar, more
    // than a pitch. Edges along a whole root keep their radius and add almost nothing, while the
    // end of a gap leads up the flanks and adds its height.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                radius < kRoot + 0.1f && line.start.z > 2 && line.start.z < 10)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 1);
}

/// Nails across miss the strip of the root that is left below the face.
TEST(RenderedBoards, HaveNoTeethWhereTheRootOfAThreadEndsInAFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kTop = 12;
    constexpr float kRoot = 8.5f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(kTop, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::B, 0.05, Insert::Parameters{20, 0.4, 5, 9, 20}),
        0);
    const auto at = [](float z) -> MATH::Frame<float> {
        return {{kRoot, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    host.engine->ThreadCut(at(kTop + 5), at(3), 2, 0, true);
    Renderer renderer;
    host.engine->Render(&renderer);
    float way = 0;
    // Takes the lines that start in the uppermost 0.1 and within 0.4 of the root's radius. A
    // border that comes in to the root and goes out again adds 0.8, and the bound leaves some room
    // above that but not for a row of teeth.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x, line.start.y);
                line.start.z > kTop - 0.1f && radius < kRoot + 0.4f)
                way += std::abs(std::hypot(line.end.x, line.end.y) - radius);
    EXPECT_LT(way, 2.2f);
}
} // namespace
