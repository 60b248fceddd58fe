#pragma once

#include "foundation/qdstring.h"

#include <cstddef>

namespace misc
{
/// The value of a key in a section of an INI file, cut at the maximum length. Names match without regard to case;
/// blanks around a value and one pair of quotes are no part of it. A missing file, section or key gives the default.
qdstring ReadProfileString(const qdstring& section, const qdstring& key, const qdstring& defaultValue,
    const qdstring& fileName, std::size_t maximumLength);
} // namespace misc
