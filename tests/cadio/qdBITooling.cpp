/*
 * Puts tooling records together from bytes, reads them through qdBITooling and checks the tools,
 * meshes and fields that come back. Save and SaveMesh let the writers of today make the nested
 * records, ToBytes adds the numbers around them, and Load reads the result as a given version.
 * Older layouts are made by cutting today's bytes or by writing the old fields by hand.
 */
#include "cadio/qdBITooling.h"

#include "cadio/qdBOMeshes.h"
#include "cadio/qdBOTools.h"
#include "meshes/qdTMesh.h"
#include "tests/cadio/RecordTesting.h"
#include "tools/qdWireTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/qdGenericExtrudedTool.h"

namespace
{
using namespace cadcam;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr std::uint32_t kVersion = 2055;
constexpr std::uint64_t kOne = 1;
constexpr std::uint64_t kNone = 0;

std::string Save(const qdTool& tool)
{
    misc::qdMemoryIOStream stream;
    qdBOTools(stream).WriteTool(tool);
    return GetContent(stream);
}

template <class T>
std::string SaveMesh()
{
    misc::qdMemoryIOStream stream;
    qdBOMeshes<T>(stream).Write(
        misc::MakeAutoPointer<qdTMesh<T>>(typename qdTMesh<T>::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
            typename qdTMesh<T>::Triangles{{.vertexIndices = {0, 1, 2}, .normal = {0, 0, 1}}}, kMetric));
    return GetContent(stream);
}

qdTPToolingInfo Load(const std::string& bytes, std::uint32_t version = kVersion)
{
    return ReadWholeRecord<qdBITooling>(bytes, version, [](qdBITooling& reader) { return reader.Read(); });
}

// These four values stand between the tools and the meshes and come back as firstName, number,
// tolerance and secondName.
const std::string kMiddle = ToBytes(std::u16string(u"first"), 7, 0.01, std::u16string(u"second"));

TEST(ToolingRecords, GiveOneToolSeveralNumbers)
{
    const std::string wire = Save(qdWireTool(1, 2, kMetric, false));
    const std::string other = Save(qdWireTool(3, 4, kMetric, false));
    const std::string mesh = SaveMesh<float>();
    // The leading 3 counts tool numbers, not tools: 2 numbers (1 and 2) share wire and 1 number
    // (7) has other. Of the 2 meshes, number 5 brings its data, while number 6 has just kOne,
    // which refers back to it.
    const std::string record =
        ToBytes(3, 2, 1, 2, wire, 1, 7, other, kMiddle, std::uint64_t{2}, 5, mesh, 6, kOne, true);
    const qdTPToolingInfo info = Load(record);
    ASSERT_EQ(info.tools.size(), 3u);
    EXPECT_EQ(info.tools.at(1), info.tools.at(2));
    EXPECT_EQ(Save(*info.tools.at(1)), wire);
    EXPECT_EQ(Save(*info.tools.at(7)), other);
    EXPECT_EQ(info.firstName, L"first");
    EXPECT_EQ(info.number, 7u);
    EXPECT_EQ(info.tolerance, 0.01);
    EXPECT_EQ(info.secondName, L"second");
    EXPECT_TRUE(info.flag);
    EXPECT_EQ(info.meshes.at(5)->GetTriangles().size(), 1u);
    EXPECT_EQ(info.meshes.at(5), info.meshes.at(6)); // stored once

    for (std::size_t size = 0; size < record.size(); ++size)
        EXPECT_EQ(MessageOf([&] { Load(record.substr(0, size)); }), L"Unexpected end of binary log stream!") << size;
    for (const std::string& counts : {ToBytes(-1), ToBytes(1, -1)})
        EXPECT_EQ(MessageOf([&] { Load(counts + wire); }), L"Index out of bounds");
}

TEST(ToolingRecords, HadOneToolOnce)
{
    const std::string insert = Save(qdTriangleTurningTool(kMetric));
    // This version holds a single tool without a number, which is filed under 0. The insert comes
    // back as a generic extruded tool.
    const auto info = Load(ToBytes(insert, kMiddle, kNone, true), 2015);
    ASSERT_EQ(info.tools.size(), 1u);
    EXPECT_TRUE(misc::DynamicCast<qdGenericExtrudedTool>(info.tools.at(0)));

    const std::string wire = Save(qdWireTool(1, 2, kMetric, false));
    // In version 1060 the record ends with the mesh count, without the flag.
    EXPECT_EQ(Save(*Load(ToBytes(wire, kMiddle, kNone), 1060).tools.at(0)), wire);
}

/// Today's mesh has its number before and its corner normals behind.
TEST(ToolingRecords, HadMeshesOfDoublesOnce)
{
    const std::string oldWire = ToBytes(23, 1, 0.5f, 100.0f);
    // Cuts off the 8-byte number in front, then 20 bytes behind, so that the old layout is left.
    std::string mesh = SaveMesh<double>().substr(8);
    mesh.resize(mesh.size() - 8 - 12);
    const auto info = Load(ToBytes(oldWire, kMiddle, kOne, 5, 1, mesh), 598);
    EXPECT_EQ(info.meshes.at(5)->GetTriangles().size(), 1u);
    EXPECT_EQ(info.meshes.at(5)->GetPoints().at(1), (qdTPoint3d<float>{1, 0, 0}));
    // Version 265 has no meshes, not even a count of them.
    EXPECT_TRUE(Load(ToBytes(oldWire, kMiddle), 265).meshes.empty());
}
} // namespace
