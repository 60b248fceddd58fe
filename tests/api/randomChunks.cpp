/*
 * Compares how the engine counts and tells apart the chunks of a stock with answers that are known
 * by other means. For cuts on a coarse grid they come from a flood fill over a small array that
 * receives the same cuts, for random free cuts from a complete marking by the engine, and for
 * slits, films and necks from plain geometry. The parametrised tests run on three models of the
 * stock, and of these only the dexel block is also cut from the side. The other tests use that
 * model through MiddleNails. Fixed seeds make a failing round repeatable.
 */
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>

namespace
{
/// A stock of cells that cuts take away whole: every one is a slot as wide as a cell, right across the stock.
class CellStock
{
public:
    using Cell = std::array<int, 3>;

    static constexpr Cell kCounts{6, 6, 4};
    static constexpr float kSize = 4;

    /// Takes the cells of one layer of an axis that lie on one side of a depth along another axis.
    template <class IsBehind>
    void Cut(int layerAxis, int layer, int depthAxis, const IsBehind& isBehind)
    {
        ForEachCell(
            [&](const Cell& cell)
            {
                if (cell[layerAxis] == layer && isBehind(cell[depthAxis]))
                    GetPiece(cell) = kEmpty;
            });
    }

    /// Numbers the pieces from 0 on and returns their count. Cells that share a side are one piece.
    int FindPieces()
    {
        // A cell stores its piece number plus one, so piece 0 reads as 1 from GetPiece. The marks
        // stay in the array: call this once, after the last cut, since a second call would find no
        // unknown cell and return 0.
        int count = 0;
        ForEachCell(
            [&](const Cell& cell)
            {
                if (GetPiece(cell) == kUnknown)
                    Flood(cell, count++);
            });
        return count;
    }

    template <class Work>
    static void ForEachCell(const Work& work)
    {
        for (int x = 0; x < kCounts[0]; ++x)
            for (int y = 0; y < kCounts[1]; ++y)
                for (int z = 0; z < kCounts[2]; ++z)
                    work(Cell{x, y, z});
    }

    static MillingHost::Point GetCenter(const Cell& cell)
    {
        return {(cell[0] + 0.5f) * kSize, (cell[1] + 0.5f) * kSize, (cell[2] + 0.5f) * kSize};
    }

    int& GetPiece(const Cell& cell) { return m_pieces[cell[0]][cell[1]][cell[2]]; }
    bool IsEmpty(const Cell& cell) { return GetPiece(cell) == kEmpty; }

private:
    // The array starts with zeros, so a new stock is full of unvisited cells. Flood stores values
    // from 1 on, clear of both marks.
    static constexpr int kUnknown = 0;
    static constexpr int kEmpty = -1;

    void Flood(const Cell& cell, int piece)
    {
        // Marking comes before the recursion; otherwise two neighbours would call each other
        // without end. The recursion is at most 144 calls deep, the number of cells.
        GetPiece(cell) = piece + 1;
        for (int axis = 0; axis < 3; ++axis)
            for (const int step : {-1, 1})
            {
                Cell next = cell;
                next[axis] += step;
                // The range is checked first, as GetPiece would read outside the array for a
                // neighbour beyond the border.
                if (next[axis] >= 0 && next[axis] < kCounts[axis] && GetPiece(next) == kUnknown)
                    Flood(next, piece);
            }
    }

    int m_pieces[kCounts[0]][kCounts[1]][kCounts[2]] = {};
};

/// Where the shaft of the tool points to from its tip, and how it is turned for that.
struct Side
{
    int axis;
    // The tool takes away what lies from its tip on in this direction along the axis.
    int sign;
    MATH::Quaternion<float> orientation;
};

// The turns start from a shaft along +Z: 90 degrees about X bring it to -Y, 90 degrees about Y to
// +X. The order matters: entry 0 has to be the one along Z for models that are cut from there
// only, and kSides[2 - a] has to be the side along axis a.
const std::array<Side, 3> kSides{
    {{2, 1, {1, 0, 0, 0}}, {1, -1, {0.70710678f, 0.70710678f, 0, 0}}, {0, 1, {0.70710678f, 0, 0.70710678f, 0}}}};

// Makes one cut in both the grid and the engine. They agree only if the tool is as wide as a cell
// and the stock begins at the origin.
void CutAtRandom(MillingHost& host, CellStock& cells, std::mt19937& random, int sideCount)
{
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    const Side& side = kSides[pick(sideCount)];
    const int layerAxis = (side.axis + 1 + pick(2)) % 3;
    // The axes 0, 1 and 2 add up to 3, so this is the one that is left: 3 - 2 - 0 = 1.
    const int moveAxis = 3 - side.axis - layerAxis;
    const int layer = pick(CellStock::kCounts[layerAxis]);
    // Depths are borders between cells, hence one more than there are cells. With the shaft along
    // +Z, depth 1 takes cells 1 to 3 and puts the tip at 4. Depth 4 takes none, and the tip just
    // slides along the top.
    const int depth = pick(CellStock::kCounts[side.axis] + 1);
    cells.Cut(layerAxis, layer, side.axis, [&](int cell) { return side.sign > 0 ? cell >= depth : cell < depth; });

    MillingHost::Point tip;
    tip[layerAxis] = (layer + 0.5f) * CellStock::kSize;
    tip[side.axis] = depth * CellStock::kSize;
    // A cut through the whole layer would end exactly in the far face of the stock. The tip goes
    // one unit further, from 0 to -1 or, with the shaft along -Y, from 24 to 25.
    if (depth == (side.sign > 0 ? 0 : CellStock::kCounts[side.axis]))
        tip[side.axis] -= side.sign; // right through
    // The tool has a radius of 2 and the stock is at most 24 long, so the way from -10 to 40
    // begins and ends in the air and leaves no round end in a cell.
    tip[moveAxis] = -10;
    MATH::Frame<float> start{tip, side.orientation};
    tip[moveAxis] = 40;
    host.engine->Cut(start, {tip, side.orientation});
}

class RandomCuts : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
};

TEST_P(RandomCuts, LeaveTheChunksThatAFloodFillFinds)
{
    const int sideCount = GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK ? 3 : 1;
    std::mt19937 random(7);
    int mostPieces = 0;
    for (int round = 0; round < 25; ++round)
    {
        SCOPED_TRACE(round);
        MillingHost host({0, 0, 0}, {24, 24, 16}, 0.45f, GetParam());
        host.engine->SetTool(host.MakeEndMill(CellStock::kSize, 60), 0);
        CellStock cells;
        for (int cut = 0; cut < 8; ++cut)
        {
            CutAtRandom(host, cells, random, sideCount);
            // Even rounds ask after each cut, odd ones only at the end, so both a count kept up
            // step by step and one made after many cuts meet the flood fill.
            if (round % 2 == 0)
                host.engine->GetNumberOfChunks(); // looks only at what has changed since
        }

        const int pieceCount = cells.FindPieces();
        mostPieces = std::max(mostPieces, pieceCount);
        std::vector<int> chunks;
        host.engine->GetChunks(chunks);
        ASSERT_EQ(chunks.size(), pieceCount);

        // GetPiece counts from 1 here, hence the extra element. A 0 means that no chunk has been
        // seen for the piece yet.
        std::vector<int> chunkOfPiece(pieceCount + 1, 0);
        CellStock::ForEachCell(
            [&](const CellStock::Cell& cell)
            {
                std::vector<int> found;
                host.engine->FindChunksAtPositions({CellStock::GetCenter(cell)}, 0.9f, found);
                // The centre is 2 away from the sides of its cell, more than the 0.9 passed above,
                // so material next door should not answer for an empty cell. A failure leaves only
                // the lambda, and the other cells are still visited.
                ASSERT_EQ(found.size(), cells.IsEmpty(cell) ? 0u : 1u);
                if (found.empty())
                    return;
                int& chunk = chunkOfPiece[cells.GetPiece(cell)];
                EXPECT_TRUE(chunk == 0 || chunk == found.front());
                chunk = found.front();
            });
    }
    // Without a round of at least five pieces, the comparisons above would say little about
    // parting.
    EXPECT_GT(mostPieces, 4);
}

/// A quick look at the material around a cut tells whether anything has been parted.
TEST_P(RandomCuts, TellTheHostOfAllThatTheyPart)
{
    struct Watcher : VerifierUtil::qdvChunkDetectionHandler
    {
        void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t now) override { count = now; }
        void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}

        // An uncut stock is one chunk, which holds until the handler is told otherwise.
        std::uint64_t count = 1;
    };
    std::mt19937 random(11);
    // Yields 33 evenly spaced values, both ends included. From -2 to 18 they are 0.625 apart, so
    // every fourth, such as 0.5 or 3, is a multiple of 0.5.
    const auto pick = [&random](float low, float high)
    { return low + (high - low) * static_cast<float>(random() % 33) / 32; }; // often on a nail
    for (int round = 0; round < 40; ++round)
    {
        SCOPED_TRACE(round);
        MillingHost host({0, 0, 0}, {16, 16, 8}, 0.5f, GetParam());
        const auto watcher = misc::MakeAutoPointer<Watcher>();
        host.engine->EnableIncrementalChunkDetection(watcher);
        for (int cut = 0; cut < 30; ++cut)
        {
            host.engine->SetTool(random() % 2 == 0 ? host.MakeEndMill(pick(0.2f, 4), 60) : host.MakeBallMill(4), 0);
            const Side& side = kSides[GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK ? random() % 3 : 0];
            MillingHost::Point start{pick(-2, 18), pick(-2, 18), pick(-2, 10)};
            MillingHost::Point end = start;
            // Picks one of the two axes across the shaft, so the tool moves sideways.
            end[(side.axis + 1 + random() % 2) % 3] = pick(-2, 18);
            host.engine->Cut({start, side.orientation}, {end, side.orientation});
            if (random() % 4 != 0)
                continue;
            // Read before MarkChunks, so that nothing told during that call can change the number
            // compared.
            const std::uint64_t told = watcher->count;
            ASSERT_EQ(told, host.engine->MarkChunks()) << cut; // which looks at all
        }
    }
}

/// Takes a box out of a stock of 20 x 20 x 20. It stands in a frame of its own.
void SubtractBox(MillingHost& host, const MillingHost::Frame& frame, float lowX, float highX)
{
    // The frames stand between 8 and 12 on each axis, so no corner of the stock is more than 21
    // away from them and the box reaches past it.
    constexpr float kFar = 60;
    const auto box = cadcam::MakeBox<float>({lowX, -kFar, -kFar}, {highX, kFar, kFar});
    std::vector<MillingHost::Point> points;
    for (const MillingHost::Point& point : box.GetPoints())
        points.push_back(frame.Transform(point));
    const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, box.GetTriangles(), MillingHost::kMetric);
    // The triangles come from the unturned box, so their normals have to be worked out again from
    // the moved points.
    mesh->UpdateAllTriangleNormals();
    host.engine->BooleanSubtract(mesh);
}

TEST_P(RandomCuts, PartTheStockWithSlitsAndLeaveWallsWhole)
{
    constexpr float kFar = 60;
    constexpr float kNails = 0.5f;
    const bool hasAllNails = GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK;
    std::mt19937 random(5);
    const auto pick = [&random] { return static_cast<float>(random() % 2001) / 1000 - 1; };
    for (int round = 0; round < 80; ++round)
    {
        SCOPED_TRACE(round);
        // With w and z alone the turn is about Z, which keeps the slit parallel to nails along Z.
        MATH::Quaternion<float> turn{pick(), hasAllNails ? pick() : 0, hasAllNails ? pick() : 0, pick()};
        // The ratio of z to w is the tangent of half the angle: 0.41421356 belongs to 22.5 degrees
        // and so turns by 45.
        if (round % 4 == 0)
            turn = {1, 0, 0, 0.41421356f * static_cast<float>(round % 3)}; // by 0, 45 or 79 degrees
        const float length = std::hypot(std::hypot(turn.w, turn.x), std::hypot(turn.y, turn.z));
        const MillingHost::Frame middle{{10 + 2 * pick(), 10 + 2 * pick(), 10 + 2 * pick()},
            {turn.w / length, turn.x / length, turn.y / length, turn.z / length}};

        // Nails that all run along Z see slits and walls only when they are wide enough for neighbours in them.
        const float slit = hasAllNails ? kNails * (1.1f + pick()) : 1.1f * kNails;
        // With nails along all axes the slit is 0.05 to 1.05 wide, so it may be a tenth of their
        // distance. Otherwise it is 0.55.
        MillingHost parted({0, 0, 0}, {20, 20, 20}, kNails, GetParam());
        SubtractBox(parted, middle, -slit / 2, slit / 2);
        EXPECT_EQ(parted.engine->GetNumberOfChunks(), 2u);

        const float wall = hasAllNails ? slit : 1.5f * kNails;
        MillingHost whole({0, 0, 0}, {20, 20, 20}, kNails, GetParam());
        SubtractBox(whole, middle, -kFar, -wall / 2);
        SubtractBox(whole, middle, wall / 2, kFar);
        EXPECT_EQ(whole.engine->GetNumberOfChunks(), 1u);
    }
}

/// A cube that has nails in its three middle planes.
class MiddleNails : public MillingHost
{
public:
    explicit MiddleNails(float size)
        : MillingHost({0, 0, 0}, {size, size, size}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK), m_size(size)
    {
    }

    /// Right across the cube, at a place on an axis, and down to a floor.
    void CutSlot(const Side& side, int axis, float place, float width, float floor)
    {
        const int moveAxis = 3 - side.axis - axis;
        Point tip;
        tip[axis] = place;
        // The floor is measured from the face that the shaft points away from. In a cube of 20, a
        // floor of 0.3 puts the tip at 0.3, or at 19.7 for a negative sign. A negative floor goes
        // right through.
        tip[side.axis] = side.sign > 0 ? floor : m_size - floor;
        tip[moveAxis] = -10;
        const Frame start{tip, side.orientation};
        tip[moveAxis] = m_size + 10;
        engine->SetTool(MakeEndMill(width, 60), 0);
        engine->Cut(start, {tip, side.orientation});
    }

    void ExpectPieces(std::size_t count, double volume)
    {
        EXPECT_EQ(engine->GetNumberOfChunks(), count);
        EXPECT_NEAR(cadcam::GetVolume(*engine->GetMesh(nullptr, 0, false)), volume, 1e-3 * volume);
    }

private:
    float m_size;
};

TEST(Chunks, AreTheSameWhereWallsLieOnNails)
{
    constexpr float kThrough = -1;
    struct Slot
    {
        float width; ///< negative below the middle
        float floor;
    };
    const struct
    {
        const char* description;
        std::vector<Slot> slots;
        std::size_t pieces;
    } cases[] = {
        {"a film below a slot before the middle", {{-1, 0.1f}}, 1},
        {"a film below a slot behind the middle", {{1, 0.3f}}, 1},
        {"films on both sides", {{-2, 0.1f}, {1, 0.3f}}, 1},
        {"a slot right through", {{-1, kThrough}}, 2},
        {"two that meet in the middle", {{-1.2f, kThrough}, {0.6f, kThrough}}, 2},
    };
    for (const auto& [description, slots, pieces] : cases)
        for (const float size : {15.0f, 20.0f})
            for (const Side& side : kSides)
                for (const int axis : {(side.axis + 1) % 3, (side.axis + 2) % 3})
                {
                    SCOPED_TRACE(description);
                    MiddleNails host(size);
                    double volume = std::pow(size, 3);
                    for (const auto& [width, floor] : slots)
                    {
                        // One wall of the slot comes to lie on the middle plane: in a cube of 20,
                        // a width of -1 is centred at 9.5 and spans 9 to 10, a width of 1 spans 10
                        // to 11. Slots of opposite sign do not overlap, so their volumes can be
                        // subtracted one by one.
                        host.CutSlot(side, axis, (size + width) / 2, std::abs(width), floor);
                        volume -= std::abs(width) * size * (size - std::max(floor, 0.0f));
                    }
                    host.ExpectPieces(pieces, volume);

                    // A saw cut parts what stands on both sides of the slot.
                    host.CutSlot(kSides[2 - axis], side.axis, 7.2f, 0.2f, kThrough);
                    // With a film, the half that contains it stays whole and the other falls in
                    // two, so 1 becomes 3. Without one, both pieces are halved and 2 become 4.
                    EXPECT_EQ(host.engine->GetNumberOfChunks(), pieces + 2);
                }
}

/// Two cuts from opposite sides leave a neck between them, or none.
TEST(Chunks, HangTogetherByNecksThinnerThanTheNailsDistance)
{
    constexpr float kFar = 30;
    for (int axis = 0; axis < 3; ++axis)
        for (const auto& [neck, pieces] : {std::pair(0.2f, 1u), {0.0f, 2u}, {-0.2f, 2u}})
            for (const float place : {10.0f, 9.1f})
            {
                SCOPED_TRACE(neck);
                MiddleNails host(20);
                const auto subtract = [&](float lowA, float highA, float lowB, float highB)
                {
                    MillingHost::Point low{-kFar, -kFar, -kFar};
                    MillingHost::Point high{kFar, kFar, kFar};
                    low[axis] = lowA, high[axis] = highA;
                    low[(axis + 1) % 3] = lowB, high[(axis + 1) % 3] = highB;
                    host.engine->BooleanSubtract(
                        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low, high)));
                };
                // The cuts touch in the plane at 12.2, between two nails. What stands on either
                // side of it is joined only from place to place + neck, a strip 0.2 wide. At 0
                // only an edge is shared, and at -0.2 the cuts overlap.
                subtract(-kFar, place, 12.2f, 15);
                subtract(place + neck, kFar, 9, 12.2f);
                EXPECT_EQ(host.engine->GetNumberOfChunks(), pieces);
            }
}

/// What two cuts leave between them is a piece or dust, depending on its thickness only.
TEST(Chunks, AreNoFilmsBetweenCutsThatNearlyTouch)
{
    constexpr float kFar = 30;
    for (int axis = 0; axis < 3; ++axis)
        for (const auto& [thickness, pieces] : {std::pair(0.0f, 2u), {0.001f, 2u}, {0.005f, 2u}, {0.05f, 3u}})
        {
            SCOPED_TRACE(thickness);
            MiddleNails host(20);
            // The cuts span 8 to 10 and 10 + thickness to 12 + thickness. A plate of 0.05 between
            // them counts as a third piece, one of 0.005 does not.
            for (const float low : {8.0f, 10 + thickness})
            {
                MillingHost::Point corner{-kFar, -kFar, -kFar};
                MillingHost::Point oppositeCorner{kFar, kFar, kFar};
                corner[axis] = low, oppositeCorner[axis] = low + 2;
                host.engine->BooleanSubtract(
                    misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(corner, oppositeCorner)));
            }
            EXPECT_EQ(host.engine->GetNumberOfChunks(), pieces);
        }
}

INSTANTIATE_TEST_SUITE_P(Models, RandomCuts,
    testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));
} // namespace
