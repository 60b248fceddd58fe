// cmpg A B: which pictures of two folders differ: pixels, clearly different ones, the most
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <filesystem>
#include <cstdio>
#include <cstdlib>
#include <set>
int main(int, char** v)
{
    // The set sorts the names, so the output has the same order whatever order the directory is
    // read in.
    std::set<std::filesystem::path> names;
    // The names come from the first folder, so a picture that exists in the second alone is not
    // mentioned.
    for (auto& e : std::filesystem::directory_iterator(v[1])) if (e.path().extension() == ".png") names.insert(e.path().filename());
    for (auto& n : names)
    {
        int w, h, c;
        auto* a = stbi_load((std::filesystem::path(v[1]) / n).c_str(), &w, &h, &c, 3);
        auto* b = stbi_load((std::filesystem::path(v[2]) / n).c_str(), &w, &h, &c, 3);
        if (!a || !b) { std::printf("%s missing\n", n.c_str()); continue; }
        int some = 0, clear = 0, most = 0;
        for (int i = 0; i < w * h; ++i)
        {
            int d = 0;
            // The channel that differs most decides: (10,20,30) against (12,50,30) gives 30, which
            // counts as some and as clear. Differences up to 4 count as equal, and a picture with
            // no larger ones prints nothing.
            for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(a[3 * i + k] - b[3 * i + k]));
            some += d > 4, clear += d > 24, most = std::max(most, d);
        }
        if (some) std::printf("%s %d pixels, %d clearly, most %d\n", n.c_str(), some, clear, most);
        free(a), free(b);
    }
}
