// count SAVED...: share of triangles by how much they bend within the shortest median edge
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <algorithm>
using namespace Verifier;
// Bend is measured per triangle as the greatest difference of corner normals divided by the side's
// length. Scaled by the file's nail, it gives the bend over one typical short side, which is
// compared with the limits.
int main(int n, char** a)
{
    const float lim[] = {0.005, 0.01f, 0.02f, 0.04f, 0.08f};
    double sum[5] = {}, all = 0;
    for (int j = 1; j < n; ++j)
    {
        FILE* f = fopen(a[j], "rb"); const auto read = [f](auto& v) { if (fread(&v, sizeof v, 1, f) != 1) exit(3); };
        bool s; read(s); std::size_t count; read(count);
        std::vector<float> slopes, sizes;
        for (std::size_t i = 0; i < count; ++i)
        {
            geom::TAlignedBox3<float> box; read(box); std::size_t k; read(k); Picture t(k); if (k) fread(t.data(), sizeof t[0], k, f);
            // The edges go unused, but they must be read to bring the stream to the next box.
            read(k); StockPicture::Edges e(k); if (k) fread(e.data(), sizeof e[0], k, f);
            for (auto& q : t)
            {
                float most = 0, size = 1e9;
                for (int c = 0; c < 3; ++c)
                {
                    const float l = Length(q[c].position - q[(c + 1) % 3].position);
                    // A side of zero length is left out of the bend to avoid dividing by zero, yet
                    // it still makes size 0.
                    if (l > 0) most = std::max(most, Length(q[c].normal - q[(c + 1) % 3].normal) / l);
                    size = std::min(size, l);
                }
                slopes.push_back(most), sizes.push_back(size);
            }
        }
        fclose(f);
        // This reorders sizes, so afterwards they no longer match slopes index by index.
        std::nth_element(sizes.begin(), sizes.begin() + sizes.size() / 2, sizes.end());
        const float nail = sizes[sizes.size() / 2];
        printf("%-5s %7zu nail %.3f ", strrchr(a[j], '/') + 1, slopes.size(), nail);
        // With a bend of 0.05 and a nail of 0.5 the product is 0.025, which counts for the first
        // three limits.
        for (int i = 0; i < 5; ++i) { double c = std::ranges::count_if(slopes, [&](float v) { return v * nail > lim[i]; }); sum[i] += c; printf(" %5.1f", 100 * c / slopes.size()); }
        all += slopes.size();
        puts("");
    }
    printf("all"); for (double v : sum) printf(" %.1f", 100 * v / all); puts("");
}
