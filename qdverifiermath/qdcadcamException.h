#pragma once

#include "foundation/qdException.h"

/// Failures of geometry, tools, meshes and their files.
class QD_API qdcadcamException : public misc::qdExceptionBase<qdcadcamException>
{
public:
    explicit qdcadcamException(std::uint32_t code, const misc::qdException* previous = nullptr);
};
