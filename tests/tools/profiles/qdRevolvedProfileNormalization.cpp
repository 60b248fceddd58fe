#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "geometry2d/qd2dLine.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Points = std::vector<qdTPoint2d<double>>;
using Contour = qd2dContour<double>;

constexpr double kTolerance = 1e-5;

Contour MakeProfile(const Points& points)
{
    Contour profile;
    for (std::size_t i = 1; i < points.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
    return profile;
}

Points GetPoints(const Contour& profile)
{
    if (profile.IsEmpty())
        return {};
    EXPECT_TRUE(profile.IsValid(0));
    Points points{profile.GetStartPoint()};
    for (const auto& element : profile.GetElements())
        points.push_back(element->GetEndPoint());
    return points;
}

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
} // namespace
