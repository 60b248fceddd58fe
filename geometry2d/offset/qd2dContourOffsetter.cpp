#include "geometry2d/offset/qd2dContourOffsetter.h"

#include "foundation/qdNotBuiltYet.h"

namespace cadcam::qd2dContourOffsetter
{
std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dContour<double>>&, double)
{
    QD_NOT_BUILT_YET("the offset of a region");
}

std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dPolyLine<double>>&, double)
{
    QD_NOT_BUILT_YET("the offset of a region");
}

std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dContour<double>>&, double)
{
    QD_NOT_BUILT_YET("the offset of contours to one side");
}

std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dPolyLine<double>>&, double)
{
    QD_NOT_BUILT_YET("the offset of contours to one side");
}
} // namespace cadcam::qd2dContourOffsetter
