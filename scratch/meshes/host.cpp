// host [PART] [MODEL]: parts as users would make them, and what all ways of asking tell of them
#include "meshes/TriangleTree.h"
#include <fstream>
#include <cstring>
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include <cstdio>
#include <cstdlib>
#include <cmath>
#include <map>
#include <algorithm>
#include <string>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>; using P = cadcam::qdTPoint3d<float>; using cadcam::TriangleTree; using Mesh = cadcam::qdTMesh<float>;
// Adds the signed volumes of the tetrahedra between o and each triangle; for a closed surface the
// choice of o drops out. Two pieces of a body cut by a plane still add up when their cut is left
// open, because both are measured from the same o and their shares of the cut cancel.
static double Volume(const Mesh& m) { double v = 0; const D o(40, 30, 15); for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) { D a(m.GetTriangleVertex(i, 0)), b(m.GetTriangleVertex(i, 1)), c(m.GetTriangleVertex(i, 2)); v += Dot(a - o, Cross(b - o, c - o)) / 6; } return v; }
static double Area(const Mesh& m) { double v = 0; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) { D a(m.GetTriangleVertex(i, 0)), b(m.GetTriangleVertex(i, 1)), c(m.GetTriangleVertex(i, 2)); v += Length(Cross(b - a, c - a)) / 2; } return v; }
// Finds edges without a proper partner: an edge counts +1 when run from the smaller corner to the
// larger and -1 the other way, so two neighbours with matching orientation leave 0. Corners are
// compared by position, not by index, because ReadSTL gives every triangle three points of its
// own.
static std::size_t Open(const Mesh& m) { std::map<std::pair<std::array<float,3>, std::array<float,3>>, int> e; auto k = [&](int i, int j) { auto p = m.GetTriangleVertex(i, j); return std::array{p.x + 0.f, p.y + 0.f, p.z + 0.f}; }; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) for (int j = 0; j < 3; ++j) { auto a = k(i, j), b = k(i, (j + 1) % 3); if (a < b) ++e[{a, b}]; else --e[{b, a}]; } std::size_t n = 0; for (auto& [_, c] : e) n += std::abs(c); return n; }
static std::vector<TriangleTree::Triangle> Tri(const Mesh& mesh) { std::vector<TriangleTree::Triangle> t; for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) t.push_back({{mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, 0}); return t; }
struct Worst { double d = 0; D at; };
// Branch and bound for the point of abc that lies farthest from the tree: it measures at the
// centroid, raises w if that is farther, and splits the triangle unless a bound shows that nothing
// in it can matter. If the tree finds no triangle, w stays as it is.
static void Visit(const TriangleTree& tree, D a, D b, D c, Worst& w, int depth)
{
    const D m = (a + b + c) / 3; const auto n = tree.FindNearest(m); if (!n) return;
    if (n->distance > w.d) w = {n->distance, m};
    const auto far = [&](const D& p) { return Length(n->triangle->GetNearestPoint(p) - p); };
    // The distance to one triangle is convex, so over abc it is greatest at a corner, and the tree
    // as a whole is at most that far away. If no corner exceeds w.d, no inner point can.
    if (std::max({far(a), far(b), far(c)}) <= w.d) return;
    const double r = std::max({Length(a - m), Length(b - m), Length(c - m)});
    // The distance to the tree grows by no more than the way travelled, so nothing within r of m
    // exceeds distance + r. The search gives up a gain of 1% and 1e-4: with w.d at 0.5, a bound of
    // 0.505 ends it.
    if (n->distance + r <= w.d * 1.01 + 1e-4 || depth == 0) return;
    const double ab = Length(a - b), bc = Length(b - c), ca = Length(c - a);
    if (ab >= bc && ab >= ca) { D h = (a + b) / 2; Visit(tree, a, h, c, w, depth - 1); Visit(tree, h, b, c, w, depth - 1); }
    else if (bc >= ca) { D h = (b + c) / 2; Visit(tree, b, h, a, w, depth - 1); Visit(tree, h, c, a, w, depth - 1); }
    else { D h = (c + a) / 2; Visit(tree, c, h, b, w, depth - 1); Visit(tree, h, a, b, w, depth - 1); }
}
// One Worst serves all triangles, so a large distance found early prunes the later ones. Only one
// direction is measured, which is why Ask calls this twice with the trees swapped.
static Worst Stray(const TriangleTree& from, const TriangleTree& to, double least) { Worst w{least}; for (auto& t : from.GetTriangles()) { auto [a, b, c] = t.GetExactCorners(); Visit(to, a, b, c, w, 24); } return w; }
// The fan from p[0] gives each outline's area vector, with no need for a repeated end point, and
// abs makes its winding irrelevant. Children are subtracted recursively, so outlines alternate
// between material and holes: 100 with a hole of 16 that holds an island of 1 gives 100 - (16 - 1)
// = 85.
static double Measure(const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& r, int axis) { double s = 0; for (auto& n : r) { auto& p = n.polyLine.GetPoints(); D a; for (std::size_t i = 1; i < p.size(); ++i) a += Cross(D(p[i - 1] - p[0]), D(p[i] - p[0])) / 2; s += std::abs(a[axis]) - Measure(n.children, axis); } return s; }

static misc::qdAutoPointer<Mesh> ReadSTL(const char* name)
{
    std::ifstream f(name, std::ios::binary); std::string b((std::istreambuf_iterator<char>(f)), {}); std::uint32_t n; std::memcpy(&n, b.data() + 80, 4);
    auto points = misc::MakeAutoPointer<Mesh::Points>(); auto triangles = misc::MakeAutoPointer<Mesh::Triangles>();
    // Records of 50 bytes follow the 84 bytes of header and count. Each starts with 12 floats, the
    // first three being the normal, so corner k begins at v[3 + 3 * k]; the stride skips the last
    // two bytes. The file has to be complete.
    for (std::uint32_t i = 0; i < n; ++i) { float v[12]; std::memcpy(v, b.data() + 84 + 50 * i, 48); Mesh::Triangle t; for (int k = 0; k < 3; ++k) { t.vertexIndices[k] = points->size(); points->push_back({v[3 + 3 * k], v[4 + 3 * k], v[5 + 3 * k]}); } triangles->push_back(t); }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}
// Everything is held against the mesh of tolerance 0, and answers outside their allowance are
// marked with <<<<. low and high have to enclose the stock, or the boxes and sections would miss
// material.
static void Ask(qdvRecordedEngine& e, const char* when, float precision, P low, P high)
{
    const auto whole = e.GetMesh(nullptr, 0, false); const double v = Volume(*whole), area = Area(*whole);
    std::printf("%s: nails %.2f, mesh %.2f (%zu triangles, %zu open), surface %.1f\n", when, e.GetCurrentStockVolume(), v, whole->GetTrianglesCount(), Open(*whole), area);
    const auto tell = [&](const char* what, double got, double least) { std::printf("  %-28s %.3f%s\n", what, got, std::abs(got - v) > least ? "   <<<<" : ""); };
    const TriangleTree tree(Tri(*whole));
    for (double tol : {0.01, 0.05, 0.1, 0.5})
    {
        const misc::qdstring name(std::string("/tmp/meshes.host.stl")); e.GetMesh(&name, float(tol), false);
        const auto file = ReadSTL("/tmp/meshes.host.stl");
        const TriangleTree r(Tri(*file)); const Worst a = Stray(r, tree, 0), b = Stray(tree, r, 0);
        std::printf("  STL %.2f: %.2f, %zu triangles, %zu open, strays %.4f at %.2f %.2f %.2f, lacks %.4f at %.2f %.2f %.2f%s\n", tol, Volume(*file), file->GetTrianglesCount(), Open(*file), a.d, a.at.x, a.at.y, a.at.z, b.d, b.at.x, b.at.y, b.at.z, std::max(a.d, b.d) > tol * 1.01 + 0.01 * precision || Open(*file) ? "   <<<<" : "");
    }
    for (int axis = 0; axis < 3; ++axis)
        for (double share : {0.31, 0.62})
        {
            // m closes the lower box and n opens the upper one, both exactly at level, with one
            // unit of margin elsewhere. For part 0 along Z, share 0.31 gives level 9.3, so the
            // boxes reach from -1 to 9.3 and from 9.3 to 31.
            const float level = low[axis] + share * (high[axis] - low[axis]); P one{1, 1, 1}, m = high + one, n = low - one; m[axis] = n[axis] = level;
            const auto a = e.GetMeshInBoundingBox(low - one, m, 0), b = e.GetMeshInBoundingBox(n, high + one, 0);
            const std::string s = std::string("boxes at ") + "XYZ"[axis] + " " + std::to_string(level); tell(s.c_str(), Volume(*a) + Volume(*b), 0.002 * precision * area);
            P normal; normal[axis] = 1; const auto region = e.GetIntersectionPlanesStock(normal, {level});
            // The area vectors of a closed surface add up to zero, so what the lower piece lacks
            // at the cut is minus their sum; that is the section area to expect.
            D areas; for (std::size_t i = 0; i < a->GetTrianglesCount(); ++i) { D x(a->GetTriangleVertex(i, 0)), y(a->GetTriangleVertex(i, 1)), z(a->GetTriangleVertex(i, 2)); areas += Cross(y - x, z - x) / 2; }
            const double got = Measure(region->front(), axis), expected = -areas[axis];
            if (std::abs(got - expected) > 0.001 * expected + 0.01) std::printf("    section %.3f instead of %.3f   <<<<\n", got, expected);
            if (axis == 2) { const auto above = e.GetMeshAboveZLevel(level, 0); if (std::abs(Volume(*above) - Volume(*b)) > 0.002 * precision * area) std::printf("    above Z: %.3f instead of %.3f   <<<<\n", Volume(*above), Volume(*b)); }
        }
    double sum = 0; int axis = 0; const int n = 200; // the volume as the sum of sections
    // Midpoint rule: over part 0's width of 100 each of the 200 slices is 0.5 thick, the first one
    // taken at 0.25.
    for (int i = 0; i < n; ++i) { P normal; normal[axis] = 1; const float level = low[axis] + (i + 0.5f) / n * (high[axis] - low[axis]); sum += Measure(e.GetIntersectionPlanesStock(normal, {level})->front(), axis) * (high[axis] - low[axis]) / n; if (i == 20) i = i; }
    std::printf("  %-28s %.2f%s\n", "sum of sections across X", sum, std::abs(sum - v) > 0.002 * v ? "   <<<<" : "");
    if (e.GetActiveWorkpiece().FindExtended() == nullptr) return;
    std::vector<int> ids; e.GetChunks(ids); double chunks = 0, tolerant = 0;
    for (int id : ids) { chunks += Volume(*e.GetChunkMesh(id, nullptr, 0)); tolerant += Volume(*e.GetChunkMesh(id, nullptr, 0.05f)); }
    tell((std::to_string(ids.size()) + " chunks").c_str(), chunks, 0.002 * precision * area);
    std::printf("  %-28s %.2f\n", "chunks, tolerance 0.05", tolerant);
}

static void Cut(qdvRecordedEngine& e, std::vector<P> way, P axis = {0, 0, 1}) { const auto q = MATH::Quaternion<float>::FromDirection(axis); for (std::size_t i = 1; i < way.size(); ++i) e.BufferedCut({way[i - 1], q}, {way[i], q}); std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r); }

int Main(int argc, char** argv)
{
    const int part = argc > 1 ? atoi(argv[1]) : 0; const auto model = VerifierUtil::WorkpieceRepresentations(argc > 2 ? atoi(argv[2]) : 3);
    const float precision = argc > 3 ? atof(argv[3]) : 0.5f;
    qdvRecordedEngine e; e.ForceDataModel(model); e.SetPrecision(precision);
    P low, high; std::vector<VerifierUtil::RefineBox> boxes;
    const auto end = [](float r) { return Mill().Line({r, 0}).Line({r, 60}).Line({0, 60}).Make(); };
    const auto ball = [](float r) { return Mill().Arc({0, r}, {r, r}, true).Line({r, 60}).Line({0, 60}).Make(); };
    if (part == 0) // a mould: a pocket with a sloping floor, ball-milled, a rib, holes
    {
        low = {0, 0, 0}; high = {100, 70, 30}; e.SetStockCube(low, high, {}, {});
        e.SetTool(end(5), 0);
        for (float z : {25.f, 20.f, 15.f}) { std::vector<P> w{{15, 15, 40}, {15, 15, z}}; for (float y = 15; y <= 55; y += 8) { w.push_back({15, y, z}); w.push_back({85, y, z}); w.push_back({15, y, z}); } w.push_back({15, 15, z}); w.push_back({85, 15, z}); w.push_back({85, 55, z}); w.push_back({15, 55, z}); w.push_back({15, 15, z}); w.push_back({15, 15, 40}); Cut(e, w); }
        // The floor peaks at x = 50 in the last row, y = 53.6, with 11 + 3 + 0.93 = 14.93, just
        // under the 15 left by the end mill.
        e.SetTool(ball(3), 0);
        { std::vector<P> w{{20, 16, 40}}; bool back = false; for (float y = 16; y <= 54; y += 0.8f) { std::vector<P> pass; for (float x = 20; x <= 80; x += 2) pass.push_back({x, y, 11 + 3 * std::cos((x - 50) * 0.1f) + 0.05f * (y - 35)}); if (back) std::reverse(pass.begin(), pass.end()); back = !back; w.insert(w.end(), pass.begin(), pass.end()); } w.push_back({20, 54, 40}); Cut(e, w); }
        e.SetTool(end(2), 0); for (float x : {6.f, 94.f}) for (float y : {6.f, 64.f}) Cut(e, {{x, y, 40}, {x, y, -1}, {x, y, 40}});
        boxes = {{{30, 20, 5}, {60, 45, 20}, 3, 0}};
    }
    if (part == 1) // a turned part
    {
        low = {-25, -25, 0}; high = {25, 25, 90}; e.SetStockCylinder(90, 25, {0, 0, 0}, {0, 0, 1}, {}, {});
        e.SetTurningRotaryAxis(VerifierUtil::Z_AXIS); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        e.SetTool(end(2), 0);
        // The tool lies along X, so x is the turned radius: 20 between z 80 and 40, then a taper
        // to 24, and a groove down to 12 at z 60.
        Cut(e, {{30, 0, 80}, {20, 0, 80}, {20, 0, 40}, {24, 0, 30}, {30, 0, 30}}, {1, 0, 0}); Cut(e, {{30, 0, 60}, {12, 0, 60}, {30, 0, 60}}, {1, 0, 0});
        if (!getenv("TURN")) e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        boxes = {{{0, -30, 50}, {30, 30, 70}, 3, 0}};
    }
    if (part == 2) // a plate cut into pieces, five axes
    {
        low = {0, 0, 0}; high = {90, 60, 12}; e.SetStockCube(low, high, {}, {});
        // The slots go below z = 0 to part the plate: two run along Y and one slants across both,
        // which makes six pieces.
        e.SetTool(end(1.5f), 0); Cut(e, {{30, -5, 30}, {30, -5, -1}, {30, 65, -1}, {30, 65, 30}}); Cut(e, {{-5, 22, 30}, {-5, 22, -1}, {95, 41, -1}, {95, 41, 30}});
        Cut(e, {{60, -5, 30}, {60, -5, -2}, {60, 65, -2}, {60, 65, 30}}, {1, 0, 2});
        e.SetTool(ball(4), 0); Cut(e, {{-5, 50, 10}, {95, 50, 10}}, {0, 1, 2}); Cut(e, {{-5, 10, 11}, {95, 14, 9}}, {1, -1, 3});
        boxes = {{{20, 10, -1}, {45, 45, 14}, 4, 0}};
    }
    Ask(e, "as cut", precision, low, high);
    if (model == VerifierUtil::QDV_FM_FIELD) return 0;
    e.Refine(boxes); Ask(e, "refined", precision, low, high); return 0;
}
int main(int c, char** v) { try { return Main(c, v); } catch (const misc::qdException& e) { std::printf("thrown %u %s\n", (unsigned)e.GetCode(), ""); } }
