#include "geometry2d/shaping/qd2dTranslator.h"

#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"

namespace cadcam::qd2dTranslator
{
namespace
{
qdMatrix<double, 3, 3> GetMatrix(const qdTPoint2d<double>& offset)
{
    return qdMatrix<double, 3, 3>({1, 0, offset.x, 0, 1, offset.y, 0, 0, 1});
}
} // namespace

qd2dContour<double>::Element Translate(const qd2dGeometry<double>& geometry, const qdTPoint2d<double>& offset)
{
    return qd2dContourTransformationVisitor<double>::Transform(geometry, GetMatrix(offset));
}

qd2dContour<double> Translate(const qd2dContour<double>& contour, const qdTPoint2d<double>& offset)
{
    return qd2dContourTransformationVisitor<double>::Transform(contour, GetMatrix(offset));
}
} // namespace cadcam::qd2dTranslator
