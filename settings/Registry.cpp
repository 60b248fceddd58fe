/*
 * Makes "PrintHelp" and "PRINTHELP" share the key "printhelp", whatever the global locale.
 */
#include "settings/Registry.h"

#include <boost/algorithm/string/case_conv.hpp>

namespace qdDebugSettings::detail
{
std::string ToLowerKey(const std::string& name)
{
    return boost::algorithm::to_lower_copy(name, std::locale::classic());
}
} // namespace qdDebugSettings::detail
