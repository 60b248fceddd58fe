/*
 * Turns outlines into strokes and checks which of them DropCrowded leaves. Slopes of many fine
 * steps lose their inner strokes, while wide steps and small shapes keep all of theirs.
 */
#include "qdVerifierCore/src/rendering/DropCrowded.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Point = PictureEdges::Point;

/// The strokes along a surface with this outline in X and Z, from left to right, with material below it.
PictureEdges::Strokes MakeStrokes(const std::vector<Point>& outline)
{
    PictureEdges::Strokes strokes;
    // A stroke needs a face on both sides, so the first and last point get none: n points make n -
    // 2 strokes.
    for (std::size_t i = 1; i + 1 < outline.size(); ++i)
    {
        const Point before = Normalized(outline[i] - outline[i - 1]);
        const Point after = Normalized(outline[i + 1] - outline[i]);
        // Turns the way by a quarter to point out of the material: (1, 0, 0) gives (0, 0, 2). The
        // flag of the stroke is true where the outline bends towards that side, as at the foot of
        // a step, and false at its top edge.
        const auto getFace = [](const Point& way) { return Point(-way.z, 0, way.x) * 2.0f; };
        strokes.push_back({{outline[i], outline[i] + Point(0, 10, 0)}, 10, 1, Dot(getFace(before), after) > 0,
            {getFace(before), getFace(after)}});
    }
    return strokes;
}

/// Or slopes that were milled level by level would be black.
TEST(DropCrowded, LeavesOnlyTheOuterStepsOfAFineSlope)
{
    const auto makeSlope = [](float step)
    {
        std::vector<Point> outline{{-9, 0, 0}};
        // Each step adds its top and its foot, so 6 steps make 12 strokes. Those left over are 0
        // and 1 of the first step and 10 and 11 of the last.
        for (float i = 0; i < 6; ++i)
            outline.insert(outline.end(), {{i * step, 0, -i * step}, {i * step, 0, -(i + 1) * step}});
        outline.push_back({30, 0, -6 * step});
        return MakeStrokes(outline);
    };
    PictureEdges::Strokes fine = makeSlope(0.5f);
    const PictureEdges::Strokes all = fine;
    const PictureEdges::Strokes lower(fine.begin() + 6, fine.end());
    DropCrowded(fine, {}, 1);
    ASSERT_EQ(fine.size(), 4);
    for (const auto& [left, whole] : {std::pair(0, 0), {1, 1}, {2, 10}, {3, 11}})
        EXPECT_EQ(fine[left].edge, all[whole].edge);

    // The upper half ends where the lower one goes on, so only its outer two strokes stay. Without
    // the lower strokes its last step would look like an end of the slope.
    PictureEdges::Strokes upper(all.begin(), all.begin() + 6);
    DropCrowded(upper, lower, 1);
    EXPECT_EQ(upper.size(), 2) << "where another piece of the picture goes on";

    PictureEdges::Strokes wide = makeSlope(3);
    DropCrowded(wide, {}, 1);
    EXPECT_EQ(wide.size(), all.size()) << "steps that can be seen";
}

TEST(DropCrowded, KeepsSmallShapes)
{
    const std::vector<std::vector<Point>> outlines{
        {{-9, 0, 0}, {0, 0, 0}, {0, 0, -1}, {1, 0, -1}, {1, 0, 0}, {9, 0, 0}},     // slot
        {{-9, 0, 0}, {0, 0, 0}, {0, 0, 1}, {0.5f, 0, 1}, {0.5f, 0, 0}, {9, 0, 0}}, // rib
        {{-9, 0, 0}, {0, 0, 0}, {1, 0, -0.3f}, {2, 0, 0}, {2.5f, 0, 0}, {3.5f, 0, -0.3f}, {4.5f, 0, 0},
            {9, 0, 0}},                                           // engraved lines side by side
        {{-9, 0, 0}, {0, 0, 0}, {0.7f, 0, -0.7f}, {0.7f, 0, -9}}, // chamfer
        {{-9, 0, 0}, {0, 0, 0}, {0, 0, -3}, {1, 0, -3}, {1, 0, 0}, {2, 0, 0}, {2, 0, -3}, {3, 0, -3}, {3, 0, 0},
            {4, 0, 0}, {4, 0, -3}, {5, 0, -3}, {5, 0, 0}, {9, 0, 0}}, // slots side by side
    };
    for (const std::vector<Point>& outline : outlines)
    {
        PictureEdges::Strokes strokes = MakeStrokes(outline);
        DropCrowded(strokes, {}, 1);
        // All strokes stay, 4 for the 6 points of the slot. The sides of the rib are only 0.5
        // apart, as close as the steps of the fine slope, so distance alone must not decide.
        EXPECT_EQ(strokes.size(), outline.size() - 2) << "outline " << &outline - outlines.data();
    }
}
} // namespace
