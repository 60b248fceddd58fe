#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"

#include "foundation/qdNotBuiltYet.h"
#include "tools/qdToolKindQuery.h"

#include <cmath>

namespace cadcam::qdRevolvedToolApproximationHelpers
{
double GetBottom(const qdTool& tool)
{
    if (qdToolKindQuery(tool).IsTypedTool())
        return 0;
    QD_NOT_BUILT_YET("the lowest shaft part of a generic revolved tool");
}

qd2dContour<double> ApproximateContour(const qd2dContour<double>& profile, double, double offset)
{
    constexpr double kEpsilon = 1e-12;
    if (profile.IsEmpty() || std::abs(offset) <= kEpsilon)
        return profile;
    QD_NOT_BUILT_YET("the offset profile of a revolved tool part");
}
} // namespace cadcam::qdRevolvedToolApproximationHelpers
