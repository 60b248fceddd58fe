/*
 * Mills up to four islands with sloping walls out of a field and collects the jobs of jobs.inc for
 * the main at the end. Islands first builds a plan of each outline at the top, then clears around
 * it in levels, finishes the walls and, if asked, runs along the foot. All three stages use the
 * same plans and only change the distance from the outline, which grows with depth by the tangent
 * of the draft.
 */
#include <array>
#include <tuple>
#include "../judgeXf/frame.inc"
#include "../judgeXf/ways.inc"
#include "../judgeXf/cam.inc"
#include "../judgeXf/skin.inc"
#include "../judgeXf/more.inc"
#include "../judgeXf/shop.inc"
#include "../judgeXf/teach.inc"
#include "../judgeXf/sunk.inc"
#include "../judgeXf/nest.inc"
#include "../judgeXf/sharp.inc"
#include "../judgeXf/rest.inc"
#include "../judgeXf/steep.inc"
#include "../judgeXf/trade.inc"
#include "../judgeZf/plan.inc"
/// Islands side by side, drafted by so many degrees: by a ball mill in levels, or by tapered mills; the foot by a ball mill of `pencil`.
void Islands(Host& h, float nails, std::vector<float> drafts, float ball, float step, float pencil)
{
    // Cells form two columns and two rows, which holds at most four drafts.
    const float top = 24, low = 8; const int n = drafts.size(), across = n > 1 ? 2 : 1; const float cell = n > 1 ? 76 : 110, s = n > 1 ? 22 : 38;
    h.Field(nails, {cell * across, cell * across, top});
    std::vector<Plan> plans;
    for (int k = 0; k < n; ++k)
    {
        const float x = cell * (k % 2 + 0.5f), y = cell * (k / 2 + 0.5f); std::vector<P> o; P at{0, 0, 0};
        for (const float a : {0.f, 2.f, 30.f, 45.f, 83.f, 90.f, 118.f, 150.f, 179.f, 195.f, 225.f, 262.f, 270.f, 300.f, 315.f, 344.f}) o.push_back(at), at = at + P{std::cos(a * kPi / 180), std::sin(a * kPi / 180), 0};
        // Sixteen unit steps do not quite end where they began; the gap is spread evenly, point i
        // taking i/16 of it.
        for (std::size_t i = 0; i < o.size(); ++i) o[i] = o[i] - at * (float(i) / o.size()); // closed
        P a = o[0], b = o[0]; for (const P& p : o) a = {std::min(a.x, p.x), std::min(a.y, p.y), 0}, b = {std::max(b.x, p.x), std::max(b.y, p.y), 0};
        // Centres the outline in its cell and scales its longer side to 2 * s, that is 44 or 76.
        const float f = 2 * s / std::max(b.x - a.x, b.y - a.y); for (P& p : o) p = P{x + (p.x - (a.x + b.x) / 2) * f, y + (p.y - (a.y + b.y) / 2) * f, 0};
        plans.emplace_back(P{x - cell / 2 - 8, y - cell / 2 - 8, 0}, P{x + cell / 2 + 8, y + cell / 2 + 8, 0}, 0.2f, [&](float u, float v) { return -Signed(o, u, v); }); // at the top
    }
    h.Use(End(12), 1);
    // Levels 20, 16, 12 and 8; the 0.01 keeps rounding from losing the last. The mill's radius of
    // 6 plus 0.5 stays clear of the wall, and rings 10 apart lead inwards to it.
    for (int k = 0; k < n; ++k) { const float t = std::tan(drafts[k] * kPi / 180); for (float z = top - 4; z >= low - 0.01f; z -= 4) { for (float l = 7 + (top - low) * t + 10 * 3; l > 6.5f + (top - z) * t; l -= 10) for (const auto& w : plans[k].Ways(l, z)) h.Path(Thinned(w, 0.004f)); Edge(h, plans[k], 6.5f + (top - z) * t, z, 0); } }
    for (int k = 0; k < n; ++k)
    {
        const float lean = drafts[k] * kPi / 180, t = std::tan(lean), c = std::cos(lean), q = std::sin(lean);
        // The middle sits r above the tip, so the wall is taken at that height, and r / c is the
        // level distance to a leaning wall. For r 3, z 8 and 10 degrees: 13 * 0.176 + 3.046 =
        // 5.34.
        const auto clear = [&](float r, float z) { return (top - z - r) * t + r / c; }; // of a ball's middle when its tip is at z
        // The loop stops above low and the foot gets a pass of its own, so it is reached whatever
        // the step.
        if (ball > 0) { h.Use(Ball(ball), 2); for (float z = top - step; z > low; z -= step) Edge(h, plans[k], clear(ball / 2, z), z, 0); Edge(h, plans[k], clear(ball / 2, low), low, 0); }
        else { h.Use(Taper(4, drafts[k]), 2); Edge(h, plans[k], 2 + (top - low) * t, low, 0); }
        // After tapered mills the ball goes 1 deeper than the floor at low.
        if (pencil > 0) { h.Use(Ball(pencil), 4); Edge(h, plans[k], clear(pencil / 2, low - (ball > 0 ? 0 : 1)), low - (ball > 0 ? 0 : 1), 0); }
        (void)q;
    }
}
const std::vector<Job> kJobs{
#include "jobs.inc"
};
#include "../judgeYf/main.inc"
