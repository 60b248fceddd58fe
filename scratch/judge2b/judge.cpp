#include "../judgeXb/frame.inc"
#include "../judgeXb/ways.inc"
#include "../judgeXb/cam.inc"
#include "../judgeXb/skin.inc"
#include "../judgeXb/more.inc"
#include "../judgeXb/shop.inc"
#include "../judgeXb/nook.inc"
#include "../judgeXb/form.inc"
#include "../judgeXb/coil.inc"
#include "../judgeXb/teach.inc"
#include "../judgeXb/nest.inc"
#include "../judgeXb/trade.inc"
/// A blade's section around the origin, chord along x.
Outline Airfoil(float chord, float thick, float camber, float turn)
{
    Outline low, up;
    for (int i = 0; i <= 50; ++i) { const float s = 0.5f * (1 - std::cos(kPi * i / 50)), t = 5 * thick * (0.2969f * std::sqrt(s) - 0.126f * s - 0.3516f * s * s + 0.2843f * s * s * s - 0.1036f * s * s * s * s), m = 4 * camber * s * (1 - s); low.push_back({chord * (s - 0.5f), chord * (m - t), 0}), up.push_back({chord * (s - 0.5f), chord * (m + t), 0}); }
    low.insert(low.end(), up.rbegin(), up.rend()); low.erase(low.begin() + 51), low.pop_back(); for (P& p : low) p = {p.x * std::cos(turn) - p.y * std::sin(turn), p.x * std::sin(turn) + p.y * std::cos(turn), 0}; return low;
}
/// A thread mill on a leaning face: in and out on half a circle, along the thread between.
void Tap(Host& h, float x, float y, float r, float from, float to, float pitch)
{
    std::vector<P> p; const auto bend = [&](float a, float z) { for (int i = 0; i <= 20; ++i) p.push_back(On(x + r / 2, y, r / 2, a + kPi * i / 20, z + pitch / 2 * i / 20)); };
    bend(kPi, from - pitch / 2); const int n = int((to - from) / pitch + 0.5f) * 60; for (int i = 1; i < n; ++i) p.push_back(On(x, y, r, kPi * i / 30, from + pitch * i / 60)); bend(0, from + pitch * n / 60); h.Path(p);
}
/// A rounded square around the origin: the same number of points on each piece, whatever its size and turn.
Outline Squared(float half, float corner, float turn, int bow = 16, int edge = 30)
{
    Outline o; const float in = half - corner;
    for (int i = 0; i < 4; ++i) { const P c = On(0, 0, in * std::sqrt(2.f), turn + kPi / 4 + i * kPi / 2, 0), d = On(0, 0, in * std::sqrt(2.f), turn + kPi / 4 + (i + 1) * kPi / 2, 0), n = On(0, 0, corner, turn + (i + 1) * kPi / 2, 0); for (int k = 0; k < bow; ++k) o.push_back(c + On(0, 0, corner, turn + (i + float(k) / bow) * kPi / 2, 0)); for (int k = 0; k < edge; ++k) o.push_back(c + n + (d - c) * (float(k) / edge)); }
    return o;
}
const std::vector<Job> kJobs{
#include "boards.inc"
#include "single.inc"
};
#include "../judgeYf/main.inc"
