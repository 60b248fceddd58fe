/*
 * Builds two terrains from each of fifty random fields, one for a small box and one for the whole
 * field, and checks that they divide the patches they share in the same way. Each round strews
 * coloured specks over level nails, and both terrains get the same field, tolerance and colour
 * function. The seed is fixed, so a round that fails can be repeated by its number.
 */
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTerrain.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier;
using Roam::qdvROAMTerrain;

/// Specks of another colour far from a part still divide its triangles: those beside small ones must follow. Where they
/// only tell who has finished a face, some become parts of others.
TEST(ROAMTerrain, DividesPartsOfColouredFieldsLikeTheWhole)
{
    constexpr std::int32_t kCount = 8 * Roam::qdvROAMPatchGrid::kPatchSize - 12; // the last patches reach beyond it
    const qdvHeightField2d::Scaling axis{kCount, 1, kCount - 1, 0};
    std::mt19937 random(5);
    const auto pick = [&random](std::int32_t count) { return static_cast<std::int32_t>(random() % count); };
    for (int round = 0; round < 50; ++round)
    {
        SCOPED_TRACE(round);
        qdvHeightField2d field;
        field.Initialize(axis, axis, 0, 10);
        // Heights stay at 10, also in the specks below, so the colour is what differs from nail to
        // nail.
        for (std::size_t nail = 0; nail < field.GetNailCount(); ++nail)
            field.SetNail(nail, 10, {});
        const bool areOfFaces = round % 2 == 0;
        const auto findColour = [=](const qdvVertexData& data, const Dual::Vector&)
        { return (1 + data.moveWord) | (areOfFaces ? kOfFace : 0); };
        for (int speck = 0; speck < (areOfFaces ? 40 : 5); ++speck)
        {
            const GridPoint first{pick(kCount), pick(kCount)};
            // Sizes of 0 to 19 make specks of 1 to 20 nails a side, cut off where the field ends.
            // A later speck overwrites earlier ones.
            const GridPoint size = areOfFaces ? GridPoint{pick(20), pick(20)} : GridPoint{0, 0};
            const std::uint32_t moveWord = 4 * (1 + pick(3));
            for (std::int32_t y = first.y; y <= std::min(first.y + size.y, kCount - 1); ++y)
                for (std::int32_t x = first.x; x <= std::min(first.x + size.x, kCount - 1); ++x)
                    field.SetNail(field.GetIndex(x, y), 10, {.moveWord = moveWord});
        }

        const Dual::Vector low(pick(kCount), pick(kCount), 0);
        const qdvROAMTerrain part(field, 0.1f, 1, {low, low + Dual::Vector(30, 30, 10)}, findColour);
        const qdvROAMTerrain whole(field, 0.1f, 1, {{0, 0, 0}, {kCount, kCount, 10}}, findColour);
        // Only patches that the part has itself can be compared; the whole terrain knows many
        // more.
        for (const std::int32_t patch : part.FindPatches())
            EXPECT_EQ(part.GetDivision(patch, true), whole.GetDivision(patch, true)) << "division of patch " << patch;
    }
}
} // namespace
