/*
 * Drives the engine's experimental calls on simple milled blocks and compares the answers with
 * volumes, chunk numbers, tool ids and move ids that can be worked out by hand. Tests cut slots,
 * ask the object from GetExperimentalMethods(), and often ask again after an inversion, a
 * resimulation, a load or a restore, so that state lost on the way shows up. Two recorders take
 * what the engine sends: Renderer keeps the groups it is given and NailCounter sums up nails. The
 * order of calls matters, since the numbers of chunks, moves and tools follow from the cuts and
 * tool changes made before.
 */
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/SaveSimulation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <numeric>
#include <optional>
#include <set>

namespace
{
using Point = MillingHost::Point;

// Sums the signed volumes of the tetrahedra between the origin and each triangle, Dot(a, Cross(b,
// c)) / 6. Parts outside the body cancel out, which needs a closed mesh whose triangles all turn
// the same way; an open mesh gives a number that depends on where the origin is. An empty mesh
// gives 0.
double GetVolume(const cadcam::qdTMesh<float>& mesh)
{
    double volume = 0;
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        volume += Dot(mesh.GetPoints()[a], Cross(mesh.GetPoints()[b], mesh.GetPoints()[c])) / 6.0;
    }
    return volume;
}

/// Knows which groups it has got.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTrianglesBasic(
        std::uint32_t group, const VerifierUtil::qdvRenderTriangle* triangles, std::size_t count) override
    {
        // The first triangle of a group enters 1e9 as a start value, later ones find the entry and
        // lower it. A group sent with count 0 gets no entry, so the map's size counts groups that
        // have triangles.
        for (std::size_t i = 0; i < count; ++i)
            lowest[group] = std::min(lowest.try_emplace(group, 1e9f).first->second, triangles[i].positions[0].x);
    }
    // Smallest x by group, taken from the first corner of each triangle alone; good enough to tell
    // where along the stock a group lies.
    std::map<std::uint32_t, float> lowest; ///< x
};

/// A stock of 60 x 40 x 20 and a tool of diameter 4 that can cut through it.
class ExperimentalHost : public MillingHost
{
public:
    explicit ExperimentalHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_DEXELBLOCK)
        : MillingHost({0, 0, 0}, {60, 40, 20}, 1, model)
    {
        engine->SetTool(MakeEndMill(4, 40), 7);
    }

    // Runs from y = -10 to y = 50, past both sides of the 40 wide stock, so the slot is open at
    // both ends and is 4 wide, from x - 2 to x + 2. The tip is at z: with z = 10 the slot is 10
    // deep and takes 4 * 40 * 10 = 1600, with z = -1 it parts the stock.
    void CutAcross(float x, float z, float id)
    {
        engine->SetMoveID(id);
        engine->Cut(At(x, -10, z), At(x, 50, z));
    }

    /// The only one of a renderer that has got the stock.
    std::int32_t RenderGroup()
    {
        // Rendering afresh into a local renderer makes the engine hand out its groups for the
        // stock as it is now. The single entry is a precondition for the tests that use the
        // number: a longer stock would be split into several groups.
        Renderer renderer;
        engine->Render(&renderer);
        EXPECT_EQ(renderer.lowest.size(), 1u);
        return static_cast<std::int32_t>(renderer.lowest.begin()->first);
    }

    // Bound after the base class has been constructed, which is what makes engine usable here. It
    // refers to an object of the engine and must not be used after the host is gone.
    VerifierUtil::qdExperimentalMethods& methods = engine->GetExperimentalMethods();
};

TEST(ExperimentalMethods, TellHowFarChunksCanGo)
{
    ExperimentalHost host;
    // The slots reach from 18.1 to 22.1 and from 48.1 to 52.1. That leaves chunks 18.1, 26 and 7.9
    // wide, numbered by size: 1 is the middle, 2 the left and 3 the right one.
    host.CutAcross(20.1f, -1, 1);
    host.CutAcross(50.1f, -1, 2);

    const auto records = host.methods.GetChunkMovabilityAlongAllMainAxes(); // from the largest: middle, left, right
    ASSERT_EQ(records.size(), 3u);
    const auto& [plusX, plusY, plusZ, minusX, minusY, minusZ] = records[0].directions;
    // The middle chunk can go 4 either way, the width of a slot, before it meets chunk 3 or chunk
    // 2. Along y and z nothing is in its way, which is told by kUnlimited together with -1 as the
    // obstructing chunk.
    EXPECT_NEAR(plusX.distance, 4, 1e-3);
    EXPECT_EQ(plusX.obstructedByChunk, 3);
    EXPECT_NEAR(minusX.distance, 4, 1e-3);
    EXPECT_EQ(minusX.obstructedByChunk, 2);
    for (const auto& free : {plusY, plusZ, minusY, minusZ})
    {
        EXPECT_EQ(free.distance, VerifierUtil::ChunkMovability::kUnlimited);
        EXPECT_EQ(free.obstructedByChunk, -1);
    }
    EXPECT_EQ(host.methods.GetChunkMovabilityInDirection(2, {1, 0, 0}).obstructedByChunk, 1);
    EXPECT_EQ(host.methods.GetChunkMovabilityInDirection(2, {-1, 0, 0}).obstructedByChunk, -1);
    // Questions without an answer give NaN instead of an exception: a direction that isn't one of
    // the main axes, or a chunk number above the three that exist.
    EXPECT_TRUE(std::isnan(host.methods.GetChunkMovabilityInDirection(2, {1, 1, 0}).distance));
    EXPECT_TRUE(std::isnan(host.methods.GetChunkMovabilityInDirection(4, {1, 0, 0}).distance));
}

TEST(ExperimentalMethods, HideChunks)
{
    ExperimentalHost host;
    host.CutAcross(20.1f, -1, 1);
    const float leftVolume = host.methods.GetChunkVolume(2);
    // The left chunk is 18.1 wide, so about 14480 is expected, and 4 percent of that is allowed
    // for the nails' coarse steps. One cut makes two chunks, hence number 3 isn't valid.
    EXPECT_NEAR(leftVolume, 18.1 * 40 * 20, 0.04 * leftVolume);
    EXPECT_FALSE(host.methods.GetChunkInfo(3).isValid);

    OpenGLView view(60);
    host.engine->SetToolVisibility(false);
    host.engine->SetMeshColor(1, 0, 0, 1);
    // Clears the picture first, so that a pixel which still equals Color{} has had nothing drawn
    // on it. The tool is hidden beforehand because it would otherwise count as something seen.
    const auto isSeen = [&](double x)
    {
        view.Clear();
        host.engine->Draw();
        return view.GetColor(x, 0.3) != OpenGLView::Color{};
    };
    const double whole = GetVolume(*host.engine->GetMesh(nullptr, 0, false));
    EXPECT_TRUE(isSeen(0.1));
    host.methods.SetChunkVisible(2, false);
    EXPECT_FALSE(isSeen(0.1));
    EXPECT_TRUE(isSeen(0.8));
    // Hiding works on the mesh as well as on the picture: the volume falls by that of the hidden
    // chunk.
    EXPECT_NEAR(GetVolume(*host.engine->GetMesh(nullptr, 0, false)), whole - leftVolume, 0.04 * leftVolume);

    // This splits the right chunk of 37.9 into 26 and 7.9. The left one with its 18.1 stays the
    // second largest, so number 2 still means the same chunk when it is shown again below.
    host.CutAcross(50.1f, -1, 2); // chunks keep it while others change
    EXPECT_FALSE(isSeen(0.1));
    host.methods.SetChunkVisible(2, true);
    EXPECT_TRUE(isSeen(0.1));
}

TEST(ExperimentalMethods, InvertTheStock)
{
    for (const bool isCylinder : {false, true})
    {
        ExperimentalHost host;
        host.engine->SetStockCube({0, 0, 0}, {30, 30, 20}, {0, 0, 0}, {0, 0, 0});
        // Taken before the stock may become a cylinder. The cylinder has radius 15 around (15, 15)
        // and height 20, so it just fits this box of 30 x 30 x 20, and the inverse is expected to
        // fill what the box has left around it.
        const float boxVolume = host.engine->GetCurrentStockVolume();
        if (isCylinder)
            host.engine->SetStockCylinder(20, 15, {15, 15, 0}, {0, 0, 1}, {0, 0, 0}, {0, 0, 0});
        host.CutAcross(20.1f, 12.3f, 1);
        const float volume = host.engine->GetCurrentStockVolume();
        host.methods.InvertStock();
        // What is left and what was cut away add up to the box, here within 1e-4 * 18000 = 1.8.
        // The second inversion must bring the first volume back, and neither may leave nails with
        // defects.
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), boxVolume - volume, 1e-4f * boxVolume);
        EXPECT_EQ(host.methods.GetNumberOfNailDefects(), 0);
        host.methods.InvertStock();
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), volume, 1e-4f * volume);
        EXPECT_EQ(host.methods.GetNumberOfNailDefects(), 0);
    }
}

TEST(ExperimentalMethods, InvertTheStockAgainWithItsMoves)
{
    ExperimentalHost host;
    host.CutAcross(20, 10, 1);
    host.methods.InvertStock(); // only the slot is left
    // The slot that remains reaches from z = 10 to 20. Cutting it at 15 takes its upper half and
    // leaves 4 * 40 * 5 = 800.
    host.CutAcross(20, 15, 2);
    const float volume = host.engine->GetCurrentStockVolume();
    EXPECT_NEAR(volume, 4 * 40 * 5, 20);
    // The replay has to invert the stock between the two cuts. Without that step the second cut
    // would fall into the first slot, remove nothing and leave 48000 - 1600 = 46400. The same is
    // asked again after saving and loading.
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    misc::qdMemoryIOStream file;
    host.engine->SaveSimulation(file, nullptr);
    // Loading reads from the current position, which is at the end after writing.
    file.SetPosition(0);
    host.engine->LoadSimulation(file, nullptr);
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

/// Adds up the material on the nails that it gets, and notes which tools have left it.
struct NailCounter : VerifierUtil::qdRawNailAccess::Callback
{
    void ReceiveNails(std::span<const VerifierUtil::qdRawNailAccess::Nail> nails) override
    {
        ++callCount;
        nailCount += nails.size();
        for (const auto& nail : nails)
        {
            // Each point names the move that made it and the tool of that move, so this notes the
            // tools of moves whose surface is still there.
            for (const auto& point : nail.points)
                toolIds[point.moveNumber] = point.toolId;
            // Points come in pairs, the bottom and the top of a stretch of material. Writing i + 1
            // < size rather than i < size - 1 keeps nails without points out, as the unsigned size
            // would wrap around.
            for (std::size_t i = 0; i + 1 < nail.points.size(); i += 2)
            {
                length += nail.points[i + 1].height - nail.points[i].height;
                lastTop = nail.points[i + 1];
            }
        }
    }

    int callCount = 0;
    std::size_t nailCount = 0;
    double length = 0;
    VerifierUtil::qdRawNailAccess::Point lastTop;
    std::map<std::uint32_t, std::int32_t> toolIds; ///< by move
};

TEST(ExperimentalMethods, SendNailsToTheHost)
{
    ExperimentalHost host;
    NailCounter xy;
    NailCounter zx;
    host.methods.GetAllNails(); // nobody wants them
    // The last argument tells how many nails to collect before a call. A million is far more than
    // this cut touches, so nothing arrives.
    host.methods.SetNailCallback(&xy, nullptr, &zx, 1'000'000);
    host.CutAcross(20.1f, 12, 1);
    EXPECT_EQ(xy.callCount, 0); // they wait for others

    host.methods.SetNailCallback(&xy, nullptr, &zx, 1);
    host.CutAcross(30.1f, 8, 2);
    // The slot from 28.1 to 32.1 holds the nails at x = 29, 30, 31 and 32, in the 39 rows from y =
    // 1 to 39. The nails that waited from the first cut aren't among them. All are 8 high now, the
    // height of the tip, which makes 8 * 156 = 1248.
    EXPECT_EQ(xy.nailCount, 4u * 39); // as the move has left them
    EXPECT_NEAR(xy.length, 8 * 4 * 39, 0.1);
    // Moves are counted from 0 here, so the second one is 1 although its id is 2.
    EXPECT_EQ(xy.lastTop.moveNumber, 1u);
    EXPECT_EQ(xy.lastTop.toolId, 7);

    host.methods.SetNailCallback(&xy, nullptr, nullptr, 1'000'000);
    xy = {};
    host.methods.GetAllNails();
    // GetAllNails doesn't wait for a million nails but sends each row by itself. Nails at the
    // border count too, x = 0 to 60 and y = 0 to 40, yet they carry no material: 59 * 39 of them
    // are 20 long, less the 8 and 12 that the slots took from 4 * 39 nails each.
    EXPECT_EQ(xy.callCount, 61); // a row each
    EXPECT_EQ(xy.nailCount, 61u * 41);
    EXPECT_NEAR(xy.length, 59 * 39 * 20 - 4 * 39 * (8 + 12), 0.1);
}

/// The host learns of its own fault, and the cut is in the stock and in the list of moves all the same.
TEST(ExperimentalMethods, FinishCutsWhoseCallbackFails)
{
    struct Faulty : VerifierUtil::qdRawNailAccess::Callback
    {
        void ReceiveNails(std::span<const VerifierUtil::qdRawNailAccess::Nail>) override
        {
            throw misc::qdException(0, L"host fault");
        }
    };
    ExperimentalHost host;
    host.CutAcross(20, 10, 1);
    // Takes the fall of the first cut away, so that the call further down tells of the second cut
    // alone, 4 * 40 * 10 = 1600.
    host.TakeFall();
    Faulty faulty;
    host.methods.SetNailCallback(&faulty, &faulty, &faulty, 1);
    EXPECT_EQ(GetError([&] { host.CutAcross(40, 10, 2); }), "host fault");
    // Must come before the next cut, which would throw as well.
    host.methods.SetNailCallback(nullptr, nullptr, nullptr, 1);
    EXPECT_NEAR(host.TakeFall(), 4 * 40 * 10, 100);

    host.CutAcross(50, 10, 3);
    // If the failed move weren't in the list, the replay would leave about 1600 more than the
    // stock has now.
    const float volume = host.engine->GetCurrentStockVolume();
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST(ExperimentalMethods, TellWhatMovesDid)
{
    ExperimentalHost host;
    host.CutAcross(20, 10, 11);
    host.CutAcross(30, 30, 12); // above the stock
    host.CutAcross(20, 5, 13);  // takes what the first one has left, but for its walls

    std::vector<std::int32_t> ids;
    const std::int32_t group = host.RenderGroup();
    host.methods.GetMoveIdsInRendererGroup(group, ids);
    EXPECT_EQ(ids, (std::vector<std::int32_t>{11, 13}));
    // The vector still holds ids from the call before, so this also shows that it is emptied when
    // a group has no surface.
    for (const std::int32_t noSurface : {-1, group - 1, group + 1})
    {
        host.methods.GetMoveIdsInRendererGroup(noSurface, ids);
        EXPECT_TRUE(ids.empty());
    }
    // The box lies between the new floor at 5 and the old one at 10. Only the walls that move 13
    // made pass through it; those of move 11 start at 10.
    host.methods.GetMoveIdsInBox({{0, 0, 5.5f}, {60, 40, 9.5f}}, ids);
    EXPECT_EQ(ids, std::vector<std::int32_t>{13});

    std::map<std::int32_t, VerifierUtil::ToolRecord> tools;
    std::map<std::int32_t, VerifierUtil::MoveRecord> moves;
    host.methods.GetToolsAndMoves(tools, moves);
    ASSERT_EQ(tools.size(), 1u);
    const VerifierUtil::ToolRecord& tool = tools.begin()->second;
    EXPECT_FLOAT_EQ(tool.maximumRadius, 2);
    EXPECT_FLOAT_EQ(tool.maximumHeight, 40);
    EXPECT_TRUE(tool.profiles[0]);
    EXPECT_FALSE(tool.profiles[3]); // does nothing
    ASSERT_TRUE(moves.contains(13));
    EXPECT_EQ(moves.at(13).partCode, 1u);
    // Each move is 60 long, from y = -10 to 50, and startLength adds up the moves before. The one
    // in the air may be listed or not: then 13 starts 120 or 60 after 11.
    EXPECT_FLOAT_EQ(moves.at(13).startLength - moves.at(11).startLength, moves.contains(12) ? 120 : 60);
    EXPECT_EQ(moves.at(13).end.position, (Point{20, 50, 5}));

    std::vector<float> volumes;
    std::vector<float> volumeIds;
    host.methods.GetRemovedVolumesAndMoveIds(volumes, volumeIds);
    ASSERT_EQ(volumes.size(), volumeIds.size());
    EXPECT_EQ(volumeIds.front(), 11);
    EXPECT_NEAR(volumes.front(), 4 * 40 * 10, 100);
}

TEST(ExperimentalMethods, MakeAMeshOfWhatWasRemoved)
{
    ExperimentalHost host;
    EXPECT_FALSE(host.methods.GetCuttingResultMesh(nullptr, 0));
    std::vector<VerifierUtil::qdCuttingResultEntry> results[3];
    VerifierUtil::CuttingResult_TransformationInfo info;
    host.engine->SetCuttingResultCallback_And_GetTransformationInfo(
        info, {.cutting = true}, &results[0], &results[1], &results[2]);
    // Being ready to collect isn't enough, there is no mesh until a cut has delivered something.
    EXPECT_FALSE(host.methods.GetCuttingResultMesh(nullptr, 0));
    host.TakeFall();
    // The slots overlap by 2 in x, so the whole is 1568 + 2368 - 784 = 3152. A mesh that counted
    // the shared part twice would be 784 too large, far beyond the 6 percent allowed.
    host.CutAcross(20.4f, 10.2f, 1);
    host.CutAcross(22.4f, 5.2f, 2);
    const float removed = host.TakeFall();
    EXPECT_NEAR(GetVolume(*host.methods.GetCuttingResultMesh(nullptr, 0)), removed, 0.06f * removed);
}

TEST(ExperimentalMethods, KnowTheInitialStock)
{
    ExperimentalHost host;
    const auto meshes = host.methods.GetInitialStockMeshes();
    ASSERT_EQ(meshes.size(), 1u);
    EXPECT_FLOAT_EQ(GetVolume(*meshes[0]), 60 * 40 * 20);
    std::vector<std::int32_t> triangles;
    host.methods.GetTriangleIdsInRendererGroup(host.RenderGroup(), triangles);
    // A box has two triangles on each of its six sides, and an uncut stock in one group must show
    // all of them, in rising order.
    std::vector<std::int32_t> all(12);
    std::iota(all.begin(), all.end(), 0);
    EXPECT_EQ(triangles, all);
}

TEST(ExperimentalMethods, KnowTheGroupsThatARendererGets)
{
    MillingHost host({0, 0, 0}, {300, 50, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 40), 0);
    for (const float x : {20.0f, 280.0f})
    {
        // The place serves as the move's id, so the checks below can compare ids with x.
        host.engine->SetMoveID(x);
        host.engine->Cut(host.At(x, -10, 10), host.At(x, 60, 10));
    }
    std::optional<Renderer> renderer(std::in_place);
    host.engine->Render(&*renderer);
    const std::map<std::uint32_t, float> lowest = renderer->lowest;
    ASSERT_GT(lowest.size(), 2u);
    std::set<std::int32_t> triangles;
    for (const auto& [group, x] : lowest)
    {
        std::vector<std::int32_t> ids;
        host.engine->GetExperimentalMethods().GetMoveIdsInRendererGroup(group, ids);
        // The count is compared with a bool, so the id must occur exactly once in the group that
        // holds its slot and not at all in the others. The slot at 20 belongs to the group that
        // starts before it, the one at 280 to a group that starts beyond 200.
        EXPECT_EQ(std::ranges::count(ids, 20), x < 20);
        EXPECT_EQ(std::ranges::count(ids, 280), x > 200);
        host.engine->GetExperimentalMethods().GetTriangleIdsInRendererGroup(group, ids);
        // One large triangle of the stock can be part of several groups, so the ids go into a set
        // before they are counted.
        triangles.insert(ids.begin(), ids.end());
    }
    EXPECT_EQ(triangles.size(), 12u);

    // The optional builds the new renderer at the address of the old one. An engine that knew
    // renderers by address alone would think that this one has the groups already and send
    // nothing. The copy in lowest outlives the old one.
    renderer.emplace(); // another one in the same place
    host.engine->Render(&*renderer);
    EXPECT_EQ(renderer->lowest, lowest);
}

TEST(ExperimentalMethods, DontLookCloserAtAnInvertedStock)
{
    ExperimentalHost host;
    host.CutAcross(20, 10, 1);
    host.methods.InvertStock(); // leaves the slot
    host.engine->IncreaseZoomToBB({0, 0, 0}, {30, 40, 20});
    EXPECT_NEAR(GetVolume(*host.engine->GetMesh(nullptr, 0, true)), 4 * 40 * 10, 20);
    host.methods.InvertStock();
    host.engine->IncreaseZoomToBB({0, 0, 0}, {30, 40, 20});
    // Once the stock is inverted back, the mesh covers just the box up to x = 30: 24000 - 1600 =
    // 22400.
    EXPECT_NEAR(GetVolume(*host.engine->GetMesh(nullptr, 0, true)), 30 * 40 * 20 - 4 * 40 * 10, 1000); // and a margin
}

TEST(ExperimentalMethods, KeepNumbersOfTools)
{
    ExperimentalHost host;
    host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 8);
    std::vector<std::int32_t> ids;
    host.methods.GetAllCustomToolIds(ids);
    EXPECT_EQ(ids, (std::vector<std::int32_t>{7, 8}));
    host.methods.SetAllCustomToolIds({3, 4});
    // There must be one number for each tool. A list of the wrong length is refused as a whole and
    // leaves 3 and 4 in place.
    EXPECT_NE(GetError([&] { host.methods.SetAllCustomToolIds({5}); }), "nothing thrown");
    host.methods.GetAllCustomToolIds(ids);
    EXPECT_EQ(ids, (std::vector<std::int32_t>{3, 4}));
}

/// Hosts give colours to tools by these numbers.
TEST(ExperimentalMethods, CountToolsAnewThatAreSetAgain)
{
    const auto mill = MillingHost::MakeEndMill(4, 40);
    const auto other = MillingHost::MakeEndMill(6, 40);
    for (const bool isLoaded : {false, true})
    {
        SCOPED_TRACE(isLoaded ? "loaded" : "as it was");
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& methods = host.engine->GetExperimentalMethods();
        float id = 0;
        // Sets a whole list of tools, cuts with its last one and places the slot by the id: 1 goes
        // to x = 10, 2 to x = 20.
        const auto cutWith = [&](const std::vector<VerifierUtil::qdSetToolParameters>& tools)
        {
            host.engine->SetTools(tools);
            host.engine->SetCurrentCutTool(tools.size() - 1);
            host.engine->SetMoveID(++id);
            host.engine->Cut(host.At(10 * id, -10, 10), host.At(10 * id, 50, 10));
        };
        cutWith({{mill, 7}});
        const misc::qdstring point = methods.CreateRestorePoint();
        const auto goOn = [&]
        {
            // Starts again behind the first move, so both runs give the ids 2 to 5 to their moves
            // and can be compared with one list.
            id = 1;
            cutWith({{mill, 7}});
            cutWith({{mill, 7}, {other, 8}});
            cutWith({{mill, 7}, {other, 8}});
            cutWith({{other, 9}});
        };
        goOn();
        if (isLoaded)
            LoadSimulation(*host.engine, SaveSimulation(*host.engine));
        methods.Restore(point);
        goOn();

        std::vector<std::int32_t> ids;
        methods.GetAllCustomToolIds(ids);
        // Each entry of each list counts as a new tool, even if it is equal to one before: 7, then
        // 7, then 7 and 8, then 7 and 8, then 9. The restore must drop the six tools of the first
        // run, or there would be 13.
        EXPECT_EQ(ids, (std::vector<std::int32_t>{7, 7, 7, 8, 7, 8, 9}));
        std::map<std::int32_t, VerifierUtil::ToolRecord> tools;
        std::map<std::int32_t, VerifierUtil::MoveRecord> moves;
        methods.GetToolsAndMoves(tools, moves);
        std::vector<std::int32_t> numbers;
        for (const auto& [moveId, move] : moves)
            numbers.push_back(move.toolIndex);
        // The moves used the last tool of their lists, which stand at 0, 1, 3, 5 and 6 in the row
        // of seven.
        EXPECT_EQ(numbers, (std::vector<std::int32_t>{0, 1, 3, 5, 6}));
    }
}

TEST(ExperimentalMethods, GoBackBetweenToolsThatAreSetAgain)
{
    const auto mill = MillingHost::MakeEndMill(4, 40);
    for (const bool isLoaded : {false, true})
    {
        SCOPED_TRACE(isLoaded ? "loaded" : "as it was");
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& methods = host.engine->GetExperimentalMethods();
        const auto setAgain = [&](int times)
        {
            for (int i = 0; i < times; ++i)
                host.engine->SetTool(mill, 7);
        };
        // Tools that never cut are counted too: 3 + 2 = 5 at the restore point and 4 more make 9.
        setAgain(3);
        host.engine->Cut(host.At(10, -10, 10), host.At(10, 50, 10));
        setAgain(2);
        const misc::qdstring point = methods.CreateRestorePoint();
        setAgain(4);
        host.engine->Cut(host.At(20, -10, 10), host.At(20, 50, 10));
        if (isLoaded)
            LoadSimulation(*host.engine, SaveSimulation(*host.engine));
        std::vector<std::int32_t> ids;
        methods.GetAllCustomToolIds(ids);
        EXPECT_EQ(ids.size(), 9);
        methods.Restore(point);
        methods.GetAllCustomToolIds(ids);
        EXPECT_EQ(ids.size(), 5);
    }
}

/// Hosts that set the same mill before each operation can still tell these apart.
TEST(ExperimentalMethods, KeepNumbersOfToolsThatAreSetAgain)
{
    const auto mill = MillingHost::MakeEndMill(4, 40);
    for (const bool isLoaded : {false, true})
    {
        SCOPED_TRACE(isLoaded ? "loaded" : "as it was");
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& methods = host.engine->GetExperimentalMethods();
        const auto cut = [&](float x, std::int32_t id)
        {
            host.engine->SetTool(mill, id);
            host.engine->Cut(host.At(x, -10, 10), host.At(x, 50, 10));
        };
        // Compares the ids in the list of tools with those that the nails report. Each cut here
        // sets one tool first, so move n belongs to tool n and one list serves for both.
        const auto expectIds = [&](const std::vector<std::int32_t>& expected)
        {
            if (isLoaded)
                LoadSimulation(*host.engine, SaveSimulation(*host.engine));
            std::vector<std::int32_t> ids;
            methods.GetAllCustomToolIds(ids);
            EXPECT_EQ(ids, expected);
            NailCounter nails;
            methods.SetNailCallback(&nails, nullptr, nullptr, 1);
            methods.GetAllNails();
            // The engine keeps a pointer to nails, which ends with this call, while the cuts that
            // follow would still use it.
            methods.SetNailCallback(nullptr, nullptr, nullptr, 1);
            for (std::uint32_t move = 0; move < expected.size(); ++move)
                EXPECT_EQ(nails.toolIds[move], expected[move]);
        };
        cut(10, 7);
        const misc::qdstring first = methods.CreateRestorePoint();
        cut(20, 7);
        const misc::qdstring second = methods.CreateRestorePoint();
        cut(30, 7);
        methods.SetAllCustomToolIds({1, 2, 3});
        expectIds({1, 2, 3});
        methods.Restore(second);
        // The renumbering came after the restore point and still holds: the tools are 1 and 2, not
        // 7 and 7 as when the point was made.
        expectIds({1, 2});
        cut(30, 2);
        cut(40, 9);
        expectIds({1, 2, 2, 9});
        methods.Restore(first);
        expectIds({1});
    }
}

TEST(ExperimentalMethods, RefuseWhatStocksDontHave)
{
    ExperimentalHost field(VerifierUtil::QDV_FM_FIELD);
    const float volume = field.engine->GetCurrentStockVolume();
    // On this kind of stock the call does nothing and doesn't throw, as does the callback below,
    // which is accepted but not called. Questions about groups, nails and movability throw
    // instead.
    field.methods.InvertStock();
    EXPECT_EQ(field.engine->GetCurrentStockVolume(), volume);
    EXPECT_EQ(field.methods.GetNumberOfNailDefects(), 0);
    NailCounter nails;
    field.methods.SetNailCallback(&nails, nullptr, nullptr, 1);
    field.CutAcross(20, 10, 1);
    EXPECT_EQ(nails.callCount, 0);

    std::vector<std::int32_t> ids;
    EXPECT_EQ(GetError([&] { field.methods.GetMoveIdsInRendererGroup(0, ids); }),
        "Verifier::qdExperimental::Methods::GetMoveIdsInRendererGroup: GetMoveIdsInRendererGroup() only supports 5axis "
        "model!");
    EXPECT_NE(GetError([&] { field.methods.GetAllNails(); }), "nothing thrown");
    EXPECT_NE(GetError([&] { field.methods.GetChunkMovabilityAlongAllMainAxes(); }), "nothing thrown");

    // An engine without a stock. The deleter frees it through FreeVerifier, the counterpart of
    // CreateVerifier.
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> empty(CreateVerifier(), &FreeVerifier);
    auto& methods = empty->GetExperimentalMethods();
    EXPECT_EQ(GetError([&] { methods.GetChunkInfo(1); }), "Accessing QD_NULL pointer");
    EXPECT_EQ(GetError(
                  [&] {
                      methods.GetChunkMovabilityInDirection(1, {1, 0, 0});
                  }),
        "Verifier::qdExperimental::Methods::GetChunkMovabilityInDirection: GetChunkMovabilityInDirection: Need stock "
        "to be set and simulation list to be known");
    // Without a stock these calls pass quietly or give zero or empty results, while the two above
    // throw. The switch for stopping on collisions is kept even so.
    methods.SetChunkVisible(0, false);
    methods.InvertStock();
    EXPECT_EQ(methods.GetNumberOfNailDefects(), 0);
    EXPECT_TRUE(methods.GetInitialStockMeshes().empty());
    methods.EnableStopOnCollision(true);
    EXPECT_TRUE(methods.IsStopOnCollisionEnabled());
    EXPECT_FALSE(methods.IsTurningSpindleOn());
}
} // namespace
