#include "geometry2d/split/qd2dContourContinuousSplitter.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"

namespace cadcam
{
namespace
{
template <class T>
class ContinuousSplitVisitor : public qd2dElementVisitor<T>
{
public:
    explicit ContinuousSplitVisitor(T tolerance) : m_tolerance(tolerance) {}

    using qd2dElementVisitor<T>::Visit;

    void Visit(const qd2dContour<T>& contour) override
    {
        if (pieces.empty())
            contour.GetStartPoint(); // throws when there is nothing to split
        qd2dElementVisitor<T>::Visit(contour);
    }
    void Visit(const qd2dArc<T>& arc) override { Add(arc); }
    void Visit(const qd2dLine<T>& line) override { Add(line); }
    void Visit(const qd2dPoint<T>& point) override { Add(point); }

    typename qd2dContourContinuousSplitter<T>::Pieces pieces;

private:
    void Add(const qd2dGeometry<T>& element)
    {
        if (pieces.empty() || HasGapBefore(element))
            pieces.push_back(misc::MakeAutoPointer<qd2dContour<T>>());
        pieces.back()->AddGeometry(qdGeometryCopy::Copy(element));
    }

    bool HasGapBefore(const qd2dGeometry<T>& element) const
    {
        const qdTPoint2d<T> gap = element.GetStartPoint() - pieces.back()->GetEndPoint();
        return Dot(gap, gap) > m_tolerance * m_tolerance;
    }

    T m_tolerance;
};
} // namespace

template <class T>
typename qd2dContourContinuousSplitter<T>::Pieces qd2dContourContinuousSplitter<T>::Split(
    const qd2dGeometry<T>& geometry, T tolerance)
{
    ContinuousSplitVisitor<T> visitor(tolerance);
    geometry.AcceptVisitor(visitor);
    return std::move(visitor.pieces);
}

template class qd2dContourContinuousSplitter<float>;
template class qd2dContourContinuousSplitter<double>;
} // namespace cadcam
