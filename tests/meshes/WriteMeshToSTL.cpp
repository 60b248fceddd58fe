/*
 * Writes STL files into a temporary folder and compares them byte by byte with the expected layout
 * or text. Binary files are checked at fixed offsets, for their header and for values that don't
 * fit a float. The last test makes writing fail at different stages, and a file that is already
 * there has to outlive a broken mesh.
 */
#include "meshes/WriteMeshToSTL.h"

#include "MeshTesting.h"
#include "tests/foundation/streams/StreamTesting.h"

namespace cadcam
{
namespace
{
constexpr std::size_t kHeaderSize = 80;
// Eight letters and 72 spaces fill the 80 bytes.
const std::string kOwnHeader = "STL File" + std::string(72, ' ');

TEST(WriteMeshToSTL, BinaryFile)
{
    const TemporaryFolder folder;
    const std::string file = folder.File("binary.stl");
    // 1e39 is beyond the range of a float and is expected as 3e38; 1e-40 is below its normal range
    // and is expected as 0.
    DoubleMesh mesh = MakeMesh<double>({{0, 0, 0}, {1e39, 0, 0}, {1e-40, 2.5, 0}}, {{2, 0, 1}, {0, 1, 2}});
    mesh.GetTriangles()[0].normal = {0, 0, 7};
    WriteMeshToSTL(misc::qdstring(file), mesh, true, false);
    const std::string bytes = LoadBytes(file);
    // 80 bytes of header, 4 for the count and 50 for each of two triangles. The first triangle
    // starts at 84 with its normal; its corners follow at 96, 108 and 120, and two more bytes at
    // 132.
    ASSERT_EQ(bytes.size(), 184u);
    EXPECT_EQ(bytes.substr(0, kHeaderSize), kOwnHeader);
    EXPECT_EQ(ReadAt<std::uint32_t>(bytes, 80), 2u);
    EXPECT_EQ(ReadAt<float>(bytes, 92), 7);      // the normal's z, as the mesh has it
    EXPECT_EQ(ReadAt<float>(bytes, 96), 0);      // the first corner's x
    EXPECT_EQ(ReadAt<float>(bytes, 100), 2.5f);  // and y
    EXPECT_EQ(ReadAt<float>(bytes, 120), 3e38f); // the last corner's x
    EXPECT_EQ(ReadAt<std::uint16_t>(bytes, 132), 0);
}

TEST(WriteMeshToSTL, KeepsTheHeaderOfTheFileThatItReplaces)
{
    const TemporaryFolder folder;
    const std::string file = folder.File("header.stl");
    const FloatMesh empty(kMetric);
    const std::string other = "COLOR=" + std::string(100, 'x');
    // An old header is cut or padded to 80 bytes. One that begins with "solid" must not be kept,
    // as readers take that word for the start of a text file.
    const struct
    {
        std::string before;
        bool keep;
        std::string header;
    } cases[] = {
        {other, true, other.substr(0, kHeaderSize)},
        {other, false, kOwnHeader},
        {"short", true, "short" + std::string(75, ' ')},
        {"solid ascii\r\n" + other, true, kOwnHeader},
        {"", true, kOwnHeader},
    };
    for (const auto& c : cases)
    {
        StoreBytes(file, c.before);
        WriteMeshToSTL(misc::qdstring(file), empty, true, c.keep);
        // The four zero bytes are the triangle count of the empty mesh.
        EXPECT_EQ(LoadBytes(file), c.header + std::string(4, '\0'));
    }
}

TEST(WriteMeshToSTL, TextFile)
{
    const TemporaryFolder folder;
    const std::string file = folder.File("text.stl");
    DoubleMesh mesh = MakeMesh<double>({{0, 0.1, 2}, {1234567, 0, 0}, {-1e-40, 1e-5, 0}}, {{0, 1, 2}});
    mesh.GetTriangles()[0].normal = {0, 0, 1};
    // Numbers have six significant digits, so 1234567 is rounded. Only the tiny one depends on the
    // last argument: it becomes 0, without its minus sign, or stays as it is.
    const auto getText = [&](const char* small)
    {
        return std::string("solid ascii\r\n  facet normal 0 0 1\r\n    outer loop\r\n      vertex 0 0.1 2\r\n"
                           "      vertex 1.23457e+06 0 0\r\n      vertex ") +
               small + " 1e-05 0\r\n    endloop\r\n  endfacet\r\nendsolid\r\n";
    };
    WriteMeshToSTL(misc::qdstring(file), mesh, false, true, true);
    EXPECT_EQ(LoadBytes(file), getText("0"));
    WriteMeshToSTL(misc::qdstring(file), mesh, false, true, false);
    EXPECT_EQ(LoadBytes(file), getText("-1e-40"));
}

TEST(WriteMeshToSTL, FailuresAreToldAndLeaveTheOldFile)
{
    FloatMesh mesh = MakeBox<float>({0, 0, 0}, {1, 1, 1});
    for (const bool binary : {false, true})
        for (const std::string path : {"/dev/full", "/nowhere/mesh.stl"})
            EXPECT_EQ(GetError([&] { WriteMeshToSTL(misc::qdstring(path), mesh, binary, false); }),
                "Can not use " + path + " to write an STL file.");

    const TemporaryFolder folder;
    const std::string file = folder.File("old.stl");
    StoreBytes(file, "old");
    // The box has points 0 to 7, so 8 is the first bad index. It has to be noticed before the old
    // file is touched.
    mesh.GetTriangles()[5].vertexIndices[0] = 8;
    EXPECT_THROW(WriteMeshToSTL(misc::qdstring(file), mesh, true, false), misc::qdIdxRangeException<std::uint64_t>);
    EXPECT_EQ(LoadBytes(file), "old");
}
} // namespace
} // namespace cadcam
