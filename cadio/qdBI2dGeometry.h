#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "foundation/qdAutoPointer.h"
#include "geometry2d/Declarations.h"

namespace cadcam
{
enum class qd2dRecordKind : std::int32_t;
template <class T>
class qd2dArc;
template <class T>
class qd2dGeometry;
template <class T>
class qd2dLine;
template <class T>
class qd2dPolyLine;

/// Reads what `qdBO2dGeometry` writes, now or in an older version. Damaged records throw.
class qdBI2dGeometry : public qdBICadcamTypes
{
public:
    using qdBICadcamTypes::qdBICadcamTypes;

    using Pointer = misc::qdAutoPointer<qd2dGeometry<double>>;

    using qdBICadcamTypes::Read;
    Pointer Read();

    /// Both throw for a curve of another kind.
    qd2dContour<double> ReadContour();
    qd2dPolyLine<double> ReadPolyLine();

private:
    void Expect(qd2dRecordKind kind);
    Pointer ReadBody(qd2dRecordKind kind);
    qdTPoint2d<double> ReadPoint();
    qd2dLine<double> ReadLineBody();
    qd2dArc<double> ReadArcBody();
    qd2dPolyLine<double> ReadPolyLineBody();
    qd2dContour<double> ReadContourBody();

    int m_depth = 0; ///< of contours within contours
};
} // namespace cadcam
