#pragma once

#include "tools/qdToolKind.h"
#include "tools/revolved/qdCornerRadiusType.h"
#include "tools/revolved/qdRevolvedTool.h"

#include <initializer_list>

namespace cadcam
{
/// A revolved tool given by dimensions. The constructors of the kinds check them all; copies and changes of units
/// check nothing.
///
/// Both lengths count from the tip. The kinds take the shoulder length before the flute length, but for `qdSlotMill`.
class QD_API qdTypedRevolvedTool : public qdRevolvedTool
{
public:
    /// The tool's shaft: its diameter, and the height at which a cone from the flutes has reached it (flute length <=
    /// base length <= shoulder length). Both are always above 1e-12. Face mills, corner rounders, countersinks,
    /// counterbores, spot and centre drills, taps and boring bars go straight up instead.
    class QD_API qdShoulderDefinitionExtender : public measures::qdMeasurable
    {
    public:
        qdShoulderDefinitionExtender(double shoulderDiameter, double shoulderBaseLength, Units units);

        double GetShoulderDiameter() const { return m_diameter; }
        double GetShoulderBaseLength() const { return m_baseLength; }
        void SetShoulderDiameter(double diameter);     ///< throws `qdcadcamException` 2185 and keeps the old value
        void SetShoulderBaseLength(double baseLength); ///< throws `qdcadcamException` 2186 and keeps the old value

    protected:
        void Scale(Units newUnits, const double& factor) override;

    private:
        double m_diameter;
        double m_baseLength;
    };

    using Holder = qdHolderDefinition<double>;
    using Arbor = qdArborDefinition<double>;
    using Shoulder = qdShoulderDefinitionExtender;

    double GetToolDiameter() const override { return m_toolDiameter; }
    const Shoulder& GetShoulderDefinition() const { return m_shoulder; }

    /// Whether the shaft differs from the top of the cutting part.
    virtual bool HasDistinctShoulder() const { return IsShoulderDiameterOtherThan(m_toolDiameter); }

    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    /// A small metric tool with an arbor and no holder.
    qdTypedRevolvedTool();

    /// Metric parts for default tools, from (radius, height) pairs. The holder widens from its inner radius.
    static Arbor MakeDefaultArbor(std::initializer_list<qdTPoint2d<double>> profile);
    static Holder MakeDefaultHolder(double innerRadius);

    /// The shaft is as wide as the cutting part and starts on top of it.
    qdTypedRevolvedTool(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor,
        double shoulderLength, Units units);

    qdTypedRevolvedTool(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor,
        double shoulderLength, const Shoulder& shoulder, Units units);

    /// Throws `qdcadcamException` 2158 around what is wrong with the values; they are stored all the same.
    void SetDiameterAndLengths(double toolDiameter, double fluteLength, double shoulderLength);

    bool IsShoulderDiameterOtherThan(double diameter) const;

    /// Throws `qdcadcamException` 2158 for a tool without a diameter.
    void RequireDiameter() const;

    static void ValidateNonZeroDiameter(double diameter);
    static void ValidateToolDiameter(double diameter);
    void ValidateFluteLength(double length) const;
    void ValidateShoulderLength(double length) const;

    void Scale(Units newUnits, const double& factor) override;

private:
    double m_toolDiameter = 0;
    double m_fluteLength = 0;
    double m_shoulderLength = 0;
    Shoulder m_shoulder;
};
} // namespace cadcam
