/*
 * Tests a workpiece that stores one height for each nail of an x-y grid, with material from the
 * bottom up to that height. Many tests write heights directly through GetHeightField and then
 * report the place, so that volume and free regions follow. Others compare the answers for slices
 * of the field with those for the whole, or check that impossible stocks are refused. The last one
 * covers cuts that reach the heights only when the stock is flushed.
 */
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include "foundation/qdException.h"
#include "platform/qdMemoryStatus.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdverifiermath/PackFloat25.h"
#include "tests/GetError.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier;
using Box = qdvWorkpiece::Box;

// The bottom lies at z = 10 and heights count from there, so an uncut nail has height 40 and ends
// at z = 50.
std::unique_ptr<qdvFieldWorkpiece> MakeStock(float precision = 0.5f)
{
    auto stock = std::make_unique<qdvFieldWorkpiece>();
    stock->Initialize(VerifierUtil::qdvInitStockCube({0, 0, 10}, {100, 60, 50}), 0, {}, precision, {});
    return stock;
}

TEST(qdvFieldWorkpiece, HoldsABox)
{
    const auto stock = MakeStock();
    // 100 / 0.5 + 1 nails, as the first and last stand right on the sides here.
    EXPECT_EQ(stock->GetNailCountX(), 201);
    EXPECT_EQ(stock->GetNailCountY(), 121);
    EXPECT_FLOAT_EQ(stock->GetInitialMaterialVolume(), 100 * 60 * 40);
    EXPECT_EQ(stock->GetMaterialBox(), qdvWorkpiece::Box({0, 0, 10}, {100, 60, 50}));
}

TEST(qdvFieldWorkpiece, MeasuresWhatChanged)
{
    const auto stock = MakeStock();
    qdvHeightField2d& field = stock->GetHeightField();
    // At a distance of 0.5 this nail stands at x = y = 25. It sinks from 40 to 20 and stands for
    // 0.5 * 0.5 of area, so 5 of 240000 go.
    field.SetNail(field.GetIndex(50, 50), 20, {});
    // The nail was set without the stock's knowledge. A box without extent at its place is enough
    // to have it measured again.
    stock->InvalidateRegion({{25, 25, 0}, {25, 25, 0}});
    EXPECT_FLOAT_EQ(stock->GetMaterialVolume(), 239995);
}

/// Where the stock's space cuts the wedge off, the surface lies level.
TEST(qdvFieldWorkpiece, EndsFlatWhereAnAddedBodyRisesAboveItsSpace)
{
    const auto stock = MakeStock();
    qdvHeightField2d& field = stock->GetHeightField();
    // Without its own material the stock shows the surface of the added wedge alone.
    field.Clear();
    cadcam::FloatMesh wedge = cadcam::MakeBox<float>({0, 0, 10}, {100, 60, 20});
    // Raising two corners makes the top climb from z = 20 at x = 0 to z = 80 at x = 100. At x = 25
    // it is at 35, which is height 25; at x = 75 it would be at 65, but the space ends at 50,
    // which is height 40.
    for (const std::size_t upper : {5, 7})
        wedge.GetPoints()[upper].z = 80;
    // The corners have moved, so the old normals no longer fit the slope, and this test judges by
    // normals.
    wedge.UpdateAllTriangleNormals();
    EXPECT_TRUE(CombineWithMesh(*stock, wedge, MeshBoolean::Unite));
    const auto isLevel = [&](std::int32_t x) { return field.GetVertexData(field.GetIndex(x, 60)).normal.z == 1; };
    EXPECT_FALSE(isLevel(50));
    EXPECT_NEAR(field.GetHeight(field.GetIndex(50, 60)), 25, 0.1);
    EXPECT_TRUE(isLevel(150));
    EXPECT_EQ(field.GetHeight(field.GetIndex(150, 60)), 40);
}

TEST(qdvFieldWorkpiece, RefusesWhatItCantBuild)
{
    for (const float precision : {0.0f, -1.0f, std::nanf(""), 1e-9f})
        EXPECT_THROW(MakeStock(precision), misc::qdException) << precision;
    const float infinity = std::numeric_limits<float>::infinity();
    // One corner lies at the origin, so these are stocks without width or height, and some whose
    // size isn't a finite number.
    for (const cadcam::FloatPoint& corner : std::initializer_list<cadcam::FloatPoint>{
             {0, 5, 5}, {5, 5, 0}, {5, 5, std::nanf("")}, {5, 5, infinity}, {infinity, 5, 5}})
    {
        qdvFieldWorkpiece stock;
        EXPECT_THROW(
            stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, corner), 0, {}, 1, {}), misc::qdException)
            << corner.x << ' ' << corner.z;
    }
}

TEST(qdvHeightField2d, LeavesTheHostAliveWhenTheMemoryIsShort)
{
    constexpr std::int32_t kRowLength = 50000;
    constexpr std::uint64_t kBytesPerRow = kRowLength * 20;
    // Reckons 20 bytes for a nail, so a row takes a million. One row more than fits makes the grid
    // too large for whatever machine runs the test.
    const std::uint64_t rows = platform::GetMemoryStatus().GetTotal() / kBytesPerRow + 1;
    qdvHeightField2d field;
    EXPECT_THROW(field.Initialize({kRowLength, 1, kRowLength, 0}, {static_cast<std::int32_t>(rows), 1, 1, 0}, 0, 1),
        misc::qdException);
    // After the refusal no half-built grid may remain.
    EXPECT_EQ(field.GetNailCount(), 0u);
}

/// A region is called free only when no nail of the slice reaches into it, whatever the division.
TEST(qdvFieldWorkpiece, KnowsWhereThereIsNoMaterial)
{
    const auto stock = MakeStock(1);
    qdvHeightField2d& field = stock->GetHeightField();
    std::mt19937 random(3);
    // Three of four nails are empty, marked by a height of -1; the others reach at most 39, which
    // is z = 49.
    for (std::size_t i = 0; i < field.GetNailCount(); ++i)
        field.SetNail(i, random() % 4 ? -1.0f : static_cast<float>(random() % 40), {});
    stock->InvalidateEverything();

    const Box bounds = stock->ComputeBoundingBox({});
    for (const int slices : {1, 3, 8})
    {
        stock->PrepareForDivisionCount(slices);
        // Slices share the rows out among them, so their boxes together must give that of the
        // whole field.
        Box boundsOfSlices;
        for (int i = 0; i < slices; ++i)
            boundsOfSlices.Extend(stock->ComputeBoundingBox({slices, i}));
        EXPECT_EQ(boundsOfSlices, bounds);

        for (int run = 0; run < 300; ++run)
        {
            const qdvFieldInterleaving slice(slices, static_cast<int>(random() % slices));
            const float x = static_cast<float>(random() % 110) - 5;
            const float y = static_cast<float>(random() % 70) - 5;
            const float z = static_cast<float>(random() % 50) + 8;
            const Box box{{x, y, z}, {x + random() % 20, y + random() % 20, z + 3}};
            bool isFree = true;
            // A slice owns every row that follows its number in steps of the division: number 1 of
            // 3 has rows 1, 4, 7 and so on. With nails 1 apart from 0, indices can be compared
            // with the box directly.
            for (int j = slice.GetDivisionNumber(); j < field.GetAxisY().count; j += slices)
                for (int i = 0; i < field.GetAxisX().count; ++i)
                    isFree &= !(field.IsFilled(field.GetIndex(i, j)) && i >= box.min.x && i <= box.max.x &&
                                j >= box.min.y && j <= box.max.y && 10 + field.GetHeight(field.GetIndex(i, j)) > z);
            // Only a false claim of freedom fails. A free region for which the stock isn't sure
            // may pass.
            ASSERT_TRUE(isFree || !stock->IsFreeOfMaterial(box, slice))
                << "slice " << slice.GetDivisionNumber() << " of " << slices << ", box from " << x << ' ' << y << ' '
                << z << " to " << box.max.x << ' ' << box.max.y;
        }
    }
    EXPECT_TRUE(stock->IsFreeOfMaterial(Box{{0, 0, 50}, {100, 60, 60}}, {}));
    EXPECT_FALSE(stock->IsFreeOfMaterial(Box{{0, 0, 20}, {100, 60, 60}}, {}));
}

TEST(qdvFieldWorkpiece, StandsCylindersAndLaysThemDown)
{
    constexpr float kPi = 3.14159265f;
    qdvFieldWorkpiece upright;
    upright.Initialize(VerifierUtil::qdvInitStockCylinder(20, 30, {0, 0, -1}, {0, 0, 10}), 0, {}, 0.25f, {});
    EXPECT_NEAR(upright.GetMaterialVolume() / (kPi * 400 * 30), 1, 0.002);
    EXPECT_EQ(upright.GetMaterialBox(), qdvWorkpiece::Box({-20, -20, -20}, {20, 20, 10}));

    // What lies below a height field's surface is full: the upper half of the cylinder and the block below it. The
    // space for additions around it stays empty.
    qdvFieldWorkpiece lying;
    lying.Initialize(VerifierUtil::qdvInitStockCylinder(5, 40, {1, 0, 0}, {0, 0, 0}), 0, {}, 0.25f,
        qdvWorkpiece::Box({-10, -8, -5}, {50, 8, 5}));
    // For each unit of length, the half disc adds about 39.3 and the block 50, which makes about
    // 3571 over 40.
    EXPECT_NEAR(lying.GetMaterialVolume() / (40 * (kPi * 25 / 2 + 10 * 5)), 1, 0.025);
    const qdvHeightField2d& field = lying.GetHeightField();
    // The nails start half a distance outside the space, so this one stands at about x = 19.9 and
    // y = -0.125. The surface there lies 4.998 above the axis, and the bottom 5 below it.
    EXPECT_NEAR(field.GetHeight(field.GetIndex(120, 32)), 10, 0.002) << "beside the middle";
    EXPECT_FALSE(field.IsFilled(field.GetIndex(28, 32))) << "3 mm before its end";
}

TEST(qdvFieldWorkpiece, FillsOnlyTheStockWhereMaterialMayBeAddedBesideIt)
{
    qdvFieldWorkpiece stock;
    stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {10, 10, 10}), 0, {}, 1,
        qdvWorkpiece::Box({-5, 0, -5}, {20, 10, 15}));
    // A width of 25 takes nails from -5.5 to 20.5. The sides of the stock then fall midway between
    // nails, so ten nails in each direction give exactly 1000. The space also reaches below the
    // stock, but the material box must not.
    EXPECT_EQ(stock.GetNailCountX(), 27) << "the outermost are half a nail distance outside";
    EXPECT_FLOAT_EQ(stock.GetMaterialVolume(), 1000);
    EXPECT_EQ(stock.GetMaterialBox(), qdvWorkpiece::Box({0, 0, 0}, {10, 10, 10}));
}

TEST(qdvFieldWorkpiece, TakesABoxMeshForTheBox)
{
    const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 10}));
    qdvFieldWorkpiece stock;
    stock.Initialize(VerifierUtil::qdvInitStockMesh(mesh), 0, {}, 1, {});
    EXPECT_FLOAT_EQ(stock.GetMaterialVolume(), 1000);
}

TEST(qdvFieldWorkpiece, AnswersOnlyForSlicesOfItsDivision)
{
    const auto stock = MakeStock(1);
    stock->PrepareForDivisionCount(4);
    const Box whole{{0, 0, 10}, {100, 60, 50}};
    // The boxes are there for a slice and for the whole without being computed first.
    EXPECT_EQ(stock->GetLastComputedBoundingBox({4, 3}), whole);
    EXPECT_EQ(stock->GetLastComputedBoundingBox({}), whole);
    EXPECT_EQ(stock->GetMaterialBoundingBox(whole, {}), whole);
    EXPECT_EQ(GetError(
                  [&] {
                      // The stock is divided by four, so a slice of two can't be matched with what
                      // it keeps and is refused.
                      stock->ComputeBoundingBox({2, 0});
                  }),
        "Verifier::qdvFieldWorkpiece::ComputeBoundingBox: Interleaving division-count mismatch.");

    // The strip has rows 20 to 39. The stock is full, but regions that end at 19.5 or begin at 40
    // count as free, because only the strip is asked.
    const qdvFieldInterleaving strip(4, 1, 20, 40);
    EXPECT_EQ(stock->GetMaterialBoundingBox(whole, strip), (Box{{0, 20, 10}, {100, 40, 50}}));
    EXPECT_TRUE(stock->IsFreeOfMaterial(Box{{0, 0, 10}, {100, 19.5f, 50}}, strip));
    EXPECT_TRUE(stock->IsFreeOfMaterial(Box{{0, 40, 10}, {100, 60, 50}}, strip));
}

TEST(qdvFieldWorkpiece, TellsTheExtentOfItsDeviations)
{
    const auto stock = MakeStock(1);
    EXPECT_EQ(stock->GetDeviationExtent(), std::pair(0.0f, 0.0f));
    const float deviations[] = {-0.5f, 2, 1000}; // the last is more than the stock can have
    for (std::size_t i = 0; i < std::size(deviations); ++i)
    {
        qdvVertexData data;
        // The packed number sits above the lowest seven bits. Those hold something else here, to
        // show that reading the deviation ignores them.
        data.gougeExcess = static_cast<std::int32_t>(PackFloat25(deviations[i]) << 7 | 3);
        stock->GetHeightField().SetVertexData(i, data);
    }
    // The value of 1000 is left out of the extent, or it would be the upper end instead of 2.
    EXPECT_EQ(stock->GetDeviationExtent(), std::pair(-0.5f, 2.0f));
}

/// Lowers the first nails of the first rows when it is flushed.
class DelayedCut : public qdvSolidIntersectorInterface
{
public:
    explicit DelayedCut(qdvHeightField2d& field) : qdvSolidIntersectorInterface({}), m_field(field) {}

    // Does nothing, so that the cut happens in Flush alone.
    qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace>,
        const qdvMoveConstantVertexData&, const IntersectorCallContext&) override
    {
        return {};
    }

    bool Flush() override
    {
        // Writes 15, which is z = 25, into ten nails of each of ten rows, and tells nobody about
        // it.
        for (int j = 0; j < 10; ++j)
            std::ranges::fill(m_field.GetHeights().subspan(m_field.GetIndex(0, j), 10), 15.0f);
        return true;
    }

private:
    // Only a reference, as the field belongs to the stock; it has to be there whenever Flush is
    // called.
    qdvHeightField2d& m_field;
};

TEST(qdvFieldWorkpiece, SeesWhatMovesFinishLater)
{
    const auto stock = MakeStock(1);
    stock->PrepareForDivisionCount(1);
    // Puts the cut where the stock keeps its pending intersectors, so that FlushChanges will come
    // upon it.
    stock->GetHeightField().GetScratch().GetStructures({}).GetOrCreateIntersector({0, 0, {}}, {},
        [&] { return misc::qdAutoPointer<qdvSolidIntersectorInterface>(new DelayedCut(stock->GetHeightField())); });
    // The region is marked while the heights are still the old ones. The stock must remember it
    // until the cut is really made.
    stock->MarkChangedInBox(qdvWorkpiece::Box({-5, -5, 25}, {9.5f, 9.5f, 80}));

    const Box cut{{0, 0, 25}, {9, 9, 50}};
    // The nails still end at z = 50 here. Once flushed they end at 25, where the box begins, and
    // touching doesn't count as material.
    EXPECT_FALSE(stock->IsFreeOfMaterial(cut, {}));
    stock->FlushChanges();
    EXPECT_TRUE(stock->IsFreeOfMaterial(cut, {}));
    // The first nail stands on the side and counts for half a distance, so ten nails cover 9.5 and
    // not 10. The cut takes 25 * 9.5 * 9.5 = 2256.25 off 240000.
    EXPECT_FLOAT_EQ(stock->GetMaterialVolume(), 40 * 6000 - 25 * 9.5f * 9.5f);
}
} // namespace
