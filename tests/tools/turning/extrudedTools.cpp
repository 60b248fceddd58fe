/*
 * Checks what extruded turning tools share: unit conversion, limits for thickness, corner radius
 * and form angle, and the measuring of generic tools. A small Insert class stands for a typed
 * insert, since it adds one length and opens the checks of its base class to the tests. The
 * generic tools are built from rectangular profiles whose height can be read back as the overall
 * length.
 */
#include "geometry2d/qd2dLine.h"
#include "tests/tools/GetErrors.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include "tools/turning/qdTypedExtrudedTool.h"

#include <gtest/gtest.h>

namespace
{
using Units = measures::qdMeasurable::Units;
using Errors = std::vector<std::uint32_t>;
using Solid = qdExtrudedSolidDefinition<double>;

/// An insert with one length of its own.
class Insert : public qdTypedExtrudedTool
{
public:
    explicit Insert(Units units) : qdTypedExtrudedTool(units) {}
    Insert(double thickness, Units units) : qdTypedExtrudedTool(qdHolderDefinition<double>(units), thickness, units) {}

    using qdTypedExtrudedTool::ValidateCornerRadius;
    using qdTypedExtrudedTool::ValidateFormAngle;

    double width = 10;

protected:
    // SetUnits reaches this through the base class, which converts the thickness itself. A derived
    // class must scale each length of its own here, or it keeps the old number under the new unit.
    void ScaleParameters(Units newUnits, double factor) override { width *= factor; }
};

// Default thickness depends on the units: 3 in metric and 0.11 in inches. The width starts as 10
// in either, so from inches it becomes 254.
TEST(qdTypedExtrudedTool, ConvertsThicknessAndParameters)
{
    EXPECT_EQ(Insert(Units::Metric).GetThickness(), 3);
    Insert insert(Units::Inch);
    EXPECT_EQ(insert.GetThickness(), 0.11);
    insert.SetUnits(Units::Metric, false);
    EXPECT_DOUBLE_EQ(insert.GetThickness(), 0.11 * 25.4);
    EXPECT_DOUBLE_EQ(insert.width, 254);
    EXPECT_EQ(insert.GetOverallLength(), 0);
}

// The bounds differ in kind: a thickness of exactly 1e-12 is refused, while a form angle of
// exactly 90 is accepted.
TEST(qdTypedExtrudedTool, ChecksWhatInsertsShare)
{
    EXPECT_EQ(GetErrors([] { Insert(1e-12, Units::Metric); }), (Errors{2325, 2338}));
    EXPECT_EQ(GetErrors([] { Insert(1.1e-12, Units::Metric); }), Errors{});
    EXPECT_EQ(GetErrors([] { Insert::ValidateCornerRadius(0); }), Errors{2342});
    EXPECT_EQ(GetErrors([] { Insert::ValidateFormAngle(90); }), Errors{});
    EXPECT_EQ(GetErrors([] { Insert::ValidateFormAngle(90.00001); }), Errors{2346});
    EXPECT_EQ(GetErrors([] { Insert::ValidateFormAngle(0); }), Errors{2346});
}

TEST(qdGenericExtrudedTool, MeasuresInsertAndHolder)
{
    // The first point is repeated at the end to close the rectangle.
    const auto makeSolid = [](double height)
    {
        return Solid(
            {MakeProfile({{0, 0}, {4, 0}, {4, height}, {0, height}, {0, 0}})}, 0.001, {0, 0, 3}, 0, Units::Metric);
    };
    const qdCuttingPartDefinition<double> insert(makeSolid(6));
    // The holder has no solid, so the overall length is the insert's 6 alone.
    qdGenericExtrudedTool tool(insert, qdHolderDefinition<double>(Units::Metric), Units::Metric);
    EXPECT_DOUBLE_EQ(tool.GetOverallLength(), 6);
    EXPECT_EQ(tool.GetBoundingBox(kCuttingPart), insert.GetSolidDefinition().GetBoundingBox());
    tool.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(tool.GetOverallLength(), 6 / 25.4);

    const qdHolderDefinition<double> holder(makeSolid(50));
    const qdGenericExtrudedTool held(insert, holder, Units::Metric);
    const auto converted = qdToolToGenericToolConverter::Convert(held);
    // Conversion must leave both boxes where they were.
    for (const auto part : {kCuttingPart, kHolderPart})
        EXPECT_EQ(converted->GetBoundingBox(part), held.GetBoundingBox(part));
    EXPECT_TRUE(converted->GetNonCuttingParts().empty());
}
} // namespace
