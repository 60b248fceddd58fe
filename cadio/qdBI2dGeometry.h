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

/// Reads what `qdBO2dGeometry` writes. Damaged records throw.
class qdBI2dGeometry
{
public:
    using Pointer = misc::qdAutoPointer<qd2dGeometry<double>>;

    explicit qdBI2dGeometry(misc::qdBinInputStream& stream) : m_reader(stream, {.wideSizes = true}) {}

    Pointer Read();

    /// Throws for a curve of another kind.
    qd2dContour<double> ReadContour();

private:
    qd2dRecordKind ReadKind();
    void Expect(qd2dRecordKind kind);
    Pointer ReadBody(qd2dRecordKind kind);
    qdTPoint2d<double> ReadCoordinates();
    qdTPoint2d<double> ReadPoint();
    qd2dLine<double> ReadLineBody();
    qd2dArc<double> ReadArcBody();
    qd2dPolyLine<double> ReadPolyLineBody();
    qd2dContour<double> ReadContourBody();

    misc::qdBIBasicTypes m_reader;
    int m_depth = 0; ///< of contours within contours
};
} // namespace cadcam
