// views FIRST COUNT: what a host gets from each call that shows the stock, compared with the whole mesh
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>
#include <random>
#include <span>
#include <unistd.h>
#include <numbers>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>; using F = cadcam::qdTPoint3d<float>;
using cadcam::TriangleTree;
using Tri = TriangleTree::Triangle;
using Body = std::vector<Tri>;
Body Get(const cadcam::FloatMesh& m) { Body b; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) b.push_back({{m.GetTriangleVertex(i,0), m.GetTriangleVertex(i,1), m.GetTriangleVertex(i,2)}, 0}); return b; }
// Reads binary STL: a header of 80 bytes, the count, then 50 bytes for each triangle. The first
// three of the twelve floats are the normal, which is passed over, so the corners start at v[3]. A
// file that can't be read, or ends before its count is reached, gives an empty body and not a part
// of one.
Body ReadStl(const std::string& name)
{
  std::ifstream f(name, std::ios::binary); char h[80]; f.read(h, 80); std::uint32_t n = 0; f.read((char*)&n, 4); Body b;
  for (std::uint32_t i = 0; i < n; ++i) { float v[12]; char a[2]; f.read((char*)v, 48); f.read(a, 2); b.push_back({{F{v[3],v[4],v[5]}, F{v[6],v[7],v[8]}, F{v[9],v[10],v[11]}}, 0}); }
  if (!f) b.clear(); return b;
}
// areas adds up the directed areas of the triangles, which cancel out to zero for a closed body.
struct Size { double volume = 0, area = 0; D areas; };
// The volume is a sum of signed tetrahedra from o. It doesn't depend on o for a closed body but
// does for an open one, so bodies that are compared need the same o.
Size Measure(const Body& b, const D& o)
{ Size s; for (const Tri& t : b) { const auto [p, q, r] = t.GetExactCorners(); const D c = Cross(q - p, r - p); s.area += Length(c) / 2; s.areas += c / 2; s.volume += Dot(p - o, c) / 6; } return s; }
// Counts sides without a partner. Both directions of a side share one key and count as +1 and -1,
// so two neighbours that run along it in opposite directions cancel out. A lone triangle gives 3,
// a closed body 0. Sides are matched by exact coordinates, so a corner that differs in its last
// bit opens the body.
int CountOpen(const Body& b)
{
  using K = std::array<float, 6>; std::map<K, int> sides;
  // A side without length is the same in both directions and would always count as -1, so it is
  // left out.
  for (const Tri& t : b) for (int i = 0; i < 3; ++i) { const F& p = t.corners[i]; const F& q = t.corners[(i+1)%3]; if (p == q) continue;
    const K k{p.x+0.f,p.y+0.f,p.z+0.f,q.x+0.f,q.y+0.f,q.z+0.f}, r{q.x+0.f,q.y+0.f,q.z+0.f,p.x+0.f,p.y+0.f,p.z+0.f}; if (k < r) ++sides[k]; else --sides[r]; }
  int n = 0; for (auto& [k, c] : sides) n += std::abs(c); return n;
}
// Keeps the triangles by group, as a host would. An update replaces the group's former triangles
// and a deletion drops the group, while groups that a Render doesn't touch stay as they were. An
// instance therefore has to stay with one engine. Lines are ignored.
class Drawn : public VerifierUtil::qdvAbstractRenderer
{ public:
  std::map<std::uint32_t, Body> groups;
  void DeleteGroup(std::uint32_t g) override { groups.erase(g); }
  void UpdateTrianglesBasic(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override
  { Body& b = groups[g]; b.clear(); for (std::size_t i = 0; i < n; ++i) b.push_back({{t[i].positions[0], t[i].positions[1], t[i].positions[2]}, 0}); }
  void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
  Body Get() const { Body all; for (auto& [g, b] : groups) all.insert(all.end(), b.begin(), b.end()); return all; }
};
// Farthest place of a body's triangles from another one, if beyond the limit.
std::pair<double, D> Stray(const Body& from, const TriangleTree& to, double limit)
{
  double most = 0; D where;
  for (const Tri& t : from) { const auto [a, b, c] = t.GetExactCorners();
    // The first search reaches only as far as the limit or the worst distance so far, and the full
    // search follows only if it finds nothing. With limit 0.01 and most 0.05, a place 0.03 away is
    // passed over and one 0.08 away becomes the new worst. Distances within the limit are thus
    // returned as 0, and where no triangle is found at all the distance is 1e9.
    for (const D& p : {a, (a + b) / 2, (b + c) / 2, (a + c) / 2, (a + b + c) / 3})
      if (!to.FindNearest(p, std::max(limit, most))) { const auto n = to.FindNearest(p); const double d = n ? n->distance : 1e9; if (d > most) most = d, where = p; } }
  return {most, where};
}
struct Outline { double area = 0, length = 0; };
// Takes the area of the inner outlines from that of the outer one, level by level. A square of 100
// with a hole of 16 and an island of 4 in it gives 100 - (16 - 4) = 88. The lengths of all
// outlines are added.
Outline MeasureSection(const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, int axis)
{ Outline s; for (const auto& node : region) { const auto& p = node.polyLine.GetPoints(); D a; for (std::size_t i = 1; i < p.size(); ++i) { a += Cross(D(p[i-1]-p[0]), D(p[i]-p[0])) / 2; s.length += Length(p[i]-p[i-1]); }
  const Outline in = MeasureSection(node.children, axis); s.area += std::abs(a[axis]) - in.area; s.length += in.length; } return s; }
// Length of the line in which a plane cuts a body, and its area.
Outline Cut(const Body& b, int axis, double level, const D& o)
{
  Outline s; const int u = (axis+1)%3, v = (axis+2)%3;
  for (const Tri& t : b) { const auto c = t.GetExactCorners(); D e[2]; int n = 0;
    // A corner exactly on the level counts as above it, so a triangle is crossed on two sides or
    // on none. With corners at 1, 3 and 5 and the level 3, the sides 1-3 and 5-1 cross and 3-5
    // doesn't. A triangle lying in the plane gives nothing. The rising side goes to e[1] and the
    // falling one to e[0], which gives all pieces of the line the same sense.
    for (int i = 0; i < 3; ++i) { const D& p = c[i]; const D& q = c[(i+1)%3]; if ((p[axis] < level) == (q[axis] < level)) continue; const bool up = p[axis] < level; const D x = p + (q-p)*((level-p[axis])/(q[axis]-p[axis])); e[up] = x; ++n; }
    // Each piece adds the signed triangle it forms with o. Only the sum over closed lines is an
    // area, and holes take their part away because they run the other way round.
    if (n == 2) { s.length += Length(e[1]-e[0]); s.area += ((e[1][u]-o[u])*(e[0][v]-o[v]) - (e[1][v]-o[v])*(e[0][u]-o[u]))/2; } }
  s.area = std::abs(s.area); return s;
}
// stage is added to the program's number in messages, but it also steers Compare, which looks for
// the exact texts " turning" and " zoomed", with their leading space.
int faults = 0; unsigned number = 0; const char* stage = ""; bool any = false;
std::map<std::string, std::pair<double, std::string>> worst;
std::map<std::string, int> counts;
// Tells where `value` is above what is allowed, and remembers the worst share.
void Check(const std::string& what, double value, double most, const std::string& text)
{
  // A share of 1 is just allowed: 0.03 where 0.02 is allowed gives 1.5 and is reported. `most` is
  // a divisor and has to be above 0. A check that only ever saw 0 keeps an empty place in worst.
  const double share = value / most; auto& w = worst[what]; if (share > w.first) w = {share, std::to_string(number) + stage};
  // Flushed at once, so that the line isn't lost if a later call brings the process down.
  if (share > 1) { any = true; ++counts[what]; std::printf("%u%s %s: %.4f > %.4f  %s\n", number, stage, what.c_str(), value, most, text.c_str()); std::fflush(stdout); }
}
std::string Say(double a, double b) { char t[99]; std::snprintf(t, 99, "%.4f instead of %.4f", a, b); return t; }
std::string Say(const D& a) { char t[99]; std::snprintf(t, 99, "at %.4f %.4f %.4f", a.x, a.y, a.z); return t; }
// One program with its engine, picture and random numbers. The caller seeds random, and p has to
// be set, as Finish does, before Compare uses it. The process number in the file's name lets
// several runs work side by side.
struct Run
{
  Program program; qdvRecordedEngine e; std::mt19937 random; Drawn picture; double p = 0; std::string file = "/tmp/views." + std::to_string(getpid()) + ".stl";
  // b itself isn't drawn, so (int)Pick(0, 3) gives 0, 1 or 2. Each call moves the generator on, so
  // adding or reordering calls changes all later choices for a program.
  double Pick(double a, double b) { return std::uniform_real_distribution(a, b)(random); }
  // Takes the whole mesh without tolerance as the measure and holds the engine's other answers
  // against it. What is allowed grows with p, the area and the tolerance asked for. The stage
  // decides which calls are left out.
  void Compare()
  {
    const D o = program.origin; const bool field = program.model == VerifierUtil::QDV_FM_FIELD;
    const misc::qdstring name(file.c_str());
    const auto wholeMesh = e.GetMesh(nullptr, 0, false); const Body whole = Get(*wholeMesh); const TriangleTree tree(whole);
    // layer is the volume of a skin one p thick on the whole surface. With p = 0.5 and an area of
    // 600 it is 300, so the nails may differ by 75 and a file by 0.6.
    const Size w = Measure(whole, o); const double layer = p * w.area + 1e-9; const double kRound = 2e-3;
    const double same = 2e-3 * layer + 1e-4;
    const bool turning = !std::strcmp(stage, " turning"); const bool zoomed = !std::strcmp(stage, " zoomed"); /* only meshes and pictures show the part */ if (!turning && !zoomed) Check("nails", std::abs(e.GetCurrentStockVolume() - w.volume), 0.25 * layer, Say(w.volume, e.GetCurrentStockVolume()));
    // files
    for (const bool colors : {false, true})
    { e.GetMesh(&name, 0, colors); const Body b = ReadStl(file); const Size s = Measure(b, o); const std::string k = colors ? "colored file" : "file";
      Check(k + " volume", std::abs(s.volume - w.volume), same, Say(s.volume, w.volume)); Check(k + " area", std::abs(s.area - w.area), 5e-3 * w.area + 1e-3, Say(s.area, w.area));
      if (const int open = CountOpen(b)) Check(k + " open", open, 0.5, ""); 
      // The allowed distance is also the limit for Stray, so a distance within it comes back as 0
      // and only failures leave a share in worst. Colored files may stray by a quarter of p,
      // others by about a hundredth.
      const auto [d, at] = Stray(b, tree, kRound + (colors ? 0.25 : 0.011) * p); Check(k + " strays", d, kRound + (colors ? 0.25 : 0.011) * p, Say(at)); }
    // boxes
    const double tolerance = p * std::array{0.0, 0.1, 0.5, 1.0}[static_cast<int>(Pick(0, 4))];
    std::array<std::vector<float>, 3> levels;
    // The outer levels lie far beyond the stock, so the boxes between neighbouring levels cover it
    // all and their meshes must add up to the whole.
    for (int i = 0; i < 3; ++i) { levels[i] = {-1e5f}; 
      for (int k = 0; k < 2; ++k) { const float at = (float)(o[i] + Pick(0, kSize)); bool along = false;
        // A level close to a face that lies along it is dropped, since rounding or the tolerance
        // could put that whole face on either side. With p = 0.5 and a tolerance of 0.05 the
        // margin is 0.102.
        for (const Tri& t : whole) { const auto [lo, hi] = std::minmax({t.corners[0][i], t.corners[1][i], t.corners[2][i]}); along |= lo < at + 0.1*p + tolerance + kRound && hi > at - 0.1*p - tolerance - kRound && std::abs(t.GetNormal()[i]) > 0.9; }
        if (!along) levels[i].push_back(at); }
      levels[i].push_back(1e5f); std::ranges::sort(levels[i]); }
    const std::vector<double> tolerances = tolerance > 0 ? std::vector{0.0, tolerance} : std::vector{0.0};
    for (const double t : tolerances) {
      Body all; 
      for (std::size_t i = 1; i < levels[0].size(); ++i) for (std::size_t j = 1; j < levels[1].size(); ++j) for (std::size_t k = 1; k < levels[2].size(); ++k)
      { const Body b = Get(*e.GetMeshInBoundingBox({levels[0][i-1], levels[1][j-1], levels[2][k-1]}, {levels[0][i], levels[1][j], levels[2][k]}, (float)t)); all.insert(all.end(), b.begin(), b.end()); }
      const Size s = Measure(all, o); const std::string k = t > 0 ? "boxes with tolerance" : "boxes";
      // With a tolerance the surface may shift by t over the whole area, and five times the usual
      // rounding is allowed, as each box is reduced by itself.
      const double most = t * w.area + same * (1 + 4 * (t > 0));
      Check(k + " volume", std::abs(s.volume - w.volume), most, Say(s.volume, w.volume));
      if (t == 0) Check(k + " area", std::abs(s.area - w.area), 5e-3 * w.area + 1e-2, Say(s.area, w.area));
      const double stray = t + (turning && t > 0 ? 1 : field ? 0.2 : 0.06) * p + kRound;
      const auto [d, at] = Stray(all, tree, stray); Check(k + " stray", d, stray, Say(at));
      // The other direction finds parts that are missing from the boxes, which the check above
      // can't see.
      if (!field) { const auto [d2, at2] = Stray(whole, TriangleTree(all), stray); Check(k + " lack", d2, stray, Say(at2)); } }
    // above a level
    { const float z = levels[2][levels[2].size() / 2]; const Size s = Measure(Get(*e.GetMeshAboveZLevel(z, 0)), o);
      // If both levels in z were dropped, z is the outer one at 1e5, and both bodies are empty and
      // agree.
      const Size b = Measure(Get(*e.GetMeshInBoundingBox({-1e5f, -1e5f, z}, {1e5f, 1e5f, 1e5f}, 0)), o); Check("above level", std::abs(s.volume - b.volume), 1e-4 + 1e-6 * std::abs(s.volume), Say(s.volume, b.volume)); }
    // chunks
    std::vector<int> ids; if (!field && !zoomed && e.GetChunks(ids) && (!turning || ids.size() == 1))
      for (const double t : tolerances)
      {
        // Each chunk has to be closed by itself, in memory and as a file, so they are counted one
        // by one before they are joined.
        Body all, files; for (int id : ids) { const auto mesh = e.GetChunkMesh(id, nullptr, (float)t); const Body b = Get(*mesh); all.insert(all.end(), b.begin(), b.end());
          if (int open = CountOpen(b)) Check("chunk open", open, 0.5, "");
          e.GetChunkMesh(id, &name, (float)t); const Body f = ReadStl(file); files.insert(files.end(), f.begin(), f.end()); if (int open = CountOpen(f)) Check("chunk file open", open, 0.5, ""); }
        const Size s = Measure(all, o), f = Measure(files, o); const std::string k = t > 0 ? "chunks with tolerance" : "chunks";
        Check(k + " files", std::abs(s.volume - f.volume), 1e-4 + 1e-6 * std::abs(s.volume), Say(f.volume, s.volume));
        Check(k + " volume", std::abs(s.volume - w.volume), t * w.area + same, Say(s.volume, w.volume));
        // Several closed chunks can have faces of their own where they meet, so the area is
        // compared only for a single one.
        if (t == 0 && ids.size() == 1) Check(k + " area", std::abs(s.area - w.area), 5e-3 * w.area + 1e-2, Say(s.area, w.area));
        const double stray = t + ((turning && t > 0) || (ids.size() > 1) ? 1 : 0.06) * p + kRound; // finer parts that hold chunks together are divided
        const auto [d, at] = Stray(all, tree, stray); Check(k + " stray", d, stray, Say(at)); const auto [d2, at2] = Stray(whole, TriangleTree(all), stray); Check(k + " lack", d2, stray, Say(at2)); }
    // sections, all at once
    for (int i = 0; i < 3; ++i) { std::vector<float> at(levels[i].begin() + 1, levels[i].end() - 1); if (at.empty() || zoomed) continue; F n; n[i] = 1; const auto sections = e.GetIntersectionPlanesStock(n, at);
      for (std::size_t k = 0; k < at.size(); ++k) { const Outline s = MeasureSection((*sections)[k], i), c = Cut(whole, i, at[k], o);
        // An error in the section's area grows with the length of its edge. The third value is the
        // circumference of a circle of the same area, the shortest edge it can have: an area of
        // 314.16 gives 62.83.
        const double lines = std::max({s.length, c.length, 2 * std::sqrt(std::numbers::pi * c.area)}); 
        Check("section area", std::abs(s.area - c.area), kRound + 0.15 * p * lines, Say(s.area, c.area) + " " + "XYZ"[i] + " " + std::to_string(at[k] - o[i]));
        Check("section length", std::abs(s.length - c.length), 4 * p + 0.1 * c.length, Say(s.length, c.length) + " " + "XYZ"[i] + " " + std::to_string(at[k] - o[i])); } }
    // what lies highest
    if (!whole.empty() && !zoomed) { const int i = (int)Pick(0, 3); F n; n[i] = 1; VerifierUtil::qdPolyLine3dTreeNode all; const int u = (i+1)%3, v = (i+2)%3; const float far = turning ? 1e4f : 100;
      // The region is a square around the program's corner, closed by repeating its first point,
      // and much wider while the stock turns.
      for (const auto& [x, y] : {std::pair(-1, -1), std::pair(1, -1), std::pair(1, 1), std::pair(-1, 1), std::pair(-1, -1)}) { F c((float)o.x, (float)o.y, (float)o.z); c[u] += x * far; c[v] += y * far; all.polyLine.GetPoints().push_back(c); }
      // The height comes back counted from the level that was passed in, so that level is added
      // again before it is compared with the highest corner.
      double top = -1e9; for (const Tri& t : whole) for (auto& c : t.corners) top = std::max(top, (double)c[i]); F at; const double h = e.GetRemainingStockHeight(n, (float)o[i], {all}, at) + (float)o[i];
      Check("top", std::abs(h - top), kRound + 0.06 * p, Say(h, top)); }
    // pictures
    e.Render(&picture); const Body drawn = picture.Get(); const Size d = Measure(drawn, o);
    Check("picture volume", std::abs(d.volume - w.volume), 0.03 * layer + 0.5 * p*p*p, Say(d.volume, w.volume));
    Check("picture area", std::abs(d.area - w.area), 0.05 * w.area + 4*p*p, Say(d.area, w.area));
    { const auto isWrong = [&](const D& at) { return turning || program.FindMaterial(at - o, 0.3 * p); }; // far from the true surface
      // A stray place counts only where FindMaterial gives a definite answer, that is, away from
      // the true surface; nearer to it mesh and picture may differ. While turning, each one
      // counts. If nothing strays beyond half of p, the distance is 0 and the check passes.
      const auto [x, at] = Stray(drawn, tree, 0.5 * p); if (isWrong(at)) Check("picture stray", x, 1.0 * p, Say(at)); const auto [x2, at2] = Stray(whole, TriangleTree(drawn), 0.5 * p); if (isWrong(at2)) Check("mesh strays from picture", x2, 1.0 * p, Say(at2)); }
    // with tolerance
    if (tolerance > 0) { const auto reducedMesh = e.GetMesh(nullptr, (float)tolerance, false); const Body reduced = Get(*reducedMesh); const Size r = Measure(reduced, o);
      e.GetMesh(&name, (float)tolerance, false); const Body f = ReadStl(file); const Size s = Measure(f, o);
      Check("reduced file", std::abs(s.volume - r.volume), 1e-4 + 1e-6 * std::abs(s.volume), Say(s.volume, r.volume)); if (int open = CountOpen(f)) Check("reduced file open", open, 0.5, "");
      // Reducing may move the surface both ways, so half the tolerance over the whole area is
      // allowed.
      Check("reduced volume", std::abs(r.volume - w.volume), 0.5 * tolerance * w.area + same, Say(r.volume, w.volume));
      const double stray = tolerance + (turning ? 1 : field ? 0.2 : 0.01) * p + kRound; const auto [x, at] = Stray(reduced, tree, stray); Check("reduced stray", x, stray, Say(at));
      if (!field) { const auto [x2, at2] = Stray(whole, TriangleTree(reduced), stray); Check("reduced lack", x2, stray, Say(at2)); } }
  }
  void Refine()
  {
    // The factor is limited by p: 0.25 gives a range from 2 to 3.5 and so 2 or 3, while 0.5 gives
    // up to 4.
    VerifierUtil::RefineBox part{{}, {}, (int)Pick(2, std::min(5.0, 1 + p / 0.1)), 0};
    // The two draws are sorted to make a proper box, which may reach up to 4 beyond the range of
    // the programs on each side.
    for (int i = 0; i < 3; ++i) { const auto [a, b] = std::minmax({Pick(-4, kSize + 4), Pick(-4, kSize + 4)}); part.minimum[i] = (float)(program.origin[i] + a); part.maximum[i] = (float)(program.origin[i] + b); }
    e.Refine({part});
  }
  // Brings the engine to the state that Compare expects after Simulate. p comes last, because it
  // must be that of the stock without zoom.
  void Finish() { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks(); p = e.GetActiveWorkpiece().GetPrecision(); }
  // Takes a program through its stages and compares after each. Fields and even numbers are
  // refined after the whole program, odd numbers before their last move, so both orders are
  // covered. An engine that refuses a refinement or a zoom ends the run without a fault.
  void Go()
  {
    const bool field = program.model == VerifierUtil::QDV_FM_FIELD;
    if (field || number % 2 == 0)
    {
      program.Simulate(e, L"2"); Finish();
      stage = ""; Compare();
      // The spindle mode is put back before the refinement, so that the later stages see the stock
      // at rest.
      if (program.model == VerifierUtil::QDV_FM_DEXELBLOCK) { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); stage = " turning"; Compare(); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); }
      if (!field) { try { Refine(); } catch (...) { return; } stage = " refined"; Compare(); }
    }
    else // the last move comes after the refinement
    {
      // One move has to remain for the simulation before the refinement.
      if (program.moves.size() < 2) return;
      // last is a copy, because pop_back destroys the original. The program stays without it
      // during the next Compare, which asks the program itself for its material.
      const Move last = program.moves.back(); program.moves.pop_back(); program.Simulate(e, L"2"); Finish();
      try { Refine(); } catch (...) { return; }
      stage = " before last move"; Compare();
      // The last move is played by hand on the refined stock: tool, behavior and modes first, then
      // its change if it has one, then its steps.
      e.SetTool(last.setup->tool->Make(), 0); e.SetToolBehavior(last.setup->GetBehavior(program.origin), false); e.SetRapidMode(last.isRapid);
      e.SetTurningSpindleMode(last.setup->turnsStock ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
      if (last.change) last.change(e); for (const auto& step : last.steps) e.SimulateMove(*step);
      // The move returns to the program before the next Compare, so that FindMaterial knows of it
      // again.
      e.OnSimulationEnded(); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); e.MarkChunks(); program.moves.push_back(last);
      stage = " after last move"; Compare();
    }
    // Only done with more than one chunk, so that some stock is left. The chunks are marked anew,
    // since the former ids may no longer hold.
    if (std::vector<int> ids; !field && e.GetChunks(ids) > 1) { e.DeleteChunk(ids[(std::size_t)Pick(0, ids.size())]); e.MarkChunks(); stage = " without chunk"; Compare(); }
    F low, high; for (int i = 0; i < 3; ++i) { const auto [a, b] = std::minmax({Pick(0, kSize), Pick(0, kSize)}); low[i] = (float)(program.origin[i] + a); high[i] = (float)(program.origin[i] + b); }
    try { e.IncreaseZoomToBB(low, high); } catch (...) { return; }
    // p follows the zoomed stock for this comparison, because its tolerances are built on it, and
    // is put back along with the zoom.
    e.MarkChunks(); const double whole = p; p = e.GetActiveWorkpiece().GetPrecision(); stage = " zoomed"; Compare(); e.DecreaseZoom(); p = whole;
  }
  ~Run() { unlink(file.c_str()); }
};
int main(int argc, char** argv)
{
  const unsigned first = std::strtoul(argv[1], nullptr, 10), count = std::strtoul(argv[2], nullptr, 10);
  // number is global, so that Check can name the program. Seeding by it makes a program behave the
  // same whatever range it is run in.
  for (number = first; number < first + count; ++number)
  { any = false; Program program = DrawProgram(number); if (program.moves.empty()) continue; Run run{program}; run.random.seed(number);
    // An exception is printed but isn't a fault by itself; faults counts programs with at least
    // one failed check.
    try { run.Go(); } catch (const std::exception& x) { std::printf("%u%s throws %s\n", number, stage, x.what()); } catch (...) { std::printf("%u%s throws\n", number, stage); } faults += any; }
  // Checks that passed are listed too, with a share of at most 1 and 0 wrong, which shows how near
  // they came to failing.
  for (auto& [k, w] : worst) std::printf("  worst %-32s %8.3f at %s, %d wrong\n", k.c_str(), w.first, w.second.c_str(), counts[k]);
  std::printf("done %u +%u: %d disagree\n", first, count, faults);
}
