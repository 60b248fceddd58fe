/*
 * Checks the distances that the engine finds between fixtures and a stock against distances
 * measured independently. The stock exists twice, as cuts in the engine and as a function that
 * tells whether a point is filled. Cloud samples the surface of that function, and Compare holds
 * the sample nearest to a random fixture against the smallest safety distance that the engine
 * reports as violated. The tests mill, split, merge or turn the stock and pass the function for
 * the shape expected then. A cut that the function does not describe itself has to go through
 * RandomFixtures::Cut, which records it for both.
 */
#include "meshes/qdTMesh.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

/// Clamps, vices and probes stand at random around all kinds of stocks. What the engine says of them is compared with
/// points all over the surface that the stock should have.
namespace
{
using Point = MillingHost::Point;
using Frame = MillingHost::Frame;
using Solid = std::function<bool(const Point&)>;

constexpr float kFar = 1e9f;

/// Half of the numbers are round, as people like them.
class Dice
{
public:
    float Roll(float low, float high)
    {
        const float value = std::uniform_real_distribution(low, high)(m_generator);
        // Rounding can leave the range when a bound is not whole: a roll from 0.1 to 1 may return
        // 0.
        return RollBool() ? std::round(value) : value;
    }
    bool RollBool() { return m_generator() % 2 != 0; }
    Point RollPlace(const Point& low, const Point& high)
    {
        // Braces are evaluated from left to right, which fixes the order in which x, y and z use
        // up random numbers.
        return {Roll(low.x, high.x), Roll(low.y, high.y), Roll(low.z, high.z)};
    }

private:
    std::mt19937 m_generator{1};
};

/// Boxes that may overlap, as a mesh and as a solid.
struct Fixture
{
    std::vector<std::pair<Point, Point>> boxes;

    static Fixture Roll(Dice& dice)
    {
        const Point size = dice.RollPlace({2, 2, 2}, {12, 12, 12});
        // The cast cuts off the fraction, so 0.7 is a clamp unless it was rounded to 1. Everything
        // from 2 on is a probe.
        switch (static_cast<int>(dice.Roll(0, 2.4f)))
        {
        case 0: // a clamp
            return {{{{0, 0, 0}, size}}};
        case 1: // a vice
            return {{{{0, 0, 0}, {30, size.y, 3}}, {{0, 0, 0}, {4, size.y, 3 + size.z}},
                {{26, 0, 0}, {30, size.y, 3 + size.z}}}};
        default: // a probe
            return {{{{-0.2f, -0.2f, 0}, {0.2f, 0.2f, 15}}}};
        }
    }

    auto MakeMesh() const
    {
        // The corners of each triangle run counterclockwise when seen from outside, so the normals
        // point out of the box.
        constexpr unsigned kTriangles[][3] = {{0, 2, 3}, {0, 3, 1}, {4, 5, 7}, {4, 7, 6}, {0, 1, 5}, {0, 5, 4},
            {2, 6, 7}, {2, 7, 3}, {0, 4, 6}, {0, 6, 2}, {1, 3, 7}, {1, 7, 5}};
        std::vector<Point> points;
        cadcam::qdTMesh<float>::Triangles triangles;
        for (const auto& [low, high] : boxes)
        {
            const auto first = static_cast<unsigned>(points.size());
            // The bits of the index choose the high side of x, y and z: corner 5 is 4 + 1 and so
            // has high x, low y and high z.
            for (unsigned i = 0; i < 8; ++i)
                points.emplace_back(i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z);
            for (const auto& [a, b, c] : kTriangles)
                triangles.push_back({.vertexIndices = {first + a, first + b, first + c}});
        }
        return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, triangles, MillingHost::kMetric);
    }

    float GetDistance(const Point& place) const
    {
        float nearest = kFar;
        for (const auto& [low, high] : boxes)
        {
            Point outside;
            // An axis adds nothing while the place is between the two sides. If it is 3 beyond one
            // side and 4 beyond another, the distance is 5; inside the box it is 0.
            for (int axis = 0; axis < 3; ++axis)
                outside[axis] = std::max({0.0f, low[axis] - place[axis], place[axis] - high[axis]});
            nearest = std::min(nearest, Length(outside));
        }
        return nearest;
    }
};

/// Points where lines along the axes pass the surface of a solid.
class Cloud
{
public:
    Cloud(const Solid& solid, const Point& low, const Point& high) : m_solid(solid)
    {
        // Walls thinner than this can slip between two samples of a line. The step has an exact
        // binary form, so adding it up many times does not drift.
        constexpr float kStep = 0.25f;
        for (int axis = 0; axis < 3; ++axis)
        {
            const int u = (axis + 1) % 3;
            const int v = (axis + 2) % 3;
            Point place = low;
            for (place[u] = low[u]; place[u] <= high[u]; place[u] += kStep)
                for (place[v] = low[v]; place[v] <= high[v]; place[v] += kStep)
                {
                    // Lines are taken to begin outside the solid. If low lay within it, the first
                    // sample would count as surface, so callers leave a margin around the solid.
                    bool wasFilled = false;
                    for (place[axis] = low[axis]; place[axis] <= high[axis]; place[axis] += kStep)
                        if (solid(place) != std::exchange(wasFilled, solid(place)))
                            m_points.push_back(FindSurface(place, axis, kStep));
                }
        }
    }

    float GetDistance(const Fixture& fixture, const Frame& placement) const
    {
        // The cloud has points on the surface only. A fixture sunk wholly into the solid would
        // seem to keep a distance from it, so the corners and middles of its boxes are tried
        // first.
        for (const auto& [low, high] : fixture.boxes)
            for (const Point& inside : {low, high, (low + high) * 0.5f})
                if (m_solid(placement.Transform(inside)))
                    return 0;
        // The boxes are aligned with the axes only in the frame of the fixture, so the points are
        // brought there. Moving and turning does not change distances.
        const Frame toFixture = placement.Inverse();
        float nearest = kFar;
        for (const Point& point : m_points)
            nearest = std::min(nearest, fixture.GetDistance(toFixture.Transform(point)));
        return nearest;
    }

private:
    /// Within the last step along an axis.
    Point FindSurface(const Point& place, int axis, float step) const
    {
        Point surface = place;
        const bool isFilled = m_solid(place);
        // Halves the interval between the last two samples. For a surface at 9.9 found at 10, it
        // tries 9.875, 9.9375 and 9.90625, going back while the state is that of the first point
        // and forward otherwise. It ends within about 0.0001.
        for (float part = step / 2; part > 1e-4f; part /= 2)
            surface[axis] += m_solid(surface) == isFilled ? -part : part;
        return surface;
    }

    Solid m_solid;
    std::vector<Point> m_points;
};

/// An upright end mill on a level way.
struct Slot
{
    Point from;
    Point to;
    float radius;

    bool Contains(const Point& place) const
    {
        const Point way = to - from;
        const Point offset(place.x - from.x, place.y - from.y, 0);
        const float square = Dot(way, way);
        // The nearest point on the way is kept between its ends, which makes them round. From (0,
        // 0) to (10, 0), a place at (13, 4) has a share of 1.3, cut to 1, and is 5 away. A way
        // without length uses its start and avoids a division by zero.
        const float share = square > 0 ? std::clamp(Dot(offset, way) / square, 0.0f, 1.0f) : 0;
        return place.z > from.z && Length(offset - way * share) < radius;
    }
};

class RandomFixtures : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
protected:
    void Cut(const Slot& slot)
    {
        m_host.engine->SetTool(MillingHost::MakeEndMill(2 * slot.radius, 60), 0);
        m_host.engine->Cut({slot.from, {}}, {slot.to, {}});
        m_slots.push_back(slot);
    }

    bool IsInBlock(const Point& place) const
    {
        for (int axis = 0; axis < 3; ++axis)
            if (place[axis] < 0 || place[axis] > kSize[axis])
                return false;
        return std::ranges::none_of(m_slots, [&](const Slot& slot) { return slot.Contains(place); });
    }

    /// The smallest of many distances that the engine finds violated.
    float Ask(qdKinetraVerifier& engine, const Fixture& fixture, const Frame& placement) const
    {
        std::vector<float> distances;
        for (float distance = 0; distance < 6; distance += kStep)
            distances.push_back(distance);
        const int id = engine.AddCollisionMesh(fixture.MakeMesh(), distances, placement);
        engine.CheckCollisionMeshes();
        std::vector<VerifierUtil::MeshCollisionReport> reports;
        engine.GetCollidingMeshes(reports);
        // A fixture left behind could turn up in the reports for the next one.
        engine.RemoveCollisionMesh(id);
        return reports.empty() ? kFar : reports.front().safetyDistance;
    }

    /// Walls between nails that run beside them may stand anywhere.
    void Compare(qdKinetraVerifier& engine, const Solid& solid, const Point& low = {0, 0, 0}, const Point& high = kSize)
    {
        constexpr int kCount = 50;
        const float tolerance = GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK ? 0.5f : 0.9f;
        const Point margin(0.5f, 0.5f, 0.5f);
        // The margin lets the lines start and end in the air, as Cloud needs to find both the
        // first and the last surface.
        const Cloud cloud(solid, low - margin, high + margin);
        for (int i = 0; i < kCount; ++i)
        {
            const Fixture fixture = Fixture::Roll(m_dice);
            Frame placement{m_dice.RollPlace(low - Point(12, 12, 12), high + Point(6, 6, 6)), {}};
            // The z of the axis may be rounded down to 0, but the margin added before normalizing
            // lifts it to at least 0.5, so the axis has a length.
            if (m_dice.RollBool())
                placement.rotation = MATH::Quaternion<float>::FromAxisAngle(
                    m_dice.Roll(0, 360), Normalized(m_dice.RollPlace({-1, -1, 0.1f}, {1, 1, 1}) + margin));
            const float expected = cloud.GetDistance(fixture, placement);
            const float found = Ask(engine, fixture, placement);
            // The engine is asked up to 5.875 only. A pair is skipped when both are beyond 5; if
            // just one is, they still have to agree.
            if (std::min(expected, found) > 5)
                continue;
            // The true distance lies in the step below the one found, so its middle is compared:
            // 1.03 is found as 1.125 and compared as 1.0625.
            EXPECT_NEAR(found - kStep / 2, expected, tolerance)
                << "fixture " << i << " at " << placement.position.x << ", " << placement.position.y << ", "
                << placement.position.z;
        }
    }

    static constexpr Point kSize{40, 30, 20};
    static constexpr float kStep = 0.125f; ///< from distance to distance
    // GoogleTest makes a new object for each test, so each starts with the same seed, a full block
    // and no slots.
    Dice m_dice;
    MillingHost m_host{{0, 0, 0}, kSize, 1, GetParam()};
    std::vector<Slot> m_slots;
};

TEST_P(RandomFixtures, AroundMilledStocks)
{
    for (int i = 0; i < 3; ++i)
    {
        const Point from = m_dice.RollPlace({-5, -5, 5}, {45, 35, 19});
        const Point to = m_dice.RollPlace({-5, -5, 5}, {45, 35, 19});
        // The end takes the height of the start, since Slot::Contains describes level ways only.
        // With z from 5 up, a floor remains and the block stays in one piece.
        Cut({from, {to.x, to.y, from.z}, m_dice.Roll(2, 5)});
    }
    const auto isFilled = [&](const Point& place) { return IsInBlock(place); };
    Compare(*m_host.engine, isFilled);
    // The expected shape stays the same, so zooming in must not change the distances beyond the
    // tolerance.
    m_host.engine->IncreaseZoomToBB({0, 0, 0}, {15, 15, 20});
    Compare(*m_host.engine, isFilled);
}

TEST_P(RandomFixtures, AroundStocksThatAreSplitAndMerged)
{
    // Goes right through and takes x from 18 to 22, so the planes at x = 20 below run through air.
    Cut({{20, -10, -1}, {20, 40, -1}, 2});
    const MillingHost other;
    m_host.engine->SplitOffClampedChunks({{35, 15, 3}}, 1, *other.engine);
    Compare(*m_host.engine, [&](const Point& place) { return place.x < 20 && IsInBlock(place); });
    Compare(*other.engine, [&](const Point& place) { return place.x > 20 && IsInBlock(place); });
    m_host.engine->MergeChunksAfterSplit(*other.engine);
    Compare(*m_host.engine, [&](const Point& place) { return IsInBlock(place); });
}

TEST_P(RandomFixtures, AroundStocksThatTurn)
{
    m_host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    // The spindle is off while the square is milled and on when distances are asked for, so that
    // the cuts take away only what the tool passes on a resting stock.
    m_host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    m_host.engine->SetTool(MillingHost::MakeEndMill(20, 60), 0);
    for (const float side : {-18.0f, 18.0f}) // leaves a square above the height of 10, 16 wide
    {
        m_host.engine->Cut(m_host.At(side, -40, 10), m_host.At(side, 40, 10));
        m_host.engine->Cut(m_host.At(-40, side, 10), m_host.At(40, side, 10));
    }
    m_host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    m_host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const auto isPassed = [](const Point& place)
    {
        // A turning square reaches as far as its corners, 8 times the root of 2 or about 11.3,
        // which is still within the cylinder's 12.
        const float radius = place.z > 10 ? 8 * std::sqrt(2.0f) : 12;
        return place.z >= 0 && place.z <= 20 && std::hypot(place.x, place.y) <= radius;
    };
    Compare(*m_host.engine, isPassed, {-12, -12, 0}, {12, 12, 20});
}

INSTANTIATE_TEST_SUITE_P(
    , RandomFixtures, testing::Values(VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));
} // namespace
