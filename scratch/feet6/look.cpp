// look FILE X Y R [first|all]: strokes near a place in recorded calls of Choose, with what each line weighs
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
using namespace Verifier;
// Replays recorded calls of Choose and lists the candidate strokes whose midpoint lies near the
// given place. A record is three sizes, a box, the raw bytes of a PictureEdges and the strokes,
// and reading stops at the first one cut short. After each call the chosen strokes are searched
// for the candidate, to show whether it was drawn and how strongly.
int main(int argc, char** argv)
{
    const float x = atof(argv[2]), y = atof(argv[3]), r = atof(argv[4]);
    std::FILE* f = std::fopen(argv[1], "rb");
    std::uint64_t sizes[3];
    for (int record = 0; std::fread(sizes, sizeof sizes, 1, f) == 1; ++record)
    {
        geom::TAlignedBox3<float> sight; PictureEdges edges; PictureEdges::Strokes strokes(sizes[0]);
        if (!std::fread((void*)&sight, sizeof sight, 1, f) || !std::fread((void*)&edges, sizeof edges, 1, f)) break;
        if (std::fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], f) != sizes[0]) break;
        // The loop below prints from this copy, whatever Choose does with its argument.
        const auto all = strokes;
        const auto choice = edges.Choose(strokes, sizes[1], sizes[2], sight);
        // sizes[1] is the first stroke to list and sizes[2] how many: 10 and 5 list 10 to 14.
        for (std::size_t i = sizes[1]; i < sizes[1] + sizes[2]; ++i)
        {
            const auto& s = all[i]; const auto m = (s.edge[0] + s.edge[1]) / 2;
            // Only x and y count here, so strokes at different heights are listed together.
            if (std::hypot(m.x - x, m.y - y) > r) continue;
            const PictureEdges::Stroke* c = nullptr;
            // Equal sharpness and length alone could fit several strokes, so the midpoint must
            // agree too.
            for (const auto& k : choice.strokes) if (k.sharpness == s.sharpness && k.length == s.length && Length((k.edge[0] + k.edge[1]) / 2 - m) < 0.1f) c = &k;
            std::printf("%d: %7.3f %7.3f %7.3f  %7.3f %7.3f %7.3f len %.3f sharp %.3f%s%s", record, s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.length, s.sharpness, s.isHollow ? " hollow" : "", s.colors[0] == s.colors[1] ? "" : " colours");
            if (c) std::printf(" DRAWN %.2f %.2f", c->strength[0], c->strength[1]);
            std::puts("");
        }
    }
}
