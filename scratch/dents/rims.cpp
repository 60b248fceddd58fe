// Dents of a ball mill, side by side: rims KIND NAILS OUTDIR, KIND: rows | equal | random | own (same colour) ; BOARDS=1
#include "/work/desk/flecks/j/frame.inc"
int main(int c, char** v)
{
    const std::string kind = v[1]; const std::string out = v[2];
    Canvas canvas;
    Host h; const float r = 4, s = 40;
    h.Field(0.2f, {s, s, 6});
    // The sum wraps around as unsigned numbers do. The shift leaves 24 bits, which a float holds
    // exactly, so the result is at least 0 and always below 1.
    unsigned seed = std::getenv("SEED") ? atoi(getenv("SEED")) : 7; const auto random = [&] { seed = seed * 1664525u + 1013904223u; return (seed >> 8) / 16777216.f; };
    h.Use(End(12), 1); for (float y = 0; y <= s; y += 8) h.Cut({-10, y, 5}, {s + 10, y, 5});
    // "own" may stand anywhere in KIND, so it can be joined to a pattern, as in "rowsown". The
    // dents then use the number of the tool that cut the flat.
    if (kind.find("own") == kind.npos) h.Use(Ball(2 * r), 2); else h.Use(Ball(2 * r), 1);
    // The angle is measured at the centre of the ball, from its axis to the rim. With r = 4, 60
    // degrees give a depth of 2 below the flat at 5 and a rim 6.93 wide.
    const auto dent = [&](float x, float y, float angle) { const float z = 5 - r * (1 - std::cos(angle * kPi / 180)); h.Hole(x, y, z, 30); };
    const float one = std::getenv("ANGLE") ? atof(getenv("ANGLE")) : 18.2f;
    if (kind.starts_with("rows")) // each row its own angle, apart
    {
        float y = 2.3f;
        // y moves on by half a rim before and after each row, so rims of neighbouring rows stay
        // 0.35 apart whatever their sizes. Within a row the gap is 0.73.
        for (float a = 12; a <= 40; a += 4) { const float w = 2 * r * std::sin(a * kPi / 180); y += w / 2 + 0.35f; for (float x = 3.1f; x < s - 3; x += w + 0.73f) dent(x, y, a); y += w / 2; }
    }
    else if (kind.starts_with("equal")) // random places, equal depth, apart
    {
        std::vector<P> all; const float w = 2 * r * std::sin(one * kPi / 180);
        // A place is dropped if its centre is closer than w + 0.3 to an earlier one, so rims never
        // touch. The number of dents therefore depends on the seed.
        for (int i = 0; i < 4000; ++i) { const P p{3 + (s - 6) * random(), 3 + (s - 6) * random(), 0}; if (std::none_of(all.begin(), all.end(), [&](const P& q) { return std::hypot(p.x - q.x, p.y - q.y) < w + 0.3f; })) all.push_back(p), dent(p.x, p.y, one); }
    }
    else if (kind.starts_with("over")) // overlapping
        for (float y = 3; y < s - 3; y += 1.9f) for (float x = 3; x < s - 3; x += 1.9f) dent(x + random(), y + random(), one);
    h.Go(), h.e->OnSimulationEnded();
    View w = h.view; w.x = w.y = s / 2, w.z = 5, w.extent = std::getenv("ZOOM") ? atof(getenv("ZOOM")) : 34, w.tilt = std::getenv("TILT") ? atof(getenv("TILT")) : -35, w.turn = 0;
    canvas.Draw(*h.e, w, out);
}
