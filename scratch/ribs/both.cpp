// both OUT [DUMP...]: pictures that differ, with the lines of `main` in OUT.o and those of CHOOSE in OUT.n
#include CHOOSE
#include "old.inc"
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <map>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
using namespace Verifier;
// What is chosen at a time. Two pieces affect each other only if `box`, grown by the sight, meets
// the other's box and their `space` overlaps too.
struct Piece { geom::TAlignedBox3<float> box, space; float shortest; PictureEdges::Strokes strokes; };
// The pixels are a whole 80 by 80 cut-out of the old picture, followed by the new one's.
struct Spot { int count; std::string name; int x, y; std::vector<unsigned char> pixels; };
std::vector<Spot> spots;
struct V4 { double x, y, z; };
// Chooses the strokes of each piece among its own and those of its neighbours. As a template it
// runs the old and the new class on the same input; `spent` grows by the time of the choices
// alone.
template <class Edges> auto ChooseAll(std::vector<Piece>& pieces, double& spent)
{
    const Edges edges; std::vector<typename Edges::Strokes> chosen; std::vector<bool> far(pieces.size());
    // Says how far piece `a` looks, or nothing if `b` is out of its sight. With shortest 0.5 and 1
    // and a least sharpness of 0.25, the longest is 4: the box grows by 2 at first, and by 4 once
    // the piece is marked far. `a` must be an element of `pieces`, as its index comes from its
    // address.
    const auto sightOf = [&](const Piece& a, const Piece& b) -> std::optional<geom::TAlignedBox3<float>> {
        const float longest = std::max(a.shortest, b.shortest) / edges.GetLeastSharpness();
        const auto sight = a.box.Grown(far[&a - pieces.data()] ? longest : longest / 2);
        return sight.Overlaps(b.box) && b.space.Overlaps(a.space) ? std::optional(sight) : std::nullopt; };
    const auto choose = [&](const Piece& piece) {
        typename Edges::Strokes strokes; std::size_t first = 0;
        for (const Piece& other : pieces)
        {
            const auto sight = sightOf(piece, other); if (!sight) continue;
            // A piece's own strokes all go in, unfiltered and in one run, so `first` and their
            // count tell `Choose` which ones to decide on.
            const bool same = &other == &piece; if (same) first = strokes.size();
            for (const auto& [edge, length, sharpness, faces, colors] : other.strokes)
                if (same || sight->Overlaps({Minimum(edge[0], edge[1]), Maximum(edge[0], edge[1])}))
                    strokes.push_back({edge, length / other.shortest, sharpness, faces, colors});
        }
        const auto start = std::chrono::steady_clock::now();
        auto choice = edges.Choose(std::move(strokes), first, piece.strokes.size(), *sightOf(piece, piece));
        spent += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        return choice; };
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        // If half the sight wasn't enough to be sure, the piece is done again with the full one,
        // and that result stands.
        auto c = choose(pieces[i]); if (!c.isSure) far[i] = true, c = choose(pieces[i]);
        chosen.push_back(std::move(c.strokes));
    }
    return chosen;
}
int main(int n, char** w)
{
    double was = 0, is = 0; const std::string out = w[1];
    
    std::string lastJob; std::vector<PictureEdges::Strokes> fresh; std::vector<OldVerifier::OldPictureEdges::Strokes> old;
    for (int a = 2; a < n; ++a)
    {
        std::string name = w[a]; name = name.substr(name.rfind('/') + 1); name = name.substr(0, name.rfind('.'));
        // The job is the name up to its last dash: `part-12` belongs to `part`. Dumps of a job
        // should follow each other, since the choice is kept only until the job changes.
        const std::string job = name.substr(0, name.rfind('-'));
        FILE* f = std::fopen(w[a], "rb"); if (!f) continue;
        double m[16], p[16]; int v[4], solid, count;
        if (!std::fread(m, 8, 16, f) || !std::fread(p, 8, 16, f) || !std::fread(v, 4, 4, f) || !std::fread(&solid, 4, 1, f) || !std::fread(&count, 4, 1, f)) continue;
        const int W = v[2], H = v[3];
        std::vector<unsigned char> pixels(3 * W * H); std::vector<float> depth(W * H);
        if (!std::fread(pixels.data(), 1, pixels.size(), f) || !std::fread(depth.data(), 4, depth.size(), f)) { std::fclose(f); continue; }
        if (job != lastJob)
        {
            std::vector<Piece> pieces(count);
            // Pieces are read as raw memory, so the dump must come from a build with the same
            // layout of boxes and strokes.
            for (Piece& q : pieces) { int k = 0; std::size_t r = std::fread(&q.box, sizeof q.box, 1, f) + std::fread(&q.space, sizeof q.space, 1, f) + std::fread(&q.shortest, 4, 1, f) + std::fread(&k, 4, 1, f); q.strokes.resize(k); r = std::fread(q.strokes.data(), sizeof(PictureEdges::Stroke), k, f); }
            // This must come before the trials below, which change the sharpness in place and are
            // meant for the new choice only.
            old = ChooseAll<OldVerifier::OldPictureEdges>(pieces, was);
            // Trial: squares the sharpness, but not below the sine of the angle between the faces
            // over the root of 2. At a right angle that is 0.71, so 0.5 becomes 0.71 and not 0.25.
            if (getenv("JOG")) for (Piece& q : pieces) for (auto& t : q.strokes) if (t.faces[0] != PictureEdges::Point() && t.sharpness > .33f && t.sharpness != 1) {
                const auto way = t.edge[1] - t.edge[0]; const float across = std::abs(Dot(Cross(t.faces[0], way), t.faces[1])) / (Length(way) * Length(t.faces[0]) * Length(t.faces[1]));
                t.sharpness = std::max(t.sharpness * t.sharpness, across / std::sqrt(2.f)); }
            if (getenv("SQ")) for (Piece& q : pieces) for (auto& t : q.strokes) if (t.faces[0] != PictureEdges::Point() && t.sharpness > .3f && t.sharpness != 1) t.sharpness *= t.sharpness;
            fresh = ChooseAll<PictureEdges>(pieces, is);
            lastJob = job;
        }
        std::fclose(f);
        // Both matrices are stored by columns. After the division by the fourth coordinate, -1 to
        // 1 becomes pixels and a depth of 0 to 1: 0 lands at 400 in a width of 800.
        const auto place = [&](const auto& q) {
            double e[4], c[4]; for (int i = 0; i < 4; ++i) e[i] = m[i] * q.x + m[4 + i] * q.y + m[8 + i] * q.z + m[12 + i];
            for (int i = 0; i < 4; ++i) c[i] = p[i] * e[0] + p[4 + i] * e[1] + p[8 + i] * e[2] + p[12 + i] * e[3];
            return V4{(c[0] / c[3] + 1) / 2 * W, (c[1] / c[3] + 1) / 2 * H, (c[2] / c[3] + 1) / 2}; };
        // The third row of the view matrix is the direction towards the viewer, in the coordinates
        // of the model.
        const PictureEdges::Point eye{float(m[2]), float(m[6]), float(m[10])};
        const auto draw = [&](const auto& chosen) {
            auto image = pixels;
            for (const auto& strokes : chosen)
                for (const auto& s : strokes)
                {
                    // In solid pictures a stroke is dropped as soon as one of its faces turns
                    // clearly away from the viewer.
                    if (solid && std::min(Dot(s.faces[0], eye), Dot(s.faces[1], eye)) <= -0.1f) continue;
                    const V4 a = place(s.edge[0]), b = place(s.edge[1]);
                    const int steps = std::max(1.0, std::ceil(std::max(std::abs(a.x - b.x), std::abs(a.y - b.y))));
                    for (int i = 0; i <= steps; ++i)
                    {
                        const double t = double(i) / steps; const int x = std::floor(a.x + (b.x - a.x) * t), y = std::floor(a.y + (b.y - a.y) * t);
                        // The small margin keeps a line visible on the surface that it lies on.
                        if (x < 0 || y < 0 || x >= W || y >= H || a.z + (b.z - a.z) * t > depth[y * W + x] + 1e-7) continue;
                        for (int k = 0; k < 3; ++k) image[3 * (y * W + x) + k] = 0;
                    }
                }
            return image; };
        const auto before = draw(old), after = draw(fresh);

        std::vector<char> d(W * H); int differ = 0;
        for (int i = 0; i < W * H; ++i) differ += d[i] = before[3 * i] != after[3 * i] || before[3 * i + 1] != after[3 * i + 1];
        if (differ < 4) continue;
        std::printf("%s %d\n", name.c_str(), differ);
        // Shows at most two places per picture, each the window of 2 by 2 cells of 40 pixels with
        // the most differences.
        for (int round = 0; round < 2; ++round)
        {
            std::map<std::pair<int, int>, int> m; for (int i = 0; i < W * H; ++i) if (d[i]) ++m[{i % W / 40, i / W / 40}];
            int best = 0, bx = 0, by = 0; for (auto& [q, k] : m) { int s = 0; for (int i = 0; i < 2; ++i) for (int j = 0; j < 2; ++j) if (auto f = m.find({q.first + i, q.second + j}); f != m.end()) s += f->second; if (s > best) best = s, bx = q.first * 40, by = q.second * 40; }
            if (best < 4) break;
            Spot spot{best, name, std::min(bx, W - 80), std::min(by, H - 80)};
            // Rows run from the bottom up in the dump, so they are turned over here, and `y`
            // below: 40 in a height of 600 becomes 480.
            for (auto* image : {&before, &after}) for (int y = 0; y < 80; ++y) for (int x = 0; x < 80; ++x) for (int k = 0; k < 3; ++k) spot.pixels.push_back((*image)[3 * ((spot.y + 79 - y) * W + spot.x + x) + k]);
            spot.y = H - spot.y - 80;
            spots.push_back(spot);
            // Clears 40 pixels around the window too, so the second round finds another place and
            // not the rest of this one.
            for (int j = std::max(0, by - 40); j < std::min(H, by + 120); ++j) for (int i = std::max(0, bx - 40); i < std::min(W, bx + 120); ++i) d[j * W + i] = 0;
        }
    }
    std::ranges::stable_sort(spots, std::greater(), &Spot::count);
    const int most = std::getenv("MOSTSPOTS") ? atoi(std::getenv("MOSTSPOTS")) : 60, skip = std::getenv("SKIP") ? atoi(std::getenv("SKIP")) : 0;
    // At least one place is kept, so that the sheet has a size even without spots; the loop checks
    // the index again for that reason.
    const int shown = std::clamp(int(spots.size()) - skip, 1, most), columns = 6, Z = 2, CW = 160 * Z + 10, CH = 80 * Z + 6, SW = CW * columns, SH = (shown + columns - 1) / columns * CH;
    std::vector<unsigned char> sheet(3 * SW * SH, 128);
    for (int i = 0; i < shown && i + skip < int(spots.size()); ++i)
    {
        const Spot& q = spots[i + skip]; std::printf("%d %s %d,%d %d\n", i, q.name.c_str(), q.x, q.y, q.count);
        for (int y = 0; y < 80 * Z; ++y) for (int x = 0; x < 160 * Z; ++x) for (int k = 0; k < 3; ++k)
            sheet[3 * ((i / columns * CH + y) * SW + i % columns * CW + x + (x >= 80 * Z ? 2 : 0)) + k] = q.pixels[3 * ((x >= 80 * Z ? 6400 : 0) + y / Z * 80 + x / Z % 80) + k];
    }
    stbi_write_png((out + ".png").c_str(), SW, SH, 3, sheet.data(), 3 * SW);
    // Times go to the error stream, so the list of differences stays the same from run to run.
    std::fprintf(stderr, "chosen in %.3f s, before %.3f s\n", is, was);
}
