#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/interface/qdExperimentalTypes.h"
#include "qdVerifierUtil/src/moves/qdMove.h"

#include <boost/format.hpp>

#include <list>
#include <locale>
#include <memory>
#include <vector>

/// The texts by which a replay describes its steps to people.
namespace Verifier
{
using StepFrame = MATH::Frame<float>;
using StepPoint = cadcam::qdTPoint3d<float>;

/// At most three decimals, without trailing zeros; very small and very large numbers with an exponent.
std::string ToShortText(float value);

misc::qdstring GetFrameDebugText(const StepFrame& frame); ///< position, tool axis and roll angle
misc::qdstring GetPointDebugText(const StepPoint& point);
misc::qdstring GetCutDebugText(const StepFrame& start, const StepFrame& end);
misc::qdstring GetCircularCutDebugText(
    const StepFrame& start, const StepFrame& end, const StepPoint& center, const StepPoint& normal);
misc::qdstring GetMoveDebugText(const VerifierUtil::qdMove& move);

/// Gives a value to a format: points as their coordinates, lists as their sizes, and nothing for what has no text.
template <class T>
void AddToText(boost::wformat& format, const T& value)
{
    if constexpr (std::is_arithmetic_v<T>)
        format % value;
    else if constexpr (std::is_enum_v<T>)
        format % static_cast<std::int32_t>(value);
    else if constexpr (std::is_same_v<T, misc::qdstring>)
        format % value.ToWString();
}
inline void AddToText(boost::wformat& format, const std::unique_ptr<const VerifierUtil::qdMove>& move)
{
    format % GetMoveDebugText(*move).ToWString();
}
inline void AddToText(boost::wformat& format, const VerifierUtil::qdvChunkInfo& chunk)
{
    format % chunk.isValid;
}
template <class T>
void AddToText(boost::wformat& format, const std::vector<T>& list)
{
    format % list.size();
}
template <class T>
void AddToText(boost::wformat& format, const misc::qdAutoPointer<std::list<T>>& list)
{
    format % list->size();
}
inline void AddToText(boost::wformat& format, const StepPoint& point)
{
    format % point.x % point.y % point.z;
}
inline void AddToText(boost::wformat& format, const StepFrame& frame)
{
    format % GetFrameDebugText(frame).ToWString();
}

/// Values without a place in the text are left out.
template <class... Values>
misc::qdstring FormatStep(const char* text, const Values&... values)
{
    boost::wformat format(misc::qdstring(text).ToWString(), std::locale::classic());
    format.exceptions(boost::io::no_error_bits);
    (AddToText(format, values), ...);
    return format.str();
}
} // namespace Verifier
