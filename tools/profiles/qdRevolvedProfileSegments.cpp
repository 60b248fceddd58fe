/*
 * Puts the segments of a profile in order: it turns points into lines, merges straight runs and
 * reverses elements that run against their predecessor. MergeSegments first lets ConnectPoints
 * replace the points and then sends a visitor through the result, which writes a line only once it
 * can't grow any further. Finish has to be called last, since it writes the run that is still held
 * back and closes the seam. AlignSegments works on its own and in place, carrying the end of the
 * previous element from one to the next.
 */
#include "tools/profiles/qdRevolvedProfileSegments.h"

#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/profiles/qdProfileElements.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;

/// Holds back the straight run that may still grow, with every point that its line passes.
class qd2dContourSegmentsMerger : public qd2dElementVisitor<double>
{
public:
    explicit qd2dContourSegmentsMerger(double tolerance) : m_tolerance(tolerance) {}

    using qd2dElementVisitor<double>::Visit;

    void Visit(const qd2dPoint<double>&) override {} // joined to their neighbours before

    void Visit(const qd2dLine<double>& line) override { AddLine(line.GetStartPoint(), line.GetEndPoint()); }

    void Visit(const qd2dArc<double>& arc) override
    {
        // A negligible arc counts as the line between its ends, so it can vanish into the straight
        // run.
        const Point start = arc.GetStartPoint();
        if (IsNegligible(arc, m_tolerance))
            return AddLine(start, arc.GetEndPoint());

        // The end of a pending line may move to meet the arc exactly. A lone point is where
        // something already written ends, so it has to stay and is bridged instead.
        if (m_run.size() > 1 && ArePointsWithin(m_run.back(), start, m_tolerance))
            m_run.back() = start;
        // The order matters: first the pending line, then the line across what gap is left, then
        // the arc, from whose end the next run starts.
        FlushRun();
        BridgeTo(start);
        m_merged.AddGeometry(qdGeometryCopy::Copy(arc));
        m_run = {arc.GetEndPoint()};
    }

    // Ends the merging and hands the contour over, so it can be called only once. Straight lines
    // on either side of the seam stay separate.
    Contour Finish(bool isClosed)
    {
        const bool hasSeam = isClosed && !m_merged.IsEmpty();
        // As before an arc, a pending line is bent to the exact start. If the run is a lone point,
        // the bridge below closes the gap.
        if (hasSeam && m_run.size() > 1)
            m_run.back() = m_merged.GetStartPoint();
        FlushRun();
        if (hasSeam)
            BridgeTo(m_merged.GetStartPoint());
        return std::move(m_merged);
    }

private:
    // A line within the tolerance never starts a run. It moves the end of a pending one, or
    // follows a lone point so that the next line can swallow it; before anything else it is
    // dropped.
    void AddLine(const Point& start, const Point& end)
    {
        if (!ArePointsWithin(start, end, m_tolerance))
        {
            if (!CanExtendRun(start, end))
            {
                FlushRun();
                m_run = {start};
            }
            m_run.push_back(end);
        }
        else if (m_run.size() > 1)
            m_run.back() = end;
        else if (!m_run.empty())
            m_run.push_back(end);
    }

    // Every passed point is checked, not just the last, or a gentle curve would drift away
    // unnoticed. With a tolerance of 0.1, a run through (0, 0) and (1, 0) may grow to (2, 0.1),
    // which passes (1, 0) at 0.05, but not to (3, 0.4), which passes it at 0.13. Measuring to the
    // segment also keeps a line that turns back from joining the run.
    bool CanExtendRun(const Point& start, const Point& end) const
    {
        const auto isPassed = [&](const Point& point)
        {
            return qdMinSquaredDistance::CalculateToSegment(point, m_run.front(), end).squaredDistance <
                   m_tolerance * m_tolerance;
        };
        return !m_run.empty() && ArePointsWithin(m_run.back(), start, m_tolerance) &&
               std::all_of(m_run.begin() + 1, m_run.end(), isPassed);
    }

    /// Leaves only the point where the next element should start.
    void FlushRun()
    {
        if (m_run.size() < 2)
            return;
        // A run that came back exactly to its start would give a line without length.
        if (m_run.front() != m_run.back())
            m_merged.AddGeometry(MakeProfileLine(m_run.front(), m_run.back()));
        m_run = {m_run.back()};
    }

    // Expects a flushed run, which has one point at most. The comparison is exact, so even a tiny
    // gap gets its line.
    void BridgeTo(const Point& point)
    {
        if (m_run.empty() || m_run.back() == point)
            return;
        m_run.push_back(point);
        FlushRun();
    }

    Contour m_merged;
    double m_tolerance;
    // Empty at first, one point when nothing is pending, two or more for a line not yet written.
    std::vector<Point> m_run;
};

/// The first element has none before it that could show its direction; the next one does.
void AlignFirstElement(Contour& profile, double tolerance)
{
    if (profile.GetElements().size() < 2)
        return;
    qd2dGeometry<double>& first = *profile.GetElements().front();
    const qd2dGeometry<double>& next = **std::next(profile.GetElements().begin());
    // The next element isn't aligned yet, so either of its ends will do. A first line from (5, 0)
    // to (0, 0) before one from (5, 0) to (5, 3) is reversed; if both its ends meet the next, as
    // with two half circles, it stays.
    const auto meetsNext = [&](const Point& end)
    {
        return ArePointsWithin(end, next.GetStartPoint(), tolerance) ||
               ArePointsWithin(end, next.GetEndPoint(), tolerance);
    };
    if (!meetsNext(first.GetEndPoint()) && meetsNext(first.GetStartPoint()))
        first.Reverse();
}

void AlignElement(qd2dGeometry<double>& element, std::optional<Point>& previousEnd, double tolerance)
{
    // A contour is turned as a whole before its elements are looked at, and these continue from
    // the end that preceded it. Elements that touch at neither end stay as they are.
    if (previousEnd && !ArePointsWithin(element.GetStartPoint(), *previousEnd, tolerance) &&
        ArePointsWithin(element.GetEndPoint(), *previousEnd, tolerance))
        element.Reverse();
    if (auto* contour = dynamic_cast<Contour*>(&element))
        for (const auto& nested : contour->GetElements())
            AlignElement(*nested, previousEnd, tolerance);
    previousEnd = element.GetEndPoint();
}

class qd2dContourPointsConnector
{
public:
    void AddElements(const Contour& contour)
    {
        for (const auto& element : contour.GetElements())
            if (const auto* point = dynamic_cast<const qd2dPoint<double>*>(element.Get()))
                AddPoint(point->GetPoint());
            else if (const auto* nested = dynamic_cast<const Contour*>(element.Get()))
                AddNested(*nested);
            else
                AddCurve(qdGeometryCopy::Copy(*element));
    }

    Contour connected;

private:
    // Points (0, 0) and (4, 0) before a line that starts at (4, 3) become lines from (0, 0) to (4,
    // 0) and on to (4, 3). A point with no neighbours leaves nothing.
    void AddPoint(const Point& point)
    {
        if (m_last)
            connected.AddGeometry(MakeProfileLine(*m_last, point));
        m_last = point;
        m_isPointPending = true;
    }

    void AddNested(const Contour& contour)
    {
        qd2dContourPointsConnector nested;
        nested.AddElements(contour);
        if (nested.connected.IsEmpty())
            return;
        AddCurve(misc::MakeAutoPointer<Contour>(nested.connected));
        // Has to follow AddCurve, which clears the flag. If the nested contour ended with a point,
        // the line to what follows is still due out here.
        m_isPointPending = nested.m_isPointPending;
    }

    void AddCurve(Contour::Element curve)
    {
        if (m_isPointPending)
            connected.AddGeometry(MakeProfileLine(*m_last, curve->GetStartPoint()));
        // The end has to be read before the curve is moved away below.
        m_last = curve->GetEndPoint();
        m_isPointPending = false;
        connected.AddGeometry(std::move(curve));
    }

    std::optional<Point> m_last;
    bool m_isPointPending = false; ///< the last point still has to be joined to what follows
};
} // namespace

Contour MergeSegments(const Contour& profile, double tolerance)
{
    // Asking an empty contour whether it is closed would throw.
    if (profile.IsEmpty())
        return {};
    qd2dContourSegmentsMerger merger(tolerance);
    merger.Visit(ConnectPoints(profile));
    return merger.Finish(IsClosedWithin(profile, tolerance));
}

void AlignSegments(Contour& profile, double tolerance)
{
    // The first element has to be settled before the others, since each follows the end of the one
    // before.
    AlignFirstElement(profile, tolerance);
    std::optional<Point> previousEnd;
    AlignElement(profile, previousEnd, tolerance);
}

Contour ConnectPoints(const Contour& profile)
{
    qd2dContourPointsConnector connector;
    connector.AddElements(profile);
    return std::move(connector.connected);
}

bool IsClosedWithin(const Contour& contour, double tolerance)
{
    constexpr std::uint32_t kEmptyHasNoClosedness = 2190;
    if (contour.IsEmpty())
        throw qdcadcamException(kEmptyHasNoClosedness);
    return contour.IsValid(tolerance) && ArePointsWithin(contour.GetStartPoint(), contour.GetEndPoint(), tolerance);
}
} // namespace cadcam::qdRevolvedProfileNormalization
