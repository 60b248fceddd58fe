#pragma once

#include <cstdint>

/// What this folder reports in a `qdmiscException`. Hosts know the numbers, so they never change. Their texts stand in
/// the source file of the exception.
namespace qdmiscError
{
enum Number : std::uint32_t
{
    ValueCutShort = 2018, ///< a stream ends within a value
    CannotWrite = 2149,
    TooLargeFor32Bits = 2157,
    ValueToTextFailed = 2576,
    TextTooLong = 2578,
    TextToValueFailed = 2579,
    CannotOpenFile = 3601,
    StoppedByUser = 6000,
    Utf8NotSupported = 8007,
    UnknownFormat = 10008,
    EndOfStream = 10012
};
} // namespace qdmiscError
