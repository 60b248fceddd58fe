#pragma once

#include "foundation/qdException.h"

/// Failures of revolved stocks, intersections and restore points.
class QD_API qdVerifierException : public misc::qdExceptionBase<qdVerifierException>
{
public:
    /// What the engine reports itself. Hosts know the numbers, so they never change.
    enum Error : std::uint32_t
    {
        // Outlines of revolved stocks:
        InvalidElement = 3310,
        MixedElements = 3311,
        Gap = 3312,
        SelfIntersection = 3313,
        BelowAxis = 3314,
        OpenOffAxis = 3315,
        EmptyContour = 3321,

        OpenSection = 3323,
        OutOfMemory = 3325,
        InvalidRestorePoint = 3326,
        NoSpindleDirection = 4624
    };

    explicit qdVerifierException(std::uint32_t code, const misc::qdException* previous = nullptr);
};
