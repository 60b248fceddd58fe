/*
 * Makes changed copies of a straight move, treating both ends alike. One constructor shifts the
 * ends along z, whatever way the tool points; the two with a tag swap the coordinates in a cycle
 * and have ToolTraceUtil convert the rotations to match.
 */
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"

#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"

namespace Verifier
{
namespace
{
using Frame = qdvToolTrace::Frame;

Frame ToXBoard(const Frame& frame)
{
    const auto& p = frame.position;
    // The old x becomes the height: (1, 2, 3) turns into (2, 3, 1).
    return {{p.y, p.z, p.x}, ToolTraceUtil::ToXBoardOrientation(frame.rotation)};
}

Frame ToYBoard(const Frame& frame)
{
    const auto& p = frame.position;
    // Here the old y becomes the height: (1, 2, 3) turns into (3, 1, 2).
    return {{p.z, p.x, p.y}, ToolTraceUtil::ToYBoardOrientation(frame.rotation)};
}
} // namespace

qdvGeneralLinearToolTrace::qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, float offset)
    : qdvGeneralLinearToolTrace(trace)
{
    m_start.position.z += offset;
    m_end.position.z += offset;
}

qdvGeneralLinearToolTrace::qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, X)
    : m_start(ToXBoard(trace.m_start)), m_end(ToXBoard(trace.m_end))
{
}

qdvGeneralLinearToolTrace::qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, Y)
    : m_start(ToYBoard(trace.m_start)), m_end(ToYBoard(trace.m_end))
{
}
} // namespace Verifier
