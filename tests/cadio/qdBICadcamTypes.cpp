/*
 * Reads the building blocks of larger records, such as knot vectors, matrices and values of moves,
 * from hand-made bytes. LoadValue and LoadMatrix give the reader the bytes and a stream version,
 * which decides the layout and must lie between 3 and 2055. Where an older layout lacks a field,
 * the tests fix the value it gets instead.
 */
#include "cadio/qdBICadcamTypes.h"

#include "cadio/moves/qdMoveAttributeValues.h"
#include "meshes/qd3dLine.h"
#include "tests/cadio/RecordTesting.h"

namespace
{
using namespace cadcam;
using Point = qdTPoint3d<double>;

template <class T>
T LoadValue(const std::string& bytes, std::uint32_t version = 2055)
{
    return ReadWholeRecord<qdBICadcamTypes>(bytes, version, [](qdBICadcamTypes& reader) { return reader.Read<T>(); });
}

template <class T>
qdBICadcamTypes::Matrix<T> LoadMatrix(const std::string& bytes)
{
    return ReadWholeRecord<qdBICadcamTypes>(
        bytes, 2055, [](qdBICadcamTypes& reader) { return reader.ReadMatrix<T>(); });
}

// Chosen to overflow: times itself, or times the 8 bytes of a double, it wraps to 0 in 64 bits. A
// size check on such a product would let it through.
constexpr std::uint64_t kHuge = 1ull << 62;

TEST(CadcamTypes, ComeFromKnownVersionsOnly)
{
    for (const std::uint32_t version : {3, 2055})
        EXPECT_EQ(LoadValue<double>(ToBytes(1.5), version), 1.5);
    for (const std::uint32_t version : {2, 2056})
        EXPECT_EQ(MessageOf([&] { LoadValue<double>(ToBytes(1.5), version); }),
            L"This file cannot be loaded, the software version does not match.:\n"
            L" binary log file version doesn't match logger supported versions.\nVersion read: " +
                std::to_wstring(version) + L", version known: 3 to 2055. Cannot process this file.");
}

TEST(CadcamTypes, HoldSurfaceData)
{
    const std::uint64_t two = 2;
    const std::uint64_t one = 1;
    // Both counts come before the numbers, so two and one split 1, 2, 3 into {1, 2} and {3}.
    const auto knots = LoadValue<qdBICadcamTypes::KnotVectors>(ToBytes(two, one, 1.0, 2.0, 3.0));
    EXPECT_EQ(knots.u, (std::vector<double>{1, 2}));
    EXPECT_EQ(knots.v, (std::vector<double>{3}));
    // Rows and columns are counted first, then the values follow row by row.
    EXPECT_EQ(
        LoadMatrix<double>(ToBytes(two, two, 1.0, 2.0, 3.0, 4.0)), (qdBICadcamTypes::Matrix<double>{{1, 2}, {3, 4}}));
    EXPECT_EQ(LoadMatrix<Point>(ToBytes(one, two, Point{1, 2, 3}, Point{4, 5, 6})),
        (qdBICadcamTypes::Matrix<Point>{{{1, 2, 3}, {4, 5, 6}}}));
    using Point4d = std::array<double, 4>;
    EXPECT_EQ(LoadMatrix<Point4d>(ToBytes(one, one, Point4d{1, 2, 3, 4})),
        (qdBICadcamTypes::Matrix<Point4d>{{{1, 2, 3, 4}}}));

    const std::uint64_t none = 0;
    // One count of zero is enough for a refusal, even when the other is not zero.
    EXPECT_EQ(MessageOf([&] { LoadValue<qdBICadcamTypes::KnotVectors>(ToBytes(none, two)); }),
        L"Cannot create 0 sized uv knot vectors");
    EXPECT_EQ(MessageOf([&] { LoadMatrix<double>(ToBytes(two, none)); }), L"Cannot create a 0 sized matrix");
    for (const auto& sizes : {ToBytes(kHuge, kHuge), ToBytes(kHuge, one)})
    {
        EXPECT_EQ(
            MessageOf([&] { LoadMatrix<double>(sizes + ToBytes(1.0)); }), L"Unexpected end of binary log stream!");
        EXPECT_EQ(MessageOf([&] { LoadValue<qdBICadcamTypes::KnotVectors>(sizes + ToBytes(1.0)); }),
            L"Unexpected end of binary log stream!");
    }
}

TEST(CadcamTypes, HoldValuesOfMoves)
{
    // Version 2044 has one number, and the second then defaults to 2. From 2045 on it is read.
    EXPECT_EQ(LoadValue<qdMoveLatePairValue>(ToBytes(5.0), 2044).second, 2);
    EXPECT_EQ(LoadValue<qdMoveLatePairValue>(ToBytes(5.0, 6.0), 2045).second, 6);
    EXPECT_EQ(LoadValue<std::optional<qdMovePairValue>>(ToBytes(true, 5.0, 6.0))->second, 6);
    EXPECT_FALSE(LoadValue<std::optional<qdMovePairValue>>(ToBytes(false)));

    using Four = std::array<bool, 4>;
    // Before version 2035 a double stands in place of the four flags, and here the last flag alone
    // is set.
    EXPECT_EQ(LoadValue<qdMoveFourFlagsValue>(ToBytes(5.0), 2034).flags, (Four{false, false, false, true}));
    EXPECT_EQ(LoadValue<qdMoveFourFlagsValue>(ToBytes(true, false, true, false), 2035).flags,
        (Four{true, false, true, false}));

    EXPECT_EQ(LoadValue<qdMoveAdaptiveRoughReport>(ToBytes(1)).GetDirection(), 1);
    for (const int direction : {-1, 2})
        EXPECT_EQ(MessageOf([&] { LoadValue<qdMoveAdaptiveRoughReport>(ToBytes(direction)); }),
            L"cadcam::qdMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
}

// The flags are not stored in the order of the array. After the first four come those at 6 and 7,
// and version 2037 adds those at 4 and 5 behind them.
TEST(CadcamTypes, HoldFlagSetsThatGrew)
{
    using Flags = std::array<bool, 8>;
    const std::string four = ToBytes(9, true, false, false, true);
    // These 40 bytes follow the flags up to version 2026 and are gone at 2036. The expectations
    // cover the number and the flags, not these values.
    const std::array<double, 5> numbers = {1, 2, 3, 4, 5};
    const struct
    {
        std::uint32_t version;
        std::string bytes;
        // Flags that a row does not list are false, which is also what the reader must give for
        // those its version lacks.
        Flags flags;
    } cases[] = {{2024, ToBytes(four, numbers), {true, false, false, true}},
        {2026, ToBytes(four, true, false, numbers), {true, false, false, true, false, false, true, false}},
        {2036, ToBytes(four, false, true), {true, false, false, true, false, false, false, true}},
        {2037, ToBytes(four, false, true, true, false), {true, false, false, true, true, false, false, true}}};
    for (const auto& [version, bytes, flags] : cases)
    {
        const auto value = LoadValue<qdMoveFlagSetValue>(bytes, version);
        EXPECT_EQ(value.number, 9u);
        EXPECT_EQ(value.flags, flags) << version;
    }
}
} // namespace
