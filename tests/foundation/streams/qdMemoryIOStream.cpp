#include "foundation/streams/qdMemoryIOStream.h"

#include "foundation/qdMemoryException.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
using misc::qdMemoryIOStream;

std::string ReadAll(qdMemoryIOStream& stream)
{
    std::string text(100, '\0');
    std::size_t size = text.size();
    stream.Read(text.data(), size);
    text.resize(size);
    return text;
}

TEST(qdMemoryIOStream, OverwritesInPlaceAndGrowsAtItsEnd)
{
    qdMemoryIOStream stream;
    EXPECT_EQ(ReadAll(stream), "");

    stream.Write("0123456789", 10);
    EXPECT_EQ(ReadAll(stream), "");
    stream.SetPosition(0);
    stream.Write("abcd", 4);
    EXPECT_EQ(stream.GetSize(), 10u);
    EXPECT_EQ(ReadAll(stream), "456789");
    stream.SetPosition(8);
    stream.Write("yz!", 3);
    stream.SetPosition(0);
    EXPECT_EQ(ReadAll(stream), "abcd4567yz!");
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
    EXPECT_EQ(stream.GetPosition(), 10u);
}

TEST(qdMemoryIOStream, StaysInsideAttachedMemory)
{
    char memory[] = "0123456789";
    qdMemoryIOStream stream;
    stream.Write("old", 3);
    EXPECT_THROW(stream.Attach(nullptr, 5), misc::qdMemoryException);
    stream.SetPosition(0);
    EXPECT_EQ(ReadAll(stream), "old");

    stream.Attach(memory, 10);
    stream.Write("abc", 3);
    EXPECT_EQ(ReadAll(stream), "3456789");
    stream.SetPosition(8);
    try
    {
        stream.Write("xyz", 3);
        FAIL();
    }
    catch (const misc::qdException& e)
    {
        EXPECT_EQ(e.GetMessage(), L"qdMemoryIOStream::Write -> Attempt to write beyond attached memory!");
    }
    EXPECT_STREQ(memory, "abc3456789");
}
} // namespace
