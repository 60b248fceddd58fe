#include "geometry2d/shaping/qd2dContourGapCloser.h"

#include "foundation/qdException.h"
#include "foundation/qdstring.h"
#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

#include <algorithm>
#include <cmath>
#include <complex>

namespace cadcam::qd2dContourGapCloser
{
namespace
{
template <class T>
void RemoveEmptyContainers(qd2dContour<T>& contour)
{
    const auto isEmpty = [](const typename qd2dContour<T>::Element& element)
    {
        if (auto* nested = dynamic_cast<qd2dContour<T>*>(element.Get()))
        {
            RemoveEmptyContainers(*nested);
            return nested->IsEmpty();
        }
        const auto* polyLine = dynamic_cast<const qd2dPolyLine<T>*>(element.Get());
        return polyLine && polyLine->GetPoints().empty();
    };
    contour.GetElements().remove_if(isEmpty);
}

/// The arc turned and scaled about its start, so that it ends elsewhere. Empty when a small step of the end would blow
/// the circle up.
template <class T>
misc::qdAutoPointer<qd2dArc<T>> MoveArcEnd(const qd2dArc<T>& arc, const qdTPoint2d<T>& end)
{
    constexpr T kNearlyWholeTurn = 350;
    const qdTPoint2d<T> start = arc.GetStartPoint();
    if (end == arc.GetEndPoint())
        return misc::MakeAutoPointer<qd2dArc<T>>(arc);
    if (std::abs(arc.GetSweepAngle()) > kNearlyWholeTurn || IsSamePoint(start, end))
        return {};

    const auto getWay = [&start](const qdTPoint2d<T>& to) { return std::complex<T>(to.x - start.x, to.y - start.y); };
    const std::complex<T> center = getWay(arc.GetCenter()) * getWay(end) / getWay(arc.GetEndPoint());
    return misc::MakeAutoPointer<qd2dArc<T>>(
        start + qdTPoint2d<T>{center.real(), center.imag()}, start, end, arc.IsClockwise());
}

/// Walks along a contour and repeats its elements so that each starts where the path has arrived. The last line or arc
/// is held back until the next element shows where it has to end.
template <class T>
class qd2dGapCloserVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    using Point = qdTPoint2d<T>;

    qd2dGapCloserVisitor(T tolerance, bool refitArcs) : m_tolerance(tolerance), m_refitArcs(refitArcs) {}

    qd2dContour<T> Walk(const qd2dContour<T>& contour)
    {
        const Point start = contour.GetStartPoint();
        const Point end = contour.GetEndPoint();
        return Walk(contour, start, IsNear(start, end) ? start : end);
    }

    void Visit(const qd2dPoint<T>& point) override { ConnectTo(point.GetPoint(), false); }

    void Visit(const qd2dLine<T>& line) override
    {
        if (line.GetLength() <= m_tolerance)
            return;
        ConnectTo(line.GetStartPoint(), false);
        m_end = line.GetEndPoint();
    }

    void Visit(const qd2dArc<T>& arc) override
    {
        if (IsNegligible(arc, m_tolerance))
            return;
        auto pending = misc::MakeAutoPointer<qd2dArc<T>>(arc);
        if (!ConnectTo(arc.GetStartPoint(), !m_refitArcs))
            pending = ConnectArcStart(arc);
        m_end = arc.GetEndPoint();
        m_arc = pending;
    }

    void Visit(const qd2dPolyLine<T>& polyLine) override
    {
        const auto& points = polyLine.GetPoints();
        if (points.empty())
            return;
        ConnectTo(points.front(), false);

        std::vector<Point> joined{m_end};
        const auto add = [&](const Point& point)
        {
            if (!IsNear(joined.back(), point) && !IsSamePoint(joined.back(), point))
                joined.push_back(point);
        };
        if (points.size() > 1)
        {
            std::for_each(points.begin() + 1, points.end() - 1, add);
            add(IsNear(m_target, points.back()) ? m_target : points.back());
        }
        m_start = m_end = joined.back();
        m_output.AddGeometry(misc::MakeAutoPointer<qd2dPolyLine<T>>(std::move(joined)));
    }

    void Visit(const qd2dContour<T>& contour) override
    {
        const Point start = contour.GetStartPoint();
        const Point end = contour.GetEndPoint();
        const Point joinedStart = IsNear(m_end, start) ? m_end : start;
        const Point target = IsNear(start, end) ? joinedStart : IsNear(m_target, end) ? m_target : end;
        const qd2dContour<T> nested = qd2dGapCloserVisitor(m_tolerance, false).Walk(contour, joinedStart, target);
        if (nested.IsEmpty())
            return;
        ConnectTo(nested.GetStartPoint(), true);
        m_start = m_end = nested.GetEndPoint();
        m_output.AddGeometry(misc::MakeAutoPointer<qd2dContour<T>>(nested));
    }

private:
    /// A target equal to the start closes the contour.
    qd2dContour<T> Walk(const qd2dContour<T>& contour, const Point& start, const Point& target)
    {
        m_start = m_end = start;
        m_target = target;
        for (const auto& element : contour.GetElements())
            element->AcceptVisitor(*this);
        ConnectTo(target, target == start);
        EmitPending();
        return std::move(m_output);
    }

    bool IsNear(const Point& a, const Point& b) const { return Dot(a - b, a - b) <= m_tolerance * m_tolerance; }

    /// Leads the path to where the next element starts. False when it stays where it is, a small gap away: then that
    /// element has to start there.
    bool ConnectTo(const Point& next, bool canBridge)
    {
        const bool isSmallGap = IsNear(m_end, next);
        const bool canMoveEnd = m_arc ? m_refitArcs : m_end != m_start;
        if (isSmallGap && m_end != next && !canMoveEnd && !canBridge)
        {
            EmitPending();
            return false;
        }

        if (isSmallGap && m_arc && m_refitArcs)
            MoveArcEndTo(next);
        if (!isSmallGap || m_arc)
            EmitPending(); // and what remains of the gap becomes a line
        m_end = next;
        EmitPending();
        return true;
    }

    void EmitPending()
    {
        if (m_arc && m_arc->GetLength() != 0)
            m_output.AddGeometry(m_arc);
        else if (!m_arc && m_start != m_end)
            m_output.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(m_start, m_end));
        m_start = m_end;
        m_arc.Reset();
    }

    void MoveArcEndTo(const Point& end)
    {
        if (const auto moved = MoveArcEnd(*m_arc, end))
        {
            m_arc = moved;
            m_end = end;
        }
    }

    /// The arc, starting where the path is. Where it can't, a line leads to its start.
    misc::qdAutoPointer<qd2dArc<T>> ConnectArcStart(qd2dArc<T> arc)
    {
        arc.Reverse();
        auto moved = MoveArcEnd(arc, m_end);
        if (!moved)
        {
            moved = misc::MakeAutoPointer<qd2dArc<T>>(arc);
            m_end = arc.GetEndPoint();
            EmitPending();
        }
        moved->Reverse();
        return moved;
    }

    qd2dContour<T> m_output;
    T m_tolerance;
    bool m_refitArcs;
    Point m_target; ///< where the walk has to end
    Point m_start;  ///< of the element that is held back; equal to its end when there is none
    Point m_end;
    misc::qdAutoPointer<qd2dArc<T>> m_arc; ///< held back; else it is a line
};
} // namespace

template <class T>
qd2dContour<T> CloseGaps(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance, bool refitArcs)
{
    if (contour.IsEmpty())
        return {};

    qd2dContour<T> source = contour;
    RemoveEmptyContainers(source);
    qd2dContour<T> closed;
    if (!source.IsEmpty())
        closed = qd2dGapCloserVisitor<T>(tolerance, refitArcs).Walk(source);
    if (closed.IsEmpty())
        misc::WriteDebugLine(nullptr,
            L"cadcam::qd2dContourGapCloser::CloseGaps:\tWarning: contour degenerated to zero: all segments were "
            L"smaller than specified tolerance, returning empty contour !!");
    else if (!closed.IsValid(0))
        misc::ThrowException("Contounr gap closing failed!");
    return closed;
}

template qd2dContour<float> CloseGaps(const qd2dContour<float>&, float, bool);
template qd2dContour<double> CloseGaps(const qd2dContour<double>&, double, bool);
} // namespace cadcam::qd2dContourGapCloser
