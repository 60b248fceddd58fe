/*
 * Counts the positions of a cut at which a chamfer mill's groove shows rising lines in its round
 * end. For each of three depths, main moves the cut along x in small steps, and each step mills a
 * new block with two cuts that meet at y = 5. The block is rendered into Renderer, which keeps
 * triangles and lines by group and measures the lines in a region behind that corner. A position
 * where they have any height counts as bad, and the counts are printed for each depth and in
 * total.
 */
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/mills/qdChamferMill.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
namespace
{
using VerifierUtil::qdvRenderLine;
using VerifierUtil::qdvRenderTriangle;

class Renderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    // The same group number is used in both maps, so both have to let it go.
    void DeleteGroup(std::uint32_t group) override
    {
        triangles.erase(group);
        lines.erase(group);
    }
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        triangles[group].assign(all, all + count);
    }
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override
    {
        lines[group].assign(all, all + count);
    }

    /// The length of the lines in the region, as far as they run in the direction.
    template <class IsInside>
    float MeasureLines(const MillingHost::Point& direction, const IsInside& isInside) const
    {
        // A line counts fully or not at all, by its middle. Only its share along the direction is
        // added, whichever way it runs: with the direction (0, 0, 1), a line from z 2.2 to 2.7
        // adds 0.5 and a level one 0.
        float length = 0;
        for (const auto& [group, all] : lines)
            for (const qdvRenderLine& line : all)
                if (isInside((line.start + line.end) / 2))
                    length += std::abs(Dot(line.end - line.start, direction));
        return length;
    }
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> triangles;
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
}

int main(int, char** a)
{
    constexpr auto kMetric = MillingHost::kMetric;
    int all = 0, n = 0;
    // With FROM the range is 0.01 wide, less than one step of 0.05, so just that position is
    // tried. Without it the positions run from 18.8 to 20.2.
    const float from = std::getenv("FROM") ? std::atof(std::getenv("FROM")) : 18.8f; const float steps[] = {from, std::getenv("FROM") ? from + 0.01f : 20.2f};
    const float angle = 60; for (const float depth : {0.7f, 0.5f, 0.9f})
    { int bad = 0; n = 0; std::string where;
    for (float x = steps[0]; x < steps[1]; x += 0.05f, ++n)
    {
        MillingHost host({0, 0, 0}, {26, 8, 3}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), angle, 4, cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric), 0);
        host.engine->Cut(host.At(x, 2, 3 - depth), host.At(x, 5, 3 - depth));
        // The second cut leaves the corner backwards and aslant, so the round wall beyond y = 5 is
        // left by the tool's stay at the corner.
        host.engine->Cut(host.At(x, 5, 3 - depth), host.At(x - 1.2f, 2.7f, 3 - depth));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Leaves out the floor of the groove and the upper edge, where lines are expected. At
        // depth 0.7 the floor is at 2.3, and the region runs from 2.5 to 2.95.
        const auto isInEnd = [&](const auto& p) { return p.y > 5.1f && p.z > 3.2f - depth && p.z < 2.95f; };
        // Prints x and y relative to the corner of the cut, so that lines from different positions
        // can be compared directly.
        if (std::getenv("ONE")) for (auto& [g, ls] : renderer.lines) for (auto& l : ls) if (auto m = (l.start + l.end) / 2; isInEnd(m) && std::abs(l.end.z - l.start.z) > 0) std::printf("  %.3f: %.3f %.3f %.3f - %.3f %.3f %.3f\n", x, l.start.x - x, l.start.y - 5, l.start.z, l.end.x - x, l.end.y - 5, l.end.z);
        if (const float l = renderer.MeasureLines({0, 0, 1}, isInEnd); l > 0) ++bad, where += " " + std::to_string(x).substr(0, 6);
    }
    std::printf("angle %g depth %g: %d of %d%s\n", angle, depth, bad, n, a[1] ? where.c_str() : ""); all += bad; }
    std::printf("%d\n", all);
}
