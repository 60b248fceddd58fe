#pragma once

#include "foundation/qdException.h"

/// Failures of the outlines and meshes of tools.
class QD_API qdtoolapproximationException : public misc::qdExceptionBase<qdtoolapproximationException>
{
public:
    explicit qdtoolapproximationException(std::uint32_t code, const misc::qdException* previous = nullptr);

    using qdExceptionBase::Clone;
    virtual void Clone(misc::qdAutoPointer<misc::qdException>& copy) const { copy = Clone(); }
};
