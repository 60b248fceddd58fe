#include "qdverifiermath/qdvCheck.h"

#include "platform/qdDebugOutput.h"

#include <cwchar>

namespace Verifier::math
{
void ReportFailedCheck(const char* expression, std::source_location where) noexcept
{
    wchar_t text[512];
    const int length = std::swprintf(text, std::size(text), L"Assertion failed: %s, file %s, line %u\n", expression,
        where.file_name(), static_cast<unsigned>(where.line()));
    platform::WriteDebugOutput(length > 0 ? text : L"Assertion failed\n");
}
} // namespace Verifier::math
