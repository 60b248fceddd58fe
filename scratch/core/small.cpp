/*
 * Times a long run of tiny moves and checks of one small box beside a block, for two models and
 * four gaps from overlap to clear.
 */
#include "host.h"
#include <ctime>
#include <chrono>
int main()
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    for (const float gap : {-5.f, 0.5f, 2.5f, 5.f})
    {
        Host h({0, 0, 0}, {60, 60, 40}, 1, model);
        const int id = h->AddCollisionMesh(Box({0, 0, 0}, {10, 10, 10}), std::vector<float>{0, 1, 3}, At(0, 0, 0));
        // One check runs before the clocks start, so its cost stays out of the figures.
        h->CheckCollisionMeshes();
        const std::clock_t start = std::clock();
        const auto wall = std::chrono::steady_clock::now();
        for (int i = 1; i <= 300; ++i)
        {
            // Y changes every round, so no check repeats the previous place.
            h->MoveCollisionMesh(id, At(60 + gap, 20 + 0.01f * i, 20));
            h->CheckCollisionMeshes();
        }
        std::printf("%d %g: %.3f ms cpu, %.3f wall\n", int(model), gap, 1e3 * (std::clock() - start) / CLOCKS_PER_SEC / 200,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - wall).count() / 200);
    }
}
