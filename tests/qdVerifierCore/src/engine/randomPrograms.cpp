#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "settings/qdDebugSettings.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/meshing/CreateRevolvedMesh.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iomanip>
#include <limits>
#include <memory>
#include <numbers>
#include <optional>
#include <random>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

/// Cuts with random programs and judges the nails that are left against the outline of the tool and its way.
///
/// Half of the programs have round numbers, which often are equal, so their tools touch nails and walls exactly and
/// stand square to their way. A short time of this runs with the other tests. To look for more, let it go on with new
/// numbers:
///     engine_tests --gtest_filter='RandomPrograms.*' --gtest_shuffle --gtest_repeat=-1
namespace
{
using namespace Verifier;
using Point2 = cadcam::qdTPoint2d<double>;
using Vector = cadcam::qdTPoint3d<double>;
using Frame = MATH::Frame<float>;

constexpr double kSize = 16; ///< of the stock
constexpr double kTolerance = 0.1;

/// As it stands in a program.
std::string Print(double number)
{
    std::ostringstream text;
    text << std::setprecision(std::numeric_limits<float>::max_digits10) << number;
    return text.str();
}
std::string Print(const Point2& point)
{
    return '{' + Print(point.x) + ", " + Print(point.y) + '}';
}
std::string Print(const Vector& vector)
{
    return '{' + Print(vector.x) + ", " + Print(vector.y) + ", " + Print(vector.z) + '}';
}

class Dice
{
public:
    explicit Dice(unsigned seed) : m_random(seed), m_isRound(Throw(2) == 0) {}

    /// From 0 to below the count.
    int Throw(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }

    double Pick(double low, double high)
    {
        const double number = std::uniform_real_distribution(low, high)(m_random);
        return m_isRound ? std::round(number) : std::round(number * 1e3) / 1e3;
    }

    Vector PickPoint(double low, double high) { return {Pick(low, high), Pick(low, high), Pick(low, high)}; }

    /// Of any length above 0.
    Vector PickDirection()
    {
        const double reach = Throw(2) == 0 ? 1 : 4;
        const Vector direction = PickPoint(-reach, reach);
        return direction == Vector{} ? Vector{0, 0, 1} : direction;
    }

private:
    std::mt19937 m_random;
    bool m_isRound;
};

/// A mill without a shaft: its outline goes from the tip round to the axis again, with the distance from the axis in x
/// and the height in y. Or a wire.
class Mill
{
public:
    /// Without end when it has no length.
    static Mill Wire(double radius, double length)
    {
        Mill wire;
        wire.m_text = "Mill::Wire(" + Print(radius) + ", " + Print(length) + ')';
        wire.m_wireRadius = radius;
        wire.m_wireLength = length;
        return wire;
    }

    Mill& Line(const Point2& to)
    {
        m_text += ".Line(" + Print(to) + ')';
        return Add(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(m_end, to));
    }

    Mill& Arc(const Point2& center, const Point2& to, bool isClockwise)
    {
        m_text += ".Arc(" + Print(center) + ", " + Print(to) + (isClockwise ? ", true)" : ", false)");
        return Add(misc::MakeAutoPointer<cadcam::qd2dArc<double>>(center, m_end, to, isClockwise));
    }

    /// Lets a mesh stand for it, which is cut with in another way.
    Mill& AsMesh()
    {
        m_text += ".AsMesh()";
        m_isMesh = true;
        return *this;
    }

    const std::string& GetText() const { return m_text; }
    bool IsMesh() const { return m_isMesh; }
    bool IsWire() const { return m_wireRadius > 0; }
    double GetWireLength() const { return m_wireLength; }

    misc::qdAutoPointer<cadcam::qdGenericTool> Make() const
    {
        constexpr double kAccuracy = 0.01;
        constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
        GenericToolBuilder tool;
        if (IsWire())
            tool.Add(qdvToolElementType::Flute,
                cadcam::qdWireSolidDefinition<double>(2 * m_wireRadius, m_wireLength, kMetric, m_wireLength == 0), 0);
        else if (m_isMesh)
            tool.Add(qdvToolElementType::Flute,
                cadcam::qdMeshSolidDefinition<double>(
                    *cadcam::CreateRevolvedMesh(GetSolid().GetPolygon(kAccuracy), kAccuracy, kMetric)),
                0);
        else
            tool.Add(qdvToolElementType::Flute, GetSolid(), 0);
        return tool.Build();
    }

    /// Of a place from the mill, or how deep inside it is when negative. A wire may be shorter than it was.
    double GetDistance(const Point2& place, double shareOfWire) const
    {
        if (IsWire())
        {
            const double beside = place.x - m_wireRadius;
            if (m_wireLength == 0)
                return beside;
            const double beyond = std::max(-place.y, place.y - m_wireLength * shareOfWire);
            return std::min(beside, beyond) > 0 ? std::hypot(beside, beyond) : std::max(beside, beyond);
        }
        bool isInside = false;
        double nearest = 1e30;
        for (std::size_t i = 0; i + 1 < m_corners.size(); ++i)
        {
            const Point2 side = m_corners[i + 1] - m_corners[i];
            const Point2 toPlace = place - m_corners[i];
            isInside ^= (toPlace.y < 0) != (toPlace.y < side.y) && toPlace.x < side.x * toPlace.y / side.y;
            const double share = std::clamp(Dot(toPlace, side) / Dot(side, side), 0.0, 1.0);
            nearest = std::min(nearest, Length(toPlace - side * share));
        }
        return isInside ? -nearest : nearest;
    }

private:
    cadcam::qdRevolvedSolidDefinition<double> GetSolid() const
    {
        return {m_outline, measures::qdMeasurable::Units::Metric};
    }

    Mill& Add(const misc::qdAutoPointer<cadcam::qd2dGeometry<double>>& side)
    {
        m_end = side->GetEndPoint();
        m_outline.AddGeometry(side);
        constexpr double kAccuracy = 0.01;
        if (m_end.x == 0)
            m_corners = GetSolid().GetPolygon(kAccuracy).GetPoints();
        return *this;
    }

    std::string m_text = "Mill()";
    bool m_isMesh = false;
    double m_wireRadius = 0;
    double m_wireLength = 0;
    cadcam::qd2dContour<double> m_outline;
    Point2 m_end;
    std::vector<Point2> m_corners;
};

struct Spindle
{
    Vector place;
    Vector direction; ///< of length 1

    Vector GetArm(const Vector& point) const
    {
        const Vector toPoint = point - place;
        return toPoint - direction * Dot(toPoint, direction);
    }

    Vector Turn(const Vector& point, double angle) const
    {
        const Vector arm = GetArm(point);
        return point + arm * (std::cos(angle) - 1) + Cross(direction, arm) * std::sin(angle);
    }
};

/// What holds for several moves.
struct Setup
{
    std::shared_ptr<const Mill> tool;
    VerifierUtil::qdvToolBehavior behavior;
    std::string behaviorText;
    std::optional<Spindle> spindle; ///< turns the stock or the tool, so fast that all counts that the tool ever passes
    bool turnsStock = false;

    bool Adds() const { return behavior.Flute.AddMaterial; }
};

/// What the engine is told, and where the tool then goes.
struct Move
{
    struct Pose
    {
        Vector tip;
        Vector axis;
        double shareOfWire = 1; ///< which is shorter while it turns, because both ends go straight
    };

    std::shared_ptr<const Setup> setup;
    bool isRapid;
    std::string text;
    std::function<void(qdvEngine&, bool isBuffered)> cut;
    std::function<Pose(double)> getPose; ///< from time 0 to 1
    double length;                       ///< of either end's way at most
    double turn;                         ///< of the axis, if it went on as where it is fastest

    /// Whether the tool passes a place nearer than a distance, which is negative for a depth inside the tool.
    bool ComesNearer(const Vector& place, double distance) const
    {
        return ComesNearer(place, distance, {0.5, 0.5, 0, setup->spindle ? std::numbers::pi : 0});
    }

private:
    /// A stretch of the time and of the spindle's turn, by its middle and what it reaches to both sides.
    struct Part
    {
        double time;
        double halfTime;
        double angle;
        double halfAngle;
    };

    bool ComesNearer(const Vector& place, double distance, const Part& part) const
    {
        const std::optional<Spindle>& spindle = setup->spindle;
        const Pose pose = getPose(part.time);
        const Vector toPlace = (spindle ? spindle->Turn(place, part.angle) : place) - pose.tip;
        const double height = Dot(toPlace, pose.axis);
        const double reserve =
            setup->tool->GetDistance({Length(toPlace - pose.axis * height), height}, pose.shareOfWire) - distance;
        if (reserve < 0)
            return true;
        const double byTime = part.halfTime * (length + turn * (Length(toPlace) + part.halfTime * length));
        const double byAngle = spindle ? part.halfAngle * Length(spindle->GetArm(place)) : 0;
        constexpr double kSmallest = 0.02;
        if (byTime + byAngle <= std::max(reserve, kSmallest))
            return false;
        Part first = part;
        Part last = part;
        const auto halve = [&](double Part::*middle, double Part::*half)
        {
            first.*half = last.*half = part.*half / 2;
            first.*middle -= first.*half;
            last.*middle += last.*half;
        };
        byTime > byAngle ? halve(&Part::time, &Part::halfTime) : halve(&Part::angle, &Part::halfAngle);
        return ComesNearer(place, distance, first) || ComesNearer(place, distance, last);
    }
};

class Program
{
public:
    explicit Program(unsigned seed) : m_dice(seed)
    {
        using enum VerifierUtil::WorkpieceRepresentations;
        m_model = std::array{QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK}[m_dice.Throw(3)];
        m_precision = m_dice.Throw(2) == 0 ? 1 : 0.5;
        constexpr double kMargin = 0.143497; // of the outermost nails of boards, as a share of the precision
        m_border = m_model == QDV_FM_FIELD || m_dice.Throw(2) == 0 ? 0 : kMargin * m_precision;
        m_origin = std::array<Vector, 4>{Vector{}, {}, {1000, -500, 2000}, {-8, -8, -8}}[m_dice.Throw(4)];
        m_isBuffered = m_dice.Throw(2) == 0;
        m_isReloaded = !m_isBuffered && m_dice.Throw(3) == 0;
        m_isUndone = m_model != QDV_FM_FIELD && !m_isBuffered && m_dice.Throw(3) == 0;
        m_isChecked = m_dice.Throw(3) == 0;
        m_stockAxis = m_dice.Throw(3);
        const int toolCount = 1 + m_dice.Throw(2);
        for (int i = 0; i < toolCount; ++i)
        {
            m_tip = m_dice.PickPoint(0, kSize);
            m_axis = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();
            const std::shared_ptr<const Mill> tool = DrawTool();
            const std::shared_ptr<const Setup> setup = DrawSetup(tool);
            const std::shared_ptr<const Setup> adding = MakeSetup(tool, "adds", {.AddMaterial = true});
            const bool mayAdd = m_model != VerifierUtil::QDV_FM_FIELD && !setup->spindle && !tool->IsWire();
            for (int count = 1 + m_dice.Throw(4); count > 0; --count)
            {
                m_setup = mayAdd && m_dice.Throw(6) == 0 ? adding : setup;
                m_isRapid = !m_setup->Adds() && m_dice.Throw(6) == 0;
                AddMove();
            }
        }
    }

    /// Leaves out all moves that a fault doesn't need.
    void Shorten()
    {
        for (std::size_t i = m_moves.size(); i-- > 0;)
        {
            const Move move = m_moves[i];
            m_moves.erase(m_moves.begin() + i);
            if (FindFault().empty())
                m_moves.insert(m_moves.begin() + i, move);
        }
    }

    std::string GetText() const
    {
        constexpr const char* kModels[] = {"", "FIELD", "EXTFIELD", "DEXELBLOCK"};
        const std::string corners = Print(GetCorner(m_border)) + ", " + Print(GetCorner(kSize - m_border));
        std::ostringstream text;
        text << "engine.ForceDataModel(VerifierUtil::QDV_FM_" << kModels[m_model] << ");\n"
             << "engine.SetPrecision(" << m_precision << ");\n"
             << "engine.SetCuttingTolerance(" << kTolerance / 2 << ");\n"
             << "engine.SetStockCube(" << corners << ", " << corners << ");\n";
        if (m_stockAxis > 0)
            text << "engine.SetTurningRotaryAxis(VerifierUtil::"
                 << "XYZ"[m_stockAxis] << "_AXIS);\n";
        bool turnsStock = false;
        Run([&](const Setup& setup) { text << "engine.SetTool(" << setup.tool->GetText() << ".Make(), 0);\n"; },
            [&](const Setup& setup)
            {
                text << "engine.SetToolBehavior(" << setup.behaviorText << ", false);\n";
                if (std::exchange(turnsStock, setup.turnsStock) != setup.turnsStock)
                    text << "engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_O"
                         << (setup.turnsStock ? "N" : "FF") << ");\n";
            },
            [&](const Move& move)
            {
                text << (m_isUndone ? "cut, undone, and again: " : "") << (move.isRapid ? "rapid: " : "") << "engine."
                     << (m_isBuffered ? "Buffered" : "") << move.text
                     << (m_isReloaded ? "; // then saved and loaded\n" : ";\n");
            },
            [&] { text << "engine.SimulateBufferedCuts(results);\n"; });
        return text.str();
    }

    /// Tells where the nails or the reports are wrong, if they are.
    std::string FindFault() const
    {
        qdvRecordedEngine engine;
        const std::string reports = Simulate(engine, L"4");
        qdvRecordedEngine onOneThread;
        if (const std::string others = m_isBuffered ? Simulate(onOneThread, L"1") : reports; others != reports)
            return "reports that depend on the number of threads:\n" + reports + "with one:\n" + others;
        return m_model == VerifierUtil::QDV_FM_FIELD
                   ? FindFaultInField(dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField())
                   : FindFaultInBoards(dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()));
    }

private:
    /// Returns what the engine reports.
    std::string Simulate(qdvEngine& engine, const wchar_t* threads) const
    {
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        engine.ForceDataModel(m_model);
        engine.SetPrecision(static_cast<float>(m_precision));
        engine.SetCuttingTolerance(static_cast<float>(kTolerance / 2));
        const cadcam::qdTPoint3d<float> corner(GetCorner(m_border));
        const cadcam::qdTPoint3d<float> oppositeCorner(GetCorner(kSize - m_border));
        engine.SetStockCube(corner, oppositeCorner, corner, oppositeCorner);
        engine.SetTurningRotaryAxis(static_cast<VerifierUtil::TurningRotaryAxis>(m_stockAxis));
        std::ostringstream reports;
        Run([&](const Setup& setup) { engine.SetTool(setup.tool->Make(), 0); },
            [&](const Setup& setup)
            {
                engine.SetToolBehavior(setup.behavior, false);
                engine.SetTurningSpindleMode(
                    setup.turnsStock ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
            },
            [&](const Move& move)
            {
                engine.SetRapidMode(move.isRapid);
                if (m_isUndone)
                {
                    const misc::qdstring before = engine.CreateRestorePoint();
                    move.cut(engine, false);
                    engine.Restore(before);
                }
                move.cut(engine, m_isBuffered);
                if (m_isReloaded)
                    Reload(engine);
            },
            [&]
            {
                std::vector<VerifierUtil::VerificationResult> results;
                engine.SimulateBufferedCuts(results);
                for (const VerifierUtil::VerificationResult& result : results)
                    reports << result.collisionFlags << (result.removedMaterial ? " removes" : "")
                            << (result.addedMaterial ? " adds" : "") << (result.maybeCutting ? " may cut" : "")
                            << (result.maybeCollision ? " may collide" : "") << '\n';
            });
        engine.OnSimulationEnded();
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        reports << std::setprecision(5) << engine.GetCurrentStockVolume() << " are left\n";
        return reports.str();
    }

    static void Reload(qdvEngine& engine)
    {
        misc::qdMemoryIOStream stream;
        engine.SaveSimulation(stream, nullptr);
        std::string content = GetContent(stream);
        misc::qdMemoryIOStream saved;
        saved.Attach(content.data(), content.size());
        engine.LoadSimulation(saved, nullptr);
    }

    /// Calls what each move needs.
    template <class SetTool, class SetBehavior, class Cut, class Simulate>
    void Run(const SetTool& setTool, const SetBehavior& setBehavior, const Cut& cut, const Simulate& simulate) const
    {
        const Setup* last = nullptr;
        for (const Move& move : m_moves)
        {
            const Setup* const setup = move.setup.get();
            if (m_isBuffered && last && last != setup)
                simulate();
            if (!last || last->tool != setup->tool)
                setTool(*setup);
            if (last != setup)
                setBehavior(*setup);
            cut(move);
            last = setup;
        }
        if (m_isBuffered)
            simulate();
    }

    Vector GetCorner(double place) const { return m_origin + Vector{place, place, place}; }

    std::shared_ptr<const Mill> DrawTool()
    {
        if (m_model != VerifierUtil::QDV_FM_FIELD && m_dice.Throw(10) == 0)
            return std::make_shared<Mill>(Mill::Wire(m_dice.Pick(1, 3), m_dice.Throw(2) * m_dice.Pick(2, 20)));
        Mill mill = DrawMill();
        return std::make_shared<Mill>(m_dice.Throw(5) == 0 ? mill.AsMesh() : mill);
    }

    std::shared_ptr<Setup> MakeSetup(const std::shared_ptr<const Mill>& tool, std::string text,
        const VerifierUtil::qdvToolElementBehavior& ofFlute) const
    {
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = ofFlute;
        return std::make_shared<Setup>(tool, behavior, std::move(text));
    }

    std::shared_ptr<const Setup> DrawSetup(const std::shared_ptr<const Mill>& tool)
    {
        const auto setup = MakeSetup(
            tool, m_isChecked ? "cutsAndChecks" : "cuts", {.RemovesMaterial = true, .IsCollisionChecked = m_isChecked});
        if (m_model == VerifierUtil::QDV_FM_FIELD || tool->IsWire())
            return setup;
        switch (m_dice.Throw(8))
        {
        case 0:
            if (!IsStockAtSpindle())
                break;
            setup->spindle = GetStockSpindle();
            setup->turnsStock = true;
            break;
        case 1:
        {
            const Vector direction = m_dice.PickDirection();
            setup->spindle = {m_dice.PickPoint(0, kSize), cadcam::Normalized(direction)};
            const Vector place = m_origin + setup->spindle->place;
            const auto toArray = [](const Vector& vector) {
                return std::array{
                    static_cast<float>(vector.x), static_cast<float>(vector.y), static_cast<float>(vector.z)};
            };
            setup->behavior.EccentricMode = 1;
            setup->behavior.EccentricPosition = toArray(place);
            setup->behavior.EccentricDirection = toArray(direction);
            setup->behaviorText =
                "turnsAbout(" + Print(place) + ", " + Print(direction) + ", " + setup->behaviorText + ')';
            break;
        }
        }
        return setup;
    }

    bool IsStockAtSpindle() const { return m_origin.x <= 0; }
    Spindle GetStockSpindle() const
    {
        Spindle spindle{-m_origin, {}};
        spindle.direction[m_stockAxis] = 1;
        return spindle;
    }

    Mill DrawMill()
    {
        const double radius = m_dice.Pick(2, 4);
        const double height = 2 * radius + m_dice.Pick(1, 9);
        const double small = std::round(radius * 5) / 10;
        const Point2 top{0, height};
        switch (m_dice.Throw(9))
        {
        case 0: // end mill
            return Mill().Line({radius, 0}).Line({radius, height}).Line(top);
        case 1: // ball mill
            return Mill().Arc({0, radius}, {radius, radius}, false).Line({radius, height}).Line(top);
        case 2: // bull-nose mill
            return Mill()
                .Line({radius - small, 0})
                .Arc({radius - small, small}, {radius, small}, false)
                .Line({radius, height})
                .Line(top);
        case 3: // tapered mill
            return Mill().Line({small, 0}).Line({radius, height}).Line(top);
        case 4: // drill
            return Mill().Line({radius, small}).Line({radius, height}).Line(top);
        case 5: // dovetail cutter
            return Mill().Line({radius, 0}).Line({small, radius}).Line({small, height}).Line(top);
        case 6: // T-slot cutter with round rim
            return Mill()
                .Line({radius, 0})
                .Arc({radius, 1}, {radius, 2}, false)
                .Line({small, 2})
                .Line({small, height})
                .Line(top);
        case 7: // corner-rounding mill
            return Mill()
                .Line({small, 0})
                .Arc({small + 2, 0}, {small + 2, 2}, true)
                .Line({small + 2, height})
                .Line(top);
        default: // barrel mill
        {
            constexpr double kArc = 15;
            const double half = height / 2;
            return Mill()
                .Line({small, 0})
                .Arc({small - std::sqrt(kArc * kArc - half * half), half}, {small, height}, false)
                .Line(top);
        }
        }
    }

    std::string PrintFrame(const Vector& tip, const Vector& axis) const
    {
        return '{' + Print(m_origin + tip) + ", MATH::Quaternion<float>::FromDirection(" + Print(axis) + ")}";
    }
    Frame MakeFrame(const Vector& tip, const Vector& axis) const
    {
        using Point = cadcam::qdTPoint3d<float>;
        return {Point(m_origin + tip), MATH::Quaternion<float>::FromDirection(Point(axis))};
    }

    /// Of curves and of turns of the axis, which take long while something spins.
    int GetRarity() const { return m_setup->spindle ? 8 : 4; }

    void AddMove()
    {
        const bool canThread = m_model != VerifierUtil::QDV_FM_FIELD && IsStockAtSpindle() && !m_setup->spindle &&
                               !m_setup->tool->IsWire();
        if (canThread && m_dice.Throw(8) == 0)
            AddThread();
        else
            m_dice.Throw(GetRarity()) == 0 ? AddHelix() : AddLine();
    }

    /// Mostly goes on where the last move ended, often along the stock's sides, and sometimes turns the axis.
    void AddLine()
    {
        const Vector from = m_dice.Throw(5) == 0 ? m_dice.PickPoint(0, kSize) : m_tip;
        Vector to = from;
        switch (m_dice.Throw(4))
        {
        case 0: // along the axis, or nearly so
            to += m_axis * m_dice.Pick(-5, 5) + m_dice.PickDirection() * (m_dice.Throw(2) * 1e-5);
            break;
        case 1: // square to it
            to += Cross(m_axis, m_dice.PickDirection());
            break;
        default:
            for (int i = 0; i < 3; ++i)
                if (m_dice.Throw(3) != 0)
                    to[i] = m_dice.Pick(-3, kSize + 3);
            if (!m_setup->spindle && m_dice.Throw(12) == 0)
                to += Vector{to.x - from.x, to.y - from.y, 0} * 50; // far beyond the stock
        }
        const Vector first = m_axis;
        Vector last = m_dice.Throw(GetRarity()) == 0 ? m_dice.PickDirection() : first;
        const Vector a = cadcam::Normalized(first);
        Vector b = cadcam::Normalized(last);
        const auto getSpeed = [&] { return 2 * Length(b - a) / Length(b + a); };
        constexpr double kFastest = 3; // or the axis nearly flips over
        if (!(getSpeed() < kFastest))
            last = first, b = a;
        // Mills and wires go straight from one direction to the other, all else by equal angles.
        const bool isEven = m_setup->spindle || m_setup->tool->IsMesh();
        const double angle = std::atan2(Length(Cross(a, b)), Dot(a, b));
        constexpr double kSameAxis = 1e-6;
        const auto getPose = [=](double time) -> Move::Pose
        {
            const Vector axis = isEven && angle > kSameAxis
                                    ? a * std::sin((1 - time) * angle) + b * std::sin(time * angle)
                                    : a + (b - a) * time;
            return {from + (to - from) * time, cadcam::Normalized(axis), Length(axis)};
        };
        const Frame start = MakeFrame(from, first);
        const Frame end = MakeFrame(to, last);
        m_moves.push_back({m_setup, m_isRapid, "Cut(" + PrintFrame(from, first) + ", " + PrintFrame(to, last) + ')',
            [=](qdvEngine& engine, bool isBuffered)
            { isBuffered ? engine.BufferedCut(start, end) : void(engine.Cut(start, end)); },
            getPose, Length(to - from) + m_setup->tool->GetWireLength() * Length(b - a), getSpeed()});
        m_tip = to;
        m_axis = last;
    }

    void AddHelix()
    {
        const Vector normal = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();
        const Vector center = m_dice.PickPoint(0, kSize);
        const Vector up = cadcam::Normalized(normal);
        const Vector toTip = m_tip - center;
        const Vector radial = toTip - up * Dot(toTip, up);
        const double radius = Length(radial);
        if (radius < 0.1)
            return AddLine();
        const double sweep = m_dice.Pick(-8, 8) * 45;
        const double height = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(-5, 5);
        const double widening = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(0, 5);
        const auto getPose = [=, tip = m_tip, axis = cadcam::Normalized(m_axis)](double time) -> Move::Pose
        {
            const double angle = sweep * time * std::numbers::pi / 180;
            const Vector turned = radial * std::cos(angle) + Cross(up, radial) * std::sin(angle);
            return {tip - radial + turned * (1 + widening * time / radius) + up * (height * time), axis};
        };
        std::ostringstream text;
        text << "CircularSweepCut(" << PrintFrame(m_tip, m_axis) << ", " << sweep << ", " << Print(m_origin + center)
             << ", " << Print(normal) << ", " << height << ", " << widening << ')';
        const int pieces = m_dice.Throw(3) == 0 ? 1 + static_cast<int>(std::abs(sweep) / 2) : 0;
        if (pieces > 0)
            text << "; // as " << pieces << " straight cuts";
        using Point = cadcam::qdTPoint3d<float>;
        m_moves.push_back({m_setup, m_isRapid, text.str(),
            [=, origin = m_origin, start = MakeFrame(m_tip, m_axis)](qdvEngine& engine, bool isBuffered)
            {
                const auto getFrame = [&](double time) -> Frame {
                    return {Point(origin + getPose(time).tip), start.rotation};
                };
                for (int i = 0; i < pieces; ++i)
                {
                    const Frame from = getFrame(static_cast<double>(i) / pieces);
                    const Frame to = getFrame(static_cast<double>(i + 1) / pieces);
                    isBuffered ? engine.BufferedCut(from, to) : void(engine.Cut(from, to));
                }
                if (pieces > 0)
                    return;
                const auto call = [&](auto cut)
                {
                    (engine.*cut)(start, static_cast<float>(sweep), Point(origin + center), Point(normal),
                        static_cast<float>(height), static_cast<float>(widening));
                };
                isBuffered ? call(&qdvEngine::BufferedCircularSweepCut) : call(&qdvEngine::CircularSweepCut);
            },
            getPose, std::abs(sweep) * std::numbers::pi / 180 * (radius + widening) + std::abs(height) + widening, 0});
        m_tip = getPose(1).tip;
    }

    /// The tool goes straight while the stock turns.
    void AddThread()
    {
        const Spindle spindle = GetStockSpindle();
        const double sweep = m_dice.Pick(-8, 8) * std::numbers::pi / 4;
        const Vector way = m_dice.Throw(2) == 0 ? spindle.direction * m_dice.Pick(-9, 9) : m_dice.PickPoint(-5, 5);
        const auto getPose = [=, tip = m_tip, axis = cadcam::Normalized(m_axis)](double time) -> Move::Pose
        {
            const double angle = -sweep * time;
            const Vector stands = tip + way * time;
            return {spindle.Turn(stands, angle), spindle.Turn(stands + axis, angle) - spindle.Turn(stands, angle)};
        };
        const auto angle = static_cast<float>(sweep);
        const VerifierUtil::qdThreadMove move(MakeFrame(m_tip, m_axis), MakeFrame(m_tip + way, m_axis), 0, angle);
        const double radius = Length(spindle.GetArm(m_tip)) + Length(way);
        m_moves.push_back({m_setup, m_isRapid,
            "Move(VerifierUtil::qdThreadMove(" + PrintFrame(m_tip, m_axis) + ", " + PrintFrame(m_tip + way, m_axis) +
                ", 0, " + Print(angle) + "))",
            [=](qdvEngine& engine, bool isBuffered)
            { isBuffered ? engine.BufferMove(move) : void(engine.SimulateMove(move)); },
            getPose, Length(way) + std::abs(sweep) * radius, std::abs(sweep)});
        const Move::Pose end = getPose(1);
        m_tip = end.tip;
        m_axis = end.axis;
    }

    /// Whether there must be material at a place; nothing near a surface.
    std::optional<bool> FindMaterial(const Vector& place) const
    {
        const auto [low, high] = std::minmax({place.x, place.y, place.z});
        const double depth = std::min(low, kSize - high) - m_border;
        if (depth < kTolerance)
            return depth > -kTolerance ? std::nullopt : std::optional(false);
        std::optional<bool> isThere = true;
        for (const Move& move : m_moves)
        {
            if (isThere == move.setup->Adds() || !move.ComesNearer(place, kTolerance))
                continue;
            if (move.ComesNearer(place, -kTolerance))
                isThere = move.setup->Adds();
            else
                isThere.reset();
        }
        return isThere;
    }

    /// Looks at a nail whose points lie at rising heights, entry and exit in turn.
    std::string FindFaultInNail(Vector foot, int direction, const std::vector<double>& points) const
    {
        const auto tell = [&](const char* fault)
        { return fault + (" at " + Print(foot)) + " on a nail along " + "XYZ"[direction]; };
        double& height = foot[direction];
        for (const double point : points)
        {
            height = point;
            if (FindMaterial(foot))
                return tell("a surface where there should be none");
        }
        constexpr double kStep = 2.1;
        for (height = kStep / 2; height < kSize; height += kStep)
        {
            const auto above = std::ranges::upper_bound(points, height);
            const bool isThere = (above - points.begin()) % 2 == 1;
            if (FindMaterial(foot) == !isThere)
                return tell(isThere ? "material where there should be none" : "no material where there should be some");
        }
        return {};
    }

    std::string FindFaultInBoards(qdvExtFieldWorkpiece& stock) const
    {
        for (const qdvListSurface& board : stock.GetSurfaces())
        {
            const auto order = board.GetNailDirection().GetAxisOrder();
            // The outermost nails lie beside the stock.
            for (std::int32_t j = 1; j + 1 < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 1; i + 1 < board.GetFirstAxis().count; ++i)
                {
                    Vector foot;
                    foot[order[0]] = board.GetFirstAxis().GetCoordinate(i) - m_origin[order[0]];
                    foot[order[1]] = board.GetSecondAxis().GetCoordinate(j) - m_origin[order[1]];
                    std::vector<double> points;
                    for (const auto& point : board.GetNail(i, j))
                        points.push_back(point.height + board.GetBase() - m_origin[order[2]]);
                    if (const std::string fault = FindFaultInNail(foot, order[2], points); !fault.empty())
                        return fault;
                }
        }
        return {};
    }

    /// What is above a tool goes, too.
    std::string FindFaultInField(const qdvHeightField2d& field) const
    {
        for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
            for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
            {
                Vector place{
                    field.GetAxisX().GetCoordinate(i) - m_origin.x, field.GetAxisY().GetCoordinate(j) - m_origin.y, 0};
                const double top = std::max<double>(field.GetHeight(field.GetIndex(i, j)), 0);
                const auto isCut = [&](double height, double distance)
                {
                    place.z = height;
                    return std::ranges::any_of(
                        m_moves, [&](const Move& move) { return move.ComesNearer(place, distance); });
                };
                constexpr double kStep = 0.5;
                constexpr double kLowest = -1e4;
                bool isTouched = top == kSize;
                for (double height = top, step = kStep; !isTouched && height >= (top > 0 ? top : kLowest);
                     height -= step, step *= 1.02)
                    isTouched = isCut(height, top > 0 ? kTolerance : step);
                if (!isTouched)
                    return "a cut that no tool made, to " + Print(place);
                for (double height = top - kTolerance; height > 0; height -= kStep)
                    if (isCut(height, -kTolerance))
                        return "material that a tool has cut, at " + Print(place);
            }
        return {};
    }

    Dice m_dice;
    VerifierUtil::WorkpieceRepresentations m_model;
    double m_precision;
    Vector m_origin; ///< all places count from it
    double m_border; ///< of the stock, so that all nails stand at whole numbers
    bool m_isBuffered;
    bool m_isReloaded; ///< the simulation is saved and loaded after each move
    bool m_isUndone;   ///< each move is made, undone and made again
    bool m_isChecked;  ///< for collisions, so that cuts are delayed
    int m_stockAxis;   ///< about which the stock turns, if it does
    bool m_isRapid = false;
    std::shared_ptr<const Setup> m_setup;
    Vector m_tip; ///< where the last move ended
    Vector m_axis;
    std::vector<Move> m_moves;
};

TEST(RandomPrograms, LeaveTheStockWhereNoToolWas)
{
    constexpr unsigned kCount = 40;
    const int seedOfRun = testing::UnitTest::GetInstance()->random_seed(); // another one each time
    const unsigned first = (GTEST_FLAG_GET(shuffle) ? seedOfRun : GTEST_FLAG_GET(random_seed)) * kCount;
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        Program program(seed);
        if (program.FindFault().empty())
            continue;
        program.Shorten();
        ADD_FAILURE() << program.FindFault() << " after\n" << program.GetText();
    }
}

/// The mill leaves the nail just where one piece of the helix ends.
TEST(HeightField, LosesWhatAMillTouchesLastBetweenTwoPieces)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(1);
    engine.SetCuttingTolerance(0.05f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Line({3, 0}).Line({3, 8}).Line({0, 8}).Make(), 0);
    engine.CircularSweepCut({{0, 11, 10}, {}}, -270, {2, 9, 11}, {0, 0, 1}, -3, 0);
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    EXPECT_LT(field.GetHeight(field.GetIndex(0, 4)), 10);
}

/// The arc comes only to some threads' rows. All must begin the next way where it ended, to the last digit.
TEST(HeightField, LosesWhatAMillJustTouchesAfterAnArcWhateverTheNumberOfThreads)
{
    const auto getVolume = [](const wchar_t* threads)
    {
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
        engine.SetPrecision(1);
        engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
        engine.SetTool(Mill().Line({1, 0}).Arc({3, 0}, {3, 2}, true).Line({3, 7}).Line({0, 7}).Make(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = {.RemovesMaterial = true, .IsCollisionChecked = true};
        engine.SetToolBehavior(behavior, false);
        engine.BufferedCircularSweepCut({{-3, 5, -2}, {}}, -270, {0, -7, -2}, {0, 0, 1}, 0, 4);
        engine.BufferedCut({{-15.88057f, -10.9701425f, -2}, {}}, {{-10, -6, -2}, {}});
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        engine.OnSimulationEnded();
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        return engine.GetCurrentStockVolume();
    };
    EXPECT_EQ(getVolume(L"4"), getVolume(L"1"));
}

TEST(HeightField, KeepsWhatLiesBeyondABallMillThatPointsDown)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetPrecision(0.5f);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Arc({0, 2}, {2, 2}, false).Line({2, 10}).Line({0, 10}).Make(), 0);
    const auto downwards = MATH::Quaternion<float>::FromDirection({1, 0, -1});
    engine.Cut({{3, 4, 2}, downwards}, {{1, 10, 2}, downwards}); // 8.5 ahead the mill ends
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    const auto getHeight = [&field](int x, int y) { return field.GetHeight(field.GetIndex(2 * x, 2 * y)); };
    EXPECT_LE(getHeight(9, 10), 0);
    EXPECT_EQ(getHeight(11, 10), 16);
}

/// Whoever looks for the move that spoilt a surface must find the rapid one, not the next that comes by.
TEST(HeightField, TellsThatARapidMoveHasCutIt)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    engine.SetTool(Mill().Arc({0, 3.2}, {3.2, 3.2}, false).Line({3.2, 10}).Line({0, 10}).Make(), 0);
    engine.SetRapidMode(true);
    engine.Cut({{-4, 8, 10}, {}}, {{20, 10, 9}, {}});
    engine.SetRapidMode(false);
    engine.Cut({{20, 10, 9}, {}}, {{-4, 8, 10}, {}});
    engine.OnSimulationEnded();
    const qdvHeightField2d& field = dynamic_cast<qdvFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetHeightField();
    for (std::size_t i = 0; i < field.GetNailCount(); ++i)
        EXPECT_EQ(field.GetNail(i).data.GetMove(), field.GetHeight(i) < 16 ? 0 : -1);
}

/// The tool leaves the axis so slowly that a little rounding of what it sweeps would keep a long pin there.
TEST(Turning, LeavesNoPinOnTheAxis)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(0.5f);
    engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
    engine.SetTool(Mill().Line({1.5, 0}).Arc({1.5, 1.5}, {3, 1.5}, false).Line({3, 12}).Line({0, 12}).Make(), 0);
    engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.CircularSweepCut(
        {{4, 7, 6}, MATH::Quaternion<float>::FromDirection({0, 1, -1})}, 270, {5, 0, 0}, {0, 0, 1}, -1, 0);
    engine.OnSimulationEnded();
    const auto getTop = [&engine](float x)
    {
        const qdvListSurface& board =
            dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetSurfaces().front();
        return board
            .GetNail(SI::FindNearestLine(board.GetFirstAxis(), x), SI::FindNearestLine(board.GetSecondAxis(), 0))[2]
            .height;
    };
    EXPECT_NEAR(getTop(0), getTop(0.5f), 0.3);
}

/// Where one facet ends and the next begins, just beside the nail, a crack between them would keep a splinter.
TEST(TurningTool, LeavesNoSplinterBetweenTwoFacets)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {}, {});
    engine.SetTool(Mill().Arc({0, 2}, {2, 2}, false).Line({2, 8}).Line({0, 8}).AsMesh().Make(), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.RemovesMaterial = true;
    behavior.EccentricMode = 1;
    behavior.EccentricPosition = {2, 7, 3};
    behavior.EccentricDirection = {-3, -1, 0};
    engine.SetToolBehavior(behavior, false);
    engine.Cut({{4, 5, -4}, {}}, {{8, 5, -4}, {}});
    engine.OnSimulationEnded();
    const qdvListSurface& board =
        dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetSurfaces().front();
    const auto nail = board.GetNail(
        SI::FindNearestLine(board.GetFirstAxis(), 2.036f), SI::FindNearestLine(board.GetSecondAxis(), 6.108f));
    ASSERT_EQ(nail.size(), 4u);
    EXPECT_NEAR(nail[3].height - nail[2].height, 1.75, 0.05); // of what is left around the spindle
}

/// A leaning mill cuts a hole whose walls run nearly along the axis of the stock where they reach it.
TEST(TurningStock, KeepsNoSplintersOnItsAxis)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(0.5);
    constexpr float kBorder = 7.9282515f; // so that a nail stands on the axis
    const cadcam::qdTPoint3d<float> corner{kBorder, kBorder, kBorder};
    engine.SetStockCube(-corner, corner, -corner, corner);
    engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    engine.SetTool(Mill().Line({2, 0}).Arc({4, 0}, {4, 2}, true).Line({4, 16}).Line({0, 16}).Make(), 0);
    const MATH::Frame<float> place{{-1, 4, 0}, MATH::Quaternion<float>::FromDirection({2, -4, 3})};
    engine.Cut(place, place);
    const qdvListSurface& board = dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetSurface(1);
    const std::int32_t middle = board.GetFirstAxis().count / 2;
    ASSERT_NEAR(board.GetFirstAxis().GetCoordinate(middle), 0, 1e-5);
    EXPECT_EQ(board.GetNail(middle, middle).size(), 4u);
}

/// The first row beside a level mill's shoulder may lie just beyond it; the others must not follow its example.
TEST(UprightNails, LoseAllThatALevelMillTakes)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    constexpr float kBorder = 0.1435f; // so that nails stand at whole numbers
    const cadcam::qdTPoint3d<float> corner{kBorder, kBorder - 500, kBorder};
    const cadcam::qdTPoint3d<float> opposite{16 - kBorder, -484 - kBorder, 16 - kBorder};
    engine.SetStockCube(corner, opposite, corner, opposite);
    engine.SetTool(Mill().Line({1, 0}).Arc({3, 0}, {3, 2}, true).Line({3, 10}).Line({0, 10}).Make(), 0);
    const auto level = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    engine.Cut({{14, -485, 9}, level}, {{15, -485, 9}, level}); // the shoulder is at -487
    engine.OnSimulationEnded();
    const qdvListSurface& board =
        dynamic_cast<qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetSurfaces().front();
    const auto column = SI::FindNearestLine(board.GetFirstAxis(), 14);
    for (const float y : {-494.0f, -491.0f, -488.0f})
        EXPECT_EQ(board.GetNail(column, SI::FindNearestLine(board.GetSecondAxis(), y)).size(), 4u) << y;
}
} // namespace
