/*
 * Cuts a short slot with a chamfer mill into a fresh block, for several depths, directions and end
 * points, and looks for upright lines at the slot's end. The renderer keeps what the engine hands
 * it, and main measures the lines in a small region around the end. Any length there counts the
 * case as bad, and one summary is printed for each depth.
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
    void DeleteGroup(std::uint32_t group) override
    {
        triangles.erase(group);
        lines.erase(group);
    }
    void UpdateTriangles(std::uint32_t group, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        // Replaces what the group had, so after several updates only the latest state is measured.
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
        float length = 0;
        // A line belongs to the region by its middle alone. The direction must have length 1, or
        // the result is scaled by it.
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
    for (const float depth : {0.4f, 0.5f, 0.6f, 0.7f}) { int bad = 0, n = 0; std::string where;
    for (int d = 0; d < 12; ++d) for (float x = 12; x < 12.2f; x += 0.05f, ++n)
    {
        // Steps of 15 degrees, with 0.1 added so that no way runs along an axis.
        const float b = d * 0.2617994f + 0.1f; const MillingHost::Point way{std::cos(b), std::sin(b), 0};
        MillingHost host({0, 0, 0}, {24, 24, 3}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4, cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric), 0);
        // The block's top is at z 3, so this is the depth below it.
        const MillingHost::Point end{x, 12, 3 - depth};
        const auto o = end - way * 4;
        host.engine->Cut(host.At(o.x, o.y, o.z), host.At(end.x, end.y, end.z));
        Renderer renderer;
        host.engine->Render(&renderer);
        // From just behind the end onwards, and clear of floor and rim: at depth 0.4 the floor is
        // at 2.6, and heights from 2.75 to 2.95 count.
        const auto isInEnd = [&](const auto& p) { return Dot(p - end, way) > -0.1f && p.z > 3.15f - depth && p.z < 2.95f; };
        // Cases are noted as direction/x, such as 3/12.05, and listed if the program gets an
        // argument.
        if (const float l = renderer.MeasureLines({0, 0, 1}, isInEnd); l > 0) ++bad, where += " " + std::to_string(d) + "/" + std::to_string(x).substr(0, 5);
    }
    std::printf("depth %g: %d of %d%s\n", depth, bad, n, a[1] ? where.c_str() : ""); }
}
