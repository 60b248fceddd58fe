#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"
#include "qdVerifierUtil/src/Declarations.h"

namespace Verifier::ToolTraceUtil
{
/// Turns the host's moves into traces, without allocation.
class Creator
{
public:
    /// The trace lives in the creator until the next call. The spindle axis is that of the stock; only threads need it.
    /// Throws for a move of no known kind.
    const qdvToolTrace& CreateFromMove(const VerifierUtil::qdMove& move, VerifierUtil::StockSpindleAxis spindleAxis);

private:
    qdvGeneralLinearToolTrace m_generalLinear;
    qdvThreadToolTrace m_thread;
    qdvTwoPointHelixToolTrace m_twoPointHelix;
    qdvSweepHelixToolTrace m_sweepHelix;
};
} // namespace Verifier::ToolTraceUtil
