/*
 * Runs the shared profile checks with the two error numbers kept for arbors.
 */
#pragma once

#include "tools/revolved/qdToolPartProfileValidation.h"

namespace cadcam
{
class QD_API qdArborValidation : public qdToolPartProfileValidation
{
public:
    qdArborValidation() : qdToolPartProfileValidation({.negativeX = 2208, .invalidContour = 2317}) {}
};
} // namespace cadcam
