/*
 * Turns a bar with a diamond insert, along a straight wall and then out over a sloping shoulder,
 * and draws one view of the result.
 */
#include "/work/desk/judgeH/frame.inc"
int main(int n, char** w) // one R SHIFT SLOPE OUT VIEW
{
    // R and SHIFT count in units of d: an R of 2 is a radius of 0.24.
    const float d = 0.12f, R = atof(w[1]) * d, shift = atof(w[2]), z0 = 8 + shift * d, s = 7 + (shift > 1 ? 0.5f * d : 0), slope = atof(w[3]) * kPi / 180;
    Host h; h.Bar(d, 10, 14); h.Use(Diamond(R), 1); h.Turn({{s + R, 16}, {s + R, z0 + R}, {s + R + 5, z0 + R - 5 * std::tan(slope)}}); h.Go(); h.e->OnSimulationEnded();
    Canvas c; View v; std::sscanf(w[5], "%f,%f,%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.extent, &v.tilt, &v.turn); c.Draw(*h.e, v, w[4]);
}
