#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A profile turned about the tool axis. In the profile x is the radius and y the height.
template <class T>
class QD_API qdRevolvedSolidDefinition : public qdSolidDefinition<T>
{
public:
    using Units = measures::qdMeasurable::Units;

    explicit qdRevolvedSolidDefinition(Units units); ///< with an empty profile

    /// Both take the profile as `SetProfile` does.
    qdRevolvedSolidDefinition(const qd2dContour<T>& profile, Units units);
    qdRevolvedSolidDefinition(const qd2dPolyLine<T>& profile, Units units);

    qdRevolvedSolidDefinition(const qdRevolvedSolidDefinition&) = default;
    qdRevolvedSolidDefinition& operator=(const qdRevolvedSolidDefinition& other);

    /// Stores the profile in its normed form: rising, counter-clockwise, joined to the axis at both ends.
    virtual void SetProfile(const qd2dContour<T>& profile);
    virtual void SetProfile(const qd2dPolyLine<T>& profile);
    virtual const qd2dContour<T>& GetProfile() const { return m_profile; }

    virtual qd2dPolyLine<T> GetPolygon(T tolerance) const;
    virtual qd2dPolyLine<T> GetPolygon() const; ///< within 0.01

    /// Both are taken from the polygon, and 0 for an empty profile.
    virtual T GetMaxRadius() const;
    virtual T GetMinHeight() const;

    qd3dBoundingBox<T> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qd2dContour<T> m_profile;
};

extern template class qdRevolvedSolidDefinition<double>;
} // namespace cadcam
