/*
 * Sends random moves through the milling engine and through a cloud of points, and compares the
 * collision bits move by move. Machine drives the engine and returns each move as a Way;
 * PointStock replays that Way on its points and yields the bits that must be set and those that
 * may be. The engine's answer has to lie between the two. Both stocks keep their cuts from move to
 * move, so each move must reach both, in the same order. A move starts where the last one ended
 * unless a new place is picked.
 */
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <random>
#include <vector>

/// Collisions, compared with those of points that fill the stock: a moving cylinder meets each at a time that is easy
/// to tell.
namespace
{
using Point = MillingHost::Point;
using Frame = MATH::Frame<float>;

using Model = VerifierUtil::WorkpieceRepresentations;
using Way = std::vector<Frame>; ///< straight from one to the next

constexpr Point kStock{40, 30, 20};
// Any spot in the stock is within about 0.87 of a point, half the diagonal of a unit cube.
// Cylinders shrunk by this margin therefore give certain contacts, and cylinders grown by it give
// possible ones.
constexpr float kMargin = 1; ///< the points, a millimetre apart, leave that much open

struct Cylinder
{
    float radius;
    float low; ///< both above the tip
    float high;

    Cylinder Grow(float margin) const { return {radius + margin, low - margin, high + margin}; }
};

using ToolParts = std::array<Cylinder, 4>; ///< flute, shaft, arbor, holder

/// When the cylinder, which moves along its way from 0 to 1, first holds the point. All are seen from the tool.
std::optional<double> FindContact(const Point& point, const Point& way, const Cylinder& cylinder)
{
    // The contact lasts from first to last. It begins as the whole move and is narrowed by the
    // radius, then by the height; if nothing remains, the two never hold at once. A point inside
    // from the start gives 0.
    double first = 0;
    double last = 1;
    const auto clip = [&](double a, double b)
    {
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
    };
    const double x = point.x;
    const double y = point.y;
    const double outside = x * x + y * y - std::pow(cylinder.radius, 2);
    // Without sideways motion the division below would fail, and the point is within the radius
    // either all the time or never.
    if (const double squaredWay = std::hypot(way.x, way.y) * std::hypot(way.x, way.y); squaredWay > 1e-9)
    {
        // Solves |point - t * way| = radius for t, seen from above. With radius 5, a point at x =
        // 20 and a way of 30 along x, middle is 0.667 and the root 0.167, so contact begins at
        // 0.5: the axis is then at 15 and the rim at 20.
        const double middle = (x * way.x + y * way.y) / squaredWay;
        const double square = middle * middle - outside / squaredWay;
        if (square < 0)
            return {};
        clip(middle - std::sqrt(square), middle + std::sqrt(square));
    }
    else if (outside > 0)
        return {};

    if (std::abs(way.z) > 1e-5f)
        clip((point.z - cylinder.low) / way.z, (point.z - cylinder.high) / way.z);
    else if (point.z < cylinder.low || point.z > cylinder.high)
        return {};
    return first <= last ? std::optional(first) : std::nullopt;
}

/// The same for all pieces of a way, each of which lasts as long as one.
std::optional<double> FindContact(const Point& point, const Way& way, const Cylinder& cylinder)
{
    // Time 2.5 means halfway along the third piece. The first piece with a contact ends the
    // search, as later ones can only be later. A way of fewer than two frames has no pieces and no
    // contact.
    for (std::size_t i = 0; i + 1 < way.size(); ++i)
    {
        // The rotation at the start of a piece is used for all of it, so a turning tool is
        // followed only as finely as the way is divided.
        const auto toTool = way[i].rotation.Conjugated();
        if (const auto contact = FindContact(
                toTool.Rotate(point - way[i].position), toTool.Rotate(way[i + 1].position - way[i].position), cylinder))
            return *contact + static_cast<double>(i);
    }
    return {};
}

// An empty time stands for never: it is before nothing, and any contact is before it. Equal times
// are not before each other.
bool IsBefore(const std::optional<double>& a, const std::optional<double>& b)
{
    return a && (!b || *a < *b);
}

class PointStock
{
public:
    /// A height field also loses all above its cuts, afterwards.
    explicit PointStock(Model model) : m_isHeightField(model == VerifierUtil::QDV_FM_FIELD)
    {
        for (float x = 0.5f; x < kStock.x; ++x)
            for (float y = 0.5f; y < kStock.y; ++y)
                for (float z = 0.5f; z < kStock.z; ++z)
                    m_points.push_back({{x, y, z}});
    }

    /// Bits as in the engine's result.
    struct Collisions
    {
        std::uint32_t certain = 0;
        std::uint32_t possible = 0;
    };

    /// Parts above the flute collide with what comes that near.
    Collisions Cut(const Way& way, const ToolParts& parts, bool isRapid, float distance)
    {
        // A point diagonally off a corner is nearer than the grown cylinder suggests. Growing by
        // 0.7 of the distance puts the new corner 0.99 of the distance away, so all it holds is
        // truly within reach.
        constexpr float kLeastGrowth = 0.7f; // towards a cylinder's corners
        Collisions collisions;
        for (Grain& grain : m_points)
        {
            const Point& place = grain.place;
            // The flute may clear a point before a part above it arrives, so the order within the
            // move counts. Late cutting makes a collision possible, early cutting keeps it from
            // being certain.
            const auto surelyCut = FindContact(place, way, parts[0].Grow(-kMargin));
            const auto maybeCut = FindContact(place, way, parts[0].Grow(kMargin));
            for (std::size_t i = 0; i < parts.size(); ++i)
            {
                const bool isFlute = i == 0;
                if (isFlute && !isRapid)
                    continue;
                const auto sure = FindContact(place, way, parts[i].Grow(kLeastGrowth * distance - kMargin));
                const auto maybe = FindContact(place, way, parts[i].Grow(distance + kMargin));
                // A flute in rapid motion collides with whatever it touches, so no cutting time is
                // compared for it.
                if (grain.isCertain && (isFlute ? sure.has_value() : IsBefore(sure, maybeCut)))
                    collisions.certain |= 1u << i;
                if (isFlute ? maybe.has_value() : IsBefore(maybe, surelyCut))
                    collisions.possible |= 1u << i;
            }
            constexpr float kEndless = 1e6f;
            // Extends along the tool's axis, which is upwards only if the tool is upright. It
            // serves for removal alone; the times above use the real flute, because the field
            // loses the rest only after the move.
            const Cylinder remover{parts[0].radius, parts[0].low, m_isHeightField ? kEndless : parts[0].high};
            // Follows the collision checks, which need the state before this move. A point touched
            // only by the grown flute stays but is no longer certain: from then on it can permit a
            // collision, not demand one.
            grain.isCertain &= !FindContact(place, way, remover.Grow(kMargin));
            grain.isCut = FindContact(place, way, remover.Grow(-kMargin)).has_value();
        }
        std::erase_if(m_points, [](const Grain& grain) { return grain.isCut; });
        return collisions;
    }

private:
    struct Grain
    {
        Point place;
        bool isCertain = true; ///< still there, whatever the margin
        bool isCut = false;
    };
    std::vector<Grain> m_points;
    bool m_isHeightField;
};

class RandomMoves
{
public:
    explicit RandomMoves(unsigned seed) : m_random(seed) {}

    float Pick(float low, float high) { return std::uniform_real_distribution(low, high)(m_random); }
    bool IsOneOf(int count) { return std::uniform_int_distribution(1, count)(m_random) == 1; }

    ToolParts PickTool()
    {
        // Each part is at least 3 long, so it keeps low below high after losing the margin at both
        // ends. FindContact needs that order, since clip sorts its bounds and would hide a
        // reversal.
        const float radius = Pick(3.5f, 6);
        const float flute = Pick(4, 10);
        const float shaft = flute + Pick(4, 15);
        const float arbor = shaft + Pick(3, 8);
        return {{{radius, 0, flute}, {radius - Pick(0, 3), flute, shaft}, {radius + Pick(-3, 2), shaft, arbor},
            {Pick(7, 12), arbor, arbor + 30}}};
    }

    Frame PickPlace()
    {
        const Point position{Pick(-10, 50), Pick(-10, 40), Pick(-5, 35)};
        return {position, MATH::Quaternion<float>::FromDirection({Pick(-1, 1), Pick(-1, 1), Pick(-0.5f, 2)})};
    }

    /// Drills and retracts as well as slots and ramps.
    Point PickEnd(const Frame& start)
    {
        return IsOneOf(2) ? start.position + start.GetAxis() * Pick(-20, 30) : PickPlace().position;
    }

private:
    std::mt19937 m_random;
};

/// Of revolved parts, or of meshes that look like them.
MillingHost::Tool MakeTool(const ToolParts& parts, bool usesMeshes)
{
    using enum Verifier::qdvToolElementType;
    constexpr std::array kParts = {Flute, Shaft, Arbor, Holder};
    // At the largest radius, 12, the flat sides differ from the circle by about 0.016, far less
    // than the margin, so meshes can be held to the same expectations as revolved parts.
    constexpr std::uint32_t kSides = 60;
    GenericToolBuilder tool;
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        const auto [radius, low, high] = parts[i];
        if (usesMeshes)
            tool.Add(
                kParts[i], cadcam::qdMeshSolidDefinition<double>(cadcam::MakeCylinder(radius, low, high, kSides)), 0);
        else
            tool.Add(kParts[i], radius, low, high);
    }
    return tool.Build();
}

class Machine
{
public:
    explicit Machine(Model model) : m_host({0, 0, 0}, kStock, 0.5f, model) {}

    void SetTool(const MillingHost::Tool& tool, float safetyDistance)
    {
        m_host.engine->SetTool(tool, 0);
        m_host.engine->SetSafetyDistance(safetyDistance);
        VerifierUtil::qdvToolBehavior behavior;
        // The flute is left out: its contact is expected only in rapid moves. A distance of zero
        // selects plain collision checks, any other the distance checks, never both.
        for (auto* const part : {&behavior.Shaft, &behavior.Arbor, &behavior.Holder})
            (safetyDistance > 0 ? part->IsSafetyDistanceChecked : part->IsCollisionChecked) = true;
        m_host.engine->SetToolBehavior(behavior, false);
    }

    Way GoStraight(const Frame& start, const Point& end, bool isRapid)
    {
        // Set before every move, as the mode would otherwise carry over from the last one.
        m_host.engine->SetRapidMode(isRapid);
        m_host.engine->Cut(start, {end, start.rotation});
        return {start, {end, start.rotation}};
    }

    Way GoRound(const Frame& start, const Point& center, const Point& normal, float angle, float height)
    {
        m_host.engine->SetRapidMode(false);
        m_host.engine->CircularSweepCut(start, angle, center, normal, height, 0);
        // An angle of 100 gives 17 steps and 18 frames. The last i / steps is exactly 1, so the
        // way ends where the arc does and the next move can start there. The angle must be above
        // zero, or this divides zero by zero.
        constexpr float kLargestStep = 6;
        const VerifierUtil::qdvArcSweepCutInterpolator arc(start, angle, center, normal, height, 0);
        const float steps = std::ceil(angle / kLargestStep);
        Way way;
        for (float i = 0; i <= steps; ++i)
            way.push_back(arc.GetFrame(i / steps));
        return way;
    }

    std::uint32_t GetResult() const { return m_host.engine->GetVerificationResult(); }

private:
    MillingHost m_host;
};

void ExpectCollisions(std::uint32_t found, const PointStock::Collisions& collisions, int move)
{
    // Certain bits must all be found, and found bits must all be possible. A bit that is possible
    // but not certain may go either way.
    EXPECT_EQ(found & collisions.certain, collisions.certain) << "missed in move " << move;
    EXPECT_EQ(found & ~collisions.possible, 0) << "without contact in move " << move;
}

/// With a safety distance, that is checked in place of collisions.
void CompareCollisions(unsigned seed, float safetyDistance, bool usesMeshes)
{
    constexpr int kMoves = 150;
    constexpr int kMovesOfTool = 15;
    constexpr int kFirstDistanceBit = 4;
    RandomMoves random(seed);
    Machine machine(VerifierUtil::QDV_FM_DEXELBLOCK);
    PointStock points(VerifierUtil::QDV_FM_DEXELBLOCK);
    ToolParts parts;
    Frame start;
    for (int i = 0; i < kMoves; ++i)
    {
        if (i % kMovesOfTool == 0)
        {
            parts = random.PickTool();
            machine.SetTool(MakeTool(parts, usesMeshes), safetyDistance);
        }
        // The first move needs a place, as start is still empty. Later ones mostly go on from the
        // last end, even with a new tool.
        if (random.IsOneOf(3) || i == 0)
            start = random.PickPlace();
        const Point end = random.PickEnd(start);
        // Distance checks get no rapid moves, so the flute's bit is never expected among them.
        const bool isRapid = safetyDistance == 0 && random.IsOneOf(4);
        const Way way = machine.GoStraight(start, end, isRapid);
        // Distance results lie four bits higher; the shift brings them to the part numbers used by
        // PointStock and drops the collision bits below.
        ExpectCollisions(machine.GetResult() >> (safetyDistance > 0 ? kFirstDistanceBit : 0),
            points.Cut(way, parts, isRapid, safetyDistance), i);
        start = way.back();
    }
}

TEST(Collisions, AreThoseOfThePointsThatFillTheStock)
{
    // The shape of the tool draws no random numbers, so both rounds see the same tools and moves
    // for a seed.
    for (const bool usesMeshes : {false, true})
    {
        SCOPED_TRACE(usesMeshes ? "meshes" : "revolved parts");
        CompareCollisions(101, 0, usesMeshes);
        CompareCollisions(111, 2.8f, usesMeshes);
    }
}

/// Upright tools come from above, ramp and go round, also about level axes, so that they go down and up again.
void CompareRampsAndArcs(Model model, unsigned seed, bool usesMeshes)
{
    constexpr int kMoves = 30;
    constexpr int kMovesOfTool = 6;
    RandomMoves random(seed);
    Machine machine(model);
    PointStock points(model);
    ToolParts parts;
    Frame start;
    for (int i = 0; i < kMoves; ++i)
    {
        if (i % kMovesOfTool == 0)
        {
            parts = random.PickTool();
            machine.SetTool(MakeTool(parts, usesMeshes), 0);
            start = {{random.Pick(-10, 50), random.Pick(-10, 40), kStock.z + random.Pick(0.5f, 5)}, {}};
        }
        const auto go = [&]
        {
            if (random.IsOneOf(3))
                return machine.GoStraight(
                    start, {random.Pick(-10, 50), random.Pick(-10, 40), random.Pick(0, kStock.z + 5)}, false);
            const bool isLevel = random.IsOneOf(3);
            // A level arc keeps its center at the tool's height and may climb or sink as a helix.
            // Otherwise the normal is level and square to side: (10, 0, 5) gives (0, -10, 0), so
            // the circle stands upright.
            const Point side{random.Pick(-15, 15), random.Pick(-15, 15), isLevel ? 0 : random.Pick(-5, 15)};
            const Point normal = isLevel ? Point{0, 0, 1} : Cross(side, Point{0, 0, 1});
            return machine.GoRound(
                start, start.position + side, normal, random.Pick(30, 300), isLevel ? random.Pick(-15, 5) : 0);
        };
        const Way way = go();
        ExpectCollisions(machine.GetResult(), points.Cut(way, parts, false, 0), i);
        start = way.back();
    }
}

TEST(Collisions, AreThoseOfThePointsOnRampsAndArcs)
{
    CompareRampsAndArcs(VerifierUtil::QDV_FM_FIELD, 3, false);
    CompareRampsAndArcs(VerifierUtil::QDV_FM_FIELD, 100, true);
    CompareRampsAndArcs(VerifierUtil::QDV_FM_DEXELBLOCK, 4, false);
}
} // namespace
