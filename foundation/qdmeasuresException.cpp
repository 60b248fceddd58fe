#include "foundation/qdmeasuresException.h"

namespace
{
constexpr misc::qdMessageRow kMessages[] = {
    {2141, L"Unknown Units"},
    {2146, L"Undefined ScaleFactor"},
};
}

qdmeasuresException::qdmeasuresException(std::uint32_t code, const misc::qdException* previous)
    : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
{
}
