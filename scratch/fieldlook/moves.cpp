// moves KIND COUNT: renders after every move; for valgrind --tool=callgrind and for /usr/bin/time. KIND: l(ines), a(rcs), m(illion small arcs, rendered once at the end)
#define main gallery_main
#include "gallery.cpp"
#undef main
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
#include <fstream>
// Replays moves on a field and counts the triangles its renders hand over, with a renderer that
// draws nothing, so that the work of making them is what gets measured. Kind m makes its arcs
// first, then reports time and memory of a single render. Other kinds render before the first move
// and again after each, into one running count.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    std::size_t count = 0;
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t n) override { count += n; }
};
double Memory()
{
    // The second number is the resident set in pages; at 4096 bytes a page, 25000 of them give
    // 102.4 MB.
    std::ifstream s("/proc/self/statm");
    long all, mine;
    s >> all >> mine;
    return mine * 4096e-6;
}
int main(int n, char** w)
{
    const char kind = w[1][0];
    const int count = std::atoi(w[2]);
    Host h;
    Renderer r;
    h.Field(0.25f, {80, 60, 20});
    h.Use(kind == 'b' ? Ball(6) : Bull(6, 1), 0);
    if (kind == 'm')
    {
        for (int i = 0; i < count; ++i)
        {
            // 50.f keeps the division in floats: i = 500000 of 1000000 gives x = 35, y = 30.
            const float x = 5 + 0.01f * (i % 7000), y = 5 + 50.f * i / count;
            h.Arc({x, y, 15}, {x + 0.2f, y, 15}, {x + 0.1f, y + 0.05f, 15});
            if (i % 100000 == 99999) h.Go();
        }
        h.Go();
        const double before = Memory();
        const auto start = std::chrono::steady_clock::now();
        h.e->Render(&r);
        std::printf("%zu triangles, %.0f MB before, %.0f MB more, %.0f ms\n", r.count, before, Memory() - before, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        return 0;
    }
    h.e->Render(&r);
    for (int i = 0; i < count; ++i)
    {
        // Rows of 19: i = 40 gives x = 16.2, y = 15.4.
        const float x = 10 + 3.1f * (i % 19), y = 10 + 2.7f * (i / 19);
        if (kind == 'a')
            h.Arc({x + 4, y, 14}, {x - 4, y, 14}, {x, y, 14});
        else
            h.Cut({x, y, 14}, {x + 4, y + 1, 14});
        h.Go();
        h.e->Render(&r);
    }
    std::printf("%zu triangles\n", r.count);
}
