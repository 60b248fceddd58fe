#include "geometry2d/shaping/qd2dContourGapCloser.h"

#include "foundation/qdNotBuiltYet.h"

namespace cadcam::qd2dContourGapCloser
{
template <class T>
qd2dContour<T> CloseGaps(const qd2dContour<T>&, std::type_identity_t<T>, bool)
{
    QD_NOT_BUILT_YET("closing the gaps of a contour");
}

template qd2dContour<double> CloseGaps(const qd2dContour<double>&, double, bool);
} // namespace cadcam::qd2dContourGapCloser
