// A height field's mesh after arcs (a), helices (h) or straight ways (s): for callgrind --toggle-collect='*GetMesh*'
#include "tests/api/MillingHost.h"
#include "meshes/qdTMesh.h"
#include <cmath>
#include <cstdio>
int main(int n, char** v) {
    const char kind = n > 1 ? *v[1] : 'a';
    MillingHost host({0,0,0},{60,60,20},0.5f);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 1);
    // The 25 spots stand 12 apart, from (6.3, 6.1) to (54.3, 54.1), so the cuts do not overlap,
    // and z falls from 16 to 16 - 4 - 2 = 10.
    for (int i = 0; i < 5; ++i) for (int k = 0; k < 5; ++k) {
        const float x = 6.3f + 12*i, y = 6.1f + 12*k, z = 16 - i - 0.5f*k;
        if (kind == 's') host.engine->Cut(host.At(x-3,y-2,z), host.At(x+3,y+2,z));
        else for (const float r : {1.5f, 3.0f}) {
            // A helix starts 1 above its end: for z = 16 the two half turns run from 17 to 16.5
            // and from 16.5 to 16, so the second begins where the first stopped. Plain arcs stay
            // level.
            const float down = kind == 'h' ? 1 : 0;
            host.engine->CircularCut(host.At(x+r,y,z+down), host.At(x-r,y,z+down/2), {x,y,z}, {0,0,1});
            host.engine->CircularCut(host.At(x-r,y,z+down/2), host.At(x+r,y,z), {x,y,z}, {0,0,1});
        }
    }
    std::printf("%zu\n", host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount());
}
