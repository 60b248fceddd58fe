#include "cadio/qdBOTools.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/OldStock.h"
#include "qdVerifierCore/src/persistence/StoredParameters.h"
#include "qdVerifierCore/src/persistence/StoredPlayer.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/persistence/OldArchive.h"
#include "tools/mills/qdEndMill.h"

namespace
{
using namespace Verifier;

constexpr std::uint32_t kPresentFile = 2055;

TEST(OlderFiles, GiveEveryPartOfAToolItsBehavior)
{
    OldArchive file(1000);
    file.BeginClass(2);
    file.BeginClass(0).Put(true, false, true); // collision colours
    file.Put(true, true, false);               // watertight, dropped, check stock
    file.BeginClass(2).Put(true, true, false, false, false, true);
    for (int part = 1; part < 4; ++part)
        file.Put(false, true, part == 3, false, false, false);
    file.Put(std::int32_t{1}, std::int32_t{2}); // spindle
    for (const float value : {0.25f, 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f})
        file.Put(value);
    file.Put(false, true, true, true);
    file.BeginClass(0);
    for (std::uint32_t color = 0; color < 6; ++color)
        file.Put(0xFF000000 + color);
    file.Put(false).BeginClass(0); // where custom tools are drawn
    file.BeginClass(0).Put(1.f, 2.f, 3.f).BeginClass(0).Put(1.f, 0.f, 0.f, 0.f);
    file.BeginClass(1).NameClass().PutNull();
    file.Put(false, std::int32_t{2}, false, false, false, std::uint64_t{0});

    qdvParameters present;
    present.m_stopOnCollision = true;
    present.m_climbAndConventionalThreshold = 10;
    const qdvView view([](const auto&) {});
    const StoredParameters loaded = LoadFromArchive(file.GetBytes(),
        [&](qdVerifierBIArchive& archive)
        {
            StoredParameters parameters(present, view);
            LoadParameters(archive, parameters);
            char more = 0;
            std::size_t size = 1;
            archive.GetStream().Read(&more, size);
            EXPECT_EQ(size, 0u) << "something was left";
            return parameters;
        });
    const qdvParameters& parameters = loaded.parameters;
    EXPECT_TRUE(parameters.m_toolBehavior.Flute.IsSafetyDistanceChecked);
    EXPECT_FALSE(parameters.m_toolBehavior.Arbor.RapidCollisionReportSuppressed);
    EXPECT_TRUE(parameters.m_toolBehavior.Holder.RapidCollisionReportSuppressed);
    EXPECT_EQ(loaded.nextStock.precision, 0.25f);
    EXPECT_EQ(parameters.m_initialStockTolerance, 9);
    EXPECT_EQ(loaded.nextStock.model, VerifierUtil::QDV_FM_EXTFIELD);
    EXPECT_FALSE(parameters.m_stopOnCollision);
    EXPECT_EQ(parameters.m_climbAndConventionalThreshold, 45);
}

/// Others refuse what says more of a part than they know.
TEST(StoredParameters, TellOfAddedMaterialOnlyWhenSomePartAdds)
{
    const qdvView view([](const auto&) {});
    qdvParameters parameters;
    const auto save = [&]
    {
        return SaveToArchive(
            [&](qdVerifierBOArchive& archive) { SaveParameters(archive, StoredParameters(parameters, view)); });
    };
    const std::string plain = save();
    parameters.m_toolBehavior.Holder.AddMaterial = true;
    const std::string adding = save();
    EXPECT_EQ(adding.size(), plain.size() + 4);

    const auto loadOver = [&](const std::string& bytes, const qdvParameters& present)
    {
        return LoadFromArchive(bytes,
            [&](qdVerifierBIArchive& archive)
            {
                StoredParameters stored(present, view);
                LoadParameters(archive, stored);
                return stored.parameters.m_toolBehavior;
            });
    };
    EXPECT_EQ(loadOver(adding, {}), parameters.m_toolBehavior);
    EXPECT_EQ(loadOver(plain, parameters), qdvParameters().m_toolBehavior);
}

/// What comes before the nails of a stock. Its classes follow each other in this order in every file.
void BeginStock(OldArchive& file, std::uint32_t version, const std::u16string& model, std::uint32_t modelVersion)
{
    file.Put(true).BeginClass(1).PutPointer(modelVersion, model).BeginClass(version);
    file.Put(24.f, false, 0.001f, 1.f).BeginClass(0).Put(2.f, 3.f, 4.f, 10.f, 20.f, 30.f); // size and corner
    file.BeginClass(1).NameClass().PutNull().Put(std::uint64_t{0});
    file.BeginClass(0).BeginClass(0);
    const auto putAxis = [&file](std::int32_t count, float start)
    { file.Put(count, 1.f, static_cast<float>(count - 1), start); };
    putAxis(3, 10);
    putAxis(4, 20);
    file.Put(3.f, 4.f, 5.f, false, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f); // no workspace
    file.Put(false, false);
}

void PutNailPoint(OldArchive& file, std::uint32_t version, float height, std::int32_t move)
{
    file.Put(height, 0.f, 0.6f, 0.8f);
    const std::uint32_t moveWord = (move + 1) * 4;
    if (version == 3)
        file.Put(static_cast<float>(move) + 0.5f);
    else if (version == 4)
        file.Put(std::uint64_t{moveWord}, std::int32_t{7});
    else
        file.Put(moveWord, std::int32_t{7});
    switch (version)
    {
    case 3:
    case 4:
    case 5:
        file.Put(true, false, 0.5f);
        break;
    case 6:
    case 7:
        file.Put(true, false, 0.5f, false, std::int32_t{0});
        break;
    case 8:
    case 10:
        file.Put(true, false, true, 0.5f, false);
        break;
    case 9:
    case 11:
        file.Put(std::uint32_t{qdvVertexData::FlagMarked | qdvVertexData::FlagExtraValue}, 0.5f);
        break;
    default:
        file.Put(std::uint32_t{qdvVertexData::FlagMarked}, 0.5f);
        break;
    }
    file.Put(std::uint64_t{5});
}

qdvSerialization::NamedStock LoadStock(OldArchive& file)
{
    std::string bytes = file.GetBytes();
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    return qdvSerialization::DeserializeStock(stream, false, {});
}

TEST(OlderFiles, BringHeightFieldsOfEveryVersion)
{
    for (std::uint32_t version = 3; version <= 12; ++version)
    {
        SCOPED_TRACE(version);
        OldArchive file(500);
        BeginStock(file, 0, u"qdvFieldWorkpiece", 0);
        file.BeginClass(version).BeginClass(0);
        file.Put(std::int32_t{3}, 1.f, 2.f, 10.f, std::int32_t{4}, 1.f, 3.f, 20.f);
        file.BeginClass(0).Put(std::uint64_t{12});
        for (int nail = 0; nail < 12; ++nail)
            PutNailPoint(file, version, 1 + 0.25f * nail, nail);
        file.Put(false).PutPointer(0);

        const auto stock = LoadStock(file).stock;
        ASSERT_TRUE(stock);
        const auto& field = dynamic_cast<const qdvFieldWorkpiece&>(*stock);
        EXPECT_EQ(field.GetStockBox().max.z, 34);
        const qdvSurfaceElement nail = field.GetHeightField().GetNail(7);
        EXPECT_EQ(nail.height, 2.75f);
        EXPECT_EQ(nail.data.GetMove(), 7);
        EXPECT_EQ(nail.data.normal.z, 0.8f);
        EXPECT_EQ(
            nail.data.flags & (qdvVertexData::FlagMarked | qdvVertexData::FlagInitial), qdvVertexData::FlagMarked);
        EXPECT_EQ(nail.data.gougeExcess, 0x3F000000);
        EXPECT_EQ(nail.data.chunkId, qdvVertexData::kNone);
    }
}

/// Writes the boards of an extended field: one of two by two nails along Z, and two without any.
class OldBoards
{
public:
    using Heights = std::vector<float>;

    OldBoards(OldArchive& file, std::uint32_t version) : m_file(file), m_version(version)
    {
        BeginStock(file, 0, u"qdvExtFieldWorkpiece", 1);
        file.BeginClass(1).Put(std::int32_t{16}, false, false);
    }

    void Put(const std::vector<Heights>& nails, const std::function<void()>& putHistory)
    {
        BeginBoard(2, 10);
        if (m_version >= 13)
        {
            m_file.BeginClass(0);
            putHistory();
        }
        m_file.Put(std::uint64_t{nails.size()});
        for (const Heights& nail : nails)
            if (m_version >= 5)
                m_file.Put(std::uint64_t{nail.size()});
        for (const Heights& nail : nails)
            PutNail(nail);
        for (int other = 0; other < 2; ++other)
        {
            BeginBoard(0, 0);
            if (m_version >= 13)
                m_file.PutNull();
            m_file.Put(std::uint64_t{0});
        }
        m_file.BeginClass(1).BeginClass(1).NameClass().PutNull(); // how it turns
        m_file.NameClass().Put(
            false, false, std::int32_t{0}, std::uint64_t{0}, std::uint32_t{0}, std::uint64_t{0}, std::uint32_t{0});
        m_file.BeginClass(0).Put(std::int32_t{0}, false, false, std::int32_t{0}, std::int32_t{2});
        m_file.Put(false, false, false).PutPointer(0);
    }

private:
    void BeginBoard(std::int32_t count, float start)
    {
        const bool isFirst = count != 0;
        const float length = isFirst ? 1 : 0;
        if (isFirst)
            m_file.BeginClass(m_version);
        m_file.Put(length, length, 4.f);
        for (int axis = 0; axis < 2; ++axis)
            m_file.Put(count, 1.f, length, start);
        m_file.Put(2.f, 2.f, start, start, 0.f, 0.f);
        if (m_version >= 7)
            m_file.Put(14.f);
        m_file.Put(std::int32_t{16}, false);
        for (int nail = 0; nail < 2; ++nail) // a full and an empty one
            m_file.BeginNumbered("nail", m_version).BeginItems("[point]", 0);
        if (isFirst)
            m_file.BeginClass(0);
        m_file.Put(std::uint64_t{1}); // the next vertex id
    }

    void PutNail(const Heights& nail)
    {
        m_file.Put(false, nail.empty());
        if (nail.empty())
            return;
        if (m_version < 2)
            m_file.BeginNumbered("nail", m_version).BeginItems("[point]", nail.size(), m_version);
        else if (m_version < 5)
            m_file.Put(std::uint64_t{nail.size()});
        for (const float height : nail)
            if (m_version < 2)
                PutPointOfObjects(height);
            else
                PutNailPoint(m_file, m_version, height, 3);
    }

    void PutPointOfObjects(float height)
    {
        const bool isFirst = !std::exchange(m_hadPoint, true);
        if (isFirst)
            m_file.BeginClass(1);
        m_file.Put(height);
        if (isFirst)
            m_file.BeginClass(9);
        m_file.Put(0.f, 0.6f, 0.8f, std::uint64_t{16}, std::int32_t{7}, std::uint32_t{qdvVertexData::FlagMarked});
        if (isFirst)
            m_file.BeginClass(1);
        m_file.Put(std::uint64_t{5});
    }

    OldArchive& m_file;
    std::uint32_t m_version;
    bool m_hadPoint = false;
};

OldBoards::Heights GetHeights(qdvWorkpiece& stock, std::size_t index)
{
    OldBoards::Heights heights;
    for (const qdvSurfaceElement& point : stock.FindExtended()->GetSurface(2).GetNail(index))
    {
        EXPECT_EQ(point.data.normal.z, 0.8f);
        EXPECT_EQ(point.data.GetMove(), 3);
        heights.push_back(point.height);
    }
    return heights;
}

TEST(OlderFiles, BringNailBoardsOfEveryForm)
{
    for (const std::uint32_t version : {1, 3, 4, 5, 12})
    {
        SCOPED_TRACE(version);
        OldArchive file(1500);
        file.Put(std::uint64_t{0});
        OldBoards(file, version).Put({{0, 1, 2, 3}, {}, {1, 4}, {0, 2}}, [] {});
        file.PutText(u"name");
        const auto [stock, name] = LoadStock(file);
        ASSERT_TRUE(stock);
        EXPECT_EQ(name, L"name");
        EXPECT_EQ(GetHeights(*stock, 0), (OldBoards::Heights{0, 1, 2, 3}));
        EXPECT_EQ(GetHeights(*stock, 1), OldBoards::Heights());
        EXPECT_EQ(GetHeights(*stock, 2), (OldBoards::Heights{1, 4}));
    }
}

TEST(OlderFiles, UndoEveryKindOfCut)
{
    struct Case
    {
        std::int32_t kind;
        float low;
        float high;
        OldBoards::Heights now;
        OldBoards::Heights before;
    };
    const Case cases[] = {
        {0, 1, 2, {2, 4}, {1, 4}}, {1, 2, 4, {1, 2}, {1, 4}}, {2, 1, 2, {3, 4}, {1, 2, 3, 4}},
        {3, 1, 2, {0, 1, 2, 3}, {0, 3}},
        {3, 5, 6, {0, 1, 2, 3}, {0, 1, 2, 3}}, // that can't be, so there is no restore point
    };
    for (const Case& c : cases)
    {
        OldArchive file(kPresentFile);
        file.Put(std::uint64_t{0});
        const auto putWholeNail = [&](std::int32_t j, bool isFirst)
        {
            file.Put(std::int32_t{0}, j, std::int32_t{0}).PutNew("nail").BeginItems("[point]", 2, 13);
            if (isFirst)
                file.BeginClass(13);
            PutNailPoint(file, 13, 1, 3);
            PutNailPoint(file, 13, 3, 3);
        };
        const auto putHistory = [&]
        {
            file.PutPointer(0).Put(std::int16_t{0}, std::uint32_t{0}); // names the board
            file.BeginList(1).BeginClass(0).Put(std::int64_t{5});
            file.BeginList(3).BeginClass(0).BeginClass(0);
            putWholeNail(0, true);
            file.Put(std::int32_t{1}, std::int32_t{0}, std::int32_t{1}, c.kind, c.low, c.high).BeginClass(13);
            for (int end = 0; end < 2; ++end)
                file.Put(0.f, 0.6f, 0.8f, std::uint64_t{16}, std::int32_t{7}, std::uint32_t{0}, std::int32_t{-1},
                    std::uint32_t{0});
            putWholeNail(1, false);
            file.BeginList(0);
        };
        OldBoards(file, 13).Put({{}, c.now, {}, {}}, putHistory);
        file.PutText(u"");
        const auto stock = LoadStock(file).stock;
        ASSERT_TRUE(stock);
        EXPECT_EQ(GetHeights(*stock, 1), c.now);
        const bool isPossible = stock->HasRestorePoint(5);
        if (isPossible)
            stock->Restore(5);
        EXPECT_EQ(GetHeights(*stock, 1), c.before);
        for (const std::size_t nail : {0, 2})
            EXPECT_EQ(GetHeights(*stock, nail), isPossible ? OldBoards::Heights({1, 3}) : OldBoards::Heights());
    }
}

std::string MakeToolRecord()
{
    misc::qdMemoryIOStream stream;
    cadcam::qdBOTools(stream).WriteTool(cadcam::qdEndMill());
    return GetContent(stream);
}

/// Moves of a tool, with the simulation inside the player.
TEST(OlderFiles, BringTheSimulationThatThePlayerHadOnce)
{
    OldArchive file(kPresentFile);
    file.BeginClass(1).BeginList(2);
    for (int move = 0; move < 2; ++move)
    {
        if (move == 0)
            file.PutPointer(2).PutPointer(0, u"qdvGeneralLinearToolTrace").BeginClass(0).BeginClass(0);
        else
            file.PutOther(2).PutOther(3);
        for (int end = 0; end < 2; ++end)
        {
            const bool isFirst = move == 0 && end == 0;
            if (isFirst)
                file.BeginClass(0).BeginClass(0);
            file.Put(static_cast<float>(10 * move + 10 * end), 0.f, 0.f);
            if (isFirst)
                file.BeginClass(0);
            file.Put(1.f, 0.f, 0.f, 0.f);
        }
        if (move == 0)
            file.BeginClass(0);
        file.Put(std::int32_t{move}, 5.f).PutText(u"cut").Put(std::uint64_t{0}, std::int32_t{0}, false);
        file.Put(std::int32_t{move}); // one more than that is its state
    }
    file.BeginList(1).BeginClass(0).BeginClass(1).PutPointer(5).Put(std::int32_t{1}).Put(MakeToolRecord());
    file.Put(std::int32_t{0}, std::int32_t{0}, std::uint64_t{0}, std::int32_t{42}).PutPointer(0);
    file.Put(20.f, 0.f, 0.f, 1.f, 0.f, 0.f, 0.f);
    file.Put(std::uint64_t{2}, std::uint64_t{0}).BeginList(0).BeginClass(0).BeginList(0);

    const StoredPlayer player = LoadFromArchive(file.GetBytes(), LoadPlayer);
    ASSERT_TRUE(player.simulation);
    const qdvSimulationList& simulation = *player.simulation;
    player.CheckFor(simulation);
    ASSERT_EQ(simulation.GetMoveList().GetCount(), 2u);
    const qdvToolMove& move = simulation.GetMoveList().GetMoveUnsafe(1);
    EXPECT_EQ(move.GetTrace().GetEndPosition().position.x, 20);
    EXPECT_EQ(move.GetParameters().description, L"cut");
    EXPECT_EQ(move.GetState(), 2u);
    EXPECT_EQ(simulation.GetToolList().GetToolOfMove(move).GetCustomId(), 42);
    ASSERT_EQ(player.toolPositions.size(), 1u);
    EXPECT_EQ(player.toolPositions[0].position.x, 20);
}

TEST(OlderFiles, EndDamagedDataInAnException)
{
    OldArchive file(1500);
    file.Put(std::uint64_t{0});
    OldBoards(file, 4).Put({{0, 1, 2, 3}, {}, {1, 4}, {0, 2}}, [] {});
    file.PutText(u"name");
    ForEachDamage(file.GetBytes(), file.GetBytes().size(),
        [](const std::string& damaged)
        {
            OldArchive copy(damaged);
            MessageOf([&] { LoadStock(copy); });
        });
}

/// In bytes.
std::int64_t GetPeakMemory()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss * 1024ll;
}

/// A grid can be as large as it likes when its nails aren't there.
TEST(OlderFiles, TakeNoMemoryForWhatIsMissing)
{
    constexpr std::int32_t kCount = 20000;
    constexpr std::uint64_t kNailCount = std::uint64_t{kCount} * kCount;
    const std::int64_t before = GetPeakMemory();

    OldArchive file(500);
    BeginStock(file, 0, u"qdvFieldWorkpiece", 0);
    file.BeginClass(12).BeginClass(0);
    for (int axis = 0; axis < 2; ++axis)
        file.Put(kCount, 1.f, static_cast<float>(kCount - 1), 0.f);
    file.BeginClass(0).Put(kNailCount);
    PutNailPoint(file, 12, 1, 0);
    EXPECT_FALSE(MessageOf([&] { LoadStock(file); }).empty());

    OldArchive oldest{std::string()};
    oldest.PutText(u"Verifier field-workpiece ").Put(0.f, 0.f, 0.f, 2.f, 2.f, 10.f);
    oldest.Put(2.f / kCount, 0.f, 0.f, 0.f, 2.f, 2.f, 10.f, std::uint64_t{1}, 10.f, 0.f, 0.f, 1.f, 0.f, false, 0.f);
    std::string bytes = oldest.GetBytes();
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    misc::qdBIBasicTypes reader(stream, {.wideCharacters = true, .wideSizes = true});
    EXPECT_NE(MessageOf([&] { LoadOldStock(reader); }).find(L"Different nailcount."), std::wstring::npos);

    constexpr std::int64_t kLittle = 1 << 28;
    EXPECT_LT(GetPeakMemory() - before, kLittle);
}
} // namespace
