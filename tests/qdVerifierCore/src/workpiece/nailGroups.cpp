/*
 * Checks that the coarse nail groups never overlook material which a plain scan over the nails
 * finds. Random regions go both to a group field and to NailByNail, and ExpectSafeAnswers compares
 * the two for height fields and for dexels. The groups may be too careful and report material
 * where there is none, but not the reverse. They notice edits to the nails only after a mark, so a
 * test that changes nails behind a field has to mark the place before it asks again.
 */
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdverifiermath/Quaternion.h"
#include "settings/qdDebugSettings.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace
{
using namespace Verifier;
using AlignedBox = geom::TAlignedBox3<float>;
using OrientedBox = geom::TBox3<float>;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Point = cadcam::qdTPoint3d<float>;

// The nails reach from -3 to 36.2 in x and from 100 to 137.8 in y. RandomRegions picks corners
// beyond both ends, so some regions lie partly or wholly beside the field.
constexpr Scaling kAxisX{57, 0.7f, 56 * 0.7f, -3};
constexpr Scaling kAxisY{43, 0.9f, 42 * 0.9f, 100};

/// The same questions answered nail by nail.
class NailByNail
{
public:
    explicit NailByNail(const qdvFieldInterleaving& strip) : m_strip(strip) {}

    /// The bounds of all nail pieces in the region, from what `getMaterial` tells as intervals for a grid node.
    template <class GetMaterial>
    AlignedBox GetMaterialBox(const qdvRegion& region, const GetMaterial& getMaterial) const
    {
        // Samples start one step above the lower end and stop before the upper one. A region that
        // merely touches an end finds nothing, and a range whose end is not above its start gives
        // no samples.
        constexpr float kStep = 0.05f;
        AlignedBox found;
        // The end row of a strip may lie far beyond the field, as the 1000 in one test does, so it
        // is cut to the row count.
        for (std::int32_t j = m_strip.GetFirstRow(); j < std::min(m_strip.GetEndRow(), kAxisY.count); ++j)
            for (std::int32_t i = 0; i < kAxisX.count; ++i)
                for (const Range<float>& material : getMaterial(i, j))
                    for (float z = material.first + kStep; z < material.last; z += kStep)
                        if (const Point p{kAxisX.GetCoordinate(i), kAxisY.GetCoordinate(j), z}; IsInside(region, p))
                            found.Extend(p);
        // Stays invalid when no sample lies in the region, which ExpectSafeAnswers takes as
        // nothing to compare.
        return found;
    }

private:
    // A region can carry an aligned box, an oriented box or both, and a point has to lie in
    // whatever is there.
    static bool IsInside(const qdvRegion& region, const Point& point)
    {
        if (!region.GetBounds().Contains(point))
            return false;
        if (!region.GetOrientedBox())
            return true;
        // The transposed rotation undoes the turn, so the offset from the center can be compared
        // with the half lengths along the box's own axes.
        const OrientedBox& box = *region.GetOrientedBox();
        const Point local = box.rotation.GetTransposed() * (point - box.center);
        return std::abs(local.x) <= box.extent.x && std::abs(local.y) <= box.extent.y &&
               std::abs(local.z) <= box.extent.z;
    }

    qdvFieldInterleaving m_strip;
};

// The fixed seed makes every new object deliver the same sequence, so each strip is tested with
// the same 400 regions and a run number is enough to find a failing one again.
class RandomRegions
{
public:
    float Number(float from, float to) { return std::uniform_real_distribution<float>(from, to)(m_random); }

    qdvRegion Make()
    {
        const Point corner{Number(-8, 40), Number(95, 140), Number(-2, 12)};
        const AlignedBox box{corner, corner + Point{Number(0, 8), Number(0, 8), Number(0, 4)}};
        // With x fixed at 1 the axis can't get length zero, whatever the other two numbers are.
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(Number(0, 3), {1, Number(-1, 1), Number(-1, 1)});
        const math::TMatrix3<float> axes{turn.Rotate({1, 0, 0}), turn.Rotate({0, 1, 0}), turn.Rotate({0, 0, 1})};
        const OrientedBox orientedBox{
            box.GetCenter(), {Number(0, 6), Number(0, 6), Number(0, 2)}, axes.GetTransposed()};
        // An aligned box alone, an oriented one alone, or both around the same center, where only
        // their common part counts.
        switch (m_random() % 3)
        {
        case 0:
            return box;
        case 1:
            return orientedBox;
        default:
            return {box, orientedBox};
        }
    }

private:
    std::mt19937 m_random{7};
};

/// No answer may overlook material, and all three kinds must agree. Returns how many regions were called free.
template <class Field, class GetMaterial>
int ExpectSafeAnswers(Field& field, const qdvFieldInterleaving& strip, const GetMaterial& getMaterial)
{
    const NailByNail exact(strip);
    RandomRegions regions;
    int freeRegions = 0;
    for (int run = 0; run < 400; ++run)
    {
        const qdvRegion region = regions.Make();
        const AlignedBox material = exact.GetMaterialBox(region, getMaterial);
        const AlignedBox bounds = field.GetGroupMaterialBox(region, strip);
        const bool isFree = field.IsBoxFree(region, strip);
        freeRegions += isFree;
        EXPECT_EQ(isFree, !bounds.IsValid()) << run;
        // The rect is asked for without a strip, so it is comparable only if the strip takes in
        // all boards.
        if (strip.HasAllBoards())
        {
            EXPECT_EQ(isFree, field.GetGroupMaterialRect(region).IsEmpty()) << run;
        }
        if (!material.IsValid())
            continue;

        // Extending by the exact material must hardly move the group bounds. That is a test for
        // containment which forgives rounding.
        AlignedBox all = bounds;
        all.Extend(material);
        EXPECT_LT(Length(all.min - bounds.min) + Length(all.max - bounds.max), 1e-3f) << run;
        const auto [sameBounds, localBounds] = field.GetGroupMaterialBoxes(region, strip);
        EXPECT_EQ(sameBounds, bounds) << run;
        EXPECT_TRUE(localBounds.IsValid()) << run;
    }
    // Callers demand more than 100 of 400, since a field that never calls anything free would pass
    // all other checks.
    return freeRegions;
}

TEST(NailGroups, NeverOverlookMaterialOfHeightFields)
{
    qdvHeightField2d heights;
    heights.Initialize(kAxisX, kAxisY, 0, 10);
    RandomRegions random;
    // Only about 49 of the 2451 nails get material, which leaves groups without any.
    for (float& height : heights.GetHeights())
        height = random.Number(0, 1) < 0.98f ? qdvHeightField2d::kNoMaterial : random.Number(0, 10);
    const auto getMaterial = [&](std::int32_t i, std::int32_t j) {
        return std::vector<Range<float>>{{0, heights.GetHeight(heights.GetIndex(i, j))}};
    };

    qdvHeightFieldNailGroups field(heights, kAxisX, kAxisY);
    // The strips are the whole field, rows 10 to 29, and rows 40 to 42, which are all that exist
    // from row 40 on.
    for (const qdvFieldInterleaving strip : {qdvFieldInterleaving(), {3, 1, 10, 30}, {3, 2, 40, 1000}})
        EXPECT_GT(ExpectSafeAnswers(field, strip, getMaterial), 100);
}

TEST(NailGroups, NeverOverlookMaterialOfDexels)
{
    std::vector<qdvNail> nails(static_cast<std::size_t>(kAxisX.count) * kAxisY.count);
    RandomRegions random;
    // A tenth of the nails get two pieces, one within 0.5 to 2.5 and one within 7 to 9. The
    // heights therefore ascend, and the space between stays empty.
    for (qdvNail& nail : nails)
        if (random.Number(0, 1) < 0.1f)
            for (const float low : {0.5f, 7.0f})
            {
                const float entry = low + random.Number(0, 1);
                nail.push_back({entry, {}});
                nail.push_back({entry + random.Number(0, 1), {}});
            }
    nails[70].push_back({20, {}}); // an entry without an exit bounds nothing
    const auto getMaterial = [&](std::int32_t i, std::int32_t j)
    {
        std::vector<Range<float>> material;
        const qdvNail& nail = nails[static_cast<std::size_t>(j) * kAxisX.count + i];
        for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
            material.push_back({nail[entry].height, nail[entry + 1].height});
        return material;
    };

    qdvDexelNailGroups field(nails, kAxisX, kAxisY);
    for (const qdvFieldInterleaving strip : {qdvFieldInterleaving(), {3, 1, 10, 30}})
        EXPECT_GT(ExpectSafeAnswers(field, strip, getMaterial), 100);
}

TEST(NailGroups, SeeChangesOnceTheyAreMarked)
{
    qdvHeightField2d heights;
    heights.Initialize({25, 1, 24, 0}, {25, 1, 24, 0}, 0, 10);
    heights.SetAllHeights(5);
    qdvHeightFieldNailGroups field(heights, heights.GetAxisX(), heights.GetAxisY());
    EXPECT_EQ(field.GetLayout().GetGroupCountX(), 3);
    const qdvNailRect all{0, 25, 0, 25};
    EXPECT_EQ(field.ShrinkRectToMaterial(all, 4), all);
    // Material must rise above the limit to count, so nails of height 5 don't count at limit 5.
    EXPECT_TRUE(field.ShrinkRectToMaterial(all, 5).IsEmpty());

    for (std::int32_t j = 0; j < 25; ++j)
        for (std::int32_t i = 0; i < 10; ++i)
            heights.GetHeights()[heights.GetIndex(i, j)] = 1;
    // The heights were written directly, so the groups still give the old answer until the nails
    // are marked.
    EXPECT_EQ(field.ShrinkRectToMaterial(all, 4), all);
    field.MarkNailsChanged({0, 10, 0, 25});
    // Columns 0 to 9 are now too low. The rect is exact to the nail and starts at 10; its ends are
    // exclusive.
    EXPECT_EQ(field.ShrinkRectToMaterial(all, 4), (qdvNailRect{10, 25, 0, 25}));
    EXPECT_EQ(field.ShrinkRectToMaterial({5, 22, 3, 4}, 4), (qdvNailRect{10, 22, 3, 4}));

    const AlignedBox onlyLow{{0, 0, 2}, {9, 24, 9}};
    EXPECT_TRUE(field.IsBoxFree(onlyLow));
    heights.GetHeights()[heights.GetIndex(9, 24)] = 3;
    // A box without any extent is enough to mark the single nail at its place.
    field.MarkChanged(AlignedBox{{9, 24, 0}, {9, 24, 0}});
    EXPECT_FALSE(field.IsBoxFree(onlyLow));
}

TEST(NailGroups, CallNothingFreeWhenSwitchedOff)
{
    qdvHeightField2d heights;
    heights.Initialize({25, 1, 24, 0}, {25, 1, 24, 0}, 0, 10);
    qdDebugSettings::SetValue(L"GroupsEnabled", L"0");
    qdvHeightFieldNailGroups field(heights, heights.GetAxisX(), heights.GetAxisY());
    // The field keeps the setting it was built with, so the standard can return before the first
    // question.
    qdDebugSettings::SetValue(L"GroupsEnabled", L"1");
    const AlignedBox box{{2, 2, 2}, {5, 5, 5}};
    EXPECT_FALSE(field.IsBoxFree(box));
    EXPECT_EQ(field.GetGroupMaterialBox(box), box);
    EXPECT_EQ(field.GetGroupMaterialRect(box), (qdvNailRect{2, 6, 2, 6}));
}

TEST(NailGroups, AnswerSeveralThreadsAtOnce)
{
    std::vector<qdvNail> nails(100 * 100);
    // Tops reach at most 7, so 8 to 9 is free. From row to row the remainder moves on by 2, so
    // every column has material below.
    for (std::size_t i = 0; i < nails.size(); ++i)
        nails[i] = {{float(i % 7), {}}, {float(i % 7) + 1, {}}};
    const Scaling axis{100, 1, 99, 0};
    qdvDexelNailGroups field(nails, axis, axis);
    std::atomic<int> mistakes = 0;
    {
        // No question comes before the threads start, so they meet a fresh field. Leaving the
        // block joins them, and only then is the count of mistakes final.
        std::vector<std::jthread> threads;
        for (int t = 0; t < 4; ++t)
            threads.emplace_back(
                [&]
                {
                    for (float x = 0; x < 99; ++x)
                        if (field.IsBoxFree(AlignedBox{{x, 0, 0}, {x, 99, 9}}) ||
                            !field.IsBoxFree(AlignedBox{{x, 0, 8}, {x, 99, 9}}))
                            ++mistakes;
                });
    }
    EXPECT_EQ(mistakes, 0);
}
} // namespace
