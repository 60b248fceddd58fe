#pragma once

#include "tools/revolved/qdToolPartProfileValidation.h"

namespace cadcam
{
/// The profile of a shaft may reach left of the axis.
class QD_API qdNonCuttingPartValidation : public qdToolPartProfileValidation
{
public:
    qdNonCuttingPartValidation() : qdToolPartProfileValidation({.negativeX = 0, .invalidContour = 2245}) {}
};
} // namespace cadcam
