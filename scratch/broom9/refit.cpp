// Random arcs whose ends are moved by CloseGaps: it may not throw, and keeps the sweep.
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include <cstdio>
#include <random>
using namespace cadcam;
template <class T> void Run(T tol)
{
    std::mt19937 r(1); std::uniform_real_distribution<T> u(0, 1);
    int threw = 0, moved = 0, lines = 0; double worst = 0;
    for (int i = 0; i < 200000; ++i)
    {
        // Spread evenly over the powers of ten from 0.01 to 1000: 0.6 gives 10.
        const T radius = std::pow(T(10), 5 * u(r) - 2);
        // About 30% half circles, 21% quarters, and the rest from 1 to 359 degrees, in both
        // directions.
        const T sweep = (u(r) < 0.3 ? 180 : u(r) < 0.3 ? 90 : 358 * u(r) + 1) * (u(r) < 0.5 ? -1 : 1);
        try
        {
            qd2dArc<T> arc({100 * u(r), 100 * u(r)}, radius, 360 * u(r), sweep);
            // Ends move by up to 0.71 of the tolerance, which would be much of so short an arc.
            if (arc.GetLength() < 10 * tol) continue;
            const auto end = arc.GetEndPoint() + qdTPoint2d<T>{u(r) - T(0.5), u(r) - T(0.5)} * tol;
            qd2dContour<T> c;
            c.AddGeometry(misc::MakeAutoPointer<qd2dArc<T>>(arc));
            // It starts at the moved end, so the gap to close is the one between the arc's end and
            // that.
            c.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(end, end + qdTPoint2d<T>{50, 1}));
            const auto closed = qd2dContourGapCloser::CloseGaps(c, tol, true);
            const auto first = misc::DynamicCast<qd2dArc<T>>(closed.GetElements().front());
            // Anything but two elements means that the arc wasn't simply refitted, so its sweep
            // isn't compared.
            if (closed.GetElements().size() != 2) { ++lines; continue; }
            ++moved;
            // Degrees times radius / 57 is about a length: 0.1 degrees at a radius of 100 are
            // 0.175.
            worst = std::max<double>(worst, std::abs(first->GetSweepAngle() - sweep) * radius / 57);
        }
        catch (...) { ++threw; }
    }
    std::printf("tol %g: moved %d, with lines %d, threw %d, sweep off by %g of length\n", double(tol), moved, lines, threw, worst);
}
int main() { Run<double>(1e-5); Run<double>(1e-12); Run<double>(1e-2); Run<float>(1e-3f); }
