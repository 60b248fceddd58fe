/*
 * Flattens a plane curve into a run of records, with a kind number leading each one. Contours come
 * back to Write for their elements, while coordinates go through WritePoint, so the points inside
 * a line or arc carry a kind too. No lengths or end marks are written, so the order of the calls
 * is itself the format.
 */
#include "cadio/qdBO2dGeometry.h"

#include "cadio/qd2dRecordKind.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
void qdBO2dGeometry::Write(const qd2dGeometry<double>& curve)
{
    misc::Visit(
        curve, &qd2dGeometry<double>::AcceptVisitor,
        [this](const qd2dPoint<double>& point) { WritePoint(point.GetStartPoint()); },
        [this](const qd2dLine<double>& line)
        {
            WriteKind(qd2dRecordKind::Line);
            WritePoint(line.GetStartPoint());
            WritePoint(line.GetEndPoint());
        },
        [this](const qd2dArc<double>& arc)
        {
            WriteKind(qd2dRecordKind::Arc);
            WritePoint(arc.GetCenter());
            m_writer.Write(arc.GetRadius());
            m_writer.Write(arc.GetStartAngle());
            m_writer.Write(arc.GetSweepAngle());
            WritePoint(arc.GetStartPoint());
            // Both ends are stored beside the angles, so an arc takes 13 values: its kind, three
            // for each of three points, and three numbers.
            WritePoint(arc.GetEndPoint());
        },
        [this](const qd2dPolyLine<double>& polyLine)
        {
            WriteKind(qd2dRecordKind::PolyLine);
            m_writer.Write(std::uint64_t{polyLine.GetPoints().size()});
            for (const qdTPoint2d<double>& point : polyLine.GetPoints())
                WritePoint(point);
        },
        [this](const qd2dContour<double>& contour)
        {
            WriteKind(qd2dRecordKind::Contour);
            // An empty contour is just its kind and a zero.
            m_writer.Write(std::uint64_t{contour.GetElements().size()});
            for (const auto& element : contour.GetElements())
                Write(*element);
        });
}

void qdBO2dGeometry::WritePoint(const qdTPoint2d<double>& point)
{
    WriteKind(qd2dRecordKind::Point);
    m_writer.Write(point.x);
    m_writer.Write(point.y);
}
} // namespace cadcam
