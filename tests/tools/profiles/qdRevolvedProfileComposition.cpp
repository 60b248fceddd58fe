#include "tools/profiles/qdRevolvedProfileComposition.h"

#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/qd2dArc.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"

namespace
{
using namespace qdRevolvedProfileComposition;
using qdRevolvedProfileNormalization::AddProfile;

const Points kShaft{{0, 0}, {5, 0}, {5, 10}, {0, 10}};

TEST(AddProfile, OutlinesTheUnion)
{
    const struct
    {
        const char* name;
        Points first, second;
        Points outline;
    } cases[] = {
        {"above", kShaft, {{0, 12}, {3, 12}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"below", {{0, 12}, {3, 12}, {3, 20}, {0, 20}}, kShaft,
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"standing on it", kShaft, {{0, 10}, {3, 10}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 20}, {0, 20}}},
        {"overlapping", kShaft, {{0, 5}, {8, 5}, {8, 20}, {0, 20}}, {{0, 0}, {5, 0}, {5, 5}, {8, 5}, {8, 20}, {0, 20}}},
        {"within it", kShaft, {{0, 5}, {3, 5}, {3, 8}, {0, 8}}, kShaft},
        {"a ring round it", kShaft, {{4, 2}, {7, 2}, {7, 4}, {4, 4}, {4, 2}},
            {{0, 0}, {5, 0}, {5, 2}, {7, 2}, {7, 4}, {5, 4}, {5, 10}, {0, 10}}},
        {"a ring standing on it", kShaft, {{3, 10}, {5, 10}, {5, 12}, {3, 12}, {3, 10}},
            {{0, 0}, {5, 0}, {5, 12}, {3, 12}, {3, 10}, {0, 10}}},
        {"a ring on a ring", {{2, 0}, {4, 0}, {4, 1}, {2, 1}, {2, 0}}, {{2, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 1}},
            {{2, 0}, {4, 0}, {4, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 0}}},
    };
    for (const auto& c : cases)
    {
        Contour composite;
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.first), kTolerance));
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.second), kTolerance)) << c.name;
        ExpectPoints(composite, c.outline, c.name);
    }
}

TEST(AddProfile, CoversWhatEitherProfileCovers)
{
    std::mt19937 random(1);
    for (int round = 0; round < 100; ++round)
    {
        const Contour first = MakeStar(random, {20, 0});
        const Contour second = MakeStar(random, {22, 3});
        double area = 0;
        for (const Contour& outline : BooleanOperation({first}, {second}, BooleanOperationType::Union, kTolerance))
            area -= std::min(0., GetArea(outline)); // without holes
        Contour composite;
        AddProfile(composite, first, kTolerance);
        EXPECT_TRUE(AddProfile(composite, second, kTolerance));
        EXPECT_NEAR(GetArea(composite), area, 1e-4);
    }
}

TEST(AddProfile, KeepsTheTipOfABallMill)
{
    Contour composite;
    composite.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 5}, 5, 270, 90));
    composite.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(qdTPoint2d<double>{5, 5}, qdTPoint2d<double>{5, 20}));
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{5, 20}, {5, 40}}), kTolerance));
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{8, 40}, {8, 50}}), kTolerance));
    EXPECT_TRUE(AddProfile(composite, MakeProfile({{6, 30}, {6, 35}}), kTolerance));
    ExpectPoints(composite, {{0, 0}, {5, 5}, {5, 30}, {6, 30}, {6, 35}, {5, 35}, {5, 40}, {8, 40}, {8, 50}, {0, 50}},
        "ball mill");
    EXPECT_NEAR(composite.GetElements().front()->GetLength(), 2.5 * std::numbers::pi, 1e-9);
}

TEST(AddProfile, LeavesItsArgumentAlone)
{
    const Contour falling = MakeProfile({{5, 10}, {5, 0}});
    Contour composite;
    EXPECT_TRUE(AddProfile(composite, falling, kTolerance));
    EXPECT_EQ(GetPoints(falling), (Points{{5, 10}, {5, 0}}));
}

TEST(AddToCompositeProfile, KeepsPiecesThatDoNotFit)
{
    const Points kInner{{1, 0}, {2, 0}, {2, 4}, {1, 4}, {1, 0}};
    const Points kOuter{{3, 0}, {4, 0}, {4, 4}, {3, 4}, {3, 0}};
    const Points kTouching{{2, 2}, {3, 1}, {3, 3}, {2, 2}}; // its tip meets the inner ring's side
    const struct
    {
        const char* name;
        Points first, second;
        double start; ///< the piece nearer to the axis comes first
    } cases[] = {
        {"outwards", kInner, kOuter, 1},
        {"inwards", kOuter, kInner, 1},
        {"touching in one point", kInner, kTouching, 1},
    };
    for (const auto& c : cases)
    {
        const Contour first = MakeProfile(c.first);
        const Contour second = MakeProfile(c.second);
        Contour composite = first;
        EXPECT_FALSE(AddToCompositeProfile(composite, second, kTolerance)) << c.name;
        EXPECT_NEAR(composite.GetLength(), first.GetLength() + second.GetLength(), 1e-9) << c.name;
        EXPECT_EQ(composite.GetStartPoint().x, c.start) << c.name;
    }
}
} // namespace
