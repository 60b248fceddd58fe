/*
 * Renders a Boost format, whose arguments must already be fed in.
 */
#include "foundation/FormatToString.h"

#include <boost/format.hpp>

namespace misc
{
qdstring ToString(const boost::wformat& format)
{
    return format.str();
}
} // namespace misc
