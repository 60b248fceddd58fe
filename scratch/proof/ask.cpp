// ask KIND FIRST COUNT: puts a stock's answers side by side (mesh, boxes, sections, chunks, nails, STL file, picture's triangles)
//  after what a host does between: p plain, t refined parts that touch, u restore point, r recording, s saved and loaded, c chunks deleted, b refined between moves, a material added to a refined part
#include <bits/stdc++.h>
#include <gtest/gtest.h>
#include <unistd.h>
// Opens the engine's and the judge's members to the code below. The standard headers come before
// this, since they may not compile with redefined keywords.
#define private public
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
// The judge's source is compiled right into this one. The other name keeps its function from
// colliding with the same function linked from elsewhere.
#define FindFaultInSurface FindFaultHere
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.cpp"
#undef FindFaultInSurface
#undef private
#undef protected
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
using cadcam::Length; using cadcam::Cross; using namespace Verifier; using namespace Verifier::Programs;
// Stands in for a host's display. Triangles are kept by group between calls of Render, so groups
// that the engine does not send again stay in the picture, as on a real screen. An update replaces
// its whole group.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> all;
    void DeleteGroup(std::uint32_t g) override { all.erase(g); }
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* t, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { all[g].assign(t, t + n); }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};
// Joins loose triangles into a mesh by giving corners with equal coordinates one index. Without
// that no triangle would share an edge with another and tests for open edges would be meaningless.
// There is no tolerance: corners that differ in the last bit remain two vertices.
static cadcam::FloatMesh ToMesh(const std::vector<std::array<cadcam::FloatPoint, 3>>& t)
{
    std::vector<cadcam::FloatPoint> p; std::vector<cadcam::Corners> c; std::map<std::array<float, 3>, std::uint32_t> ids;
    // The size of p before push_back is the index the new point will have. Two triangles with a
    // common edge so give 4 points, not 6.
    for (auto& x : t) { cadcam::Corners k; for (int i = 0; i < 3; ++i) { auto [it, isNew] = ids.try_emplace({x[i].x + 0.f, x[i].y + 0.f, x[i].z + 0.f}, p.size()); if (isNew) p.push_back(x[i]); k[i] = it->second; } c.push_back(k); }
    return cadcam::MakeMesh<float>(p, c);
}
// Runs a program and then does to the stock what a host might do, asking for its answers before
// and after. The Find functions, Compare and Ask return a description of the first fault, or an
// empty text if there is none.
struct Asker : Judge
{
    using Judge::Judge;
    Renderer renderer;
    // The process number keeps runs side by side apart. Askers in the same process share the path,
    // which works because a file is read and unlinked right after it is written.
    std::string stl = "/tmp/proof." + std::to_string(getpid()) + ".stl";
    bool IsField() const { return m_program.model == VerifierUtil::QDV_FM_FIELD; }
    // Refine asks this first and does nothing for fields and for programs with a SetNoCutHistory
    // switch.
    bool CanRefine() const { return !IsField() && std::ranges::none_of(m_program.switches, [](const Switch* o) { return std::string(o->text).starts_with("SetNoCutHistory"); }); }
    // Brings the engine from the end of the simulation into the state in which it is asked. A
    // program that pauses zoomed has its zoom taken back first, so that Look reads the workpiece
    // after that.
    void Ready()
    {
        m_engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (m_program.pause == Pause::Zoom) m_engine.DecreaseZoom();
        m_engine.MarkChunks();
        Look();
    }
    // Precision and nails are copies. After a restoring, loading, splitting or deleting they must
    // be read again, or the checks would judge the new stock by the old one.
    void Look() { m_precision = m_engine.GetActiveWorkpiece().GetPrecision(); m_nails = ReadNails(m_engine, m_program.origin); }
    // Here a is the reference and b is under test. The volumes may differ by a layer of share
    // precisions over the area of a: with share 0.02, precision 0.5 and area 1000 that is 10, plus
    // 0.001 for tiny parts. The distance limit far is in precisions too, and 0 leaves that
    // comparison out, as does an empty mesh.
    std::string Compare(const cadcam::FloatMesh& a, const cadcam::FloatMesh& b, double share, double far)
    {
        const double x = GetVolume(a, m_program.origin), y = GetVolume(b, m_program.origin);
        if (std::abs(x - y) > share * m_precision * GetArea(a) + 1e-3) return "encloses " + Print(y) + " instead of " + Print(x);
        return far > 0 && a.GetTrianglesCount() && b.GetTrianglesCount() ? CompareReduced(a, b, far * m_precision) : "";
    }
    // Renders, joins the triangles of the groups and compares them with the mesh of the same
    // stock. Some callers ignore the result and just want the renderer filled before the stock
    // changes, so that groups left over from before show up later.
    std::string FindFaultInPicture()
    {
        const auto whole = m_engine.GetMesh(nullptr, 0, false);
        m_engine.Render(&renderer);
        std::vector<std::array<cadcam::FloatPoint, 3>> t;
        for (auto& [g, all] : renderer.all) for (auto& x : all) t.push_back(x.positions);
        const auto mesh = ToMesh(t);
        // In a closed surface the area vectors of the triangles cancel, so what remains measures
        // the gaps. The limit grows with the root of the area: precision 0.5 and area 10000 allow
        // 0.02 * 0.5 * 100 + 0.01 = 1.01.
        const Vector open = GetAreas(mesh);
        if (Length(open) > 0.02 * m_precision * std::sqrt(GetArea(mesh)) + 1e-2) return "the picture is open by " + Print(open);
        // With FAR set, measures instead of judging and returns no fault. In both directions it
        // takes a corner, the middle of an edge and the centroid of each triangle. A point with
        // something within the largest distance so far is skipped; otherwise halving between that
        // distance and 50 finds its own to 0.001.
        if (getenv("FAR")) { TriangleTree tree(GetTriangles(*whole)), back(GetTriangles(mesh)); double far[2]{}; for (auto [a, b, k] : {std::tuple(&tree, &back, 0), std::tuple(&back, &tree, 1)}) for (auto& t : a->GetTriangles()) { auto [x, y, z] = t.GetExactCorners(); for (Vector q : {x, (x + y) / 2, (x + y + z) / 3}) { double l = far[k] * m_precision, h = 50; if (b->FindNearest(q, l)) continue; while (h - l > 1e-3) { double m = (l + h) / 2; (b->FindNearest(q, m) ? h : l) = m; } far[k] = h / m_precision; } } printf("far %.3f %.3f volume %.6g %.6g\n", far[0], far[1], GetVolume(*whole, m_program.origin), GetVolume(mesh, m_program.origin)); return ""; }
        // With AT=x,y,z, relative to the program's origin, prints the triangles of both meshes
        // that have a corner within REACH of that place, 0.6 by default. The comparison still
        // follows.
        if (const char* w = getenv("AT")) { Vector at; sscanf(w, "%lf,%lf,%lf", &at.x, &at.y, &at.z); double r = getenv("REACH") ? atof(getenv("REACH")) : 0.6; for (const cadcam::FloatMesh* m : std::array<const cadcam::FloatMesh*, 2>{&*whole, &mesh}) { puts(m == &mesh ? "picture" : "mesh"); for (auto& t : GetTriangles(*m)) { auto [a, b, c] = t.GetExactCorners(); a -= m_program.origin; b -= m_program.origin; c -= m_program.origin; if (std::min({Length(a - at), Length(b - at), Length(c - at)}) < r) printf("  %s %s %s area %.3g\n", Print(a).c_str(), Print(b).c_str(), Print(c).c_str(), Length(Cross(b - a, c - a)) / 2); } }
            for (auto& n : m_nails) if (std::hypot(n.foot.x - at.x, n.foot.y - at.y) < 1.2 * m_precision) { printf("nail %.4f %.4f:", n.foot.x, n.foot.y); for (auto q : n.points) printf(" %.5f", q); puts(""); } }
        // A dexel block's picture may stray 2 precisions from its mesh, the other models' 0.4: at
        // precision 0.5 that is 1 against 0.2.
        const std::string f = Compare(*whole, mesh, 0.02, m_program.model == VerifierUtil::QDV_FM_DEXELBLOCK ? 2 : 0.4);
        return f.empty() ? f : "the picture " + f;
    }
    // Writes the mesh as a binary STL file, reads it back and compares it with the mesh that the
    // engine returns directly.
    std::string FindFaultInFile()
    {
        const misc::qdstring name(std::wstring(stl.begin(), stl.end()).c_str());
        // Half of the runs use no tolerance. Both calls below must get the same one, since the
        // comparison allows a share of just 1e-5.
        const double tolerance = Pick(0, 1) < 0.5 ? 0 : Pick(0, 0.3) * m_precision;
        const auto whole = m_engine.GetMesh(nullptr, float(tolerance), false); m_engine.GetMesh(&name, float(tolerance), false);
        std::ifstream in(stl, std::ios::binary); std::string all((std::istreambuf_iterator<char>(in)), {}); unlink(stl.c_str());
        // A file without the 80 bytes of header and 4 of count is right for an empty mesh alone.
        if (all.size() < 84) return whole->GetTrianglesCount() ? "no file" : "";
        // A triangle takes 50 bytes, so 12 of them make 84 + 600 = 684. The ull keeps the product
        // from wrapping at 32 bits.
        std::uint32_t n; std::memcpy(&n, &all[80], 4); if (all.size() != 84 + 50ull * n) return "the file has a wrong size";
        std::vector<std::array<cadcam::FloatPoint, 3>> t(n);
        // The first 12 bytes of a record are the normal and are skipped. Records of 50 bytes leave
        // the floats unaligned, hence memcpy.
        for (std::uint32_t i = 0; i < n; ++i) for (int k = 0; k < 3; ++k) std::memcpy(&t[i][k].x, &all[84 + 50 * i + 12 + 12 * k], 12);
        const auto mesh = ToMesh(t);
        // ToMesh joins equal coordinates alone, so this also demands that neighbouring triangles
        // were written with exactly the same corners.
        if (!IsClosed(mesh)) return "the file is open";
        std::string f = Compare(*whole, mesh, 1e-5, 0);
        return f.empty() ? f : "the file " + f;
    }
    std::string All()
    {
        for (auto ask : {&Asker::FindFaultInAnswers, }) if (auto f = (this->*ask)(); !f.empty()) return f;
        if (auto f = FindFaultInPicture(); !f.empty()) return f;
        return FindFaultInFile();
    }
    // Refines a random part and up to two neighbours in one call. The returned text lists the
    // boxes, to be added to a fault found later, and is empty if the program cannot be refined.
    std::string Refine(int parts)
    {
        if (!CanRefine()) return "";
        std::vector<VerifierUtil::RefineBox> boxes{PickPart()};
        for (int k = 1; k < parts; ++k)
        {
            // The new box touches the first one along axis a. On the other axes it takes over the
            // first one's extent half of the time, so that faces match fully, partly or not at
            // all.
            auto b = PickPart(); const int a = int(Pick(0, 3)); const auto& o = boxes[0];
            for (int i = 0; i < 3; ++i) if (i != a && Pick(0, 1) < 0.5) b.minimum[i] = o.minimum[i], b.maximum[i] = o.maximum[i];
            // If the first box spans 4 to 7 and the new size is 2, the second box spans 7 to 9 and
            // the third 2 to 4.
            const float size = b.maximum[a] - b.minimum[a]; b.minimum[a] = k == 1 ? o.maximum[a] : o.minimum[a] - size; b.maximum[a] = b.minimum[a] + size;
            boxes.push_back(b);
        }
        std::string text = " [refined"; for (auto& b : boxes) text += " by " + std::to_string(b.factor) + " " + Print(Vector(b.minimum[0], b.minimum[1], b.minimum[2])) + Print(Vector(b.maximum[0], b.maximum[1], b.maximum[2]));
        m_engine.Refine(boxes); m_isRefined = true; return text + "]";
    }
    std::shared_ptr<const Mill> body = std::make_shared<Mill>(Mill().Line({3, 0}).Line({2, 7}).Line({0, 7}));
    // A body at a random place and angle for adding or removing material. The z part of the axis
    // is at least 0.1, so the direction cannot vanish.
    auto MakeBody()
    {
        const cadcam::FloatPoint at(m_program.origin + Vector(Pick(0, 16), Pick(0, 16), Pick(0, 16)));
        const cadcam::FloatPoint axis(Pick(-1, 1), Pick(-1, 1), Pick(0.1, 1));
        return body->MakeMesh(Frame{at, MATH::Quaternion<float>::FromDirection(axis)});
    }
    // Simulates the program once and then follows the steps of one kind. Steps that do not apply,
    // such as splitting a stock in one piece, return an empty text and so pass.
    std::string Ask(char kind)
    {
        misc::qdMemoryIOStream log;
        // Recording has to start before the simulation, or the moves would be missing when it is
        // played.
        if (kind == 'r') m_engine.StartRecord(log);
        m_program.Simulate(m_engine, L"2"); Ready();
        std::string f;
        switch (kind)
        {
        case 'p': return All();
        case 't': { const auto text = Refine(3); f = All(); return f.empty() ? f : f + text; }
        case 'b': return All();
        case 'u':
        {
            if (IsField()) return "";
            std::string text; if (Pick(0, 1) < 0.5) text = Refine(1);
            // The reference mesh is taken before the restore point. The drawing fills the renderer
            // with the state to which it must find back.
            const auto before = m_engine.GetMesh(nullptr, 0, false); FindFaultInPicture();
            const auto point = m_engine.CreateRestorePoint();
            m_engine.BooleanSubtract(MakeBody()); if (Pick(0, 1) < 0.5) m_engine.BooleanUnify(MakeBody());
            // This refining happens after the restore point, so restoring has to undo it along
            // with the cuts.
            if (Pick(0, 1) < 0.5) text += Refine(1); if (Pick(0, 1) < 0.5) FindFaultInPicture();
            m_engine.BooleanSubtract(MakeBody());
            m_engine.Restore(point); m_engine.MarkChunks(); Look();
            // Without refining, the restored mesh must enclose practically the same volume; with
            // it, a share of 0.02 is allowed.
            f = Compare(*before, *m_engine.GetMesh(nullptr, 0, false), m_isRefined ? 0.02 : 1e-5, 0); if (!f.empty()) return "after restoring the mesh " + f + text;
            f = All(); return f.empty() ? f : "after restoring " + f + text;
        }
        case 'r': case 's':
        {
            // For a recording the refining belongs to what is recorded, so it comes before
            // StopRecord.
            std::string text = kind == 'r' ? Refine(2) : "";
            const auto before = m_engine.GetMesh(nullptr, 0, false); const double volume = m_engine.GetCurrentStockVolume();
            Asker other(m_program, 1);
            // The log is written and read through one position, so it has to go back to 0 before
            // the other engine reads it.
            if (kind == 'r') { m_engine.StopRecord(); log.SetPosition(0); other.m_engine.OpenPlayer(log); while (other.m_engine.IsPlaying()) other.m_engine.PlayNextStep(); }
            else { m_engine.SaveSimulation(log, nullptr); log.SetPosition(0); other.m_engine.LoadSimulation(log, nullptr); }
            // The other Asker has not simulated anything, so Ready never ran for it, and its own
            // flags and copies have to be set here.
            other.m_engine.MarkChunks(); other.Look(); other.m_isRefined = m_isRefined;
            if (std::abs(other.m_engine.GetCurrentStockVolume() - volume) > 1e-4 * volume + 1e-3) return "loaded volume " + Print(other.m_engine.GetCurrentStockVolume()) + " instead of " + Print(volume);
            f = Compare(*before, *other.m_engine.GetMesh(nullptr, 0, false), 1e-4, 0); if (!f.empty()) return "the loaded mesh " + f + text;
            // A saved stock is refined after loading, so the other engine has just the loaded data
            // to work from.
            if (kind == 's') text = other.Refine(2);
            f = other.All(); return f.empty() ? f : "after loading " + f + text;
        }
        case 'z': // a zoomed part against the same part of the whole
        {
            if (IsField()) return "";
            const auto o = m_program.origin; cadcam::FloatPoint lo, hi; for (int i = 0; i < 3; ++i) { const double a = Pick(0, 10); lo[i] = float(o[i] + a); hi[i] = float(o[i] + a + Pick(3, 8)); }
            if (!CanRefine()) return "";
            // The mesh and the precision of the whole are kept before zooming, since m_precision
            // becomes the finer one of the shown part below.
            const auto whole = m_engine.GetMesh(nullptr, 0, false); const double coarse = m_precision; m_engine.IncreaseZoomToBB(lo, hi);
            const auto& shown = *m_engine.GetShownWorkpiece(); const auto box = GetShownBox(shown); const auto zoomed = m_engine.GetMesh(nullptr, 0, false); m_precision = shown.GetPrecision();
            // Without a zoomed workpiece of its own there is nothing to compare.
            if (&shown == &m_engine.GetActiveWorkpiece()) return "";
            if (!IsClosed(*zoomed)) return "the zoomed mesh is open";
            const TriangleTree tree(GetTriangles(*whole)), other(GetTriangles(*zoomed));
            // First the zoomed vertices are sought in the whole mesh, then the other way round.
            // Those within 2 fine precisions of the box's sides are left out, because the zoomed
            // part is cut off there and the whole is not. The rest need a counterpart within 1.25
            // coarse precisions, 0.625 for 0.5.
            for (int way = 0; way < 2; ++way) for (const auto& q : (way ? whole : zoomed)->GetPoints()) { bool isInside = true; for (int i = 0; i < 3; ++i) isInside &= q[i] > box.min[i] + 2 * m_precision && q[i] < box.max[i] - 2 * m_precision; if (isInside && !(way ? other : tree).FindNearest(Vector(q), 1.25 * coarse)) return (way ? "zoomed it lacks " : "only zoomed there is ") + Print(Vector(q) - o) + " precisions " + Print(coarse) + " " + Print(m_precision); }
            const bool isEmpty = zoomed->GetTrianglesCount() == 0; f = isEmpty ? "" : FindFaultInPicture(); if (f.empty()) f = FindFaultInFile(); if (!f.empty()) return "zoomed " + f; return "";
        }
        case 'k': // loose pieces that another engine gets, and back
        {
            if (IsField()) return "";
            std::vector<int> ids; m_engine.GetChunks(ids); if (ids.size() < 2) return "";
            const double whole = GetVolume(*m_engine.GetMesh(nullptr, 0, false), m_program.origin); Asker other(m_program, 1);
            // Subtracting 0.01 keeps the truncated index below the size: 3 ids give 0 to 2.99 and
            // so 0, 1 or 2. Both engines have changed and need their chunks marked and their
            // copies read anew.
            static_cast<qdKinetraVerifier&>(m_engine).SplitOffChunksWithIds({ids[int(Pick(0, ids.size() - 0.01))]}, other.m_engine); m_engine.MarkChunks(); other.m_engine.MarkChunks(); Look(); other.Look();
            // Splitting must neither lose nor double material, so both volumes together are held
            // against the one from before.
            const auto a = m_engine.GetMesh(nullptr, 0, false), b = other.m_engine.GetMesh(nullptr, 0, false); const double sum = GetVolume(*a, m_program.origin) + GetVolume(*b, m_program.origin);
            if (std::abs(sum - whole) > 4e-3 * m_precision * (GetArea(*a) + GetArea(*b)) + 1e-3) return "both engines have " + Print(sum) + " instead of " + Print(whole);
            f = other.FindFaultInPicture(); if (!f.empty()) return "the other one: " + f; f = All(); if (!f.empty()) return "split " + f;
            // Merging brings the piece back, so the volume of the whole is expected again, with
            // the same allowance as for the split.
            static_cast<qdKinetraVerifier&>(m_engine).MergeChunksAfterSplit(other.m_engine); m_engine.MarkChunks(); Look();
            const double again = GetVolume(*m_engine.GetMesh(nullptr, 0, false), m_program.origin); if (std::abs(again - whole) > 4e-3 * m_precision * (GetArea(*a) + GetArea(*b)) + 1e-3) return "merged it encloses " + Print(again) + " instead of " + Print(whole);
            f = All(); return f.empty() ? f : "merged " + f;
        }
        case 'o': // files with colours
        {
            const std::string text = Refine(2); const auto whole = m_engine.GetMesh(nullptr, 0, false); const misc::qdstring name(std::wstring(stl.begin(), stl.end()).c_str()); m_engine.GetMesh(&name, 0, true);
            // The number of triangles follows from the length of the file: 684 bytes give (684 -
            // 84) / 50 = 12.
            std::ifstream in(stl, std::ios::binary); std::string all((std::istreambuf_iterator<char>(in)), {}); unlink(stl.c_str()); std::vector<std::array<cadcam::FloatPoint, 3>> t((all.size() - 84) / 50);
            for (std::size_t i = 0; i < t.size(); ++i) for (int k = 0; k < 3; ++k) std::memcpy(&t[i][k].x, &all[84 + 50 * i + 12 + 12 * k], 12);
            // The file with colours is given more room than the plain one, a share of 0.01 instead
            // of 1e-5, but is compared by distance as well.
            const auto mesh = ToMesh(t); if (!IsClosed(mesh)) return "the file with colours is open" + text; f = Compare(*whole, mesh, 0.01, IsField() ? 0.4 : 0.1); return f.empty() ? f : "the file with colours " + f + text;
        }
        case 'h': // what passes while it turns, as a profile and as a mesh
        {
            if (m_program.model == VerifierUtil::QDV_FM_FIELD) return "";
            m_engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); const auto mesh = m_engine.GetMesh(nullptr, 0, false); const auto profile = m_engine.GetRotationalProfileLinearized(0.001f); if (!profile) return "";
            // Each piece of the profile sweeps a truncated cone with radii a and b and length d.
            // With a = b = 2 and d = 3 this is pi / 3 * 3 * 12 = 12 pi, the cylinder's volume. As
            // d keeps its sign, parts of the profile that run back are subtracted, and abs below
            // makes the direction of the whole irrelevant.
            double v = 0, length = 0; for (auto& line : *profile) { auto& p = line.GetPoints(); for (std::size_t i = 0; i + 1 < p.size(); ++i) { const double a = p[i].y, b = p[i + 1].y, d = double(p[i + 1].x) - p[i].x; v += std::numbers::pi / 3 * d * (a * a + a * b + b * b); length += std::hypot(b - a, d); } }
            v = std::abs(v); const double m = GetVolume(*mesh, m_program.origin); if (std::abs(v - m) > 0.1 * m_precision * GetArea(*mesh) + 1e-2) return "the profile encloses " + Print(v) + ", the mesh " + Print(m); return "";
        }
        case 'c':
        {
            if (IsField()) return "";
            // Refining comes either before the deletion or after it, never both, so that both
            // orders get tried.
            std::string text; const bool refinesFirst = Pick(0, 1) < 0.5; if (refinesFirst) text = Refine(2);
            std::vector<int> ids; m_engine.GetChunks(ids); if (ids.size() < 2) return "";
            // A picture drawn now leaves the piece's triangles in the renderer, and the check
            // after the deletion shows whether they went away.
            if (Pick(0, 1) < 0.5) FindFaultInPicture();
            const int id = ids[int(Pick(0, ids.size() - 0.01))]; const double whole = GetVolume(*m_engine.GetMesh(nullptr, 0, false), m_program.origin);
            // The piece has to be measured before it is deleted, since its id is needed for that.
            const double part = GetVolume(*m_engine.GetChunkMesh(id, nullptr, 0), m_program.origin); m_engine.DeleteChunk(id); Look();
            // What was deleted and what is left must add up to the volume from before.
            const auto rest = m_engine.GetMesh(nullptr, 0, false); if (std::abs(GetVolume(*rest, m_program.origin) + part - whole) > 4e-3 * m_precision * GetArea(*rest) + 1e-3) return "deleted " + Print(part) + " of " + Print(whole) + ", left " + Print(GetVolume(*rest, m_program.origin)) + text;
            f = All(); if (!f.empty()) return "after deleting " + f + text;
            if (!refinesFirst) text = Refine(2); f = All(); return f.empty() ? f : "after deleting and refining " + f + text;
        }
        }
        return "";
    }
};
// Takes the kind, the first program number and the count. A further argument of whatever value
// asks for faulty programs to be reduced.
int main(int c, char** v)
{
    // Line buffering lets finished lines through to a pipe or file even if a later program
    // crashes.
    setvbuf(stdout, 0, _IOLBF, 0);
    const char kind = v[1][0]; const unsigned first = strtoul(v[2], 0, 10), count = strtoul(v[3], 0, 10); unsigned faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        Program p = DrawProgram(n); if (p.moves.empty()) continue;
        // Each call builds a new Asker with the same n, so the attempts while reducing differ by
        // the moves alone. Exceptions become fault texts and do not end the run. A program without
        // moves counts as faultless, so reducing cannot end with none.
        const auto find = [&](const Program& q) -> std::string { if (q.moves.empty()) return ""; try { return Asker(q, n).Ask(kind); } catch (const misc::qdException& e) { return "thrown " + e.GetMessage().ToUtf8(); } catch (const std::exception& e) { return std::string("thrown ") + e.what(); } };
        const std::string f = find(p); if (f.empty()) continue;
        ++faults; printf("%c %u model %d %.2g: %s\n", kind, n, p.model, p.precision, f.substr(0, 400).c_str());
        // Goes once from the last move to the first, drops each and puts it back if the fault
        // vanishes. If B alone matters in A B C, C goes, B returns and A goes. What counts is that
        // some fault remains, so its text can change on the way and is found again for printing.
        if (c > 4) { for (std::size_t i = p.moves.size(); i-- > 0;) { auto m = p.moves[i]; p.moves.erase(p.moves.begin() + i); if (find(p).empty()) p.moves.insert(p.moves.begin() + i, m); } printf("%s\n%s\n", find(p).c_str(), p.GetText().c_str()); }
    }
    printf("done %c %u +%u: %u faulty\n", kind, first, count, faults);
}
