#include "qdVerifierCore/src/nails/NailVolumes.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdverifiermath/Quaternion.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
using namespace Verifier;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Point = cadcam::qdTPoint3d<float>;

TEST(NailVolumes, ReachUpToTheFacesOfTheStock)
{
    const Scaling x{25, 0.5f, 12, 0};
    const Scaling y{7, 2, 12, 0};
    const NailVolumes volumes({x, y, Scaling()}, {{0.2f, 0, 0}, {12, 12, 0}}); // the first column lies outside
    double area = 0;
    for (int j = 0; j < y.count; ++j)
        for (int i = 1; i < x.count; ++i)
            area += volumes.GetNail(2, i, j).area;
    EXPECT_NEAR(area, 11.8 * 12, 1e-4);
    EXPECT_EQ(volumes.GetNail(2, 1, 1).GetPlace(7.7, {0, 0.8f, 0.6f}), 7.7);
}

/// The volume of a box about the origin, as the nails in three directions tell it that stand 0.2 apart.
double MeasureBox(const Point& halfSize, const MATH::Quaternion<float>& rotation, const Point& center)
{
    const Scaling axis{101, 0.2f, 20, -10};
    const NailVolumes volumes({axis, axis, axis}, {{-10, -10, -10}, {10, 10, 10}});
    double volume = 0;
    for (int direction = 0; direction < 3; ++direction)
        for (int j = 0; j < axis.count; ++j)
            for (int i = 0; i < axis.count; ++i)
            {
                Point nail;
                nail[(direction + 1) % 3] = axis.GetCoordinate(i);
                nail[(direction + 2) % 3] = axis.GetCoordinate(j);
                const Point start = rotation.Conjugated().Rotate(nail - center);
                float ends[] = {-100, 100};
                Point normals[2];
                for (int side = 0; side < 3; ++side)
                {
                    Point normal;
                    normal[side] = 1;
                    normal = util::ToNewZ(direction, rotation.Rotate(normal));
                    const float slope = normal.z;
                    if (std::abs(slope) < 1e-7f && std::abs(start[side]) > halfSize[side])
                        ends[1] = -100;
                    if (std::abs(slope) < 1e-7f)
                        continue;
                    for (const int end : {0, 1})
                    {
                        const float place = (std::copysign(halfSize[side], end ? slope : -slope) - start[side]) / slope;
                        if (end ? place < ends[1] : place > ends[0])
                        {
                            ends[end] = place;
                            normals[end] = normal;
                        }
                    }
                }
                const NailVolumes::Nail measure = volumes.GetNail(direction, i, j);
                if (ends[0] < ends[1])
                    volume +=
                        measure.area * (measure.GetPlace(ends[1], normals[1]) - measure.GetPlace(ends[0], normals[0]));
            }
    return volume;
}

/// Layers can be thinner than nails are apart, have nails in their faces, or nearly, and lean.
TEST(NailVolumes, MeasureLayersHoweverTheyLie)
{
    for (const float thickness : {0.1f, 0.2f, 0.3f, 0.5f, 1.0f, 4.0f})
        for (const float turn : {0.0f, 0.02f, 1.0f, 17.0f, 45.0f})
            for (const float place : {0.0f, 0.1f, 0.137f})
            {
                const auto rotation = MATH::Quaternion<float>::FromAxisAngle(turn, {0.6f, 0.8f, 0});
                const Point halfSize{5, 4, thickness / 2};
                const double volume = MeasureBox(halfSize, rotation, {place, 0, place + thickness / 2});
                EXPECT_NEAR(volume / (80 * thickness), 1, 0.015)
                    << thickness << " thick, turned by " << turn << " degrees, at " << place;
            }
}
} // namespace
