// Replays recorded calls of PictureEdges::Choose: replay FILE... prints what each chose, as text to compare
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <chrono>
#include <cstdio>
#include <cstring>
#include <string>
#include <cstdlib>
#include <set>
using namespace Verifier;
using Strokes_ = PictureEdges::Strokes;
// A record consists of three 64-bit numbers (how many strokes follow, then the two numbers handed
// to Choose), the box, the PictureEdges object and the strokes. All are raw memory, so a file fits
// only a program in which these types have the same layout.
int main(int argc, char** argv)
{
    double worst = 0, all = 0;
    for (int a = 1; a < argc; ++a)
    {
        std::FILE* f = std::fopen(argv[a], "rb");
        // Without the folder, so that the output for files of the same name in different folders
        // can be compared as text.
        const std::string name = std::strrchr(argv[a], '/') ? std::strrchr(argv[a], '/') + 1 : argv[a];
        std::uint64_t sizes[3];
        for (int record = 0; std::fread(sizes, sizeof sizes, 1, f) == 1; ++record)
        {
            geom::TAlignedBox3<float> sight; PictureEdges edges;
            PictureEdges::Strokes strokes(sizes[0]);
            // A record cut short ends its file; what was printed for earlier records stays.
            if (!std::fread((void*)&sight, sizeof sight, 1, f) || !std::fread((void*)&edges, sizeof edges, 1, f)) break;
            if (std::fread((void*)strokes.data(), sizeof(PictureEdges::Stroke), sizes[0], f) != sizes[0]) break;
            // Choose takes the strokes over, so NEAR needs a copy. It is made before the clock
            // starts.
            const Strokes_ all_(strokes.begin(), strokes.end());
            const auto t = std::chrono::steady_clock::now();
            const auto choice = edges.Choose(std::move(strokes), sizes[1], sizes[2], sight);
            const double d = std::chrono::duration<double>(std::chrono::steady_clock::now() - t).count();
            all += d; worst = std::max(worst, d);
            // Lists the strokes whose middle is closer than r to the place, with a star at those
            // that were chosen.
            if (const char* near = std::getenv("NEAR")) // x,y,z,r: all strokes there
            {
                float x, y, z, r; std::sscanf(near, "%f,%f,%f,%f", &x, &y, &z, &r);
                const cadcam::qdTPoint3d<float> c(x, y, z);
                std::set<std::array<float, 3>> chosen;
                // The choice doesn't say which input a stroke came from, so strokes are recognised
                // by three of their values. Two that agree in all three count as one.
                const auto key = [](const auto& s) { return std::array<float, 3>{s.faces[0].x, s.faces[1].y, s.length}; };
                for (const auto& s : choice.strokes) chosen.insert(key(s));
                // Only the range passed to Choose is listed: sizes[2] strokes from sizes[1] on.
                for (std::size_t i = sizes[1]; i < sizes[1] + sizes[2]; ++i)
                    if (const auto& s = all_[i]; Length((s.edge[0] + s.edge[1]) / 2 - c) < r)
                        std::printf("%d %c %.3f,%.3f,%.3f %.3f,%.3f,%.3f len %.3f sharp %.3f %s %s\n", record, chosen.count(key(s)) ? '*' : ' ', s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.length, s.sharpness, s.isHollow ? "hollow" : "ridge", s.colors[0] == s.colors[1] ? "" : "COLOR");
                // With NEAR set, the usual text for comparison is left out.
                continue;
            }
            std::printf("%s sure %d %zu of %zu\n", name.c_str(), choice.isSure, choice.strokes.size(), (std::size_t)sizes[2]);
            // Nine digits tell any two floats apart, so the smallest shift of an end shows; the
            // strengths are rounded to three.
            for (const auto& s : choice.strokes)
                std::printf("%s %.9g,%.9g,%.9g %.9g,%.9g,%.9g %.3g %.3g\n", name.c_str(), s.edge[0].x, s.edge[0].y, s.edge[0].z, s.edge[1].x, s.edge[1].y, s.edge[1].z, s.strength[0], s.strength[1]);
        }
        std::fclose(f);
    }
    // Goes to stderr, as times differ from run to run and would spoil the comparison of the text.
    std::fprintf(stderr, "all %.3f s, worst %.4f s\n", all, worst);
}
