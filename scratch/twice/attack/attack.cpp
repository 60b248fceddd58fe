// Jobs that would show what films of 0.01 nail distances do. Frame: ../../judgeH. LD_LIBRARY_PATH chooses the library.
#include "/work/desk/judgeH/frame.inc"
#include "/work/desk/judgeH/ways.inc"
#include "/work/desk/judgeH/cam.inc"
#include "/work/desk/judgeH/skin.inc"
void Fine(Host& h, P a, P b, float step) { const int n = int(Length(b - a) / step); for (int i = 0; i < n; ++i) h.Cut(a + (b - a) * (float(i) / n), a + (b - a) * (float(i + 1) / n)); }
// Each row holds a name, a title, view strings and a function that sets up the stock before it
// cuts. In a3 the path stays at 7.4 for 250 steps, then widens by 0.004 a step up to 8.4. In a6
// the second tool runs 0.0006 and 0.0024 below the floor at 8, and the ramp passes 8 near x 2.5.
// In a8 the path heights less the noses agree in the middle, 20.4 - 0.4 and 20.2 - 0.2, so the
// dome begins level with the face.
const std::vector<Job> kJobs{
    {"a1", "groove by a ball of 6 in steps of 0.05", {"10,10,8,8,-45,20"}, [](Host& h) { h.Block(0.12f, {20, 20, 10}); h.Use(Ball(6), 1); Fine(h, {-4, 10, 7}, {24, 10, 7}, 0.05f); }},
    {"a2", "groove by a ball of 2 in steps of 0.05", {"10,10,9,4,-45,20"}, [](Host& h) { h.Block(0.12f, {20, 20, 10}); h.Use(Ball(2), 1); Fine(h, {-4, 10, 9.2f}, {24, 11, 9.1f}, 0.05f); }},
    {"a3", "bar turned by a nose of 0.4 in steps of 0.05, cone and cylinder", {"0,-7,12,8,-75,0"}, [](Host& h) { h.Bar(0.12f, 9, 24), h.Use(Diamond(0.4), 1); std::vector<std::pair<float,float>> w; for (int i = 0; i <= 500; ++i) w.push_back({i < 250 ? 7.4f : 7.4f + (i - 250) * 0.004f, 26 - i * 0.05f}); h.Turn(w); }},
    {"a4", "curved surface by a ball of 6 in short steps", {"20,15,9,10,-45,30"}, [](Host& h) { h.Block(0.12f, {40, 30, 14}); const auto f = [](float x, float y) { return 8 + 3 * std::sin(x * 0.2f) * std::cos(y * 0.15f); }; h.Use(Ball(6), 1), Rows(h, f, {0, 0, 0}, {40, 30, 0}, 3, 0.3f, 0.1f); }},
    {"a5", "tilted ball groove, short steps, bull nose of 1", {"10,10,8,8,-45,20"}, [](Host& h) { h.Block(0.12f, {20, 20, 10}); h.Use(Bull(8, 1), 1); Fine(h, {-6, 10, 8}, {26, 10, 8}, 0.05f); Fine(h, {10, -6, 7.5f}, {10, 26, 8.2f}, 0.05f); }},
    {"a6", "floor at 8, then by a second tool 0.006 / 0.0024 deeper and a ramp", {"10,10,8,12,-45,20"}, [](Host& h) { h.Block(0.12f, {20, 20, 10}); h.Use(End(10), 1); h.Cut({-8, 10, 8}, {28, 10, 8}); h.Use(End(4), 2); h.Cut({-4, 7, 7.9994f}, {24, 7, 7.9994f}); h.Cut({-4, 13, 7.9976f}, {24, 13, 7.9976f}); h.Use(End(2), 3); h.Cut({-4, 10, 8.003f}, {24, 10, 7.99f}); }},
    {"a7", "steep walls (V by 85 degrees), planed afterwards", {"10,10,8,4,-45,20"}, [](Host& h) { h.Block(0.12f, {20, 20, 10}); h.Use(Taper(2, 5), 1); h.Cut({-4, 10, 4}, {24, 11, 4}); h.Use(End(12), 2); h.Cut({-10, 10, 8}, {30, 10, 8}); }},
    {"a8", "bar faced by one tool, then a dome of radius 12 from its middle by another", {"0,0,20,6,-50,30"}, [](Host& h) { h.Bar(0.12f, 9, 21); h.Use(Diamond(0.4), 1), h.Turn({{12, 20.4f}, {-0.5f, 20.4f}}); h.Use(Diamond(0.2), 2); std::vector<std::pair<float, float>> w; for (int i = 0; i <= 300; ++i) { const float a = i * 0.7f / 300; w.push_back({12.2f * std::sin(a), 8 + 12.2f * std::cos(a)}); } h.Turn(w); }},
};
#include "/work/desk/judgeH/main.inc"
