/*
 * Tests a workpiece that keeps its material as nails on up to three boards, one for each
 * direction, where a nail lists entry and exit heights in turn. Helpers build stocks and cut balls
 * straight into the nails, then report the changed box to the stock. Volumes, bounding boxes and
 * answers about free regions are compared with formulas or with a scan of the nails. Other tests
 * cover the history of changes, the workspace and memory use. The last ones check how
 * MakeExtFieldAxes places the nails, partly under debug settings that a guard object puts back.
 */
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "settings/qdDebugSettings.h"
#include "tests/GetError.h"
#include "tests/qdVerifierCore/src/workpiece/MeasureBoard.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace
{
using namespace Verifier;
using Box = qdvWorkpiece::Box;
using Point = qdvWorkpiece::Point;
using Scaling = qdvWorkpiece::Scaling;
using Stock = std::unique_ptr<qdvExtFieldWorkpiece>;

// Set3Ortho has to come before Initialize, which creates nails only for the directions wanted by
// then. The empty box in the middle is the workspace and clips nothing.
Stock MakeStock(const VerifierUtil::qdvInitStockGeometry& geometry, float precision, bool threeDirections = true)
{
    auto stock = std::make_unique<qdvExtFieldWorkpiece>();
    stock->Set3Ortho(threeDirections);
    stock->Initialize(geometry, 0, {}, precision, {});
    return stock;
}

Stock MakeBox(const Point& low, const Point& high, float precision)
{
    return MakeStock(VerifierUtil::qdvInitStockCube(low, high), precision);
}

// Takes the ball out of every board separately, since each holds the whole stock on its own. A
// board left out would disagree with the others about volume and free space.
void CutBall(qdvExtFieldWorkpiece& stock, const Point& center, float radius)
{
    for (qdvListSurface& board : stock.GetSurfaces())
    {
        // Brings the center into the board's own directions. Nail heights count from the board's
        // base, so that is taken off as well.
        const Point middle = util::ToNewZ(board.GetDirection(), center) - Point{0, 0, board.GetBase()};
        for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            {
                const float x = board.GetFirstAxis().GetCoordinate(i) - middle.x;
                const float y = board.GetSecondAxis().GetCoordinate(j) - middle.y;
                // Half the chord of the nail through the ball, squared. With radius 13 and a nail
                // 3 and 4 beside the center, 169 - 9 - 16 = 144, so the cut reaches 12 to either
                // side. Zero or less means that the nail touches the ball at most.
                const float square = radius * radius - x * x - y * y;
                if (square > 0)
                    NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(i, j)), middle.z - std::sqrt(square),
                        middle.z + std::sqrt(square));
            }
    }
    // The nails were changed without the stock's knowledge, so it has to be told the box around
    // the ball before it answers anything else.
    const Point reach{radius, radius, radius};
    stock.MarkChangedInBox({center - reach, center + reach});
}

/// When memory runs out while they are divided among threads.
TEST(qdvExtFieldWorkpiece, FinishesMovesAlsoWhileItsBoardsAreDividedDifferently)
{
    const Stock stock = MakeBox({0, 0, 0}, {10, 10, 10}, 1);
    stock->PrepareForDivisionCount(3);
    // Only the first board goes back to one part while the stock has prepared for three.
    // FinishMove must cope with boards that disagree; the test asks no more than that nothing is
    // thrown.
    stock->GetSurfaces().front().PrepareForDivisionCount(1);
    stock->FinishMove();
    stock->PrepareForDivisionCount(3);
    stock->FinishMove();
}

TEST(qdvExtFieldWorkpiece, HoldsABox)
{
    const struct
    {
        Point low, high;
        float precision;
        float volume;
    } cases[] = {{{0, 0, 0}, {60, 60, 40}, 0.5f, 144000}, {{-7, 2, 10}, {6, 12, 15}, 2, 650}};
    // The second stock measures 13 by 10 by 5, which makes 650. Its nail distance of 2 divides
    // neither 13 nor 5, so volume and box must come out right without nails that fit the sides.
    for (const auto& c : cases)
    {
        const Stock stock = MakeBox(c.low, c.high, c.precision);
        EXPECT_FLOAT_EQ(stock->GetInitialMaterialVolume(), c.volume);
        const qdvWorkpiece::Box box = stock->GetMaterialBox();
        EXPECT_LT(Length(box.min - c.low), 1e-5f);
        EXPECT_LT(Length(box.max - c.high), 1e-5f);
    }
}

TEST(qdvExtFieldWorkpiece, AllBoardsSeeTheSameCuts)
{
    const Stock stock = MakeBox({-20, 100, 7}, {20, 130, 57}, 0.4f);
    std::array<float, 3> before;
    // Every board is measured alone before and after the cut, because a mistake in one direction
    // could hide in a common volume.
    for (qdvListSurface& board : stock->GetSurfaces())
        before[board.GetDirection()] = MeasureBoard(board, stock->GetNailVolumes());

    constexpr float kRadius = 12;
    // The ball spans -9 to 15, 102 to 126 and 18 to 42, wholly within the stock, so its full
    // volume of about 7238 must vanish. The tolerance is about 14.5.
    CutBall(*stock, {3, 114, 30}, kRadius);
    const float ball = 4 * std::numbers::pi_v<float> / 3 * kRadius * kRadius * kRadius;
    for (qdvListSurface& board : stock->GetSurfaces())
        EXPECT_NEAR(before[board.GetDirection()] - MeasureBoard(board, stock->GetNailVolumes()), ball, 0.002f * ball)
            << board.GetDirection();
    EXPECT_NEAR(stock->GetInitialMaterialVolume() - stock->GetMaterialVolume(), ball, 0.002f * ball);
}

TEST(qdvExtFieldWorkpiece, StandsCylindersAndLaysThemDown)
{
    const double volume = std::numbers::pi * 10 * 10 * 30;
    // One cylinder stands, one lies along y, one points backwards along x and one is slanted with
    // an axis that isn't of unit length. The volume of about 9425 must be the same for all.
    for (const Point& axis : {Point{0, 0, 1}, Point{0, 1, 0}, Point{-1, 0, 0}, Point{1, 2, 3}})
    {
        const Stock stock = MakeStock(VerifierUtil::qdvInitStockCylinder(10, 30, axis, {5, 6, 7}), 0.25f);
        for (qdvListSurface& board : stock->GetSurfaces())
            EXPECT_NEAR(MeasureBoard(board, stock->GetNailVolumes()), volume, 0.015 * volume)
                << "axis " << axis.x << " " << axis.y << " " << axis.z;
    }
}

/// Compares with a look at every nail, of the whole stock or of a strip of one board. Regions called free are free,
/// boxes hold all material, and neither is much too careful.
TEST(qdvExtFieldWorkpiece, KnowsWhereThereIsNoMaterial)
{
    const Stock stock = MakeBox({0, 0, 10}, {50, 40, 40}, 1);
    std::mt19937 random(5);
    const auto number = [&random](float from, float to)
    { return std::uniform_real_distribution<float>(from, to)(random); };
    for (int ball = 0; ball < 12; ++ball)
        CutBall(*stock, {number(0, 50), number(0, 40), number(10, 40)}, number(4, 14));

    int freeRegions = 0;
    int regionsCalledFree = 0;
    for (const int slices : {1, 8})
    {
        stock->PrepareForDivisionCount(slices);
        for (int run = 0; run < 300; ++run)
        {
            const auto first = static_cast<std::int32_t>(random() % 4 * 10);
            // With one slice the whole stock is asked. Otherwise the slice is a strip of 20 rows,
            // from row 0, 10, 20 or 30, on one random board.
            const qdvFieldInterleaving slice =
                slices == 1 ? qdvFieldInterleaving() : qdvFieldInterleaving(slices, 0, first, first + 20, random() % 3);
            const Point corner{number(-5, 50), number(-5, 40), number(5, 40)};
            const Box region{corner, corner + Point{number(0, 12), number(0, 12), number(0, 12)}};

            Box material;
            Box bounds;
            for (const qdvListSurface& board : stock->GetSurfaces())
            {
                const bool isInSlice = slice.HasBoard(board.GetDirection());
                // An end of 0 skips a board that isn't in the slice. Elsewhere the strip may run
                // past the last row and is cut there.
                const std::int32_t end = isInSlice ? std::min(slice.GetEndRow(), board.GetSecondAxis().count) : 0;
                for (std::int32_t j = slice.GetFirstRow(); j < end; ++j)
                    for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                    {
                        const qdvNail& nail = board.GetNail(i, j);
                        for (std::size_t k = 0; k < nail.size(); k += 2)
                        {
                            const float x = board.GetFirstAxis().GetCoordinate(i);
                            const float y = board.GetSecondAxis().GetCoordinate(j);
                            // A piece of nail becomes a box without width, turned from the board's
                            // directions into those of the stock.
                            Box stretch = board.ToStock({{x, y, nail[k].height}, {x, y, nail[k + 1].height}});
                            // The bounds need the whole piece, so they are extended before the
                            // intersection shortens it in place.
                            bounds.Extend(stretch);
                            stretch.Intersect(region);
                            if (stretch.IsValid())
                                material.Extend(stretch);
                        }
                    }
            }

            const bool isFree = stock->IsFreeOfMaterial(region, slice);
            // Counts what is really free, while the next counter holds what the stock calls free.
            // Their ratio shows in the end how careful the stock is.
            freeRegions += !material.IsValid();
            regionsCalledFree += isFree;
            constexpr float kAside = 0.01f; // nails stand a little beside their grid lines
            const Box found = stock->GetMaterialBoundingBox(region, slice).Grown(kAside);
            // Only a region with material is checked strictly. Where the scan finds none, the
            // stock may still answer that it isn't sure to be free.
            if (material.IsValid())
            {
                ASSERT_FALSE(isFree);
                ASSERT_TRUE(found.Contains(material.min) && found.Contains(material.max));
            }
            const Box all = stock->ComputeBoundingBox(slice);
            EXPECT_LT(Length(all.min - bounds.min) + Length(all.max - bounds.max), 2 * kAside);
        }
    }
    // At least about a third of the free regions must be recognized, or the answers would be right
    // but useless.
    EXPECT_GT(regionsCalledFree, freeRegions / 3);
}

TEST(qdvExtFieldWorkpiece, TellsWhereItHasChangedHoweverLongAgo)
{
    constexpr int kCount = 1000;
    const Stock stock = MakeBox({0, 0, 0}, {100, 100, 10}, 1);
    std::vector<Box> changes;
    for (int i = 0; i < kCount; ++i) // three times round
    {
        const float angle = static_cast<float>(6 * std::numbers::pi) * static_cast<float>(i) / kCount;
        // The changes go round a circle of radius 40 and reach 2 to each side, so they stay well
        // away from the square of 40 to 60 in the middle. Boxes told may be merged ones, but not
        // so coarsely that they cover that square.
        const Point middle{50 + 40 * std::cos(angle), 50 + 40 * std::sin(angle), 9};
        changes.push_back({middle - Point{2, 2, 1}, middle + Point{2, 2, 1}});
        stock->MarkChangedInBox(changes.back());
    }
    const Box untouched{{40, 40, 0}, {60, 60, 10}};
    for (const int count : {0, 1, 50, 300, kCount})
    {
        // Subtracting from the current count asks for that many latest changes. This relies on
        // each mark raising the count by one; a count of 0 asks for nothing.
        const std::vector<Box> told = stock->GetChangesSince(stock->GetChangeCount() - count);
        EXPECT_EQ(told.empty(), count == 0);
        for (const Box& place : told)
            EXPECT_FALSE(place.Overlaps(untouched)) << count;
        // Being told too much is fine, but the center of every change in question must lie in some
        // box.
        for (int i = kCount - count; i < kCount; ++i)
            EXPECT_TRUE(
                std::ranges::any_of(told, [&](const Box& place) { return place.Contains(changes[i].GetCenter()); }))
                << i;
    }
}

TEST(qdvExtFieldWorkpiece, KnowsTheCoreThatNoChangeHasReached)
{
    const Stock stock = MakeBox({-50, -50, -50}, {50, 50, 50}, 1);
    const std::uint64_t start = stock->GetChangeCount();
    const auto getCore = [&](std::uint64_t since) { return stock->GetSpaceChangedSince(since).coreRadius; };
    const Box ring{{-40, -40, 0}, {40, 40, 5}};
    // Both changes keep away from axis 2, by 20 and by 30. Since the start the smaller radius
    // counts, which gives 20 - 1 = 19; since the first change only the second matters, which gives
    // 29.
    stock->MarkChanged({ring, 2, 20});
    stock->MarkChanged({ring, 2, 30});
    EXPECT_EQ(stock->GetSpaceChangedSince(start).coreAxis, 2);
    EXPECT_FLOAT_EQ(getCore(start), 20 - stock->GetPrecision()); // changes reach up to the next nails
    EXPECT_FLOAT_EQ(getCore(start + 1), 30 - stock->GetPrecision());
    // A change around another axis leaves no common core with the earlier ones, yet asked about
    // alone it still has its own of 29.
    stock->MarkChanged({ring, 0, 30});
    EXPECT_LE(getCore(start), 0);
    EXPECT_FLOAT_EQ(getCore(start + 2), 30 - stock->GetPrecision());
    // A plain box says nothing about a core, so none remains from here on, even where the change
    // before had one.
    stock->MarkChangedInBox(ring);
    EXPECT_LE(getCore(start + 2), 0);
}

TEST(qdvExtFieldWorkpiece, HasOnlyTheBoardsThatItNeeds)
{
    const Stock stock = MakeStock(VerifierUtil::qdvInitStockCube({0, 0, 0}, {30, 20, 10}), 1, false);
    EXPECT_EQ(stock->GetRepresentation(), VerifierUtil::QDV_FM_EXTFIELD);
    EXPECT_EQ(stock->GetSurface(0).GetNailCount(), 0u);
    EXPECT_EQ(stock->GetSurface(1).GetNailCount(), 0u);
    // With nails along z alone there are no rows to place along z, so that scaling stays at its
    // default.
    EXPECT_EQ(stock->GetScaling()[2], Scaling());
    EXPECT_FLOAT_EQ(stock->GetMaterialVolume(), MeasureBoard(stock->GetSurface(2), stock->GetNailVolumes()));
    EXPECT_EQ(
        GetError([&] { stock->GetSurface(3); }), "Verifier::qdvExtFieldWorkpiece::GetSurface: Unknown nail direction!");
    EXPECT_EQ(GetError([] { qdvExtFieldWorkpiece().GetScaling(); }),
        "Can't return field-scaling for non-initialized workpiece!");
}

TEST(qdvExtFieldWorkpiece, KeepsToItsWorkspace)
{
    qdvExtFieldWorkpiece stock;
    stock.Set3Ortho(true);
    const VerifierUtil::qdvInitStockCube cube({0, 0, 0}, {30, 20, 10});
    stock.Initialize(cube, 0, {{10, 5, 5}, {50, 50, 50}}, 0.5f, {});
    // Stock and workspace share 10 to 30, 5 to 20 and 5 to 10, hence 20 * 15 * 5 = 1500.
    EXPECT_NEAR(stock.GetMaterialVolume(), 20 * 15 * 5, 0.1 * 20 * 15 * 5);
    const qdvWorkpiece::Box box = stock.GetMaterialBox();
    EXPECT_LT(Length(box.min - Point{10, 5, 5}), 1e-5f);

    // Without a workspace, clipping must take nothing more away, and what was clipped before
    // doesn't come back.
    stock.ResetWorkspace();
    stock.ClipToWorkspace();
    EXPECT_EQ(stock.GetMaterialBox(), box);
}

TEST(qdvExtFieldWorkpiece, TakesSixteenBytesForANailUntilItIsCut)
{
    const Stock stock = MakeBox({0, 0, 0}, {100, 100, 100}, 0.2f);
    std::size_t nails = 0;
    for (const qdvListSurface& board : stock->GetSurfaces())
        nails += board.GetNailCount();
    EXPECT_GT(nails, 3 * 500 * 500u);
    // At least 750000 nails share everything else the stock stores, which leaves a tenth of a byte
    // for each beyond its own 16.
    EXPECT_LT(static_cast<double>(stock->GetMemorySize()) / nails, 16.1);
}

// Holds a debug setting for as long as the object lives. The destructor writes the given standard
// and not the value found before, so the caller has to pass the right one. It needs a name where
// it is used, as a temporary would end at once.
class Settings
{
public:
    Settings(const wchar_t* name, const wchar_t* value, const wchar_t* standard) : m_name(name), m_standard(standard)
    {
        qdDebugSettings::SetValue(name, value);
    }
    ~Settings() { qdDebugSettings::SetValue(m_name, m_standard); }

private:
    // Only pointers are kept, so both strings must outlive the object, as literals do.
    const wchar_t* m_name;
    const wchar_t* m_standard;
};

TEST(ExtFieldAxes, NoNailLiesOnASide)
{
    const Scaling x = MakeExtFieldAxes({{0, 0, 0}, {10, 10, 10}}, 1, false)[0];
    EXPECT_EQ(x.count, 11);
    // Eleven nails span 10.287 rather than 10, so they stand about 1.029 apart and the outer ones
    // lie beside the stock.
    EXPECT_FLOAT_EQ(x.start, -0.143497f);
    EXPECT_FLOAT_EQ(x.GetLine(x.count - 1), 10.143497f);
    EXPECT_EQ(MakeExtFieldAxes({{0, 0, 0}, {10, 10, 1}}, 3, false)[2].count, 3) << "thin sides get more nails";

    // Snapping puts the second nail and the last but one barely inside the sides and adds one more
    // beyond each, which makes 13.
    const Scaling snapped = MakeExtFieldAxes({{0, 0, 0}, {10, 10, 10}}, 1, true)[0];
    EXPECT_EQ(snapped.count, 13);
    EXPECT_GT(snapped.GetLine(1), 0);
    EXPECT_LT(snapped.GetLine(1), 0.01f);
    EXPECT_GT(snapped.GetLine(11), 9.99f);
    EXPECT_LT(snapped.GetCoordinate(11), 10) << "or the stock lacks a row";
    EXPECT_GT(snapped.GetLine(12), 10);

    // Comes last because the setting holds until the test ends, and the numbers above are those of
    // the standard.
    const Settings central(L"HasCentralNail", L"1", L"0");
    EXPECT_FLOAT_EQ(MakeExtFieldAxes({{0, 0, 0}, {10, 10, 10}}, 1, false)[0].GetLine(5), 5);
}

TEST(ExtFieldAxes, TubesMayHaveFewerNailsAlongThem)
{
    const Settings coarse(L"CoarseFactorTubeWorkpiece", L"3", L"1");
    const auto tube = MakeExtFieldAxes({{0, 0, 0}, {100, 10, 10}}, 1, false);
    // Three times the distance along the tube gives 34 nails for 100, while the sides of 10 keep
    // 11. A length of 15 is too short for a tube and gets its full 16.
    EXPECT_EQ(tube[0].count, 34);
    EXPECT_EQ(tube[1].count, 11);
    EXPECT_EQ(MakeExtFieldAxes({{0, 0, 0}, {15, 10, 10}}, 1, false)[0].count, 16);
}

TEST(ExtFieldAxes, RefuseWhatCantBeBuilt)
{
    const std::string tooThin = "Verifier::qdvExtFieldWorkpiece::InitializeSaveWorld: Too thin stock!";
    const auto getError = [](const Point& size, float precision) {
        return GetError([&] { MakeExtFieldAxes({{0, 0, 0}, size}, precision, false); });
    };
    EXPECT_EQ(getError({100, 100, 0.005f}, 1), tooThin);
    EXPECT_EQ(getError({100, 100, 0.02f}, 1), "nothing thrown");
    EXPECT_EQ(getError({0, 0, 0}, 1), tooThin);
    // None of these gives a usable number of nails: the last would need ten billion along a side,
    // the others no sensible count at all.
    for (const float precision : {0.0f, -1.0f, std::nanf(""), 1e-9f})
        EXPECT_TRUE(getError({10, 10, 10}, precision).starts_with("Impossible to create")) << precision;
}
} // namespace
