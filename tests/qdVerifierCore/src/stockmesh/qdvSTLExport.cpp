/*
 * Writes small binary STL files and checks them byte by byte. The expected layout is a header of
 * 80 bytes, a 32-bit triangle count at 80 and, from 84 on, records of 50 bytes. The file must be
 * closed before it is read, as it does not appear under its path earlier.
 */
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"

#include "tests/GetError.h"
#include "tests/foundation/streams/StreamTesting.h"

namespace
{
using namespace Verifier;

TEST(STLExport, CountsWhatItWrites)
{
    const TemporaryFolder folder;
    const std::string path = folder.File("stock.stl");
    qdvSTLExport file{misc::qdstring(path), false};
    EXPECT_TRUE(file.AddTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}));
    // Two equal corners make no triangle, so it is refused and must not be counted.
    EXPECT_FALSE(file.AddTriangle({0, 0, 0}, {1, 1, 1}, {1, 1, 1}));
    EXPECT_EQ(GetError(
                  [&] {
                      file.AddTriangleWithColor({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 0, 0, 0});
                  }),
        "Verifier::qdvSTLExport::AddTriangleWithColor: you have to enable color exporting to use "
        "AddTriangleWithColor");
    EXPECT_TRUE(file.AddTriangle({0, 1, 0}, {1, 0, 0}, {0, 0, 0}));
    EXPECT_TRUE(file.AddTriangle({0, 0, 0}, {1, 1, 1}, {2, 2, 2})); // may lie between sides of three others
    EXPECT_FALSE(std::filesystem::exists(path));                    // until it is whole
    file.Close();

    const std::string bytes = LoadBytes(path);
    // 84 + 3 * 50 = 234: neither the refused triangle nor the failed coloured one left a record.
    ASSERT_EQ(bytes.size(), 234u);
    EXPECT_EQ(bytes.substr(0, 80), "QDZorvex_actual_stock" + std::string(59, ' '));
    EXPECT_EQ(ReadAt<std::uint32_t>(bytes, 80), 3u);
    // In a record the normal takes 12 bytes and each corner another 12, so the second corner
    // starts at 24 and the 16-bit colour at 48.
    EXPECT_EQ(ReadAt<float>(bytes, 84 + 8), 1);   // the normal's z
    EXPECT_EQ(ReadAt<float>(bytes, 134 + 8), -1); // the same of the second triangle
    EXPECT_EQ(ReadAt<float>(bytes, 134 + 24), 1); // its second corner's x
    EXPECT_EQ(ReadAt<std::uint16_t>(bytes, 134 + 48), 0);
    EXPECT_EQ(ReadAt<float>(bytes, 184 + 8), 0); // no normal
}

TEST(STLExport, PacksColors)
{
    const TemporaryFolder folder;
    const std::string path = folder.File("stock.stl");
    qdvSTLExport file{misc::qdstring(path), true};
    file.AddTriangleWithColor({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {255, 128, 8, 255});
    file.Close();
    const std::string bytes = LoadBytes(path);
    using namespace std::string_literals;
    // The s suffix keeps the zero bytes, at which a plain C string would end. The parts add up to
    // 42 + 13 + 25 = 80 bytes.
    EXPECT_EQ(bytes.substr(0, 80),
        "QDZorvex_actual_stock COLOR=\xff\0\0\xff,MATERIAL="s + std::string(13, '\0') + std::string(25, ' '));
    // Each channel keeps its upper five bits, with red lowest: 255, 128 and 8 become 31, 16 and 1,
    // and 31 + 16 * 32 + 1 * 1024 = 0x061f.
    EXPECT_EQ(ReadAt<std::uint16_t>(bytes, 84 + 48), 0x061f);
}
} // namespace
