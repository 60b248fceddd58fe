#include "foundation/qdException.h"

#include <gtest/gtest.h>

namespace
{
using misc::qdException;

TEST(qdException, ShowsWhatItWrapsIndentedByDepth)
{
    const qdException inner(1, L"inner");
    const qdException middle(2, L"middle", &inner);
    const qdException outer(3, L"outer", &middle);

    EXPECT_EQ(outer.GetFullMessage(), L"outer:\n middle:\n  inner");
    EXPECT_EQ(outer.GetNestedExceptions(), (std::vector<qdException::NestedEntry>{{2, L"middle"}, {1, L"inner"}}));
    EXPECT_EQ(inner.GetFullMessage(), L"inner");
}

TEST(qdException, RaisesACloneWithItsTrueType)
{
    const auto kept = misc::qdRangeException<double>(0, 1, 2, 0).Clone();
    try
    {
        kept->Raise();
    }
    catch (const misc::qdRangeException<double>& e)
    {
        EXPECT_EQ(e.GetMessage(), L"Given value (2.000000) is greater than allowed max value (1.000000)");
        EXPECT_EQ(e.GetMaximum(), 1);
        return;
    }
    FAIL() << "raised with another type";
}

TEST(qdmiscException, TakesItsTextFromTheTable)
{
    EXPECT_EQ(qdmiscException(6000).GetMessage(), L"USER_BREAK");
    EXPECT_EQ(qdmiscException(12).GetMessage(), L"Unknown error.");
}
} // namespace
