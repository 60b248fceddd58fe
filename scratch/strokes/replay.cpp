// Replays recorded calls of PictureEdges::Choose: replay FILE... prints what each chose, as text to compare
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <chrono>
#include <cstdio>
#include <cstring>
#include <string>
using namespace Verifier;
// A record is three 64-bit sizes, the box of sight, a PictureEdges and then sizes[0] strokes. They
// are read as raw bytes, so a recording fits only a build with the same layout of these types.
int main(int argc, char** argv)
{
    double worst = 0, all = 0;
    for (int a = 1; a < argc; ++a)
    {
        std::FILE* f = std::fopen(argv[a], "rb");
        // Drops the folder, so that output from recordings in different folders compares equal.
        const std::string name = std::strrchr(argv[a], '/') ? std::strrchr(argv[a], '/') + 1 : argv[a];
        std::uint64_t sizes[3];
        // The loop ends when no full set of sizes is left, and a record cut short further on ends
        // the file too.
        for (int record = 0; std::fread(sizes, sizeof sizes, 1, f) == 1; ++record)
        {
            geom::TAlignedBox3<float> sight; PictureEdges edges;
            PictureEdges::Strokes strokes(sizes[0]);
            if (!std::fread((void*)&sight, sizeof sight, 1, f) || !std::fread((void*)&edges, sizeof edges, 1, f)) break;
            if (std::fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], f) != sizes[0]) break;
            // The clock starts after reading, so the time is that of Choose and not of the disk.
            const auto t = std::chrono::steady_clock::now();
            const auto choice = edges.Choose(std::move(strokes), sizes[1], sizes[2], sight);
            const double d = std::chrono::duration<double>(std::chrono::steady_clock::now() - t).count();
            all += d; worst = std::max(worst, d);
            std::printf("%s sure %d %zu of %zu\n", name.c_str(), choice.isSure, choice.strokes.size(), (std::size_t)sizes[2]);
            // Nine digits tell neighbouring floats apart, so even a change in the last bit of an
            // edge shows in the text.
            for (const auto& s : choice.strokes)
                std::printf("%s %.9g,%.9g,%.9g %.9g,%.9g,%.9g %.3g %.3g\n", name.c_str(), s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.strength[0], s.strength[1]);
        }
        std::fclose(f);
    }
    // Times go to stderr because they vary from run to run and would spoil a comparison of stdout.
    std::fprintf(stderr, "all %.3f s, worst %.4f s\n", all, worst);
}
