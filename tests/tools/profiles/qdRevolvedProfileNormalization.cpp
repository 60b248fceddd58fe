#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "geometry2d/qd2dArc.h"
#include "platform/qdDebugOutput.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileValidation.h"

#include <numbers>

namespace
{
TEST(ToNormedProfile, RunsFromTheAxisUpToTheAxisOrRound)
{
    const Points kBlock{{0, 0}, {5, 0}, {5, 10}, {0, 10}};
    const struct
    {
        const char* name;
        Points given, normed;
    } cases[] = {
        {"empty", {}, {}},
        {"closed along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, kBlock},
        {"clockwise", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, kBlock},
        {"not up to the axis", {{3, 0}, {5, 0}, {5, 10}, {3, 10}}, kBlock},
        {"one line", {{5, 0}, {5, 10}}, kBlock},
        {"one falling line", {{5, 10}, {5, 0}}, kBlock},
        {"nearly at the axis", {{4e-6, 0}, {5, 4e-6}, {5, 10}, {-4e-6, 10}}, {{0, 0}, {5, 4e-6}, {5, 10}, {0, 10}}},
        {"ends at one height", {{3, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}},
            {{2, 0}, {3, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}},
        {"across the axis", {{-2, 0}, {5, 0}, {5, 10}, {-2, 10}, {-2, 0}}, kBlock},
        {"a ring", {{3, 10}, {5, 10}, {5, 0}, {3, 0}, {3, 10}}, {{3, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 0}}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(
            GetPoints(qdRevolvedProfileNormalization::ToNormedProfile(MakeProfile(c.given), kTolerance)), c.normed)
            << c.name;
}

TEST(ToNormedProfile, KeepsArcs)
{
    const auto tip = misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 5}, 5, 270, 90);
    Contour ball;
    ball.AddGeometry(tip);
    ball.AddGeometry(MakeProfileLine({5, 5}, {5, 20}));
    ball.Reverse();

    const Contour normed = qdRevolvedProfileNormalization::ToNormedProfile(ball, kTolerance);
    ExpectPoints(normed, {{0, 0}, {5, 5}, {5, 20}, {0, 20}}, "ball mill");
    EXPECT_DOUBLE_EQ(normed.GetElements().front()->GetLength(), 2.5 * std::numbers::pi);
    EXPECT_EQ(ball.GetStartPoint(), (qdTPoint2d<double>{5, 20})) << "the argument changed";
}

/// However the outline is drawn, the same ring comes out.
TEST(ToNormedProfile, TakesOutlinesDrawnAnyWay)
{
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round)
    {
        const Contour ring = MakeStar(random, {20, 0});
        Contour drawn = ring;
        auto& elements = drawn.GetElements();
        elements.splice(elements.end(), elements, elements.begin(), std::next(elements.begin(), random() % 10));
        if (round % 2)
            drawn.Reverse();
        if (round % 3 == 0)
            (*std::next(elements.begin(), random() % 10))->Reverse();

        const Contour normed = qdRevolvedProfileNormalization::ToNormedProfile(drawn, kTolerance);
        EXPECT_TRUE(qdRevolvedProfileValidation::IsNormalized(normed, kTolerance));
        EXPECT_NEAR(GetArea(normed), GetArea(ring), 1e-9);
    }
}

TEST(Normalize, TellsOfProfilesThatCrossThemselves)
{
    std::wstring output;
    const auto oldSink = platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    Contour eight = MakeProfile({{1, 0}, {5, 10}, {5, 0}, {1, 10}, {1, 0}});
    EXPECT_FALSE(qdRevolvedProfileNormalization::Normalize(eight, kTolerance));
    Contour flat = MakeProfile({{0, 0}, {5, 0}});
    qdRevolvedProfileNormalization::Normalize(flat, kTolerance);
    platform::SetDebugOutputSink(oldSink);
    EXPECT_EQ(output, L"cadcam::qdRevolvedProfileNormalization::Normalize:\t"
                      L"Warning: input profile is self intersecting !!\n"
                      L"cadcam::qdRevolvedProfileNormalization::Normalize:\t"
                      L"Warning: returning self intersecting profile !!\n"
                      L"cadcam::qdRevolvedProfileNormalization::NormalizeProfile:\t"
                      L"Warning: degenerated input profile with size below tolerance !!\n");
}
} // namespace
