/*
 * Cuts a finer part out of a coarse stock and checks that its nails lie on lines of the coarse
 * grid.
 */
#include "qdVerifierCore/src/refine/PartSimulation.h"

#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

/// One nail of the whole stock farther than asked for, and no material beyond that.
TEST(PartSimulation, MakesGridsThatFitToThatOfTheWholeStock)
{
    qdvExtFieldWorkpiece whole;
    whole.Set3Ortho(true);
    whole.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {60, 50, 40}), 0, {}, 1, {});
    const PartSimulation simulation(whole, {}, 0);
    const auto part = simulation.MakeUncut({{15, 15, 0}, {31, 31, 40}}, 4);
    const qdvWorkpiece::Scaling& coarse = whole.GetScaling()[0];
    const qdvWorkpiece::Scaling& fine = part->GetScaling()[0];
    EXPECT_EQ(fine.count, 18 * 4 + 1);
    EXPECT_EQ(fine.start, coarse.GetLine(14));
    EXPECT_NEAR(fine.GetLine(18 * 4), coarse.GetLine(32), 1e-4f);
    EXPECT_NEAR(part->GetMaterialBox().max.x, coarse.GetCoordinate(32), 0.2f);
}
} // namespace
