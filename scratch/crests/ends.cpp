// ends JOB...: free ends of lines and their length in a job's picture, as hosts get the lines. Without a job: all. WHERE=1: the places of the ends
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
const std::vector<Job> kJobs{
#include "boards.inc"
#include "single.inc"
};
using namespace VerifierUtil;
struct Lines : qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t group) override { lines.erase(group); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const qdvRenderAttributeArrays&) override {}
    // An update replaces the whole group, so no outdated lines are counted.
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override { lines[group].assign(all, all + count); }
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
int main(int n, char** a)
{
    for (const auto& job : kJobs)
    {
        // Without arguments every job runs. Otherwise the name has to match exactly, and a name
        // that no job has is passed over silently.
        bool wanted = n < 2;
        for (int i = 1; i < n; ++i) wanted |= job.name == std::string(a[i]);
        if (!wanted) continue;
        Host h; job.run(h), h.Go(); Lines l; h.e->Render(&l);
        std::map<std::array<float, 3>, int> count; double length = 0;
        for (const auto& [g, all] : l.lines) for (const auto& line : all)
        {
            length += Length(line.end - line.start);
            // Ends meet only if all three coordinates are equal as floats. A gap of a single
            // rounding step leaves two free ends.
            for (const P& p : {P(line.start), P(line.end)}) ++count[{p.x, p.y, p.z}];
        }
        int free = 0;
        // A place is free if just one line ends there. Three lines closing a triangle give 0 free
        // ends, one line alone gives 2, and a place where three lines meet is not free.
        for (const auto& [p, c] : count) free += c == 1;
        std::printf("%s ends %d length %.1f\n", job.name, free, length);
        if (getenv("WHERE")) for (const auto& [p, c] : count) if (c == 1) std::printf("   %.3f,%.3f,%.3f\n", p[0], p[1], p[2]);
        // Output to a pipe or file is buffered, so this hands on each job's result before the next
        // job starts.
        std::fflush(stdout);
    }
}
