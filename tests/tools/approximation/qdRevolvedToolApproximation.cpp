#include "tools/approximation/qdRevolvedToolApproximation.h"

#include "geometry2d/qd2dArc.h"
#include "tools/approximation/qdBullMillApproximation.h"
#include "tools/approximation/qdEndMillApproximation.h"
#include "tools/approximation/qdSpherMillApproximation.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using Points = std::vector<qdTPoint2d<double>>;

const qdArborDefinition<double> kNoArbor(Units::Metric);
const qdHolderDefinition<double> kNoHolder(Units::Metric);

qdEndMill MakeEndMill(double diameter, double fluteLength, double shoulderLength)
{
    return {diameter, kNoHolder, shoulderLength, fluteLength, kNoArbor, Units::Metric};
}

qdEndMill MakeNeckedEndMill(double diameter, double fluteLength, double shoulderLength, const Shoulder& shoulder)
{
    return {diameter, kNoHolder, shoulderLength, fluteLength, kNoArbor, shoulder, Units::Metric};
}

/// The ends of the elements; they must meet exactly.
Points GetPoints(const qd2dContour<double>& contour)
{
    if (contour.IsEmpty())
        return {};
    EXPECT_TRUE(contour.IsValid(0));
    Points points{contour.GetStartPoint()};
    for (const auto& element : contour.GetElements())
        points.push_back(element->GetEndPoint());
    return points;
}

TEST(qdEndMillApproximation, SplitsTheOutlineAtTheFluteLength)
{
    const struct
    {
        const char* name;
        qdEndMill tool;
        double profileTolerance;
        Points cutting, nonCutting;
    } cases[] = {
        {"straight", MakeEndMill(10, 20, 40), 0, {{0, 0}, {5, 0}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"no shaft", MakeEndMill(10, 20, 20), 0, {{0, 0}, {5, 0}, {5, 20}}, {}},
        {"shrunk", MakeEndMill(10, 20, 40), 0.5, {{0, 0.5}, {4.5, 0.5}, {4.5, 20}}, {{4.5, 20}, {4.5, 40}}},
        {"grown", MakeEndMill(10, 20, 40), -0.5, {{0, -0.5}, {5.5, -0.5}, {5.5, 20}}, {{5.5, 20}, {5.5, 40}}},
        {"neck with a cone", MakeNeckedEndMill(10, 20, 40, Shoulder(8, 25, Units::Metric)), 0,
            {{0, 0}, {5, 0}, {5, 20}}, {{5, 20}, {4, 25}, {4, 40}}},
        {"neck with a step", MakeNeckedEndMill(10, 20, 40, Shoulder(8, 20, Units::Metric)), 0,
            {{0, 0}, {5, 0}, {5, 20}, {4, 20}}, {{4, 20}, {4, 40}}},
        {"wide cutter on a thin shaft", MakeNeckedEndMill(100, 10, 60, Shoulder(20, 10, Units::Metric)), 0,
            {{0, 0}, {50, 0}, {50, 10}, {10, 10}}, {{10, 10}, {10, 60}}},
    };
    for (const auto& c : cases)
    {
        const qdEndMillApproximation<double> approximation(c.tool, 0, c.profileTolerance);
        EXPECT_EQ(GetPoints(approximation.GetFirstProfileDefinition()), c.cutting) << c.name;
        EXPECT_EQ(GetPoints(approximation.GetSecondProfileDefinition()), c.nonCutting) << c.name;
    }
}
} // namespace
