// Letters by V bits on faces that lie along no axis, and threads with narrow roots: see README.md
#include "../judgeK/frame.inc"
#include "../judgeK/ways.inc"
#include "../judgeK/cam.inc"
#include "../judgeK/skin.inc"
#include "../judgeK/more.inc"
void Letters(Host& h, const char* text, float angle, float tip, float flank, float nails = 0.07f)
{
    h.Block(nails, {10, 10, 10}, {-10, -10, 0});
    // The direction t is n turned on by a quarter, so the passes below run along the face that n
    // points out of.
    const P n = On(0, 0, 1, angle, 0), t = On(0, 0, 1, kPi / 2 + angle, 0);
    h.Use(End(14), 1);
    // Three passes side by side at heights 0, 5 and 10, all at distance 2 along n, make the
    // slanted face.
    for (const float z : {0.f, 5.f, 10.f}) h.Cut(n * 2 - t * 24 + P{0, 0, z}, n * 2 + t * 24 + P{0, 0, z}, Q::FromDirection(n));
    // The face given here goes through n * 2 as well, at the middle height, so the text lies in
    // the plane just cut.
    h.Use(Cone(tip, flank, 1.5), 2), Turned(h, Face(n * 2 + P{0, 0, 5}, t, {0, 0, 1})), h.Write(text, -2.6f, -1.7f, 3.4f, -0.3f), Turned(h);
}
// The bar is turned to 5.2 first, then threaded 0.8 of the pitch deeper: to 4.4 for pitch 1 and
// 3.6 for pitch 2.
void Threaded(Host& h, float pitch, float flat) { h.Bar(0.13f, 6, 20), h.Use(Diamond(0.2), 1), h.Turn({{5.2f, 24}, {5.2f, -2}}); h.Use(Vee(pitch, flat), 2), h.Thread(5.2f - 0.8f * pitch, 24, -4, pitch); }
// For letters the angle is -kPi / 2 less the named degrees in radians, and the last number of the
// view repeats those degrees. The root named for a thread is twice the flat passed in.
const std::vector<Job> kJobs{
    {"a1", "MK, 30 degrees", {"0,0,5,5,-75,30"}, [](Host& h) { Letters(h, "MK", -2.1f, 0.05f, 35); }},
    {"a2", "AX, 10 degrees", {"0,0,5,5,-75,10"}, [](Host& h) { Letters(h, "AX", -kPi / 2 - 0.17f, 0.05f, 35); }},
    {"a3", "WR, 45 degrees", {"0,0,5,5,-75,45"}, [](Host& h) { Letters(h, "WR", -kPi / 2 - 0.785f, 0.05f, 35); }},
    {"a4", "MK, 0 degrees", {"0,0,5,5,-75,0"}, [](Host& h) { Letters(h, "MK", -kPi / 2, 0.05f, 35); }},
    {"a5", "MK, 20 degrees, steep", {"0,0,5,5,-75,20"}, [](Host& h) { Letters(h, "MK", -kPi / 2 - 0.35f, 0.02f, 25); }},
    {"a6", "S8, 60 degrees, shallow", {"0,0,5,5,-75,60"}, [](Host& h) { Letters(h, "S8", -kPi / 2 - 1.05f, 0.03f, 45); }},
    {"b1", "thread, root 0.10", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 1, 0.05f); }},
    {"b2", "thread, root 0.116", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 1, 0.058f); }},
    {"b3", "thread, root 0.125", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 1, 0.0625f); }},
    {"b4", "thread, root 0.13", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 1, 0.065f); }},
    {"b5", "thread, root 0.14", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 1, 0.07f); }},
    {"b6", "thread of pitch 2, root 0.12", {"0,-5,10,5,-75,20"}, [](Host& h) { Threaded(h, 2, 0.06f); }},
};
#include "../judgeK/main.inc"
