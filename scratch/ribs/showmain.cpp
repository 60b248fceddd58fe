// both OUT [DUMP...]: pictures that differ, with the lines of `main` in OUT.o and those of CHOOSE in OUT.n
#include CHOOSE

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <map>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
using namespace Verifier;
// One record of a dump; ChooseAll divides the lengths of its strokes by shortest, so that must not
// be 0.
struct Piece { geom::TAlignedBox3<float> box, space; float shortest; PictureEdges::Strokes strokes; };
struct Spot { int count; std::string name; int x, y; std::vector<unsigned char> pixels; };
std::vector<Spot> spots;
struct V4 { double x, y, z; };
// Chooses the strokes of each piece together with those of its neighbours near enough to matter,
// and adds the time taken to spent.
template <class Edges> auto ChooseAll(std::vector<Piece>& pieces, double& spent)
{
    const Edges edges; std::vector<typename Edges::Strokes> chosen; std::vector<bool> far(pieces.size());
    // Sight reaches half of the longest line at first and all of it once a is marked as far: with
    // shortest 1 and 2 and a least sharpness of 0.1, that is 10, then 20. The mark is found by
    // address, so a must be an element of pieces.
    const auto sightOf = [&](const Piece& a, const Piece& b) -> std::optional<geom::TAlignedBox3<float>> {
        const float longest = std::max(a.shortest, b.shortest) / edges.GetLeastSharpness();
        const auto sight = a.box.Grown(far[&a - pieces.data()] ? longest : longest / 2);
        return sight.Overlaps(b.box) && b.space.Overlaps(a.space) ? std::optional(sight) : std::nullopt; };
    const auto choose = [&](const Piece& piece) {
        typename Edges::Strokes strokes; std::size_t first = 0;
        for (const Piece& other : pieces)
        {
            const auto sight = sightOf(piece, other); if (!sight) continue;
            // Choose answers just for the strokes from first on, so this notes where the piece's
            // own ones begin in the joint list.
            const bool same = &other == &piece; if (same) first = strokes.size();
            // Own strokes are all taken, or the count given to Choose would be wrong. Lengths
            // become multiples of the shortest line, while positions stay as they are.
            for (const auto& [edge, length, sharpness, faces, colors] : other.strokes)
                if (same || sight->Overlaps({Minimum(edge[0], edge[1]), Maximum(edge[0], edge[1])}))
                    strokes.push_back({edge, length / other.shortest, sharpness, faces, colors});
        }
        // The clock starts here so that gathering strokes isn't counted.
        const auto start = std::chrono::steady_clock::now();
        auto choice = edges.Choose(std::move(strokes), first, piece.strokes.size(), *sightOf(piece, piece));
        spent += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        return choice; };
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        // An unsure choice is made once more with the wider sight, and that second one stands,
        // sure or not.
        auto c = choose(pieces[i]); if (!c.isSure) far[i] = true, c = choose(pieces[i]);
        chosen.push_back(std::move(c.strokes));
    }
    return chosen;
}
int main(int n, char** w) { double was = 0; for (int a = 1; a < n; ++a) { FILE* f = std::fopen(w[a], "rb");
 double m[16], p[16]; int v[4], solid, count; std::size_t r = std::fread(m, 8, 16, f) + std::fread(p, 8, 16, f) + std::fread(v, 4, 4, f) + std::fread(&solid, 4, 1, f) + std::fread(&count, 4, 1, f);
 std::fseek(f, 7L * v[2] * v[3], SEEK_CUR); std::vector<Piece> pieces(count);
 for (Piece& q : pieces) { int k = 0; r = std::fread(&q.box, sizeof q.box, 1, f) + std::fread(&q.space, sizeof q.space, 1, f) + std::fread(&q.shortest, 4, 1, f) + std::fread(&k, 4, 1, f); q.strokes.resize(k); r = std::fread(q.strokes.data(), sizeof(PictureEdges::Stroke), k, f); }
 // With JOG set, this weighs hollow strokes anew, except for blunt ones and those of sharpness 1,
 // which MakeStroke gives where colours meet.
 if (getenv("JOG")) for (Piece& q : pieces) for (auto& t : q.strokes) if (t.faces[0] != PictureEdges::Point() && t.sharpness > .33f && t.sharpness != 1) {
                // This is the sine of the turn between the faces around the edge: 1 if both are at
                // right angles to it and to each other, 0 if they are parallel.
                const auto way = t.edge[1] - t.edge[0]; const float across = std::abs(Dot(Cross(t.faces[0], way), t.faces[1])) / (Length(way) * Length(t.faces[0]) * Length(t.faces[1]));
                // For example, sharpness 0.5 and across 0.6 give the larger of 0.25 and 0.424.
                t.sharpness = std::max(t.sharpness * t.sharpness, across / std::sqrt(2.f)); }
 ChooseAll<PictureEdges>(pieces, was); } }
