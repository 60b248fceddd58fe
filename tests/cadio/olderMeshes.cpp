/*
 * Writes two triangles in the layout of old mesh streams and reads them back as an indexed mesh.
 * The first repeats a corner and must disappear, which leaves one triangle and three points.
 */
#include "cadio/qdBIMeshes.h"
#include "meshes/qdTMesh.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

namespace
{
using Point = cadcam::qdTPoint3d<double>;

/// The oldest streams have the corners of each triangle, and later its normal.
TEST(OlderMeshes, HaveSeparateTriangles)
{
    const Point corners[] = {{0, 0, 0}, {2, 0, 0}, {0, 3, 0}};
    for (const std::uint32_t version : {9, 10, 100})
    {
        misc::qdMemoryIOStream stream;
        const auto write = [&](const auto& value) { stream.Write(&value, sizeof value); };
        write(std::uint32_t{2});
        for (const Point& third : {corners[1], corners[2]}) // the first triangle has no area
        {
            write(corners[0]);
            write(corners[1]);
            write(third);
            if (version >= 10)
                write(Point{0, 0, 6});
        }
        stream.SetPosition(0);
        const auto mesh = cadcam::qdBIMeshes<double>(stream, version, {}).Read();
        ASSERT_EQ(mesh->GetTriangles().size(), 1u);
        EXPECT_EQ(mesh->GetPoints(), (std::vector<Point>{corners[0], corners[1], corners[2]}));
        // Version 9 has no stored normal, so it must come from the corners: (2, 0, 0) x (0, 3, 0)
        // = (0, 0, 6), which is not normalized.
        EXPECT_EQ(mesh->GetTriangles()[0].normal, (Point{0, 0, 6}));
        EXPECT_EQ(stream.GetPosition(), stream.GetSize());
    }
}
} // namespace
