/*
 * Writes logs byte by byte in the layouts of versions from 250 to 2000 and plays them with the
 * engine of today. The constructor of OlderLog writes the header, the tests append the code of
 * each command and its arguments, and Play rewinds the stream and collects the texts of the steps.
 * The results are compared with these texts and with the state of the engine. Many versions come
 * in pairs, such as 788 and 789, to hit both sides of a change in the layout.
 */
#include "cadio/qdBOTools.h"
#include "qdVerifierCore/src/recording/StoredArguments.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

namespace Verifier
{
namespace
{
using Point = MillingHost::Point;

/// A log as a version of long ago wrote it.
class OlderLog
{
public:
    // The header grows with the version. 250 has marker, version, a flag and narrow sizes; 430
    // lacks the first flag; 1000 has both flags, the layout and a saved state. The order of the
    // calls is the order in the log.
    explicit OlderLog(std::uint32_t version) : m_version(version), m_hasWideSizes(version >= 430)
    {
        constexpr std::int32_t kLayout = 2;
        Add(misc::qdBOBoostArchive::kMarker, version);
        if (version < 429 || version > 436)
            Add(true);
        Add(m_hasWideSizes);
        if (version >= 996)
            Add(kLayout);
        if (version >= 677)
            AddState();
    }

    // Writes the bytes of each value as they lie in memory, so the argument's type decides the
    // size: 7 takes four bytes, true takes one. Anything that holds pointers, such as a string,
    // needs AddBytes or AddArchive.
    template <class... Values>
    OlderLog& Add(const Values&... values)
    {
        (m_stream.Write(&values, sizeof values), ...);
        return *this;
    }
    OlderLog& AddBytes(const std::string& bytes)
    {
        m_stream.Write(bytes.data(), bytes.size());
        return *this;
    }
    // Each call starts an archive of its own, with its own header. Values that belong to one
    // archive have to come in one call.
    template <class... Values>
    OlderLog& AddArchive(const Values&... values)
    {
        qdVerifierBOArchive archive(m_stream);
        (void(archive << values), ...);
        return *this;
    }
    // Sizes take eight bytes from version 430 on and four before.
    OlderLog& AddSize(std::uint64_t size) { return m_hasWideSizes ? Add(size) : Add(static_cast<std::uint32_t>(size)); }
    // Positions are doubles and the rotation is floats, so a frame takes 3 * 8 + 4 * 4 = 40 bytes.
    OlderLog& AddFrame(double x, double y, double z) { return Add(x, y, z, 1.0f, 0.0f, 0.0f, 0.0f); }

    OlderLog& AddMesh(const Point& corner, const Point& oppositeCorner)
    {
        const auto mesh = cadcam::MakeBox(corner, oppositeCorner);
        // Before 789 a mesh starts with a 1 and has double coordinates. Later ones have floats and
        // a running number of eight bytes that begins at 1, except in 921, which has no number.
        if (m_version < 789)
        {
            Add(1);
            AddMeshBody<double>(mesh);
            return *this;
        }
        if (m_version != 921)
            Add(++m_meshCount);
        AddMeshBody<float>(mesh);
        return *this;
    }

    // An empty text marks the end of the log. The position goes back to the start, so everything
    // has to be added before.
    std::vector<std::string> Play(qdvRecordedEngine& engine)
    {
        m_stream.SetPosition(0);
        engine.OpenPlayer(m_stream);
        std::vector<std::string> steps;
        for (misc::qdstring text = engine.PlayNextStep(); !text.empty(); text = engine.PlayNextStep())
            steps.push_back(text.ToUtf8());
        return steps;
    }

private:
    // Logs from 677 on bring this state along: a cube of 5 and an end mill of diameter 2. Tests
    // with such versions can cut without setting up anything.
    void AddState()
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetStockCube({0, 0, 0}, {5, 5, 5}, {}, {});
        engine.SetTool(MillingHost::MakeEndMill(2, 5), 3);
        engine.SaveSimulation(m_stream, nullptr);
    }
    template <class T>
    void AddPoint(const Point& point)
    {
        Add(T{point.x}, T{point.y}, T{point.z});
    }
    template <class T>
    void AddMeshBody(const cadcam::qdTMesh<float>& mesh)
    {
        // From this version on each triangle also has the indices of its normals, and a list of
        // normals follows the triangles. It is empty here, so its size of 0 is all there is.
        constexpr std::uint32_t kFirstWithNormals = 961;
        Add(1);
        AddSize(mesh.GetPoints().size());
        for (const Point& point : mesh.GetPoints())
            AddPoint<T>(point);
        AddSize(mesh.GetTriangles().size());
        for (const auto& triangle : mesh.GetTriangles())
        {
            // Indices are as wide as sizes, so they too change with version 430.
            for (const std::uint32_t index : triangle.vertexIndices)
                AddSize(index);
            AddPoint<T>(triangle.normal);
            if (m_version >= kFirstWithNormals)
                Add(triangle.normalIndices);
        }
        if (m_version >= kFirstWithNormals)
            AddSize(0);
    }

    std::uint32_t m_version;
    bool m_hasWideSizes;
    std::uint64_t m_meshCount = 0;
    misc::qdMemoryIOStream m_stream;
};

auto MakeMesh(const Point& corner, const Point& oppositeCorner)
{
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(corner, oppositeCorner));
}

TEST(OlderLogs, BringTheirMeshes)
{
    // The cut takes all from x = 20 on and sticks out by 1 on the other sides, which leaves 20 *
    // 20 * 10 = 4000 of 6000. The clamp begins at z = 5 inside that rest, so the check at the end
    // finds a collision.
    const Point stock[] = {{0, 0, 0}, {30, 20, 10}};
    const Point cut[] = {{20, -1, -1}, {31, 21, 11}};
    const Point clamp[] = {{5, 5, 5}, {8, 8, 20}};
    qdvRecordedEngine recorded;
    recorded.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    recorded.SetPrecision(1);
    recorded.SetMeshes({MakeMesh(stock[0], stock[1])}, 0, {}, {});
    recorded.BooleanSubtract(MakeMesh(cut[0], cut[1]));

    for (const std::uint32_t version : {250, 676, 788, 789, 866, 867, 883, 884, 920, 921, 960, 961, 1000})
    {
        SCOPED_TRACE(version);
        OlderLog log(version);
        log.Add(42, std::int32_t{VerifierUtil::QDV_FM_DEXELBLOCK}).Add(19, 1.0f);
        log.Add(1);
        // The stock comes as an archive from 867 on, and from 884 on two points follow in the same
        // archive.
        if (version >= 884)
            log.AddArchive(MakeMesh(stock[0], stock[1]), Point(), Point());
        else if (version >= 867)
            log.AddArchive(MakeMesh(stock[0], stock[1]));
        else
            log.AddMesh(stock[0], stock[1]);
        // This call has its mesh outside of archives in every version, so AddMesh is needed for
        // the newest ones too.
        log.Add(105).AddMesh(cut[0], cut[1]);

        if (version >= 867)
        {
            log.Add(130).AddArchive(MakeMesh(clamp[0], clamp[1]), 2.0f, MATH::Frame<float>());
            log.Add(164).AddArchive(MakeMesh(clamp[0], clamp[1]), std::vector<float>{2, 3}, MATH::Frame<float>());
        }
        else
        {
            log.Add(130).AddMesh(clamp[0], clamp[1]).Add(2.0f).AddFrame(0, 0, 0);
            // A list outside of an archive is its size followed by its elements, here 2 and then
            // 2.0 and 3.0.
            log.Add(164).AddMesh(clamp[0], clamp[1]).AddSize(2).Add(2.0f, 3.0f).AddFrame(0, 0, 0);
        }
        log.Add(133);

        qdvRecordedEngine engine;
        const std::vector<std::string> steps = log.Play(engine);
        EXPECT_EQ(engine.GetCurrentStockVolume(), recorded.GetCurrentStockVolume());
        // Seven commands were added, so the number 7 shows that none was lost or read as two.
        EXPECT_EQ(steps.back(), "7: CheckCollisionMeshes(): 1");
    }
}

TEST(OlderLogs, BringTheirTools)
{
    for (const std::uint32_t version : {430, 611, 612, 697, 698, 921, 2000})
    {
        SCOPED_TRACE(version);
        misc::qdMemoryIOStream tool;
        cadcam::qdBOTools(tool).WriteTool(*MillingHost::MakeEndMill(2, 10));
        constexpr std::int32_t kEndMills[] = {10, 8}; // the code of today, and that of old
        OlderLog log(version);
        log.Add(43, 7);
        if (version >= 612)
            log.Add(true);
        // The old code goes to versions before 698 and to 921. It takes the place of the first
        // four bytes that WriteTool wrote, which are cut off.
        log.Add(1, kEndMills[version < 698 || version == 921]).AddBytes(GetContent(tool).substr(4));
        qdvRecordedEngine engine;
        // Logs before 677 bring no state, so the stock is set here for all.
        engine.SetStockCube({0, 0, 0}, {5, 5, 5}, {}, {});
        EXPECT_EQ(log.Play(engine), std::vector<std::string>{"1: SetTool(tool,7)"});
        EXPECT_EQ(dynamic_cast<const cadcam::qdEndMill&>(*engine.GetCurrentCutTool()).GetToolDiameter(), 2);
    }
}

TEST(OlderLogs, HaveCallsThatAreGone)
{
    OlderLog log(780);
    constexpr std::int16_t kNullPointer = -1;
    log.Add(260).AddArchive(kNullPointer, 0.5f);
    log.Add(261).AddArchive(kNullPointer);
    log.Add(262).AddArchive(MATH::Frame<float>{{2, 2, 8}, {}}, MATH::Frame<float>{{2, 2, 2}, {}}, 0.0f);
    log.Add(28, true);
    VerifierUtil::qdMotions motions;
    // The tool goes down from z = 8 to 4, one below the top of the cube from the state, so the
    // motion cuts and collides.
    motions.toolMotions.Set(0, {{{{2, 2, 8}, {}}, {{2, 2, 4}, {}}}, false});
    log.Add(167).AddArchive(motions, VerifierUtil::qdSimulateMotionOptions());
    log.Add(298);
    log.Add(38, 7);
    log.Add(73, std::uint64_t{1});
    log.Add(150, true).Add(151, 20);
    log.Add(200).AddArchive(cadcam::qd3dBoundingBox<float>({0, 0, 0}, {1, 1, 1}), 3);
    log.Add(240).Add(4, 3).Add(152, true);
    qdvRecordedEngine engine;
    EXPECT_EQ(log.Play(engine),
        (std::vector<std::string>{"1: deprecated SetStock()", "2: deprecated AddNewGeo()",
            "3: FindToolCollisionTime(linear((2.0/2.0/8.0),(0.0/0.0/1.0)(0.0), (2.0/2.0/2.0),(0.0/0.0/1.0)(0.0)), 0) "
            "-> 3e+38",
            "4: SetRapidMode(1)",
            "5: SimulateMotion(#frames 2 | stopOnCollision 1) -> cut 1, collided 1 | colliding meshes [] | "
            "lastSimulatedFrameIdx 1 -> stop on collision",
            "6: StartEngagementTracking(): selected new profile approach", "7: SetMoveNumber(7)",
            "8: ActivateThreadsWithHandler_Deserialize with handler.", "9: deprecated SetQualityDrawEnabled(1)",
            "10: [deprecated SetQualityDrawStartDelay(20)]", "11: [deprecated AddQualityDrawBox(..., 3)]",
            "12: SimulateMoveSimulationList()", "13: SetOperationID(ID)", "14: [SetRefineNotifier(*)]"}));
    EXPECT_TRUE(engine.IsAutoRefine());
}

TEST(OlderLogs, TellWithTheToolsBehaviorWhatIsTracked)
{
    for (const bool isTracked : {false, true})
    {
        OlderLog log(700);
        // Only the first of the 24 flags is true; the braces set the others to false. This is the
        // one behavior that the text below names.
        log.Add(120, std::int32_t{5}).Add(std::array<bool, 24>{true}).Add(0).AddArchive(Point(), Point());
        log.Add(std::array<bool, 4>{}).Add(isTracked, false, false, true).Add(false);
        qdvRecordedEngine engine;
        // Begins with the opposite, so only the log can bring about what is expected.
        engine.EnableEngagementTracking(!isTracked);
        EXPECT_EQ(log.Play(engine), std::vector<std::string>{"1: SetToolBehavior([Removes], [], [], [])"});
        // Runs 1 below the top of the cube, so there is an area to measure if tracking is on.
        engine.Cut(MillingHost::At(1, 1, 4), MillingHost::At(4, 1, 4));
        std::vector<float> areas;
        engine.GetEngagementAreas(areas);
        EXPECT_EQ(areas.at(0) > 0, isTracked);
    }
}

TEST(OlderLogs, HaveArchivesWithoutHeader)
{
    // An archive begins with this many bytes, which the log lacks. The step after it can be read
    // right only if exactly the remaining bytes were taken.
    constexpr std::size_t kHeaderSize = 9;
    misc::qdMemoryIOStream stream;
    qdVerifierBOArchive(stream) << std::vector<Point>{{1, 1, 1}};
    const std::string positions = GetContent(stream).substr(kHeaderSize);

    OlderLog log(430);
    log.Add(42, std::int32_t{VerifierUtil::QDV_FM_DEXELBLOCK}).Add(19, 1.0f).Add(61, Point{0, 0, 0}, Point{5, 5, 5});
    log.Add(96, 0.5f).AddBytes(positions).Add(15, 3.0f);
    qdvRecordedEngine engine;
    EXPECT_EQ(log.Play(engine).back(), "5: SetFeed(3.000000)");
    EXPECT_EQ(engine.GetCurrentStockVolume(), 0);
}
} // namespace
} // namespace Verifier
