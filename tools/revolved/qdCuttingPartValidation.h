/*
 * Runs the shared profile checks with the cutting part's error numbers; negative x is an error.
 */
#pragma once

#include "tools/revolved/qdToolPartProfileValidation.h"

namespace cadcam
{
class QD_API qdCuttingPartValidation : public qdToolPartProfileValidation
{
public:
    qdCuttingPartValidation() : qdToolPartProfileValidation({.negativeX = 2206, .invalidContour = 2244}) {}
};
} // namespace cadcam
