/*
 * Checks the texts that exceptions build and what survives when one is wrapped, cloned and raised
 * again. Wrapped exceptions are handed over by pointer and appear in the full message of the outer
 * one. The remaining tests compare messages with tables of codes, ranges and sizes.
 */
#include "foundation/qdException.h"

#include "foundation/qdMemoryException.h"
#include "foundation/qdmeasuresException.h"
#include "foundation/qdvException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

namespace
{
using misc::qdException;
using misc::qdRangeViolation;

TEST(qdException, ShowsWhatItWrapsIndentedByDepth)
{
    const qdException inner(1, L"inner");
    const qdException middle(2, L"middle", &inner);
    const qdException outer(3, L"outer", &middle);

    // Each level adds one space: outer has none, middle one, inner two. The list of nested
    // exceptions runs from the outside in and leaves out outer itself.
    EXPECT_EQ(outer.GetFullMessage(), L"outer:\n middle:\n  inner");
    EXPECT_EQ(outer.GetNestedExceptions(), (std::vector<qdException::NestedEntry>{{2, L"middle"}, {1, L"inner"}}));
    EXPECT_EQ(inner.GetFullMessage(), L"inner");
}

/// Raises a clone of the exception, as code does that collected it on another thread, and returns what arrives.
template <class Exception>
Exception RaiseClone(const Exception& exception)
{
    // Cloning through the base class hides the static type, so the handler below matches only if
    // Clone and Raise preserve the real one. Anything else leaves this function and fails the
    // test.
    const auto kept = static_cast<const qdException&>(exception).Clone();
    try
    {
        kept->Raise();
    }
    catch (const Exception& raised)
    {
        return raised;
    }
    throw std::logic_error("nothing was raised");
}

TEST(qdException, RaisesACloneWithItsTypeAndFields)
{
    const qdException cause(7, L"cause");
    EXPECT_EQ(RaiseClone(qdmeasuresException(2141, &cause)).GetFullMessage(), L"Unknown Units:\n cause");
    EXPECT_EQ(RaiseClone(qdvException(L"no table")).GetMessage(), L"no table");
    EXPECT_EQ(RaiseClone(misc::qdRangeException<double>(0, 1, 2, 0)).GetMaximum(), 1);
    // The size exceeds 4294967295, so it would be cut off if any step kept it in 32 bits.
    EXPECT_EQ(RaiseClone(misc::qdMemoryException(5000000000)).GetRequestedSize(), 5000000000u);
}

TEST(qdException, TakesItsTextFromTheTableOfItsLibrary)
{
    // The pairs hold plain qdException objects, so the derived part is sliced off and the text
    // must be found in what the base class keeps.
    const std::pair<qdException, const wchar_t*> cases[] = {
        {qdmiscException(6000), L"USER_BREAK"},
        {qdmiscException(2019), L"Unknown error."},
        {qdmeasuresException(2146), L"Undefined ScaleFactor"},
        {qdmeasuresException(2019), L"Unknown error."},
    };
    for (const auto& [exception, text] : cases)
        EXPECT_EQ(exception.GetMessage(), text);
}

TEST(qdRangeException, SaysOnWhichSideTheValueLies)
{
    struct Case
    {
        float minimum, maximum, value;
        qdRangeViolation violation;
        const wchar_t* text;
    };
    // In the third case the limits are swapped: 2 is below 3 and also above 1, and the minimum
    // wins. A value equal to a limit violates nothing, and neither does NAN, because its
    // comparisons are false; both get the neutral text.
    const Case cases[] = {
        {0, 1, 2, qdRangeViolation::AboveMaximum, L"Given value (2.0) is greater than allowed max value (1.0)"},
        {0, 1, -2, qdRangeViolation::BelowMinimum, L"Given value (-2.0) is less than allowed min value (0.0)"},
        {3, 1, 2, qdRangeViolation::BelowMinimum, L"Given value (2.0) is less than allowed min value (3.0)"},
        {0, 1, 1, qdRangeViolation::None, L"Given value (1.0) is out of range (0.0 , 1.0)"},
        {0, 1, NAN, qdRangeViolation::None, L"Given value (nan) is out of range (0.0 , 1.0)"},
    };
    for (const Case& c : cases)
    {
        const misc::qdRangeException<float> exception(c.minimum, c.maximum, c.value, 1);
        EXPECT_EQ(exception.GetViolation(), c.violation);
        EXPECT_EQ(exception.GetMessage(), c.text);
    }
    EXPECT_EQ(misc::qdIdxRangeException<std::uint64_t>(4, 5).GetMessage(),
        L"Index out of bounds. Max index accepted: 4, index given: 5.");
}

TEST(qdMemoryException, TellsTheSize)
{
    EXPECT_EQ(misc::qdMemoryException(1048576).GetMessage(), L"Allocation of 1048576 bytes failed.");
}
} // namespace
