// score TRUTH OLD NEW: how much pictures differ from finer ones, blurred; jobs whose score changes, worst first
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>
// Scores how far two sets of pictures lie from finer ones and lists the jobs whose score moved.
// Load blurs each picture over 5 by 5 pixels, Far adds up what still differs by more than 12, and
// main walks the NEW folder, so a job must be there to count. A failed load leaves the picture
// empty, and main skips that job.
struct Pic { int w = 0, h = 0; std::vector<float> v; };
Pic Load(const std::string& f) { Pic p; int c; unsigned char* a = stbi_load(f.c_str(), &p.w, &p.h, &c, 3); if (!a) return p; const int R = 2; std::vector<float> t(3ull * p.w * p.h); p.v.resize(t.size());
 // Sides are clamped: at x 0 the columns 0, 0, 0, 1, 2 are averaged.
 auto blur = [&](auto& in, auto& out, int dx, int dy) { for (int y = 0; y < p.h; ++y) for (int x = 0; x < p.w; ++x) for (int k = 0; k < 3; ++k) { float s = 0; for (int i = -R; i <= R; ++i) s += in[3 * (std::clamp(y + i * dy, 0, p.h - 1) * p.w + std::clamp(x + i * dx, 0, p.w - 1)) + k]; out[3 * (y * p.w + x) + k] = s / (2 * R + 1); } };
 blur(a, t, 1, 0); blur(t, p.v, 0, 1); free(a); return p; }
// A difference of 12 adds nothing, one of 13 adds 0.013.
double Far(const Pic& a, const Pic& b) { double s = 0; for (size_t i = 0; i < a.v.size(); ++i) { const double d = std::abs(a.v[i] - b.v[i]); if (d > 12) s += d; } return s / 1000; }
int main(int, char** w) { std::vector<std::tuple<double, std::string, double, double>> all; double so = 0, sn = 0;
 for (const auto& f : std::filesystem::directory_iterator(w[3])) { const std::string n = f.path().filename(); const Pic t = Load(std::string(w[1]) + "/" + n), o = Load(std::string(w[2]) + "/" + n), c = Load(f.path()); if (t.v.size() != c.v.size() || o.v.size() != c.v.size() || t.v.empty()) continue; const double a = Far(t, o), b = Far(t, c); so += a, sn += b; if (std::abs(a - b) > 0.3) all.push_back({b - a, n, a, b}); }
 // Positive changes, further from the truth, come first.
 std::sort(all.rbegin(), all.rend()); std::printf("sum %.0f -> %.0f\n", so, sn); for (auto& [d, n, a, b] : all) std::printf("%s %+.1f (%.0f) ", n.c_str(), d, a); std::puts(""); }
