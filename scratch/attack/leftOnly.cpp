// Profiles drawn wholly left of the axis, on it, or as thin as the tolerance: the normed profile of a revolved solid.
#include "shop.h"
#include "geometry2d/qd2dArc.h"
using namespace cadcam; using Pt = qdTPoint2d<double>;
// Builds a revolved solid from each list of points and prints the points of the polygon it gives
// back, one line per case. Nothing is compared with expected values, so the output is for reading,
// and the exit code counts only the cases that threw.
int main()
{
    int bad = 0;
    // x is the distance from the axis and y the position along it, so a negative x lies on the
    // left.
    const std::vector<std::pair<const char*, std::vector<Pt>>> cases{
        {"left, from axis", {{0, 0}, {-5, 0}, {-5, 20}, {0, 20}}}, {"left, open ends", {{-5, 0}, {-5, 20}}}, {"left, clear of the axis", {{-3, 0}, {-5, 0}, {-5, 20}, {-3, 20}, {-3, 0}}},
        {"left, stepped", {{0, 0}, {-5, 0}, {-5, 10}, {-8, 10}, {-8, 20}, {0, 20}}}, {"on the axis", {{0, 0}, {0, 20}}}, {"within 1e-6", {{0, 0}, {1e-6, 0}, {1e-6, 20}, {0, 20}}}, {"within 1e-5", {{0, 0}, {1e-5, 0}, {1e-5, 20}, {0, 20}}}, {"within 2e-5", {{0, 0}, {2e-5, 0}, {2e-5, 20}, {0, 20}}},
        {"left 1e-6", {{0, 0}, {-1e-6, 0}, {-1e-6, 20}, {0, 20}}}, {"closed on the axis", {{0, 0}, {0, 10}, {0, 20}, {0, 0}}}, {"ring at the axis 1e-6", {{-1e-6, 0}, {1e-6, 0}, {1e-6, 20}, {-1e-6, 20}, {-1e-6, 0}}}, {"one line level", {{0, 0}, {5, 0}}}, {"one line level away", {{2, 0}, {5, 0}}}, {"flat disc 1e-6", {{0, 0}, {5, 0}, {5, 1e-6}, {0, 1e-6}}}, {"a point", {{3, 3}, {3, 3}}}, {"spike", {{0, 0}, {5, 10}, {0, 0}}}, {"level spur on the axis", {{0, 0}, {0, 5}, {5, 5}, {0, 5}, {0, 20}}}};
    for (const auto& [name, points] : cases)
    {
        std::printf("%s: ", name);
        try {
            // The constructor and GetPolygon both run inside the try, so a throw from either adds
            // one to bad and the loop goes on with the next case.
            const qdRevolvedSolidDefinition<double> solid{qd2dPolyLine<double>(points), kMetric};
            for (const Pt& p : solid.GetPolygon().GetPoints()) std::printf("(%g %g) ", p.x, p.y);
        } catch (const misc::qdException& x) { ++bad; std::printf("throws %s", x.GetFullMessage().ToUtf8().c_str()); }
        std::printf("\n");
    }
    return bad;
}
