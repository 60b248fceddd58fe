// draws FIRST COUNT: random moves in height fields, drawn after each; a hash of all pictures to compare two builds, and
// whether the last one is what a host gets that draws only once.
#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <cstring>
#include <map>
#include <random>
using Hash = std::uint64_t;
// Checks that drawing after each cut ends in the same picture as drawing once. For each seed, main
// applies the same random tools and moves to two hosts; one is rendered after each move, the other
// only at the end. Renderer stores no geometry, only a hash per group, which updates replace and
// deletions remove, so its sums describe the current picture.
struct Renderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    std::map<std::uint32_t, Hash> triangles, lines;
    // Takes four bytes at a time, so n must be a multiple of 4. The result depends on the order of
    // the words.
    static Hash Add(Hash h, const void* p, std::size_t n) { for (std::size_t i = 0; i < n; i += 4) { std::uint32_t u; memcpy(&u, static_cast<const char*>(p) + i, 4); h = (h ^ u) * 0x9E3779B97F4A7C15; h ^= h >> 31; } return h; }
    // Hashes each triangle or line with its corners in order, then adds the hashes. The order of
    // triangles doesn't matter, but the corner one starts from does. Indexed and plain input with
    // the same corners give the same sum.
    template <class V> static Hash Sum(const V* v, std::size_t n, bool isIndexed, const std::uint32_t* indices, std::size_t count, std::size_t corners)
    {
        Hash sum = 0;
        for (std::size_t i = 0; i < (isIndexed ? count : n); i += corners)
        { Hash h = 1; for (std::size_t k = 0; k < corners; ++k) h = Add(h, v + (isIndexed ? indices[i + k] : i + k), sizeof(V) / 4 * 4); sum += h; }
        return sum;
    }
    void DeleteGroup(std::uint32_t g) override { triangles.erase(g); lines.erase(g); }
    void UpdateTrianglesBasic(std::uint32_t g, const VerifierUtil::qdvRenderVertex* v, std::size_t n, bool isIndexed, const std::uint32_t* indices, std::size_t count) override { triangles[g] = Sum(v, n, isIndexed, indices, count, 3); }
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLineVertex* v, std::size_t n, bool isIndexed, const std::uint32_t* indices, std::size_t count) override { lines[g] = Sum(v, n, isIndexed, indices, count, 2); }
    // Group numbers are left out, so the same triangles divided into other groups still compare
    // equal.
    std::pair<Hash, Hash> Get() const { Hash a = 0, b = 0; for (auto& [g, h] : triangles) a += h; for (auto& [g, h] : lines) b += h; return {a, b}; }
};
int main(int argc, char** argv)
{
    int bad = 0;
    for (int seed = atoi(argv[1]); seed < atoi(argv[1]) + atoi(argv[2]); ++seed)
    {
        // The seed alone starts the generator, so a run can be repeated. About half the values are
        // rounded to whole numbers, which makes coinciding positions likely.
        std::mt19937 r(seed); const auto u = [&](float a, float b) { const float x = std::uniform_real_distribution<float>(a, b)(r); return r() % 2 ? std::round(x) : x; };
        const float sx = u(20, 110), sy = u(20, 110);
        MillingHost host({0, 0, 0}, {sx, sy, 20}, 0.5f), once({0, 0, 0}, {sx, sy, 20}, 0.5f);
        Renderer all, last; Hash h = 0;
        // Renders the uncut stock first, so the cuts that follow arrive as updates to an existing
        // picture.
        host.engine->Render(&all);
        // Between 6 and 29 moves.
        for (int i = 0, moves = 6 + r() % 24; i < moves; ++i)
        {
            // Moves 0, 4, 8 and so on change the tool, with a diameter of 2 to 10, in both hosts
            // alike.
            if (i % 4 == 0) { const double d = 2 + r() % 9; const auto tool = r() % 2 ? MillingHost::MakeEndMill(d, 60) : MillingHost::MakeBallMill(d); host.engine->SetTool(tool, 0); once.engine->SetTool(tool, 0); }
            // Two times in three z lies between 19.985 and 19.999, just under the height of 20,
            // for very shallow cuts; otherwise it is deeper.
            const float x = u(-5, sx + 5), y = u(-5, sy + 5), z = r() % 3 ? 19.999f - 0.002f * (r() % 8) : u(8, 19.9f), far = r() % 3 ? 4 : 60;
            const auto a = MillingHost::At(x, y, z), b = MillingHost::At(x + u(-far, far), y + (r() % 2 ? 0 : u(-far, far)), r() % 3 ? z : z + u(0, 3));
            host.engine->Cut(a, b); once.engine->Cut(a, b);
            host.engine->Render(&all);
            // Folds in the sums after each move, so a difference in a picture between also changes
            // the printed hash, even if the last one agrees.
            const auto [t, l] = all.Get(); h = (h * 31 + t) * 31 + l;
        }
        once.engine->Render(&last);
        const bool sameTriangles = all.Get().first == last.Get().first, sameLines = all.Get().second == last.Get().second;
        bad += !sameTriangles || !sameLines;
        printf("%d %llx%s%s\n", seed, (unsigned long long)h, sameTriangles ? "" : " other triangles", sameLines ? "" : " other lines");
    }
    // Goes to stderr, so stdout holds only the lines to compare between builds.
    fprintf(stderr, "%d pictures differ from those drawn once\n", bad);
}
