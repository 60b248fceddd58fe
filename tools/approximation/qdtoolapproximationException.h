/*
 * Pairs numeric codes with texts and passes an optional earlier exception on to the base.
 */
#pragma once

#include "foundation/qdException.h"

/// Failures of the outlines and meshes of tools.
class QD_API qdtoolapproximationException : public misc::qdExceptionBase<qdtoolapproximationException>
{
public:
    explicit qdtoolapproximationException(std::uint32_t code, const misc::qdException* previous = nullptr)
        : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
    {
    }

    using qdExceptionBase::Clone;
    // Puts the copy into the caller's pointer; the using-declaration keeps the Clone without
    // arguments visible, which this overload would hide.
    virtual void Clone(misc::qdAutoPointer<misc::qdException>& copy) const { copy = Clone(); }

private:
    static constexpr misc::qdMessageRow kMessages[] = {
        {2145, L"Invalid Arbor Profile"},
        {2176, L"Couldn't handle qdGenericExtrudedTool object"},
    };
};
