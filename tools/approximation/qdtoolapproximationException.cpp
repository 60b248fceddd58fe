/*
 * Builds the exception from a numeric code: a code in the table brings its text, another the
 * general one.
 */
#include "tools/approximation/qdtoolapproximationException.h"

namespace
{
constexpr misc::qdMessageRow kMessages[] = {
    {2145, L"Invalid Arbor Profile"},
    {2176, L"Couldn't handle qdGenericExtrudedTool object"},
};
}

qdtoolapproximationException::qdtoolapproximationException(std::uint32_t code, const misc::qdException* previous)
    : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
{
}
