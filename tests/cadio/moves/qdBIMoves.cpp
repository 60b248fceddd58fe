/*
 * Writes move records in the layouts of many stream versions and checks that qdBIMoves turns them
 * into the right classes and values. MakeTiltedRecord holds the history of the layout, LoadOne
 * puts a count of one before a record and checks the class, and CheckTilted knows which values
 * older versions lack. Kinds 1, 4 and 3 share that layout, and kind 3 adds an angle from version 5
 * on.
 */
#include "cadio/moves/qdBIMoves.h"

#include "cadio/moves/qd6axMove.h"
#include "tests/cadio/RecordTesting.h"

namespace
{
using namespace cadcam;
using Point = qdTPoint3d<double>;
using Moves = std::vector<qdBIMoves::MovePointer>;

constexpr std::uint32_t kVersion = 2055;
constexpr Point kPosition{1, 2, 3};
constexpr Point kOrientation{0, 1, 0};
constexpr Point kPoint{4, 5, 6};
constexpr Point kDirection{0, 0, 3};
// Differs from the code 7 that follows it, so a reader that took the spare number for the code
// would be noticed.
constexpr std::int32_t kSpare = 99;
// Needs more than 32 bits, so reading it as a 4-byte number would lose it.
constexpr std::uint64_t kIdentifier = 1ull << 40;

Moves Load(const std::string& bytes, std::uint32_t version)
{
    return ReadWholeRecord<qdBIMoves>(bytes, version, [](qdBIMoves& reader) { return reader.ReadMoves(); });
}

template <class Move>
misc::qdAutoPointer<Move> LoadOne(const std::string& bytes, std::uint32_t version)
{
    const Moves moves = Load(ToBytes(1) + bytes, version);
    // Asks for the exact class. A cast alone would also accept a class derived from the expected
    // one.
    EXPECT_EQ(typeid(*moves.at(0)), typeid(Move)) << version;
    return misc::DynamicCast<Move>(moves[0]);
}

// The listed versions are the first and last of each layout, and others fall into the newest one.
// Versions 3 to 6 start with extra numbers, the spare goes at 80, the identifier comes at 91, and
// at 175 the path value slips in after the orientation.
std::string MakeTiltedRecord(std::uint32_t version)
{
    const std::string start = ToBytes(kPosition, 0.25, true);
    const std::string end = ToBytes(kOrientation, true, kPoint, kDirection);
    switch (version)
    {
    case 3:
    case 4:
        return ToBytes(0, start, kSpare, 7, end);
    case 5:
    case 6:
        return ToBytes(2, 0, start, kSpare, 7, end);
    case 7:
    case 79:
        return ToBytes(start, kSpare, 7, end);
    case 80:
    case 90:
        return ToBytes(start, 7, end);
    case 91:
    case 174:
        return ToBytes(start, 7, end, kIdentifier);
    default:
        return ToBytes(start, 7, kOrientation, 12.5, true, kPoint, kDirection, kIdentifier);
    }
}

// Takes marked and six-axis moves by their five-axis base. Values the version lacks must be 0, and
// the direction must keep its length of 3.
void CheckTilted(const qd5axMove& move, std::uint32_t version)
{
    EXPECT_EQ(move.GetPosition(), kPosition);
    EXPECT_EQ(move.GetOrientation(), kOrientation);
    EXPECT_EQ(move.code, 7);
    EXPECT_EQ(move.endPointValue, 0.25);
    EXPECT_TRUE(move.endPointFlag);
    EXPECT_EQ(move.pathValue, version >= 175 ? 12.5 : 0);
    EXPECT_EQ(move.auxiliaryData->point, kPoint);
    EXPECT_EQ(move.auxiliaryData->direction, kDirection);
    EXPECT_EQ(move.auxiliaryData->identifier, version >= 91 ? kIdentifier : 0);
}

TEST(MoveRecords, BringMovesOfAllVersionsBack)
{
    for (const std::uint32_t version : {3u, 4u, 5u, 6u, 7u, 79u, 80u, 90u, 91u, 174u, 175u, kVersion})
    {
        SCOPED_TRACE(version);
        const std::string record = MakeTiltedRecord(version);
        CheckTilted(*LoadOne<qd5axMove>(ToBytes(1, record), version), version);
        CheckTilted(*LoadOne<qd5axMarkedMove>(ToBytes(4, record), version), version);
        const bool hasAngle = version >= 5;
        const auto turned = LoadOne<qd6axMove>(ToBytes(3, record, hasAngle ? ToBytes(0.5) : ""), version);
        CheckTilted(*turned, version);
        EXPECT_EQ(turned->angle, hasAngle ? 0.5 : kUndefinedSideAngle);
    }
}

TEST(MoveRecords, BringThreeAxisMovesBack)
{
    // Kind 0 is a bare position in these old versions and is unknown at version 7, while kind 2
    // carries the further values.
    for (const std::uint32_t version : {4, 6})
        EXPECT_EQ(LoadOne<qd3axMove>(ToBytes(0, kPosition), version)->GetPosition(), kPosition);
    EXPECT_EQ(LoadOne<qd3axMove>(ToBytes(2, 0, kPosition, 0.25, true, kSpare, 7), 6)->code, 7);
    const auto move = LoadOne<qd3axMove>(ToBytes(2, kPosition, 0.25, true, 7, kOrientation, 12.5), kVersion);
    EXPECT_EQ(move->GetOrientation(), kOrientation);
    EXPECT_EQ(move->pathValue, 12.5);
    // The final flag tells whether auxiliary data follows. With false the move has none, rather
    // than one filled with zeros.
    EXPECT_FALSE(
        LoadOne<qd5axMove>(ToBytes(1, kPosition, 0.25, true, 7, kOrientation, 12.5, false), kVersion)->auxiliaryData);
}

TEST(MoveRecords, RefuseWhatTheyDontKnow)
{
    const std::string record = ToBytes(kPosition, 0.25, true, kSpare, 7, kOrientation, false);
    struct
    {
        std::string bytes;
        std::uint32_t version;
        std::wstring message;
    } const cases[] = {{ToBytes(2, record), 4, L"Unknown move type"}, {ToBytes(0, record), 7, L"Unknown move type"},
        {ToBytes(5, record), kVersion, L"Unknown move type"}, {ToBytes(-1, record), kVersion, L"Unknown move type"},
        {ToBytes(1, 1, record), 4, L"This file cannot be loaded, the software version does not match."},
        {ToBytes(1, 0, 0, record), 6, L"This file cannot be loaded, the software version does not match."},
        {ToBytes(2, 1, record), 6, L"This file cannot be loaded, the software version does not match."}};
    for (const auto& [bytes, version, message] : cases)
        EXPECT_EQ(MessageOf([&] { Load(ToBytes(1, bytes), version); }), message);
}

TEST(MoveRecords, EndDamagedDataInAnException)
{
    std::string list = ToBytes(3);
    for (const int kind : {1, 4, 3})
        list += ToBytes(kind, MakeTiltedRecord(kVersion), kind == 3 ? ToBytes(0.5) : "");
    ASSERT_EQ(Load(list, kVersion).size(), 3u);
    for (std::size_t size = 0; size < list.size(); ++size)
        EXPECT_EQ(MessageOf([&] { Load(list.substr(0, size), kVersion); }), L"Unexpected end of binary log stream!");
    // A count of -1 must not pass for an empty list. It ends like a count too big for the data,
    // after the three moves are used up.
    EXPECT_EQ(
        MessageOf([&] { Load(ToBytes(-1) + list.substr(4), kVersion); }), L"Unexpected end of binary log stream!");
}
} // namespace
