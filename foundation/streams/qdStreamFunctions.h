#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>

namespace misc
{
// Standard streams with the manners of the C library's files. An `origin` is 0 for the beginning, 1 for the current
// position and 2 for the end; any other does nothing.

/// Returns the number of whole items.
std::size_t StreamRead(void* buffer, std::size_t itemSize, std::size_t itemCount, std::istream& stream);
std::size_t StreamWrite(const void* data, std::size_t itemSize, std::size_t itemCount, std::ostream& stream);

/// The next character, or the end-of-file value.
int StreamGetChar(std::istream& stream);

/// Returns -1 when the stream has failed.
int StreamUngetChar(int character, std::istream& stream);
int StreamFlush(std::ostream& stream);

/// Return non-zero when the stream has failed.
int StreamSeekInput(std::istream& stream, std::int64_t offset, int origin);
int StreamSeekOutput(std::ostream& stream, std::int64_t offset, int origin);

std::int64_t StreamTellInput(std::istream& stream);
std::int64_t StreamTellOutput(std::ostream& stream);

/// Non-zero when the stream is in its bad state.
int StreamError(const std::ios& stream);
} // namespace misc
