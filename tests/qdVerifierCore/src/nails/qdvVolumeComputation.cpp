#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Box = geom::TAlignedBox3<float>;

TEST(qdvVolumeComputation, MeasuresAgainWhatHasChanged)
{
    qdvVolumeComputation volume(Scaling{25, 0.5f, 12, 0}, Scaling{7, 2, 12, 0});
    int measured = 0;
    const auto getVolume = [&]
    {
        measured = 0;
        return volume.GetVolume(
            [&](const qdvNailRect& nails)
            {
                double sum = 0;
                nails.ForEach(
                    [&](std::int32_t i, std::int32_t j)
                    {
                        ++measured;
                        sum += i + 100.0 * j;
                    });
                return sum;
            });
    };
    constexpr double kSum = 7 * (24 * 25 / 2) + 25 * 100 * (6 * 7 / 2);
    EXPECT_EQ(getVolume(), kSum);
    EXPECT_EQ(measured, 25 * 7);
    volume.Invalidate(Box{{-5, -5, 0}, {-1, -1, 0}}); // no nails there
    EXPECT_EQ(getVolume(), kSum);
    EXPECT_EQ(measured, 0);
    volume.Invalidate(Box{{12, 12, 0}, {12, 12, 0}});
    EXPECT_EQ(getVolume(), kSum);
    EXPECT_EQ(measured, 5 * 2);
}
} // namespace
