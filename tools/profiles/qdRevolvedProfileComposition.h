#pragma once

#include "tools/profiles/qdRevolvedProfileNormalization.h"

/// Joining the profiles of a tool's parts. False always means that they didn't fit: then they follow each other.
namespace cadcam::qdRevolvedProfileComposition
{
/// As `AddProfile`, but an empty composite takes the profile as it is.
inline bool AddToCompositeProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance)
{
    if (!composite.IsEmpty() && !profile.IsEmpty())
        return qdRevolvedProfileNormalization::AddProfile(composite, profile, tolerance);
    composite.AddGeometries(qd2dContour<double>(profile));
    return true;
}

inline bool CombineOverlappingProfiles(const qd2dContour<double>& first, const qd2dContour<double>& second,
    qd2dContour<double>& combined, double tolerance)
{
    combined = qd2dContour<double>(first);
    return AddToCompositeProfile(combined, second, tolerance);
}
} // namespace cadcam::qdRevolvedProfileComposition
