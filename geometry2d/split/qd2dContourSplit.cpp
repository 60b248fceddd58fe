/*
 * Sorts a visited curve into two contours, whole or in pieces, with the cutting left to
 * SplitArcByLine and SplitLineByLine. The contours are held by reference and must outlive the
 * visitor, while the segment is copied. A line along the cut has no side, so the option given at
 * construction decides where it goes.
 */
#include "geometry2d/split/qd2dContourSplit.h"

#include "foundation/qdException.h"
#include "geometry2d/split/qd2dLineSplit.h"

namespace intersect
{
template <class T>
qd2dContourSplit<T>::qd2dContourSplit(cadcam::qd2dContour<T>& first, cadcam::qd2dContour<T>& second,
    const cadcam::qd2dLine<T>& cut, ImpossibleSplitOption option)
    : m_first(first), m_second(second), m_cut(cut), m_option(option)
{
}

template <class T>
void qd2dContourSplit<T>::Visit(const cadcam::qd2dArc<T>& arc)
{
    cadcam::SplitArcByLine(arc, m_cut, m_first, m_second);
}

template <class T>
void qd2dContourSplit<T>::Visit(const cadcam::qd2dLine<T>& line)
{
    // False means that nothing has been appended yet, so AddUncuttable can't duplicate the line.
    if (!cadcam::SplitLineByLine(line, m_cut, m_first, m_second))
        AddUncuttable(line);
}

template <class T>
void qd2dContourSplit<T>::Visit(const cadcam::qd2dPoint<T>&)
{
    misc::ThrowException("Unable to split a point");
}

template <class T>
void qd2dContourSplit<T>::AddUncuttable(const cadcam::qd2dLine<T>& line)
{
    const auto addTo = [&line](cadcam::qd2dContour<T>& contour)
    { contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<T>>(line)); };
    switch (m_option)
    {
    case ImpossibleSplitOption::AddToFirst:
        return addTo(m_first);
    case ImpossibleSplitOption::AddToSecond:
        return addTo(m_second);
    case ImpossibleSplitOption::AddToBoth:
        addTo(m_first);
        return addTo(m_second);
    case ImpossibleSplitOption::Skip:
        return;
    case ImpossibleSplitOption::Throw:
        misc::ThrowException("Split geoemtry impossible");
    }
    // Reached by a value outside the enumeration, such as 0.
    misc::ThrowException("Unknown type of impossible split option");
}

template class qd2dContourSplit<float>;
template class qd2dContourSplit<double>;
} // namespace intersect
