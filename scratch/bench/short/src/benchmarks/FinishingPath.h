/*
 * Holds what several benchmarks share: the path of the ball mill, the plate it works on, and a run
 * of the bare intersector along that path. Finish takes a board from MakePlate and lowers it, so
 * each measured run needs a new plate. The points are positions of the mill's tip.
 */
#ifndef QD_PASSES
// Can be set on the compiler's command line. Files linked together need the same value, since the
// inline function below depends on it.
#define QD_PASSES 20
#endif
#pragma once

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <cmath>
#include <memory>
#include <vector>

/// A ball mill D6 finishes a waved surface of 100 x 100 mm in 20,000 moves on a grid of 0.1 mm.
namespace benchmarks
{
using Vector = cadcam::qdTPoint3d<float>;

constexpr float kRadius = 3;
constexpr float kSpacing = 0.1f;
// 100 mm at 0.1 mm are 1000 gaps, and one more point closes the far edge.
constexpr int kCells = 1001;

inline const std::vector<std::vector<Vector>>& GetPasses()
{
    // Built once, on the first call; later calls return the same vectors.
    static const auto passes = []
    {
        std::vector<std::vector<Vector>> result(QD_PASSES);
        for (int p = 0; p < QD_PASSES; ++p)
            for (int i = 0; i <= 100; ++i)
            {
                const float x = static_cast<float>(p % 2 ? 100 - i : i);
                // Passes lie 0.5 mm apart: pass 3 runs at y = 1.75, from x = 100 back to 0.
                const float y = 0.25f + p / 2.0f;
                result[p].push_back({x, y, 20 + 3 * std::sin(x / 10) * std::cos(y / 10)});
            }
        return result;
    }();
    return passes;
}

inline std::unique_ptr<Verifier::qdvHeightField2d> MakePlate()
{
    auto board = std::make_unique<Verifier::qdvHeightField2d>();
    board->Initialize({kCells, kSpacing, 100, 0}, {kCells, kSpacing, 100, 0}, 0, 30);
    board->SetAllHeights(30);
    return board;
}

inline void Finish(Verifier::qdvHeightField2d& board)
{
    using namespace Verifier;
    qdvSolidIntersectorOneSide intersector(
        board, {}, {{{0, 0}, {kRadius, kRadius}, {kRadius, 40}}, {{-1, 0, kRadius, 0, kRadius}, {0, 0}}});
    const IntersectorCallContext context{{}, false, qdvNailCallbackCaller({}, NailDirection(2, 0))};
    // Numbers the moves through all passes, so that no two share a number.
    std::int32_t move = 0;
    for (const auto& pass : GetPasses())
        for (std::size_t i = 1; i < pass.size(); ++i)
            intersector.Intersect(
                qdvRevolvedLinearToolTrace(pass[i - 1], {0, 0, 1}, pass[i], {0, 0, 1}), {move++}, context);
    intersector.Flush();
}
} // namespace benchmarks
