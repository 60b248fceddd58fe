#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "settings/qdDebugSettings.h"

#include <vector>

namespace Verifier
{
struct qdvRotationalField;

struct ProfileCorners
{
    bool areWanted = true; ///< else every point lies on a line of the field

    /// Of the angle between normals from which on a corner lies between them.
    double cosine = 1 - qdDebugSettings::GetEdgesThreshold();
};

/// The outlines of the material, closed and with the material to their left. Where it reaches the axis they run along
/// it.
std::vector<cadcam::qd2dPolyLine<double>> TraceProfile(
    const qdvRotationalField& field, const ProfileCorners& corners = {});
} // namespace Verifier
