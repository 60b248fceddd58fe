// differ OLD NEW: how many points of the pictures in two folders look different, most first
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

// Walks the first folder, loads each picture with its namesake from the second and counts the
// pixels that clearly differ. Names with a count above zero are sorted and printed on one line.
int main(int, char** words)
{
    std::vector<std::pair<int, std::string>> found;
    for (const auto& file : std::filesystem::directory_iterator(words[1]))
    {
        const std::string name = file.path().filename();
        int x = 0, y = 0, u = 0, v = 0, c = 0;
        // The 3 asks for RGB whatever the file holds, so both arrays have three bytes per pixel.
        unsigned char* const a = stbi_load(file.path().c_str(), &x, &y, &c, 3);
        unsigned char* const b = stbi_load((std::string(words[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        int count = 0;
        // A picture that is missing or of another size keeps count 0 and isn't listed.
        if (a && b && x == u && y == v)
            for (int i = 0; i < 3 * x * y; i += 3)
                count += std::max({std::abs(a[i] - b[i]), std::abs(a[i + 1] - b[i + 1]), std::abs(a[i + 2] - b[i + 2])}) > 30;
        if (count > 0)
            found.push_back({count, name});
        free(a), free(b);
    }
    // Sorting through reverse iterators puts the largest count first.
    std::sort(found.rbegin(), found.rend());
    for (const auto& [count, name] : found)
        std::printf("%s %d, ", name.c_str(), count);
    std::puts("");
}
