// Random fields: parts are divided like the whole, and a change divides only patches that `kReachOfDivision` tells.
// division FIRST COUNT; links as triangulation_tests does.
#include "qdVerifierCore/src/triangulation/qdvROAMTerrain.h"
#include <cstdio>
#include <cstdlib>
#include <random>
using namespace Verifier;
using Roam::qdvROAMTerrain;
// Each seed makes a field, cuts it once more, and then compares a terrain of the whole with one of
// just the surroundings of that last cut. Patches divided otherwise, or changed too far away, are
// printed with their seed.
int main(int argc, char** argv)
{
    const auto findColour = [](const qdvVertexData& data, const Dual::Vector&) { return static_cast<Dual::SurfaceKind>(1 + data.moveWord); };
    long around = 0, bad = 0, far = 0, changed = 0, looked = 0, triangles = 0;
    for (int seed = atoi(argv[1]); seed < atoi(argv[1]) + atoi(argv[2]); ++seed)
    {
        std::mt19937 random(seed);
        const auto pick = [&](int n) { return static_cast<std::int32_t>(random() % n); };
        // Sizes run from 65 to 256, and more than half of them are one above a multiple of 32; the
        // others leave a remainder at the edge.
        const std::int32_t nx = 32 * (2 + pick(6)) + (pick(2) ? 1 : 1 + pick(32)), ny = 32 * (2 + pick(6)) + (pick(2) ? 1 : 1 + pick(32));
        const qdvHeightField2d::Scaling x{nx, 1, float(nx - 1), 0}, y{ny, 1, float(ny - 1), 0};
        qdvHeightField2d field; field.Initialize(x, y, 0, 10);
        for (std::size_t n = 0; n < field.GetNailCount(); ++n) field.SetNail(n, 10, {});
        const int what = pick(4); // specks, steps, holes, slopes
        const auto cut = [&](GridPoint a, GridPoint b, int kind)
        {
            // Kind 2 goes through the full height of 10, and kind 0 changes only the word, not the
            // height. Kind 3 ignores the depth and falls by 0.05 per nail, so 20 nails from its
            // start the height is 9.
            const unsigned word = 4 * (1 + pick(3)); const float depth = kind == 2 ? 10 : kind == 0 ? 0 : 1 + pick(8);
            // A cut may begin near the edge and reach past it: from 60 to 89 in a field of 65 it
            // stops at 64.
            for (int j = std::max(a.y, 0); j <= std::min(b.y, ny - 1); ++j)
                for (int i = std::max(a.x, 0); i <= std::min(b.x, nx - 1); ++i)
                    field.SetNail(field.GetIndex(i, j), kind == 3 ? 10 - 0.05f * (i - a.x) : 10 - depth, {.moveWord = word});
        };
        // Two of three cuts are at most 3 nails wide. The corners returned are inclusive and not
        // clipped to the field.
        const auto cutSomewhere = [&] { const GridPoint a{pick(nx), pick(ny)}; const int s = pick(3) ? pick(3) : pick(30); const GridPoint b = a + GridPoint{s, pick(2) ? s : pick(30)}; cut(a, b, pick(3) ? what : pick(4)); return std::pair(a, b); };
        for (int i = pick(6); i >= 0; --i) cutSomewhere();
        const geom::TAlignedBox3<float> all{{0, 0, 0}, {float(nx), float(ny), 10}};
        // One in three fields goes without kinds, so that division by height alone is tried too.
        const Dual::KindFinder kinds = pick(3) ? Dual::KindFinder(findColour) : Dual::KindFinder();
        // Divisions before the last cut, by patch number. They must be taken before the field
        // changes.
        std::vector<std::uint64_t> before;
        { const qdvROAMTerrain whole(field, 0.1f, 1, all, kinds); for (int p = 0; p < whole.GetPatchCount(); ++p) before.push_back(whole.GetDivision(p)); }
        const auto [a, b] = cutSomewhere();
        const qdvROAMTerrain whole(field, 0.1f, 1, all, kinds);
        constexpr float r = qdvROAMTerrain::kReachOfDivision;
        // The box of the last cut, grown by the reach under test: if that is too small, changed
        // patches are missing from the part and are counted in `far`.
        const geom::TAlignedBox3<float> reached{{a.x - r, a.y - r, 0}, {b.x + r, b.y + r, 10}};
        const qdvROAMTerrain part(field, 0.1f, 1, reached, kinds);
        FieldLines ofWhole = whole.GetLines(), ofPart = part.GetLines();
        std::vector<bool> isInPart(before.size());
        for (const int p : part.FindPatches())
        {
            isInPart[p] = true; ++looked;
            if (part.GetDivision(p) != whole.GetDivision(p)) { ++bad; printf("%d patch %d\n", seed, p); }
            std::vector<FieldTriangle> one, other;
            whole.ForEachTriangle(p, ofWhole, [&](const FieldTriangle& t) { one.push_back(t); });
            part.ForEachTriangle(p, ofPart, [&](const FieldTriangle& t) { other.push_back(t); });
            bool same = one.size() == other.size();
            // Positions and normals must be equal exactly, without a tolerance.
            for (std::size_t i = 0; same && i < one.size(); ++i) for (int k = 0; k < 3; ++k) same &= one[i][k].position == other[i][k].position && one[i][k].normal == other[i][k].normal;
            triangles += !same;
        }
        for (std::size_t p = 0; p < before.size(); ++p)
            if (whole.GetDivision(int(p)) != before[p]) { ++changed; const auto [f, l] = whole.GetNails(int(p)); around += f.x > b.x + 1 || f.y > b.y + 1 || l.x < a.x - 1 || l.y < a.y - 1; if (!isInPart[p]) { ++far; printf("%d far patch %zu\n", seed, p); } }
    }
    printf("%ld patches of parts, %ld divided otherwise, %ld with other triangles; %ld changed, %ld of them beside the change, %ld too far\n", looked, bad, triangles, changed, around, far);
}
