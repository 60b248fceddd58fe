/*
 * Checks that object graphs survive the Boost-based archives, and that the progress wrapper
 * reports the right steps. MakeState builds a sample State of shapes, Save turns an object into
 * header and bytes, and Load reads such bytes through a second archive. Some tests compare exact
 * bytes, so the order of the serialize calls in Shape and Square and the exported class name
 * belong to the expected format. The progress tests share nothing with the archives; there a
 * recording handler collects the reports.
 */
#include "foundation/qdException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdBIBoostArchive.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <boost/archive/archive_exception.hpp>
#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>
#include <boost/serialization/list.hpp>
#include <boost/serialization/map.hpp>
#include <boost/serialization/shared_ptr.hpp>
#include <boost/serialization/vector.hpp>

#include <map>

namespace archiveTests
{
struct Shape
{
    virtual ~Shape() = default;
    virtual float GetArea() const = 0;

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& name;
    }

    misc::qdstring name;
};

struct Square : Shape
{
    float GetArea() const override { return side * side; }

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        // base_object does more than a cast: it also tells Boost how Square and Shape are related,
        // which is needed to restore a Square through a Shape pointer. The expected bytes in
        // KeepTheirFormat have the base ahead of the side.
        archive& boost::serialization::base_object<Shape>(*this);
        archive& side;
    }

    float side = 0;
};

struct Hole
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& size;
    }

    float size = 0;
};

struct Disc : Shape
{
    // Uses both radius and holes, so the loss of either shows: radius 2 with two holes gives 3 * 4
    // + 2 = 14. The whole factor 3 keeps the result exact for a plain comparison.
    float GetArea() const override { return 3 * radius * radius + static_cast<float>(holes.size()); }

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& boost::serialization::base_object<Shape>(*this);
        archive& radius;
        archive& holes;
    }

    double radius = 0;
    std::list<Hole> holes;
};

/// What the states of the engine are made of.
struct State
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& shapes;
        archive& first;
        archive& heights;
        archive& flags;
        archive& names;
        // AsLong keeps a 32-bit field in a 64-bit place in the data; loading fails if the stored
        // value doesn't fit.
        archive& misc::AsLong(ticks);
    }

    std::vector<std::shared_ptr<Shape>> shapes;
    std::shared_ptr<Shape> first; ///< one of them
    std::vector<float> heights;
    std::vector<bool> flags;
    std::map<int, std::string> names;
    std::int32_t ticks = 0;
};
} // namespace archiveTests

// The name is stored with objects that are saved through a base pointer, so changing it makes
// existing data unreadable. The macros open Boost's own namespaces and therefore have to stand at
// global scope.
BOOST_CLASS_EXPORT_GUID(archiveTests::Square, "Square")
BOOST_CLASS_EXPORT_GUID(archiveTests::Disc, "Disc")

namespace
{
using namespace archiveTests;
using misc::qdBIBoostArchive;
using misc::qdBOBoostArchive;
using misc::qdMemoryIOStream;

template <class T>
std::string Save(const T& object)
{
    qdMemoryIOStream stream;
    qdBOBoostArchive archive(stream);
    archive << object;
    return GetContent(stream);
}

// The copy in bytes is the memory the stream reads from, so it has to live as long as the stream.
// An unknown header already throws in the archive's constructor, before any object is loaded.
template <class T>
T Load(std::string bytes)
{
    qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    qdBIBoostArchive archive(stream);
    T object;
    archive >> object;
    return object;
}

State MakeState()
{
    State state;
    const auto square = std::make_shared<Square>();
    square->name = L"square \x20AC";
    square->side = 3;
    const auto disc = std::make_shared<Disc>();
    disc->radius = 2;
    disc->holes.resize(2);
    state.first = square;
    state.shapes = {square, disc, nullptr};
    state.heights = {1.5f, -2};
    state.flags = {true, false, true};
    state.names = {{1, "one"}, {2, "zw\xC3\xB6lf"}};
    state.ticks = -5;
    return state;
}

TEST(qdBoostArchives, RestoreObjectsWithTheirClassesAndTies)
{
    const State state = Load<State>(Save(MakeState()));
    ASSERT_EQ(state.shapes.size(), 3u);
    EXPECT_EQ(state.shapes[0]->name, L"square \x20AC");
    EXPECT_EQ(state.shapes[0]->GetArea(), 9);
    EXPECT_EQ(state.shapes[1]->GetArea(), 14);
    EXPECT_EQ(state.shapes[2], nullptr);
    // Compares the pointers, not the contents: both places must again share a single Square.
    EXPECT_EQ(state.first, state.shapes[0]);
    EXPECT_EQ(state.heights, (std::vector<float>{1.5f, -2}));
    EXPECT_EQ(state.flags, (std::vector<bool>{true, false, true}));
    EXPECT_EQ(state.names.at(2), "zw\xC3\xB6lf");
    EXPECT_EQ(state.ticks, -5);
}

TEST(qdBoostArchives, KeepTheirFormat)
{
    using namespace std::string_literals;
    const std::string header = "QDZX\x07\x08\0\0\x01"s;
    qdMemoryIOStream stream;
    qdBOBoostArchive archive(stream);
    EXPECT_EQ(GetContent(stream), header);

    EXPECT_EQ(Save(std::int32_t{-2}), header + "\xFE\xFF\xFF\xFF");
    EXPECT_EQ(Save(misc::qdstring(L"a")), header + "\1\0\0\0\0\0\0\0a\0"s);
    EXPECT_EQ(Save(std::vector<float>{0}), header + "\1\0\0\0\0\0\0\0"s + "\0\0\0\0"s + "\0\0\0\0"s);
    const Shape* const none = nullptr;
    // A null pointer is just the class id -1 in 16 bits, with nothing behind it.
    EXPECT_EQ(Save(none), header + "\xFF\xFF");

    // Class id, tracking, version, object id; the base class with tracking and version; its name and the side.
    const Square square;
    const Shape* const pointer = &square;
    // The pointer's type is Shape but the object is a Square, so the exported name follows the
    // class id: its length 6 in eight bytes, then two bytes per letter. The last twelve zeros are
    // the length of the empty name and the side.
    EXPECT_EQ(Save(pointer), header + "\0\0"s + "\6\0\0\0\0\0\0\0S\0q\0u\0a\0r\0e\0"s + "\1"s + "\0\0\0\0"s +
                                 "\0\0\0\0"s + "\0"s + "\0\0\0\0"s + "\0\0\0\0\0\0\0\0"s + "\0\0\0\0"s);
}

// QDZX may be absent; then come four bytes of version, low byte first (07 08 00 00 is 2055), and
// one or two flags. Of two flags, the first stands for wide characters and the second for wide
// sizes. A single flag, as in 2055 and 429, stands for the sizes, and characters are wide.
TEST(qdBoostArchives, RecogniseOlderHeaders)
{
    using namespace std::string_literals;
    struct Case
    {
        std::string header;
        std::uint32_t version;
        bool wideCharacters;
        bool wideSizes;
    };
    const Case cases[] = {
        {"QDZX\x07\x08\0\0\x01"s, 2055, true, true},
        {"QDZX\xAC\x01\0\0\x01\x00"s, 428, true, false},
        {"\xAC\x01\0\0\x00\x01"s, 428, false, true},
        {"\xAD\x01\0\0\x00"s, 429, true, false},
        {"\xDE\0\0\0\x00\x00"s, 222, false, false},
    };
    for (const Case& c : cases)
    {
        std::string bytes = c.header;
        qdMemoryIOStream stream;
        stream.Attach(bytes.data(), bytes.size());
        const qdBIBoostArchive archive(stream);
        EXPECT_EQ(archive.GetVersion(), c.version);
        EXPECT_EQ(archive.GetWideCharacters(), c.wideCharacters);
        EXPECT_EQ(archive.GetWideSizes(), c.wideSizes);
        EXPECT_EQ(stream.GetPosition(), bytes.size());
    }
    // The versions are 0x0351 = 849 and 0xDD = 221, one below the accepted 222.
    for (const std::string& unknown : {"\x51\x03\0\0\0\0"s, "\xDD\0\0\0\0\0"s})
        EXPECT_EQ(MessageOf([&] { Load<int>(unknown); }), L"Unknown file format.");
}

TEST(qdBoostArchives, RefuseALongThatTakesMoreThan32Bits)
{
    qdMemoryIOStream stream;
    misc::qdBOBasicTypes writer(stream);
    writer.Write(std::uint64_t{0xFFFFFFFF});
    writer.Write(std::uint64_t{0x100000000});
    stream.SetPosition(0);
    qdBIBoostArchive archive(stream, 2055, {.wideCharacters = true, .wideSizes = true});
    std::uint32_t value = 0;
    archive& misc::AsLong(value);
    // This is the largest value that fits; the next one, 0x100000000, would turn into 0 if its
    // upper half were dropped.
    EXPECT_EQ(value, 0xFFFFFFFF);
    EXPECT_EQ(MessageOf([&] { archive& misc::AsLong(value); }), L"Conversion from 64-bit data to 32-bit data failed");
}

TEST(qdBoostArchives, RefuseToGiveAwayAPartOfAnObject)
{
    const Square square;
    const Shape* const pointer = &square;
    qdMemoryIOStream stream;
    qdBOBoostArchive saved(stream);
    saved << square << pointer << pointer;

    stream.SetPosition(0);
    qdBIBoostArchive archive(stream);
    Square loaded;
    Shape* found = nullptr;
    archive >> loaded >> found;
    EXPECT_EQ(found, &loaded);
    // LoadOwned gives its caller an object to delete. The third saved item refers to loaded, a
    // local variable, so handing it out would end in deleting something that was never allocated;
    // it throws and clears the pointer instead.
    EXPECT_THROW(archive.LoadOwned(found), boost::archive::archive_exception);
    EXPECT_EQ(found, nullptr);
}

TEST(qdBoostArchives, EndDamagedDataInAnException)
{
    const std::string good = Save(MakeState());
    std::size_t refused = 0;
    ForEachDamage(good, good.size(),
        [&](const std::string& damaged)
        {
            // Damage that only changes a plain value may load without complaint, so success is
            // allowed. An exception of another type isn't caught here and fails the test.
            try
            {
                const State state = Load<State>(damaged);
                for (const auto& shape : state.shapes)
                    if (shape)
                        shape->GetArea();
                if (state.first)
                    state.first->GetArea();
            }
            catch (const misc::qdException&)
            {
                ++refused;
            }
            catch (const boost::archive::archive_exception&)
            {
                ++refused;
            }
        });
    EXPECT_GE(refused, good.size());
}

class RecordingHandler : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
    std::uint32_t Advance(std::uint32_t steps) override
    {
        reports.push_back(steps);
        return 0;
    }

    std::vector<std::uint32_t> reports;
};

// Ten items share the weight 100, so Step(3) reports 30; the fourth step would pass the tenth item
// and reports only the remaining 10. The limit 50 cuts the second report to 20 and silences the
// later ones. The limit 900 leaves 900 - 100 = 800 for a last report.
TEST(qdMultiSectionProgressWrapper, SharesTheWeightAmongTheItems)
{
    struct Case
    {
        std::uint64_t limit;
        std::vector<std::uint32_t> reports;
    };
    using Wrapper = misc::SerializationProgress::qdMultiSectionProgressWrapper;
    for (const Case& c :
        {Case{Wrapper::kNoLimit, {30, 30, 30, 10}}, Case{50, {30, 20}}, Case{900, {30, 30, 30, 10, 800}}})
    {
        RecordingHandler handler;
        {
            // Has a block of its own because the rest of the limit is reported only when the
            // wrapper is destroyed.
            Wrapper progress(&handler, c.limit);
            progress.BeginSection(10, 100);
            for (int i = 0; i < 4; ++i)
                progress.Step(3);
            progress.EndSection();
        }
        EXPECT_EQ(handler.reports, c.reports);
    }
}

TEST(qdMultiSectionProgressWrapper, EndsASectionWithItsWholeWeight)
{
    RecordingHandler handler;
    misc::SerializationProgress::qdMultiSectionProgressWrapper progress(&handler);
    progress.BeginSection(10, 100);
    progress.Step(1);
    // The refused call leaves the open section intact, so EndSection still reports its missing 90.
    EXPECT_EQ(MessageOf([&] { progress.BeginSection(1, 1); }),
        L"misc::SerializationProgress::qdMultiSectionProgressWrapper::BeginSection: "
        L"Can not start new section - already in section");
    progress.EndSection();
    progress.BeginSection(0, 100);
    progress.EndSection();
    EXPECT_EQ(handler.reports, (std::vector<std::uint32_t>{10, 90}));
}
} // namespace
