#include "tools/qdToolLoggerVisitor.h"

#include "tests/GetError.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"

#include <gtest/gtest.h>

#include <sstream>

namespace
{
using namespace cadcam;

std::string GetText(const qdTool& tool)
{
    std::wostringstream stream;
    qdToolLoggerVisitor logger(misc::MakeTxtOutputStream(&stream));
    tool.AcceptVisitor(logger);
    return misc::qdstring(stream.str()).WideToAnsi();
}

TEST(qdToolLoggerVisitor, WritesMeasuresAndHeldParts)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    const auto holder = MakeCylinderHolder(50, 30, kMetric);
    const auto arbor = MakeCylinderArbor(8, 4, kMetric);
    EXPECT_EQ(GetText(qdBullMill(10, holder, 30, 25, arbor, 2, {10, 25, kMetric}, kMetric)),
        "class cadcam::qdBullMill\n"
        "GetCornerRadius     = 2.000000\n"
        "GetCornerRadiusType = corner\n"
        "GetShoulderLength   = 30.000000\n"
        "GetToolDiameter     = 10.000000\n"
        "GetOverallLength    = 34.000000\n"
        "GetFluteLength      = 25.000000\n"
        "HOLDER RevolvedSolid\n"
        "HOLDER X=0.000000 Y=0.000000\n"
        "HOLDER X=25.000000 Y=0.000000\n"
        "HOLDER X=25.000000 Y=30.000000\n"
        "HOLDER X=0.000000 Y=30.000000\n"
        "ARBOR RevolvedSolid\n"
        "ARBOR X=0.000000 Y=0.000000\n"
        "ARBOR X=4.000000 Y=0.000000\n"
        "ARBOR X=4.000000 Y=4.000000\n"
        "ARBOR X=0.000000 Y=4.000000\n");
    EXPECT_EQ(GetText(qdWireTool(0.25, 10, kMetric, false)),
        "class cadcam::qdWireTool\nGetWireDiameter = 0.250000\nGetWireLength = 10.000000\n");
}

TEST(qdToolLoggerVisitor, NamesEveryRevolvedKind)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        const std::string text = GetText(*tool);
        const std::string name = text.substr(15, text.find('\n') - 15); // after "class cadcam::"
        EXPECT_NE(std::string(typeid(*tool).name()).find(name + "E"), std::string::npos) << name;
        EXPECT_NE(text.find("GetToolDiameter"), std::string::npos) << name;
    }
}

TEST(qdToolLoggerVisitor, RefusesSaws)
{
    EXPECT_EQ(GetError([] { GetText(qdChainSawTool()); }), "qdToolLoggerVisitor: Not implemented!");
}
} // namespace
