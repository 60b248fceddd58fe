/*
 * Supplies sample solids and a way to measure them for several tests. A solid is built from discs,
 * given by radius and height above the tip, and from one wall between neighbouring discs, which is
 * straight or an arc. GetRadius picks the wall at a height and evaluates it.
 */
#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <algorithm>
#include <cmath>
#include <vector>

/// Convex solids of all kinds.
struct Shape
{
    const char* name;
    Verifier::SI::qdvConvexSolid solid;
};

inline std::vector<Shape> MakeShapes()
{
    const double half = std::sqrt(0.5);
    return {
        {"cylinder", {{{3, 0}, {3, 10}}, {{0, 0}}}},
        {"long cylinder", {{{1, 0}, {1, 40}}, {{0, 0}}}},
        {"cone", {{{1, 0}, {4, 3}}, {{-half, -half}}}},
        {"tip", {{{0, 0}, {4, 4}, {4, 9}}, {{-half, -half}, {0, 0}}}},
        {"narrowing", {{{4, 0}, {2, 6}}, {{2 / std::sqrt(40.0), 2 / std::sqrt(40.0)}}}},
        {"ball", {{{0, 0}, {3, 3}, {3, 12}}, {{-1, 0, 3, 0, 3}, {0, 0}}}},
        {"lollipop", {{{0, 0}, {3, 3}, {3 * half, 3 + 3 * half}}, {{-1, 0, 3, 0, 3}, {0, half, 3, 0, 3}}}},
        {"bull nose", {{{3, 0}, {5, 2}, {5, 8}}, {{-1, 0, 2, 3, 2}, {0, 0}}}},
        {"small bull nose", {{{1.2, 0}, {2.4, 1.2}, {2.4, 6.818}}, {{-1, 0, 1.2, 1.2, 1.2}, {0, 0}}}},
        {"barrel", {{{2, 0}, {2, 8}}, {{-0.4, 0.4, 10, 2 - std::sqrt(84.0), 4}}}},
    };
}

/// The radius of a solid at a height above its middle.
inline double GetRadius(const Verifier::SI::qdvConvexSolid& solid, double height)
{
    const auto& discs = solid.GetDiscs();
    std::size_t i = 0;
    // Stops at the last wall even above the top, so the index stays valid.
    while (i + 2 < discs.size() && height > discs[i + 1].height)
        ++i;
    const auto& wall = solid.GetWalls()[i];
    if (wall.IsArc())
    {
        const double above = height - wall.centerHeight;
        return wall.centerDistance + std::sqrt(std::max(wall.arcRadius * wall.arcRadius - above * above, 0.0));
    }
    // Halfway up the cone, at height 0, the share is (0 + 1.5) / 3 = 0.5 and the radius 1 + 0.5 *
    // 3 = 2.5.
    const double share = (height - discs[i].height) / (discs[i + 1].height - discs[i].height);
    return discs[i].radius + share * (discs[i + 1].radius - discs[i].radius);
}
