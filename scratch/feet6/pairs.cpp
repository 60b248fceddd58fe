// pairs FOLDER OUT.png COLUMNS TIMES HALF < "JOB n at X,Y twin U,V ...": each place beside its twin, enlarged; numbers go row by row
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <string>
#include <vector>
// Reads pairs of places from standard input and draws them as a sheet of enlarged squares, two to
// a cell. Lines that don't have the expected form are dropped before the sheet is laid out, so
// they take no number.
int main(int, char** a)
{
    // S is the side of one enlarged square: r = 20 and t = 4 give 160 pixels.
    const int cols = atoi(a[3]), t = atoi(a[4]), r = atoi(a[5]), S = 2 * r * t;
    struct P { std::string j; int c[4]; }; std::vector<P> ps; char line[500], job[50]; int n;
    while (fgets(line, 500, stdin)) { P p; if (sscanf(line, "%49s %d at %d,%d twin %d,%d", job, &n, p.c, p.c + 1, p.c + 2, p.c + 3) == 6) p.j = job, ps.push_back(p); }
    // Rows round up: 7 places in 3 columns need (7 + 2) / 3 = 3 rows.
    const int rows = (ps.size() + cols - 1) / cols, W = cols * (2 * S + 6), H = rows * (S + 4); std::vector<unsigned char> o(3 * W * H, 255);
    std::string last; unsigned char* im = nullptr; int w = 0, h = 0, c;
    for (std::size_t i = 0; i < ps.size(); ++i)
    {
        // Loads only when the job changes, so lines of one job should stand together.
        if (ps[i].j != last) { free(im); im = stbi_load((std::string(a[1]) + "/" + ps[i].j + "-a.png").c_str(), &w, &h, &c, 3); last = ps[i].j; }
        // The cell stays white, which keeps the numbering of later cells right.
        if (!im) continue;
        for (int k : {0, 1}) for (int y = 0; y < S; ++y) for (int x = 0; x < S; ++x)
        {
            // Places near the border repeat the border pixels: column 5 with r = 20 starts at -15,
            // which becomes 0.
            const int u = std::clamp(ps[i].c[2 * k] - r + x / t, 0, w - 1), v = std::clamp(ps[i].c[2 * k + 1] - r + y / t, 0, h - 1);
            memcpy(&o[3 * ((i / cols * (S + 4) + y) * W + i % cols * (2 * S + 6) + k * (S + 1) + x)], im + 3 * (v * w + u), 3);
        }
    }
    stbi_write_png(a[2], W, H, 3, o.data(), 3 * W);
}
