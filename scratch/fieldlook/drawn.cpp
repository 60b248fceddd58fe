// drawn: whether a picture drawn after every move ends as one that is drawn once, also moved and with inches
#define main gallery_main
#include "gallery.cpp"
#undef main
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
#include <array>
#include <set>
using Line = std::array<float, 9>;
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    // Kept by group, so that a group drawn again replaces its old triangles and a deleted one
    // vanishes. Otherwise the run drawn often would pile up outdated triangles.
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> all;
    void DeleteGroup(std::uint32_t g) override { all.erase(g); }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTrianglesBasic(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override { all[g].assign(t, t + n); }
    // Describes a triangle by two corners and its first normal, nine floats. The multiset keeps
    // repeated triangles countable and sorted, which the set difference in main needs.
    std::multiset<Line> Get() const
    {
        std::multiset<Line> found;
        for (const auto& [g, ts] : all)
            for (const auto& t : ts)
                found.insert({t.positions[0].x, t.positions[0].y, t.positions[0].z, t.positions[1].x, t.positions[1].y, t.positions[1].z, t.normals[0].x, t.normals[0].y, t.normals[0].z});
        return found;
    }
    // Half the length of the cross product of two edges: edges of 3 and 4 at a right angle give 6.
    double Area() const
    {
        double a = 0;
        for (const auto& [g, ts] : all)
            for (const auto& t : ts)
                a += Length(Cross(t.positions[1] - t.positions[0], t.positions[2] - t.positions[0])) / 2;
        return a;
    }
};
int main()
{
    for (const float unit : {1.f, 1 / 25.4f})
        for (const P o : {P{0, 0, 0}, P{40, -25, 12}, P{3000, -1200, 500}})
        {
            double area = 0;
            std::array<std::multiset<Line>, 2> found;
            // The first run renders only after the last move, the second also after each move,
            // into the same Renderer.
            for (const bool isOften : {false, true})
            {
                Host h;
                Renderer r;
                // Moves the point by the offset first and scales afterwards, so the job has the
                // same shape in both units.
                const auto at = [&](float x, float y, float z) { return (o + P{x, y, z}) * unit; };
                h.Field(0.25f * unit, at(60, 40, 15), at(0, 0, 0));
                const auto draw = [&] { h.Go(); if (isOften) h.e->Render(&r); };
                for (int tool = 0; tool < 3; ++tool)
                {
                    h.Use(tool == 0 ? End(8 * unit) : tool == 1 ? Bull(6 * unit, unit) : Ball(5 * unit), tool);
                    for (int i = 0; i < 12; ++i)
                    {
                        const float x = 12 + 3.f * i, y = 10 + 1.5f * (i % 7) + 4 * tool, z = 11 - 2.f * tool;
                        h.Arc(at(x + 4, y, z), at(x - 4, y, z), at(x, y, z)), draw();
                        h.Cut(at(x - 4, y, z), at(x + 3, y + 9, z - 1)), draw();
                    }
                    // 1440 degrees are four turns, on which the tool sinks by 9, from 15 to 6.
                    h.e->BufferedCircularSweepCut({at(34, 20, 15), {}}, 1440, at(30, 20, 15), {0, 0, 1}, -9 * unit, 0), draw();
                }
                h.Go(), h.e->Render(&r);
                // Dividing twice by the unit brings the area back to square millimetres, so that
                // the printed lines can be compared.
                found[isOften] = r.Get(), area = r.Area() / unit / unit;
            }
            std::vector<Line> other;
            // The floats are compared exactly. A triangle that changed counts twice, once from
            // each run, and 0 means that both pictures are equal.
            std::set_symmetric_difference(found[0].begin(), found[0].end(), found[1].begin(), found[1].end(), std::back_inserter(other));
            std::printf("unit %.4f at %5.0f: area %.2f, %zu triangles, %zu differ\n", unit, o.x, area, found[0].size(), other.size());
        }
}
