/*
 * Checks the files that engines save: whether a separate reader can walk through them, whether a
 * second engine saves the same bytes again, what damage does, and whether several threads can save
 * and load at once. Work takes an engine through a fixed course of moves and settings; its flag
 * must fit the model, as QDV_FM_FIELD gets just the first part. The tests then either read the
 * bytes with SavedFileReader or load them into an engine and compare whole saves.
 */
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/SavedFileReader.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <thread>

namespace
{
using VerifierUtil::WorkpieceRepresentations;

constexpr WorkpieceRepresentations kModels[] = {
    VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

using Mesh = cadcam::qdTMesh<float>;

// The triangles are wound so that each edge is run through once in both directions, which closes
// the surface. The normals point outwards: {0, 2, 1} on the floor faces down.
misc::qdAutoPointer<Mesh> MakePyramid()
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(Mesh::Points{{0, 0, 0}, {30, 0, 0}, {0, 30, 0}, {0, 0, 30}},
        Mesh::Triangles{{{0, 2, 1}}, {{0, 1, 3}}, {{0, 3, 2}}, {{1, 2, 3}}}, MillingHost::kMetric);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}

// Half a disc, closed by its diameter on the x axis. Turned about that axis it becomes a ball
// around the origin; a radius of 25 reaches from x -25 to 25.
cadcam::qd2dContour<float> MakeBall(float radius)
{
    cadcam::qd2dContour<float> profile;
    using Point = cadcam::qdTPoint2d<float>;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(Point{-radius, 0}, Point{radius, 0}));
    // Begins at 0 degrees, where the line ends, and comes back after 180 degrees to the line's
    // start, so the contour is closed.
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(Point{0, 0}, radius, 0.0f, 180.0f));
    return profile;
}

/// Does something of every kind that a file tells of.
void Work(MillingHost& host, bool isExtended)
{
    auto& engine = *host.engine;
    auto& methods = engine.GetExperimentalMethods();
    const auto tool = MillingHost::MakeEndMill(6, 25);
    // Two overloads are used, with a pair of distances and with a single one. The reader test
    // counts on exactly these two meshes.
    engine.AddCollisionMesh(MakePyramid(), {2, 5}, host.At(100, 0, 40));
    engine.AddCollisionMesh(MakePyramid(), 1.0f, host.At(200, 0, 40));
    engine.SetTool(tool, 3);
    engine.Cut(host.At(-10, 10, 15), host.At(70, 10, 15));
    engine.SetRapidMode(true);
    engine.Cut(host.At(70, 10, 15), host.At(70, 10, 30));
    // The rapid move ends at z 16, just above the floor at z 15 of the slot that the first cut
    // left along y 10.
    engine.Cut(host.At(70, 10, 30), host.At(30, 10, 16));
    engine.SetRapidMode(false);
    engine.CircularCut(host.At(30, 20, 8), host.At(40, 30, 8), {40, 20, 8}, {0, 0, -1});
    engine.CircularSweepCut(host.At(30, 20, 8), 0.5f, {40, 20, 8}, {0, 0, 1}, 0, 0);
    // Callers pass false for QDV_FM_FIELD. Its files therefore have no restore points, deleted
    // chunks or revolved bodies from here, and the counts in the reader test rely on that.
    if (!isExtended)
        return;
    methods.CreateRestorePoint();
    // Goes through the whole height and width of the box, so it falls into two pieces, up to x
    // 17.3 and from x 23.3.
    engine.Cut(host.At(20.3f, -5, -1), host.At(20.3f, 45, -1));
    methods.CreateRestorePoint();
    engine.SetTool(MillingHost::MakeEndMill(4, 25), 4);
    engine.SetHolderSafetyDistance(3);
    engine.SetWirePlaneInterpolation({0, 0, 1}, 30, 0);
    // The point lies in the smaller piece of the box, at the origin. The larger one is left for
    // the steps below.
    engine.DeleteChunksTouching({{1, 1, 1}}, 1);
    engine.SetTurningSpindleMode(VerifierUtil::TurningSpindleMode(1));
    engine.SetTurningSpindleMode(VerifierUtil::TurningSpindleMode(0));
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    methods.CreateRestorePoint();
    engine.BooleanIntersect(MakeBall(50), VerifierUtil::X_AXIS);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.RemovesMaterial = false, .AddMaterial = true};
    engine.SetToolBehavior(behavior, false);
    engine.Cut(host.At(10, 10, 20), host.At(20, 20, 20));
    engine.StartRefine({{{0, 0, 0}, {5, 5, 5}, 2, 0}}, 100000);
}

/// Reads a file whole.
void ExpectToBeReadable(
    misc::qdMemoryIOStream& stream, bool isAdding, const std::function<void(SavedFileReader&)>& read)
{
    // Saving leaves the position at the end, so reading has to start over from the first byte.
    stream.SetPosition(0);
    try
    {
        SavedFileReader reader(stream, isAdding);
        read(reader);
        // Reached only if nothing was thrown. A reader that understood too little of the layout is
        // found out here by the bytes that remain.
        EXPECT_EQ(stream.GetPosition(), stream.GetSize()) << "something is left";
    }
    catch (const std::exception& e)
    {
        ADD_FAILURE() << e.what();
    }
}

void ReadStructures(SavedFileReader& file, WorkpieceRepresentations model)
{
    file.Read("i Structures<CommonSlice>");
    if (model == VerifierUtil::QDV_FM_FIELD)
        file.Read("Structures<FieldSlice>");
    else
        file.Read("Structures<ExtFieldSlice>");
    // The number of surface slices depends on the model: none for QDV_FM_FIELD, one for
    // QDV_FM_EXTFIELD, three for QDV_FM_DEXELBLOCK. They come after the slice of the model itself,
    // of which the last two models share one kind.
    const int boards = model == VerifierUtil::QDV_FM_FIELD ? 0 : model == VerifierUtil::QDV_FM_EXTFIELD ? 1 : 3;
    for (int board = 0; board < boards; ++board)
        file.Read("Structures<ListSurfaceSlice>");
}
} // namespace

TEST(SavedFiles, CanBeReadByOthers)
{
    for (const WorkpieceRepresentations model : kModels)
    {
        SCOPED_TRACE(model);
        const bool isExtended = model != VerifierUtil::QDV_FM_FIELD;
        MillingHost host({0, 0, 0}, {60, 40, 20}, 2, model);
        host.engine->SetTarget(MakePyramid(), true);
        Work(host, isExtended);

        misc::qdMemoryIOStream simulation;
        host.engine->SaveSimulation(simulation, nullptr);
        ExpectToBeReadable(simulation, isExtended,
            [&](SavedFileReader& file)
            {
                file.Read("Parameters DrawMode @Workpiece");
                // A second reader on the same stream starts where the first one stands, and the
                // first goes on behind what this one has read. It is made without the isAdding
                // flag.
                SavedFileReader(simulation).Read("{i,Target} b");
                file.Read("Player SimulationList");
                ReadStructures(file, model);
                file.Read("StockRefine SimulationRestore CollisionChecker");
                EXPECT_EQ(file.Count("MovingMesh"), 2u);
                EXPECT_EQ(file.Count("ChunksEvent") > 0, isExtended);
                // The flag counts as 0 or 1 here: Work makes one revolved intersection if it is
                // extended, and none otherwise.
                EXPECT_EQ(file.Count("RevolvedEvent"), isExtended);
                EXPECT_EQ(file.Count("NailChange") > 100, isExtended);
            });

        misc::qdMemoryIOStream stock;
        host.engine->SaveStock(stock, nullptr);
        ExpectToBeReadable(
            stock, isExtended, [](SavedFileReader& file) { file.Read("l @Workpiece Parameters SimulationList"); });
        misc::qdMemoryIOStream stockAlone;
        host.engine->SerializeCurrentStock(stockAlone);
        ExpectToBeReadable(stockAlone, isExtended, [](SavedFileReader& file) { file.Read("l b @Workpiece s"); });
        misc::qdMemoryIOStream moves;
        host.engine->SerializeSimulatedMoveList(moves);
        ExpectToBeReadable(moves, isExtended, [](SavedFileReader& file) { file.Read("Player SimulationList"); });
    }
}

TEST(SavedFiles, AreTheSameWhenOtherEnginesSaveThemAgain)
{
    for (const WorkpieceRepresentations model : kModels)
        for (const bool isTurned : {false, true})
        {
            // No turned stock is tried with this model, which leaves five cases of six.
            if (isTurned && model == VerifierUtil::QDV_FM_FIELD)
                continue;
            SCOPED_TRACE(testing::Message() << "model " << model << (isTurned ? ", turned" : ""));
            MillingHost host({0, 0, 0}, {60, 40, 20}, 2, model);
            if (isTurned)
                host.engine->SetStockRevolved(MakeBall(25), VerifierUtil::X_AXIS, {}, {});
            Work(host, model != VerifierUtil::QDV_FM_FIELD);
            const std::string saved = SaveSimulation(*host.engine);
            MillingHost other;
            LoadSimulation(*other.engine, saved);
            // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both files whole when they
            // differ.
            EXPECT_TRUE(SaveSimulation(*other.engine) == saved);
        }
}

/// Whatever a damaged file says, the engine goes on with the old state or with one that it can work with.
TEST(SavedFiles, DoNoHarmWhenTheyAreDamaged)
{
    constexpr int kAttempts = 150;
    // A fixed seed gives the same damage in each run, so an attempt that fails can be repeated by
    // its number.
    std::minstd_rand random(7);
    for (const WorkpieceRepresentations model : kModels)
    {
        const bool isExtended = model != VerifierUtil::QDV_FM_FIELD;
        MillingHost source({0, 0, 0}, {60, 40, 20}, 4, model);
        Work(source, isExtended);
        const std::string saved = SaveSimulation(*source.engine);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 4, model);
        std::string before = SaveSimulation(*host.engine);
        for (int attempt = 0; attempt < kAttempts; ++attempt)
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", attempt " << attempt);
            constexpr std::uint64_t kValues[] = {0, 1, 1ull << 31, 1ull << 60, ~0ull};
            std::string damaged = saved;
            // Stays more than eight bytes away from the end, so that the widest value written
            // below still fits.
            const std::size_t place = random() % (damaged.size() - sizeof(std::uint64_t));
            // Even attempts change one byte, odd ones write 1, 2, 4 or 8 bytes of an extreme
            // value. Cut to four bytes, 1ull << 60 is just 0 on a little-endian machine.
            if (attempt % 2 == 0)
                damaged[place] = static_cast<char>(random());
            else
                std::memcpy(&damaged[place], &kValues[random() % std::size(kValues)], 1 << random() % 4);
            if (!MessageOf([&] { LoadSimulation(*host.engine, damaged); }).empty())
            {
                // A refused file must leave no trace. The state to compare with is the one after
                // the last good load.
                ASSERT_TRUE(SaveSimulation(*host.engine) == before);
                continue;
            }
            // The damage was accepted, so the engine has to bear being used. It may complain, and
            // the messages are dropped.
            MessageOf([&] { host.engine->GetNumberOfChunks(); });
            MessageOf([&] { Work(host, isExtended); });
            // Puts the engine back on sound data for the next attempt. This load is not wrapped,
            // so an exception fails the test.
            LoadSimulation(*host.engine, saved);
            before = SaveSimulation(*host.engine);
        }
    }
}

/// An engine that had taken it could neither work on nor be saved.
TEST(SavedFiles, BringNoTurningAxisThatThereIsNot)
{
    // The engine has neither stock nor moves, so two lists made here differ by the axis alone.
    const auto saveMoves = [](VerifierUtil::TurningRotaryAxis axis)
    {
        const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> engine(CreateVerifier(), &FreeVerifier);
        engine->SetTurningRotaryAxis(axis);
        misc::qdMemoryIOStream stream;
        engine->SerializeSimulatedMoveList(stream);
        return GetContent(stream);
    };
    std::string moves = saveMoves(VerifierUtil::Z_AXIS);
    const std::string others = saveMoves(VerifierUtil::X_AXIS);
    ASSERT_EQ(moves.size(), others.size());
    // The first byte that differs belongs to the axis. It is overwritten with 3 in place, which is
    // why moves is not const.
    const auto [axis, unused] = std::ranges::mismatch(moves, others);
    *axis = 3;

    const MillingHost host;
    const std::string before = SaveSimulation(*host.engine);
    misc::qdMemoryIOStream stream;
    stream.Attach(moves.data(), moves.size());
    EXPECT_NE(MessageOf([&] { host.engine->DeserializeSimulatedMoveList(stream); }), L"");
    EXPECT_TRUE(SaveSimulation(*host.engine) == before);
}

TEST(SavedFiles, CanBeLoadedWhileOtherEnginesWork)
{
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back(
            [thread]
            {
                // Thread 3 comes round to the model of thread 0 again. Engines are made inside the
                // loop and shared with no other thread.
                const WorkpieceRepresentations model = kModels[thread % std::size(kModels)];
                for (int round = 0; round < 5; ++round)
                {
                    MillingHost host({0, 0, 0}, {60, 40, 20}, 2, model);
                    Work(host, model != VerifierUtil::QDV_FM_FIELD);
                    const std::string saved = SaveSimulation(*host.engine);
                    MillingHost other;
                    LoadSimulation(*other.engine, saved);
                    EXPECT_TRUE(SaveSimulation(*other.engine) == saved) << thread;
                }
            });
    // Threads must be joined before the vector goes, or its destructor would end the program.
    for (std::thread& thread : threads)
        thread.join();
}
