/*
 * Writes a box and a frame to one memory stream, checks the bytes each adds, then rewinds and
 * reads both back in the order they were written.
 */
#include "qdVerifierGeom/BoxSerialization.h"

#include "foundation/streams/qdBIBoostArchive.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdMemoryIOStream.h"

#include <gtest/gtest.h>

namespace
{
TEST(Serialize, BoxesAndFramesComeBack)
{
    const Verifier::geom::TAlignedBox3<float> box{{1, 2, 3}, {4, 5, 6}};
    const MATH::Frame<float> frame{{7, 8, 9}, {0.5f, 0.5f, -0.5f, 0.5f}};
    misc::qdMemoryIOStream stream;
    misc::qdBOBoostArchive writer(stream);
    // Taken after the writer exists, so that whatever it has already written isn't counted.
    const std::uint64_t start = stream.GetSize();
    writer << box;
    constexpr int kDescription = 5; // one of each type
    // Two descriptions and six floats: 10 + 24 = 34 bytes.
    EXPECT_EQ(stream.GetSize() - start, 2 * kDescription + 6 * sizeof(float));
    writer << frame;
    EXPECT_EQ(stream.GetSize() - start, 5 * kDescription + 13 * sizeof(float)) << "a corner is no point of a frame";

    stream.SetPosition(0);
    misc::qdBIBoostArchive reader(stream);
    Verifier::geom::TAlignedBox3<float> readBox;
    MATH::Frame<float> readFrame;
    reader >> readBox >> readFrame;
    EXPECT_EQ(readBox, box);
    EXPECT_EQ(readFrame, frame);
}
} // namespace
