/*
 * Turns bars with random inserts and compares the nails that the engine leaves with a slow
 * calculation that works without nails. RandomTurning draws cuts from its seed, hands each to the
 * engine and keeps the same cut as a Move. CountFaults then picks a place on every nail and asks
 * FindMaterial, which sees the place from the spindle of each Move and lets Takes decide whether
 * the insert comes by. Places too near a border have no answer and aren't counted. The engine and
 * the list of moves must therefore be told the same, or faults appear that aren't any.
 */
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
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
using Frame = MATH::Frame<float>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
// MakeTool builds the insert with it and Move::Takes reckons with it, so both have to use this one
// value.
constexpr double kThickness = 3;
constexpr double kLength = 40;
constexpr double kRadius = 20;

bool DoCross(const Point& a, const Point& b, const Point& c, const Point& d)
{
    // The ends of each segment must lie on different sides of the other one. An end exactly on the
    // line counts as not positive, so a corner that two edges share isn't counted twice when a
    // line passes through it. Segments on one line don't cross.
    return (Cross(b - a, c - a) > 0) != (Cross(b - a, d - a) > 0) &&
           (Cross(d - c, a - c) > 0) != (Cross(d - c, b - c) > 0);
}

bool Contains(const Polygon& polygon, const Point& place)
{
    bool isInside = false;
    // An odd number of crossed edges means inside, also for an insert with hollows. The ray is
    // slanted so that it hardly runs along edges or through corners at whole numbers, and it ends
    // after about 1000, which has to be farther than the insert reaches.
    for (std::size_t i = 0; i < polygon.size(); ++i)
        isInside ^= DoCross(place, place + Point{1e3, 1.234e2}, polygon[i], polygon[(i + 1) % polygon.size()]);
    return isInside;
}

/// Seen from a spindle that stands along Z.
struct Place
{
    double radius;
    double angle;
    double length;
};

/// An insert that goes straight ahead while the bar turns: often enough to meet all of it, or by an angle on a thread.
struct Move
{
    Frame spindle; ///< in the stock
    Polygon insert;
    Point from; ///< x away from the axis, y along it
    Point to;
    double height; ///< of its upper side over the axis
    // Whether the whole thickness cuts or just one plane. TakesOnThread doesn't look at it.
    bool isThick;
    double insertAngle; ///< about the spindle
    double sweep;       ///< of a thread, whose insert is level with the spindle

    bool Passes(const Point& place) const
    {
        // Holds the insert still and lets the place go the other way. From x 25 to 10, a place at
        // 15 goes from -10 to 5: an insert between -1 and 1 holds neither end, but the way crosses
        // its edge. Without a way the first test alone decides.
        const Point start = place - from;
        const Point end = place - to;
        if (Contains(insert, start) || Contains(insert, end))
            return true;
        for (std::size_t i = 0; i < insert.size(); ++i)
            if (DoCross(start, end, insert[i], insert[(i + 1) % insert.size()]))
                return true;
        return false;
    }

    /// The bar brings the place to either side of the insert once a turn.
    bool TakesOnThread(const Place& place) const
    {
        constexpr double kHalfTurn = std::numbers::pi;
        for (int side = 0; side < 2; ++side)
        {
            // The angles at which the place lies in the plane of the insert, on its own side or
            // half a turn later on the opposite one. The smallest one within the sweep comes
            // first, then one for each turn. With a sweep of -3 pi and first at 0, turns is -1,
            // which gives -2 pi and 0.
            const double first = insertAngle - place.angle + side * kHalfTurn;
            const double turns = std::ceil((std::min(sweep, 0.0) - first) / (2 * kHalfTurn));
            for (double angle = first + turns * 2 * kHalfTurn; angle <= std::max(sweep, 0.0); angle += 2 * kHalfTurn)
            {
                // Both angles have the same sign, so this is the part of the way done: -2 pi of -3
                // pi is two thirds. Takes comes here just for a sweep other than 0, which the
                // division needs.
                const Point position = from + (to - from) * (angle / sweep);
                if (Contains(insert, Point{side == 0 ? place.radius : -place.radius, place.length} - position))
                    return true;
            }
        }
        return false;
    }

    /// Tries where the place comes by in planes through the insert: how far beside the one that holds the spindle.
    bool Takes(const Place& place) const
    {
        if (sweep != 0)
            return TakesOnThread(place);
        const double bottom = height - kThickness;
        const bool isLevel = height >= 0 && bottom <= 0;
        // Distances of the cutting planes from the axis. At height 5 the insert reaches down to 2,
        // so a thick one cuts between 2 and 5 and a thin one at 5. At height 1 it reaches down to
        // -2 and holds the axis: a thick one cuts between 0 and 2, a thin one counts as if it were
        // at 0.
        const double nearest = isLevel ? 0 : isThick ? std::min(std::abs(height), std::abs(bottom)) : std::abs(height);
        const double farthest = isThick ? std::max(std::abs(height), std::abs(bottom)) : nearest;
        // Where the circle of the place meets a plane: at radius 5 and plane 3 it is 4 aside.
        // Planes beyond the circle give 0 instead of the root of a negative number.
        const auto getBeside = [&place](double plane)
        { return std::sqrt(std::max(place.radius * place.radius - plane * plane, 0.0)); };
        if (nearest > place.radius)
            return false;
        constexpr int kSteps = 60;
        // A thin insert needs just the last step, which is the nearest plane. A thick one at
        // height 3 is tried from 4 to 5 aside for a place at radius 5.
        for (int i = isThick ? 0 : kSteps; i <= kSteps; ++i)
        {
            const double beside = std::lerp(getBeside(farthest), getBeside(nearest), static_cast<double>(i) / kSteps);
            if (Passes({beside, place.length}) || Passes({-beside, place.length}))
                return true;
        }
        return false;
    }
};

misc::qdAutoPointer<cadcam::qdTool> MakeTool(const Polygon& insert)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < insert.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(insert[i], insert[(i + 1) % insert.size()]));
    // The thickness goes down from the outline, so that Move::height is that of the upper side.
    // The holder gets no outline.
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
        cadcam::qdCuttingPartDefinition<double>(
            cadcam::qdExtrudedSolidDefinition<double>({outline}, 1e-6, {0, 0, -kThickness}, 0, kMetric)),
        cadcam::qdHolderDefinition<double>(cadcam::qdExtrudedSolidDefinition<double>(kMetric)), kMetric);
}

class RandomTurning
{
public:
    explicit RandomTurning(unsigned seed) : m_random(seed), m_isRound(seed % 2 == 1)
    {
        constexpr Vector kAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        // Six seeds in a row give each axis once with whole numbers and once without. Seed 9 is
        // odd and so has whole numbers, and 9 / 2 % 3 is 1, which is Y.
        const Vector& axis = kAxes[seed / 2 % 3];
        m_bar.rotation = MATH::Quaternion<float>::FromDirection(axis);
        m_engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        m_engine.SetPrecision(static_cast<float>(Pick(0.8, 1.5)));
        m_engine.SetStockCylinder(kLength, kRadius, {0, 0, 0}, axis, {}, {});
    }

    /// Leaves the end that is held.
    void PartOff()
    {
        // The blade is 3 wide and takes what lies from m_length on, until its tip is 1 beyond the
        // axis. The rest behind it then hangs on nothing and is deleted, as it doesn't touch the
        // origin. No Move is kept for this: FindMaterial knows it by m_length.
        m_length = PickPlace({0, 8}, {0, 36}).y;
        const Polygon insert{{-5, 0}, {0, 0}, {0, 3}, {-5, 3}};
        m_engine.SetTool(MakeTool(insert), 1);
        const auto place = [this](double x) {
            return m_bar * Frame{Vector(cadcam::qdTPoint3d<double>{x, 0, m_length}), {}};
        };
        m_engine.Cut(place(26), place(3));
        m_engine.Cut(place(3), place(-1));
        m_engine.DeleteChunksNotTouching({{0, 0, 0}}, 1);
    }

    void Cut()
    {
        Move move{m_bar, MakeInsert(), m_position, PickPlace({-22, -8}, {25, 48}), 0, Pick(0, 1) < 0.2,
            Pick(0, 2 * std::numbers::pi), 0};
        const bool isThread = Pick(0, 1) < 0.2;
        const bool isToolTurning = !isThread && Pick(0, 1) < 0.3;
        // From a quarter of a turn to two turns, either way. Its height stays 0, which
        // TakesOnThread takes for granted.
        if (isThread)
            move.sweep = Pick(0.5, 4) * (Pick(0, 1) < 0.5 ? -std::numbers::pi : std::numbers::pi);
        else if (Pick(0, 1) < 0.5)
            move.height = PickPlace({-8, 0}, {8, 0}).x;
        if (constexpr double kTouching = 0.02; std::abs(move.height - kThickness) < kTouching)
            move.height = kThickness; // an insert whose bottom nearly touches the spindle counts as if it did
        if (Pick(0, 1) < 0.2)
            move.to = move.from;
        m_position = move.to;

        m_engine.SetTool(MakeTool(move.insert), 1);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.SimulateThicknessInTurning = move.isThick;
        if (isToolTurning)
        {
            const Point aside = PickPlace({-10, -10}, {10, 10});
            const Point lean = PickPlace({-3, -3}, {3, 3});
            const Vector position(cadcam::qdTPoint3d<double>{aside.x, aside.y, 0});
            const Vector direction(cadcam::qdTPoint3d<double>{lean.x, lean.y, 3});
            // The same two vectors go to the engine as its eccentric axis. FindMaterial sees the
            // cut from this spindle instead of the bar's, so they must not differ. As Z is 3, the
            // axis can't lie flat.
            move.spindle = {position, MATH::Quaternion<float>::FromDirection(direction)};
            behavior.EccentricMode = 1;
            behavior.EccentricPosition = {position.x, position.y, position.z};
            behavior.EccentricDirection = {direction.x, direction.y, direction.z};
        }
        m_engine.SetToolBehavior(behavior, false);
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(
            static_cast<float>(move.insertAngle * 180 / std::numbers::pi), {0, 0, 1});
        const auto place = [&](const Point& point) {
            return move.spindle *
                   Frame{turn.Rotate(Vector(cadcam::qdTPoint3d<double>{point.x, move.height, point.y})), turn};
        };
        if (isThread)
            m_engine.SimulateMove(
                VerifierUtil::qdThreadMove(place(move.from), place(move.to), 0, static_cast<float>(move.sweep)));
        else
        {
            Frame end = place(move.to);
            // The Move doesn't know of this change, so the engine has to leave the same as after a
            // move that keeps its direction exactly.
            end.rotation.w *= Pick(0, 1) < 0.3 ? 1 - 1e-7f : 1; // as postprocessors round it
            m_engine.Cut(place(move.from), end);
        }
        m_moves.push_back(std::move(move));
    }

    /// All cuts, with other nails.
    void Repeat()
    {
        m_engine.SetPrecision(static_cast<float>(Pick(0.8, 1.5)));
        m_engine.ResimulateStock();
    }

    /// How many places on the nails have material where there should be none, or none where there should be some.
    int CountFaults()
    {
        int faults = 0;
        for (const qdvListSurface& board : m_engine.GetActiveWorkpiece().FindExtended()->GetSurfaces())
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                {
                    Vector place;
                    const std::uint32_t direction = board.GetDirection();
                    place[(direction + 1) % 3] = board.GetFirstAxis().GetCoordinate(i);
                    place[(direction + 2) % 3] = board.GetSecondAxis().GetCoordinate(j);
                    // The bar is as long as it is thick, 40, so one range serves nails along its
                    // axis and across it.
                    place[direction] = board.GetBase() + static_cast<float>(Pick(0, kLength));
                    const auto expected = FindMaterial(place);
                    const qdvNail& nail = board.GetNail(i, j);
                    bool hasMaterial = false;
                    // Each point at or below the place changes between air and material. With
                    // points at 5, 10, 20 and 30, a place at 7 has one below it and is material,
                    // while one at 12 has two and is air. An empty nail is air.
                    for (std::size_t k = 0; k < nail.size(); ++k)
                        hasMaterial ^= board.GetBase() + nail[k].height <= place[direction];
                    faults += expected && *expected != hasMaterial;
                }
        return faults;
    }

private:
    // The order of calls decides what a seed means. One more draw anywhere changes all that follow
    // it.
    double Pick(double low, double high) { return std::uniform_real_distribution(low, high)(m_random); }

    /// People program at whole numbers, where edges and corners of what one move sweeps lie on each other.
    Point PickPlace(const Point& low, const Point& high)
    {
        const Point place{Pick(low.x, high.x), Pick(low.y, high.y)};
        return m_isRound ? Point{std::round(place.x), std::round(place.y)} : place;
    }

    Polygon MakeInsert()
    {
        // Three to eight corners at even angles, each at its own distance, so that the insert may
        // have hollows. With whole numbers the size begins at 5: at size 1, a corner at 0.3 of it
        // would be rounded to the middle.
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

    static Place FromSpindle(const Frame& spindle, const Vector& point)
    {
        const Vector seen = spindle.Inverse().Transform(point);
        return {std::hypot(seen.x, seen.y), std::atan2(seen.y, seen.x), seen.z};
    }

    /// Nothing is known near a border.
    std::optional<bool> FindMaterial(const Vector& point) const
    {
        constexpr double kNear = 0.06;
        const Place inBar = FromSpindle(m_bar, point);
        // How deep the place lies below the nearest surface of the bar, negative outside. At
        // radius 19.5 and far from both ends it is 0.5.
        const double depth = std::min({kRadius - inBar.radius, inBar.length, m_length - inBar.length});
        if (depth < kNear)
            return depth > -kNear ? std::nullopt : std::optional(false);
        std::optional<bool> isThere = true;
        for (const Move& move : m_moves)
        {
            const auto [radius, angle, length] = FromSpindle(move.spindle, point);
            // Tries the place and 26 others around it. If the insert takes all 27, the material is
            // surely gone, whatever other moves leave open; if it takes some, the place is near a
            // border. The search goes on then, as a later move may still take it surely. The way
            // around is divided by the radius to become an angle, and kNear keeps that from
            // dividing by 0.
            int count = 0;
            for (const double aside : {-kNear, 0.0, kNear})
                for (const double along : {-kNear, 0.0, kNear})
                    for (const double around : {-kNear, 0.0, kNear})
                        count += move.Takes(
                            {std::max(radius + aside, 0.0), angle + around / std::max(radius, kNear), length + along});
            constexpr int kAll = 27;
            if (count == kAll)
                return false;
            // So near the axis an angle says little about where a thread meets the place.
            if (count > 0 || (move.sweep != 0 && radius < kNear))
                isThere.reset();
        }
        return isThere;
    }

    std::mt19937 m_random;
    const bool m_isRound;
    Frame m_bar; ///< its axis stands along Z
    double m_length = kLength;
    qdvRecordedEngine m_engine;
    Point m_position{25, 20};
    std::vector<Move> m_moves;
};

TEST(Engine, LeavesEveryNailOfATurnedBarWhereNoInsertComesBy)
{
    constexpr unsigned kCount = 18;
    const unsigned first = GTEST_FLAG_GET(random_seed) * kCount;
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        RandomTurning bar(seed);
        if (seed % 5 == 0)
            bar.PartOff();
        for (int i = 0; i < 5; ++i)
            bar.Cut();
        if (seed % 3 == 0)
            bar.Repeat();
        EXPECT_EQ(bar.CountFaults(), 0) << seed;
    }
}

/// It turns about itself. The corners of its lower side, which lies beside the axis, would reach farther than its edge.
TEST(Thread, IsAsWideAsAnInsertOnTheAxis)
{
    for (const float way : {0.0f, 3.0f})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCylinder(kLength, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine.SetTool(MakeTool({{-5, -5}, {5, -5}, {5, 5}, {-5, 5}}), 1);
        constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;
        engine.SimulateMove(VerifierUtil::qdThreadMove({{0, 0, 20}, {}}, {{0, 0, 20 + way}, {}}, 0, kFullTurn));
        const qdvListSurface& board = engine.GetActiveWorkpiece().FindExtended()->GetSurface(2);
        const auto getNail = [&board](float x) -> const qdvNail& {
            return board.GetNail(
                SI::FindNearestLine(board.GetFirstAxis(), x), SI::FindNearestLine(board.GetSecondAxis(), 0));
        };
        // The insert is 5 wide to either side and takes a piece out of the nail at 4.4, which
        // leaves two pieces with four ends. The one at 5.5 must stay whole, though a corner 3
        // below the axis is 5.83 away from it.
        EXPECT_EQ(getNail(4.4f).size(), 4u);
        EXPECT_EQ(getNail(5.5f).size(), 2u);
    }
}
} // namespace
