/*
 * Checks the texts that belong to single error numbers.
 */
#include "qdverifiermath/qdcadcamException.h"

#include <gtest/gtest.h>

TEST(qdcadcamException, HasTextsOfItsOwn)
{
    // 2025 gives a text made from its number; the blank at the end of the text of 2147 belongs to
    // it.
    const std::pair<std::uint32_t, const wchar_t*> cases[] = {
        {2019, L"QDGL binary marker not found. Cannot process this file."},
        {2025, L"cadcam error 2025."},
        {2147, L"Outside diameter must be > 0 "},
        {9999, L"Memory requirements exceeded available memory."},
    };
    for (const auto& [code, text] : cases)
        EXPECT_EQ(qdcadcamException(code).GetMessage(), text);
}
