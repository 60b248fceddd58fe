// sheet OUT.png COLUMNS FILE...: pictures side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

// Loads all pictures, checks that they share one size, copies them row by row into a white sheet
// and writes it as PNG.
int main(int count, char** words)
{
    // Rounds up: 7 pictures in 3 columns need (7 + 2) / 3 = 3 rows.
    const int columns = std::atoi(words[2]), n = count - 3, rows = (n + columns - 1) / columns;
    std::vector<unsigned char*> pictures(n);
    int w = 0, h = 0;
    for (int i = 0; i < n; ++i)
    {
        int x = 0, y = 0, c = 0;
        pictures[i] = stbi_load(words[i + 3], &x, &y, &c, 3);
        // The first picture sets the size for the others.
        if (!pictures[i] || (i > 0 && (x != w || y != h)))
            return std::fprintf(stderr, "%s: missing, or of another size\n", words[i + 3]), 1;
        w = x, h = y;
    }
    std::vector<unsigned char> sheet(3ull * w * h * columns * rows, 255);
    // In 3 columns, picture 4 goes to row 1, column 1.
    for (int i = 0; i < n; ++i)
        for (int y = 0; y < h; ++y)
            std::memcpy(&sheet[3ull * ((i / columns * h + y) * w * columns + i % columns * w)], pictures[i] + 3 * w * y, 3 * w);
    // stbi_write_png returns zero on failure, so the negation gives exit code 0 on success.
    return !stbi_write_png(words[1], w * columns, h * rows, 3, sheet.data(), 3 * w * columns);
}
