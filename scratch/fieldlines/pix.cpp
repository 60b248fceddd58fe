// pix IN.png X Y W H: the pixels' values, red green blue
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
int main(int n, char** a)
{
    int w, h, c;
    unsigned char* p = stbi_load(a[1], &w, &h, &c, 3);
    const int x0 = atoi(a[2]), y0 = atoi(a[3]), W = atoi(a[4]), H = atoi(a[5]);
    for (int y = y0; y < y0 + H; ++y, puts(""))
        for (int x = x0; x < x0 + W; ++x)
            printf("%02x%02x%02x ", p[3 * (y * w + x)], p[3 * (y * w + x) + 1], p[3 * (y * w + x) + 2]);
}
