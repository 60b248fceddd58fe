// Grooves of V mills that climb, many on one block, and lands between V grooves. See README.md.
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
// Cuts V grooves in rows to try how they come out. Veins varies tip and slope over a grid of 25
// climbing grooves, Lands leaves narrow strips between parallel ones, and Env lets environment
// variables replace the default sizes without a new build.
static float Env(const char* n, float d) { const char* v = getenv(n); return v ? std::atof(v) : d; }
static void Veins(Host& h, float halfAngle)
{
    const float d = Env("D", 0.28f), turn = Env("TURN", 0.5236f);
    h.Block(d, {36, 42, 12});
    const float tips[] = {1.07f, 1.3f, 1.6f, 2.1f, 2.8f}, slopes[] = {0.05f, 0.15f, 0.3f, 0.5f, 0.8f};
    for (int i = 0; i < 5; ++i)
    {
        h.Use(Cone(tips[i] * d, halfAngle, 8), i + 1);
        for (int k = 0; k < 5; ++k)
        {
            const float x = 4 + 7 * i, y = 3 + 8 * k, s = slopes[k], l = 5, u = std::sin(turn), v = std::cos(turn);
            // Every groove ends 0.6 below the top at 12; with slope 0.8 it starts at 7.4, being 5
            // long in plan.
            h.Cut({x - l * u / 2, y - l * v / 2 + 1.5f, 11.4f - s * l}, {x + l * u / 2, y + l * v / 2 + 1.5f, 11.4f});
        }
    }
}
static void Lands(Host& h, float angle)
{
    const float d = 0.16f;
    h.Block(d, {26, 16, 8}); h.Use(Cone(0.1, angle, 10), 1);
    // The grooves are 1 deep, so each is 0.1 + 2 tan(angle) wide at the top: at 45 degrees the
    // pitch is 2.2.
    const float land = Env("LAND", 0.1f), pitch = 0.1f + 2 * std::tan(angle * kPi / 180) + land, lean = Env("LEAN", 0);
    for (int i = 0; i < 9; ++i) h.Cut({3 + pitch * i - lean * 12, -4, 7}, {3 + pitch * i + lean * 12, 20, 7});
}
// Job c runs 10 in plan, so slope 0.3 climbs from 7.1 to 10.1.
const std::vector<Job> kJobs{
    {"c", "h171 with a slope of its own", {}, [](Host& h) { const float s = Env("SLOPE", 0.3f); h.Block(0.28f, {24, 16, 10}); h.Use(Cone(0.3, 30, 3), 1); h.Cut({9.5f, 3.67f, 8.6f - 5 * s}, {14.5f, 12.33f, 8.6f + 5 * s}); }},
    {"v30", "veins, half angle 30", {}, [](Host& h) { Veins(h, 30); }},
    {"v45", "veins, half angle 45", {}, [](Host& h) { Veins(h, 45); }},
    {"v15", "veins, half angle 15", {}, [](Host& h) { Veins(h, 15); }},
    {"l45", "lands between V grooves", {}, [](Host& h) { Lands(h, 45); }},
    {"l30", "lands between V grooves", {}, [](Host& h) { Lands(h, 30); }},
};
#include "main.inc"
