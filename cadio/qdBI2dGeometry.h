#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBIBasicTypes.h"

namespace cadcam
{
enum class qd2dRecordKind : std::int32_t;
template <class T>
class qd2dArc;
template <class T>
class qd2dContour;
template <class T>
class qd2dGeometry;
template <class T>
class qd2dLine;
template <class T>
class qd2dPolyLine;
template <class T>
struct qdTPoint2d;

/// Reads what `qdBO2dGeometry` writes, now or in an older version. Damaged records throw.
class qdBI2dGeometry
{
public:
    using Pointer = misc::qdAutoPointer<qd2dGeometry<double>>;

    /// Version and format are those of the whole stream.
    qdBI2dGeometry(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
        : m_reader(stream, format), m_version(version)
    {
    }

    Pointer Read();

    /// Both throw for a curve of another kind.
    qd2dContour<double> ReadContour();
    qd2dPolyLine<double> ReadPolyLine();

private:
    qd2dRecordKind ReadKind() { return static_cast<qd2dRecordKind>(m_reader.Read<std::int32_t>()); }
    void Expect(qd2dRecordKind kind);
    Pointer ReadBody(qd2dRecordKind kind);
    qdTPoint2d<double> ReadCoordinates();
    qdTPoint2d<double> ReadPoint();
    qd2dLine<double> ReadLineBody();
    qd2dArc<double> ReadArcBody();
    qd2dPolyLine<double> ReadPolyLineBody();
    qd2dContour<double> ReadContourBody();

    misc::qdBIBasicTypes m_reader;
    std::uint32_t m_version;
    int m_depth = 0; ///< of contours within contours
};
} // namespace cadcam
