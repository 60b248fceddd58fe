#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/qdvInitStockCube.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier;
using Box = qdvWorkpiece::AlignedBox;

std::unique_ptr<qdvFieldWorkpiece> MakeStock(float precision = 0.5f)
{
    auto stock = std::make_unique<qdvFieldWorkpiece>();
    stock->Initialize(VerifierUtil::qdvInitStockCube({0, 0, 10}, {100, 60, 50}), 0, {}, precision, {});
    return stock;
}

TEST(qdvFieldWorkpiece, HoldsABox)
{
    const auto stock = MakeStock();
    EXPECT_EQ(stock->GetNailCountX(), 201);
    EXPECT_EQ(stock->GetNailCountY(), 121);
    EXPECT_FLOAT_EQ(
        stock->GetInitialMaterialVolume(), 240010); // nails on the border stand for half a cell, corners too
    EXPECT_EQ(stock->GetMaterialBox(), qdvWorkpiece::Box({0, 0, 10}, {100, 60, 50}));
}

TEST(qdvFieldWorkpiece, MeasuresWhatChanged)
{
    const auto stock = MakeStock();
    qdvHeightField2d& field = stock->GetHeightField();
    field.SetNail(field.GetIndex(50, 50), 20, {});
    stock->InvalidateRegion({{25, 25, 0}, {25, 25, 0}}, qdvWorkpiece::kInvalidateAll);
    EXPECT_FLOAT_EQ(stock->GetMaterialVolume(), 240005);
}

TEST(qdvFieldWorkpiece, RefusesWhatItCantBuild)
{
    for (const float precision : {0.0f, -1.0f, std::nanf(""), 1e-9f})
        EXPECT_THROW(MakeStock(precision), misc::qdException) << precision;
    qdvFieldWorkpiece stock;
    EXPECT_THROW(
        stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {0, 5, 5}), 0, {}, 1, {}), misc::qdException);
}

/// A region is called free only when no nail of the slice reaches into it, whatever the division.
TEST(qdvFieldWorkpiece, KnowsWhereThereIsNoMaterial)
{
    const auto stock = MakeStock(1);
    qdvHeightField2d& field = stock->GetHeightField();
    std::mt19937 random(3);
    for (std::size_t i = 0; i < field.GetNailCount(); ++i)
        field.SetNail(i, random() % 4 ? -1.0f : static_cast<float>(random() % 40), {});
    stock->InvalidateEverything();

    for (const int slices : {1, 3, 8})
    {
        stock->PrepareForDivisionCount(slices);
        for (int run = 0; run < 300; ++run)
        {
            const qdvFieldInterleaving slice(slices, static_cast<int>(random() % slices));
            const float x = static_cast<float>(random() % 110) - 5;
            const float y = static_cast<float>(random() % 70) - 5;
            const float z = static_cast<float>(random() % 50) + 8;
            const Box box{{x, y, z}, {x + random() % 20, y + random() % 20, z + 3}};
            bool isFree = true;
            for (int j = slice.GetDivisionNumber(); j < field.GetAxisY().count; j += slices)
                for (int i = 0; i < field.GetAxisX().count; ++i)
                    isFree &= !(field.IsFilled(field.GetIndex(i, j)) && i >= box.min.x && i <= box.max.x &&
                                j >= box.min.y && j <= box.max.y && 10 + field.GetHeight(field.GetIndex(i, j)) > z);
            ASSERT_TRUE(isFree || !stock->IsFreeOfMaterial(box, slice))
                << "slice " << slice.GetDivisionNumber() << " of " << slices << ", box from " << x << ' ' << y << ' '
                << z << " to " << box.max.x << ' ' << box.max.y;
        }
    }
    EXPECT_TRUE(stock->IsFreeOfMaterial(Box{{0, 0, 50}, {100, 60, 60}}, {}));
    EXPECT_FALSE(stock->IsFreeOfMaterial(Box{{0, 0, 20}, {100, 60, 60}}, {}));
}
} // namespace
