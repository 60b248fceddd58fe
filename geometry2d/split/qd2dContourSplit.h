#pragma once

#include "geometry2d/ForEachElement.h"

#include <cstdint>

namespace intersect
{
/// What becomes of a line that lies along the cutting line.
enum class ImpossibleSplitOption : std::uint32_t
{
    AddToFirst = 1,
    AddToSecond,
    AddToBoth,
    Skip,
    Throw
};

/// Cuts the curve that it visits by a segment and appends copies of the pieces to two contours. Polylines arrive as
/// single lines, nested contours opened up; points throw.
template <class T>
class qd2dContourSplit : public cadcam::qd2dGeometryConstVisitor<T>
{
public:
    /// The first contour receives what lies left of the segment or on it, the second what lies right of it.
    qd2dContourSplit(cadcam::qd2dContour<T>& first, cadcam::qd2dContour<T>& second, const cadcam::qd2dLine<T>& cut,
        ImpossibleSplitOption option);

    void Visit(const cadcam::qd2dPolyLine<T>& polyLine) override { VisitElements(polyLine); }
    void Visit(const cadcam::qd2dContour<T>& contour) override { VisitElements(contour); }
    void Visit(const cadcam::qd2dArc<T>& arc) override;
    void Visit(const cadcam::qd2dLine<T>& line) override;
    void Visit(const cadcam::qd2dPoint<T>& point) override;

private:
    void VisitElements(const cadcam::qd2dGeometry<T>& geometry)
    {
        cadcam::ForEachElement(geometry, [this](const auto& element) { Visit(element); });
    }
    void AddUncuttable(const cadcam::qd2dLine<T>& line);

    cadcam::qd2dContour<T>& m_first;
    cadcam::qd2dContour<T>& m_second;
    cadcam::qd2dLine<T> m_cut;
    ImpossibleSplitOption m_option;
};
} // namespace intersect
