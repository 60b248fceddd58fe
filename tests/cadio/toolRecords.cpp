/*
 * Saves tools with qdBOTools, reads them back with qdBITools and compares records instead of
 * tools, so that one string comparison covers each stored value. MakeAllTools supplies the kinds
 * for the round trip. The tests of old versions edit a record of today into an older layout, load
 * it as that version and save it again, which shows what the reader filled in or dropped. The last
 * test feeds damaged records to the reader.
 */
#include "cadio/qdBITools.h"
#include "cadio/qdBOTools.h"
#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/GetError.h"
#include "tests/cadio/RecordTesting.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdLolMill.h"
#include "tools/mills/qdSlotMill.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"

#include <cmath>
#include <numbers>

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

// Takes the bytes by value because Attach gets a pointer to writable data, and this copy lives
// until ReadTool has returned.
ToolPointer Load(std::string bytes, std::uint32_t version = kVersion)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    return qdBITools(stream, version).ReadTool();
}

template <class... Inserts>
void AddInserts(std::vector<ToolPointer>& tools)
{
    (tools.push_back(misc::MakeAutoPointer<Inserts>(kMetric)), ...);
}

ToolPointer MakeSteppedMill()
{
    // The profile steps from x = 3 out to x = 5 between the heights 5 and 6, so the cutter is no
    // plain cylinder.
    const qdTPoint2d<double> steps[] = {{3, 0}, {3, 5}, {5, 6}, {5, 20}};
    const qdCuttingPartDefinition<double> cutter(MakeRevolvedSolidFromPoints(steps, kMetric));
    const auto tool = misc::MakeAutoPointer<qdGenericRevolvedTool>(MakeCylinderHolder(50, 30, kMetric),
        MakeCylinderArbor(8, 4, kMetric), qdNonCuttingPartDefinition<double>(kMetric), cutter, kMetric);
    // The last character does not fit into one byte, so a label cut down to narrow characters
    // would come back changed.
    tool->SetLabel(L"stepped \x20AC");
    return tool;
}

/// The same mesh twice, the second time above the first.
ToolPointer MakeMeshTool()
{
    // Both parts below hold this one mesh, so the record has to cope with a mesh that is used
    // twice.
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(qdTMesh<double>::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
        qdTMesh<double>::Triangles{{.vertexIndices = {0, 1, 2}, .normal = {0, 0, 1}}}, kMetric);
    qdGenericTool::CuttingParts parts;
    for (const double height : {0.0, 5.0})
    {
        // Each part needs a placement of its own, as it keeps the pointer: with a shared one, both
        // parts would end at height 5. Element (2, 3) is the shift along z.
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
    // The only tool here that is given inches outright, so that the units are not metric
    // throughout.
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
        // Compares the dynamic types behind the base pointers, so a tool that comes back as a more
        // general kind fails here.
        EXPECT_EQ(typeid(*loaded), typeid(*tool));
        EXPECT_EQ(loaded->GetUnits(), tool->GetUnits()) << typeid(*tool).name();
        // Stands in for a comparison of the tools field by field. What the writer leaves out goes
        // unnoticed.
        EXPECT_EQ(Save(*loaded), record) << typeid(*tool).name();
    }
}

/// Their sizes just fit together, as far as six digits in inches tell them.
TEST(ToolRecords, BringToolsBackWhoseUnitsHaveChanged)
{
    constexpr auto kInch = measures::qdMeasurable::Units::Inch;
    // Rounding each size on its own makes them disagree slightly. For 16 mm the diameter becomes
    // 0.629921 and the radius 0.314961, and twice that radius is 0.629922, which is more than the
    // diameter. Such tools must still be built and loaded.
    const auto toInches = [](double millimetres) { return std::round(millimetres / 25.4 * 1e6) / 1e6; };
    const auto holder = MakeCylinderHolder(2, 1, kInch);
    const auto arbor = MakeCylinderArbor(0.2, 0.4, kInch);
    for (const double size : {0.3, 6.6, 16.0, 38.8})
    {
        const double diameter = toInches(size);
        const double radius = toInches(size / 2);
        // The height of a cone with 59 degrees between axis and side, half of the 118 that the
        // drill is given below. For 16 mm this is 8 / tan(59°), about 4.807 mm, before the change
        // to inches.
        const double tip = toInches(size / 2 / std::tan(std::numbers::pi * 59 / 180));
        const qdTypedRevolvedTool::Shoulder shoulder(diameter, 2, kInch);
        const ToolPointer tools[] = {
            misc::MakeAutoPointer<qdBullMill>(diameter, holder, 3, 2, arbor, radius, shoulder, kInch),
            misc::MakeAutoPointer<qdSlotMill>(3, holder, diameter, arbor, radius, qdCornerRadiusType::Corner, kInch),
            misc::MakeAutoPointer<qdLolMill>(diameter, holder, 3, radius, arbor, radius, kInch),
            misc::MakeAutoPointer<qdBarrelMill>(diameter, diameter, holder, 3, diameter, arbor, 0, 4, kInch),
            misc::MakeAutoPointer<qdDrill>(
                diameter, holder, tip, tip, arbor, 118, qdTypedRevolvedTool::Shoulder(diameter, tip, kInch), kInch),
        };
        for (const ToolPointer& tool : tools)
            for (const auto units : {kMetric, kInch})
            {
                // The tools start in inches, so the first round saves them after one change of
                // units and the second after changing back, with the rounding of both steps in
                // their sizes.
                tool->SetUnits(units, false);
                // Asks only that saving and loading succeed. The sizes are not compared, since the
                // changes of units may move their last digits.
                EXPECT_EQ(GetError([&] { Load(Save(*tool)); }), "nothing thrown") << typeid(*tool).name() << size;
            }
    }
}

TEST(ToolRecords, KeepTheirFormat)
{
    using namespace std::string_literals;
    // Spells out the bytes, because a round trip would still succeed if writer and reader changed
    // together. The record is the code 41, the units, the doubles 1.0 and 2.0 and a flag,
    // little-endian and 4 + 4 + 8 + 8 + 1 = 25 bytes long. The suffix s keeps the zero bytes, at
    // the first of which a plain literal would end.
    const std::string wire = "\x29\0\0\0"s + "\1\0\0\0"s + "\0\0\0\0\0\0\xF0\x3F"s + "\0\0\0\0\0\0\0\x40"s + "\0"s;
    EXPECT_EQ(Save(qdWireTool(1, 2, kMetric, false)), wire);
    EXPECT_EQ(MessageOf([] { Load("\x2C\0\0\0"s); }), L"Unknown tool type");
}

TEST(ToolRecords, HadOtherCodesOnce)
{
    const std::string record =
        Save(qdEndMill(10, MakeCylinderHolder(50, 30, kMetric), 40, 20, MakeCylinderArbor(10, 4, kMetric), kMetric));
    // The versions lie on both sides of each change: code 8 is used up to 697 and once more in 921
    // alone, code 10 in the others. Only the first 4 bytes, the code, are exchanged; the rest of
    // the record is the same in all of them.
    for (const std::uint32_t version : {222, 364, 365, 697, 698, 920, 921, 922, 2054})
    {
        const bool isOld = version < 698 || version == 921;
        EXPECT_EQ(Save(*Load(ToBytes(isOld ? 8 : 10) + record.substr(4), version)), record) << version;
    }
    // This code stands for no tool and gives a null pointer, unlike the unknown codes below, which
    // throw.
    EXPECT_TRUE(Load(ToBytes(9999), 697).IsNull());
    for (const int code : {-1, 30})
        EXPECT_EQ(MessageOf([&] { Load(ToBytes(code), 697); }), L"Unknown tool type");
    // The data is empty, yet the message is about the version, so that is checked before anything
    // is read. 222, the first version in the list above, still loads.
    EXPECT_TRUE(MessageOf([] { Load({}, 221); }).starts_with(L"This file cannot be loaded"));
}

/// The record of today for a tool that was stored long ago.
std::string Renew(const std::string& record, std::uint32_t version)
{
    std::string renewed;
    // If loading throws, renewed stays empty and the check below names the version, so the
    // caller's comparison fails with a known cause.
    const std::wstring message = MessageOf([&] { renewed = Save(*Load(record, version)); });
    EXPECT_EQ(message, L"") << version;
    return renewed;
}

/// Each edit takes a record of today back to an old version.
TEST(ToolRecords, FillInWhatOldOnesLack)
{
    const auto holder = MakeCylinderHolder(50, 30, kMetric);
    const auto arbor = MakeCylinderArbor(10, 4, kMetric);
    const qdTypedRevolvedTool::Shoulder shoulder(12, 20, kMetric);
    constexpr std::size_t kValues = 8; // behind code and units

    const auto makeDrill = [&](double pilotDiameter, double pilotLength)
    { return Save(qdCtrDrill(12, holder, 40, 20, arbor, 118, 60, pilotDiameter, pilotLength, shoulder, kMetric)); };
    // The erased bytes stay erased, as version 728 lacks both values. The later one has to go
    // first, or the offset 24 would no longer point at the pilot length. Missing values come back
    // as length 6 and diameter 8, not as the 3 and 5 that were given.
    std::string drill = makeDrill(5, 3);
    EXPECT_EQ(Renew(drill.erase(kValues + 24, 8), 831), makeDrill(5, 6));
    EXPECT_EQ(Renew(drill.erase(kValues + 16, 8), 728), makeDrill(8, 6));

    const auto makeReamer = [&](double value)
    { return Save(qdReamer(12, holder, 40, 20, arbor, shoulder, kMetric, value)); };
    // The value is the last double of the record. It is 2 here so that the expected 0 can only
    // come from the reader.
    EXPECT_EQ(Renew(makeReamer(2).substr(0, makeReamer(2).size() - 8), 822), makeReamer(0));

    // A ball on a neck that is wider than the shaft, with flutes that are too short for it.
    const auto makeBall = [&](double neck, double fluteLength, double shaft)
    {
        return Save(qdLolMill(
            12, holder, 40, fluteLength, arbor, neck, qdTypedRevolvedTool::Shoulder(shaft, 20, kMetric), kMetric));
    };
    // In version 301 the code 10 means this mill, although later versions use it for the end mill
    // in HadOtherCodesOnce. The neck is the first value: 0 comes back as 8, the width of the
    // shaft, and a neck of 9 widens the shaft from 8 to 9.
    std::string ball = ToBytes(10) + makeBall(8, 20, 8).substr(4);
    EXPECT_EQ(Renew(ball.replace(kValues, 8, ToBytes(0.0)), 301), makeBall(8, 20, 8));
    EXPECT_EQ(Renew(ball.replace(kValues, 8, ToBytes(9.0)), 301), makeBall(9, 20, 9));

    // Both old layouts store the sizes as floats. Code 23 has no flag and is read as true, while
    // code 41 stores it. The size 0.5 is exact as a float, so the doubles of today match to the
    // bit.
    EXPECT_EQ(Renew(ToBytes(23, 1, 0.5f, 100.0f), 598), Save(qdWireTool(0.5, 100, kMetric, true)));
    EXPECT_EQ(Renew(ToBytes(41, 1, 0.5f, 100.0f, false), 1025), Save(qdWireTool(0.5, 100, kMetric, false)));

    // Going back in time, the insert record gains fields that the reader must read past and drop,
    // so each result equals the record of today. The edits add up: version 716 has all three, and
    // its offset 16 already counts the 4 bytes put in at offset 4.
    const std::string insert = Save(qdTriangleTurningTool(kMetric));
    std::string old = insert;
    old.insert(old.size() - 16, ToBytes(7.0));
    EXPECT_EQ(Renew(old, 915), insert);
    old.insert(4, ToBytes(1));
    EXPECT_EQ(Renew(old, 746), insert);
    old.insert(16, ToBytes(1.0, true, 2, 3));
    EXPECT_EQ(Renew(old, 716), insert);
}

TEST(ToolRecords, EndDamagedDataInAnException)
{
    for (const ToolPointer& tool :
        {MakeSteppedMill(), MakeMeshTool(), ToolPointer(misc::MakeAutoPointer<qdBullMill>())})
    {
        const std::string record = Save(*tool);
        // The message is not looked at, because a changed byte may still leave a readable record.
        // The test fails only if loading crashes or throws something that MessageOf does not
        // catch.
        ForEachDamage(record, record.size(), [](const std::string& damaged) { MessageOf([&] { Load(damaged); }); });
    }
}
} // namespace
