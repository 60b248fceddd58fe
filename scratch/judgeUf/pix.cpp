/*
 * Exits with 0 if red dips at the middle one of three fixed points in row 480, by more than 6 from
 * the left and 12 from the right, with the left above 140, else with 1.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
int main(int, char** a) { int w, h, n; const auto* p = stbi_load(a[1], &w, &h, &n, 3); const auto r = [&](int x, int y) { return p[3 * (y * w + x)]; }; const int l = r(775, 480), m = r(820, 480), q = r(885, 480); std::printf("%d %d %d\n", l, m, q); return l - m > 6 && q - m > 12 && l > 140 ? 0 : 1; }
