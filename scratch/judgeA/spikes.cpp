// g++-12 -std=c++20 -O1 -w -I/work/NAME spikes.cpp /tmp/NAME/job.lib/libqdVerifier.so.1 -Wl,-rpath,/tmp/NAME/job.lib -lEGL -lGL -lGLU
#include "frame.inc"
#include "ways.inc"
int main()
{
    // The same helix with its middle on a multiple of 0.2 and a little off one.
    for (const float x : {20.f, 20.037f})
    {
        Host h; h.Field(0.2f, {40, 40, 25}); h.Use(End(8), 3); h.Helix(x, 20, 6, 25, 8, 2); h.Go();
        // The key is the offset from the middle in steps of 0.2, so 1.23 becomes 6 and is printed
        // as 1.2. Points that share a key count as one spike with the highest z.
        std::map<std::pair<int, int>, float> top;
        const auto mesh = h.e->GetMesh(nullptr, 0, false);
        // The limits on z leave out points near 8 and 25, and the one on r those within 8 of the
        // middle.
        for (const auto& p : mesh->GetPoints())
            if (const float r = std::hypot(p.x - x, p.y - 20); p.z > 8.05f && p.z < 24.5f && r > 8)
                { float& z = top[{int(std::lround((p.x - x) * 5)), int(std::lround((p.y - 20) * 5))}]; z = std::max(z, p.z); }
        std::printf("middle at x %.3f: %zu spikes:", x, top.size());
        for (const auto& [p, z] : top) std::printf(" (%.1f,%.1f r %.4f) z %.2f;", p.first * 0.2, p.second * 0.2, std::hypot(p.first * 0.2, p.second * 0.2), z);
        std::puts("");
    }
}
