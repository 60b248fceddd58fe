// [LOSS=1] refineJudge FIRST COUNT [v]: the judge of surfaces, of programs that refine parts of the stock between their moves
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "foundation/qdException.h"
#include <cstdio>
#include <cstdlib>
#include <random>
using namespace Verifier; using namespace Verifier::Programs;
// Takes the program drawn for n and gives some of its moves a change that refines one or two
// random boxes, which the text of the move then names too.
static Program Draw(unsigned n)
{
    // The seed depends on n alone, so a number that shows a fault draws the same boxes again.
    Program p = DrawProgram(n); std::mt19937 r(n * 7 + 1);
    const auto pick = [&](double a, double b) { return std::uniform_real_distribution(a, b)(r); };
    for (auto* s : p.switches) if (std::string(s->text).starts_with("SetNoCutHistory")) return p;
    for (std::size_t i = 0; i < p.moves.size(); ++i)
    {
        // A move holds one change, so those that have one keep it. About half of the others are
        // passed over, but never move 1.
        if (p.moves[i].change || (pick(0, 1) > 0.5 && i != 1)) continue;
        std::vector<VerifierUtil::RefineBox> boxes;
        // The bound is drawn anew at each test: the first box always comes, and a second one in
        // about half of the cases.
        for (int k = 0; k < 1 + int(pick(0, 2)); ++k)
        {
            // The cast cuts off the fraction: with a precision of 0.25 the limit is 3.5, so the
            // factor is 2 or 3.
            VerifierUtil::RefineBox b{{}, {}, int(pick(2, std::min(5.0, 1 + p.precision / 0.1))), 0};
            // Corners may lie up to 4 outside the span from 0 to kSize. The list form of minmax
            // returns values, so l and h don't refer to numbers that are gone.
            for (int a = 0; a < 3; ++a) { auto [l, h] = std::minmax({pick(-4, kSize + 4), pick(-4, kSize + 4)}); b.minimum[a] = p.origin[a] + l; b.maximum[a] = p.origin[a] + h; }
            boxes.push_back(b);
        }
        std::string text; for (auto& b : boxes) { char s[200]; std::snprintf(s, 200, " {{%.6gf, %.6gf, %.6gf}, {%.6gf, %.6gf, %.6gf}, %d, 0}", b.minimum[0], b.minimum[1], b.minimum[2], b.maximum[0], b.maximum[1], b.maximum[2], b.factor); text += s; }
        p.moves[i].text = "Refine(" + text + "); then " + p.moves[i].text;
        // Holds its own copy of the boxes, because it runs long after this loop. The cast is not
        // checked: the engine has to be a qdKinetraVerifier.
        p.moves[i].change = [boxes](qdvEngine& e) { static_cast<qdKinetraVerifier&>(e).Refine(boxes); };
    }
    return p;
}
/// Loses all chunks but the largest or, by turns, one of them, after each move.
static Program DrawLoss(unsigned n)
{
    Program p = DrawProgram(n); p.isBuffered = false;
    for (auto* s : p.switches) if (std::string(s->text).starts_with("SetNoCutHistory")) return p;
    if (p.model == VerifierUtil::QDV_FM_FIELD) return p;
    std::vector<Move> moves;
    for (auto& m : p.moves)
    {
        moves.push_back(m);
        if (m.setup->adds) continue;
        // A copy, because the setup is shared by pointer and clearing the field in place would
        // alter the move itself.
        auto setup = std::make_shared<Setup>(*m.setup); setup->changing = 0;
        Move d{setup, false, "delete a chunk", {}, m.getPose, 0, 0};
        const bool keeps = (n + moves.size()) % 2 == 0;
        if (getenv("KEEPS")) ;
        d.change = [keeps](qdvEngine& engine)
        {
            auto& e = static_cast<qdKinetraVerifier&>(engine);
            // With fewer than two chunks nothing is deleted, so some stock is left for the moves
            // that follow.
            std::vector<int> ids; if (e.GetChunks(ids) < 2) return;
            // The size of a chunk is the number of points in its mesh, not its volume.
            std::vector<std::pair<double, int>> v; for (int id : ids) v.push_back({e.GetChunkMesh(id, nullptr, 0)->GetPoints().size(), id});
            // Sorted from small to large: of chunks with 10, 40 and 500 points, either the first
            // two are deleted or only the one with 10.
            std::ranges::sort(v); ids.clear(); if (keeps) { for (auto& [s, id] : v) ids.push_back(id); ids.pop_back(); } else ids = {v.front().second};
            e.DeleteChunks(ids);
        };
        moves.push_back(d);
    }
    p.moves = moves; return p;
}
int main(int c, char** v)
{
    unsigned first = strtoul(v[1], 0, 10), count = strtoul(v[2], 0, 10), faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        Program p = getenv("LOSS") ? DrawLoss(n) : Draw(n);
        // An exception of the library becomes the text of a fault, so the run goes on to the next
        // number.
        const auto find = [n](const Program& p) { try { return FindFaultInSurface(p, n); } catch (const misc::qdException& e) { return "thrown " + std::to_string(e.GetCode()) + " " + e.GetMessage().ToUtf8(); } };
        std::string f = find(p); if (f.empty()) continue;
        // Judges the same number without the added changes, to tell whether they are needed for a
        // fault.
        const bool plain = find(DrawProgram(n)).empty(); ++faults;
        std::printf("r %u: %s%s\n", n, f.substr(0, 300).c_str(), plain ? "   [only when refined between]" : ""); fflush(stdout);
        // Drops moves from last to first and puts one back if the fault vanishes without it. What
        // remains still has a fault, though not necessarily the same one.
        if (c > 3) { for (std::size_t i = p.moves.size(); i-- > 0;) { auto m = p.moves[i]; p.moves.erase(p.moves.begin() + i); if (find(p).empty()) p.moves.insert(p.moves.begin() + i, m); } std::printf("%s\n%s\n", find(p).c_str(), p.GetText().c_str()); }
    }
    std::printf("done r %u +%u: %u faulty\n", first, count, faults);
}
