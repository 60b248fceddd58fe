// Times checks of fixtures: a table under the stock, clamps, a scanned part above it; with upright nails and with three
// boards, standing and turning. Build against a worktree's library: clearances.sh.
#include "host.h"
#include <ctime>
#include <functional>

// The surface is a grid of (n + 1) by (n + 1) points over 150 by 100, with heights between 0 and 2
// and two triangles in each cell. For n = 200 that is 40401 points and 80000 triangles.
static misc::qdAutoPointer<Mesh> MakeWave(unsigned n)
{
    std::vector<P> p;
    Mesh::Triangles t;
    for (unsigned i = 0; i <= n; ++i)
        for (unsigned j = 0; j <= n; ++j)
            p.push_back({150.f * i / n, 100.f * j / n, 1 + std::sin(6.f * i / n) * std::cos(5.f * j / n)});
    for (unsigned i = 0; i < n; ++i)
        for (unsigned j = 0; j < n; ++j)
        {
            // Points are stored row by row along y, so b is a's neighbour one step on in x. With n
            // = 200, i = 1, j = 0 it gives a = 201, b = 402. Both triangles wind so that they face
            // up.
            const unsigned a = i * (n + 1) + j, b = a + n + 1;
            t.push_back({.vertexIndices = {a, b, a + 1}});
            t.push_back({.vertexIndices = {a + 1, b, b + 1}});
        }
    auto mesh = misc::MakeAutoPointer<Mesh>(p, t, kM);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
int main()
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool turns : {false, true})
        {
            Host h({0, 0, 0}, {150, 100, 40}, 0.5f, model);
            if (turns)
            {
                h->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
                h->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
            }
            // Adds the mesh at place, times five moves each followed by a check, and removes it
            // again so that the next measurement meets only its own mesh.
            const auto measure = [&](const char* name, auto mesh, P place, P step)
            {
                const int id = h->AddCollisionMesh(mesh, std::vector<float>{0, 1, 3}, At(place.x, place.y, place.z));
                bool collides = false;
                std::clock_t start = std::clock();
                for (int i = 1; i <= 5; ++i)
                {
                    h->MoveCollisionMesh(id, At(place.x + i * step.x, place.y + i * step.y, place.z + i * step.z));
                    collides = h->CheckCollisionMeshes();
                }
                std::vector<VerifierUtil::MeshCollisionReport> reports;
                h->GetCollidingMeshes(reports);
                // The flag is that of the last check alone, and -1 is printed when no mesh is
                // reported.
                std::printf("%d %d %-8s %8.1f ms  %d %g\n", int(model), turns, name,
                    1e3 * (std::clock() - start) / CLOCKS_PER_SEC / 5, collides,
                    reports.empty() ? -1 : reports.front().safetyDistance);
                h->RemoveCollisionMesh(id);
            };
            // The top stands 2 below z = 0, and sliding along x keeps that distance.
            measure("table", Box({-100, -100, -50}, {250, 200, 0}), {0, 0, -2}, {1, 0, 0});
            // The bottom is at 40.5, half a unit above the box's top at 40.
            measure("clamp", Box({0, 0, 0}, {10, 20, 10}), {20, 30, 40.5f}, {1, 0, 0});
            measure("far", Box({0, 0, 0}, {10, 20, 10}), {20, 30, 200}, {1, 0, 0});
            // With heights from 0 to 2 the wave lies between 41 and 43, at least 1 above the top.
            measure("wave", MakeWave(200), {0, 0, 41}, {0.1f, 0, 0});
            // This box encloses the whole stock with 2 to spare; five steps of 0.05 leave 1.75 on
            // the tightest side.
            measure("cabin", Box({-2, -2, -2}, {152, 102, 42}), {0, 0, 0}, {0.05f, 0, 0});
        }
}
