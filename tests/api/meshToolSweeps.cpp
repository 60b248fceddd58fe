/*
 * Cuts a block with mesh tools along random straight moves and compares the remaining stock with
 * an exact reckoning for boxes. A Shape serves twice: MakeMesh turns it into the tool's mesh, well
 * made or damaged, and Passes tells whether a point comes through its material. For this, points
 * of the stock are brought into the tool's frame, where the tool rests and the points move the
 * opposite way. Points too near to the surface for a sure answer are left out.
 */
#include "meshes/GetTriangles.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

/// What meshes cut, compared with points that boxes pass over: for those it is easy to tell.
namespace
{
using Frame = MATH::Frame<float>;
using Mesh = cadcam::qdTMesh<double>;
using Point = cadcam::qdTPoint3d<double>;

constexpr double kMargin = 0.5; ///< points that near to the surface may be on either side

// Part of the move, with 0 for its start and 1 for its end; it is empty when first is greater than
// last.
struct Interval
{
    double first;
    double last;
};

struct Box
{
    Point low;
    Point high;

    /// When a point is in the box, grown by the margin.
    Interval FindPassage(const Point& start, const Point& way, double margin) const
    {
        // Narrows the move down axis by axis to the time between both faces. For a box from -4 to
        // 4 with margin 0.5, a start at -10 and a way of 20, this axis leaves 5.5 / 20 = 0.275 to
        // 14.5 / 20 = 0.725. A negative margin shrinks the box, which must then be thicker than
        // twice the margin.
        Interval passage{0, 1};
        for (int k = 0; k < 3; ++k)
        {
            const double toLow = low[k] - margin - start[k];
            const double toHigh = high[k] + margin - start[k];
            // Without motion along this axis, division would fail: the point is between the faces
            // all the time or not at all.
            if (std::abs(way[k]) < 1e-9)
            {
                if (toLow > 0 || toHigh < 0)
                    return {1, 0};
                continue;
            }
            // On a negative way the far face comes first, hence the sorting. The list form of
            // minmax returns values; with two arguments it would return references to temporaries.
            const auto [first, last] = std::minmax({toLow / way[k], toHigh / way[k]});
            passage = {std::max(passage.first, first), std::min(passage.last, last)};
        }
        return passage;
    }
};

/// Boxes that may overlap, and a cavity in one of them.
struct Shape
{
    std::vector<Box> boxes;
    std::vector<Box> cavities;

    bool Passes(const Point& start, const Point& way, double margin) const
    {
        return std::ranges::any_of(boxes,
            [&](const Box& box)
            {
                const Interval in = box.FindPassage(start, way, margin);
                return in.first <= in.last && std::ranges::none_of(cavities,
                                                  [&](const Box& cavity)
                                                  {
                                                      // The cavity takes the opposite margin, as a shape
                                                      // that grows has smaller cavities. A point is spared
                                                      // only if one cavity holds it for its whole time in
                                                      // the box; the 1e-9 absorbs rounding where both
                                                      // start or end together.
                                                      const Interval out = cavity.FindPassage(start, way, -margin);
                                                      return out.first < in.first + 1e-9 && out.last > in.last - 1e-9;
                                                  });
            });
    }
};

/// What hosts hand in: meshes that are well made, turned inside out, without shared points and with a hole, or with
/// every triangle twice.
enum class Make
{
    Clean,
    InsideOut,
    Torn,
    Doubled
};

Mesh MakeMesh(const Shape& shape, Make make)
{
    std::vector<Point> points;
    std::vector<cadcam::Corners> triangles;
    const auto add = [&](const Box& box, bool isReversed)
    {
        const Mesh mesh = cadcam::MakeBox(box.low, box.high);
        // A torn mesh loses the first triangle of every box and cavity.
        for (std::size_t i = make == Make::Torn ? 1 : 0; i < mesh.GetTrianglesCount(); ++i)
        {
            const auto first = static_cast<std::uint32_t>(points.size());
            for (int corner = 0; corner < 3; ++corner)
                points.push_back(mesh.GetTriangleVertex(i, corner));
            // Swapping two corners turns a triangle over. Cavities are added the other way round
            // than boxes, so that their faces point into the void.
            triangles.push_back({first, first + (isReversed ? 2 : 1), first + (isReversed ? 1 : 2)});
        }
    };
    for (const Box& box : shape.boxes)
        add(box, make == Make::InsideOut);
    for (const Box& cavity : shape.cavities)
        add(cavity, make != Make::InsideOut);
    if (make == Make::Doubled)
        for (std::size_t i = 0, count = triangles.size(); i < count; ++i)
            triangles.push_back(triangles[i]);
    return cadcam::MakeMesh(points, triangles);
}

const Shape kShapes[] = {{{{{-4, -3, 0}, {4, 3, 8}}}, {}},
    {{{{-6, -2, 0}, {6, 2, 4}}, {{-6, -2, 3}, {-3, 2, 12}}, {{3, -2, 3}, {6, 2, 12}}}, {}}, // a fork
    {{{{-8, -8, 0}, {8, 8, 16}}}, {{{-6, -6, 2}, {6, 6, 14}}}}};

TEST(MeshToolSweeps, TakeWhatTheShapePassesOver)
{
    // The fixed seed repeats the same moves on every run, and braces below evaluate their random
    // numbers from left to right.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> coordinate(0, 30);
    std::uniform_real_distribution<float> inner(0.1f, 29.9f); // faces of the stock may be on either side, too
    std::uniform_real_distribution<float> any(-1, 1);
    for (const Shape& shape : kShapes)
        for (const Make make : {Make::Clean, Make::InsideOut, Make::Torn, Make::Doubled})
            for (int i = 0; i < 4; ++i)
            {
                MillingHost host({0, 0, 0}, {30, 30, 30}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
                const cadcam::qdMeshSolidDefinition<double> solid(MakeMesh(shape, make));
                host.engine->SetTool(GenericToolBuilder().Add(GenericToolBuilder::Part::Flute, solid, 0).Build(), 0);
                Frame start{{coordinate(random), coordinate(random), coordinate(random)},
                    MATH::Quaternion<float>{any(random), any(random), any(random), any(random)}.Normalized()};
                if (i == 0)
                    start.rotation = {};
                // The rotation stays the same along the move; only then do points travel straight
                // lines in the tool's frame.
                Frame end = start;
                end.position += MillingHost::Point{any(random), any(random), any(random)} * 15.0f;
                host.engine->Cut(start, end);

                const cadcam::TriangleTree stock(GetTriangles(*host.engine->GetMesh(nullptr, 0, false)));
                const auto toTool = [&start](const MillingHost::Point& p)
                { return Point(start.rotation.Conjugated().Rotate(p)); };
                const Point way = toTool(start.position - end.position);
                int wrong = 0;
                for (int k = 0; k < 3000; ++k)
                {
                    const MillingHost::Point place{inner(random), inner(random), inner(random)};
                    const Point seen = toTool(place - start.position);
                    // The shrunk shape says what is surely cut, the grown one what is surely
                    // spared. Where they disagree, the point is skipped; otherwise it is wrong to
                    // be in the stock after being cut, or missing from it when spared.
                    const bool isCut = shape.Passes(seen, way, -kMargin);
                    if (isCut == shape.Passes(seen, way, kMargin))
                        wrong += stock.IsInside(cadcam::TriangleTree::ExactPoint(place), {2, 0, 1}) == isCut;
                }
                EXPECT_EQ(wrong, 0) << "shape " << &shape - kShapes << ", make " << static_cast<int>(make) << ", move "
                                    << i;
            }
}
} // namespace
