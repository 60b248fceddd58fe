#pragma once

#include "foundation/streams/qdBOBasicTypes.h"
#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
enum class qd2dRecordKind : std::int32_t;

/// Writes plane curves as records, contours with all that is in them.
class qdBO2dGeometry
{
public:
    explicit qdBO2dGeometry(misc::qdBinOutputStream& stream) : m_writer(stream) {}

    void Write(const qd2dGeometry<double>& curve);

private:
    void WriteKind(qd2dRecordKind kind) { m_writer.Write(static_cast<std::int32_t>(kind)); }
    void WritePoint(const qdTPoint2d<double>& point);

    misc::qdBOBasicTypes m_writer;
};
} // namespace cadcam
