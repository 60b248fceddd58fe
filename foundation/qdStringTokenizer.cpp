#include "foundation/qdStringTokenizer.h"

namespace misc
{
void qdStringTokenizer::Tokenize(const qdstring& text)
{
    const auto contains = [](const qdstring& characters, wchar_t c)
    { return characters.ToWString().find(c) != std::wstring::npos; };

    m_tokens.clear();
    std::wstring token;
    const auto endToken = [&]
    {
        if (!token.empty())
            m_tokens.emplace_back(token);
        token.clear();
    };

    bool isQuoted = false;
    for (const wchar_t c : text.ToWString())
    {
        if (!isQuoted && contains(m_delimiters, c))
            endToken();
        else if (contains(m_quotes, c))
            isQuoted = !isQuoted;
        else
            token += c;
    }
    endToken();
}
} // namespace misc
