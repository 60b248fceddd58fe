// Threads of all sizes: b03 to b20 outside, i03 to i20 inside (turned), m03 to m20 milled in a bore, l06 left-handed, f01 the test HaveNoTeethWhereAThreadBeginsInAFace.
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
#include "nook.inc"
#include "form.inc"
#include "coil.inc"
constexpr float kP = 1.5f; // pitch
// outside: with a chamfer, an undercut
void Out(Host& h, float n, float flat = 0.1f, float s = 1) { h.Bar(kP / n, 9, 16); Shaft(h, {{7, 16}, {8, 15}, {8, -1}}, 9, 0.2f); h.Use(Vee(1.1, flat), 4), h.Thread(8 - 0.613f * kP, 19, 5, s * kP); }
// The nail distance is kP / n, so n is the number of nails in a pitch: 3.1 gives 0.48. The flanks
// of the form go 0.635 sideways over a depth of 1.1, which is the tangent of 30 degrees, so they
// enclose 60; the tip between them is 2 * flat wide.
void In(Host& h, float n, float flat = 0.1f) { h.Bar(kP / n, 12, 14); h.Use(Drill(14), 1), h.Hole(0, 0, -6, 40); h.Use(Form({{0, -flat}, {-1.1, -flat - 0.635}, {-1.1, flat + 0.635}, {0, flat}}), 4), h.Thread(7 + 0.56f * kP, 17, 4, kP); }
// The path has the thread's radius less half the cutter's 9: 7.84 - 4.5 = 3.34. So the teeth reach
// 7.84, as deep as the turned thread of In.
void Mill(Host& h, float n) { h.Block(kP / n, {24, 24, 12}); h.Use(Drill(14), 1), h.Hole(12, 12, -6, 40); h.Use(Teeth(9, kP), 2), Screw(h, 12, 12, 7 + 0.56f * kP - 4.5f, 2, 13, kP); h.Use(Cone(2, 45, 14), 3), h.Circle(12, 12, 3, 8); }
Tool Groove() { using I = cadcam::qdGrooveTurningTool; using S = cadcam::qdTurningSolidDefinition<double>; return misc::MakeAutoPointer<I>(cadcam::qdHolderDefinition<double>{S(kMetric, S::InsertType::Groove)}, 2.0, I::Type::B, 0.05, I::Parameters{20, 0.2, 5, 9, 30}); }
// This cut goes straight to the engine, past the host's own methods, so Go comes first, as it does
// before the drawing in Slots.
void Groove(Host& h, float r, float p) { const Q q = Q::FromDirection({1, 0, 0}, 180); h.Go(); h.e->ThreadCut({{r, 0, 23}, q}, {{r, 0, -3}, q}, p, 0, true); }
/// Pictures between the cuts must not change the last one: job n01 draws after each, n02 only at the end.
void Slots(Host& h, bool draws) { const auto show = [&] { if (draws) h.Go(), h.e->Draw(); }; h.Bar(0.25f, 12, 24); h.Use(Vee(1.1, 0.06), 1), h.Thread(11.1f, 27, 3, 1.5f); Still(h); show(); h.Use(End(3), 2);
    // Nine radial plunges, 2.4 radians apart and 2 higher each time, ending at radius 10, 9 or 8
    // by turns: i = 4 goes in at z 11 to radius 9. Nothing but show depends on draws, so n01 and
    // n02 make the same cuts.
    for (int i = 0; i < 9; ++i) { const float a = i * 2.4f; const P n{std::cos(a), std::sin(a), 0}; h.Cut(n * 20 + P{0, 0, 3.f + 2 * i}, n * (10.f - i % 3) + P{0, 0, 3.f + 2 * i}, Q::FromDirection(n)); show(); } }
const std::vector<Job> kJobs{
#define J(N, V) {"b" #N, "outside", {"0,-8,9,12,-60,30"}, [](Host& h) { Out(h, V); }}, {"i" #N, "inside", {"0,7,7,13,-40,30"}, [](Host& h) { In(h, V); }}, {"m" #N, "milled", {"12,19,7,13,-40,30"}, [](Host& h) { Mill(h, V); }},
J(03, 3.1f) J(04, 4) J(05, 5.2f) J(06, 6) J(08, 8.3f) J(11, 11) J(15, 15) J(20, 20)
    {"l06", "left", {"0,-8,9,12,-60,30"}, [](Host& h) { Out(h, 6.3f, 0.1f, -1); }},
    {"w06", "wide root", {"0,-8,9,12,-60,30"}, [](Host& h) { Out(h, 6.3f, 0.2f); }},
    {"s06", "sharp root", {"0,-8,9,12,-60,30"}, [](Host& h) { Out(h, 6.3f, 0.02f); }},
    {"t01", "the new test", {"0,-17,6,8,-60,30"}, [](Host& h) { h.Bar(0.28f, 17, 12); h.Use(Vee(1.4, 0.06), 1), h.Thread(17 - 0.6f * 1.058f, 16, -4, 1.058f); }},
    {"n01", "drawn", {"0,0,12,30,-60,30", "0,0,12,30,-60,210"}, [](Host& h) { Slots(h, true); }}, {"n02", "not drawn", {"0,0,12,30,-60,30", "0,0,12,30,-60,210"}, [](Host& h) { Slots(h, false); }},
    {"g01", "groove insert, rounded", {"0,-7,10,8,-60,30"}, [](Host& h) { h.Bar(0.25f, 7.7f, 20); h.Use(Groove(), 1), Groove(h, 7.1f, 1.25f); }},
    {"f01", "the test", {"0,0,12,20,-50,30", "0,0,12,20,-50,210"}, [](Host& h) { h.Bar(0.4f, 10.2f, 12); h.Use(misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6.93, cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric), 1);
        // The thread is a chain of straight cuts of 10 degrees each, 72 for two turns. It sinks
        // 2.5 in 36 steps, from 13.7, above the bar's top at 12, down to 8.7. Neighbouring cuts
        // share the pose at(s + 1), so there is no gap between them.
        const auto at = [](int s) -> F { const float a = s * kPi / 18; const P o{std::cos(a), std::sin(a), 0}; return {o * 8.6f + P{0, 0, 12 + 1.7f - 2.5f * s / 36}, Q::FromDirection(o, 0)}; }; for (int s = 0; s < 72; ++s) h.e->Cut(at(s), at(s + 1)); }},
};
#include "main.inc"
