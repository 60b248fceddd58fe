#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "settings/qdDebugSettings.h"

#include <vector>

namespace Verifier
{
struct qdvRotationalField;

struct ProfileCorners
{
    bool areWanted = true; ///< without corners, each point lies on a nail

    /// Cosine of the angle between two normals from which on there is a corner between them.
    double cosine = 1 - qdDebugSettings::GetEdgesThreshold();
};

/// The closed outlines of the material, which lies on their left. Where the material reaches the axis, the outline runs
/// along it.
std::vector<cadcam::qd2dPolyLine<double>> TraceProfile(
    const qdvRotationalField& field, const ProfileCorners& corners = {});
} // namespace Verifier
