// count: makes meshes of a height field with steps in walls, to count instructions
#include "tests/api/MillingHost.h"
int main()
{
    MillingHost h({0, 0, 0}, {60, 50, 20}, 0.5f);
    for (int i = 0; i < 12; ++i)
    {
        h.engine->SetTool(MillingHost::MakeEndMill(5 + i % 3, 25), 0);
        h.engine->Cut(h.At(-5, 3.3f + 4 * i, 15 - i * 0.3f), h.At(65, 5.1f + 4 * i, 15 - i * 0.3f));
        h.engine->Cut(h.At(-5, 3.5f + 4 * i, 16 - i * 0.3f), h.At(65, 5.3f + 4 * i, 16 - i * 0.3f));
    }
    for (int i = 0; i < 2; ++i) h.engine->GetMesh(nullptr, 0, false);
}
