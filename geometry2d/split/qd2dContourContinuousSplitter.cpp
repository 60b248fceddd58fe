#include "geometry2d/split/qd2dContourContinuousSplitter.h"

#include "geometry2d/shaping/qd2dContourFlattener.h"

namespace cadcam
{
template <class T>
typename qd2dContourContinuousSplitter<T>::Pieces qd2dContourContinuousSplitter<T>::Split(
    const qd2dGeometry<T>& geometry, T tolerance)
{
    if (const auto* const contour = dynamic_cast<const qd2dContour<T>*>(&geometry))
        contour->GetStartPoint(); // throws when there is nothing to split
    const qd2dContour<T> elements = qd2dContourFlattener<T>::Flatten(geometry);
    Pieces pieces;
    for (const auto& element : elements.GetElements())
    {
        if (pieces.empty() || Length(element->GetStartPoint() - pieces.back()->GetEndPoint()) > tolerance)
            pieces.push_back(misc::MakeAutoPointer<qd2dContour<T>>());
        pieces.back()->AddGeometry(element);
    }
    return pieces;
}

template class qd2dContourContinuousSplitter<float>;
template class qd2dContourContinuousSplitter<double>;
} // namespace cadcam
