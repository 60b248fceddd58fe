/*
 * Compares the volume of the simulated stock and of its mesh with the true material that the
 * program itself reports at a point. The program is drawn by number and, given a second argument,
 * shortened to the moves its fault needs. With FINE set, it measures layers, nails and sample
 * grids around one place and stops there. Otherwise it simulates every prefix of the moves, to
 * show at which one the volumes part, and dumps nails and mesh for the full program.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    // Line buffering brings out each finished line at once, even into a pipe, so little is lost if
    // a later step fails.
    setvbuf(stdout, nullptr, _IOLBF, 0); const unsigned n = std::strtoul(argv[1], nullptr, 10);
    Program program = DrawProgram(n);
    for (std::size_t i = program.moves.size(); i-- > 0;)
    {
        const Move move = program.moves[i];
        program.moves.erase(program.moves.begin() + i);
        // A move stays out if the fault is still there without it. With no second argument every
        // move is put back and the program stays whole.
        if (argc > 2 && !FindFaultInSurface(program, n).empty()) continue;
        program.moves.insert(program.moves.begin() + i, move);
    }
    // Returns the volume inside the mesh, and hands back the engine's own stock volume and the
    // mesh area through the references.
    const auto measure = [](const Program& p, double& stock, double& area) {
        qdvRecordedEngine engine;
        p.Simulate(engine, L"4");
        engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        engine.MarkChunks();
        stock = engine.GetCurrentStockVolume();
        const auto mesh = engine.GetMesh(nullptr, 0, false);
        double volume = 0; area = 0;
        const auto& pts = mesh->GetPoints();
        for (const auto& [a, b, c] : GetCorners(*mesh)) {
            volume += Dot(Vector(pts[a]) - p.origin, Cross(Vector(pts[b]) - p.origin, Vector(pts[c]) - p.origin)) / 6;
            area += Length(Cross(Vector(pts[b]) - Vector(pts[a]), Vector(pts[c]) - Vector(pts[a]))) / 2; }
        return volume; };
    if (std::getenv("FINE")) {
        for (double precision : {0.2}) {
            Program p = program; p.precision = precision;
            double stock, area; const double volume = measure(p, stock, area);
            // The volume error spread over the area, in units of the precision: 1 too little on an
            // area of 50 at precision 0.2 is 0.1 layers.
            std::printf("precision %.3f stock %.4f mesh %.4f area %.3f off by %.4f layers\n", precision, stock, volume, area, std::abs(stock - volume) / precision / area);
        }
        { Program p = program; p.precision = std::atof(std::getenv("FINE")); qdvRecordedEngine engine; p.Simulate(engine, L"4");
          std::printf("before chunks %.4f\n", engine.GetCurrentStockVolume());
          const auto nails = ReadNails(engine, p.origin); std::printf("%zu nails\n", nails.size());
          double sum[200] = {}, has[200] = {};
          // Rows are 0.2 wide in y, so a foot at 12.7 falls in row 63, printed as 12.6.
          for (const Nail& nail : nails) if (nail.direction == 2 && nail.foot.x > 6 && nail.foot.x < 11.2 && nail.foot.y > 12 && nail.foot.y < 14) { const int row = int(nail.foot.y * 5);
            // Both sums are taken at the same points on the nails, so their difference comes from
            // what the nails hold and not from where they stand. Each point stands for a column of
            // 0.01 times the precision squared; an unknown answer counts as no material.
            for (double z = 4.005; z < 10; z += 0.01) { sum[row] += 0.01 * p.precision * p.precision * program.FindMaterial({nail.foot.x, nail.foot.y, z}, 1e-7).value_or(false); has[row] += 0.01 * p.precision * p.precision * nail.HasMaterial(z); } }
          for (int i = 0; i < 200; ++i) if (sum[i] + has[i] > 0) std::printf("y %.1f: true %.4f has %.4f\n", i / 5.0, sum[i], has[i]);
          double y[200] = {};
          // The same region on an even grid of 0.1 that ignores the nails, each point worth 0.001.
          // It shows how much the placing of the nails alone changes the sum.
          for (double x = 6.05; x < 11.2; x += 0.1) for (double yy = 12.05; yy < 14; yy += 0.1) for (double z = 4.05; z < 10; z += 0.1) y[int(yy * 5)] += 0.001 * program.FindMaterial({x, yy, z}, 1e-7).value_or(false);
          for (int i = 0; i < 200; ++i) if (y[i] > 0) std::printf("y %.1f: grid %.4f\n", i / 5.0, y[i]);
        }
        for (double precision : {0.2}) {
            Program p = program; p.precision = precision;
            qdvRecordedEngine engine; p.Simulate(engine, L"4");
            std::vector<double> xs, ys; for (const Nail& nail : ReadNails(engine, p.origin)) if (nail.direction == 2) xs.push_back(nail.foot.x), ys.push_back(nail.foot.y);
            // Coordinates closer than 1e-3 are merged, which leaves one for each line of nails;
            // the step is the mean distance between these lines.
            for (auto* v : {&xs, &ys}) { std::ranges::sort(*v); v->erase(std::unique(v->begin(), v->end(), [](double a, double b) { return b - a < 1e-3; }), v->end()); std::printf("%zu from %.4f to %.4f step %.4f\n", v->size(), v->front(), v->back(), (v->back() - v->front()) / (v->size() - 1)); }
            double sum = 0, lost = 0, left = 0, deepest = 0; Vector where;
            const double h = 0.002;
            for (const Nail& nail : ReadNails(engine, p.origin)) {
                if (nail.foot.x < 4 || nail.foot.x > 14 || nail.foot.y < 11 || nail.foot.y > 15 || nail.direction != 2) continue;
                double run = 0;
                // Samples the middle of each slice of height h. The sums are lengths along the
                // nails and become volumes only when multiplied by the precision squared in the
                // print below.
                for (double z = 3 + h/2; z < 12; z += h) {
                    const bool there = p.FindMaterial({nail.foot.x, nail.foot.y, z}, 1e-7).value_or(false), has = nail.HasMaterial(z);
                    sum += there * h; left += (has && !there) * h;
                    // A run is an unbroken stretch of true material that the nail lacks. The place
                    // kept is the upper end of the longest one so far.
                    if (there && !has) { lost += h; run += h; if (run > deepest) deepest = run, where = {nail.foot.x, nail.foot.y, z}; } else run = 0;
                } }
            std::printf("at %.2f nails: true %.4f, lost %.4f, left %.4f, longest lost %.4f at %.4f %.4f %.4f\n", precision, sum*precision*precision, lost*precision*precision, left*precision*precision, deepest, where.x, where.y, where.z);
        }
        for (const Vector& place : {Vector{6.8822, 12.6037, 0}, {7.9110, 12.6037, 0}, {8.9399, 12.6037, 0}, {9.9687, 12.6037, 0}, {8.9399, 13.6442, 0}}) {
            std::printf("true at %.4f %.4f:", place.x, place.y); bool was = false;
            // Prints the heights where the answer changes, to within 0.0002. It starts from no
            // material, so the heights are in turn an entry and an exit; an unknown answer leaves
            // the state as it is.
            for (double z = 0.00005; z < 16; z += 0.0002) { const auto m = program.FindMaterial(program.origin * 0.0 + Vector{place.x, place.y, z}, 1e-6); if (m && *m != was) { was = *m; std::printf(" %.4f", z); } }
            std::puts(""); }
        return 0;
    }
    // Despite its name, drop is the number of moves kept: 0 gives the uncut stock, and the last
    // round has the full program.
    for (std::size_t drop = 0; drop <= program.moves.size(); ++drop)
    {
        Program p = program;
        p.moves.resize(drop);
        qdvRecordedEngine engine;
        p.Simulate(engine, L"4");
        engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        engine.MarkChunks();
        const auto mesh = engine.GetMesh(nullptr, 0, false);
        double volume = 0;
        const auto& pts = mesh->GetPoints();
        for (const auto& [a, b, c] : GetCorners(*mesh))
            volume += Dot(Vector(pts[a]) - p.origin, Cross(Vector(pts[b]) - p.origin, Vector(pts[c]) - p.origin)) / 6;
        std::printf("moves %zu: stock %.5f mesh %.5f triangles %zu\n", drop, double(engine.GetCurrentStockVolume()), volume, mesh->GetTrianglesCount());
        // The long output below is for the full program only.
        if (drop < program.moves.size()) continue;
        if (std::getenv("TRUE")) {
            long in = 0, open = 0; const double h = 0.05; double low[3] = {99, 99, 99}, high[3] = {-99, -99, -99};
            // A grid of cell middles, each cell worth 0.05 cubed, so 8000 hits make a volume of 1.
            // Points without an answer are counted apart as open, to show how far the true volume
            // may be off.
            for (double x = 4 + h/2; x < 14; x += h) for (double y = 10 + h/2; y < 16; y += h) for (double z = h/2; z < 14; z += h) {
                const auto m = p.FindMaterial(Vector{x, y, z}, 1e-4);
                if (!m) { ++open; continue; }
                if (*m) { ++in; const double v[3] = {x, y, z}; for (int i = 0; i < 3; ++i) low[i] = std::min(low[i], v[i]), high[i] = std::max(high[i], v[i]); }
            }
            std::printf("true %.4f open %.4f from %.3f %.3f %.3f to %.3f %.3f %.3f\n", in*h*h*h, open*h*h*h, low[0],low[1],low[2],high[0],high[1],high[2]);
        }
        for (const auto& nail : ReadNails(engine, p.origin))
            if (!nail.points.empty()) {
                std::printf("nail %d (%.4f %.4f %.4f):", nail.direction, nail.foot.x, nail.foot.y, nail.foot.z);
                for (double h : nail.points) std::printf(" %.4f", h);
                std::puts("");
            }
        for (const auto& q : pts) { const Vector v = Vector(q) - p.origin; std::printf("v %.4f %.4f %.4f\n", v.x, v.y, v.z); }
        // Indices go up by one because faces in this v and f form count vertices from 1.
        for (const auto& [a, b, c] : GetCorners(*mesh)) std::printf("f %u %u %u\n", a+1, b+1, c+1);
    }
}
