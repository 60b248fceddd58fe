#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
class qd2dContourHoleFinder
{
public:
    /// Whether a tool profile, followed from its tip, comes down again somewhere: then the tool has an undercut.
    static bool HasHole(const qd2dContour<double>& profile);
};
} // namespace cadcam
