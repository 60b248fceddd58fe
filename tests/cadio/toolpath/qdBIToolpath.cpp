/*
 * Reads toolpaths that ToolpathWriter made for many versions, and records put together by hand
 * where exact or broken bytes matter. MakeFullToolpath supplies the contents for the round trips
 * and for the damaged data. MakeRecord writes a small toolpath and exchanges the end of its bytes,
 * so that markers and move attributes can be tested alone.
 */
#include "cadio/toolpath/qdBIToolpath.h"

#include "tests/cadio/toolpath/MoveTesting.h"
#include "tests/cadio/toolpath/ToolpathWriter.h"

#include <cmath>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kVersion = 2055;

qdTPToolpath Load(const std::string& bytes, std::uint32_t version = kVersion)
{
    // Inch is what the reader falls back on for versions that store no units.
    const auto read = [](qdBIToolpath& reader) { return reader.ReadToolpath(qdTPToolpath::Units::Inch); };
    return ReadRecord<qdBIToolpath>(bytes, version, read).first;
}

/// Half a turn from one move to the next.
misc::qdAutoPointer<qdTPSectionFit> MakeHelixFit(double bulge)
{
    const qdTPSectionFit::Moves moves = {MakeMove({1, 0, 0}), MakeMove({-1, 0, 10})};
    return misc::MakeAutoPointer<qdTPHelixFit>(
        moves.front(), qdTPoint3d<double>{0, 0, 1}, bulge, qdTPHelixFit::Tolerance{0.1, 60}, moves);
}

qdTPMoveAttributes MakeMoveAttributes()
{
    // Neighbouring numbers differ, so a swapped pair changes the bytes when the toolpath is
    // written again.
    qdTPMoveAttributes attributes;
    attributes.pair = {1, 2};
    attributes.latePair = {3, 4};
    attributes.firstNumber = 5;
    attributes.isMarked = true;
    attributes.secondNumber = 6;
    attributes.fourFlags = {{true, false, false, true}};
    attributes.flagSet = {7, {true, false, true, true, false, true, false, true}};
    attributes.adaptiveRoughReport.emplace().SetDirection(1);
    return attributes;
}

qdTPToolpath MakeToolpath(std::initializer_list<misc::qdAutoPointer<qdTPSection>> sections)
{
    const auto slice = misc::MakeAutoPointer<qdTPSlice>();
    for (const auto& section : sections)
        slice->AddChild(section);
    const auto pass = misc::MakeAutoPointer<qdTPPass>();
    pass->AddChild(slice);
    qdTPToolpath toolpath;
    toolpath.AddChild(pass);
    return toolpath;
}

const qdTPSection& GetFirstSection(const qdTPToolpath& toolpath)
{
    // Needs a section in the first slice of the first pass, as front() of an empty container is
    // undefined. The reference lives no longer than the toolpath, so one from a temporary must be
    // used within the same expression.
    return *toolpath.GetChildren().front()->GetChildren().front()->GetChildren().front();
}

/// One of everything that toolpaths can hold, with a helix if there were any.
qdTPToolpath MakeFullToolpath(bool hasHelix)
{
    const auto contour = misc::MakeAutoPointer<qdTPContour>(
        qdTPSection::Attributes{{1, true}, {9, std::int32_t{-9}}, {14, std::int32_t{14}}, {18, std::uint32_t{18}},
            {28, 2.5}, {30, std::uint32_t{30}}, {31, false}, {38, -3.5}, {40, true}});
    contour->AddMoveAtEnd(MakeMove(1));
    contour->AddMoveAtEnd(MakeMove(2));
    if (hasHelix)
        contour->AddChild(MakeHelixFit(0.5));
    const auto link = misc::MakeAutoPointer<qdTPLink>();
    link->AddMoveAtEnd(MakeMove(3));
    link->kind = 5;

    qdTPToolpath toolpath = MakeToolpath({contour, link});
    toolpath.AddChild(misc::MakeAutoPointer<qdTPPass>()); // empty ones stay, too
    double pathValue = 0;
    // Gives each move its own path value, by which the reader finds the moves of markers. Steps of
    // 0.125 are exact in binary, so the sums have no rounding.
    for (const auto& move : toolpath)
        move->pathValue = pathValue += 0.125;
    const auto second = *std::next(toolpath.begin());
    // The first marker value needs more than 32 bits, so a reader that takes only 4 bytes would
    // fail.
    toolpath.GetNotes(second).markers = {misc::MakeAutoPointer<qdMoveMarker>(std::uint64_t{1} << 40, 3),
        misc::MakeAutoPointer<qdMoveMarker>(std::uint64_t{2}, 5)};
    toolpath.GetNotes(second).attributes = MakeMoveAttributes();
    // Present but blank attributes, which must not be taken for a move without any.
    toolpath.GetNotes(*link->begin()).attributes.emplace();
    return toolpath;
}

TEST(qdBIToolpath, ReadsWhatEveryVersionWrote)
{
    // After the oldest version, 7, most of these are pairs around a change of the layout, such as
    // 31 and 32. A new version check in ToolpathWriter needs its pair here.
    for (const std::uint32_t version :
        {7, 31, 32, 71, 72, 79, 80, 116, 117, 174, 175, 279, 280, 282, 283, 358, 359, 535, 536, 999, 1000, 1096, 1097,
            2019, 2020, 2024, 2025, 2026, 2027, 2034, 2035, 2036, 2037, 2044, 2045, 2048, 2049, 2055})
    {
        // Compares bytes instead of toolpaths, because old layouts drop fields and a second
        // writing drops the same ones. Helices join in from 536 on; before that they are
        // calculated from the bulge and may differ in the last digits, so the next test checks
        // them with a tolerance.
        const std::string bytes = ToolpathWriter::Write(MakeFullToolpath(version >= 536), version);
        const qdTPToolpath toolpath = Load(bytes, version);
        EXPECT_EQ(ToolpathWriter::Write(toolpath, version), bytes) << version;
        EXPECT_EQ(toolpath.units, version < 117 ? qdTPToolpath::Units::Inch : qdTPToolpath::Units::Metric) << version;
    }
}

TEST(qdBIToolpath, MakesOldHelicesFromTheirAxisAndBulge)
{
    const auto contour = misc::MakeAutoPointer<qdTPContour>();
    contour->AddChild(MakeHelixFit(0.5));
    // The versions cover the three ways to store the angle, changing at 377 and 378, and the step
    // at 536 from the bulge to the full helix.
    for (const std::uint32_t version : {359, 376, 377, 378, 535, 536})
    {
        const qdTPToolpath loaded = Load(ToolpathWriter::Write(MakeToolpath({contour}), version), version);
        const auto fit = misc::DynamicCast<qdTPHelixFit>(GetFirstSection(loaded).GetChildren().front());
        EXPECT_NEAR(fit->GetTolerance().angle, 60, 1e-12) << version;
        EXPECT_EQ(fit->GetTolerance().distance, 0.1);
        // A bulge of 0.5 means a sweep of 4 * atan(0.5), about 1.855 radians or 106 degrees. The
        // point at that angle must be the last move, which also proves centre, radius and rise.
        const double end = fit->GetHelix().GetBase().sweepAngle;
        EXPECT_NEAR(end, 4 * std::atan(0.5), 1e-12);
        EXPECT_LT(Length(fit->GetHelix().GetPoint(end) - qdTPoint3d<double>{-1, 0, 10}), 1e-12);
    }
}

/// Two moves with the path values 1 and 2, and what follows them in that version.
std::string MakeRecord(std::uint32_t version, const std::string& rest)
{
    qdTPToolpath toolpath;
    for (const double pathValue : {1.0, 2.0})
    {
        const auto move = MakeMove(0);
        move->pathValue = pathValue;
        toolpath.AddMoveAtEnd(move);
    }
    const std::string bytes = ToolpathWriter::Write(toolpath, version);
    // Without notes, a record below 1000 ends with a marker count of zero, 8 bytes, and a later
    // one with a single false for the attributes. That end is cut off for rest to take its place,
    // so from 1000 on the empty marker count stays. The version must be at least 283, the first
    // with markers.
    return bytes.substr(0, bytes.size() - (version < 1000 ? sizeof(std::uint64_t) : sizeof(bool))) + rest;
}

std::uint64_t Count(std::uint64_t count)
{
    // Gives a literal the 8 bytes of a stored count; a plain int would be written with 4.
    return count;
}

TEST(qdBIToolpath, AttachesMarkersInTheOrderOfTheMoves)
{
    // Each group is the number of markers, the path value of its move, and then value and kind of
    // each marker.
    const std::string first = ToBytes(Count(1), 1.0, Count(7), 1);
    const std::string firstAgain = ToBytes(Count(2), 1.0, Count(8), 4, Count(9), 2); // the kind 4 is obsolete
    const std::string second = ToBytes(Count(0), 2.0);
    const auto load = [](const std::string& groups) { return Load(MakeRecord(999, ToBytes(Count(3)) + groups), 999); };

    // Two groups in a row may belong to the same move, and their markers are joined: 7 from the
    // first, 9 from the second, while 8 is dropped for its kind.
    const qdTPToolpath toolpath = load(first + firstAgain + second);
    const qdMoveMarkers& markers = toolpath.FindNotes(*toolpath.begin())->markers;
    ASSERT_EQ(markers.size(), 2u);
    EXPECT_EQ(markers[0]->value, 7u);
    EXPECT_EQ(markers[1]->value, 9u);
    EXPECT_EQ(markers[1]->kind, 2);

    // The search for the move only goes forward, so after path value 2 a group for path value 1
    // finds nothing.
    EXPECT_EQ(
        MessageOf([&] { load(first + second + firstAgain); }), L"Error in markers deserialization: marker not found!");
    // Three groups are announced but one follows. The reader puts its own text before the cause,
    // which is why such messages are compared by their start or end.
    EXPECT_TRUE(
        MessageOf([&] { load(first); }).starts_with(L"Error occurred during reading markers from original toolpath"));
}

TEST(qdBIToolpath, RefusesAttributesOfMovesThatAreNotThere)
{
    // A blank set of attributes in version 1000: one zero byte for each of its five fields.
    const std::string attributes(5, '\0');
    // There are two moves, so 0 and 1 are valid. An index may repeat but not go back, and 2 and -1
    // are out of range.
    for (const auto& [index, nextIndex, isValid] :
        {std::tuple(0, 1, true), {1, 1, true}, {1, 0, false}, {0, 2, false}, {-1, 0, false}})
    {
        const std::string rest = ToBytes(true, Count(2), index, attributes, nextIndex, attributes);
        const std::wstring error = MessageOf([&] { Load(MakeRecord(1000, rest), 1000); });
        EXPECT_EQ(error, isValid ? L"" : L"Index out of bounds") << index << ' ' << nextIndex;
    }
}

TEST(qdBIToolpath, SkipsSectionAttributesThatItDoesNotKnow)
{
    const std::string start = ToBytes(1, 1, 1, 1, 0, 0); // units, and one empty contour
    const std::string text = "text";
    // Five attributes, each with identifier, size and value. Those under 0, 2 and 41 are unknown
    // and must be skipped by their size of 4, 1 and 4 bytes; if one were misread, 3 and 9 would
    // not come out right.
    const std::string attributes =
        ToBytes(Count(5), 0, Count(4), text, 3, Count(1), true, 2, Count(1), true, 9, Count(4), -5, 41, Count(4), text);
    const std::string noMarkers = ToBytes(Count(0));
    EXPECT_EQ(GetFirstSection(Load(start + attributes + noMarkers, 999)).attributes,
        (qdTPSection::Attributes{{3, true}, {9, -5}}));
}

TEST(qdBIToolpath, RefusesDamagedToolpaths)
{
    // Each record stops right at its bad value, so the reader has to refuse that value before it
    // reads on. The third has an unknown fit type, which gives the same message as a section.
    const struct
    {
        std::string bytes;
        const wchar_t* error;
    } cases[] = {
        {ToBytes(3), L"Unknown Units"},
        {ToBytes(1, 1, 1, 1, 2), L"Unknown toolpath section type"},
        {ToBytes(1, 1, 1, 1, 0, 1, 2), L"Unknown toolpath section type"},
        {ToBytes(1, 1, 1, 1, 0, 1, 0, 1, 9), L"Unknown move type"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MessageOf([&] { Load(c.bytes); }), c.error);

    const std::string whole = ToolpathWriter::Write(MakeFullToolpath(true), kVersion);
    ForEachDamage(whole, whole.size(),
        [&](const std::string& damaged)
        {
            const std::wstring error = MessageOf([&] { Load(damaged); });
            // Only shortened data has to fail, with this ending after any text put before it.
            // Changed bytes of full length may still be readable or give another error.
            const bool isCutOff = damaged.size() < whole.size();
            EXPECT_TRUE(!isCutOff || error.ends_with(L"Unexpected end of binary log stream!"));
        });
}

TEST(qdBIToolpath, LeavesOutRepeatedPoints)
{
    // The second point repeats the first exactly and the fourth is 1e-13 away from the third,
    // which also counts as the same, so two of the four are left.
    const std::string bytes = ToBytes(
        Count(4), std::array{0., 0., 0.}, std::array{0., 0., 0.}, std::array{1., 0., 0.}, std::array{1., 0., 1e-13});
    const auto read = [](qdBIToolpath& reader) { return reader.ReadPolyLine().GetPoints(); };
    EXPECT_EQ(
        ReadWholeRecord<qdBIToolpath>(bytes, kVersion, read), (qd3dPolyLine<double>::Points{{0, 0, 0}, {1, 0, 0}}));
}
} // namespace
} // namespace cadcam
