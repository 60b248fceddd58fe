#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
struct BarrelProfilePositions;

/// A barrel mill that is given by its profile radius and three measures, each of which can be stated in two ways.
class QD_API qdBarrelAdvancedMill : public qdToolKind<qdBarrelAdvancedMill, qdCornerTool>
{
public:
    /// One of the three measures: a length, and a type that says which one it is.
    class QD_API ProfileDefinition : public measures::qdMeasurable
    {
    public:
        std::int32_t GetType() const { return m_type; }
        double GetValue() const { return m_value; }

        /// Both throw a `qdcadcamException` for what the measure can't be, and keep what they had.
        void SetType(std::int32_t type);
        void SetValue(double value);

    protected:
        struct Errors
        {
            Error unknownType;
            Error notPositive; ///< none for a value that may be negative
        };

        ProfileDefinition(const Errors& errors, std::int32_t type, double value, Units units);

        void Scale(Units newUnits, const double& factor) override { m_value *= factor; }

    private:
        Errors m_errors;
        std::int32_t m_type;
        double m_value;
    };

    /// How far up the flutes go.
    class QD_API FluteHeightDefinition : public ProfileDefinition
    {
    public:
        enum Type : std::int32_t
        {
            kUpperDiameter = 0, ///< of the profile arc at the top of the flutes
            kFluteLength = 1
        };

        FluteHeightDefinition(std::int32_t type = 0, double value = 10, Units units = Units::Metric);
    };

    /// How high the profile arc lies.
    class QD_API AxialPositionDefinition : public ProfileDefinition
    {
    public:
        enum Type : std::int32_t
        {
            kAxialDistance = 0,    ///< from the tip up to the arc's centre
            kReferenceDiameter = 1 ///< of the arc's circle at the height of the tip
        };

        /// With the other defaults the flutes become 18 long.
        AxialPositionDefinition(std::int32_t type = 0, double value = 8.253205655191037, Units units = Units::Metric);
    };

    /// How far out the profile arc lies.
    class QD_API RadialPositionDefinition : public ProfileDefinition
    {
    public:
        enum Type : std::int32_t
        {
            kRadialDistance = 0, ///< from the axis to the arc's centre, negative when that lies beyond the axis
            kMaximumDiameter = 1
        };

        RadialPositionDefinition(std::int32_t type = 0, double value = -2, Units units = Units::Metric);
    };

    qdBarrelAdvancedMill();

    /// The flute length and the tool diameter follow from the definitions.
    qdBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight, const AxialPositionDefinition& axialPosition,
        const RadialPositionDefinition& radialPosition, qdCornerRadiusType cornerRadiusType, double cornerRadius,
        double shoulderLength, double profileRadius, const Holder& holder, const Arbor& arbor, const Shoulder& shoulder,
        Units units);

    double GetProfileRadius() const { return m_profileRadius; }
    double GetReferenceDiameter() const { return m_referenceDiameter; }
    double GetUpperDiameter() const { return m_upperDiameter; }
    double GetAxialDistance() const { return m_axialDistance; }
    double GetRadialDistance() const { return m_radialDistance; }

    const FluteHeightDefinition& GetFluteHeightDefinition() const { return m_fluteHeight; }
    const AxialPositionDefinition& GetAxialPositionDefinition() const { return m_axialPosition; }
    const RadialPositionDefinition& GetRadialPositionDefinition() const { return m_radialPosition; }

    bool HasDistinctShoulder() const override { return IsShoulderDiameterOtherThan(m_upperDiameter); }

protected:
    void Scale(Units newUnits, const double& factor) override;
    std::vector<double*> GetLengths() override
    {
        return {&m_profileRadius, &m_cornerRadius, &m_referenceDiameter, &m_upperDiameter, &m_axialDistance,
            &m_radialDistance};
    }

private:
    qdBarrelAdvancedMill(const BarrelProfilePositions& positions, double shoulderLength, const Holder& holder,
        const Arbor& arbor, const Shoulder& shoulder, Units units);

    void Validate();

    double m_profileRadius;
    double m_referenceDiameter;
    double m_upperDiameter;
    double m_axialDistance;
    double m_radialDistance;
    FluteHeightDefinition m_fluteHeight;
    AxialPositionDefinition m_axialPosition;
    RadialPositionDefinition m_radialPosition;
};
} // namespace cadcam
