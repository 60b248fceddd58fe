/*
 * Gives the shared profile checks the two error numbers that a holder reports.
 */
#pragma once

#include "tools/revolved/qdToolPartProfileValidation.h"

namespace cadcam
{
class QD_API qdHolderValidation : public qdToolPartProfileValidation
{
public:
    qdHolderValidation() : qdToolPartProfileValidation({.negativeX = 2209, .invalidContour = 2318}) {}
};
} // namespace cadcam
