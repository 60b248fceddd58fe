/*
 * Follows the rim of a tool's mesh along one move and measures how deep a certain nail stands
 * inside it, for the plain and the disturbed program. The program is first simulated without its
 * last move, so the nail's points show the stock at that stage. The move is then sampled in small
 * steps of time, and the rim's corners are taken relative to the nail, which puts the nail at the
 * origin of all further sums.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier::Programs;
// How deep the nail that differs stands inside the rim of the tool's mesh (height 7), for each height that the rim passes on its way up.
int main()
{
    const unsigned n = 2700001722;
    for (const Disturbance& d : {Disturbance{}, DrawDisturbance(n)})
    {
        Program p = DrawRoundProgram(n, d);
        const Move retract = p.moves[8];
        p.moves.pop_back();
        p.pause = Pause::None;
        Verifier::qdvRecordedEngine e;
        p.Simulate(e, L"1");
        for (const Nail& nail : ReadNails(e, p.origin))
        {
            if (nail.direction != 2 || std::hypot(nail.foot.x - 8.5013, nail.foot.y - 11.0896) > 1e-2) continue;
            std::printf("nail %.7f %.7f:", nail.foot.x, nail.foot.y);
            for (double q : nail.points) std::printf(" %.5f", q);
            std::printf("\n");
            for (double time = 0; time <= 1; time += 0.05)
            {
                const auto pose = retract.getPose(time);
                const auto mesh = retract.setup->tool->MakeMesh(Frame({0, 0, 0}, d.GetRotation()));
                std::vector<Point2> rim; double z = 0;
                // The mesh is made at the origin, so its own height and distance from the axis
                // pick out the rim. The tip's position is added only afterwards.
                for (const auto& q : mesh->GetPoints())
                    if (std::abs(q.z - 7) < 0.01 && std::hypot(q.x, q.y) > 1.9)
                        rim.push_back(Point2(q.x + pose.tip.x - nail.foot.x, q.y + pose.tip.y - nail.foot.y)), z = q.z + pose.tip.z;
                const Point2 c{pose.tip.x - nail.foot.x, pose.tip.y - nail.foot.y};
                // Sorting by the angle around the axis turns the loose corners into a polygon that
                // runs counterclockwise, which the sign of the depth below depends on.
                std::ranges::sort(rim, {}, [&](const Point2& q) { return std::atan2(q.y - c.y, q.x - c.x); });
                double depth = 1e9;
                for (std::size_t i = 0; i < rim.size(); ++i)
                {
                    const Point2 a = rim[i], b = rim[(i + 1) % rim.size()];
                    const Point2 s = b - a; const double l = std::hypot(s.x, s.y);
                    // The cross product over the side's length is the distance of the nail from
                    // that side, positive inside. For the side from (-1, -2) to (1, -2) it is 2 *
                    // 2 / 2 = 2. Sides of almost no length have no usable direction and are left
                    // out.
                    if (l > 1e-4) depth = std::min(depth, (s.x * -a.y - s.y * -a.x) / l);
                }
                std::printf("  rim at z %.3f: %zu corners, axis %.6f away, depth %.7f\n", z, rim.size(), std::hypot(c.x, c.y), depth);
            }
        }
    }
}
