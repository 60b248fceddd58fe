#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

#include <memory>
#include <tuple>

namespace Verifier
{
/// Copies traces whose kind the caller doesn't know.
class qdvToolTraceCloner
{
public:
    qdvToolTraceCloner& operator=(qdvToolTraceCloner&&) = delete;

    /// A copy inside the cloner, without allocation; the next copy of the same kind replaces it.
    qdvToolTrace& CloneAsMember(const qdvToolTrace& trace);

    static std::unique_ptr<qdvToolTrace> CloneUnsafe(const qdvToolTrace& trace);
    static misc::qdAutoPointer<qdvToolTrace> Clone(const qdvToolTrace& trace);

private:
    std::tuple<qdvGeneralLinearToolTrace, qdvRevolvedLinearToolTrace, qdvOldThreadToolTrace, qdvTwoPointHelixToolTrace,
        qdvSweepHelixToolTrace, qdvThreadToolTrace>
        m_copies;
};
} // namespace Verifier
