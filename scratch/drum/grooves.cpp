/*
 * Cuts one slanting groove into a round bar per job, the jobs differing in how steeply it climbs
 * along the bar.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
// Points lie on the unrolled bar: x is radius times angle, about 0.6 to either side of -90
// degrees. With climb 10, y runs from 14 to 26.
void Groove(Host& h, float climb) { h.Bar(0.17f, 26, 40); Turned(h, Wrap(26)); h.Use(End(8), 1); std::vector<P> p; for (int i = 0; i <= 46; ++i) p.push_back({26 * (-kPi/2 -0.6f + 0.026f * i), 20 + climb * (-0.6f + 0.026f * i), -5}); h.Path(p), Turned(h); }
const std::vector<Job> kJobs{
 {"c10", "", {"0,-22,20,8,-60,0", "0,-22,20,8,-110,0"}, [](Host& h) { Groove(h, 10); }},
 {"c15", "", {"0,-22,20,8,-60,0", "0,-22,20,8,-110,0"}, [](Host& h) { Groove(h, 15); }},
 {"c20", "", {"0,-22,20,8,-60,0", "0,-22,20,8,-110,0"}, [](Host& h) { Groove(h, 20); }},
 {"c25", "", {"0,-22,20,8,-60,0", "0,-22,20,8,-110,0"}, [](Host& h) { Groove(h, 25); }},
};
#include "main.inc"
