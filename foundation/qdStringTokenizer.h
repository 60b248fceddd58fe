#pragma once

#include "foundation/qdstring.h"

#include <cstddef>
#include <vector>

namespace misc
{
/// Splits a text at delimiter characters. Between quote characters they are ordinary text.
class qdStringTokenizer
{
public:
    qdStringTokenizer(const qdstring& delimiters, const qdstring& quotes) : m_delimiters(delimiters), m_quotes(quotes)
    {
    }

    void SetDelimiterCharacters(const qdstring& delimiters) { m_delimiters = delimiters; }

    /// Replaces the tokens by those of the text; none of them is empty, and the quote characters are gone.
    void Tokenize(const qdstring& text);

    std::size_t GetTokenCount() const { return m_tokens.size(); }
    const qdstring& GetToken(std::size_t index) const { return m_tokens.at(index); }

private:
    qdstring m_delimiters;
    qdstring m_quotes;
    std::vector<qdstring> m_tokens;
};
} // namespace misc
