#include "qdVerifierCore/src/nails/GridRows.h"

#include <gtest/gtest.h>

#include <utility>

namespace
{
using namespace Verifier::SI;

/// Far from the origin a line's own place is rounded by more than what two ways overlap.
TEST(GridRows, FindsEachLineJustWhereItStands)
{
    for (const VerifierUtil::qdFieldCoordinateScaling axis :
        {VerifierUtil::qdFieldCoordinateScaling{33, 0.50444573f, 16, 999.92825f}, {17, 1.0179373f, 16, -500.14352f}})
    {
        const GridColumns columns(axis);
        for (std::int32_t i = 0; i < axis.count; ++i)
        {
            const float place = axis.GetCoordinate(i);
            const Range<std::int32_t> lines = FindLines(axis, 1 / axis.spacing, {place, place});
            const Range<std::int32_t> found = columns.Find({place, place});
            EXPECT_EQ(std::pair(lines.first, lines.last), std::pair(i, i));
            EXPECT_EQ(std::pair(found.first, found.last), std::pair(i, i));
        }
    }
}
} // namespace
