// replay2 FILE...: makes pieces of recorded calls of PictureEdges::Choose and chooses their lines as PictureMaker does, also far ones
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstring>
#include <string>
#include <map>
#include <set>
#include <deque>
using namespace Verifier;
// While in a Piece, stroke lengths are absolute; dividing by shortest returns them to the recorded
// scale.
struct Piece { geom::TAlignedBox3<float> box; float shortest; PictureEdges::Strokes strokes; };
int main(int argc, char** argv)
{
    for (int a = 1; a < argc; ++a)
    {
        std::FILE* f = std::fopen(argv[a], "rb");
        const std::string name = std::strrchr(argv[a], '/') ? std::strrchr(argv[a], '/') + 1 : argv[a];
        // A record is three counts, the sight box, the chooser's state and the strokes, as raw
        // bytes, so the types must have the same layout as when it was written. The counts are all
        // strokes, the index of the piece's first one and how many it owns. Reading stops at the
        // first incomplete record and keeps the pieces before it.
        std::uint64_t sizes[3]; std::vector<Piece> pieces; PictureEdges edges;
        while (std::fread(sizes, sizeof sizes, 1, f) == 1)
        {
            geom::TAlignedBox3<float> sight;
            PictureEdges::Strokes strokes(sizes[0]);
            if (!std::fread((void*)&sight, sizeof sight, 1, f) || !std::fread((void*)&edges, sizeof edges, 1, f)) break;
            if (std::fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], f) != sizes[0]) break;
            Piece p; p.strokes.assign(strokes.begin() + sizes[1], strokes.begin() + sizes[1] + sizes[2]);
            if (p.strokes.empty()) continue;
            // The unit is recovered by comparing real and recorded length on the longest edge,
            // where rounding matters least. An edge 2 long recorded as 4 gives 0.5, and the next
            // line turns 4 back into 2.
            float best = 0; for (auto& s : p.strokes) if (const float l = Length(s.edge[1] - s.edge[0]); l > best) { best = l; p.shortest = l / s.length; }
            for (auto& s : p.strokes) s.length *= p.shortest;
            // A piece can occur in several records; equal stroke counts and equal first and last
            // edges are taken as the same piece, and only the first is kept.
            const auto isSame = [&](const Piece& o) { return o.strokes.size() == p.strokes.size() && o.strokes[0].edge == p.strokes[0].edge && o.strokes.back().edge == p.strokes.back().edge; };
            if (std::ranges::any_of(pieces, isSame)) continue;
            // Shrinking the sight by half the reach reverses the growth that find applies below in
            // the near pass. With shortest 1 and least sharpness 0.5, that is 1 on each side.
            p.box = sight.Grown(-p.shortest / edges.GetLeastSharpness() / 2);
            pieces.push_back(std::move(p));
        }
        std::fclose(f);
        PictureEdges::Strokes drawn;
        for (auto& piece : pieces)
        {
            PictureEdges::Choice choice;
            // The near pass comes first and the far one, with four times the margin, runs only if
            // the choice isn't sure. The far result then stands either way.
            for (const bool far : {false, true})
            {
                // Taking the larger unit of the two pieces lets a coarse neighbour widen the reach
                // of a fine one.
                const auto find = [&](const Piece& other) { const float longest = std::max(piece.shortest, other.shortest) / edges.GetLeastSharpness(); return piece.box.Grown(far ? 2 * longest : longest / 2); };
                PictureEdges::Strokes all; std::size_t first = 0;
                for (const Piece& other : pieces)
                {
                    const auto sight = find(other);
                    if (!sight.Overlaps(other.box)) continue;
                    // Choose finds the piece's own strokes by this index and their number, so they
                    // must be added together and unfiltered; only the neighbours' strokes are
                    // tested against the sight.
                    if (&other == &piece) first = all.size();
                    for (const auto& s : other.strokes)
                        if (&other == &piece || sight.Overlaps(sight.Between(s.edge[0], s.edge[1]))) all.emplace_back(s).length /= other.shortest;
                }
                choice = edges.Choose(std::move(all), first, piece.strokes.size(), find(piece));
                if (choice.isSure) break;
            }
            for (const auto& s : choice.strokes) drawn.push_back(s);
            for (const auto& s : choice.strokes) if (false)
                std::printf("%s %.6g,%.6g,%.6g %.6g,%.6g,%.6g %.2g %.2g\n", name.c_str(), s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.strength[0], s.strength[1]);
        }
        // gaps: ends of drawn lines from which strokes that aren't drawn lead to another drawn one soon
        const auto key = [](const PictureEdges::Point& p) { return std::array<long, 3>{std::lround(p.x * 2000), std::lround(p.y * 2000), std::lround(p.z * 2000)}; };
        using K = std::array<long, 3>;
        // Ends are matched as whole multiples of 1/2000, so 0.5 becomes 1000. Lines are stored in
        // both directions because a stroke may run either way, and way points outwards past the
        // end of its line.
        std::map<K, int> degree; std::set<std::pair<K, K>> have; std::map<K, PictureEdges::Point> way;
        for (auto& s : drawn) { const K a = key(s.edge[0]), b = key(s.edge[1]); ++degree[a]; ++degree[b]; have.insert({a, b}); have.insert({b, a}); way[a] = s.edge[0] - s.edge[1]; way[b] = s.edge[1] - s.edge[0]; }
        std::map<K, std::vector<std::tuple<K, float, float, PictureEdges::Point>>> rest;
        // The undrawn strokes form a graph walkable both ways, with lengths in units of their
        // piece's shortest.
        for (auto& piece : pieces) for (auto& s : piece.strokes) { const K a = key(s.edge[0]), b = key(s.edge[1]); if (have.count({a, b})) continue; const float l = s.length / piece.shortest; rest[a].push_back({b, l, s.sharpness, s.edge[1]}); rest[b].push_back({a, l, s.sharpness, s.edge[0]}); }
        std::set<K> done;
        // Only ends touched by exactly one drawn line are starts, and those already reached from
        // another gap are skipped.
        for (auto& [k, d] : degree) if (d == 1 && !done.count(k))
        {
            // The search keeps the shortest length to each point and the least sharpness on that
            // route, and requeues a point when a shorter way turns up. Routes beyond 1.2 are
            // dropped: 0.7 + 0.6 ends there, 0.7 + 0.4 goes on.
            std::map<K, std::pair<float, float>> dist{{k, {0, 9}}}; std::deque<K> q{k};
            while (!q.empty()) { const K p = q.front(); q.pop_front(); for (auto& [t, l, sh, pos] : rest[p]) { const float n = dist[p].first + l; if (n > 1.2f || (dist.count(t) && dist[t].first <= n)) continue; dist[t] = {n, std::min(dist[p].second, sh)}; q.push_back(t);
                // The cosine compares the line's outward direction with that of the gap; above 0.7
                // means the gap continues it within about 45 degrees. Dividing by both lengths
                // cancels the factor 2000 in the keys.
                if (degree.count(t) && t != k) { const PictureEdges::Point g(t[0] - k[0], t[1] - k[1], t[2] - k[2]); const float c = Length(g) > 0 ? Dot(way[k], g) / Length(way[k]) / Length(g) : 0;
                    if (c > 0.7f) { std::printf("%s GAP %.2f least %.2f from %.3f,%.3f,%.3f to %.3f,%.3f,%.3f end %d straight %.2f\n", name.c_str(), n, dist[t].second, k[0] / 2000., k[1] / 2000., k[2] / 2000., t[0] / 2000., t[1] / 2000., t[2] / 2000., degree[t], c); done.insert(t); } } } }
        }
    }
}
