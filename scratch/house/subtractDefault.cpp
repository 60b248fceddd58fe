// Compares NailOps::SubtractDefault with the algorithm that it had of its own, on random nails with round and nearly round heights.
#include "qdVerifierCore/src/nails/NailOps.h"
#include <cstdio>
#include <random>
using namespace Verifier; using It = qdvNail::iterator;
// Points go in pairs, an entry into material and then an exit, so an odd index is an exit.
static bool Exit(const qdvNail& n, It p) { return (p - n.begin()) % 2; }
static It NotBelow(It f, It e, float h) { while (f != e && f->height < h) ++f; return f; }
// Takes low..high out of the nail and returns false if it finds nothing there. A nail 0, 10 less
// 4..6 has no point in the range and is split into 0, 4, 6, 10; in 0, 2, 5, 10 less 1..7 the
// points 2 and 5 are overwritten, giving 0, 1, 7, 10.
static bool Old(qdvNail& nail, float low, float high) {
    constexpr float k = 0.0001f; high = std::max(low, high);
    const It end = nail.end(); It first = NotBelow(nail.begin(), end, low), last = NotBelow(first, end, high);
    qdvSurfaceElement exit = MakeInitialPoint(low, {0,0,1}), entry = MakeInitialPoint(high, {0,0,-1});
    // If low lies in a gap less than k above an exit, that exit takes the cut's normal but keeps
    // its height. The next line does the same for an entry just above high.
    if (first != nail.begin() && !Exit(nail, first) && low - (first-1)->height < k) { exit.height = (--first)->height; }
    if (last != end && !Exit(nail, last) && last->height - high < k) entry.height = (last++)->height;
    if (first == last) { if (!Exit(nail, last)) return false; nail.insert(last, {exit, entry}); return true; }
    if (Exit(nail, last)) *--last = entry;
    if (Exit(nail, first)) *first++ = exit;
    nail.erase(first, last); return true; }
int main() {
    std::mt19937 r(5); long differ = 0, runs = 0; double worst = 0;
    // The offsets fall on both sides of k, and three zeros make exact meetings common.
    const float offs[] = {0, 0, 0, 1e-7f, -1e-7f, 1e-5f, -1e-5f, 9e-5f, -9e-5f, 1e-3f, -1e-3f};
    auto place = [&] { return float(r() % 40) * 0.25f + offs[r() % 11]; };
    for (int i = 0; i < 3000000; ++i) {
        qdvNail a; float h = float(r() % 8) * 0.25f;
        for (int k = r() % 4; k > 0; --k) { float l = h + float(r() % 8 + 1) * 0.25f + offs[r() % 11]; a.insert(a.end(), {MakeInitialPoint(h, {0,0,-1}), MakeInitialPoint(l, {0,0,1})}); h = l + float(r() % 8 + 1) * 0.25f; }
        // About a quarter of the reversed ranges stay so, to try high below low.
        qdvNail b = a; float lo = place(), hi = place(); if (hi < lo && r() % 4) std::swap(lo, hi);
        Old(a, lo, hi); NailOps::SubtractDefault(b, lo, hi); ++runs;
        // what is material in one and not in the other
        auto inside = [](const qdvNail& n, double z) { int c = 0; for (auto& p : n) c += p.height < z; return c % 2; };
        std::vector<double> z; for (auto& p : a) z.push_back(p.height); for (auto& p : b) z.push_back(p.height); std::sort(z.begin(), z.end());
        // Adds up the lengths between neighbouring heights where one nail has material and the
        // other has none.
        double d = 0; for (size_t k = 1; k < z.size(); ++k) if (inside(a, (z[k]+z[k-1])/2) != inside(b, (z[k]+z[k-1])/2)) d += z[k]-z[k-1];
        bool ok = b.size() % 2 == 0; for (size_t k = 1; k < b.size(); ++k) ok &= b[k-1].height <= b[k].height;
        // Either end may shift by about k, so 2.1e-4 allows for both.
        if (d > 2.1e-4 || !ok) { if (differ++ < 5) { printf("%g..%g:", lo, hi); for (auto& p : a) printf(" %.7g", p.height); printf(" |"); for (auto& p : b) printf(" %.7g", p.height); puts(""); } }
        worst = std::max(worst, d); }
    printf("%ld runs, %ld differ by more, at most %g\n", runs, differ, worst); }
