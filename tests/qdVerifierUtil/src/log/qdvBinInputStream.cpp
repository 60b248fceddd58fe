/*
 * Checks how the binary log reader interprets its header. Headers are put together in memory as
 * marker, version and flag bytes, then opened, and the outcome is condensed into a short text that
 * is compared with the expected one.
 */
#include "qdVerifierUtil/src/log/qdvBinInputStream.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

namespace
{
std::string MakeHeader(std::uint32_t version, const std::string& flags)
{
    std::string header = "QDZX";
    header.append(reinterpret_cast<const char*>(&version), sizeof version);
    return header + flags;
}

/// What the log tells of itself: whether characters and sizes are wide, and the next byte. Or the failure.
std::wstring Open(std::string bytes)
{
    // Lives outside the lambda, so what was read before a failure is kept in front of the message.
    std::wstring text;
    const std::wstring failure = MessageOf(
        [&]
        {
            misc::qdMemoryIOStream stream;
            stream.Attach(bytes.data(), bytes.size());
            VerifierUtil::qdvBinInputStream log(stream);
            text += log.GetFormat().wideCharacters ? L'W' : L'n';
            text += log.GetFormat().wideSizes ? L'W' : L'n';
            text += misc::qdstring(ReadBytes(log, 1)).ToWString();
        });
    return text + failure;
}

// Reading the x after the header proves that exactly the right number of flag bytes was consumed:
// versions 429 and 436 have a single one, for the sizes, and their characters are wide regardless.
TEST(qdvBinInputStream, KnowsTheHeadersOfAllVersions)
{
    using namespace std::string_literals;
    const struct
    {
        std::uint32_t version;
        std::string flags;
        std::wstring expected;
    } kCases[] = {
        {222, "\0\0"s, L"nnx"},
        {428, "\0\1"s, L"nWx"},
        {429, "\1"s, L"WWx"},
        {436, "\0"s, L"Wnx"},
        {437, "\1\0"s, L"Wnx"},
        {2055, "\1\1"s, L"WWx"},
    };
    for (const auto& [version, flags, expected] : kCases)
        EXPECT_EQ(Open(MakeHeader(version, flags) + "x"), expected) << version;
    // 221 and 2056 lie just outside the accepted range of 222 to 2055.
    for (const std::uint32_t version : {0u, 221u, 2056u})
        EXPECT_NE(Open(MakeHeader(version, "\1\1")).find(L"version doesn't match"), std::wstring::npos) << version;
    // Long enough for a whole header, so only the marker can be the reason.
    EXPECT_EQ(Open("ZXQD\0\0\0\0\1\1"s), L"Binary marker not found while deserializing verifier binary file");
    EXPECT_NE(Open(""), L"");
}
} // namespace
