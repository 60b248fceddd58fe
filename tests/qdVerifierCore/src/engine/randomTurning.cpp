#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <random>
#include <vector>

namespace
{
using namespace Verifier;
using Point = cadcam::qdTPoint2d<double>;
using Polygon = std::vector<Point>;
using Vector = cadcam::qdTPoint3d<float>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr double kThickness = 3;
constexpr double kLength = 40;
constexpr double kRadius = 20;

bool DoCross(const Point& a, const Point& b, const Point& c, const Point& d)
{
    return (Cross(b - a, c - a) > 0) != (Cross(b - a, d - a) > 0) &&
           (Cross(d - c, a - c) > 0) != (Cross(d - c, b - c) > 0);
}

bool Contains(const Polygon& polygon, const Point& place)
{
    bool isInside = false;
    for (std::size_t i = 0; i < polygon.size(); ++i)
        isInside ^= DoCross(place, place + Point{1e3, 1.234e2}, polygon[i], polygon[(i + 1) % polygon.size()]);
    return isInside;
}

/// An insert that goes straight ahead while the bar turns.
struct Move
{
    Polygon insert;
    Point from; ///< x away from the axis, y along it
    Point to;
    double height; ///< of its upper side over the axis
    bool isThick;

    bool Passes(const Point& place) const
    {
        const Point start = place - from;
        const Point end = place - to;
        if (Contains(insert, start) || Contains(insert, end))
            return true;
        for (std::size_t i = 0; i < insert.size(); ++i)
            if (DoCross(start, end, insert[i], insert[(i + 1) % insert.size()]))
                return true;
        return false;
    }

    /// Tries where the place comes by in planes through the insert.
    bool Takes(double radius, double length) const
    {
        const bool isLevel = height >= 0 && height <= kThickness;
        const int planeCount = isThick ? 40 : 0;
        for (int i = 0; i <= planeCount; ++i)
        {
            const double plane = isThick ? height - kThickness * i / planeCount : isLevel ? 0 : height;
            if (std::abs(plane) > radius)
                continue;
            const double beside = std::sqrt(radius * radius - plane * plane);
            if (Passes({beside, length}) || Passes({-beside, length}))
                return true;
        }
        return false;
    }
};

class RandomTurning
{
public:
    explicit RandomTurning(unsigned seed) : m_random(seed), m_isRound(seed % 2 == 1)
    {
        m_engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        m_engine.SetPrecision(static_cast<float>(Pick(0.8, 1.5)));
        m_engine.SetStockCylinder(kLength, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    }

    void Cut()
    {
        Move move{MakeInsert(), m_position, PickPlace({-22, -8}, {25, 48}), 0, Pick(0, 1) < 0.2};
        if (Pick(0, 1) < 0.5)
            move.height = PickPlace({-8, 0}, {8, 0}).x;
        if (Pick(0, 1) < 0.2)
            move.to = move.from;
        m_position = move.to;

        cadcam::qd2dContour<double> outline;
        for (std::size_t i = 0; i < move.insert.size(); ++i)
            outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(
                move.insert[i], move.insert[(i + 1) % move.insert.size()]));
        m_engine.SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
                cadcam::qdCuttingPartDefinition<double>(
                    cadcam::qdExtrudedSolidDefinition<double>({outline}, 1e-6, {0, 0, -kThickness}, 0, kMetric)),
                cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric),
            1);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.SimulateThicknessInTurning = move.isThick;
        m_engine.SetToolBehavior(behavior, false);
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(static_cast<float>(Pick(0, 360)), {0, 0, 1});
        const auto place = [&](const Point& point) {
            return MATH::Frame<float>{
                turn.Rotate(Vector(cadcam::qdTPoint3d<double>{point.x, move.height, point.y})), turn};
        };
        m_engine.Cut(place(move.from), place(move.to));
        m_moves.push_back(std::move(move));
    }

    /// How many places on the nails have material where there should be none, or none where there should be some.
    int CountFaults()
    {
        int faults = 0;
        for (const qdvListSurface& board :
            dynamic_cast<qdvExtFieldWorkpiece&>(m_engine.GetActiveWorkpiece()).GetSurfaces())
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                {
                    Vector place;
                    const std::uint32_t direction = board.GetDirection();
                    place[(direction + 1) % 3] = board.GetFirstAxis().GetCoordinate(i);
                    place[(direction + 2) % 3] = board.GetSecondAxis().GetCoordinate(j);
                    place[direction] = board.GetBase() + static_cast<float>(Pick(0, kLength));
                    const auto expected = FindMaterial(std::hypot(place.x, place.y), place.z);
                    const qdvNail& nail = board.GetNail(i, j);
                    bool hasMaterial = false;
                    for (std::size_t k = 0; k < nail.size(); ++k)
                        hasMaterial ^= board.GetBase() + nail[k].height <= place[direction];
                    faults += expected && *expected != hasMaterial;
                }
        return faults;
    }

private:
    double Pick(double low, double high) { return std::uniform_real_distribution(low, high)(m_random); }

    /// People program at whole numbers, where edges and corners of what one move sweeps lie on each other.
    Point PickPlace(const Point& low, const Point& high)
    {
        const Point place{Pick(low.x, high.x), Pick(low.y, high.y)};
        return m_isRound ? Point{std::round(place.x), std::round(place.y)} : place;
    }

    Polygon MakeInsert()
    {
        const int count = 3 + static_cast<int>(Pick(0, 6));
        const double size = Pick(m_isRound ? 5 : 1, 10);
        Polygon insert;
        for (int i = 0; i < count; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / count;
            const Point corner = Point{std::cos(angle), std::sin(angle)} * (size * Pick(0.3, 1));
            insert.push_back(PickPlace(corner, corner));
        }
        return insert;
    }

    /// Nothing is known near the border.
    std::optional<bool> FindMaterial(double radius, double length) const
    {
        constexpr double kNear = 0.06;
        int count = 0;
        for (const double aside : {-kNear, 0.0, kNear})
            for (const double along : {-kNear, 0.0, kNear})
            {
                const double r = std::max(radius + aside, 0.0);
                const double l = length + along;
                count += r < kRadius && l > 0 && l < kLength &&
                         std::ranges::none_of(m_moves, [&](const Move& move) { return move.Takes(r, l); });
            }
        return count == 0 || count == 9 ? std::optional(count == 9) : std::nullopt;
    }

    std::mt19937 m_random;
    const bool m_isRound;
    qdvRecordedEngine m_engine;
    Point m_position{25, 20};
    std::vector<Move> m_moves;
};

TEST(Engine, LeavesEveryNailOfATurnedBarWhereNoInsertComesBy)
{
    for (unsigned seed = 0; seed < 24; ++seed)
    {
        RandomTurning bar(seed);
        for (int i = 0; i < 5; ++i)
            bar.Cut();
        EXPECT_EQ(bar.CountFaults(), 0) << seed;
    }
}
} // namespace
