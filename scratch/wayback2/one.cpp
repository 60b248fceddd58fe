// one RUN...: details of runs of qdvSolidSweep.TurningSolidsTakeWhatTheyPassAndNoMore that fail
#include "tests/qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.cpp"
#include <cstdio>
#include <cstdlib>
int main(int, char** a)
{
    // Without an argument a[1] is the null pointer that ends the list, and failures of all runs
    // are printed.
    const int only = a[1] ? atoi(a[1]) : -1; const int runs = getenv("RUNS") ? atoi(getenv("RUNS")) : 800; int bad = 0, left = 0;
    constexpr double kLeft = 0.05, kRounding = 2e-3, kMaterial = 15;
    // One generator serves all runs, so run 40 depends on the numbers drawn by the 39 or so before
    // it. A single run can therefore not be reached by skipping the others; they are computed and
    // only their printing is held back.
    std::mt19937 random(getenv("SEED") ? atoi(getenv("SEED")) : 7);
    const auto pick = [&random](double from, double to) { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    std::vector<Shape> shapes = MakeShapes();
    shapes.push_back({"ball mill", {{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}}});
    for (int run = 0; run < runs; ++run)
    {
        const bool isMill = run % 2; // nearly upright
        // Odd runs take the ball mill, which has to stay last in the list; even runs go through
        // the other shapes in turn.
        const auto& [name, solid] = isMill ? shapes.back() : shapes[run / 2 % (shapes.size() - 1)];
        // Adding a long upright vector limits the lean: 500 leaves at most 0.11 degrees and 3 at
        // most 19.5. Other shapes get 0 and point anywhere.
        const Vector axis = cadcam::Normalized(pickDirection() + Vector{0, 0, isMill ? (getenv("UP") ? atof(getenv("UP")) : run % 4 == 1 ? 500.0 : 3.0) : 0.0});
        const Vector way = (run % 4 == 0 ? Vector{0, 0, 1} : pickDirection()) * pick(0, isMill ? 4 : 2);
        // The cross product makes the turn square to the axis, which the shortening in the next
        // line relies on to give unit vectors at both ends.
        const Vector turn = cadcam::Normalized(Cross(axis, pickDirection())) * pick(0, isMill ? 0.005 : 0.02);
        const Vector common = axis * std::sqrt(1 - Dot(turn, turn) / 4);
        qdvSolidSweep sweep(solid);
        sweep.SetWay({axis, {}, way, 0, 1, turn}, true, !isMill || getenv("FULL"));
        const GridColumns columns({20, 1, 20, -10});
        const double y = pick(-1, 1) * (isMill ? solid.GetLargestRadius() : solid.GetBoundingRadius());
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (int i = 0; i < 20; ++i)
        {
            const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
            // Ends are capped at 15 either way to keep the tested places within a finite block. A
            // column without a hit gets 0 for both ends, so place 0 is then tested as one left
            // alone.
            const double low = hit == hits.end() ? 0 : std::max<double>(hit->lowest, -kMaterial);
            const double high = hit == hits.end() ? 0 : std::min<double>(hit->highest, kMaterial);
            for (const double z : {pick(-5, 5), low, high})
            {
                // Skipping here, after the random heights are drawn, keeps the later runs the same
                // with or without KIND.
                if (getenv("KIND") && atoi(getenv("KIND")) != isMill) continue;
                double distance = 1e3;
                for (int time = 0; time <= 200; ++time)
                {
                    // The vector is not normalized: with a turn of at most 0.02 it falls short of
                    // length 1 by no more than 0.00005, far below the tolerances.
                    const Vector now = common + turn * (time / 200.0 - 0.5);
                    const Vector middle = way * (time / 200.0) + (axis - now) * solid.GetPivot();
                    const Vector place = Vector{columns.GetPlace(i), y, z} - middle;
                    const double height = Dot(place, now);
                    distance = std::min(distance, GetDistance(solid, Length(place - now * height), height));
                }
                const bool isTaken = hit != hits.end() && z >= low && z <= high;
                // A place taken must be touched at some moment, allowing for rounding and for the
                // way between two samples: a way of 4 allows 0.002 + 0.02 = 0.022. A place left
                // may lie up to 0.05 inside the sweep.
                const bool fine = isTaken ? distance < kRounding + Length(way) / 200 : distance > -kLeft;
                if (fine) continue;
                (isTaken ? bad : left) += 1;
                // The counters above include failures of all runs, even when just one is printed.
                if (only >= 0 && only != run) continue;
                std::printf("%s run %d nail %g %g %g %s off %.4f; hit %.4f (%.3f) - %.4f (%.3f); way %.4f %.4f %.4f axis %.4f %.4f %.4f turn %.5f %.5f %.5f\n", name, run, columns.GetPlace(i), y, z, isTaken ? "taken" : "left", distance, low, hit == hits.end() ? 0 : hit->lowTime, high, hit == hits.end() ? 0 : hit->highTime, way.x, way.y, way.z, axis.x, axis.y, axis.z, turn.x, turn.y, turn.z);
                if (only < 0) continue;
                // For a single run, shows at eleven moments which interval the solid covers on the
                // nail and how far the place is from the axis.
                for (int k = 0; k <= 10; ++k) { const double t = k / 10.; const Vector now = cadcam::Normalized(common + turn * (t - 0.5)); const Vector middle = way * t + (axis - now) * solid.GetPivot(); auto in = qdvTiltedSolid(solid, now).GetInterval(columns.GetPlace(i) - middle.x, y - middle.y); std::printf("       %.1f: %.4f-%.4f  beside axis %.4f\n", t, in.IsEmpty() ? 0 : in.low + middle.z, in.IsEmpty() ? 0 : in.high + middle.z, Length(Cross(Vector{columns.GetPlace(i), y, z} - middle, now))); }
            }
        }
    }
    std::printf("%d taken too much, %d left\n", bad, left);
}
