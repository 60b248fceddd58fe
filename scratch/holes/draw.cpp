/*
 * Cuts 14 random slots into a thin plate for each seed and saves a picture of the result. The tool
 * changes before every second slot, so two slots share one tool, and a slot may stop in the plate,
 * slope or go right through.
 */
#include "Host.h"
#include "examples/Picture.h"
#include <random>
// draw FIRST COUNT FOLDER: random holes through height fields by several tools, some deeper than others
int main(int c, char** v)
{
    for (int s = atoi(v[1]); s < atoi(v[1]) + atoi(v[2]); ++s)
    {
        std::mt19937 r(s);
        auto pick = [&](std::initializer_list<float> l) { return l.begin()[r() % l.size()]; };
        Host h({-20, -20, 0}, {20, 20, 8}, pick({0.25f, 0.4f}), VerifierUtil::QDV_FM_FIELD);
        for (int i = 0; i < 14; ++i)
        {
            const float d = pick({3, 5, 8, 12});
            if (i % 2 == 0) h.engine->SetTool(r() % 2 ? h.MakeBallMill(d) : h.MakeEndMill(d, 50), i / 2 + 1);
            // The cast to int comes first, since r() is unsigned and the subtraction would wrap.
            const float x = int(r() % 30) - 15, y = int(r() % 30) - 15, z = pick({-0.2f, -0.5f, -1, -2, -4, 2}), dx = int(r() % 13) - 6, dy = int(r() % 13) - 6;
            // About one slot in three sinks 2 more on its way.
            const float w = r() % 3 ? z : z - 2;
            h.engine->Cut(h.At(x, y, 20), h.At(x, y, z));
            h.engine->Cut(h.At(x, y, z), h.At(x + dx, y + dy, w));
            h.engine->Cut(h.At(x + dx, y + dy, w), h.At(x + dx, y + dy, 20));
        }
        const Picture picture(50);
        h.engine->SetMeshColor(0.72f, 0.74f, 0.78f, 1);
        h.engine->Draw();
        picture.Save((std::string(v[3]) + "/" + std::to_string(s) + ".png").c_str());
    }
}
