/*
 * Checks the memory stream both with its own growing buffer and on memory attached from outside.
 * Reading and writing share one position, which is why the tests set it back before they read what
 * they wrote. Reading at the end returns fewer bytes or none, without an error.
 */
#include "foundation/streams/qdMemoryIOStream.h"

#include "foundation/qdMemoryException.h"
#include "tests/foundation/streams/StreamTesting.h"

namespace
{
using misc::qdMemoryIOStream;

TEST(qdMemoryIOStream, OverwritesInPlaceAndGrowsAtItsEnd)
{
    qdMemoryIOStream stream;
    EXPECT_EQ(ReadBytes(stream, 100), "");

    stream.Write("0123456789", 10);
    EXPECT_EQ(ReadBytes(stream, 100), "");
    stream.SetPosition(0);
    stream.Write("abcd", 4);
    EXPECT_EQ(stream.GetSize(), 10u);
    EXPECT_EQ(ReadBytes(stream, 100), "456789");
    // Two of the three bytes replace "89" and the third extends the stream from 10 to 11.
    stream.SetPosition(8);
    stream.Write("yz!", 3);
    stream.SetPosition(0);
    EXPECT_EQ(ReadBytes(stream, 100), "abcd4567yz!");
}

TEST(qdMemoryIOStream, GrowsInStepsOfAnySize)
{
    // The largest step would overflow if it were simply added to the size, and 0 alone would never
    // make room.
    for (const std::size_t step : {std::size_t{0}, std::size_t{7}, ~std::size_t{0}})
    {
        const std::string content = MakeContent(1000);
        qdMemoryIOStream stream;
        stream.Write(content.data(), 10);
        stream.SetGrowStep(step);
        stream.Write(&content[10], 990);
        EXPECT_EQ(GetContent(stream), content);
    }
}

TEST(qdMemoryIOStream, RefusesAPositionBehindItsData)
{
    qdMemoryIOStream stream;
    stream.Write("0123456789", 10);
    stream.SetPosition(10);
    try
    {
        stream.SetPosition(11);
        FAIL();
    }
    catch (const misc::qdIdxRangeException<std::uint64_t>& e)
    {
        EXPECT_EQ(e.GetMaximumIndex(), 9u);
        EXPECT_EQ(e.GetGivenIndex(), 11u);
    }
    // Position 10, right behind the last byte, is valid; the refused 11 leaves it unchanged.
    EXPECT_EQ(stream.GetPosition(), 10u);
}

TEST(qdMemoryIOStream, StaysInsideAttachedMemory)
{
    char memory[] = "0123456789";
    qdMemoryIOStream stream;
    stream.Write("old", 3);
    EXPECT_THROW(stream.Attach(nullptr, 5), misc::qdMemoryException);
    stream.SetPosition(0);
    EXPECT_EQ(ReadBytes(stream, 100), "old");

    stream.Attach(memory, 10);
    stream.Write("abc", 3);
    EXPECT_EQ(ReadBytes(stream, 100), "3456789");
    stream.SetPosition(8);
    EXPECT_EQ(MessageOf([&] { stream.Write("xyz", 3); }),
        L"qdMemoryIOStream::Write -> Attempt to write beyond attached memory!");
    // 8 + 3 = 11 exceeds the 10 attached bytes, so the whole write is refused and "89" stays.
    EXPECT_STREQ(memory, "abc3456789");
}
} // namespace
