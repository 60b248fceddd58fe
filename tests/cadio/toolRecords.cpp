#include "cadio/qdBITools.h"
#include "cadio/qdBOTools.h"
#include "foundation/qdcadcamException.h"
#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/parts/qdCuttingPartDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdNonCuttingPartDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/shaped/qdSpeedShapeTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

namespace
{
using namespace cadcam;
using ToolPointer = misc::qdAutoPointer<qdTool>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr std::uint32_t kVersion = 2055;

std::string Save(const qdTool& tool)
{
    misc::qdMemoryIOStream stream;
    qdBOTools(stream).WriteTool(tool);
    return GetContent(stream);
}

ToolPointer Load(std::string bytes)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    return qdBITools(stream, kVersion).ReadTool();
}

template <class... Inserts>
void AddInserts(std::vector<ToolPointer>& tools)
{
    (tools.push_back(misc::MakeAutoPointer<Inserts>(kMetric)), ...);
}

ToolPointer MakeSteppedMill()
{
    const qdTPoint2d<double> steps[] = {{3, 0}, {3, 5}, {5, 6}, {5, 20}};
    const qdCuttingPartDefinition<double> cutter(MakeRevolvedSolidFromPoints(steps, kMetric));
    const auto tool = misc::MakeAutoPointer<qdGenericRevolvedTool>(MakeCylinderHolder(50, 30, kMetric),
        MakeCylinderArbor(8, 4, kMetric), qdNonCuttingPartDefinition<double>(kMetric), cutter, kMetric);
    tool->SetLabel(L"stepped \x20AC");
    return tool;
}

/// The same mesh twice, the second time above the first.
ToolPointer MakeMeshTool()
{
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(qdTMesh<double>::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
        qdTMesh<double>::Triangles{{.vertexIndices = {0, 1, 2}, .normal = {0, 0, 1}}}, kMetric);
    qdGenericTool::CuttingParts parts;
    for (const double height : {0.0, 5.0})
    {
        const auto placement = misc::MakeAutoPointer<qdGenericTool::Placement>();
        (*placement)(2, 3) = height;
        parts.emplace_back(
            misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(qdMeshSolidDefinition<double>(mesh)), placement);
    }
    return misc::MakeAutoPointer<qdGenericTool>(
        qdGenericTool::HolderParts(), qdGenericTool::ArborParts(), qdGenericTool::NonCuttingParts(), parts, kMetric);
}

std::vector<ToolPointer> MakeAllTools()
{
    std::vector<ToolPointer> tools;
    for (const auto& tool : MakeRevolvedTools())
        tools.push_back(tool);
    AddInserts<qdTriangleTurningTool, qdDiamondTurningTool, qdParallelogramTurningTool, qdSquareTurningTool,
        qdPentagonalTurningTool, qdRoundTurningTool, qdOctagonalTurningTool, qdHexagonalTurningTool,
        qdGrooveTurningTool>(tools);
    tools.push_back(ConvertToGenericExtrudedTool(qdTriangleTurningTool(kMetric), 0.01));
    tools.push_back(misc::MakeAutoPointer<qdWireTool>(0.25, 100, measures::qdMeasurable::Units::Inch, true));
    tools.push_back(misc::MakeAutoPointer<qdGenericSawingTool>());
    tools.push_back(misc::MakeAutoPointer<qdChainSawTool>());
    tools.push_back(misc::MakeAutoPointer<qdOpticDiamondTool>());
    tools.push_back(MakeSteppedMill());
    tools.push_back(MakeMeshTool());
    return tools;
}

TEST(ToolRecords, BringEveryKindBack)
{
    for (const ToolPointer& tool : MakeAllTools())
    {
        const std::string record = Save(*tool);
        const ToolPointer loaded = Load(record);
        EXPECT_EQ(typeid(*loaded), typeid(*tool));
        EXPECT_EQ(loaded->GetUnits(), tool->GetUnits()) << typeid(*tool).name();
        EXPECT_EQ(Save(*loaded), record) << typeid(*tool).name();
    }
}

TEST(ToolRecords, KeepTheirFormat)
{
    using namespace std::string_literals;
    const std::string wire = "\x29\0\0\0"s + "\1\0\0\0"s + "\0\0\0\0\0\0\xF0\x3F"s + "\0\0\0\0\0\0\0\x40"s + "\0"s;
    EXPECT_EQ(Save(qdWireTool(1, 2, kMetric, false)), wire);
    EXPECT_EQ(MessageOf([] { Load("\x2C\0\0\0"s); }), L"Unknown tool type");
}

TEST(ToolRecords, EndDamagedDataInAnException)
{
    for (const ToolPointer& tool :
        {MakeSteppedMill(), MakeMeshTool(), ToolPointer(misc::MakeAutoPointer<qdBullMill>())})
    {
        const std::string record = Save(*tool);
        ForEachDamage(record, record.size(), [](const std::string& damaged) { MessageOf([&] { Load(damaged); }); });
    }
}
} // namespace
