#include "tools/parts/qdRevolvedSolidDefinition.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/parts/GetScaledContour.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include <algorithm>

namespace cadcam
{
template <class T>
qdRevolvedSolidDefinition<T>::qdRevolvedSolidDefinition(Units units) : qdSolidDefinition<T>(units)
{
}

template <class T>
qdRevolvedSolidDefinition<T>::qdRevolvedSolidDefinition(const qd2dContour<T>& profile, Units units)
    : qdSolidDefinition<T>(units)
{
    qdRevolvedSolidDefinition::SetProfile(profile);
}

template <class T>
qdRevolvedSolidDefinition<T>::qdRevolvedSolidDefinition(const qd2dPolyLine<T>& profile, Units units)
    : qdSolidDefinition<T>(units)
{
    qdRevolvedSolidDefinition::SetProfile(profile);
}

template <class T>
qdRevolvedSolidDefinition<T>& qdRevolvedSolidDefinition<T>::operator=(const qdRevolvedSolidDefinition& other)
{
    m_profile = qd2dContour<T>(other.m_profile); // an assigned contour would share its elements
    qdSolidDefinition<T>::operator=(other);
    return *this;
}

template <class T>
void qdRevolvedSolidDefinition<T>::SetProfile(const qd2dContour<T>& profile)
{
    constexpr double kProfileTolerance = 1e-5;
    m_profile = qdRevolvedProfileNormalization::ToNormedProfile(profile, kProfileTolerance);
}

template <class T>
void qdRevolvedSolidDefinition<T>::SetProfile(const qd2dPolyLine<T>& profile)
{
    qd2dContour<T> contour;
    for (auto line = profile.BeginLines(); line != profile.EndLines(); ++line)
        contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(*line));
    SetProfile(contour);
}

template <class T>
qd2dPolyLine<T> qdRevolvedSolidDefinition<T>::GetPolygon(T tolerance) const
{
    return qd2dGeometryPolygonizer<T>::Polygonize(m_profile, tolerance);
}

template <class T>
qd2dPolyLine<T> qdRevolvedSolidDefinition<T>::GetPolygon() const
{
    return GetPolygon(0.01f);
}

template <class T>
T qdRevolvedSolidDefinition<T>::GetMaxRadius() const
{
    return std::max(T(0), GetPolygon().GetBoundingBox().GetMaxX());
}

template <class T>
T qdRevolvedSolidDefinition<T>::GetMinHeight() const
{
    const auto box = GetPolygon().GetBoundingBox();
    return box.IsInitialized() ? box.GetMinY() : T(0);
}

template <class T>
qd3dBoundingBox<T> qdRevolvedSolidDefinition<T>::GetBoundingBox() const
{
    const auto profileBox = m_profile.GetBoundingBox();
    if (!profileBox.IsInitialized())
        return {};

    const T radius = GetMaxRadius();
    const T bottom = GetMinHeight();
    return {{-radius, -radius, bottom}, {radius, radius, bottom + profileBox.GetHeight()}};
}

template <class T>
void qdRevolvedSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdRevolvedSolidDefinition<T>::Scale(Units, const double& factor)
{
    m_profile = GetScaledContour<T>(m_profile, factor);
}

template class qdRevolvedSolidDefinition<double>;
} // namespace cadcam
