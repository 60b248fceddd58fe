/*
 * Builds records of move infos and their attributes byte by byte and checks what qdBIMoveInfos
 * reads from them. The stream version is not in the bytes but is handed to the reader, and it
 * decides which fields the reader expects, so the tables pair each layout with a version and often
 * sit on both sides of a change. An attribute starts with a 4-byte kind that selects its class,
 * while lists and texts start with an 8-byte count. The last test feeds the reader broken records,
 * which must end in an exception or a result.
 */
#include "cadio/moves/qdBIMoveInfos.h"

#include "cadio/moves/qdMoveAttributes.h"
#include "tests/cadio/RecordTesting.h"

namespace
{
using namespace cadcam;
using Texts = std::vector<misc::qdstring>;
using FloatPoint = qdTPoint3d<float>;

constexpr std::uint32_t kVersion = 2055;
// Counts are 64 bits wide in these records. A plain 1 would be written as a 4-byte int and shift
// what follows.
constexpr std::uint64_t kOne = 1;
constexpr std::uint64_t kTwo = 2;
constexpr FloatPoint kStart{1, 2, 3};
constexpr FloatPoint kEnd{4, 5, 6};

auto LoadInfos(const std::string& bytes, std::uint32_t version = kVersion)
{
    return ReadWholeRecord<qdBIMoveInfos>(bytes, version, [](qdBIMoveInfos& reader) { return reader.ReadInfos(); });
}

// The attribute is read through its base type and then cast. If the kind in the bytes led to
// another class, the check reports the version.
template <class Attribute = qdCustomerMoveAttribute>
misc::qdAutoPointer<Attribute> LoadAttribute(const std::string& bytes, std::uint32_t version = kVersion)
{
    const auto attribute = misc::DynamicCast<Attribute>(
        ReadWholeRecord<qdBIMoveInfos>(bytes, version, [](qdBIMoveInfos& reader) { return reader.ReadAttribute(); }));
    EXPECT_TRUE(attribute) << version;
    return attribute;
}

// Version 427 brings the flag and the name, and 477 the lines. The last case has kind 3 and goes
// straight from the name to the lines, without points.
TEST(MoveAttributes, KeepPartsOfTheStock)
{
    const std::string points = ToBytes(kTwo, kStart, kEnd);
    const std::string lines = ToBytes(kOne, kStart, kEnd);
    // The flag is a part of this block, so a record without a name lacks the flag as well, and it
    // must then read as false.
    const std::string name = ToBytes(true, std::u16string(u"left"));
    using Points = std::vector<FloatPoint>;
    const struct
    {
        std::uint32_t version;
        std::string bytes;
        bool hasName;
        Points points;
        Points lineEnds;
    } cases[] = {{426, ToBytes(0, points), false, {kStart, kEnd}, {}},
        {427, ToBytes(0, name, points), true, {kStart, kEnd}, {}},
        {476, ToBytes(0, name, points), true, {kStart, kEnd}, {}},
        {477, ToBytes(0, name, points, lines), true, {kStart, kEnd}, {kEnd}},
        {kVersion, ToBytes(3, name, lines), true, {}, {kEnd}}};
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(expected.version);
        const auto attribute = LoadAttribute<qdKeepPartsAttribute>(expected.bytes, expected.version);
        EXPECT_EQ(attribute->flag, expected.hasName);
        EXPECT_EQ(attribute->name, expected.hasName ? L"left" : L"");
        EXPECT_EQ(attribute->points, expected.points);
        Points lineEnds;
        // Lines are compared by their end points alone: a line from kStart to kEnd contributes
        // kEnd.
        for (const auto& line : attribute->lines)
            lineEnds.push_back(line.GetEndPoint());
        EXPECT_EQ(lineEnds, expected.lineEnds);
    }
}

TEST(MoveAttributes, DescribeThreadsAndArcs)
{
    for (const std::uint32_t version : {369, 370, 474, 475})
    {
        // Versions 370 to 474 have one more byte after the two values, so the record grows from 20
        // to 21 bytes and shrinks back at 475. The byte has no counterpart in the attribute.
        const bool hasSpare = version == 370 || version == 474;
        const auto thread =
            LoadAttribute<qdThreadAttribute>(ToBytes(1, 1.5, 2.5, hasSpare ? ToBytes(true) : ""), version);
        EXPECT_EQ(thread->firstValue, 1.5);
        EXPECT_EQ(thread->secondValue, 2.5);
    }

    // The same string grows from call to call, since the later layouts only append: a flag, a
    // float, another flag and another float. The order of these lines therefore matters.
    std::string arc = ToBytes(4, kStart, kEnd);
    EXPECT_EQ(LoadAttribute<qdArcAttribute>(arc, 457)->vector, kEnd);
    EXPECT_TRUE(LoadAttribute<qdArcAttribute>(arc += ToBytes(true), 497)->firstFlag);
    EXPECT_EQ(LoadAttribute<qdArcAttribute>(arc += ToBytes(7.0f), 644)->firstValue, 7);
    EXPECT_TRUE(LoadAttribute<qdArcAttribute>(arc += ToBytes(true), 772)->secondFlag);
    EXPECT_EQ(LoadAttribute<qdArcAttribute>(arc += ToBytes(8.0f), 773)->secondValue, 8);
}

TEST(MoveAttributes, HoldTexts)
{
    const std::u16string texts[] = {u"first", u"", u"\x20AC"};
    const std::string list = ToBytes(std::uint64_t{3}, texts[0], texts[1], texts[2]);
    // The outer count of 2 covers a list of three texts and a list with a count of 0. Empty texts
    // and empty lists are both kept here.
    EXPECT_EQ(LoadAttribute<qdAdditionalInfoAttribute>(ToBytes(2, kTwo, list, std::uint64_t{0}))->infos,
        (std::vector<Texts>{{L"first", L"", L"\x20AC"}, {}}));

    EXPECT_EQ(LoadAttribute<qdShortestPathRotationAttribute>(ToBytes(7), 792)->GetNames(), Texts());
    // The same three texts give two names, as the empty one is left out. At version 792 the record
    // ends after the kind, and there are no names.
    EXPECT_EQ(LoadAttribute<qdShortestPathRotationAttribute>(ToBytes(7, list), 793)->GetNames(),
        (Texts{L"first", L"\x20AC"}));
}

// Up to version 904 the record ends with the old text. Version 905 adds a text and a number, and
// an empty added text means that the older fields still count: the 9 is then ignored and the
// second code stays 0.
TEST(MoveAttributes, ChangeTheChuckJaws)
{
    const std::u16string old = u"old";
    const std::string start = ToBytes(5, kOne, std::u16string(u"listed"), 4, old);
    for (const auto& [version, bytes] : {std::pair(904u, start), std::pair(905u, ToBytes(start, std::u16string(), 9))})
    {
        const auto attribute = LoadAttribute<qdChuckJawsStateChangeAttribute>(bytes, version);
        EXPECT_EQ(attribute->texts, Texts{L"listed"});
        EXPECT_EQ(attribute->code, 4u);
        EXPECT_EQ(attribute->text, L"");
        EXPECT_EQ(attribute->secondText, L"old");
        EXPECT_EQ(attribute->secondCode, 0u);
    }
    // With a text that is not empty the new fields win: the listed texts and the old text are
    // dropped, and the 9 becomes the second code.
    const auto attribute = LoadAttribute<qdChuckJawsStateChangeAttribute>(ToBytes(start, std::u16string(u"new"), 9));
    EXPECT_EQ(attribute->texts, Texts());
    EXPECT_EQ(attribute->text, L"new");
    EXPECT_EQ(attribute->secondText, L"");
    EXPECT_EQ(attribute->secondCode, 9u);
}

// Each class must hand itself to the overload for its own type. The joined words show a wrong
// overload, a missing call or a double one.
TEST(MoveAttributes, AreToldToVisitors)
{
    struct Names : qdMoveAttributeVisitor
    {
        void Visit(const qdShortestPathRotationAttribute&) override { text += "rotation "; }
        void Visit(const qdCustomerMoveAttribute&) override { text += "customer "; }
        void Visit(const qdChuckJawsStateChangeAttribute&) override { text += "jaws "; }
        void Visit(const qdArcAttribute&) override { text += "arc "; }
        void Visit(const qdThreadAttribute&) override { text += "thread "; }
        void Visit(const qdAdditionalInfoAttribute&) override { text += "info "; }
        void Visit(const qdKeepPartsAttribute&) override { text += "parts "; }

        std::string text;
    } names;
    qdShortestPathRotationAttribute().AcceptVisitor(names);
    qdCustomerMoveAttribute().AcceptVisitor(names);
    qdChuckJawsStateChangeAttribute().AcceptVisitor(names);
    qdArcAttribute().AcceptVisitor(names);
    qdThreadAttribute().AcceptVisitor(names);
    qdAdditionalInfoAttribute().AcceptVisitor(names);
    qdKeepPartsAttribute().AcceptVisitor(names);
    EXPECT_EQ(names.text, "rotation customer jaws arc thread info parts ");
}

// Each row adds to the one before, but not always at the end: the second name of version 787 goes
// between the first name and the flag. Version 133 narrows the values from doubles to floats.
TEST(MoveInfos, GrewWithTheVersions)
{
    const std::string name = ToBytes(std::u16string(u"name"));
    const std::string second = ToBytes(std::u16string(u"second"));
    const std::string flagAndValues = ToBytes(true, 1.0f, 2.0f, 3.0f);
    const std::string floats = ToBytes(kTwo, 1.5f, 2.5f);
    const std::string attributes = ToBytes(kOne, 6);
    const struct
    {
        std::uint32_t version;
        std::string bytes;
    } cases[] = {{132, ToBytes(kTwo, 1.5, 2.5, name, flagAndValues)}, {133, ToBytes(floats, name, flagAndValues)},
        {203, ToBytes(floats, name, flagAndValues)}, {204, ToBytes(floats, name, flagAndValues, 5)},
        {366, ToBytes(floats, name, flagAndValues, 5, attributes)},
        {417, ToBytes(floats, name, flagAndValues, 5, attributes, true)},
        {787, ToBytes(floats, name, second, flagAndValues, 5, attributes, true)},
        {856, ToBytes(floats, name, second, flagAndValues, 5, attributes, true, true)}};
    for (const auto& [version, bytes] : cases)
    {
        SCOPED_TRACE(version);
        // The same info is written twice and the second is checked, so a first one that took a
        // byte too many or too few would spoil it.
        const auto infos = LoadInfos(ToBytes(kTwo, bytes, bytes), version);
        ASSERT_EQ(infos.size(), 2u);
        const qdTPMoveInfo& info = infos[1];
        EXPECT_EQ(std::vector(info.values.GetValues().begin(), info.values.GetValues().end()),
            (std::vector<float>{1.5, 2.5}));
        EXPECT_EQ(info.firstName, L"name");
        EXPECT_EQ(info.secondName, version >= 787 ? L"second" : L"");
        EXPECT_TRUE(info.firstFlag);
        EXPECT_EQ(info.threeValues, (std::array<float, 3>{1, 2, 3}));
        // A number that the record lacks reads as 8, not as 0.
        EXPECT_EQ(info.number, version >= 204 ? 5u : 8u);
        EXPECT_EQ(info.attributes.size(), version >= 366 ? 1u : 0u);
        EXPECT_EQ(info.secondFlag, version >= 417);
        EXPECT_EQ(info.thirdFlag, version >= 856);
    }
}

TEST(MoveInfos, EndDamagedDataInAnException)
{
    // Kinds run from 0 to 7, so these are the nearest values outside on either side.
    for (const int kind : {-1, 8})
        EXPECT_EQ(MessageOf([&] { LoadAttribute(ToBytes(kind)); }), L"Unknown move type");
    // One float follows a count of 65536. The message shows that the count itself is refused
    // before the reader runs out of data.
    EXPECT_EQ(MessageOf([&] { LoadInfos(ToBytes(kOne, std::uint64_t{65536}, 1.0f)); }), L"Index out of bounds");

    const std::string texts = ToBytes(kOne, std::u16string(u"text"));
    // Three attributes of kinds 2, 5 and 3 follow each other. A count of one and a single
    // character, such as kOne and u'x', make up a one-letter text.
    const std::string attributes = ToBytes(std::uint64_t{3}, 2, kOne, texts, 5, texts, 4, kOne, u'x', kOne, u'y', 9, 3,
        true, kOne, u'z', kOne, kStart, kEnd);
    const std::string infos =
        ToBytes(kOne, kOne, 1.0f, kOne, u'a', kOne, u'b', true, kStart, 5, attributes, true, true);
    ASSERT_EQ(LoadInfos(infos).at(0).attributes.size(), 3u);
    // The record is cut at each possible byte, also in the middle of counts and numbers. No
    // shorter piece may pass as a complete record.
    for (std::size_t size = 0; size < infos.size(); ++size)
        EXPECT_EQ(MessageOf([&] { LoadInfos(infos.substr(0, size)); }), L"Unexpected end of binary log stream!");
    const auto read = [](qdBIMoveInfos& reader) { return reader.ReadInfos(); };
    // The message is not compared, because a changed byte can still leave a readable record, for
    // example when it lies in a float.
    ForEachDamage(infos, infos.size(),
        [&](const std::string& damaged) { MessageOf([&] { ReadRecord<qdBIMoveInfos>(damaged, kVersion, read); }); });
}
} // namespace
