// twins PICTURES x SAVED...: closed features (pins, holes, letters) of equal size that look unlike most of their equals in PICTURES/JOB-a.png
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
// Finds small flaws in a rendered picture by comparing features of a model that have the same
// size. main restores a saved model and its edges, then passes it with its matrices to Compare.
// Compare joins strokes that share end points into features, and looks up the equals of each one.
// A pixel is odd when it differs from over two thirds of the equals while these agree among
// themselves, and small blobs of odd pixels are reported.
constexpr int W = 1264, H = 948;

// Bounds of a connected group of strokes, as a box in model coordinates and as a rectangle in
// picture pixels.
struct Feature { float lo[3], hi[3], length = 0; int x0, y0, x1, y1; };
void Compare(const StockPicture& picture, const double* model, const double* projection, const std::string& name, const std::string& file)
{
    int w, h, c; unsigned char* image = stbi_load(file.c_str(), &w, &h, &c, 3); if (!image) { printf("no %s\n", file.c_str()); return; }
    // Gives fractional pixel positions from the top left corner; callers round or truncate them.
    // The matrices are indexed by column first, as OpenGL stores them.
    const auto project = [&](const PictureEdges::Point& p, float& x, float& y)
    {
        double e[4], q[4]; const double v[4] = {p.x, p.y, p.z, 1};
        for (int i = 0; i < 4; ++i) { e[i] = 0; for (int k = 0; k < 4; ++k) e[i] += model[4 * k + i] * v[k]; }
        for (int i = 0; i < 4; ++i) { q[i] = 0; for (int k = 0; k < 4; ++k) q[i] += projection[4 * k + i] * e[k]; }
        x = (q[0] / q[3] + 1) / 2 * W; y = (1 - q[1] / q[3]) / 2 * H;
    };
    std::map<std::tuple<long, long, long>, int> ids; std::vector<int> up; float nail = 0;
    // Follows the parents to the root of a group and shortens the path on the way, so later
    // lookups are quicker.
    const auto find = [&](int i) { while (up[i] != i) i = up[i] = up[up[i]]; return i; };
    // A new point becomes the root of its own group: its id is the size of up before the push,
    // which keeps ids and indices in step.
    const auto id = [&](const PictureEdges::Point& p) { auto [it, isNew] = ids.try_emplace({lround(p.x * 1000), lround(p.y * 1000), lround(p.z * 1000)}, (int)up.size()); if (isNew) up.push_back(up.size()); return it->second; };
    std::vector<std::pair<int, const PictureEdges::Stroke*>> all;
    // Joining the two ends of each stroke makes strokes with a common end point one group,
    // whatever piece they come from.
    for (auto& piece : picture.pieces) for (auto& s : *piece.edges) { const int i = id(s.edge[0]), j = id(s.edge[1]); up[find(i)] = find(j); all.push_back({i, &s}); const float n = Length(s.edge[1] - s.edge[0]) / s.length / 6; nail = std::max(nail, n); }
    std::map<int, Feature> features;
    // This needs a second pass, because a group's root can still change until the last stroke is
    // joined.
    for (auto& [i, s] : all)
    {
        auto [it, isNew] = features.try_emplace(find(i)); Feature& f = it->second; f.length += Length(s->edge[1] - s->edge[0]);
        // The bounds start inside out, so the first point sets both sides.
        if (isNew) { for (int k : {0, 1, 2}) f.lo[k] = 1e9, f.hi[k] = -1e9; f.x0 = f.y0 = 99999; f.x1 = f.y1 = -99999; }
        for (auto& p : s->edge) { const float v[3] = {p.x, p.y, p.z}; for (int k : {0, 1, 2}) f.lo[k] = std::min(f.lo[k], v[k]), f.hi[k] = std::max(f.hi[k], v[k]); float x, y; project(p, x, y); f.x0 = std::min<int>(f.x0, x), f.x1 = std::max<int>(f.x1, x), f.y0 = std::min<int>(f.y0, y), f.y1 = std::max<int>(f.y1, y); }
    }
    // Drops features too small to compare, such as 5 by 2 pixels with a sum of 7, and those 500
    // pixels or more in either direction.
    std::vector<Feature> list; for (auto& [i, f] : features) if (f.x1 - f.x0 + f.y1 - f.y0 >= 8 && f.x1 - f.x0 < 500 && f.y1 - f.y0 < 500) list.push_back(f);
    // Equals have the same extent along the three axes and the same lowest z, within 1.5 nail.
    // Their outlines are not compared; the pixel count further down sorts out features that merely
    // share a box.
    const auto isLike = [&](const Feature& f, const Feature& g) { for (int k : {0, 1, 2}) if (std::abs((f.hi[k] - f.lo[k]) - (g.hi[k] - g.lo[k])) > 1.5f * nail) return false; return std::abs(f.lo[2] - g.lo[2]) < 1.5f * nail; };
    struct Result { int score, x, y, u, v, size; }; std::vector<Result> results;
    const auto at = [&](int x, int y) { return image + 3 * (std::clamp(y, 0, h - 1) * w + std::clamp(x, 0, w - 1)); };
    // Tolerates a shift of one pixel by taking the best match in the 3 by 3 block around u, v. 999
    // is above the largest possible difference, 255.
    const auto differs = [&](int x, int y, int u, int v) { int least = 999; for (int p = -1; p <= 1; ++p) for (int q = -1; q <= 1; ++q) { int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(at(x, y)[k] - at(u + p, v + q)[k])); least = std::min(least, d); } return least > 60; };
    const int M = 2;
    for (std::size_t i = 0; i < list.size(); ++i)
    {
        const Feature& f = list[i]; std::vector<std::pair<int, int>> shifts;
        for (std::size_t j = 0; j < list.size(); ++j)
            if (i != j && isLike(f, list[j]))
            {
                const Feature& g = list[j]; float ax, ay, bx, by;
                // Both centres are projected at the top z of f, so a small difference in height
                // does not enter the shift.
                project({(f.lo[0] + f.hi[0]) / 2, (f.lo[1] + f.hi[1]) / 2, f.hi[2]}, ax, ay), project({(g.lo[0] + g.hi[0]) / 2, (g.lo[1] + g.hi[1]) / 2, f.hi[2]}, bx, by);
                shifts.push_back({lround(bx - ax), lround(by - ay)});
            }
        if (shifts.size() < 2) continue; // else nobody knows which is right
        // Nearest equals come first. The cut to 8 therefore keeps the closest ones, and shifts[0]
        // is the twin used for the overall check and the report.
        std::sort(shifts.begin(), shifts.end(), [](auto& a, auto& b) { return a.first * a.first + a.second * a.second < b.first * b.first + b.second * b.second; });
        if (shifts.size() > 8) shifts.resize(8);
        // The window is the feature's rectangle with a margin of M on each side: a span of 30
        // pixels gives 35 columns.
        const int X = f.x1 - f.x0 + 2 * M + 1, Y = f.y1 - f.y0 + 2 * M + 1; std::vector<char> odd(X * Y);
        for (int y = 0; y < Y; ++y) for (int x = 0; x < X; ++x)
        {
            int n = 0; const int px = f.x0 - M + x, py = f.y0 - M + y;
            // Checked both ways, since a thin line present on one side only may show in just one
            // direction.
            for (auto [dx, dy] : shifts) n += differs(px, py, px + dx, py + dy) || differs(px + dx, py + dy, px, py);
            // More than two thirds must differ: with 3 equals all 3, with 4 at least 3, with 8 at
            // least 6.
            if (3 * n <= 2 * (int)shifts.size()) continue;
            int alike = 0; // the others
            // Compares each equal with the next, and the last with the first. If they disagree
            // among themselves, they can't tell that this feature is the odd one.
            for (std::size_t k = 0; k < shifts.size(); ++k) { const auto [ax, ay] = shifts[k]; const auto [bx, by] = shifts[(k + 1) % shifts.size()]; alike += !differs(px + ax, py + ay, px + bx, py + by); }
            odd[y * X + x] = 3 * alike > 2 * (int)shifts.size();
        }
        // the same but for a little
        int unlike = 0; const auto [dx, dy] = shifts[0]; for (int y = 0; y < Y; ++y) for (int x = 0; x < X; ++x) { const int px = f.x0 - M + x, py = f.y0 - M + y; unlike += differs(px, py, px + dx, py + dy); }
        // Too much difference from the nearest equal means another shape, not a flaw. A window of
        // 12 by 12 allows 144 / 8 = 18 pixels, and from 320 pixels up the limit is 40.
        if (unlike > 40 || 8 * unlike > X * Y) continue;
        for (int s = 0; s < X * Y; ++s) if (odd[s])
        {
            // blob is both the queue and the list of members. A pixel is cleared when it is added,
            // so it can't be added twice or start another blob.
            std::vector<int> blob{s}; odd[s] = 0; long sx = 0, sy = 0;
            for (std::size_t b = 0; b < blob.size(); ++b)
            {
                const int x = blob[b] % X, y = blob[b] / X; sx += x, sy += y;
                // The bounds on x + p keep a blob from running over the window's side into the
                // neighbouring row.
                for (int q = -1; q <= 1; ++q) for (int p = -1; p <= 1; ++p) if (x + p >= 0 && x + p < X && y + q >= 0 && y + q < Y && odd[(y + q) * X + x + p]) odd[(y + q) * X + x + p] = 0, blob.push_back((y + q) * X + x + p);
            }
            const int n = blob.size();
            // Blobs under 3 or over 40 pixels are dropped. The mean position is turned from window
            // to picture coordinates: with x0 = 100, a mean column of 7 becomes 105.
            if (n >= 3 && n <= 40) results.push_back({n, f.x0 - M + (int)(sx / n), f.y0 - M + (int)(sy / n), shifts[0].first, shifts[0].second, (int)shifts.size()});
        }
    }
    std::sort(results.begin(), results.end(), [](auto& a, auto& b) { return a.score > b.score; });
    // MOST replaces the limit of 6 finds per picture. The last number printed is how many equals
    // were compared, 2 to 8.
    int n = 0; for (auto& r : results) if (n++ < (getenv("MOST") ? atoi(getenv("MOST")) : 6)) printf("%s %d at %d,%d twin %d,%d of %d\n", name.c_str(), r.score, r.x, r.y, r.x + r.u, r.y + r.v, r.size);
    free(image);
}
// Each argument from the third on is loaded, given its replayed edges and compared by itself;
// nothing carries over to the next.
int main(int n, char** a)
{
    for (int job = 3; job < n; ++job)
    {
        StockPicture picture;
        FILE* f = fopen(a[job], "rb");
        if (!f) { fprintf(stderr, "no %s\n", a[job]); continue; }
        // Ends the program with code 3 on a short read, since the sizes that follow could no
        // longer be relied on.
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            StockPicture::Piece& piece = picture.pieces.emplace_back();
            // Box, triangle count, triangles, edge count and edges follow one another without
            // padding between them, so the order of these reads is fixed.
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
        // The recorded calls lie beside the saved picture, under its name without the last two
        // characters.
        if (FILE* g = fopen(std::string(a[job]).substr(0, strlen(a[job]) - 2).c_str(), "rb"))
        {
            std::uint64_t sizes[3]; int lost = 0;
            std::vector<int> used(picture.pieces.size());
            while (fread(sizes, sizeof sizes, 1, g) == 1)
            {
                geom::TAlignedBox3<float> sight; PictureEdges edges; PictureEdges::Strokes strokes(sizes[0]);
                // A record cut short ends the replay; edges replaced so far stay in place.
                if (!fread((void*)&sight, sizeof sight, 1, g) || !fread((void*)&edges, sizeof edges, 1, g) || fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], g) != sizes[0]) break;
                StockPicture::Piece* best = nullptr; float least = 0.05f;
                // The first term is twice the distance between the box centres, so centres 0.03
                // apart already give 0.06 and fail the limit of 0.05. The second is 0 when the low
                // x and y sides are moved by the same amount.
                for (auto& p : picture.pieces)
                    if (const float d = Length(p.box.min + p.box.max - sight.min - sight.max) + std::abs((p.box.min.x - sight.min.x) - (p.box.min.y - sight.min.y)); d < least) least = d, best = &p;
                if (!best) { ++lost; continue; }
                auto choice = edges.Choose(std::move(strokes), sizes[1], sizes[2], sight);
                if (getenv("CHECK") && choice.isSure && choice.strokes.size() != best->edges->size()) printf("differs %zu %zu\n", choice.strokes.size(), best->edges->size());
                // If several records fit one piece, the last one decides its edges.
                best->edges = std::make_shared<const StockPicture::Edges>(std::move(choice.strokes));
            }
            if (lost) printf("%s: %d lost\n", a[job], lost);
            fclose(g);
        }
        f = fopen((std::string(a[job]) + ".views").c_str(), "rb");
        // Without both matrices there is no way to place the features in the picture, so the job
        // is skipped.
        double m[32]; if (!f || fread(m, sizeof m, 1, f) != 1) continue; fclose(f);
        std::string name = strrchr(a[job], '/') + 1; name = name.substr(0, name.size() - 2);
        Compare(picture, m, m + 16, name, std::string(a[1]) + "/" + name + "-a.png");
    }
}
