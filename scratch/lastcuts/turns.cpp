// turns FIRST LAST [v]: runs of the test TurningSolidsTakeWhatTheyPassAndNoMore: what a turning step leaves of what the solid passes, besides what the solid takes as it stands at both ends
#include "tests/qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.cpp"
#include <cstdio>
#include <cstdlib>
int main(int n, char** a)
{
    // LAST itself isn't run. Any third argument turns the listing on, and a fourth sets how deep a
    // remainder must be to be listed.
    const int first = atoi(a[1]), last = atoi(a[2]); const bool v = n > 3; const double least = n > 4 ? atof(a[4]) : 0.05;
    // Same seed, shapes and order of picks as in original.cpp, so a run number means the same
    // motion in both.
    std::mt19937 random(7);
    const auto pick = [&random](double from, double to) { return std::uniform_real_distribution<double>(from, to)(random); };
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-1, 1)}); };
    std::vector<Shape> shapes = MakeShapes();
    shapes.push_back({"ball mill", {{{0, 0}, {3, 3}, {3, 60}}, {{-1, 0, 3, 0, 3}, {0, 0}}}});
    int left[6] = {}, test = 0, nails = 0; double sum = 0, over = 0, deepest = 0; int deeps[5] = {};
    for (int run = 0; run < last; ++run)
    {
        const bool isMill = run % 2;
        const double upright = !isMill ? 0 : run % 4 == 1 ? 500 : 3;
        const auto& [name, solid] = isMill ? shapes.back() : shapes[run / 2 % (shapes.size() - 1)];
        const Vector axis = cadcam::Normalized(pickDirection() + Vector{0, 0, upright});
        const Vector way = (run % 4 == 0 ? Vector{0, 0, 1} : pickDirection()) * pick(0, isMill ? 4 : 2);
        const Vector turn = cadcam::Normalized(Cross(axis, pickDirection())) * pick(0, isMill ? 0.005 : 0.02);
        const Vector common = axis * std::sqrt(1 - Dot(turn, turn) / 4);
        const double y = pick(-1, 1) * (isMill ? solid.GetLargestRadius() : solid.GetBoundingRadius());
        // Nothing reads these heights. They use up the one pick per nail that original.cpp makes,
        // and they come before the skip below, so a run is the same whatever FIRST is.
        double zs[20]; for (double& z : zs) z = pick(-5, 5);
        if (run < first) continue;
        qdvSolidSweep sweep(solid);
        sweep.SetWay({axis, {}, way, 0, 1, turn}, true, !isMill);
        const GridColumns columns({20, 1, 20, -10});
        std::vector<qdvSolidSweep::Hit> hits;
        ScanRow(sweep, y, columns, {qdvSolidSweep::All}, hits);
        for (int i = 0; i < 20; ++i)
        {
            const double x = columns.GetPlace(i);
            // The limits start the wrong way round, so a nail that is never passed ends with low
            // above high. The same goes for the two ends.
            double low = 1e9, high = -1e9, lowTime = 0, highTime = 0; std::pair<double, double> ends[2] = {{1e9, -1e9}, {1e9, -1e9}};
            for (int j = 0; j <= 200; ++j)
            {
                // Between the ends, common plus its share of the turn is a little shorter than 1,
                // so it is normalized here.
                const double t = j / 200.0; const Vector now = cadcam::Normalized(common + turn * (t - 0.5));
                const Vector m = way * t + (axis - now) * solid.GetPivot();
                // The solid as it stands at this moment, cut by the nail. The interval is relative
                // to the middle m, hence m.z is added to it below.
                auto in = qdvTiltedSolid(solid, now).GetInterval(x - m.x, y - m.y);
                if (in.IsEmpty()) continue;
                // Cuts the interval to the height looked at, up to 15 and down to -15, or -40 for
                // the mill. If nothing remains, this moment doesn't count.
                const double l = std::max(in.low + m.z, isMill ? -40.0 : -15.0), h = std::min(in.high + m.z, 15.0); if (l > h) continue;
                if (l < low) low = l, lowTime = t; if (h > high) high = h, highTime = t;
                // The first and the last moment are kept on their own, as what the solid takes
                // while standing there.
                if (j == 0) ends[0] = {l, h}; if (j == 200) ends[1] = {l, h};
            }
            if (low > high) continue;
            ++nails;
            const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
            // cuts gathers all that is taken from this nail: the sweep's hit, if there is one, and
            // the solid at both ends.
            std::vector<std::pair<double, double>> cuts; if (hit != hits.end()) cuts.push_back({hit->lowest, hit->highest});
            // How far the hit goes beyond the heights that the solid passed in the 201 moments,
            // below or above. It starts at 0, so only an excess raises it.
            if (hit != hits.end()) over = std::max({over, low - std::max<double>(hit->lowest, -40), std::min<double>(hit->highest, 15) - high});
            // An end at which the solid missed the nail still has its reversed limits and is left
            // out here.
            for (auto e : ends) if (e.first < e.second) cuts.push_back(e);
            std::sort(cuts.begin(), cuts.end());
            // Walks up the sorted cuts and adds the gaps between them. For a reach of 0..10 with
            // cuts 0..4 and 6..9, it finds 2 here and 1 more above the last cut. The max keeps a
            // cut that lies within an earlier one from moving taken back down.
            double less = 0, taken = low; for (auto [f, l] : cuts) less += std::max(0., f - taken), taken = std::max(taken, l);
            less += std::max(0., high - taken); sum += less;
            double deep = 0;
            // A long remainder may still be a thin skin, so its depth is looked for too, at 61
            // heights. As this goes through all moments again for each height, nails with next to
            // nothing left are spared.
            if (less > 0.003) for (int k = 0; k <= 60; ++k)
            {
                const double z = low + (high - low) * k / 60; bool is = false; for (auto [f, l] : cuts) is |= z >= f && z <= l;
                // For a height in no cut, the depth is how far inside the solid it was at the
                // worst moment. GetDistance is negative inside, hence the minus.
                if (!is) for (int j = 0; j <= 200; ++j) { const double t = j / 200.0; const Vector now = cadcam::Normalized(common + turn * (t - 0.5)); const Vector p = Vector{x, y, z} - (way * t + (axis - now) * solid.GetPivot()); const double h = Dot(p, now); deep = std::max(deep, -GetDistance(solid, Length(p - now * h), h)); }
            }
            // The classes overlap: a depth of 0.03 counts for 0.003, 0.01 and 0.02.
            deepest = std::max(deepest, deep); for (int k = 0; k < 5; ++k) deeps[k] += deep > std::array{0.003, 0.01, 0.02, 0.05, 0.1}[k];
            // Here too, a length of 0.3 counts for 0.01, 0.05 and 0.1.
            int c = 0; for (double lim : {0.01, 0.05, 0.1, 0.5, 1., 5.}) left[c++] += less > lim;
            // Without a hit its limits are printed as 0 and its times as -9, which no real time
            // from 0 to 1 can be.
            if (v && deep > least)
                std::printf("%s run %d nail %g %g: %.4f..%.4f at %.3f %.3f instead of %.4f..%.4f at %.3f %.3f; ends %.3f..%.3f, %.3f..%.3f; axis %g %g %g way %g %g %g turn %g %g %g; left %.4f, %.4f deep\n", name, run, x, y, hit == hits.end() ? 0 : hit->lowest, hit == hits.end() ? 0 : hit->highest,
                    hit == hits.end() ? -9 : hit->lowTime, hit == hits.end() ? -9 : hit->highTime, low, high, lowTime, highTime, ends[0].first, ends[0].second, ends[1].first, ends[1].second, axis.x, axis.y, axis.z, way.x, way.y, way.z, turn.x, turn.y, turn.z, less, deep);
        }
    }
    std::printf("%d nails, left more than 0.01 0.05 0.1 0.5 1 5: %d %d %d %d %d %d, sum %.2f, over %.4f; deeper than 0.003 0.01 0.02 0.05 0.1: %d %d %d %d %d, most %.4f\n", nails, left[0], left[1], left[2], left[3], left[4], left[5], sum, over, deeps[0], deeps[1], deeps[2], deeps[3], deeps[4], deepest);
}
