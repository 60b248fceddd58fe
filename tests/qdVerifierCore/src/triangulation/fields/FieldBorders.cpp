#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

/// Finer cells ask for all lines on their edges, also where the stock is gone.
TEST(FieldBorders, EndOnlyWhatIsThere)
{
    const qdvHeightField2d::Scaling axis{3, 1, 2, 0};
    qdvHeightField2d field;
    field.Initialize(axis, axis, 0, 10);
    field.SetNail(field.GetIndex(2, 0), 5, {});
    const GridPart<Dual::SurfaceKind> none({0, 0}, {-1, -1});
    const FieldBorders borders(field, {0, 0}, axis, axis, FieldBorders::kLowestWall, WallPassage::kSight, none, {});
    SweptPlaces swept(nullptr);
    EXPECT_FALSE(borders.Find({0, 0}, {1, 0}, swept).IsThere()) << "the stock is gone";
    EXPECT_TRUE(borders.Find({1, 0}, {2, 0}, swept).IsThere()) << "a nail is left";
}
} // namespace
