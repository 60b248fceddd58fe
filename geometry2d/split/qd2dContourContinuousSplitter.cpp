#include "geometry2d/split/qd2dContourContinuousSplitter.h"

#include "geometry2d/shaping/qd2dContourFlattener.h"

namespace cadcam
{
qd2dContourContinuousSplitter::Pieces qd2dContourContinuousSplitter::Split(
    const qd2dGeometry<double>& geometry, double tolerance)
{
    if (const auto* const contour = dynamic_cast<const qd2dContour<double>*>(&geometry))
        contour->GetStartPoint(); // throws when there is nothing to split
    const qd2dContour<double> elements = qd2dContourFlattener<double>::Flatten(geometry);
    Pieces pieces;
    for (const auto& element : elements.GetElements())
    {
        if (pieces.empty() || Length(element->GetStartPoint() - pieces.back()->GetEndPoint()) > tolerance)
            pieces.push_back(misc::MakeAutoPointer<qd2dContour<double>>());
        pieces.back()->AddGeometry(element);
    }
    return pieces;
}
} // namespace cadcam
