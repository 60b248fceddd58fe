/*
 * For each model, drills a hole and makes a second move with another tool, in five variants of
 * size, depth and direction, printing after each pair.
 */
#include "Host.h"
int main()
{
    for (auto m : kModels)
        for (int kind = 0; kind < 5; ++kind)
        {
            Host h({0, 0, 0}, {60, 60, 20}, 1, m);
            h.engine->SetTarget(Box({10, 10, 0}, {50, 50, 15}), true);
            h.engine->SetTool(h.MakeEndMill(10, 50), 5);
            if (kind == 3) h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, 8)); // not through
            else h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
            // Kind 1 repeats the diameter 10, kind 2 goes wider to 12, and the rest use 8.
            h.engine->SetTool(h.MakeEndMill(kind == 1 ? 10 : kind == 2 ? 12 : 8, 50), 6);
            if (kind < 4) h.engine->Cut(h.At(30, 30, 50), h.At(30, 30, -1));
            else h.engine->Cut(h.At(5, 30, 17), h.At(55, 30, 17)); // over it
            char t[80]; std::snprintf(t, 80, "%s %s", Name(m), (const char*[]){"smaller again", "same again", "larger again", "deeper", "crossing above"}[kind]);
            Print(t, *h.engine);
        }
}
