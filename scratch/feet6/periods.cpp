// periods PICTURES x SAVED...: corners that recur at equal distances (ribs, teeth) and look a little different in PICTURES/JOB-a.png
// replay OUTDIR VIEWS SAVED...: draws saved pictures again with this tree's OpenGLOutput. Saved by SAVE=FILE and a library with dump.py.
// SAMPLES=0: without multisampling; ZOOM=x,y,times: enlarged around a pixel; PERSP=1: with perspective; NOEDGES=1
#define GL_GLEXT_PROTOTYPES
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <GL/glext.h>
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <chrono>
#include <map>
#include <tuple>
#include <algorithm>
#include <cmath>
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <string>
using namespace Verifier;
// Looks for corners that repeat at a common distance in a saved model and reports where a repeat
// looks slightly different in the rendered picture. main loads the pieces, replaces their edges by
// replaying recorded calls of Choose, and hands the result with its two matrices to Compare.
// Compare lets pairs of corners vote for the steps between them, then checks the pixels around
// corners that are one such step apart. Corners are projected to 1264 by 948 pixels, so the
// picture must have that size for them to land in the right place.
constexpr int W = 1264, H = 948;

struct Feature { float lo[3], hi[3], length = 0; int x0, y0, x1, y1; };
void Compare(const StockPicture& picture, const double* model, const double* projection, const std::string& name, const std::string& file)
{
    int w, h, c; unsigned char* image = stbi_load(file.c_str(), &w, &h, &c, 3); if (!image) { printf("no %s\n", file.c_str()); return; }
    // Applies model and then projection, both stored column by column, and divides by the fourth
    // coordinate. Image rows run downwards, hence the 1 - for y: a point at 0, 0 after the
    // division lands at 632, 474.
    const auto project = [&](const PictureEdges::Point& p, float& x, float& y)
    {
        double e[4], q[4]; const double v[4] = {p.x, p.y, p.z, 1};
        for (int i = 0; i < 4; ++i) { e[i] = 0; for (int k = 0; k < 4; ++k) e[i] += model[4 * k + i] * v[k]; }
        for (int i = 0; i < 4; ++i) { q[i] = 0; for (int k = 0; k < 4; ++k) q[i] += projection[4 * k + i] * e[k]; }
        x = (q[0] / q[3] + 1) / 2 * W; y = (1 - q[1] / q[3]) / 2 * H;
    };
    // Points are keyed by coordinates rounded to thousandths, so ends that differ by rounding
    // noise usually share a key. nail sets the scale of the tolerances below.
    std::map<std::tuple<long, long, long>, int> ids; std::vector<int> up; float nail = 0;
    const auto find = [&](int i) { while (up[i] != i) i = up[i] = up[up[i]]; return i; };
    const auto id = [&](const PictureEdges::Point& p) { auto [it, isNew] = ids.try_emplace({lround(p.x * 1000), lround(p.y * 1000), lround(p.z * 1000)}, (int)up.size()); if (isNew) up.push_back(up.size()); return it->second; };
    std::vector<std::pair<int, const PictureEdges::Stroke*>> all;
    // n is the end-to-end distance over the stroke's length field, divided by 6: 3 and 2 give
    // 0.25. The largest one is kept.
    for (auto& piece : picture.pieces) for (auto& s : *piece.edges) { const int i = id(s.edge[0]), j = id(s.edge[1]); up[find(i)] = find(j); all.push_back({i, &s}); const float n = Length(s.edge[1] - s.edge[0]) / s.length / 6; nail = std::max(nail, n); }
    // corners: places where three strokes meet, or one ends
    struct Corner { PictureEdges::Point p; int count = 0; int x, y; }; std::map<std::tuple<long, long, long>, Corner> places;
    for (auto& [i, s] : all) for (auto& p : s->edge) { Corner& c = places[{lround(p.x * 1000), lround(p.y * 1000), lround(p.z * 1000)}]; c.p = p, ++c.count; }
    // Where exactly two stroke ends meet, a line merely goes on, so that place is no corner.
    std::vector<Corner> corners; for (auto& [k, c] : places) if (c.count != 2) { float x, y; project(c.p, x, y); c.x = x, c.y = y; corners.push_back(c); }
    // The loops below visit pairs of corners, 1.44 million at 1200, and do so again for each step
    // kept.
    if (corners.size() > 1200) { free(image); return; }
    std::map<std::tuple<int, int, int>, int> votes; const float cell = 1.5f * nail;
    // Steps are counted in whole cells, so nearly equal distances fall together: with a cell of
    // 0.15, a step of 3.02 along x becomes 20. Asking for b to lie over 8 pixels to the right
    // counts a pair in one direction only.
    for (auto& a : corners) for (auto& b : corners) if (a.count == b.count && std::abs(a.p.z - b.p.z) < nail && b.x > a.x + 8) ++votes[{(int)lround((b.p.x - a.p.x) / cell), (int)lround((b.p.y - a.p.y) / cell), 0}];
    std::vector<std::pair<int, std::tuple<int, int, int>>> best; for (auto& [t, n] : votes) if (n >= 6) best.push_back({n, t});
    // Most votes first, so the cut to 12 drops the weakest steps.
    std::sort(best.rbegin(), best.rend()); if (best.size() > 12) best.resize(12);
    struct Result { int score, x, y, u, v, size; }; std::vector<Result> results;
    const auto at = [&](int x, int y) { return image + 3 * (std::clamp(y, 0, h - 1) * w + std::clamp(x, 0, w - 1)); };
    // Compares a pixel with the 3 by 3 block around its counterpart and takes the best match, so a
    // line shifted by one pixel is no difference. The test is one-sided: a thin line missing at x,
    // y may go unnoticed, which is why the window test asks in both directions.
    const auto differs = [&](int x, int y, int u, int v) { int least = 999; for (int p = -1; p <= 1; ++p) for (int q = -1; q <= 1; ++q) { int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(at(x, y)[k] - at(u + p, v + q)[k])); least = std::min(least, d); } return least > 60; };
    for (auto& [votesOfT, t] : best)
    {
        float ax, ay, bx, by; project({0, 0, 0}, ax, ay), project({std::get<0>(t) * cell, std::get<1>(t) * cell, 0}, bx, by);
        for (auto& c : corners) for (auto& o : corners)
        {
            const PictureEdges::Point gap = o.p - c.p - PictureEdges::Point(std::get<0>(t) * cell, std::get<1>(t) * cell, 0);
            // The voted step is rounded to cells, so a pair may miss it by up to one and a half
            // cells.
            if (Length(gap) > 1.5f * cell) continue;
            // The pixel shift comes from the two corners themselves, not from the rounded step.
            // The window is 25 by 25 pixels, centred on the corner.
            const int dx = o.x - c.x, dy = o.y - c.y; const int R = 12, X = 2 * R + 1; std::vector<char> odd(X * X); int n = 0;
            for (int y = 0; y < X; ++y) for (int x = 0; x < X; ++x) { const int px = c.x - R + x, py = c.y - R + y; n += odd[y * X + x] = differs(px, py, px + dx, py + dy) || differs(px + dx, py + dy, px, py); }
            // A result needs 5 to 45 differing pixels out of 625; more than that means the
            // surroundings are not really the same.
            if (n >= 5 && n <= 45) results.push_back({n, c.x, c.y, dx, dy, votesOfT});
        }
    }
    std::sort(results.begin(), results.end(), [](auto& a, auto& b) { return a.score > b.score; });
    // results is sorted by score, so of several finds within 15 pixels the strongest stays. A kept
    // find's twin blocks its surroundings as well, or the same difference could be reported from
    // both sides.
    std::vector<Result> kept; for (auto& r : results) { bool isNew = true; for (auto& k : kept) isNew &= std::hypot(k.x - r.x, k.y - r.y) > 15 && std::hypot(k.x + k.u - r.x, k.y + k.v - r.y) > 15; if (isNew) kept.push_back(r); }
    // The field size carries the votes of the step here. MOST sets how many finds are printed, 6
    // if it is unset.
    int n = 0; for (auto& r : kept) if (n++ < (getenv("MOST") ? atoi(getenv("MOST")) : 6)) printf("%s %d at %d,%d twin %d,%d votes %d\n", name.c_str(), r.score, r.x, r.y, r.x + r.u, r.y + r.v, r.size);
    fflush(stdout); free(image);
}
// Takes the saved pictures from the third argument on. A file that can't be opened is skipped,
// while one that ends early stops the whole run with an exit code.
int main(int n, char** a)
{
    for (int job = 3; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb");
        if (!f) { fprintf(stderr, "no %s\n", a[job]); continue; }
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        // The flag is not used, but must be read to reach the count behind it.
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            StockPicture::Piece& piece = picture.pieces.emplace_back();
            read(piece.box);
            std::size_t k; read(k);
            Picture triangles(k);
            if (k && fread(triangles.data(), sizeof triangles[0], k, f) != k) return 4;
            read(k);
            StockPicture::Edges edges(k);
            if (k && fread(edges.data(), sizeof edges[0], k, f) != k) return 5;
            piece.triangles = std::make_shared<const Picture>(std::move(triangles));
            piece.edges = std::make_shared<const StockPicture::Edges>(std::move(edges));
        }
        fclose(f);
        // Cutting the last two characters turns a/b.s into a/b, the file with the recorded calls.
        // Without it the pieces keep their saved edges.
        if (FILE* g = fopen(std::string(a[job]).substr(0, strlen(a[job]) - 2).c_str(), "rb"))
        {
            std::uint64_t sizes[3]; int lost = 0;
            std::vector<int> used(picture.pieces.size());
            while (fread(sizes, sizeof sizes, 1, g) == 1)
            {
                geom::TAlignedBox3<float> sight; PictureEdges edges; PictureEdges::Strokes strokes(sizes[0]);
                if (!fread((void*)&sight, sizeof sight, 1, g) || !fread((void*)&edges, sizeof edges, 1, g) || fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], g) != sizes[0]) break;
                StockPicture::Piece* best = nullptr; float least = 0.05f;
                // Finds the piece whose box has the same centre as the recorded one. A box grown
                // evenly on all sides still gives 0, since min + max stays the same and min moves
                // equally in x and y. A distance of 0.05 or more is no match.
                for (auto& p : picture.pieces)
                    if (const float d = Length(p.box.min + p.box.max - sight.min - sight.max) + std::abs((p.box.min.x - sight.min.x) - (p.box.min.y - sight.min.y)); d < least) least = d, best = &p;
                if (!best) { ++lost; continue; }
                auto choice = edges.Choose(std::move(strokes), sizes[1], sizes[2], sight);
                // Must come before the replacement below, as it compares with the saved edges.
                if (getenv("CHECK") && choice.isSure && choice.strokes.size() != best->edges->size()) printf("differs %zu %zu\n", choice.strokes.size(), best->edges->size());
                best->edges = std::make_shared<const StockPicture::Edges>(std::move(choice.strokes));
            }
            if (lost) printf("%s: %d lost\n", a[job], lost);
            fclose(g);
        }
        f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        // The first 16 numbers are the model matrix, the other 16 the projection.
        double m[32]; if (!f || fread(m, sizeof m, 1, f) != 1) continue; fclose(f);
        // The name starts after the last slash, so the path must contain one: a/b.s gives b.
        std::string name = strrchr(a[job], '/') + 1; name = name.substr(0, name.size() - 2);
        Compare(picture, m, m + 16, name, std::string(a[1]) + "/" + name + "-a.png");
    }
}
