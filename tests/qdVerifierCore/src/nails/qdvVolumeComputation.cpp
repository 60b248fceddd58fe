#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvNail.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Box = geom::TAlignedBox3<float>;

TEST(qdvVolumeComputation, EndsAtTheSidesOfHeightFields)
{
    const Scaling axis{2, 1, 1, 0};
    const NailShares shares({axis, axis, Scaling()}, {{0, 0, 0}, {1, 1, 3}});
    qdvHeightField2d field;
    field.Initialize(axis, axis, 0);
    field.SetAllHeights(3);
    EXPECT_EQ(qdvVolumeComputation(axis, axis).GetVolume(field, shares.GetLines(0), shares.GetLines(1)), 3);
}

TEST(qdvVolumeComputation, CountsAllMaterialOfBoards)
{
    const Scaling x{25, 0.5f, 12, 0};
    const Scaling y{7, 2, 12, 0};
    const NailShares shares({x, y, Scaling()}, {{0.2f, 0, 0}, {12, 12, 0}}); // the first column lies outside
    std::vector<qdvNail> board(25 * 7);
    for (qdvNail& nail : board)
        nail = {{1, {}}, {3, {}}, {10, {}}, {14, {}}};
    qdvVolumeComputation volume(x, y);
    const auto getVolume = [&] { return volume.GetVolume(board, shares.GetLines(0), shares.GetLines(1)); };
    EXPECT_FLOAT_EQ(getVolume(), 11.8f * 12 * 6);

    board.back().clear();
    volume.Invalidate(Box{{-5, -5, 0}, {-1, -1, 0}}); // no nails there
    EXPECT_FLOAT_EQ(getVolume(), 11.8f * 12 * 6);
    volume.Invalidate(Box{{12, 12, 0}, {12, 12, 0}});
    EXPECT_FLOAT_EQ(getVolume(), (11.8f * 12 - 0.25f) * 6);
}
} // namespace
