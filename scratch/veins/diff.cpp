// diff A B: pictures of both folders that differ, most first
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
// Compares the PNG pictures that two folders share by name and prints those with differing pixels,
// most first. Pictures that fail to load or differ in width are left out of the count.
int main(int, char** a)
{
    std::vector<std::pair<int, std::string>> r; int n = 0;
    for (auto& e : std::filesystem::directory_iterator(a[1]))
    {
        const std::string f = e.path().filename();
        int w, h, c, w2, h2;
        if (!f.ends_with(".png") || !std::filesystem::exists(std::string(a[2]) + "/" + f)) continue;
        auto* p = stbi_load(e.path().c_str(), &w, &h, &c, 3); auto* q = stbi_load((std::string(a[2]) + "/" + f).c_str(), &w2, &h2, &c, 3);
        if (!p || !q || w != w2) continue;
        ++n; int d = 0;
        // The largest channel difference decides, so a pixel counts once, and only above 30.
        for (int i = 0; i < w * h; ++i) { int m = 0; for (int k = 0; k < 3; ++k) m = std::max(m, std::abs(p[3 * i + k] - q[3 * i + k])); d += m > 30; }
        // Cuts off the four characters of ".png", which the check above made sure of.
        if (d) r.push_back({d, f.substr(0, f.size() - 4)});
        stbi_image_free(p), stbi_image_free(q);
    }
    std::sort(r.rbegin(), r.rend());
    std::printf("%d pictures, %zu differ:", n, r.size()); for (auto& [d, f] : r) std::printf(" %s:%d", f.c_str(), d); std::puts("");
}
