// sect OUT: perspective views with a section plane, near and far
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
// Draws a milled block with section planes in perspective, by putting Persp in place of glOrtho
// within the included frame. Dividing by 60 at a near distance of 1 makes the window as wide as
// before at distance 60: an edge at -20 is -0.33 there.
inline void Persp(double l, double r, double b, double t) { glFrustum(l / 60, r / 60, b / 60, t / 60, 1, 500); glMatrixMode(GL_MODELVIEW); }
#define glOrtho(l, r, b, t, n, f) Persp(l, r, b, t)
#define main judge_main
#include "pframe.inc"
#undef main
int main(int n, char** a)
{
    Canvas c; Host h; auto& e = *h.e; h.Block(0.3f, {40, 30, 12}); h.Use(End(6), 1); h.Path({{8, 8, 4}, {32, 8, 4}, {32, 22, 4}, {8, 22, 4}, {8, 8, 4}}); h.Use(Drill(5), 2), h.Hole(20, 15, -3); h.Use(Cone(0.2, 45, 8), 3), h.Cut({-5, 0, 11}, {45, 0, 11}); h.Go();
    int k = 0; auto draw = [&](View v) { c.Draw(e, v, std::string(a[1]) + "-" + std::to_string(k++) + ".png"); };
    // The last two views differ only in the plane's final flag, and are drawn with an extent of
    // 300 instead of 40.
    e.SetSectionPlane({0, -1, 0}, -15, true); draw({20, 15, 6, 40, -60, 20}); e.SetSectionPlane({0.3f, 0.2f, -1}, 2, true); draw({20, 15, 6, 40, -60, 20}); e.SetSectionPlane({0, 0, 1}, 4, true); draw({20, 15, 6, 300, -60, 20}); e.SetSectionPlane({0, 0, 1}, 4, false); draw({20, 15, 6, 300, -60, 20});
}
