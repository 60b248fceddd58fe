#pragma once

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/qdToolChecks.h"
#include "tools/turning/qdExtrudedTool.h"

namespace cadcam
{
/// A turning insert given by dimensions. It has no bounding box: its place depends on the holder. Its constructors
/// throw a `qdcadcamException` for a bad value or a holder that is made for other inserts.
class QD_API qdTypedExtrudedTool : public qdExtrudedTool
{
public:
    double GetThickness() const { return m_thickness; }

    /// Always empty, and so all lengths are 0.
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t) const override { return {}; }

protected:
    using InsertType = qdTurningSolidDefinition<double>::InsertType;

    /// All three leave the arbor empty; the first two take the usual thickness. The last one throws
    /// `qdcadcamError::InvalidTypedExtrudedTool` around a bad thickness.
    explicit qdTypedExtrudedTool(Units units);
    qdTypedExtrudedTool(const qdHolderDefinition<double>& holder, Units units);
    qdTypedExtrudedTool(const qdHolderDefinition<double>& holder, double thickness, Units units);

    /// A holder of the usual shape.
    static qdHolderDefinition<double> MakeDefaultHolder(Units units, InsertType insertType);

    /// What several inserts demand of their parameters. Each throws a `qdcadcamException` of its own.
    static void ValidateThickness(double thickness)
    {
        CheckToolValue(thickness > kRounding, Error::ThicknessNotPositive);
    }
    static void ValidateCornerRadius(double cornerRadius)
    {
        CheckToolValue(cornerRadius > kRounding, Error::CornerRadiusNotPositive);
    }
    static void ValidateInscribedCircleDiameter(double diameter)
    {
        CheckToolValue(diameter > kRounding, Error::InscribedCircleNotPositive);
    }
    static void ValidateCornerRadiusAgainstDiameter(double cornerRadius, double inscribedCircleDiameter);
    static void ValidateWidth(double width) { CheckToolValue(width > kRounding, Error::WidthNotPositive); }
    static void ValidateCuttingEdgeDistance(double distance)
    {
        CheckToolValue(distance > kRounding, Error::CuttingEdgeDistanceNotPositive);
    }
    static void ValidateFormAngle(double degrees)
    {
        CheckToolValue(degrees > kRounding && degrees <= 90 + kRounding, Error::FormAngleNotWithin90);
    }

    /// The holder must be made for inserts of this type.
    void ValidateHolder(InsertType insertType) const;

    void Scale(Units newUnits, const double& factor) override;

private:
    double m_thickness;
};
} // namespace cadcam
