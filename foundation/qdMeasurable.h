#pragma once

#include "foundation/qdExport.h"

#include <cstdint>

namespace measures
{
constexpr double GetInchToMillimeterFactor()
{
    return 25.4;
}
constexpr double GetMillimeterToInchFactor()
{
    return 0.03937007874015748;
}

/// The base of everything that carries lengths: it knows whether they are millimetres or inches.
class QD_API qdMeasurable
{
public:
    enum class Units : std::int32_t
    {
        Metric = 1,
        Inch = 2
    };

    static constexpr Units ToUnits(bool isMetric) { return isMetric ? Units::Metric : Units::Inch; }

    /// Throws `qdmeasuresException::UndefinedScaleFactor` for anything but the two systems.
    static double GetUnitsScaleFactor(Units from, Units to);

    /// Throws `qdmeasuresException::UnknownUnits` for anything but the two systems.
    explicit qdMeasurable(Units units);
    qdMeasurable(const qdMeasurable&) = default;
    qdMeasurable& operator=(const qdMeasurable&) = default;
    virtual ~qdMeasurable() = default;

    Units GetUnits() const { return m_units; }
    bool IsMetric() const { return m_units == Units::Metric; }

    /// Converts all lengths, or with `keepValues` reads the same numbers in the new system. Engines go on with a tool
    /// as it was until the next `SetTool`. Throws `qdmeasuresException::UnknownUnits` for anything but the two systems.
    void SetUnits(Units newUnits, bool keepValues);

protected:
    /// Multiplies all lengths by the factor; the object still reports its old units.
    virtual void Scale(Units newUnits, const double& factor) = 0;

private:
    Units m_units;
};
} // namespace measures
