// crops OLD NEW OUT.png NAME...: where the pictures of two folders differ most, old above new, twice as large
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>
int main(int n, char** w)
{
    constexpr int S = 250, K = 4;
    // A cell holds two squares of 500 with 4 rows between them, and margins of 8 and 20. Rows are
    // rounded up, so 5 names take 2.
    const int count = n - 4, rows = (count + K - 1) / K, X = K * (2 * S + 8), Y = rows * (4 * S + 24);
    std::vector<unsigned char> out(3 * X * Y, 200);
    for (int k = 0; k < count; ++k)
    {
        int x, y, c; unsigned char* p[2];
        // Both pictures must be equally large, since x and y keep the size of the second.
        for (int i : {0, 1}) p[i] = stbi_load((std::string(w[1 + i]) + "/" + w[4 + k] + ".png").c_str(), &x, &y, &c, 3);
        if (!p[0] || !p[1]) continue;
        // Starting below 0 takes the first window even if nothing differs.
        int best = -1, bx = 0, by = 0;
        // Windows move by 50, so neighbours overlap and a difference is hardly cut apart.
        for (int v = 0; v + S <= y; v += S / 5) for (int u = 0; u + S <= x; u += S / 5)
        {
            int sum = 0;
            for (int b = 0; b < S; ++b) for (int a = 0; a < S; ++a) { const int i = 3 * ((v + b) * x + u + a); for (int c : {0, 1, 2}) sum += std::abs(p[0][i + c] - p[1][i + c]) > 30; }
            if (sum > best) best = sum, bx = u, by = v;
        }
        // Halving a and b repeats each pixel in a square of 2 by 2.
        for (int i : {0, 1}) for (int b = 0; b < 2 * S; ++b) for (int a = 0; a < 2 * S; ++a)
            std::copy_n(p[i] + 3 * ((by + b / 2) * x + bx + a / 2), 3, out.data() + 3 * (((k / K) * (4 * S + 24) + i * (2 * S + 4) + b) * X + (k % K) * (2 * S + 8) + a));
    }
    stbi_write_png(w[3], X, Y, 3, out.data(), 3 * X);
}
