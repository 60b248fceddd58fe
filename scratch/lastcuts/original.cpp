/*
 * Checks the sweep of a moving and slightly turning solid against the same motion taken in small
 * steps. Each run picks a solid, its axis, way and turn at random and lets ScanRow find what is
 * taken from a row of 20 nails. Points on these nails are then compared with their distance from
 * the solid at 201 moments. Only contradictions are printed, so no output means that none was
 * found.
 */
#include "tests/qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.cpp"
#include <iostream>
int main()
{
    constexpr double kLeft = 0.05; // at most, where a nail is only grazed
    constexpr double kRounding = 2e-3;
    constexpr double kMaterial = 15; ///< around the origin; the mill's end is far outside
    // The fixed seed makes every start draw the same runs. One more or one less pick changes all
    // that follow.
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to)
    { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    std::vector<Shape> shapes = MakeShapes();
    shapes.push_back({"ball mill", {{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}}});
    for (int run = 0; run < 40000; ++run)
    {
        // Odd runs take the ball mill, which has to stay last in the list, and even runs go
        // through the other shapes in turn.
        const bool isMill = run % 2;
        // A random unit vector is added to this height, so 500 tilts the axis by at most about
        // 0.11 degrees, 3 by at most about 19.5, and 0 leaves any direction.
        const double upright = !isMill ? 0 : run % 4 == 1 ? 500 : 3; // nearly, or leaning
        const auto& [name, solid] = isMill ? shapes.back() : shapes[run / 2 % (shapes.size() - 1)];
        const Vector axis = cadcam::Normalized(pickDirection() + Vector{0, 0, upright});
        const Vector way =
            (run % 4 == 0 ? Vector{0, 0, 1} : pickDirection()) * pick(0, isMill ? 4 : 2); // also along the nails
        // The cross product makes the turn perpendicular to the axis, which the next step relies
        // on.
        const Vector turn = cadcam::Normalized(Cross(axis, pickDirection())) * pick(0, isMill ? 0.005 : 0.02);
        // Shortened so that common plus or minus half the turn has length 1 at both ends. For a
        // turn of 0.02 the factor is 0.99995.
        const Vector common = axis * std::sqrt(1 - Dot(turn, turn) / 4);
        qdvSolidSweep sweep(solid);
        sweep.SetWay({axis, {}, way, 0, 1, turn}, true, !isMill);
        const GridColumns columns({20, 1, 20, -10});
        const double y = pick(-1, 1) * (isMill ? solid.GetLargestRadius() : solid.GetBoundingRadius());
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (int i = 0; i < 20; ++i)
        {
            const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
            // Without a hit both limits are 0, and isTaken below stays false for them.
            const double low = hit == hits.end() ? 0 : std::max<double>(hit->lowest, -kMaterial);
            const double high = hit == hits.end() ? 0 : std::min<double>(hit->highest, kMaterial);
            // Besides a random height, both ends of the hit are tried, where a wrong limit shows
            // first.
            for (const double z : {pick(-5, 5), low, high})
            {
                double distance = 1e3;
                for (int time = 0; time <= 200; ++time)
                {
                    const Vector now = common + turn * (time / 200.0 - 0.5);
                    // Takes back what the tilt would add, so that the point at pivot height on the
                    // axis moves along the way alone.
                    const Vector middle = way * (time / 200.0) + (axis - now) * solid.GetPivot();
                    const Vector place = Vector{columns.GetPlace(i), y, z} - middle;
                    // Splits the place into its height along the axis and, by what remains, its
                    // distance from it.
                    const double height = Dot(place, now);
                    distance = std::min(distance, GetDistance(solid, Length(place - now * height), height));
                }
                const bool isTaken = hit != hits.end() && z >= low && z <= high;
                // The distance is negative inside the solid. A taken point must come within
                // kRounding of it, plus one time step of the way: for a way of 4 that allows
                // 0.022. Any other point may have been at most kLeft deep inside.
                if (!(isTaken ? distance < kRounding + Length(way) / 200 : distance > -kLeft)) std::cout
                    << name << " run " << run << " nail " << columns.GetPlace(i) << ' ' << y << ' ' << z << " off "
                    << distance << " taken " << isTaken << " hit " << low << " " << high << "\n";
            }
        }
    }
}
