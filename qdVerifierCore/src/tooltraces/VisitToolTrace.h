#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

#include <type_traits>

namespace Verifier
{
/// Hands the trace to a function, with its own type.
template <class Function>
class qdvToolTraceDispatcher final : public qdvToolTraceVisitor
{
public:
    explicit qdvToolTraceDispatcher(const Function& function) : m_function(function) {}

    void Visit(const qdvThreadToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvSweepHelixToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvTwoPointHelixToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvOldThreadToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvRevolvedLinearToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvGeneralLinearToolTrace& trace) override { m_function(trace); }
    void Visit(const qdvHelixToolTrace& trace) override { m_function(trace); }

private:
    const Function& m_function;
};

/// Calls the one of the functions that fits the kind of the trace best and returns what it returns. A function for a
/// base class serves all kinds that have none of their own:
///
///     const float length = VisitToolTrace(
///         trace, [](const qdvLinearToolTrace& linear) { return Length(linear.GetMoveVector()); },
///         [](const qdvToolTrace&) { return 0.f; });
template <class... Functions>
auto VisitToolTrace(const qdvToolTrace& trace, const Functions&... functions)
{
    struct Overloads : Functions...
    {
        using Functions::operator()...;
    };
    const Overloads overloads{functions...};
    using Result = std::invoke_result_t<const Overloads&, const qdvGeneralLinearToolTrace&>;
    if constexpr (std::is_void_v<Result>)
    {
        qdvToolTraceDispatcher dispatcher(overloads);
        trace.Accept(dispatcher);
    }
    else
    {
        Result result{};
        const auto keepResult = [&](const auto& own) { result = overloads(own); };
        qdvToolTraceDispatcher dispatcher(keepResult);
        trace.Accept(dispatcher);
        return result;
    }
}
} // namespace Verifier
