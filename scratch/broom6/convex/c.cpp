// Decomposes random polygons with whole coordinates: pieces, area, whether all are convex.
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include <chrono>
#include <cstdio>
#include <random>
using namespace cadcam; using P = qdTPoint2d<double>;
int main(int argc, char**)
{
    // The seed is fixed, so a second run of the same build meets the same polygons.
    std::mt19937 r(11);
    for (int t = 0; t < 4000; ++t)
    {
        // Takes 5 to 13 corners from a grid of 16 to 81 points, so there are enough distinct ones.
        const int n = 5 + r() % 9, size = 4 + r() % 6;
        std::vector<P> c; 
        while ((int)c.size() < n) { P p(r() % size, r() % size); if (std::find(c.begin(), c.end(), p) == c.end()) c.push_back(p); if (size*size <= n) break; }
        // untangle
        bool changed = true; int guard = 0;
        // True only where each segment has the ends of the other strictly on both sides; touching
        // does not count.
        auto cross = [](P a, P b, P c2, P d){ return Cross(b-a,c2-a)*Cross(b-a,d-a) < 0 && Cross(d-c2,a-c2)*Cross(d-c2,b-c2) < 0; };
        // Reversing corners i+1 to j swaps the two crossing edges for i to j and i+1 to j+1, which
        // shortens the outline. The first and last edges share corner 0 and are left out.
        while (changed && guard++ < 200) { changed = false; for (size_t i=0;i<c.size();++i) for(size_t j=i+2;j<c.size();++j) if(!(i==0&&j+1==c.size()) && cross(c[i],c[i+1],c[j],c[(j+1)%c.size()])) { std::reverse(c.begin()+i+1,c.begin()+j+1); changed=true; } }
        qd2dPolyLine<double> p(c); p.Close();
        try {
            std::vector<qd2dPolyLine<double>> pieces; qd2dConvexDecomposition::Decompose(p, pieces);
            double area = 0; bool convex = true; for (auto& q : pieces) { area += q.GetSignedArea(); convex &= IsConvex(q); }
            std::printf("%d: %zu %.6f %.6f %d\n", t, pieces.size(), area, std::abs(p.GetSignedArea()), convex);
        } catch (const std::exception& e) { std::printf("%d: refused\n", t); } catch (...) { std::printf("%d: refused\n", t); }
    }
    for (int n : {50, 100, 200}) {
        // Angles rise steadily and radii stay within 1 to 4.33, so this star cannot cross itself.
        std::vector<P> c; for (int k = 0; k < n; ++k) c.push_back(P(std::cos(6.283185307*k/n), std::sin(6.283185307*k/n)) * (1.0 + (r()%1000)/300.0));
        qd2dPolyLine<double> p(c); p.Close(); std::vector<qd2dPolyLine<double>> pieces; auto s = std::chrono::steady_clock::now();
        qd2dConvexDecomposition::Decompose(p, pieces); std::fprintf(stderr, "%d corners: %zu pieces %.1f ms\n", n, pieces.size(), std::chrono::duration<double,std::milli>(std::chrono::steady_clock::now()-s).count());
    }
}
