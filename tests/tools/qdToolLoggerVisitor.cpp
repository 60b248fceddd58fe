/*
 * Compares the text that the logging visitor writes for a tool with the exact text expected,
 * blanks and line ends included. GetText sends a tool through the visitor and returns what was
 * logged; the tests feed it mills, wires, turning tools and a saw. Since whole texts are compared,
 * a changed default value, number format or order of lines in the logger shows up here as a
 * failure.
 */
#include "tools/qdToolLoggerVisitor.h"

#include "geometry2d/qd2dArc.h"
#include "tests/GetError.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include <gtest/gtest.h>

#include <sstream>

namespace
{
using namespace cadcam;

// The logger writes wide characters into the stream, and the result is narrowed so that tests can
// compare plain literals. The stream is declared before the logger, which holds its address, so it
// is destroyed after it. The text is read while the logger still lives, so output must have
// reached the stream by the time AcceptVisitor returns.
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
    // The overall length of 34 is the shoulder length of 30 plus the arbor height of 4; the
    // holder's 30 is left out. Holder and arbor are logged as half sections, so the diameter of 50
    // appears as X = 25 and the diameter of 8 as X = 4. Each outline starts on the axis at the
    // bottom and goes round counterclockwise, without repeating its first point.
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
    // A wire tool logs its two measures only, with no HOLDER or ARBOR lines after them.
    EXPECT_EQ(GetText(qdWireTool(0.25, 10, kMetric, false)),
        "class cadcam::qdWireTool\nGetWireDiameter = 0.250000\nGetWireLength = 10.000000\n");
}

// Runs through the default tools, so a revolved kind added to MakeRevolvedTools is checked here
// without further changes. Besides its class name, each kind must log its diameter.
TEST(qdToolLoggerVisitor, NamesEveryRevolvedKind)
{
    for (const auto& tool : MakeRevolvedTools())
    {
        const std::string text = GetText(*tool);
        const std::string name = text.substr(15, text.find('\n') - 15); // after "class cadcam::"
        // GCC and Clang close the mangled name of a class in a namespace with an E. Searching for
        // the name with that letter makes it match up to its end, so a logged name that is just
        // the beginning of the real one fails.
        EXPECT_NE(std::string(typeid(*tool).name()).find(name + "E"), std::string::npos) << name;
        EXPECT_NE(text.find("GetToolDiameter"), std::string::npos) << name;
    }
}

TEST(qdToolLoggerVisitor, WritesInsertsWithTheirHolders)
{
    // The tool is built from its units alone, so the expected numbers are the defaults of both
    // insert and holder. The arbor's heading has no points after it, unlike that of the mill
    // above, because the default arbor has an empty outline.
    EXPECT_EQ(GetText(qdGrooveTurningTool(measures::qdMeasurable::Units::Metric)), "class cadcam::qdGrooveTurningTool\n"
                                                                                   "Thickness = 3.000000\n"
                                                                                   "Type =  Type A\n"
                                                                                   "Parameter A = 8.000000\n"
                                                                                   "Parameter B = 4.000000\n"
                                                                                   "Parameter C = 5.000000\n"
                                                                                   "Parameter D = 6.000000\n"
                                                                                   "Parameter E = 0.000000\n"
                                                                                   "Corner radius = 0.500000\n"
                                                                                   "HOLDER TurningSolidDefinition\n"
                                                                                   "HOLDER Groove\n"
                                                                                   "HOLDER Generic type A\n"
                                                                                   "HOLDER Parameter A = 100.000000\n"
                                                                                   "HOLDER Parameter B = 30.000000\n"
                                                                                   "HOLDER Parameter C = 26.000000\n"
                                                                                   "HOLDER Parameter D = 6.000000\n"
                                                                                   "HOLDER Parameter E = 45.000000\n"
                                                                                   "HOLDER Parameter F = 0.000000\n"
                                                                                   "HOLDER Parameter G = 0.000000\n"
                                                                                   "HOLDER Parameter H = 0.000000\n"
                                                                                   "HOLDER Parameter I = 0.000000\n"
                                                                                   "HOLDER Height = 10.000000\n"
                                                                                   "HOLDER Hand = Right\n"
                                                                                   "HOLDER Shank = Rectangular\n"
                                                                                   "ARBOR RevolvedSolid\n");
}

// Insert and holder share one circle, a single arc that sweeps 360 degrees. Their heights differ,
// 4 for the insert and 10 for the holder, so mixing up the two would show in the text.
TEST(qdToolLoggerVisitor, WritesOutlines)
{
    using Solid = qdContourTurningSolidDefinition<double>;
    qd2dContour<double> circle;
    circle.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{1, 2}, 5, 0, 360));
    const Solid holder(circle, 10, Solid::Hand::Left, Solid::SK_RECTANGULAR, measures::qdMeasurable::Units::Metric);
    // Expected twice below, once for the insert and once for the holder. In the holder's part the
    // prefix HOLDER stands directly before the first line of the outline, without a blank, and the
    // lines that follow carry no prefix.
    const std::string outline = "class cadcam::qd2dContour\n"
                                "class cadcam::qd2dArc\n"
                                "GetCenter     = class cadcam::qdTPoint2d\n"
                                "x                  = 1.000000\n"
                                "y                  = 2.000000\n\n"
                                "GetRadius     = 5.000000\n"
                                "GetStartAngle = 0.000000\n"
                                "GetSweepAngle = 360.000000\n"
                                "class cadcam::qd2dContour end\n\n";
    EXPECT_EQ(GetText(qdContourTurningTool(qdHolderDefinition<double>(holder), circle, 4)),
        "class cadcam::qdContourTurningTool\n"
        "Thickness = 4.000000\n"
        "Insert: \n" +
            outline +
            "HOLDER ContourTurningSolidDefinition\n"
            "HOLDER Height = 10.000000\n"
            "HOLDER Hand = Left\n"
            "HOLDER Shank = Rectangular\n"
            "HOLDER Contour: \n"
            "HOLDER" +
            outline + "ARBOR RevolvedSolid\n");
}

// Saws are refused with an exception rather than logged as empty text. GetError hands back the
// message, so the wording is checked as well.
TEST(qdToolLoggerVisitor, RefusesSaws)
{
    EXPECT_EQ(GetError([] { GetText(qdChainSawTool()); }), "qdToolLoggerVisitor: Not implemented!");
}
} // namespace
