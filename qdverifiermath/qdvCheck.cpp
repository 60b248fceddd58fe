/*
 * Formats a broken precondition into a buffer on the stack and sends it to the debug output.
 */
#include "qdverifiermath/qdvCheck.h"

#include "platform/qdDebugOutput.h"

#include <cwchar>

namespace Verifier::math
{
void ReportFailedCheck(const char* expression, const char* file, int line) noexcept
{
    wchar_t text[512];
    const int length =
        std::swprintf(text, std::size(text), L"Assertion failed: %s, file %s, line %d\n", expression, file, line);
    // A negative result means that formatting failed, for instance because the text didn't fit.
    platform::WriteDebugOutput(length > 0 ? text : L"Assertion failed\n");
}
} // namespace Verifier::math
