#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/simulation/qdvNailSetParameters.h"
#include "qdVerifierUtil/src/qdvInitStockCube.h"
#include "qdVerifierUtil/src/qdvInitStockCylinder.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace
{
using namespace Verifier;
using Box = qdvWorkpiece::AlignedBox;
using Point = qdvWorkpiece::Point;

std::unique_ptr<qdvExtFieldWorkpiece> MakeStock(
    const VerifierUtil::qdvInitStockGeometry& geometry, float precision, bool threeDirections = true)
{
    auto stock = std::make_unique<qdvExtFieldWorkpiece>();
    stock->Set3Ortho(threeDirections);
    stock->Initialize(geometry, 0, {}, precision, {});
    return stock;
}

std::unique_ptr<qdvExtFieldWorkpiece> MakeBox(const Point& low, const Point& high, float precision)
{
    return MakeStock(VerifierUtil::qdvInitStockCube(low, high), precision);
}

TEST(qdvExtFieldWorkpiece, HoldsABox)
{
    const auto stock = MakeBox({0, 0, 0}, {60, 60, 40}, 0.5f);
    EXPECT_NEAR(stock->GetInitialMaterialVolume(), 142002.3, 0.1);
    EXPECT_NEAR(MakeBox({-30, -30, 10}, {30, 30, 20}, 0.5f)->GetInitialMaterialVolume(), 34846.6, 0.1);

    const qdvWorkpiece::Box box = stock->GetMaterialBox();
    EXPECT_LT(Length(box.GetMinimum()), 1e-5f);
    EXPECT_LT(Length(box.GetMaximum() - Point{60, 60, 40}), 1e-5f);
}
} // namespace
