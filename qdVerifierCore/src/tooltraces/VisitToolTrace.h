#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

#include <type_traits>

namespace Verifier
{
/// Calls the one of the functions that fits the kind of the trace best and returns what it returns. A function for a
/// base class serves all kinds that have none of their own:
///
///     const float length = VisitToolTrace(trace,
///         [](const qdvLinearToolTrace& trace) { return Length(trace.GetMoveVector()); },
///         [](const qdvToolTrace&) { return 0.f; });
template <class... Functions>
auto VisitToolTrace(const qdvToolTrace& trace, const Functions&... functions)
{
    struct Overloads : Functions...
    {
        using Functions::operator()...;
    };
    using Result = std::invoke_result_t<const Overloads&, const qdvGeneralLinearToolTrace&>;

    struct Visitor final : qdvToolTraceVisitor
    {
        explicit Visitor(const Overloads& overloads) : overloads(overloads) {}
        void Visit(const qdvThreadToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvSweepHelixToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvTwoPointHelixToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvOldThreadToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvRevolvedLinearToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvGeneralLinearToolTrace& trace) override { result = overloads(trace); }
        void Visit(const qdvHelixToolTrace& trace) override { result = overloads(trace); }

        const Overloads& overloads;
        Result result{};
    };

    Visitor visitor{Overloads{functions...}};
    trace.Accept(visitor);
    return visitor.result;
}
} // namespace Verifier
