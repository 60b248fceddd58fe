/*
 * Turns a profile of radius x over height y into a stack of truncated cones, one for each line
 * that rises.
 */
#include "tools/profiles/ConvertProfileToShapes.h"

#include "tools/qdToolChecks.h"

#include <cmath>

namespace cadcam
{
std::vector<qdTruncatedCone<double>> ConvertProfileToShapes(const qd2dPolyLine<double>& profile)
{
    constexpr std::uint32_t kInvalidHeight = 2144;
    constexpr double kLevel = 1e-6;
    std::vector<qdTruncatedCone<double>> shapes;
    for (auto line = profile.BeginLines(); line != profile.EndLines(); ++line)
    {
        const qdTPoint2d<double> bottom = (*line).GetStartPoint();
        const qdTPoint2d<double> top = (*line).GetEndPoint();
        // Level lines only change the radius: (0, 0), (5, 0), (5, 20) gives a single cylinder.
        if (std::abs(top.y - bottom.y) <= kLevel)
            continue;
        CheckToolValue(top.y > bottom.y, kInvalidHeight);
        shapes.push_back({{0, 0, bottom.y}, bottom.x, {0, 0, top.y}, top.x, AllFaces});
    }
    return shapes;
}
} // namespace cadcam
