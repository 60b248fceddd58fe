#pragma once

#include "geometry2d/qd2dContour.h"

/// The questions to ask about a revolved profile.
namespace cadcam::qdRevolvedProfileValidation
{
bool IsSelfIntersecting(const qd2dContour<double>& profile);
} // namespace cadcam::qdRevolvedProfileValidation
