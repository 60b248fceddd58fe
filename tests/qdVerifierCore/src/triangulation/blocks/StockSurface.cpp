/*
 * Tests the surface that StockSurface builds from a workpiece, whose boards hold nails with pairs
 * of ends. Each test fills a stock with random nails, by hand or from a cube or cylinder, builds
 * the surface and then examines its triangles: whether edges are closed, how deep triangles cut
 * each other, whether thin films and strips show, and where borders between kinds run. Kinds come
 * from a findKind callback that gets the data of an end and a place, so a test can prescribe a
 * border and measure how well the triangles follow it.
 */
#include "qdVerifierCore/src/triangulation/blocks/StockSurface.h"

#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "tests/meshes/MeshTesting.h"

#include <map>
#include <random>

namespace
{
using namespace Verifier;
using Dual::StockSurface;

/// Boards that have nothing to do with each other, with nails that often end in grid planes.
void FillAtRandom(qdvExtFieldWorkpiece& stock, unsigned seed, bool threeDirections = true,
    std::int32_t count = Dual::BlockSurface::kCells + 6)
{
    // The length follows from the count, as there is one gap less than there are nails: 5 nails at
    // a spacing of 0.5 span 2.
    const qdvWorkpiece::Scaling axis{count, 0.5f, 0.5f * static_cast<float>(count - 1), 10};
    stock.Set3Ortho(threeDirections);
    stock.InitializeWorldFromScaling({axis, axis, axis}, {}, 0.5f);

    std::mt19937 random(seed);
    std::uniform_real_distribution<float> direction(-1, 1);
    for (qdvListSurface& board : stock.GetSurfaces())
        for (std::size_t i = 0; i < board.GetNailCount(); ++i)
        {
            // Starts below 0, so a nail may enter the stock before its first grid plane.
            float height = -0.5f;
            // Between none and three stretches, so about a quarter of the nails stay empty.
            for (int stretch = random() % 4; stretch > 0; --stretch)
            {
                // Climbs by 0 to 59 eighths, which floats hold exactly, so ends can fall right
                // into grid planes at multiples of 0.5. A climb of 0 makes an empty stretch or one
                // that touches the stretch before. Heights never fall, which keeps the ends of a
                // nail in order.
                const auto climb = [&] { return height += static_cast<float>(random() % 60) / 8; };
                const auto pickNormal = [&](float z) {
                    return cadcam::Normalized(Dual::Vector{direction(random), direction(random), z});
                };
                qdvSurfaceElement entry{climb(), {}};
                qdvSurfaceElement exit{climb(), {}};
                // Entries look down and exits up, but only by 0.1, so the sideways parts mostly
                // decide where a normal points. Neighbouring nails thus contradict each other.
                entry.data.normal = pickNormal(-0.1f);
                exit.data.normal = pickNormal(0.1f);
                board.GetNailForChange(i).insert(board.GetNail(i).end(), {entry, exit});
            }
        }
}

// Keeps the order of the triangles, on which the comparison between thread counts relies.
std::vector<cadcam::Corners> GetCorners(const StockSurface& surface)
{
    std::vector<cadcam::Corners> corners;
    for (const Dual::Triangle& triangle : surface.Get().triangles)
        corners.push_back(triangle.corners);
    return corners;
}

TEST(StockSurface, IsClosedWhateverTheNailsHold)
{
    for (unsigned seed = 0; seed < 10; ++seed)
        for (const float tolerance : {0.0f, 0.1f, 1.0f})
        {
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", tolerance " << tolerance);
            qdvExtFieldWorkpiece stock;
            FillAtRandom(stock, seed, seed % 2 == 0);
            StockSurface surface(stock, {tolerance, 1});
            EXPECT_GT(surface.Get().triangles.size(), 1000u) << "triangles";
            EXPECT_EQ(cadcam::GetTopology(GetCorners(surface)).badEdges, 0) << "open edges";
            // The added 0.01 leaves the reduction some tolerance even where the surface was built
            // with none. It changes the surface in place, so the next check sees the reduced
            // triangles.
            ReduceSurface(surface.Get(), {tolerance + 0.01f, 0.5f}, 1);
            EXPECT_EQ(cadcam::GetTopology(GetCorners(surface)).badEdges, 0) << "open edges after the reduction";
        }
}

TEST(StockSurface, CutsItselfByNoMoreThanFloatsMake)
{
    struct Case
    {
        unsigned seed;
        bool hasThreeBoards;
        float tolerance;
    };
    std::vector<Case> cases{{2, false, 0.05f}}; // has folds, which others came through when they were simplified
    // Seeds 0 and 5 get one direction only, the others three.
    for (unsigned seed = 0; seed < 10; ++seed)
        cases.push_back({seed, seed % 5 != 0, 0});
    for (const auto& [seed, hasThreeBoards, tolerance] : cases)
    {
        qdvExtFieldWorkpiece stock;
        FillAtRandom(stock, seed, hasThreeBoards);
        // Keeps the ends within the length of the stock. Clamping can't change the order of the
        // ends, but it can make some coincide, such as two that both lay below 0.
        for (qdvListSurface& board : stock.GetSurfaces())
            for (std::size_t i = 0; i < board.GetNailCount(); ++i)
                for (qdvSurfaceElement& point : board.GetNailForChange(i))
                    point.height = std::clamp(point.height, 0.0f, stock.GetScaling()[0].length);
        const StockSurface surface(stock, {tolerance, 1});
        const auto getPlaces = [&](const Dual::Corners& corners)
        {
            // Doubles keep the rounding of the measurement itself out of a depth that is compared
            // with 0.005.
            const auto get = [&](int i) { return cadcam::DoublePoint(surface.Get().vertices[corners[i]]); };
            return std::array{get(0), get(1), get(2)};
        };
        // Cuts as such are allowed, only their depth is limited. Without cuts there is nothing to
        // check.
        for (const auto& [first, second] : FindCuts(surface.Get()))
            EXPECT_LT(cadcam::GetDepthOfCut(getPlaces(first), getPlaces(second)), 0.005)
                << "depth to which triangles cut each other, seed " << seed;
    }
}

TEST(StockSurface, IsClosedForAnyNumberOfNails)
{
    constexpr std::int32_t kCells = Dual::BlockSurface::kCells;
    // Covers tiny stocks and those about as large as kCells, where a block is just filled or falls
    // a little short.
    for (const bool threeDirections : {false, true})
        for (const std::int32_t count : {2, 5, 10, kCells - 3, kCells - 2, kCells - 1, kCells})
        {
            qdvExtFieldWorkpiece stock;
            FillAtRandom(stock, 3, threeDirections, count);
            EXPECT_EQ(cadcam::GetTopology(GetCorners(StockSurface(stock, {0, 1}))).badEdges, 0)
                << "open edges with " << count << (threeDirections ? "" : " upright") << " nails a side";
        }
}

/// Films end between nails, so others may just miss what one has, also when that reaches over a grid point.
TEST(StockSurface, ShowsFilmsThatOnlyOneNailMeets)
{
    for (const int board : {0, 1, 2})
        for (const float above : {-0.1f, 0.02f, 0.1f})
        {
            qdvExtFieldWorkpiece stock;
            const qdvWorkpiece::Scaling axis{30, 0.5f, 14.5f, 10};
            stock.Set3Ortho(true);
            stock.InitializeWorldFromScaling({axis, axis, axis}, {}, 0.5f);
            // The film is 0.22 thick and reaches over the height 5 in each case: from 4.79 to
            // 5.01, from 4.91 to 5.13 and from 4.99 to 5.21.
            qdvSurfaceElement entry{5 + above - 0.11f, {}};
            qdvSurfaceElement exit{5 + above + 0.11f, {}};
            // Both sides are parallel, with a slope of 0.6 / 0.8 = 0.75. Over one spacing of 0.5
            // the film shifts by 0.375, more than its thickness.
            entry.data.normal = {0.6f, 0, -0.8f};
            exit.data.normal = {-0.6f, 0, 0.8f};
            // Nail 400 is 13 * 30 + 10, so it lies well inside a board of 30 by 30 nails and has
            // neighbours on each side.
            stock.GetSurfaces()[board].GetNailForChange(400) = {entry, exit};
            const StockSurface surface(stock, {0, 1});
            // Zero pieces would mean that the film was lost, and more than one that it was torn.
            EXPECT_EQ(cadcam::GetTopology(GetCorners(surface)).pieces, 1)
                << "the film of board " << board << ", " << above << " above a grid point";
        }
}

/// Nails only tell the kind at their ends, and here they are 1 apart.
TEST(StockSurface, BordersOfKindsRunStraightBetweenTheNails)
{
    constexpr float kTop = 10;
    for (const bool threeDirections : {false, true})
        for (const float slope : {0.0f, 0.15f, -0.4f, 0.9f})
        {
            qdvExtFieldWorkpiece stock;
            stock.Set3Ortho(threeDirections);
            stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {60, 50, kTop}), 0, {}, 1, {});
            const Dual::Vector normal = Normalized(Dual::Vector(-slope, 1, 0));
            // Signed, with the border at 0: the line y = 25.3 + slope * (x - 30).
            const auto getDistance = [&](const Dual::Vector& place)
            { return Dot(normal, place - Dual::Vector(30, 25.3f, 0)); };
            const StockSurface surface(stock, {.findKind = [&](const qdvVertexData&, const Dual::Vector& place)
                                                  { return getDistance(place) > 0 ? 1u : 2u; }});
            std::vector<unsigned> kinds(surface.Get().vertices.size());
            // The kinds 1 and 2 serve as bits, so a vertex that triangles of both share ends up
            // with 3 and lies on the border.
            for (const Dual::Triangle& triangle : surface.Get().triangles)
                for (const std::uint32_t corner : triangle.corners)
                    kinds[corner] |= triangle.kind;
            int count = 0;
            for (std::size_t i = 0; i < kinds.size(); ++i)
                if (const Dual::Vector& place = surface.Get().vertices[i]; kinds[i] == 3 && place.z > kTop - 0.01f)
                {
                    // Leaves out the surroundings of the top's edges, where the border ends. With
                    // slope 0.9 it runs from y = 7.3 to y = 43.3 within this range, still inside
                    // the 50 of the cube.
                    if (std::abs(place.x - 30) < 20)
                    {
                        // Without a slope, all nails of a row lie on the same side of the line, so
                        // they tell less about where it runs between two rows. Hence the wider
                        // limit.
                        EXPECT_NEAR(getDistance(place), 0, slope == 0 ? 0.5 : 0.25)
                            << "from the border with slope " << slope << ", at " << place.x;
                    }
                    ++count; // a straight one only has ends
                }
            EXPECT_GT(count, 0) << "corners of the border";
        }
}

/// On a lying cylinder, which each board meets at any slope.
TEST(StockSurface, BordersOfKindsRunStraightOnSlopes)
{
    constexpr float kRadius = 20;
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    stock.Initialize(VerifierUtil::qdvInitStockCylinder(kRadius, 50, {1, 0, 0}, {0, 0, 0}), 0, {}, 1, {});
    const Dual::Vector normal = Normalized(Dual::Vector(1, 0.3f, 0.2f));
    const auto getDistance = [&](const Dual::Vector& place) { return Dot(normal, place - Dual::Vector(25.3f, 0, 0)); };
    const StockSurface surface(stock, {.findKind = [&](const qdvVertexData&, const Dual::Vector& place)
                                          { return kOfFace + (getDistance(place) > 0 ? 1u : 2u); }});
    std::vector<unsigned> kinds(surface.Get().vertices.size());
    for (const Dual::Triangle& triangle : surface.Get().triangles)
        for (const std::uint32_t corner : triangle.corners)
            kinds[corner] |= triangle.kind;
    float sum = 0;
    int count = 0;
    // Both kinds contain kOfFace, so only the two low bits tell them apart.
    for (std::size_t i = 0; i < kinds.size(); ++i)
        if ((kinds[i] & 3) == 3)
        {
            sum += std::abs(getDistance(surface.Get().vertices[i]));
            ++count;
        }
    EXPECT_GT(count, 100) << "corners of the border";
    // Limits the mean distance to 0.09 without a division, so a count of 0 does no harm here and
    // fails as well.
    EXPECT_LT(sum, 0.09f * static_cast<float>(count)) << "sum of their distances from it";
}

/// Where both tools have left the same face, what a nail shows tells hardly where the border is.
TEST(StockSurface, BordersOfKindsHaveNoTeethOnSlopes)
{
    constexpr float kRadius = 20;
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    stock.Initialize(VerifierUtil::qdvInitStockCylinder(kRadius, 50, {1, 0, 0}, {0, 0, 0}), 0, {}, 1, {});
    // Gives all ends the same move, so the moves can't tell where the border is and only findKind
    // does.
    for (qdvListSurface& board : stock.GetSurfaces())
        for (std::size_t i = 0; i < board.GetNailCount(); ++i)
            for (qdvSurfaceElement& end : board.GetNailForChange(i))
                end.data.SetMove(1);
    const auto isBehind = [](const Dual::Vector& place)
    {
        // Shifts the border by up to 2 either way. The phase changes by 7 to 9 from one nail to
        // the next along an axis, so neighbours near the border get kinds that look random.
        const float unevenness = 2 * std::sin(9 * place.x + 7 * place.y + 8 * place.z);
        return place.x + 0.3f * place.y + 0.2f * place.z + unevenness > 25.3f;
    };
    const StockSurface surface(stock, {.findKind = [&](const qdvVertexData&, const Dual::Vector& place)
                                          { return kOfFace + (isBehind(place) ? 1u : 2u); }});
    std::map<std::pair<std::uint32_t, std::uint32_t>, unsigned> kinds; // of the triangles at an edge
    // Sorting the two corners gives both triangles at an edge the same key, though they run
    // through it in opposite directions. An entry starts at 0 and collects the kinds of both.
    for (const auto& [corners, normal, kind] : surface.Get().triangles)
        for (int i = 0; i < 3; ++i)
            kinds[std::minmax(corners[i], corners[(i + 1) % 3])] |= kind;
    float length = 0;
    for (const auto& [ends, kind] : kinds)
        if ((kind & 3) == 3)
            length += Length(surface.Get().vertices[ends.first] - surface.Get().vertices[ends.second]);
    // The plane without unevenness cuts the cylinder in an ellipse with half axes of 20 and 20
    // times the root of 1.13, about 21.3, which is some 130 around. Teeth would lengthen it, and
    // 137 leaves them about 5 percent.
    EXPECT_LT(length, 137) << "length of the border; a straight one has 130";
}

/// Another tool may have finished them.
TEST(StockSurface, ShowsNarrowStripsHoweverThinTheyWereCut)
{
    constexpr float kSpacing = 0.5f;
    for (const int direction : {0, 1, 2})
        for (const auto& [width, depth, ofFace] :
            {std::tuple(3, 0.002f, kOfFace), {10, 0.008f, kOfFace}, {3, 0.4f, kOfFace}, {3, 0.002f, 0u}})
        {
            qdvExtFieldWorkpiece stock;
            stock.Set3Ortho(true);
            stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {25, 25, 25}), 0, {}, kSpacing, {});
            qdvListSurface& board = stock.GetSurfaces()[direction];
            // A side of 25 has 51 nails at this spacing, so 1 to 49 leaves out the outermost ones
            // and the strip ends within the face.
            for (std::int32_t j = 1; j < 50; ++j)
                for (std::int32_t i = 26; i < 26 + width; ++i) // a block ends there
                {
                    qdvNail& nail = board.GetNailForChange(board.GetIndex(i, j));
                    // Moves the entry up and the exit down, so the strip is cut into both opposite
                    // faces.
                    nail.begin()->height += depth;
                    nail.begin()[1].height -= depth;
                    for (qdvSurfaceElement& end : nail)
                        end.data.SetMove(5);
                }
            const Dual::SurfaceKind kind = ofFace + 3;
            // Only the ends in the strip were given a move, so HasMove alone tells it from the
            // rest.
            const StockSurface surface(stock, {.findKind = [&](const qdvVertexData& data, const Dual::Vector&)
                                                  { return data.HasMove() ? kind : ofFace + 2; },
                                                  .isPicture = true});
            // Compares the whole kind, so the strip must keep kOfFace where it has it, and must do
            // without it in the last case.
            EXPECT_GT(std::ranges::count(surface.Get().triangles, kind, &Dual::Triangle::kind), 0)
                << "triangles of a strip " << width << " nails wide and " << depth << " deep, board " << direction
                << (ofFace ? ", of a tool" : "");
        }
}

TEST(StockSurface, ShowsPlanesOnceWhateverBordersThem)
{
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {60, 50, 10}), 0, {}, 0.5f, {});
    for (const float waves : {0.0f, 0.05f, 0.3f})
    {
        // Without waves the sine is 0, so the borders are straight lines where the cosine changes
        // its sign, such as at y = 7.9 and y = 23.6. With waves they bend along x.
        const StockSurface surface(stock, {.findKind = [&](const qdvVertexData&, const Dual::Vector& place) {
            return std::sin(waves * place.x) > std::cos(0.2f * place.y) ? 1u : 2u;
        }});
        double area = 0;
        for (const Dual::Triangle& triangle : surface.Get().triangles)
        {
            const auto getPlace = [&](int i) { return surface.Get().vertices[triangle.corners[i]]; };
            const Dual::Vector cross = Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0));
            // Half the z of the cross product is the triangle's area seen from above. Triangles
            // that face down add 0 instead of being subtracted, so a fold counts its upper layers
            // twice and raises the sum above 3000.
            area += std::max(cross.z, 0.0f) / 2;
        }
        EXPECT_NEAR(area, 60 * 50, 0.1) << "area, which is larger where it folds; waves " << waves;
    }
}

TEST(StockSurface, IsTheSameWithAnyNumberOfThreads)
{
    qdvExtFieldWorkpiece stock;
    FillAtRandom(stock, 7);
    StockSurface surface(stock, {0.01f, 1});
    StockSurface other(stock, {0.01f, 8});
    ReduceSurface(surface.Get(), {0.1f, 0.5f}, 1);
    ReduceSurface(other.Get(), {0.1f, 0.5f}, 8);
    // Compares exactly, without a tolerance. Corners are indices into the vertices, so both lists
    // must also have the same order, whatever thread finishes first.
    EXPECT_EQ(surface.Get().vertices, other.Get().vertices) << "vertices with one thread and with eight";
    EXPECT_EQ(GetCorners(surface), GetCorners(other)) << "triangles with one thread and with eight";
}
} // namespace
