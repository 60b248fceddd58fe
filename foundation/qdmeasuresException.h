#pragma once

#include "foundation/qdException.h"

/// Failures of units and their conversion.
class QD_API qdmeasuresException : public misc::qdExceptionBase<qdmeasuresException>
{
public:
    enum Error : std::uint32_t
    {
        UnknownUnits = 2141,
        UndefinedScaleFactor = 2146
    };

    explicit qdmeasuresException(std::uint32_t code, const misc::qdException* previous = nullptr)
        : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
    {
    }

    using qdExceptionBase::Clone;
    virtual void Clone(misc::qdAutoPointer<misc::qdException>& copy) const { copy = Clone(); }

private:
    static constexpr misc::qdMessageRow kMessages[] = {
        {UnknownUnits, L"Unknown Units"},
        {UndefinedScaleFactor, L"Undefined ScaleFactor"},
    };
};
