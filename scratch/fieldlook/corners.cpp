// corners JOB x0 y0 x1 y1: the corners of the picture's triangles there
#define main gallery_main
#include "gallery.cpp"
#undef main
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
#include <set>
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    std::vector<VerifierUtil::qdvRenderTriangle> all;
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    // Triangles are appended whatever their group, which is enough because each job is rendered
    // once into a fresh Renderer.
    void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override { all.insert(all.end(), t, t + n); }
};
int main(int n, char** w)
{
    // The job's name is w[1], matched in full below, so the rectangle starts at w[2].
    const float x0 = std::atof(w[2]), y0 = std::atof(w[3]), x1 = std::atof(w[4]), y1 = std::atof(w[5]);
    for (const auto& job : kJobs)
        if (std::string(job.name) == w[1])
        {
            Host h;
            job.run(h), h.Go(), h.e->OnSimulationEnded();
            Renderer r;
            h.e->Render(&r);
            // The set sorts the lines and merges equal ones: a corner shared by several triangles
            // prints once for each different normal, compared as rounded text.
            std::set<std::string> lines;
            // The test on z drops corners at or below 0.1, such as the underside of a stock
            // standing on 0.
            for (const auto& t : r.all)
                for (int i = 0; i < 3; ++i)
                    if (const P p = t.positions[i]; p.x >= x0 && p.x <= x1 && p.y >= y0 && p.y <= y1 && p.z > 0.1f)
                    {
                        char line[200];
                        std::snprintf(line, 200, "%8.4f %8.4f %7.3f   n %5.2f %5.2f %5.2f", p.x, p.y, p.z, t.normals[i].x, t.normals[i].y, t.normals[i].z);
                        lines.insert(line);
                    }
            for (const auto& l : lines)
                std::puts(l.c_str());
        }
}
