#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"

#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

namespace
{
using namespace Verifier;

constexpr std::int32_t kCount = 41;

/// A face of one move, with a strip across it that others have made.
class JoinFacesTest : public testing::Test
{
protected:
    static constexpr Dual::SurfaceKind kFace = kOfFace + 2;
    static constexpr Dual::SurfaceKind kStrip = kOfFace + 3;
    static constexpr std::uint32_t kMove = 4; ///< the first one

    JoinFacesTest()
    {
        const qdvHeightField2d::Scaling axis{kCount, 0.5f, (kCount - 1) * 0.5f, 0};
        m_field.Initialize(axis, axis, 0, 10);
        Set(0, kCount - 1, 5, 2 * kMove, kFace);
    }

    void Set(std::int32_t first, std::int32_t last, float height, std::uint32_t moveWord, Dual::SurfaceKind kind,
        float slope = 0)
    {
        for (GridPoint nail{first, 0}; nail.x <= last; ++nail.x)
            for (nail.y = 0; nail.y < kCount; ++nail.y)
            {
                const float rise = slope * 0.5f * static_cast<float>(nail.x - first);
                m_field.SetNail(m_field.GetIndex(nail.x, nail.y), height + rise,
                    {.normal = Normalized(Dual::Vector(-slope, 0, 1)), .moveWord = moveWord});
                m_kinds[nail] = kind;
            }
    }

    /// Films that aren't as long as the face.
    template <class IsFilm>
    void SetWhere(const IsFilm& isFilm)
    {
        for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
            for (nail.x = 0; nail.x < kCount; ++nail.x)
                if (isFilm(nail))
                {
                    const std::size_t index = m_field.GetIndex(nail.x, nail.y);
                    m_field.SetNail(index, m_field.GetHeight(index) - 0.001f,
                        {.normal = m_field.GetNormal(index), .moveWord = 3 * kMove});
                    m_kinds[nail] = kStrip;
                }
    }

    /// Of a row.
    std::int32_t CountFace(bool isOnBoard = false)
    {
        const qdvHeightField2d::Scaling& axis = m_field.GetAxisX(); // both are alike
        const float lowestWall = FieldBorders::kLowestWall * axis.spacing;
        JoinFaces({m_field, {0, 0}, axis, axis, lowestWall, WallPassage::kSight, m_kinds, {}}, m_kinds, isOnBoard);
        std::int32_t count = 0;
        for (std::int32_t i = 0; i < kCount; ++i)
            count += m_kinds[{i, 20}] == kFace;
        return count;
    }

    qdvHeightField2d m_field;
    GridPart<Dual::SurfaceKind> m_kinds{{0, 0}, {kCount - 1, kCount - 1}};
};

/// Finishing takes little, and that may be all that a tool has left.
TEST_F(JoinFacesTest, LeaveStripsHoweverThinTheyWereCut)
{
    for (const float depth : {0.0f, 0.004f, 0.1f})
        for (const float slope : {0.0f, -0.002f, -0.5f})
        {
            Set(0, kCount - 1, 15, 2 * kMove, kFace, slope);
            Set(18, 20, 15 + 9 * slope - depth, 3 * kMove, kStrip, slope);
            EXPECT_EQ(CountFace(), kCount - 3)
                << "nails beside a strip that was cut " << depth << " deep on a slope of " << slope;
        }
}

/// Else a wedge would end bluntly where it gets narrow.
TEST_F(JoinFacesTest, LeaveWhatLiesBetweenTwoOthers)
{
    Set(18, 24, 4.999f, 3 * kMove, kStrip);
    Set(25, kCount - 1, 4.998f, 4 * kMove, kFace + 5);
    EXPECT_EQ(CountFace(), 18) << "nails before the strip";
}

TEST_F(JoinFacesTest, LeaveWideOnesRound)
{
    constexpr double kRadius = 17.5; // single nails would stand out on some others
    const auto isInside = [](GridPoint nail) { return std::hypot(nail.x - 20, nail.y - 20) < kRadius; };
    SetWhere(isInside);
    CountFace();
    for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
        for (nail.x = 0; nail.x < kCount; ++nail.x)
            EXPECT_EQ(m_kinds[nail] == kStrip, isInside(nail))
                << "whether the disc has nail " << nail.x << ", " << nail.y;
}

/// A finer tool takes what the rows of another one have left, here and there.
TEST_F(JoinFacesTest, TakeCrumbsAndTeethAway)
{
    SetWhere(
        [](GridPoint nail)
        {
            const bool isCrumb = nail.x / 2 == 13 && nail.y / 2 == 10;
            const bool isTooth = nail.x >= 9 && nail.y % 4 == 0;
            return nail.x >= 12 ? !isCrumb : isTooth;
        });
    const std::int32_t border = CountFace();
    EXPECT_NEAR(border, 11, 1) << "nails before the border";
    for (GridPoint nail{5, 5}; nail.y < kCount - 5; ++nail.y)
        for (nail.x = 5; nail.x < kCount - 5; ++nail.x)
            EXPECT_EQ(m_kinds[nail] == kStrip, nail.x >= border)
                << "whether nail " << nail.x << ", " << nail.y << " lies behind the straight border";
}

TEST_F(JoinFacesTest, WearDeepTeethDown)
{
    Set(0, kCount - 1, 5, 2 * kMove, kFace, 0.1f);
    SetWhere([](GridPoint nail) { return nail.x >= (nail.y / 5 == 4 ? 21 : 12); });
    EXPECT_LE(CountFace(), 17) << "nails before the border, at a tooth up to 21";
}

/// A finer tool climbs a flute there.
TEST_F(JoinFacesTest, LeaveStripsThatClimbAWall)
{
    Set(0, 11, 0.1f, 2 * kMove, kFace);
    Set(12, 23, 0.3f, 2 * kMove, kFace, 1.6f);
    Set(24, kCount - 1, 9.9f, 2 * kMove, kFace);
    SetWhere([](GridPoint nail) { return nail.x >= ((nail.y + 2) / 4 == 5 ? 24 : 12); });
    EXPECT_EQ(CountFace(), 24) << "nails up to the strip's end";
}

/// Rows leave scallops there, in which nails may all look to one side.
TEST_F(JoinFacesTest, TakeTeethOnSteepWallsAway)
{
    constexpr float kRise = 1.3f; // from nail to nail
    const auto getStep = [](GridPoint nail) { return nail.x + nail.y - 32; };
    for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
        for (nail.x = 0; nail.x < kCount; ++nail.x)
        {
            const bool isOnWall = getStep(nail) >= 0 && getStep(nail) <= 7;
            const bool isTilted = std::abs(nail.x - 15) + std::abs(nail.y - 20) <= 1;
            const Dual::Vector normal(-2 * kRise, -2 * kRise, isTilted ? 1.3f : 1);
            m_field.SetNail(m_field.GetIndex(nail.x, nail.y),
                std::clamp(0.3f + kRise * static_cast<float>(getStep(nail)), 0.1f, 9.9f),
                {.normal = isOnWall ? Normalized(normal) : Dual::Vector(0, 0, 1), .moveWord = 2 * kMove});
        }
    SetWhere([&](GridPoint nail) { return getStep(nail) >= 4 || nail == GridPoint{15, 20}; });
    EXPECT_EQ(CountFace(), 16) << "nails before the border";
}

/// A groove that runs out in a face ends in a point, where both meet at an angle.
TEST_F(JoinFacesTest, LeaveTipsOfGroovesOnBoards)
{
    constexpr float kFall = 0.22f; // of its floor
    const auto getDepth = [](GridPoint nail)
    {
        const auto aside = static_cast<float>(nail.y - 20);
        return kFall * 0.5f * (static_cast<float>(nail.x) - 20.5f - aside * aside / 4);
    };
    for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
        for (nail.x = 0; nail.x < kCount; ++nail.x)
            if (getDepth(nail) > 0)
            {
                m_field.SetNail(m_field.GetIndex(nail.x, nail.y), 5 - getDepth(nail),
                    {.normal = Normalized(Dual::Vector(kFall, -kFall * static_cast<float>(nail.y - 20) / 2, 1)),
                        .moveWord = 3 * kMove});
                m_kinds[nail] = kStrip;
            }
    CountFace(true);
    for (GridPoint nail{5, 5}; nail.y < kCount - 5; ++nail.y)
        for (nail.x = 5; nail.x < kCount - 5; ++nail.x)
            EXPECT_EQ(m_kinds[nail] == kStrip, getDepth(nail) > 0)
                << "whether the groove has nail " << nail.x << ", " << nail.y;
}

/// The sides of tools that round them are straight pieces, so normals turn in steps there.
TEST_F(JoinFacesTest, LeaveRoundedEdgesAlone)
{
    Set(30, 31, 4.97f, 3 * kMove, kStrip, -0.1f);
    Set(32, kCount - 1, 4.8f, 3 * kMove, kStrip, -0.5f);
    EXPECT_EQ(CountFace(), 30) << "nails before the rounded edge";
}

/// There nails have neighbours in the wall on one side only, also where another slope ends at the rim. Where the wall
/// is less steep, boards have none beyond it, or some that end far behind, as in a bore.
TEST_F(JoinFacesTest, TakeCrumbsAwayBelowTheRimOfAWall)
{
    constexpr std::int32_t kRim = 12;
    for (const auto& [slope, height, beyond, rise] : {std::tuple(-2.0f, 40.0f, kFace + 5, 0.0f),
             {-2.0f, 38.0f, kFace + 5, 0.5f}, {-1.0f, 40.0f, Dual::kHidden, 0.0f}, {-1.0f, 5.0f, kFace + 5, 0.0f}})
    {
        Set(0, kRim - 1, height, kMove, beyond, rise);
        for (std::int32_t x = kRim; x < kCount; ++x)
            Set(x, x, 40 + slope * 0.5f * static_cast<float>(x - kRim), 2 * kMove, kFace, slope);
        SetWhere([](GridPoint nail) { return nail.x == kRim && nail.y >= 18 && nail.y < 24; });
        EXPECT_EQ(CountFace(slope > -2), kCount - kRim) << "nails from the rim on, below a face at " << height;
    }
}

/// Only a few nails along a rim may end in the wall below it.
TEST_F(JoinFacesTest, TakeCrumbsWhereTheRimOfASteepWallBulges)
{
    constexpr std::int32_t kRim = 12;
    Set(0, kRim, 101, kMove, kFace + 5);
    for (std::int32_t x = kRim + 1; x < kCount; ++x)
        Set(x, x, 100 - 2 * static_cast<float>(x - kRim), 2 * kMove, kFace, -4);
    for (GridPoint nail{kRim, 17}; nail.y < 24; ++nail.y)
    {
        const Dual::Vector normal = m_field.GetNormal(m_field.GetIndex(kRim + 1, nail.y));
        m_field.SetNail(m_field.GetIndex(kRim, nail.y), 100, {.normal = normal, .moveWord = 3 * kMove});
        m_kinds[nail] = kStrip;
    }
    EXPECT_EQ(CountFace(), kCount - kRim) << "nails from the rim on";
}

/// There a finer tool's row may have left single nails a little below the others.
TEST_F(JoinFacesTest, TakeUnevenCrumbsFromSteepWalls)
{
    for (std::int32_t x = 0; x < kCount; ++x)
        Set(x, x, 100 - 2 * static_cast<float>(x) - (x == 20 ? 0.4f : 0), 2 * kMove, kFace, -4);
    SetWhere([](GridPoint nail) { return nail.x == 20 && std::abs(nail.y - 20) <= 5; });
    EXPECT_EQ(CountFace(), kCount) << "all nails, as the crumb is taken away";
}

/// There each nail stands far above the next one, so a border that keeps to single nails would jump up and down.
TEST_F(JoinFacesTest, RunAlongSteepWallsAtOneHeight)
{
    const auto getHeight = [](GridPoint nail) { return 100 - 2 * (static_cast<float>(nail.x) + 0.1f * nail.y); };
    for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
        for (nail.x = 0; nail.x < kCount; ++nail.x)
            m_field.SetNail(m_field.GetIndex(nail.x, nail.y), getHeight(nail),
                {.normal = Normalized(Dual::Vector(4, 0.4f, 1)), .moveWord = 2 * kMove});
    SetWhere([&](GridPoint nail) { return getHeight(nail) < (nail.y / 6 % 3 == 0 ? 62 : 59); });
    CountFace();
    float lowest = 100;
    float highest = 0; // of the other kind
    for (GridPoint nail{0, 12}; nail.y < kCount - 12; ++nail.y)
        for (nail.x = 0; nail.x < kCount; ++nail.x)
            if (m_kinds[nail] == kStrip)
                highest = std::max(highest, getHeight(nail));
            else
                lowest = std::min(lowest, getHeight(nail));
    EXPECT_LT(highest, lowest + 0.5f) << "the border jumps up and down";
}

/// Where roughing has cut too deep into a fillet, its small corner turns nails far from one to the next.
TEST_F(JoinFacesTest, LeaveNotchesInFilletsWhole)
{
    const auto cut = [&](std::uint32_t moveWord, Dual::SurfaceKind kind, float corner, float aside, float height)
    {
        for (GridPoint nail{0, 0}; nail.y < kCount; ++nail.y)
            for (nail.x = 0; nail.x < kCount; ++nail.x)
            {
                const float toWall = 15 - 0.5f * static_cast<float>(nail.x) - 0.075f * static_cast<float>(nail.y);
                const float sine = std::clamp((aside - toWall) / corner, 0.0f, 1.0f);
                const float cosine = std::sqrt(1 - sine * sine);
                const std::size_t index = m_field.GetIndex(nail.x, nail.y);
                if (sine == 1 || height - corner * cosine >= m_field.GetHeight(index))
                    continue;
                m_field.SetNail(
                    index, height - corner * cosine, {.normal = Dual::Vector(-sine, 0, cosine), .moveWord = moveWord});
                m_kinds[nail] = kind;
            }
    };
    Set(0, kCount - 1, 20, 0, kFace + 5);
    cut(kMove, kStrip, 1.14f, 2.05f, 6.36f);
    cut(2 * kMove, kFace, 3.4f, 3.4f, 8.4f);
    const GridPart<Dual::SurfaceKind> known = m_kinds;
    CountFace();
    for (GridPoint nail{5, 5}; nail.y < kCount - 5; ++nail.y)
        for (nail.x = 5; nail.x < kCount - 5; ++nail.x)
            EXPECT_TRUE(known[nail] != kStrip || m_kinds[nail] == kStrip)
                << "the notch has lost nail " << nail.x << ", " << nail.y;
}

/// Else it would lose its beginning.
TEST_F(JoinFacesTest, LeaveFilletsAlone)
{
    Set(30, kCount - 1, 5, 3 * kMove, kStrip);
    for (std::int32_t x = 31; x < kCount; ++x)
    {
        const float turn = 0.1f * static_cast<float>(x - 30);
        Set(x, x, 10 - 5 * std::cos(turn), 3 * kMove, kStrip, std::tan(turn));
    }
    EXPECT_EQ(CountFace(), 30) << "nails before the fillet";
}
} // namespace
