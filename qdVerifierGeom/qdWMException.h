/*
 * Ties the numeric error codes of this geometry to their texts, which the constructor looks up and
 * hands to the common exception base.
 */
#pragma once

#include "foundation/qdException.h"

/// Failures of the geometry in `WMAdapter`.
class QD_API qdWMException : public misc::qdExceptionBase<qdWMException>
{
public:
    enum Error : std::uint32_t
    {
        CannotTriangulate = 7053
    };

    // Takes a plain number instead of Error, so that codes without an enumerator, such as 7051,
    // can be raised too.
    explicit qdWMException(std::uint32_t code, const misc::qdException* previous = nullptr)
        : qdExceptionBase(code, misc::FindMessage(kMessages, code, L""), previous)
    {
    }

private:
    static constexpr misc::qdMessageRow kMessages[] = {
        {0, L"Unknown exception."},
        {1, L"Index out of range in WMAdapter"},
        {2, L"Negative Polynom degree"},
        {7051, L"Division by zero in polynom"},
        {7052, L"Different dimmensions of input data in Approx"},
        {CannotTriangulate, L"Contour triangulation error"},
    };
};
