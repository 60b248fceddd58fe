/*
 * Cuts test pieces with narrow strokes or small holes, row by row wider, and lists them as jobs
 * for the main that is included last. Strokes and Points lay out the pattern and call the job's
 * callback once per row: it takes up the tool, as number 9, and returns the depth that gives the
 * wanted width at the surface. That call has to come before the cuts of its row, which use the
 * tool it chose.
 */
#include "../judgeVb/frame.inc"
/// Strokes 2 to 4 nail distances wide (rows) in six directions (columns), each with two ends.
template <class MakeTool> void Strokes(Host& h, MakeTool use, float nails = 0.26f)
{
    // The moves at z 50 run far above the face at 5.6 and remove nothing; they give numbers 2 to 8
    // a tool and a move before 9 cuts.
    h.Block(nails, {22, 18, 6}); h.Use(End(20), 1); h.Plane(-5, -5, 27, 23, 15, 5.6f); for (int i = 2; i < 9; ++i) h.Use(End(20), i), h.Cut({0, 0, 50}, {1, 0, 50});
    int n = 0;
    float y = 2;
    for (const float width : {2.f, 2.25f, 2.5f, 3.f, 4.f})
    {
        const float depth = use(h, width * nails);
        for (int i = 0; i < 6; ++i)
        {
            // Directions are 15 degrees apart, the last turned by 0.2 more. The shift of x, 0 to
            // 0.102, varies where strokes lie between the nails.
            const float a = i * kPi / 12 + (i == 5 ? 0.2f : 0), x = 2 + 3.6f * i + 0.017f * (++n % 7), z = 5.6f - depth;
            const P s{x - 0.9f * std::cos(a), y - 0.9f * std::sin(a) + 0.9f, z}, e{x + 0.9f * std::cos(a), y + 0.9f * std::sin(a) + 0.9f, z};
            h.Cut({s.x, s.y, 8}, s); h.Cut(s, e); h.Cut(e, {e.x, e.y, 8});
        }
        y += 3.4f;
    }
}
auto ByCone(double angle) { return [angle](Host& h, float w) { h.Use(Cone(0.1, angle, 4), 9); return (w - 0.1f) / 2 / std::tan(angle * kPi / 180); }; }
/// Holes instead: countersinks, centre marks and V-bit points.
template <class MakeTool> void Points(Host& h, MakeTool use, float nails = 0.26f)
{
    h.Block(nails, {22, 18, 6}); h.Use(End(20), 1); h.Plane(-5, -5, 27, 23, 15, 5.6f); for (int i = 2; i < 9; ++i) h.Use(End(20), i), h.Cut({0, 0, 50}, {1, 0, 50});
    int n = 0;
    float y = 1.5f;
    for (const float width : {2.f, 2.25f, 2.5f, 3.f, 3.5f, 4.f, 5.f})
    {
        const float depth = use(h, width * nails);
        for (int i = 0; i < 10; ++i)
        {
            // Periods of 11 and 5 share no factor, so the shifts repeat only after 55 holes.
            const P s{1.5f + 2.1f * i + 0.037f * (n % 11), y + 0.051f * (n % 5), 5.6f - depth}; ++n;
            h.Cut({s.x, s.y, 8}, s); h.Cut(s, {s.x, s.y, 8});
        }
        y += 2.4f;
    }
}
// In B2 a ball of diameter w / 0.866 sinks by half its radius, where its chord is 0.866 of the
// diameter, thus w again.
const std::vector<Job> kJobs{
#include "../digits/digits.inc"
    {"V45", "strokes by V bit 45", {}, [](Host& h) { Strokes(h, ByCone(45)); }},
    {"V30", "strokes by V bit 30", {}, [](Host& h) { Strokes(h, ByCone(30)); }},
    {"V60", "strokes by V bit 60", {}, [](Host& h) { Strokes(h, ByCone(60)); }},
    {"E2", "strokes by end mills, 0.2 deep", {}, [](Host& h) { Strokes(h, [](Host& h, float w) { h.Use(End(w), 9); return 0.2f; }); }},
    {"E8", "strokes by end mills, 0.8 deep", {}, [](Host& h) { Strokes(h, [](Host& h, float w) { h.Use(End(w), 9); return 0.8f; }); }},
    {"B2", "strokes by ball mills, half as deep as their radius", {}, [](Host& h) { Strokes(h, [](Host& h, float w) { h.Use(Ball(w / 0.866f), 9); return w / 0.866f / 4; }); }},
    {"B1", "strokes by ball mills, 0.8 deep", {}, [](Host& h) { Strokes(h, [](Host& h, float w) { h.Use(Ball(w), 9); return 0.8f; }); }},
    {"P45", "points by V bit 45", {}, [](Host& h) { Points(h, ByCone(45)); }},
    {"P59", "points by drill tips", {}, [](Host& h) { Points(h, [](Host& h, float w) { h.Use(Drill(4), 9); return w / 2 * std::tan(31 * kPi / 180); }); }},
    {"P30", "points by V bit 30", {}, [](Host& h) { Points(h, ByCone(30)); }},
};
#include "../judgeVb/main.inc"
