// replay2 FILE...: makes pieces of recorded calls of PictureEdges::Choose and chooses their lines as PictureMaker does, also far ones
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstring>
#include <string>
using namespace Verifier;
// The lengths of the strokes are kept multiplied by shortest, and are divided by it again before
// they go to Choose.
struct Piece { geom::TAlignedBox3<float> box; float shortest; PictureEdges::Strokes strokes; };
int main(int argc, char** argv)
{
    for (int a = 1; a < argc; ++a)
    {
        std::FILE* f = std::fopen(argv[a], "rb");
        const std::string name = std::strrchr(argv[a], '/') ? std::strrchr(argv[a], '/') + 1 : argv[a];
        std::uint64_t sizes[3]; std::vector<Piece> pieces; PictureEdges edges;
        while (std::fread(sizes, sizeof sizes, 1, f) == 1)
        {
            geom::TAlignedBox3<float> sight;
            PictureEdges::Strokes strokes(sizes[0]);
            if (!std::fread((void*)&sight, sizeof sight, 1, f) || !std::fread((void*)&edges, sizeof edges, 1, f)) break;
            if (std::fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], f) != sizes[0]) break;
            // Of all recorded strokes only the call's own ones are kept: sizes[2] of them from
            // index sizes[1]. The neighbours come from the other pieces later.
            Piece p; p.strokes.assign(strokes.begin() + sizes[1], strokes.begin() + sizes[1] + sizes[2]);
            if (p.strokes.empty()) continue;
            // The longest stroke gives the scale between edge and recorded length, as rounding
            // weighs least there. An edge 6 long with a recorded length of 3 makes shortest 2.
            float best = 0; for (auto& s : p.strokes) if (const float l = Length(s.edge[1] - s.edge[0]); l > best) { best = l; p.shortest = l / s.length; }
            for (auto& s : p.strokes) s.length *= p.shortest;
            // The same piece may be recorded more than once. An equal count and equal first and
            // last edges are taken as a repeat, and the first record stays.
            const auto isSame = [&](const Piece& o) { return o.strokes.size() == p.strokes.size() && o.strokes[0].edge == p.strokes[0].edge && o.strokes.back().edge == p.strokes.back().edge; };
            if (std::ranges::any_of(pieces, isSame)) continue;
            // This takes back the margin that find adds for the near pass. With shortest 2 and a
            // least sharpness of 0.5, longest is 4, so the box shrinks by 2 here and grows by 2
            // there.
            p.box = sight.Grown(-p.shortest / edges.GetLeastSharpness() / 2);
            pieces.push_back(std::move(p));
        }
        std::fclose(f);
        long count = 0; double length = 0, strength = 0;
        for (auto& piece : pieces)
        {
            PictureEdges::Choice choice;
            // The near pass looks half of longest around the piece, the far one twice longest,
            // which is four times as far. The far pass runs only if the near choice is not sure,
            // and its result then stands either way.
            for (const bool far : {false, true})
            {
                const auto find = [&](const Piece& other) { const float longest = std::max(piece.shortest, other.shortest) / edges.GetLeastSharpness(); return piece.box.Grown(far ? 2 * longest : longest / 2); };
                PictureEdges::Strokes all; std::size_t first = 0;
                for (const Piece& other : pieces)
                {
                    const auto sight = find(other);
                    if (!sight.Overlaps(other.box)) continue;
                    // first has to be taken before the piece's own strokes are added. They all go
                    // in without the test of sight, so they form one unbroken range of
                    // piece.strokes.size() from first, as the call of Choose states.
                    if (&other == &piece) first = all.size();
                    for (const auto& s : other.strokes)
                        if (&other == &piece || sight.Overlaps(sight.Between(s.edge[0], s.edge[1]))) all.emplace_back(s).length /= other.shortest;
                }
                choice = edges.Choose(std::move(all), first, piece.strokes.size(), find(piece));
                if (choice.isSure) break;
            }
            // Each line adds its length times the mean strength of its ends: length 4 with
            // strengths 0.5 and 1 adds 3.
            for (const auto& s : choice.strokes) { ++count; const float l = Length(s.edge[1] - s.edge[0]); length += l; strength += l * (s.strength[0] + s.strength[1]) / 2; }
            for (const auto& s : choice.strokes) if (false)
                std::printf("%s %.6g,%.6g,%.6g %.6g,%.6g,%.6g %.2g %.2g\n", name.c_str(), s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.strength[0], s.strength[1]);
        }
        std::printf("%s %ld %.3f %.3f\n", name.c_str(), count, length, strength);
    }
}
