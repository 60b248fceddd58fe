/*
 * Checks the validators that inspect the profile of a holder, arbor, cutting or non-cutting part.
 * Each call to Validate runs through GetErrors, which yields the error codes, or an empty list if
 * the profile is accepted.
 */
#include "tools/revolved/qdToolPartProfileValidation.h"
#include "tests/tools/GetErrors.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Errors = std::vector<std::uint32_t>;

TEST(qdToolPartProfileValidation, KeepsProfilesRightOfTheAxis)
{
    // The last point lies 1e-7 left of the axis, which is within tolerance; the -0.5 in the next
    // profile is not.
    const auto good = MakeProfile({{0, 0}, {5, 0}, {5, 10}, {-1e-7, 10}});
    const auto bad = MakeProfile({{5, 0}, {-0.5, 3}, {5, 10}});
    EXPECT_EQ(GetErrors([&] { qdHolderValidation().Validate(good); }), Errors());
    EXPECT_EQ(GetErrors([&] { qdHolderValidation().Validate(bad); }), Errors{2209});
    EXPECT_EQ(GetErrors([&] { qdArborValidation().Validate(bad); }), Errors{2208});
    EXPECT_EQ(GetErrors([&] { qdCuttingPartValidation().Validate(bad); }), Errors{2206});
    // The same profile gives each kind of part its own code, except non-cutting parts, which
    // accept it.
    EXPECT_EQ(GetErrors([&] { qdNonCuttingPartValidation().Validate(bad); }), Errors());
    EXPECT_EQ(GetErrors([&] { qdArborValidation().Validate({}); }), Errors());
}

TEST(qdToolPartProfileValidation, RefusesProfilesThatCrossThemselves)
{
    const struct
    {
        const char* name;
        Points points;
        // Code 2318 comes with a second one that tells the kind of crossing. The last two rows are
        // one polyline in opposite directions, where (4,5)-(6,5) crosses x = 5, so 2321 turns into
        // 2322.
        Errors errors;
    } cases[] = {
        {"clockwise", {{0, 20}, {5, 20}, {5, 10}, {0, 10}}, {}},
        {"undercut", {{0, 0}, {5, 0}, {2, 5}, {5, 10}, {0, 10}}, {}},
        {"closed eight", {{1, 0}, {5, 10}, {5, 0}, {1, 10}, {1, 0}}, {2318, 2324}},
        {"open eight", {{2, 0}, {6, 8}, {6, 3}, {2, 8}, {2, 10}}, {2318, 2324}},
        {"first end cut off", {{4, 5}, {6, 5}, {6, 12}, {5, 12}, {5, 2}, {2, 2}, {2, 8}}, {2318, 2321}},
        {"last end cut off", {{2, 8}, {2, 2}, {5, 2}, {5, 12}, {6, 12}, {6, 5}, {4, 5}}, {2318, 2322}},
    };
    for (const auto& c : cases)
    {
        // The validator gets the profile as the solid holds it, not the raw points.
        const qdRevolvedSolidDefinition<double> holder(MakeProfile(c.points), measures::qdMeasurable::Units::Metric);
        EXPECT_EQ(GetErrors([&] { qdHolderValidation().Validate(holder.GetProfile()); }), c.errors) << c.name;
    }
}
} // namespace
