/*
 * Stores the profile of a turned solid and measures it. Contours and polylines both end in the
 * contour version of `SetProfile`, which norms them, so the other methods can rely on one form.
 * Radius and lowest height are read from a polygon of the profile, and the bounding box is put
 * together from these two.
 */
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/parts/GetScaledContour.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include <algorithm>

namespace cadcam
{
qdRevolvedSolidDefinition<double>::qdRevolvedSolidDefinition(const qd2dContour<double>& profile, Units units)
    : qdSolidDefinition(units)
{
    // Named with its class because virtual calls in a constructor don't reach overrides of derived
    // classes.
    qdRevolvedSolidDefinition::SetProfile(profile);
}

qdRevolvedSolidDefinition<double>::qdRevolvedSolidDefinition(const qd2dPolyLine<double>& profile, Units units)
    : qdSolidDefinition(units)
{
    qdRevolvedSolidDefinition::SetProfile(profile);
}

qdRevolvedSolidDefinition<double>& qdRevolvedSolidDefinition<double>::operator=(const qdRevolvedSolidDefinition& other)
{
    m_profile = qd2dContour<double>(other.m_profile); // an assigned contour would share its elements
    qdSolidDefinition::operator=(other);
    return *this;
}

void qdRevolvedSolidDefinition<double>::SetProfile(const qd2dContour<double>& profile)
{
    using namespace qdRevolvedProfileNormalization;
    m_profile = ToNormedProfile(profile, kProfileTolerance);
}

void qdRevolvedSolidDefinition<double>::SetProfile(const qd2dPolyLine<double>& profile)
{
    // Goes through the virtual contour version, so a derived class that overrides that one gets
    // polylines too.
    SetProfile(qd2dContourFlattener<double>::Flatten(profile));
}

qd2dPolyLine<double> qdRevolvedSolidDefinition<double>::GetPolygon(double tolerance) const
{
    return qd2dGeometryPolygonizer<double>::Polygonize(m_profile, tolerance);
}

qd2dPolyLine<double> qdRevolvedSolidDefinition<double>::GetPolygon() const
{
    return GetPolygon(0.01f);
}

double qdRevolvedSolidDefinition<double>::GetMaxRadius() const
{
    return std::max(0.0, GetPolygon().GetBoundingBox().GetMaxX());
}

double qdRevolvedSolidDefinition<double>::GetMinHeight() const
{
    const auto box = GetPolygon().GetBoundingBox();
    return box.IsInitialized() ? box.GetMinY() : 0.0;
}

qd3dBoundingBox<double> qdRevolvedSolidDefinition<double>::GetBoundingBox() const
{
    const auto profileBox = m_profile.GetBoundingBox();
    if (!profileBox.IsInitialized())
        return {};

    const double radius = GetMaxRadius();
    const double bottom = GetMinHeight();
    // Turning makes x and y symmetric: radius 5 with heights from 2 to 12 gives (-5, -5, 2) to (5,
    // 5, 12).
    return {{-radius, -radius, bottom}, {radius, radius, bottom + profileBox.GetHeight()}};
}

// No new norming is needed: a positive factor keeps the direction of the profile, and points on
// the axis stay at x = 0.
void qdRevolvedSolidDefinition<double>::Scale(Units, const double& factor)
{
    m_profile = GetScaledContour(m_profile, factor);
}
} // namespace cadcam
