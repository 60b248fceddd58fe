#pragma once

#include "foundation/qdException.h"

/// Failures of revolved stocks, intersections and restore points.
class QD_API qdVerifierException : public misc::qdExceptionBase<qdVerifierException>
{
public:
    explicit qdVerifierException(std::uint32_t code, const misc::qdException* previous = nullptr);
};
