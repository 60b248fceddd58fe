/*
 * Compares how a terrain built for a small box divides its patches with how one built for the
 * whole field does, over 50 random fields from a fixed seed. The fields are flat at 10 and differ
 * only in the data of up to five nails, which findColour turns into another kind.
 */
#include "qdVerifierCore/src/triangulation/qdvROAMTerrain.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier;
using Roam::qdvROAMTerrain;

/// Specks of another colour far from a part still divide its triangles: those beside small ones must follow.
TEST(ROAMTerrain, DividesPartsOfColouredFieldsLikeTheWhole)
{
    // One nail more than 8 patches have cells, since the last cell needs a nail at its far end
    // too.
    constexpr std::int32_t kCount = 8 * Roam::qdvROAMPatchGrid::kPatchSize + 1;
    const qdvHeightField2d::Scaling axis{kCount, 1, kCount - 1, 0};
    const auto findColour = [](const qdvVertexData& data, const Dual::Vector&)
    { return static_cast<Dual::SurfaceKind>(1 + data.moveWord); };
    std::mt19937 random(5);
    const auto pick = [&random](std::int32_t count) { return static_cast<std::int32_t>(random() % count); };
    for (int round = 0; round < 50; ++round)
    {
        SCOPED_TRACE(round);
        qdvHeightField2d field;
        field.Initialize(axis, axis, 0, 10);
        for (std::size_t nail = 0; nail < field.GetNailCount(); ++nail)
            field.SetNail(nail, 10, {});
        for (int speck = 0; speck < 5; ++speck)
            field.SetNail(field.GetIndex(pick(kCount), pick(kCount)), 10, {.moveWord = 4});

        // The box may reach beyond the field, as its low corner can be any nail.
        const Dual::Vector low(pick(kCount), pick(kCount), 0);
        const qdvROAMTerrain part(field, 0.1f, 1, {low, low + Dual::Vector(30, 30, 10)}, findColour);
        const qdvROAMTerrain whole(field, 0.1f, 1, {{0, 0, 0}, {kCount, kCount, 10}}, findColour);
        for (const std::int32_t patch : part.FindPatches())
            EXPECT_EQ(part.GetDivision(patch), whole.GetDivision(patch)) << patch;
    }
}
} // namespace
