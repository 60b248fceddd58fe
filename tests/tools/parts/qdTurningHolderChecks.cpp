/*
 * Runs the single holder checks at and around their limits and compares the error codes they
 * raise. It then compares the table of holders that fit each insert with a copy written out here,
 * pair by pair.
 */
#include "tools/parts/qdTurningHolderChecks.h"

#include "tests/tools/GetErrors.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace cadcam::qdTurningHolderChecks;
using cadcam::Error;
using Errors = std::vector<std::uint32_t>;

TEST(qdTurningHolderChecks, NameTheBrokenRule)
{
    // An empty list of codes means that the check passes. Limits differ: 90 and 360 degrees are
    // still allowed, but 0 fails the 90 degree check and the upper end fails CheckBetween. For the
    // difference, 5 - 2 = 3 is not above 3, so equality fails.
    ExpectErrors({
        {"length", [] { CheckLinearParameter(0.1); }, {}},
        {"no length", [] { CheckLinearParameter(0); }, {2268}},
        {"not a number", [] { CheckLinearParameter(std::numeric_limits<double>::quiet_NaN()); }, {2268}},
        {"unused but set", [] { CheckZeroParameter(1); }, {2040}},
        {"right angle", [] { CheckAngle90(90, Error::HolderAngleENotWithin90); }, {}},
        {"flat angle", [] { CheckAngle90(0, Error::HolderAngleENotWithin90); }, {2269}},
        {"whole turn", [] { CheckAngle360(360, Error::HolderAngleDNotWithin360); }, {}},
        {"beyond a turn", [] { CheckAngle360(361, Error::HolderAngleDNotWithin360); }, {2055}},
        {"equal", [] { CheckGreater(2, 2, Error::HolderANotAboveB); }, {2271}},
        {"as much as the difference", [] { CheckLessThanDifference(3, 5, 2, Error::HolderGNotBelowAMinusB); }, {2048}},
        {"between", [] { CheckBetween(2, 1, 3); }, {}},
        {"at the upper end", [] { CheckBetween(3, 1, 3); }, {2049}},
        {"too wide for the insert", [] { CheckHalfDiameter(5, 6, 10); }, {2050}},
        {"too high for the insert", [] { CheckHalfDiameter(4, 6, 10); }, {2051}},
    });
}

TEST(qdTurningHolderChecks, KnowWhichHoldersFitAnInsert)
{
    // Indexed by insert type; each character is a holder type as a hexadecimal digit. "01 8"
    // allows 0, 1 and 8, and the blanks match no digit.
    const std::string allowed[] = {
        "0123 8", "0123456 89a", "0123456 89a", "0123456 89a", "01 8", "01 8", "01 8", "01 8", "012"};
    for (std::uint32_t insert = 0; insert < std::size(allowed); ++insert)
        for (std::uint32_t holder = 0; holder < 16; ++holder)
            EXPECT_EQ(IsHolderTypeAllowed(insert, holder),
                allowed[insert].find("0123456789abcdef"[holder]) != std::string::npos)
                << insert << ' ' << holder;
    // Insert 0 exists but does not take holder 4, whereas insert 9 lies beyond the table and has
    // another code.
    EXPECT_EQ(GetErrors([] { CheckHolderType(0, 4); }), Errors{2267});
    EXPECT_EQ(GetErrors([] { CheckHolderType(9, 0); }), Errors{2264});
}
} // namespace
