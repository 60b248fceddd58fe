/*
 * Reads plane curves, each stored as a number for its kind followed by a body. `Read` accepts the
 * kinds that have a reader here, while `ReadContour` and `ReadPolyLine` insist on one kind. The
 * body readers expect that the kind has been consumed already. Contours hold complete records of
 * any readable kind, so reading them leads back to `Read`.
 */
#include "cadio/qdBI2dGeometry.h"

#include "cadio/qd2dRecordKind.h"
#include "foundation/Require.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
auto qdBI2dGeometry::Read() -> Pointer
{
    return ReadBody(Read<qd2dRecordKind>());
}

qd2dContour<double> qdBI2dGeometry::ReadContour()
{
    Expect(qd2dRecordKind::Contour);
    return ReadContourBody();
}

qd2dPolyLine<double> qdBI2dGeometry::ReadPolyLine()
{
    Expect(qd2dRecordKind::PolyLine);
    return ReadPolyLineBody();
}

void qdBI2dGeometry::Expect(qd2dRecordKind kind)
{
    // The kind is consumed even if it doesn't match, so the stream can't be read again from the
    // start of the record.
    misc::Require(Read<qd2dRecordKind>() == kind, "Geometry type is differs from expected geometry type");
}

auto qdBI2dGeometry::ReadBody(qd2dRecordKind kind) -> Pointer
{
    switch (kind)
    {
    case qd2dRecordKind::Point:
        // Takes the bare coordinates, since `ReadPoint` would expect the kind a second time.
        return misc::MakeAutoPointer<qd2dPoint<double>>(Read<qdTPoint2d<double>>());
    case qd2dRecordKind::Line:
        return misc::MakeAutoPointer<qd2dLine<double>>(ReadLineBody());
    case qd2dRecordKind::Arc:
        return misc::MakeAutoPointer<qd2dArc<double>>(ReadArcBody());
    case qd2dRecordKind::Contour:
        return misc::MakeAutoPointer<qd2dContour<double>>(ReadContourBody());
    case qd2dRecordKind::PolyLine:
        return misc::MakeAutoPointer<qd2dPolyLine<double>>(ReadPolyLineBody());
    case qd2dRecordKind::Spline:
        // These kinds are known but have no reader, so each ends with a message of its own.
        misc::ThrowException("Please define >> operator for spline.");
    case qd2dRecordKind::ClosedContour:
        misc::ThrowException("Please define >> operator for closed contour.");
    case qd2dRecordKind::Ellipse:
        misc::ThrowException("Please define >> operator for ellipse.");
    case qd2dRecordKind::Bezier:
        misc::ThrowException("Please setup a valid Bezier object.");
    }
    misc::ThrowException("Unknown geometric type");
}

qdTPoint2d<double> qdBI2dGeometry::ReadPoint()
{
    // Points inside other curves are full records too, each with its kind in front.
    Expect(qd2dRecordKind::Point);
    return Read<qdTPoint2d<double>>();
}

qd2dLine<double> qdBI2dGeometry::ReadLineBody()
{
    const qdTPoint2d<double> start = ReadPoint();
    return {start, ReadPoint()};
}

qd2dArc<double> qdBI2dGeometry::ReadArcBody()
{
    const qdTPoint2d<double> center = ReadPoint();
    const auto [radius, startAngle, sweepAngle] = Read<std::array<double, 3>>();
    constexpr std::uint32_t kFirstWithEnds = 914;
    // Without stored ends the arc is made from center, radius and angles alone. Otherwise two more
    // point records follow and must be read.
    if (!HasOutsideBranch(kFirstWithEnds))
        return {center, radius, startAngle, sweepAngle};
    const qdTPoint2d<double> start = ReadPoint();
    return {center, radius, startAngle, sweepAngle, start, ReadPoint()};
}

qd2dPolyLine<double> qdBI2dGeometry::ReadPolyLineBody()
{
    constexpr std::uint32_t kFirstWithPointCount = 392; // before, it was that of the lines
    qd2dPolyLine<double> polyLine;
    // The comparison adds 1 for older files: 3 lines stand for 4 points. Even a count of 0 lines
    // is followed by one point there.
    for (std::size_t count = ReadSize() + !Has(kFirstWithPointCount); count > 0; --count)
        polyLine.AddPoint(ReadPoint());
    return polyLine;
}

qd2dContour<double> qdBI2dGeometry::ReadContourBody()
{
    constexpr int kDeepest = 64;
    // Counts the contours that are open at the moment, not all that were read: 64 inside each
    // other are accepted, the next one throws. Contours side by side don't add up, because each
    // lowers the depth again at its end.
    misc::Require(++m_depth <= kDeepest, "Unknown geometric type"); // only damaged data goes on like this
    qd2dContour<double> contour;
    for (std::size_t count = ReadSize(); count > 0; --count)
        contour.AddGeometry(Read());
    --m_depth;
    return contour;
}
} // namespace cadcam
