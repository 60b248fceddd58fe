#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A profile turned about the tool axis. In the profile x is the radius and y the height.
template <>
class QD_API qdRevolvedSolidDefinition<double> : public qdSolidDefinition<double>
{
public:
    explicit qdRevolvedSolidDefinition(Units units) : qdSolidDefinition(units) {} ///< with an empty profile

    /// Both take the profile as `SetProfile` does.
    qdRevolvedSolidDefinition(const qd2dContour<double>& profile, Units units);
    qdRevolvedSolidDefinition(const qd2dPolyLine<double>& profile, Units units);

    qdRevolvedSolidDefinition(const qdRevolvedSolidDefinition&) = default;
    qdRevolvedSolidDefinition& operator=(const qdRevolvedSolidDefinition& other);

    /// Stores the profile in its normed form: rising, counter-clockwise, joined to the axis at both ends.
    virtual void SetProfile(const qd2dContour<double>& profile);
    virtual void SetProfile(const qd2dPolyLine<double>& profile);
    virtual const qd2dContour<double>& GetProfile() const { return m_profile; }

    virtual qd2dPolyLine<double> GetPolygon(double tolerance) const;
    virtual qd2dPolyLine<double> GetPolygon() const; ///< within 0.01

    /// Both are taken from the polygon, and 0 for an empty profile.
    virtual double GetMaxRadius() const;
    virtual double GetMinHeight() const;

    qd3dBoundingBox<double> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qd2dContour<double> m_profile;
};
} // namespace cadcam
