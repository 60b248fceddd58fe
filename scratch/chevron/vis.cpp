// ends on stdin (JOB x,y,z ...): those seen in view a, as JOB-a.png PX,PY and the rest
#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <iostream>
#include <sstream>
#include <cstring>
using namespace Verifier; using P = cadcam::qdTPoint3d<float>;
// Places of one job should follow each other in the input: the scene is read again, and the places
// already reported are forgotten, whenever the job changes.
int main()
{
    std::string line, last; std::vector<Picture::value_type> t; double M[16], Q[16]; std::vector<std::array<double,2>> seen; bool ok = false;
    while (std::getline(std::cin, line))
    {
        std::istringstream s(line); std::string job, place; s >> job >> place; float x, y, z; sscanf(place.c_str(), "%f,%f,%f", &x, &y, &z);
        if (job != last)
        {
            // Stays false if the views can't be read, so the other lines of this job are skipped
            // too.
            last = job; t.clear(); seen.clear(); ok = false;
            FILE* v = fopen(("/tmp/folds/s/" + job + ".views").c_str(), "rb"); if (!v) continue;
            // The first 32 numbers are the two matrices of the first view, both stored column by
            // column.
            if (fread(M, 8, 16, v) + fread(Q, 8, 16, v) != 32) continue; fclose(v);
            FILE* f = fopen(("/tmp/folds/s/" + job).c_str(), "rb"); bool solid; size_t n, k; fread(&solid, sizeof solid, 1, f), fread(&n, 8, 1, f);
            for (size_t i = 0; i < n; ++i) { char box[sizeof(geom::TAlignedBox3<float>)]; fread(box, sizeof box, 1, f); fread(&k, 8, 1, f); const size_t o = t.size(); t.resize(o + k); fread((void*)(t.data() + o), sizeof t[0], k, f); fread(&k, 8, 1, f); fseek(f, k * sizeof(PictureEdges::Stroke), SEEK_CUR); }
            fclose(f); ok = true;
        }
        if (!ok) continue;
        // From the stock to the view, where a greater third coordinate is nearer to the viewer.
        const auto view = [&](const P& p) { double e[3]; for (int r = 0; r < 3; ++r) e[r] = M[r] * p.x + M[4 + r] * p.y + M[8 + r] * p.z + M[12 + r]; return std::array<double, 3>{e[0], e[1], e[2]}; };
        const auto e = view({x, y, z});
        // Pixels in a picture of 1264 by 948, with y downwards: a projected x of 0 lands at 632.
        // There is no division by depth, so this holds for parallel projection only. The length of
        // a pixel in view units is kept in one.
        const double px = (Q[0] * e[0] + Q[12] + 1) / 2 * 1264, py = (1 - Q[5] * e[1] - Q[13]) / 2 * 948, one = 1 / (Q[0] * 632);
        if (px < 0 || py < 0 || px > 1264 || py > 948) continue;
        // Less than 8 pixels from a place already reported, this one would point at the same spot.
        // Hidden places aren't remembered, so they don't suppress their neighbours.
        bool near = false; for (const auto& q : seen) near |= std::hypot(q[0] - px, q[1] - py) < 8; if (near) continue;
        // seen at any of four places a pixel and a half around
        bool isSeen = false;
        // The place itself comes first; a single free line of sight is enough.
        for (const auto& [dx, dy] : {std::pair(0., 0.), {1.5, 0.}, {-1.5, 0.}, {0., 1.5}, {0., -1.5}})
        {
            const double X = e[0] + dx * one, Y = e[1] + dy * one; bool hidden = false;
            for (const auto& tri : t)
            {
                const auto a = view(tri[0].position), b = view(tri[1].position), c = view(tri[2].position);
                // Twice the area as seen from here; a triangle seen edge-on covers nothing, and
                // the division below would fail.
                const double d = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]); if (std::abs(d) < 1e-12) continue;
                // Shares of the second and third corner at the point: inside, neither is negative
                // and their sum is at most 1.
                const double u = ((X - a[0]) * (c[1] - a[1]) - (Y - a[1]) * (c[0] - a[0])) / d, w = ((b[0] - a[0]) * (Y - a[1]) - (b[1] - a[1]) * (X - a[0])) / d;
                if (u < 0 || w < 0 || u + w > 1) continue;
                // Only what lies more than four pixel lengths in front hides the place. Without
                // that margin, the faces that meet there could hide it themselves.
                if (a[2] + u * (b[2] - a[2]) + w * (c[2] - a[2]) > e[2] + 4 * one) { hidden = true; break; }
            }
            if (!hidden) { isSeen = true; break; }
        }
        if (!isSeen) continue;
        // Whatever followed the place in the input line is passed on unchanged.
        seen.push_back({px, py}); std::string rest; std::getline(s, rest);
        printf("%s-a.png %.0f,%.0f %s%s\n", job.c_str(), px, py, place.c_str(), rest.c_str());
    }
}
