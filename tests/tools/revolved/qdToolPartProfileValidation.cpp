#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "tests/tools/GetErrors.h"
#include "tools/revolved/qdArborValidation.h"
#include "tools/revolved/qdHolderValidation.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Points = std::vector<qdTPoint2d<double>>;
using Errors = std::vector<std::uint32_t>;

qd2dContour<double> MakeProfile(const Points& points)
{
    qd2dContour<double> profile;
    for (std::size_t i = 1; i < points.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
    return profile;
}

TEST(qdToolPartProfileValidation, KeepsProfilesRightOfTheAxis)
{
    const auto good = MakeProfile({{0, 0}, {5, 0}, {5, 10}, {-1e-7, 10}});
    const auto bad = MakeProfile({{5, 0}, {-0.5, 3}, {5, 10}});
    EXPECT_EQ(GetErrors([&] { qdHolderValidation().Validate(good); }), Errors());
    EXPECT_EQ(GetErrors([&] { qdHolderValidation().Validate(bad); }), Errors{2209});
    EXPECT_EQ(GetErrors([&] { qdArborValidation().Validate(bad); }), Errors{2208});
    EXPECT_EQ(GetErrors([&] { qdArborValidation().Validate({}); }), Errors());
}
} // namespace
