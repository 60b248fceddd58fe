/*
 * Sorts the strokes around a centre into ten sectors of 36 degrees and prints each sector as a
 * list that runs outwards. The pieces of the dump are read in turn, and their strokes are gathered
 * before anything is sorted, since a sector may get strokes from several pieces.
 */
#include CHOOSE
#include <cstdio>
#include <cstdlib>
#include <string>
using namespace Verifier;
// strokes of ten ribs from h183: radius, sharpness
int main(int n, char** w)
{
    const float cx = atof(w[2]), cy = atof(w[3]);
    FILE* f = std::fopen(w[1], "rb"); double m[16], p[16]; int v[4], solid, count;
    std::size_t r = std::fread(m, 8, 16, f) + std::fread(p, 8, 16, f) + std::fread(v, 4, 4, f) + std::fread(&solid, 4, 1, f) + std::fread(&count, 4, 1, f);
    std::fseek(f, 7L * v[2] * v[3], SEEK_CUR);
    std::vector<std::pair<float, std::string>> ribs[10];
    for (int q = 0; q < count; ++q) { geom::TAlignedBox3<float> b; float s; int k;
        r = std::fread(&b, sizeof b, 1, f) + std::fread(&b, sizeof b, 1, f) + std::fread(&s, 4, 1, f) + std::fread(&k, 4, 1, f);
        // Strokes are read as raw bytes, so Stroke must have the layout with which the dump was
        // written.
        PictureEdges::Strokes st(k); r = std::fread(st.data(), sizeof(PictureEdges::Stroke), k, f);
        if (!q) std::printf("shortest %.3f\n", s);
        for (auto& t : st) { auto c = (t.edge[0] + t.edge[1]) / 2; float R = std::hypot(c.x - cx, c.y - cy), a = std::atan2(c.y - cy, c.x - cx) * 57.29578f;
            // Adding 360 keeps the index from getting negative: -100 degrees gives 260 / 36, so
            // sector 7, whose middle is 270, and prints -10.
            if (R > 6.5) continue; int i = int(std::floor((a + 360) / 36)) % 10; char z[99]; std::sprintf(z, "%.2f(%+.0f):%.2f%s/%.2f", R, a < 0 ? a + 360 - 36 * i - 18 : a - 36 * i - 18, t.sharpness, t.faces[0] == PictureEdges::Point() ? "" : "h", t.length); ribs[i].push_back({R, z}); } }
    for (int i = 0; i < 10; ++i) { std::ranges::sort(ribs[i]); std::printf("RIB %d (%d):", i * 36 + 18, (int)ribs[i].size()); for (auto& [q, s] : ribs[i]) std::printf(" %s", s.c_str()); std::printf("\n"); }
}
