/*
 * Checks the change of units through a small measurable object that counts its conversions.
 * SetUnits either scales the length or, with true as second argument, keeps the number and changes
 * just its meaning.
 */
#include "foundation/qdMeasurable.h"

#include "foundation/qdmeasuresException.h"

#include <gtest/gtest.h>

namespace
{
using Units = measures::qdMeasurable::Units;

class Bar : public measures::qdMeasurable
{
public:
    Bar(double length, Units units) : qdMeasurable(units), length(length) {}

    double length;
    int conversions = 0;

protected:
    void Scale(Units newUnits, const double& factor) override
    {
        // Holds because the new units are stored only after scaling; GetUnits still returns the
        // old ones here.
        EXPECT_NE(GetUnits(), newUnits);
        length *= factor;
        ++conversions;
    }
};

constexpr auto kNoUnits = static_cast<Units>(3);

TEST(qdMeasurable, ConvertsLengthsOrReadsThemAnew)
{
    Bar bar(25.4, Units::Metric);
    bar.SetUnits(Units::Metric, false);
    EXPECT_EQ(bar.conversions, 0);

    // 25.4 becomes 25.4 / 25.4 = 1. The later change back to Metric leaves this 1 as it is.
    bar.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(bar.length, 1);
    EXPECT_EQ(Bar(bar).GetUnits(), Units::Inch);

    bar.SetUnits(Units::Metric, true);
    EXPECT_DOUBLE_EQ(bar.length, 1);
    EXPECT_TRUE(bar.IsMetric());
}

TEST(qdMeasurable, RefusesOtherUnits)
{
    EXPECT_THROW(Bar(1, kNoUnits), qdmeasuresException);

    Bar bar(1, Units::Inch);
    // Refused before anything changes, so units and length stay valid.
    EXPECT_THROW(bar.SetUnits(kNoUnits, true), qdmeasuresException);
    EXPECT_EQ(bar.GetUnits(), Units::Inch);
    EXPECT_EQ(bar.conversions, 0);

    EXPECT_EQ(Bar::GetUnitsScaleFactor(Units::Inch, Units::Metric), 25.4);
    EXPECT_THROW(Bar::GetUnitsScaleFactor(Units::Metric, kNoUnits), qdmeasuresException);
}
} // namespace
