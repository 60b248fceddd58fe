#pragma once

#include "qdVerifierCore/src/recording/StoredArguments.h"
#include "qdVerifierCore/src/recording/qdvCallWriter.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

#include <tuple>

namespace Verifier
{
/// A replay's place for what the host may have wanted back.
template <class T>
struct HeldResult
{
    operator T*() { return isGiven ? &value : nullptr; }

    bool isGiven = false;
    T value{};
};

/// An object of the host: a replay only knows whether there was one.
struct HeldObject
{
    explicit operator bool() const { return isGiven; }

    bool isGiven = false;
};

/// What a replay has for a parameter of a call.
template <class Parameter>
struct Held
{
    using type = std::decay_t<Parameter>;
};
template <>
struct Held<const VerifierUtil::qdMove&>
{
    using type = std::unique_ptr<const VerifierUtil::qdMove>;
};
template <class T>
struct Held<T*>
{
    using type = HeldResult<std::remove_const_t<T>>;
};
template <>
struct Held<VerifierUtil::qdvAbstractRendererBase*>
{
    using type = HeldObject;
};
template <>
struct Held<misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler>>
{
    using type = HeldObject;
};
template <>
struct Held<const misc::qdAutoPointer<VerifierUtil::RefineNotifier>&>
{
    using type = HeldObject;
};
template <>
struct Held<const misc::qdAutoPointer<VerifierUtil::NotificationHandler>&>
{
    using type = HeldObject;
};

/// What the operation gets of it.
template <class T>
T& Pass(T& held)
{
    return held;
}
inline const VerifierUtil::qdMove& Pass(std::unique_ptr<const VerifierUtil::qdMove>& move)
{
    return *move;
}

template <class Enumeration>
bool IsBetweenZeroAnd(Enumeration last, Enumeration value)
{
    return value >= Enumeration{0} && value <= last;
}

/// Older logs may hold numbers that no enumerator has any more.
template <class T>
decltype(auto) ToKnown(T& value)
{
    if constexpr (std::is_same_v<T, VerifierUtil::TurningSpindleMode>)
        return IsBetweenZeroAnd(VerifierUtil::TURNING_SPINDLE_ON, value) ? value
                                                                         : VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    else if constexpr (std::is_same_v<T, VerifierUtil::TurningRotaryAxis>)
        return IsBetweenZeroAnd(VerifierUtil::Z_AXIS, value) ? value : VerifierUtil::X_AXIS;
    else if constexpr (std::is_same_v<T, VerifierUtil::GougeExcessReportMode>)
        return IsBetweenZeroAnd(VerifierUtil::GougeExcessReportMode::AsFound, value)
                   ? value
                   : VerifierUtil::GougeExcessReportMode::ByMove;
    else
        return (value);
}

/// Joins the arguments of an operation with the fields that they have in a log.
template <class Operation>
struct CallArguments;

template <class Interface, class Result, class... Parameters>
struct CallArguments<Result (Interface::*)(Parameters...)>
{
    using HeldArguments = std::tuple<typename Held<Parameters>::type...>;

    template <class Log, class Fields, class... Arguments>
    static void Transfer(Log& log, const Fields& fields, Arguments&... arguments)
    {
        fields(log, Mark<Parameters>(arguments)...);
    }

private:
    template <class Parameter, class Argument>
    static decltype(auto) Mark(Argument& argument)
    {
        if constexpr (std::is_lvalue_reference_v<Parameter> && !std::is_const_v<std::remove_reference_t<Parameter>>)
            return ResultOf<Argument>{argument};
        else
            return (argument);
    }
};

template <class Interface, class Result, class... Parameters>
struct CallArguments<Result (Interface::*)(Parameters...) const> : CallArguments<Result (Interface::*)(Parameters...)>
{
};
} // namespace Verifier
