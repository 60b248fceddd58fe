#pragma once

#include "foundation/qdException.h"

/// Failures inside the engine that have a text but no number.
class QD_API qdvException : public misc::qdExceptionBase<qdvException>
{
public:
    explicit qdvException(const misc::qdstring& message, const misc::qdException* previous = nullptr)
        : qdExceptionBase(0, message, previous)
    {
    }
};
