// Milliseconds to check a small clamp beside a turning block, at several distances; an argument picks one.
#include "host.h"
#include <ctime>
int main(int argc, char** argv)
{
    int number = 0;
    // Seen from the X axis the block's far edge turns at hypot(100, 40) = 107.70. The place at z
    // 107.5 therefore lies just inside that circle, and the one at 109 lies 1.30 outside it.
    for (const bool round : {false, true})
        for (const P place : {P{20, 30, 40.5f}, P{20, -5, 107.5f}, P{20, -5, 109.f}, P{20, 10, 20}, P{20, 10, 90}})
        {
            if (number++ != (argc > 1 ? atoi(argv[1]) : number - 1)) continue;
            Host h({0, 0, 0}, {150, 100, 40}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
            if (round) h->SetStockCylinder(150, 50, {0, 0, 0}, {1, 0, 0}, {}, {});
            h->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
            if (!getenv("STAND")) h->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
            const int id = h->AddCollisionMesh(Box({0, 0, 0}, {10, 20, 10}), std::vector<float>{0, 1, 3}, At(place.x, place.y, place.z));
            // The first check runs before the clock starts, so what it has to prepare is not
            // counted in the moves below.
            bool collides = h->CheckCollisionMeshes();
            const std::clock_t start = std::clock();
            for (int i = 1; i <= 50; ++i)
            {
                // The clamp slides along X, the turning axis, by 0.2 a step and 10 in all, so its
                // distance from that axis stays the same.
                h->MoveCollisionMesh(id, At(place.x + i * 0.2f, place.y, place.z));
                collides = h->CheckCollisionMeshes();
            }
            std::vector<VerifierUtil::MeshCollisionReport> reports;
            h->GetCollidingMeshes(reports);
            // The time is the mean of 50 pairs of a move and a check. A distance of -1 means that
            // no mesh was reported.
            std::printf("%d round %d at %g %g %g: %.2f ms  %d %g\n", number - 1, round, place.x, place.y, place.z, 1e3 * (std::clock() - start) / CLOCKS_PER_SEC / 50, collides, reports.empty() ? -1 : reports.front().safetyDistance);
        }
}
