/*
 * Checks the triangles that qdvSurfacePieces makes of a stock, piece by piece. The first test cuts
 * bowls one after the other and makes the pieces twice after each cut: afresh from the whole stock
 * as the measure, and again with what is known from before. It changes nails directly, so it has
 * to mark each change in the stock, which is later asked what has changed since. The other tests
 * count the triangles of a plain plate and look at the kinds given to upright walls.
 */
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <map>
#include <tuple>

namespace
{
using namespace Verifier;
using Pieces = std::vector<Dual::Surface>;

/// Neighbours among the pieces must have corners in exactly the same places.
int CountBadEdges(const Pieces& pieces)
{
    // Places are compared exactly, so corners that differ in the last bit count as two vertices
    // and leave their edges open. A new place gets the number of places before it; for a known one
    // emplace gives back the old number.
    std::map<std::tuple<float, float, float>, std::uint32_t> vertices;
    std::vector<cadcam::Corners> triangles;
    for (const Dual::Surface& piece : pieces)
        for (const Dual::Triangle& triangle : piece.triangles)
        {
            cadcam::Corners& corners = triangles.emplace_back();
            for (std::size_t i = 0; i < corners.size(); ++i)
            {
                const auto& [x, y, z] = piece.vertices[triangle.corners[i]];
                corners[i] =
                    vertices.emplace(std::tuple(x, y, z), static_cast<std::uint32_t>(vertices.size())).first->second;
            }
        }
    // Without this, pieces that came out empty would pass as having no bad edges.
    EXPECT_GT(triangles.size(), 1000u) << "triangles of all pieces";
    return cadcam::GetTopology(triangles).badEdges;
}

Pieces MakeAll(const qdvSurfacePieces& pieces)
{
    Pieces all;
    for (std::int32_t i = 0; i < pieces.GetCount(); ++i)
    {
        // A fresh one for each piece, so that nothing known from another piece can flow into the
        // result.
        qdvSurfacePieces::KnownBlocks none;
        all.push_back(pieces.Make(i, none));
    }
    return all;
}

/// Cuts a bowl into a plate, which changes that part of the stock only, and expects all other pieces to stay.
void CutBowls(qdvWorkpiece& stock, const std::function<void(float x, float y, float radius)>& cutBowl)
{
    constexpr float kHeight = 50;
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {300, 200, kHeight}), 0, {}, 1, {});
    Roam::qdvROAMPatchGrid::KnownPatches patches;
    Pieces before = MakeAll(*qdvSurfacePieces::Create(stock, 0, {}, {}, {}, kEverywhere, nullptr, &patches));
    std::vector<qdvSurfacePieces::KnownBlocks> known(before.size());
    for (const auto& [x, y, radius] : {std::tuple(60.0f, 60.0f, 15.0f), std::tuple(20.0f, 20.0f, 6.0f),
             std::tuple(122.0f, 61.0f, 8.0f), std::tuple(290.0f, 100.0f, 30.0f), std::tuple(150.0f, 190.0f, 3.0f)})
    {
        // Has to be taken before the change is marked, or the questions below would miss it.
        const std::uint64_t lastChange = stock.GetChangeCount();
        cutBowl(x, y, radius);
        // A bowl is half as deep as its radius: with a radius of 15 the box goes from 50 - 7.5 =
        // 42.5 up to the top.
        stock.MarkChangedInBox({{x - radius, y - radius, kHeight - radius / 2}, {x + radius, y + radius, kHeight}});
        // Made without known patches or a limit to the changed box, so it can serve as the measure
        // for newPieces.
        const auto pieces = qdvSurfacePieces::Create(stock, 0);
        Pieces after = MakeAll(*pieces);
        EXPECT_EQ(CountBadEdges(after), 0) << "open edges";
        const auto newPieces = // without the others
            qdvSurfacePieces::Create(stock, 0, {}, {}, {}, stock.GetBoxChangedSince(lastChange), nullptr, &patches);
        int changedCount = 0;
        for (std::int32_t i = 0; i < pieces->GetCount(); ++i)
        {
            std::vector<qdvSurfacePieces::AlignedBox> changes = stock.GetChangesSince(lastChange);
            std::erase_if(changes, [&](const auto& change) { return !change.Overlaps(pieces->GetSpace(i)); });
            const bool isWhole = newPieces->DropChanged(i, known[i], before[i].division, changes);
            // Checked one way only: a piece said to be whole must equal the old one, but a dropped
            // one may turn out the same as before.
            EXPECT_TRUE(!isWhole || after[i] == before[i]) << "piece " << i << " has changed, though no cut came near";
            // A piece that is whole but has changes in its space is made again all the same.
            if (isWhole && changes.empty())
                continue;
            ++changedCount;
            EXPECT_TRUE(newPieces->Make(i, known[i]) == after[i])
                << "piece " << i << " differs when it is made without the others";
        }
        EXPECT_LT(changedCount, pieces->GetCount()) << "pieces made again";
        before = std::move(after);
    }
}

TEST(SurfacePieces, FitTogetherAndDependOnlyOnTheirSpace)
{
    // Half the depth of a ball: 7.5 in the middle for a radius of 15. The maximum keeps the root
    // real outside the bowl, where the depth is 0.
    const auto getDepth = [](float x, float y, float radius)
    { return std::sqrt(std::max(radius * radius - x * x - y * y, 0.0f)) / 2; };

    qdvFieldWorkpiece field;
    CutBowls(field,
        [&](float x, float y, float radius)
        {
            qdvHeightField2d& heights = field.GetHeightField();
            for (std::int32_t j = 0; j < heights.GetAxisY().count; ++j)
                for (std::int32_t i = 0; i < heights.GetAxisX().count; ++i)
                    heights.GetHeights()[heights.GetIndex(i, j)] -= getDepth(
                        heights.GetAxisX().GetCoordinate(i) - x, heights.GetAxisY().GetCoordinate(j) - y, radius);
        });
    for (const bool threeDirections : {false, true})
    {
        qdvExtFieldWorkpiece boards;
        boards.Set3Ortho(threeDirections);
        CutBowls(boards,
            [&](float x, float y, float radius)
            {
                // The axes of this board are x and y, so its nails stand along z, and lowering the
                // last height of a nail cuts from above. Nails outside the bowl aren't requested
                // for change, and back() needs a nail that isn't empty.
                qdvListSurface& board = boards.GetSurface(2);
                for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
                    for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                        if (const float depth = getDepth(board.GetFirstAxis().GetCoordinate(i) - x,
                                board.GetSecondAxis().GetCoordinate(j) - y, radius);
                            depth > 0 && !board.GetNail(i, j).empty())
                            board.GetNailForChange(board.GetIndex(i, j)).back().height -= depth;
            });
    }
}

/// Where pieces meet, too.
TEST(SurfacePieces, NeedFewTrianglesForPlanes)
{
    for (const bool threeDirections : {false, true})
    {
        qdvExtFieldWorkpiece plate;
        plate.Set3Ortho(threeDirections);
        plate.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {600, 400, 5}), 0, {}, 1, {});
        // Summed over all pieces, so triangles spent along the borders between pieces count
        // against the limit.
        std::size_t count = 0;
        for (const Dual::Surface& piece : MakeAll(*qdvSurfacePieces::Create(plate, 0)))
            count += piece.triangles.size();
        EXPECT_LT(count, 6000u) << threeDirections;
    }
}

/// A deviation from the target may differ at the top and the foot of a wall.
TEST(SurfacePieces, GiveWallsOneKindFromTopToFoot)
{
    constexpr float kHeight = 10;
    constexpr float kDepth = 0.3f;
    qdvFieldWorkpiece stock;
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {60, 60, kHeight}), 0, {}, 1, {});
    qdvHeightField2d& field = stock.GetHeightField();
    for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
        for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
            if (std::hypot(field.GetAxisX().GetCoordinate(i) - 30, field.GetAxisY().GetCoordinate(j) - 30) < 20)
                field.GetHeights()[field.GetIndex(i, j)] -= kDepth;
    // The kinds part at 10 - 0.4 * 0.3 = 9.88, between the top of the plate at 10 and the floor of
    // the pit at 9.7, so the places at either end of its wall get different kinds.
    constexpr Dual::SurfaceKind kLow = 1;
    constexpr Dual::SurfaceKind kHigh = 2;
    const auto pieces = qdvSurfacePieces::Create(stock, 0,
        [](const qdvVertexData&, const Dual::Vector& place)
        { return place.z > kHeight - 0.4f * kDepth ? kHigh : kLow; });
    int count = 0;
    for (const Dual::Surface& piece : MakeAll(*pieces))
        for (const Dual::Triangle& triangle : piece.triangles)
            if (std::abs(triangle.normal.z) < 0.1f)
            {
                ++count;
                EXPECT_EQ(triangle.kind, kLow) << "the wall has the kind of its foot";
            }
    EXPECT_GT(count, 100) << "triangles of the wall";
}

/// A tool that went deeper beside a wall touches it in one place.
TEST(SurfacePieces, KeepTheKindOfAWallThatIsOnlyTouched)
{
    qdvFieldWorkpiece stock;
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {60, 60, 10}), 0, {}, 1, {});
    qdvHeightField2d& field = stock.GetHeightField();
    qdvVertexData wall;
    wall.SetMove(7);
    qdvVertexData touch;
    touch.SetMove(3);
    // From the middle to the far side the plate is lowered from 10 to 4, but to 3 in one row. The
    // step faces along x, and only in that row do the nails at its foot name another move.
    const std::int32_t first = field.GetAxisX().count / 2;
    const std::int32_t touched = field.GetAxisY().count / 2;
    for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
        for (std::int32_t i = first; i < field.GetAxisX().count; ++i)
            field.SetNail(field.GetIndex(i, j), j == touched ? 3.0f : 4.0f, j == touched ? touch : wall);
    // The kind is taken from the move, so each triangle tells which move it was put down to.
    const auto pieces = qdvSurfacePieces::Create(stock, 0,
        [](const qdvVertexData& data, const Dual::Vector&) { return static_cast<Dual::SurfaceKind>(data.moveWord); });
    // Only triangles that face along x and start before 40 count: that picks the step near 30 and
    // leaves out the outer side of the plate at 60.
    int count = 0;
    for (const Dual::Surface& piece : MakeAll(*pieces))
        for (const Dual::Triangle& triangle : piece.triangles)
            if (triangle.normal.x > 0.9f && piece.vertices[triangle.corners[0]].x < 40)
            {
                ++count;
                EXPECT_EQ(triangle.kind, static_cast<Dual::SurfaceKind>(wall.moveWord))
                    << "the move that made the wall";
            }
    EXPECT_GT(count, 50) << "triangles of the wall";
}
} // namespace
