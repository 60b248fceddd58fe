#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

namespace misc
{
/// The data as a zlib stream behind its compressed and its uncompressed length, each a 32-bit number.
std::string MakeZlibBlock(std::string_view data);

/// Reads such a block. Returns false when it is damaged, cut off or longer than wanted; its lengths are not trusted.
bool ReadZlibBlock(std::istream& stream, std::string& data, std::size_t longest = std::string::npos);
} // namespace misc
