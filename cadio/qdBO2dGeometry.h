#pragma once

#include "foundation/streams/qdBOBasicTypes.h"
#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
enum class qd2dRecordKind : std::int32_t;

/// Writes plane curves as records, contours with all that is in them.
class qdBO2dGeometry : private qd2dGeometryConstVisitor<double>
{
public:
    explicit qdBO2dGeometry(misc::qdBinOutputStream& stream) : m_writer(stream) {}

    void Write(const qd2dGeometry<double>& curve) { curve.AcceptVisitor(*this); }

private:
    void Visit(const qd2dPolyLine<double>& polyLine) override;
    void Visit(const qd2dContour<double>& contour) override;
    void Visit(const qd2dArc<double>& arc) override;
    void Visit(const qd2dLine<double>& line) override;
    void Visit(const qd2dPoint<double>& point) override;

    void WriteKind(qd2dRecordKind kind) { m_writer.Write(static_cast<std::int32_t>(kind)); }
    void WritePoint(const qdTPoint2d<double>& point);

    misc::qdBOBasicTypes m_writer;
};
} // namespace cadcam
