/*
 * Mills random but seeded jobs with two stock models and prints a hash of what the renderer holds
 * after each cut, so the first line that differs between two outputs names the cut. Engine and
 * renderer live as long as a job: Render updates or deletes groups, the map keeps one hash per
 * group, and Get folds the map into one number.
 */
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <map>
#include <random>
using namespace VerifierUtil;
struct Renderer : qdvIndexedAbstractRenderer
{
    std::map<std::pair<int,std::uint32_t>, std::uint64_t> groups;
    // Takes the state to go on from as h, which lets the callers chain indices onto vertices; n of
    // 0 returns h unchanged.
    static std::uint64_t Hash(const void* p, std::size_t n, std::uint64_t h)
    {
        for (auto c = static_cast<const unsigned char*>(p); n > 0; --n, ++c) h = (h ^ *c) * 0x100000001B3;
        return h;
    }
    void DeleteGroup(std::uint32_t g) override { groups.erase({0,g}); groups.erase({1,g}); }
    void UpdateTrianglesBasic(std::uint32_t g, const qdvRenderVertex* v, std::size_t n, bool, const std::uint32_t* i, std::size_t m) override
    { groups[{0,g}] = Hash(i, m * 4, Hash(v, n * sizeof(*v), 1469598103934665603ull)); }
    void UpdateLines(std::uint32_t g, const qdvRenderLineVertex* v, std::size_t n, bool, const std::uint32_t* i, std::size_t m) override
    { lines += n; groups[{1,g}] = Hash(i, m * 4, Hash(v, n * sizeof(*v), 1469598103934665603ull)); }
    // Unlike groups, this never shrinks: it adds up the vertices of each update, also of groups
    // replaced later.
    std::size_t lines = 0;
    // The map is ordered by kind and group, so the order in which updates came doesn't matter. The
    // keys themselves don't enter.
    std::uint64_t Get() const { std::uint64_t h = 7; for (auto& [k, v] : groups) { h = (h ^ v) * 0x9E3779B97F4A7C15; h ^= h >> 31; } return h; }
};
int main(int argc, char** argv)
{
    for (int model : {int(QDV_FM_FIELD), int(QDV_FM_DEXELBLOCK)})
        for (int job = 0; job < 4; ++job)
        {
            std::mt19937 random(job * 10 + model);
            const auto pick = [&](float a, float b) { return a + (b - a) * float(random() % 1000) / 1000; };
            const float size = job == 3 ? 160 : 100;
            MillingHost host({0, 0, 0}, {size, size, 40}, job == 3 ? 0.4f : 0.5f, static_cast<WorkpieceRepresentations>(model));
            Renderer renderer;
            MillingHost::Point at(-5, 10, 20);
            const int count = model == int(QDV_FM_FIELD) ? 80 : 40;
            for (int i = 0; i < count; ++i)
            {
                if (i % 20 == 0)
                {
                    const float d = pick(3, 16);
                    // Even jobs use end mills only; odd ones take a ball mill at cut 20, and at 60
                    // if there are 80 cuts.
                    if (job % 2 == 0 || i % 40 == 0) host.engine->SetTool(MillingHost::MakeEndMill(d, 60), i / 20);
                    else host.engine->SetTool(MillingHost::MakeBallMill(d), i / 20);
                    at = {pick(0, size), pick(0, size), pick(15, 38)};
                }
                MillingHost::Point to = at + MillingHost::Point(pick(-20, 20), pick(-20, 20), job > 1 ? pick(-2, 2) : 0);
                if (i % 5 == 0) to = {pick(0, size), pick(0, size), at.z};
                host.engine->Cut(MillingHost::At(at.x, at.y, at.z), MillingHost::At(to.x, to.y, to.z));
                at = to;
                host.engine->Render(&renderer);
                std::printf("%d %d %d %016lx %zu %zu\n", model, job, i, renderer.Get(), renderer.groups.size(), renderer.lines);
            }
        }
}
