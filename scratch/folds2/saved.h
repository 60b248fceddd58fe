// Reads what a library with ../folds/dump.py saved, and how its views look at it.
#pragma once
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
using namespace Verifier;
using P = cadcam::qdTPoint3d<float>;
using T = std::array<PictureVertex, 3>;
// Holds one saved picture as flat lists and projects its points. The constructor joins the
// triangles and strokes of all pieces, dropping the boxes and the solid flag, then reads the views
// from a second file beside it. If the picture can't be opened all lists stay empty; data that
// ends early stops the program.
struct Saved
{
    std::vector<T> triangles;
    std::vector<PictureEdges::Stroke> strokes;
    std::vector<std::array<double, 32>> views;
    Saved(const char* name)
    {
        FILE* f = fopen(name, "rb");
        if (!f) return;
        const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool isSolid; read(isSolid);
        std::size_t count; read(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            geom::TAlignedBox3<float> box; read(box);
            std::size_t k; read(k);
            // The list grows first and is then filled at its tail; with k = 0 there is no element
            // to point at, so the read is skipped.
            triangles.resize(triangles.size() + k);
            if (k && fread(&triangles[triangles.size() - k], sizeof(T), k, f) != k) exit(4);
            read(k);
            const std::size_t old = strokes.size(); strokes.resize(old + k);
            if (k && fread(&strokes[old], sizeof strokes[0], k, f) != k) exit(5);
        }
        fclose(f);
        f = fopen((std::string(name) + ".views").c_str(), "rb");
        std::array<double, 32> m;
        while (f && fread(&m, sizeof m, 1, f) == 1) views.push_back(m);
        if (f) fclose(f);
    }
    // view must be an index into views.
    P Show(const P& p, int view) const // pixel, and depth: nearer is less
    {
        const auto& m = views[view]; double e[4], c[3];
        // The model matrix by columns, then the projection from m[16] on. There is no division by
        // w, so it holds for projections that leave w at 1.
        for (int i = 0; i < 4; ++i) e[i] = m[i] * p.x + m[4 + i] * p.y + m[8 + i] * p.z + m[12 + i];
        for (int i = 0; i < 3; ++i) c[i] = m[16 + i] * e[0] + m[20 + i] * e[1] + m[24 + i] * e[2] + m[28 + i];
        // Maps -1..1 to a picture of 1264 by 948, halves 632 and 474, with y turned down: the
        // centre (0, 0) becomes (632, 474).
        return {float((c[0] + 1) * 632), float((1 - c[1]) * 474), float(c[2])};
    }
};
