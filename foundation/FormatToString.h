#pragma once

#include "foundation/qdstring.h"

#include <boost/format/format_fwd.hpp>

namespace misc
{
/// Apart from the other forms of `ToString`, which hosts call: they need no Boost.
qdstring ToString(const boost::wformat& format);
} // namespace misc
