#pragma once

#include "foundation/qdException.h"

/// Failures of the geometry in `WMAdapter`.
class QD_API qdWMException : public misc::qdExceptionBase<qdWMException>
{
public:
    explicit qdWMException(std::uint32_t code, const misc::qdException* previous = nullptr);
};
