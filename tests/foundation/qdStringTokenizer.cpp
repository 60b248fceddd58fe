/*
 * Checks how a text is split at commas, with one tokenizer reused for all texts, so each call must
 * drop the tokens of the previous one.
 */
#include "foundation/qdStringTokenizer.h"

#include <gtest/gtest.h>

namespace
{
TEST(qdStringTokenizer, SplitsOutsideOfQuotes)
{
    // Empty tokens are skipped. In the fourth text the quote after x is never closed, so the comma
    // behind y doesn't split.
    const std::pair<const wchar_t*, std::vector<misc::qdstring>> cases[] = {
        {L"255,128,0,255", {L"255", L"128", L"0", L"255"}},
        {L",,a,,b,", {L"a", L"b"}},
        {L"\"a,b\",c", {L"a,b", L"c"}},
        {L"\"\",x\"y,z", {L"xy,z"}},
        {L"", {}},
    };
    misc::qdStringTokenizer tokenizer(L",", L"\"");
    for (const auto& [text, expected] : cases)
    {
        tokenizer.Tokenize(text);
        std::vector<misc::qdstring> tokens;
        for (std::size_t i = 0; i < tokenizer.GetTokenCount(); ++i)
            tokens.push_back(tokenizer.GetToken(i));
        EXPECT_EQ(tokens, expected);
    }
}
} // namespace
