#pragma once

#include "foundation/qdstring.h"

#include <boost/format/format_fwd.hpp>

namespace misc
{
/// Apart from the other forms of `ToString`, so that only those who fill in such texts need Boost.
QD_API qdstring ToString(const boost::wformat& format);
} // namespace misc
