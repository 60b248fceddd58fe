// crops OUT.png W H FOLDER,FOLDER,... PICTURE:X,Y [PICTURE:X,Y ...]: one row a place, one column a folder
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>
int main(int n, char** a)
{
    const int W = atoi(a[2]), H = atoi(a[3]);
    std::vector<std::string> f;
    for (char* p = strtok(a[4], ","); p; p = strtok(nullptr, ",")) f.push_back(p);
    // Each cell has a gap of 4 pixels to its right and below. Three folders at W 100 make a sheet
    // 312 wide; the places start at the sixth entry of the argument list.
    const int rows = n - 5, cols = f.size(), SW = cols * (W + 4), SH = rows * (H + 4);
    // The sheet starts white, so gaps, missing pictures and parts of a crop beyond the picture's
    // right or lower edge stay white.
    std::vector<unsigned char> s(3ull * SW * SH, 255);
    for (int r = 0; r < rows; ++r)
    {
        char name[99]; int x0, y0;
        // The width 98 leaves room for the closing zero in name.
        sscanf(a[5 + r], "%98[^:]:%d,%d", name, &x0, &y0);
        for (int c = 0; c < cols; ++c)
        {
            int w, h, k;
            unsigned char* p = stbi_load((f[c] + "/" + name + ".png").c_str(), &w, &h, &k, 3);
            if (!p) { printf("%s %s missing\n", f[c].c_str(), name); continue; }
            for (int y = 0; y < H && y0 + y < h; ++y)
                for (int x = 0; x < W && x0 + x < w; ++x)
                    memcpy(&s[3ull * ((r * (H + 4) + y) * SW + c * (W + 4) + x)], p + 3 * ((y0 + y) * w + x0 + x), 3);
            free(p);
        }
    }
    // The writer returns zero on failure, so the program then exits with 1.
    return !stbi_write_png(a[1], SW, SH, 3, s.data(), 3 * SW);
}
