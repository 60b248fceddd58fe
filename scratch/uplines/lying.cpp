// Walls in steps closer than the nails, on stocks that weren't flat (lying cylinders), where nothing finer is looked at. Build: see README.
#include "../judgeQf/frame.inc"
// Cuts slots whose walls shift by less than the nail distance of 0.25, on a lying cylinder and
// again on a flat field. On and Along place cuts on a line through (25, 20), and the job table
// joins a stock with a cutting function.
void Lie(Host& h) { h.Model(VerifierUtil::QDV_FM_FIELD, 0.25f), h.e->SetStockCylinder(50, 15, {0, 20, 0}, {1, 0, 0}, {}, {}), h.Look({0, 5, -15}, {50, 35, 15}); }
P On(float s, float off, float z, float a = 0.3f) { return {25 + s * std::cos(a) - off * std::sin(a), 20 + s * std::sin(a) + off * std::cos(a), z}; }
// At 0.3 this runs from x -22.8 to 72.8, past both ends of the stock.
void Along(Host& h, float off, float z, float a = 0.3f) { h.Cut(On(-50, off, z, a), On(50, off, z, a)); }
void Steps(Host& h) { h.Use(End(10), 1), Along(h, 0, 0); for (float d : {0.15f, -0.15f}) Along(h, d, 5); }
// Turning by 0.01 shifts the wall by 0.25 at 25 from the middle.
void Wedge(Host& h) { h.Use(End(10), 1), Along(h, 0, 0), Along(h, 0, 5, 0.31f); }
void Chamfer(Host& h) { h.Use(End(10), 1), Along(h, 0, 0), h.Use(Cone(2, 45, 14), 2), Along(h, 0, 6); }
void Deeper(Host& h) { h.Use(End(10), 1), Along(h, 0, 5), h.Cut(On(0, 0, -3), On(50, 0, -3)); }
// In l7, with 20 and 12 as diameters, the mills reach y 14.99 to 14.97 and 15.02 to 15.06, either
// side of 60 nail distances.
const std::vector<Job> kJobs{
    {"l1", "steps", {}, [](Host& h) { Lie(h), Steps(h); }},
    {"l2", "wedge", {}, [](Host& h) { Lie(h), Wedge(h); }},
    {"l3", "chamfer", {}, [](Host& h) { Lie(h), Chamfer(h); }},
    {"l4", "deeper", {}, [](Host& h) { Lie(h), Deeper(h); }},
    {"l5", "steps, flat", {}, [](Host& h) { h.Field(0.25f, {50, 40, 12}, {0, 0, -10}), Steps(h); }},
    {"l6", "wedge, flat", {}, [](Host& h) { h.Field(0.25f, {50, 40, 12}, {0, 0, -10}), Wedge(h); }},
    {"l7", "big mill pokes a little over a line of nails, flat", {}, [](Host& h) { h.Field(0.25f, {50, 40, 12}, {0, 0, -10}); h.Use(End(20), 1); for (int i = 0; i < 3; ++i) h.Cut({8.f + 16 * i, 50, 5}, {8.f + 16 * i, 25 - 0.01f * (i + 1), 5}); h.Use(End(12), 2); for (int i = 0; i < 3; ++i) h.Cut({8.f + 16 * i, -20, 5}, {8.f + 16 * i, 9.f + 0.02f * (i + 1), 5}); }},
};
#include "../judgeQf/main.inc"
