#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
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
#include <span>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

/// Cuts with random programs and judges the nails that are left against the outline of the tool and its way. What the
/// last move reports is judged, too: each part of the tool against what stood in its way, by when it came there.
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
constexpr double kStep = 0.5; ///< along nails
constexpr double kFarBelow = -2 * kSize;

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

/// The parts of a tool, as reports of collisions have them.
using Parts = std::uint32_t;
constexpr Parts kFlute = VerifierUtil::VerificationResult::FluteCollision;
constexpr Parts kShaft = VerifierUtil::VerificationResult::ShaftCollision;
constexpr Parts kArbor = VerifierUtil::VerificationResult::ArborCollision;
constexpr Parts kHolder = VerifierUtil::VerificationResult::HolderCollision;
constexpr int kToProximity = 4; ///< from the bit of a collision
constexpr double kSafetyDistance = 1.5;

/// A mill: the outline of its flute goes from the tip round to the axis again, with the distance from the axis in x and
/// the height in y. Its other parts are cylinders, one on top of the other. Or a wire.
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

    Mill& Top(Parts part, double radius, double length)
    {
        m_text += ".Top(" + Print(part) + ", " + Print(radius) + ", " + Print(length) + ')';
        const double bottom = m_tops.empty() ? m_end.y : m_tops.back().top;
        m_tops.push_back({part, radius, bottom, bottom + length});
        return *this;
    }

    /// Lets a mesh stand for its flute, which is cut with in another way.
    Mill& AsMesh()
    {
        m_text += ".AsMesh()";
        m_isMesh = true;
        return *this;
    }

    const std::string& GetText() const { return m_text; }
    bool IsMesh() const { return m_isMesh; }
    bool HasTops() const { return !m_tops.empty(); }
    bool IsWire() const { return m_wireRadius > 0; }
    double GetWireLength() const { return m_wireLength; }

    misc::qdAutoPointer<cadcam::qdGenericTool> Make() const
    {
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
        for (const Cylinder& part : m_tops)
            tool.Add(FromIndex(std::countr_zero(part.part)), part.radius, part.bottom, part.top);
        return tool.Build();
    }

    /// Of the flute alone.
    misc::qdAutoPointer<cadcam::qdTMesh<float>> MakeMesh(const Frame& place) const
    {
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(kMetric);
        mesh->Assign(*cadcam::CreateRevolvedMesh(GetSolid().GetPolygon(kAccuracy), kAccuracy, kMetric));
        for (auto& point : mesh->GetPoints())
            point = place.Transform(point);
        return mesh;
    }

    /// Of a place from some parts, or how deep inside one it is when negative. A wire may be shorter than it was.
    double GetDistance(const Point2& place, Parts parts, double shareOfWire = 1) const
    {
        double nearest = parts & kFlute ? GetDistanceFromFlute(place, shareOfWire) : 1e30;
        for (const Cylinder& part : m_tops)
            if (parts & part.part)
                nearest = std::min(nearest, part.GetDistance(place));
        return nearest;
    }

private:
    static constexpr double kAccuracy = 0.01;
    static constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

    struct Cylinder
    {
        Parts part;
        double radius;
        double bottom;
        double top;

        double GetDistance(const Point2& place) const
        {
            const double beside = place.x - radius;
            const double beyond = std::max(bottom - place.y, place.y - top);
            return std::min(beside, beyond) > 0 ? std::hypot(beside, beyond) : std::max(beside, beyond);
        }
    };

    double GetDistanceFromFlute(const Point2& place, double shareOfWire) const
    {
        if (IsWire())
            return m_wireLength == 0 ? place.x - m_wireRadius
                                     : Cylinder{kFlute, m_wireRadius, 0, m_wireLength * shareOfWire}.GetDistance(place);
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

    cadcam::qdRevolvedSolidDefinition<double> GetSolid() const { return {m_outline, kMetric}; }

    Mill& Add(const misc::qdAutoPointer<cadcam::qd2dGeometry<double>>& side)
    {
        m_end = side->GetEndPoint();
        m_outline.AddGeometry(side);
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
    std::vector<Cylinder> m_tops;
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

/// The changing parts remove material, or add it. What is checked is told as reports tell it.
VerifierUtil::qdvToolBehavior MakeBehavior(Parts changing, Parts checked, bool adds)
{
    VerifierUtil::qdvToolBehavior behavior;
    Parts part = kFlute;
    for (auto* const ofPart : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
    {
        ofPart->RemovesMaterial = !adds && changing & part;
        ofPart->AddMaterial = adds && changing & part;
        ofPart->IsCollisionChecked = checked & part;
        ofPart->IsSafetyDistanceChecked = checked & part << kToProximity;
        part <<= 1;
    }
    return behavior;
}

/// What holds for several moves.
struct Setup
{
    std::shared_ptr<const Mill> tool;
    Parts changing;
    Parts checked;
    bool adds = false;
    std::optional<Spindle> spindle; ///< turns the stock or the tool, so fast that all counts that the tool ever passes
    bool turnsStock = false;

    /// With the spindle of a tool that turns in the stock.
    VerifierUtil::qdvToolBehavior GetBehavior(const Vector& origin) const
    {
        VerifierUtil::qdvToolBehavior behavior = MakeBehavior(changing, checked, adds);
        if (!spindle || turnsStock)
            return behavior;
        const auto toArray = [](const Vector& vector) {
            return std::array{static_cast<float>(vector.x), static_cast<float>(vector.y), static_cast<float>(vector.z)};
        };
        behavior.EccentricMode = 1;
        behavior.EccentricPosition = toArray(origin + spindle->place);
        behavior.EccentricDirection = toArray(spindle->direction);
        return behavior;
    }

    std::string GetText(const Vector& origin) const
    {
        const std::string text =
            "MakeBehavior(" + Print(changing) + ", " + Print(checked) + (adds ? ", true)" : ", false)");
        return !spindle || turnsStock ? text
                                      : "turnsAbout(" + Print(origin + spindle->place) + ", " +
                                            Print(spindle->direction) + ", " + text + ')';
    }
};

/// What the engine is told, and where the tool then goes.
struct Move
{
    struct Pose
    {
        Vector tip;
        Vector axis;
        double shareOfWire = 1; ///< which is shorter while it turns, because both ends go straight

        /// Away from the axis, and along it.
        Point2 Locate(const Vector& place) const
        {
            const Vector toPlace = place - tip;
            const double height = Dot(toPlace, axis);
            return {Length(toPlace - axis * height), height};
        }
    };

    std::shared_ptr<const Setup> setup;
    bool isRapid;
    std::string text;
    std::vector<std::shared_ptr<const VerifierUtil::qdMove>> steps;
    std::function<Pose(double)> getPose;      ///< from time 0 to 1
    double length;                            ///< of either end's way at most
    double turn;                              ///< of the axis, if it went on as where it is fastest
    std::function<void(qdvEngine&)> change{}; ///< in place of steps

    /// Whether some parts pass a place nearer than a distance, which is negative for a depth inside them.
    bool ComesNearer(const Vector& place, double distance, Parts parts, double until = 1) const
    {
        return ComesNearer(place, distance, parts, {until / 2, until / 2, 0, setup->spindle ? std::numbers::pi : 0});
    }
    bool ComesNearer(const Vector& place, double distance) const
    {
        return ComesNearer(place, distance, setup->changing);
    }

    /// When a part comes so near first, if it does.
    std::optional<double> FindTime(const Vector& place, double distance, Parts part) const
    {
        if (!ComesNearer(place, distance, part))
            return std::nullopt;
        double before = 0;
        double after = 1;
        for (int i = 0; i < 16; ++i)
        {
            const double middle = (before + after) / 2;
            (ComesNearer(place, distance, part, middle) ? after : before) = middle;
        }
        return after;
    }

private:
    /// A stretch of the time and of the spindle's turn, by its middle and what it reaches to both sides.
    struct Stretch
    {
        double time;
        double halfTime;
        double angle;
        double halfAngle;
    };

    bool ComesNearer(const Vector& place, double distance, Parts parts, const Stretch& stretch) const
    {
        const std::optional<Spindle>& spindle = setup->spindle;
        const Pose pose = getPose(stretch.time);
        const Point2 located = pose.Locate(spindle ? spindle->Turn(place, stretch.angle) : place);
        const double reserve = setup->tool->GetDistance(located, parts, pose.shareOfWire) - distance;
        if (reserve < 0)
            return true;
        const double byTime = stretch.halfTime * (length + turn * (Length(located) + stretch.halfTime * length));
        const double byAngle = spindle ? stretch.halfAngle * Length(spindle->GetArm(place)) : 0;
        constexpr double kSmallest = 0.02;
        if (byTime + byAngle <= std::max(reserve, kSmallest))
            return false;
        Stretch first = stretch;
        Stretch last = stretch;
        const auto halve = [&](double Stretch::*middle, double Stretch::*half)
        {
            first.*half = last.*half = stretch.*half / 2;
            first.*middle -= first.*half;
            last.*middle += last.*half;
        };
        byTime > byAngle ? halve(&Stretch::time, &Stretch::halfTime) : halve(&Stretch::angle, &Stretch::halfAngle);
        return ComesNearer(place, distance, parts, first) || ComesNearer(place, distance, parts, last);
    }
};

/// What hosts do between moves. It must leave the stock as it is.
enum class Pause
{
    None,
    Undo, ///< the move and another one, and make it again
    Reload,
    Repeat, ///< all moves, with a new precision
    Zoom,
    Count
};
constexpr const char* kPauses[] = {"", "each undone with another one and made again", "then saved and loaded",
    "then simulated again with another precision", "then zoomed to a part"};

/// What hosts may have switched on.
struct Switch
{
    const char* text;
    void (*set)(qdvEngine&);
};
constexpr Switch kSwitches[] = {
    {"SetNoCutHistory(true)", [](qdvEngine& engine) { engine.SetNoCutHistory(true); }},
    {"ForceCorrectMaterialRemovalFlag(true)", [](qdvEngine& engine) { engine.ForceCorrectMaterialRemovalFlag(true); }},
    {"EnableVolumeTracking(true)", [](qdvEngine& engine) { engine.EnableVolumeTracking(true); }},
};

class Program
{
public:
    explicit Program(unsigned seed) : m_dice(seed)
    {
        using enum VerifierUtil::WorkpieceRepresentations;
        m_model = std::array{QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK}[m_dice.Throw(3)];
        m_precision = std::array{1.0, 1.0, 1.0, 0.5, 0.5, 0.5, 0.2}[m_dice.Throw(7)];
        constexpr double kMargin = 0.143497; // of the outermost nails of boards, as a share of the precision
        m_border = m_model == QDV_FM_FIELD || m_dice.Throw(2) == 0 ? 0 : kMargin * m_precision;
        m_origin = std::array<Vector, 4>{Vector{}, {}, {1000, -500, 2000}, {-8, -8, -8}}[m_dice.Throw(4)];
        m_isBuffered = m_dice.Throw(2) == 0;
        m_pause = m_dice.Throw(2) == 0 ? Pause::None : static_cast<Pause>(m_dice.Throw(static_cast<int>(Pause::Count)));
        if (m_pause == Pause::Undo && (m_isBuffered || m_model == QDV_FM_FIELD))
            m_pause = Pause::None;
        const bool needsHistory = m_pause != Pause::None && m_pause != Pause::Reload;
        for (const Switch& option : std::span(kSwitches).subspan(needsHistory))
            if (m_dice.Throw(3) == 0)
                m_switches.push_back(&option);
        m_hasMagazine = m_dice.Throw(3) == 0;
        m_stockAxis = m_dice.Throw(3);
        if (m_model != QDV_FM_FIELD && m_dice.Throw(4) == 0)
            DrawBlank();
        std::vector<std::shared_ptr<const Setup>> setups;
        for (int count = 1 + m_dice.Throw(2); count > 0; --count)
            setups.push_back(DrawSetup(DrawTool()));
        for (int count = 1 + m_dice.Throw(7); count > 0; --count)
        {
            if (m_moves.empty() || m_dice.Throw(4) == 0)
            {
                m_setup = setups[m_dice.Throw(static_cast<int>(setups.size()))];
                m_tip = m_dice.PickPoint(0, kSize);
                m_axis = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();
            }
            if (m_pause != Pause::Repeat && m_dice.Throw(10) == 0)
                AddBoolean();
            const std::shared_ptr<const Setup> setup = m_setup;
            const bool mayAdd = m_model != QDV_FM_FIELD && !setup->spindle && !setup->tool->IsWire();
            if (mayAdd && m_dice.Throw(6) == 0)
                m_setup = std::make_shared<Setup>(setup->tool, setup->changing, 0, true);
            m_isRapid = !m_setup->adds && m_dice.Throw(6) == 0;
            AddMove();
            m_setup = setup;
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
             << "engine.SetSafetyDistance(" << kSafetyDistance << ");\n"
             << "engine." << (m_blank ? m_blankText : "SetStockCube(" + corners + ", ") << corners << ");\n";
        for (const Switch* option : m_switches)
            text << "engine." << option->text << ";\n";
        if (m_stockAxis > 0)
            text << "engine.SetTurningRotaryAxis(VerifierUtil::"
                 << "XYZ"[m_stockAxis] << "_AXIS);\n";
        if (m_hasMagazine)
            text << "// SetTools with all tools, then SetCurrentCutTool in place of SetTool\n";
        bool turnsStock = false;
        Run([&](const Setup& setup) { text << "engine.SetTool(" << setup.tool->GetText() << ".Make(), 0);\n"; },
            [&](const Setup& setup)
            {
                text << "engine.SetToolBehavior(" << setup.GetText(m_origin) << ", false);\n";
                if (std::exchange(turnsStock, setup.turnsStock) != setup.turnsStock)
                    text << "engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_O"
                         << (setup.turnsStock ? "N" : "FF") << ");\n";
            },
            [&](const Move& move)
            {
                text << (move.isRapid ? "rapid: " : "") << "engine." << (m_isBuffered && !move.change ? "Buffered" : "")
                     << move.text << ";\n";
            },
            [&]
            {
                text << (m_isBuffered ? "engine.SimulateBufferedCuts(results);" : "") << " // "
                     << kPauses[static_cast<int>(m_pause)] << '\n';
            });
        return text.str();
    }

    /// Tells where the nails or the reports are wrong, if they are.
    std::string FindFault() const
    {
        if (m_moves.empty())
            return {};
        qdvRecordedEngine engine;
        const Reports reports = Simulate(engine, L"4");
        qdvRecordedEngine onOneThread;
        if (const Reports others = m_isBuffered ? Simulate(onOneThread, L"1") : reports; others.text != reports.text)
            return "reports that depend on the number of threads:\n" + reports.text + "with one:\n" + others.text;
        if (const std::string fault = FindFaultInReport(reports.last, reports.precision); !fault.empty())
            return fault;
        const std::vector<Nail> nails = ReadNails(engine);
        const std::string fault =
            m_model == VerifierUtil::QDV_FM_FIELD ? FindFaultInField(nails) : FindFaultInBoards(nails);
        return fault.empty() ? FindFaultInChunks(engine, nails) : fault;
    }

private:
    struct Reports
    {
        std::string text;
        VerifierUtil::VerificationResult last; ///< of the last move
        double precision;                      ///< that it found
    };

    Reports Simulate(qdvEngine& engine, const wchar_t* threads) const
    {
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
        engine.ForceDataModel(m_model);
        engine.SetPrecision(static_cast<float>(m_precision));
        engine.SetCuttingTolerance(static_cast<float>(kTolerance / 2));
        engine.SetSafetyDistance(static_cast<float>(kSafetyDistance));
        const cadcam::qdTPoint3d<float> corner(GetCorner(m_border));
        const cadcam::qdTPoint3d<float> oppositeCorner(GetCorner(kSize - m_border));
        if (m_blank)
            m_setBlank(engine, corner, oppositeCorner);
        else
            engine.SetStockCube(corner, oppositeCorner, corner, oppositeCorner);
        engine.SetTurningRotaryAxis(static_cast<VerifierUtil::TurningRotaryAxis>(m_stockAxis));
        for (const Switch* option : m_switches)
            option->set(engine);
        std::vector<const Mill*> magazine;
        std::vector<VerifierUtil::qdSetToolParameters> tools;
        for (const Move& move : m_moves)
            if (const Mill* const tool = move.setup->tool.get(); std::ranges::find(magazine, tool) == magazine.end())
            {
                magazine.push_back(tool);
                tools.push_back({tool->Make()});
            }
        if (m_hasMagazine)
            engine.SetTools(tools);
        std::ptrdiff_t selected = 0;
        std::size_t steps = 0;
        double precision = m_precision;
        std::ostringstream text;
        VerifierUtil::VerificationResult last;
        Run(
            [&](const Setup& setup)
            {
                selected = std::ranges::find(magazine, setup.tool.get()) - magazine.begin();
                m_hasMagazine ? engine.SetCurrentCutTool(selected) : engine.SetTool(tools[selected].tool, 0);
            },
            [&](const Setup& setup)
            {
                engine.SetToolBehavior(setup.GetBehavior(m_origin), m_hasMagazine);
                engine.SetTurningSpindleMode(
                    setup.turnsStock ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
            },
            [&](const Move& move)
            {
                engine.SetRapidMode(move.isRapid);
                steps = move.steps.size();
                const auto make = [&](const Move& made)
                {
                    last = {};
                    if (made.change)
                        made.change(engine);
                    for (const auto& step : made.steps)
                        if (m_isBuffered)
                            engine.BufferMove(*step);
                        else
                        {
                            engine.SimulateMove(*step);
                            VerifierUtil::VerificationResult result;
                            engine.GetVerificationResult(result);
                            AddReport(result, last);
                        }
                };
                if (m_pause == Pause::Undo)
                {
                    const misc::qdstring before = engine.CreateRestorePoint();
                    make(move);
                    make(m_moves.front());
                    engine.Restore(before);
                }
                make(move);
            },
            [&]
            {
                if (m_isBuffered)
                {
                    std::vector<VerifierUtil::VerificationResult> results;
                    engine.SimulateBufferedCuts(results);
                    for (const VerifierUtil::VerificationResult& result : results)
                        text << result.collisionFlags << (result.addedMaterial ? " adds" : "")
                             << (result.maybeCollision ? " may collide" : "") << '\n';
                    for (const auto& result : std::span(results).last(steps))
                        AddReport(result, last);
                }
                precision = engine.GetPrecision();
                Rest(engine);
                if (m_hasMagazine)
                    engine.SetCurrentCutTool(selected); // a saved simulation begins with the first one
            });
        engine.OnSimulationEnded();
        qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
        text << std::setprecision(5) << engine.GetCurrentStockVolume() << " are left\n";
        return {text.str(), last, precision};
    }

    static void AddReport(const VerifierUtil::VerificationResult& result, VerifierUtil::VerificationResult& sum)
    {
        sum.collisionFlags |= result.collisionFlags;
        sum.maybeCollision |= result.maybeCollision;
    }

    void Rest(qdvEngine& engine) const
    {
        using Point = cadcam::qdTPoint3d<float>;
        switch (m_pause)
        {
        case Pause::Reload:
            return Reload(engine);
        case Pause::Repeat:
            engine.SetPrecision(static_cast<float>(1.5 - engine.GetPrecision()));
            return engine.ResimulateStock();
        case Pause::Zoom:
            engine.DecreaseZoom();
            return engine.IncreaseZoomToBB(Point(GetCorner(kSize / 4)), Point(GetCorner(kSize / 2)));
        default:
            return;
        }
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
            if (last && (!m_isBuffered || last != setup))
                simulate();
            if (!last || last->tool != setup->tool)
                setTool(*setup);
            if (last != setup)
                setBehavior(*setup);
            cut(move);
            last = setup;
        }
        if (last)
            simulate();
    }

    Vector GetCorner(double place) const { return m_origin + Vector{place, place, place}; }

    std::shared_ptr<const Mill> DrawTool()
    {
        if (m_model != VerifierUtil::QDV_FM_FIELD && m_dice.Throw(10) == 0)
            return std::make_shared<Mill>(Mill::Wire(m_dice.Pick(1, 3), m_dice.Throw(2) * m_dice.Pick(2, 20)));
        Mill mill = DrawMill();
        if (m_dice.Throw(2) == 0)
            mill.Top(kShaft, m_dice.Pick(1, 4), m_dice.Pick(1, 20))
                .Top(kArbor, m_dice.Pick(2, 6), m_dice.Pick(1, 9))
                .Top(kHolder, m_dice.Pick(4, 10), m_dice.Pick(5, 20));
        return std::make_shared<Mill>(m_dice.Throw(5) == 0 ? mill.AsMesh() : mill);
    }

    /// Mostly the flute cuts and the rest is checked.
    std::shared_ptr<const Setup> DrawSetup(const std::shared_ptr<const Mill>& tool)
    {
        constexpr Parts kAll = kFlute | kShaft | kArbor | kHolder;
        const Parts changing = m_dice.Throw(4) == 0 ? kFlute | m_dice.Throw(kAll + 1) : kFlute;
        const Parts checked = m_dice.Throw(3) == 0 ? m_dice.Throw(kAll + 1) : kAll & ~kFlute;
        const bool isDistanceChecked = !tool->IsWire() && m_dice.Throw(3) == 0; // nothing keeps away from ends of wires
        const Parts distant = isDistanceChecked ? checked << kToProximity : 0;
        const auto setup = std::make_shared<Setup>(tool, changing, checked | distant);
        if (m_model == VerifierUtil::QDV_FM_FIELD || tool->IsWire())
            return setup;
        switch (m_dice.Throw(8))
        {
        case 0:
            if (!IsStockAtSpindle() || (tool->IsMesh() && tool->HasTops())) // the parts of meshes have no order there
                break;
            setup->spindle = GetStockSpindle();
            setup->turnsStock = true;
            break;
        case 1:
        {
            const Vector direction = m_dice.PickDirection();
            setup->spindle = {m_dice.PickPoint(0, kSize), cadcam::Normalized(direction)};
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

    /// A bar that lies in the cube, or a mesh.
    void DrawBlank()
    {
        const Vector axis = m_dice.PickDirection();
        const double radius = m_dice.Pick(4, 9);
        const double length = m_dice.Pick(6, 16);
        const Vector direction = cadcam::Normalized(axis);
        const Vector foot = m_dice.PickPoint(6, 10) - direction * (length / 2);
        const bool isMesh = m_dice.Throw(2) == 0;
        m_blank = std::make_shared<Mill>(
            isMesh ? DrawMill() : Mill().Line({radius, 0}).Line({radius, length}).Line({0, length}));
        m_blankPose = {foot, direction};
        using Point = cadcam::qdTPoint3d<float>;
        if (isMesh)
        {
            m_blankText = "SetMesh(" + m_blank->GetText() + ".MakeMesh(" + PrintFrame(foot, axis) + "), -1, ";
            m_setBlank = [frame = MakeFrame(foot, axis), blank = m_blank](qdvEngine& engine, const Point& low,
                             const Point& high) { engine.SetMesh(blank->MakeMesh(frame), -1, low, high); };
            return;
        }
        m_blankText = "SetStockCylinder(" + Print(length) + ", " + Print(radius) + ", " + Print(m_origin + foot) +
                      ", " + Print(axis) + ", ";
        m_setBlank = [=, place = Point(m_origin + foot)](qdvEngine& engine, const Point& low, const Point& high) {
            engine.SetStockCylinder(
                static_cast<float>(length), static_cast<float>(radius), place, Point(axis), low, high);
        };
    }

    Mill DrawMill()
    {
        const double radius = m_dice.Pick(1, 4);
        const double height = 2 * radius + m_dice.Pick(1, m_dice.Throw(3) == 0 ? 60 : 9);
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
            const double half = height / 2;
            const double arc = 15 + half;
            return Mill()
                .Line({small, 0})
                .Arc({small - std::sqrt(arc * arc - half * half), half}, {small, height}, false)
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
        else if (!m_setup->adds && m_dice.Throw(8) == 0)
            AddCycle();
        else
            m_dice.Throw(GetRarity()) == 0 ? AddHelix() : AddLine();
        if (!m_setup->spindle && !m_setup->tool->IsWire() && m_dice.Throw(4) == 0)
            Divide(m_moves.back());
    }

    /// As programs for surfaces do it: many short straight moves, each of which turns the axis a bit.
    void Divide(Move& move) const
    {
        constexpr double kLongest = 0.4;
        constexpr double kLargestTurn = 0.1;
        constexpr double kMost = 400;
        const double count = std::ceil(std::max(move.length / kLongest, move.turn / kLargestTurn));
        if (!(count > 1 && count < kMost))
            return;
        move.text += "; // in " + Print(count) + " straight steps";
        move.steps.clear();
        const auto getFrame = [&](double step)
        {
            const Move::Pose pose = move.getPose(step / count);
            return MakeFrame(pose.tip, pose.axis);
        };
        for (int i = 0; i < count; ++i)
            move.steps.push_back(std::make_shared<VerifierUtil::qdLinearMove>(getFrame(i), getFrame(i + 1)));
    }

    /// Takes a mesh away or adds one. Moves that are simulated again would find neither.
    void AddBoolean()
    {
        const bool adds = m_model != VerifierUtil::QDV_FM_FIELD && m_dice.Throw(2) == 0;
        const auto body = std::make_shared<const Mill>(DrawMill());
        const Move::Pose pose{m_dice.PickPoint(0, kSize), cadcam::Normalized(m_dice.PickDirection())};
        m_moves.push_back({std::make_shared<Setup>(body, kFlute, 0, adds), false,
            (adds ? "BooleanUnify(" : "BooleanSubtract(") + body->GetText() + ".MakeMesh(" +
                PrintFrame(pose.tip, pose.axis) + "))",
            {}, [pose](double) { return pose; }, 0, 0,
            [=, frame = MakeFrame(pose.tip, pose.axis)](qdvEngine& engine)
            { adds ? engine.BooleanUnify(body->MakeMesh(frame)) : engine.BooleanSubtract(body->MakeMesh(frame)); }});
    }

    /// Mostly goes on where the last move ended, often along the stock's sides, and sometimes turns the axis.
    void AddLine()
    {
        const Vector from = m_dice.Throw(5) == 0 ? m_dice.PickPoint(0, kSize) : m_tip;
        Vector to = from;
        switch (m_dice.Throw(5))
        {
        case 0: // back
            to = m_moves.empty() ? m_tip : m_moves.back().getPose(0).tip;
            break;
        case 1: // along the axis, or nearly so
            to += m_axis * m_dice.Pick(-5, 5) + m_dice.PickDirection() * (m_dice.Throw(2) * 1e-5);
            break;
        case 2: // square to it
            to += Cross(m_axis, m_dice.PickDirection());
            break;
        default:
            for (int i = 0; i < 3; ++i)
                if (m_dice.Throw(3) != 0)
                    to[i] = m_dice.Pick(-3, kSize + 3);
            if (!m_setup->spindle && m_dice.Throw(12) == 0)
                to += Vector{to.x - from.x, to.y - from.y, 0} * 50; // far beyond the stock
        }
        Vector axis = m_axis;
        if (m_dice.Throw(GetRarity()) == 0) // where shanks are checked the way is divided, and big turns differ a bit
            axis = m_setup->tool->HasTops() && m_setup->tool->IsMesh()
                       ? cadcam::Normalized(m_axis) * 6 + m_dice.PickPoint(-1, 1)
                       : m_dice.PickDirection();
        AddCut(from, to, axis);
    }

    /// Makes a hole or a pocket, leaves it, comes back and leaves it again.
    void AddCycle()
    {
        const Vector deep = m_tip;
        const Vector above = deep + cadcam::Normalized(m_axis) * 20;
        const Vector along = Cross(m_axis, m_dice.PickDirection());
        m_isRapid = false;
        AddCut(above, deep, m_axis);
        if (m_dice.Throw(2) == 0 && Length(along) > 0)
        {
            const Vector aside = cadcam::Normalized(Cross(m_axis, along)) * m_dice.Pick(1, 4);
            for (const Vector& next : {deep + along, deep + along + aside, deep + aside})
                AddCut(m_tip, next, m_axis);
        }
        m_isRapid = true;
        AddCut(m_tip, m_tip + above - deep, m_axis);
        AddCut(m_tip, above, m_axis);
        AddCut(above, deep, m_axis);
        AddCut(deep, above, m_axis);
        for (int count = m_dice.Throw(4); count > 0; --count) // only the last report is judged
            m_moves.pop_back();
    }

    void AddCut(const Vector& from, const Vector& to, Vector last)
    {
        const Vector first = m_axis;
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
        m_moves.push_back({m_setup, m_isRapid, "Cut(" + PrintFrame(from, first) + ", " + PrintFrame(to, last) + ')',
            {std::make_shared<VerifierUtil::qdLinearMove>(MakeFrame(from, first), MakeFrame(to, last))}, getPose,
            Length(to - from) + m_setup->tool->GetWireLength() * Length(b - a), getSpeed()});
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
        const double length =
            std::abs(sweep) * std::numbers::pi / 180 * (radius + widening) + std::abs(height) + widening;
        using Point = cadcam::qdTPoint3d<float>;
        const Frame start = MakeFrame(m_tip, m_axis);
        const std::string before = PrintFrame(m_tip, m_axis) + ", ";
        if (sweep != 0 && std::abs(sweep) < 360 && m_dice.Throw(2) == 0)
        {
            const Vector end = getPose(1).tip;
            const Vector along = sweep > 0 ? normal : -normal;
            m_moves.push_back({m_setup, m_isRapid,
                "CircularCut(" + before + PrintFrame(end, m_axis) + ", " + Print(m_origin + center) + ", " +
                    Print(along) + ')',
                {std::make_shared<VerifierUtil::qdCircularMove>(
                    start, MakeFrame(end, m_axis), Point(m_origin + center), Point(along))},
                getPose, length, 0});
        }
        else
            m_moves.push_back({m_setup, m_isRapid,
                "CircularSweepCut(" + before + Print(sweep) + ", " + Print(m_origin + center) + ", " + Print(normal) +
                    ", " + Print(height) + ", " + Print(widening) + ')',
                {std::make_shared<VerifierUtil::qdCircularSweepMove>(start, static_cast<float>(sweep),
                    Point(m_origin + center), Point(normal), static_cast<float>(height), static_cast<float>(widening))},
                getPose, length, 0});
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
        const double radius = Length(spindle.GetArm(m_tip)) + Length(way);
        m_moves.push_back({m_setup, m_isRapid,
            "Move(VerifierUtil::qdThreadMove(" + PrintFrame(m_tip, m_axis) + ", " + PrintFrame(m_tip + way, m_axis) +
                ", 0, " + Print(angle) + "))",
            {std::make_shared<VerifierUtil::qdThreadMove>(
                MakeFrame(m_tip, m_axis), MakeFrame(m_tip + way, m_axis), 0.0f, angle)},
            getPose, Length(way) + std::abs(sweep) * radius, std::abs(sweep)});
        const Move::Pose end = getPose(1);
        m_tip = end.tip;
        m_axis = end.axis;
    }

    std::optional<bool> FindMaterialInBlank(const Vector& place) const
    {
        const double outside = m_blank ? m_blank->GetDistance(m_blankPose.Locate(place), kFlute) : -kSize;
        return std::abs(outside) < kTolerance ? std::nullopt : std::optional(outside < 0);
    }

    /// Whether there must be material at a place; nothing near a surface.
    std::optional<bool> FindMaterial(const Vector& place) const
    {
        const auto [low, high] = std::minmax({place.x, place.y, place.z});
        const double depth = std::min(low, kSize - high) - m_border;
        if (depth < kTolerance)
            return depth > -kTolerance || m_blank ? std::nullopt : std::optional(false);
        std::optional<bool> isThere = FindMaterialInBlank(place);
        for (const Move& move : m_moves)
        {
            if (isThere == move.setup->adds || !move.ComesNearer(place, kTolerance))
                continue;
            if (move.ComesNearer(place, -kTolerance))
                isThere = move.setup->adds;
            else
                isThere.reset();
        }
        return isThere;
    }

    struct Nail
    {
        Vector foot;
        int direction;
        std::vector<double> points; ///< at rising heights, entry and exit in turn

        bool HasMaterial(double height) const
        {
            return (std::ranges::upper_bound(points, height) - points.begin()) % 2 == 1;
        }
    };

    std::vector<Nail> ReadNails(const qdvEngine& engine) const
    {
        std::vector<Nail> nails;
        if (const auto* const stock = dynamic_cast<const qdvFieldWorkpiece*>(&engine.GetActiveWorkpiece()))
        {
            const qdvHeightField2d& field = stock->GetHeightField();
            for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
                for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
                    nails.push_back({{field.GetAxisX().GetCoordinate(i) - m_origin.x,
                                         field.GetAxisY().GetCoordinate(j) - m_origin.y, 0},
                        2, {0, std::max<double>(field.GetHeight(field.GetIndex(i, j)), 0)}});
            return nails;
        }
        for (const qdvListSurface& board :
            dynamic_cast<const qdvExtFieldWorkpiece&>(engine.GetActiveWorkpiece()).GetSurfaces())
        {
            const auto order = board.GetNailDirection().GetAxisOrder();
            // The outermost nails lie beside the stock.
            for (std::int32_t j = 1; j + 1 < board.GetSecondAxis().count; ++j)
                for (std::int32_t i = 1; i + 1 < board.GetFirstAxis().count; ++i)
                {
                    Nail& nail = nails.emplace_back(Vector{}, order[2]);
                    nail.foot[order[0]] = board.GetFirstAxis().GetCoordinate(i) - m_origin[order[0]];
                    nail.foot[order[1]] = board.GetSecondAxis().GetCoordinate(j) - m_origin[order[1]];
                    for (const auto& point : board.GetNail(i, j))
                        nail.points.push_back(point.height + board.GetBase() - m_origin[order[2]]);
                    for (std::size_t k = nail.points.size(); k > 0; k -= 2) // of a round stock, beside which they stand
                        if (nail.points[k - 2] == nail.points[k - 1])
                            nail.points.erase(nail.points.begin() + k - 2, nail.points.begin() + k);
                }
        }
        return nails;
    }

    /// Whether others than the part have taken a place by then; in doubt not, or yes when the tolerance is negative.
    bool IsTaken(const Vector& place, const Nail& nail, double tolerance, Parts part, double time) const
    {
        const Move& move = m_moves.back();
        const auto isPassed = [&](double height)
        {
            Vector there = place;
            there[nail.direction] = height;
            return move.ComesNearer(there, -tolerance, move.setup->changing & ~part, time);
        };
        const double height = place[nail.direction];
        if (m_model != VerifierUtil::QDV_FM_FIELD)
            return isPassed(height);
        if (tolerance > 0)
            return isPassed(height) && isPassed(nail.points[1]);
        for (double below = height; below >= kFarBelow; below -= kStep) // nothing stays above what cuts a height field
            if (isPassed(below))
                return true;
        return false;
    }

    /// Whether the last move has to report something; in doubt yes, or not when the tolerance is negative.
    bool Meets(const Nail& nail, double tolerance, Parts flag) const
    {
        const Move& move = m_moves.back();
        const bool isNear = flag > kHolder;
        const Parts part = isNear ? flag >> kToProximity : flag;
        const double distance = isNear ? kSafetyDistance + tolerance : tolerance;
        const bool isField = m_model == VerifierUtil::QDV_FM_FIELD;
        Vector place = nail.foot;
        double& height = place[nail.direction];
        for (std::size_t i = 0; i + 1 < nail.points.size(); i += 2)
            for (height = isField && tolerance > 0 ? kFarBelow : nail.points[i] - tolerance;
                 height <= nail.points[i + 1] + tolerance; height += kStep)
                if (const std::optional<double> time = move.FindTime(place, distance, part))
                {
                    // While something turns, all parts are everywhere at once, and none comes before another. In a
                    // height field, upper parts that cut go their whole way first.
                    const bool isOrdered = !move.setup->spindle && !(isField && move.setup->changing > kFlute);
                    const double latest = isOrdered ? *time : tolerance > 0 ? 0 : 1;
                    if (latest == 0 || !IsTaken(place, nail, tolerance, part, latest))
                        return true;
                }
        return false;
    }

    /// Compares what the last move has hit with the stock before it.
    std::string FindFaultInReport(const VerifierUtil::VerificationResult& result, double precision) const
    {
        const Move& move = m_moves.back();
        const bool isUpright = move.getPose(0).axis.z > 0 && move.getPose(1).axis.z > 0;
        // A height field can't have what is left below a tool that leans down, and parts on a thread have no order.
        if (move.change || move.setup->adds || (m_model == VerifierUtil::QDV_FM_FIELD && !isUpright) ||
            dynamic_cast<const VerifierUtil::qdThreadMove*>(move.steps.front().get()))
            return {};
        const Parts checked = move.setup->checked | (move.isRapid ? move.setup->changing : 0);
        if (result.collisionFlags & ~checked)
            return "a collision of a part that isn't checked";
        if (checked == 0)
            return {};
        Program before = *this;
        before.m_moves.pop_back();
        before.m_pause = Pause::None;
        before.m_precision = precision;
        qdvRecordedEngine engine;
        before.Simulate(engine, L"1");
        const std::vector<Nail> nails = before.ReadNails(engine);
        for (Parts flag = kFlute; flag <= kHolder << kToProximity; flag <<= 1)
        {
            const bool isReported = result.collisionFlags & flag;
            if (!(checked & flag) || (!isReported && result.maybeCollision))
                continue;
            const double tolerance = isReported ? kStep : -kTolerance;
            if (std::ranges::any_of(nails, [&](const Nail& nail) { return Meets(nail, tolerance, flag); }) !=
                isReported)
                return (isReported ? "a false report of " : "no report of ") + Print(flag);
        }
        return {};
    }

    std::string FindFaultInNail(const Nail& nail) const
    {
        const auto& [start, direction, points] = nail;
        Vector foot = start;
        const auto tell = [&](const char* fault)
        { return fault + (" at " + Print(foot)) + " on a nail along " + "XYZ"[direction]; };
        double& height = foot[direction];
        for (const double point : points)
        {
            height = point;
            if (FindMaterial(foot))
                return tell("a surface where there should be none");
        }
        constexpr double kFarStep = 2.1;
        for (height = kFarStep / 2; height < kSize; height += kFarStep)
        {
            const bool isThere = nail.HasMaterial(height);
            if (FindMaterial(foot) == !isThere)
                return tell(isThere ? "material where there should be none" : "no material where there should be some");
        }
        return {};
    }

    std::string FindFaultInBoards(const std::vector<Nail>& nails) const
    {
        for (const Nail& nail : nails)
            if (std::string fault = FindFaultInNail(nail); !fault.empty())
                return fault;
        return {};
    }

    /// A chunk goes whole, from all nails that cross in it, and leaves the others whole.
    std::string FindFaultInChunks(qdvEngine& engine, const std::vector<Nail>& nails) const
    {
        std::vector<int> ids;
        if (engine.GetChunks(ids) < 2)
            return {};
        engine.DeleteChunk(ids.back());
        const std::vector<Nail> rest = ReadNails(engine);
        for (std::size_t i = 0; i < nails.size(); ++i)
        {
            const Nail& nail = nails[i];
            for (const double point : rest[i].points)
                if (!std::ranges::binary_search(nail.points, point))
                    return "a piece of a chunk at " + Print(nail.foot);
            for (std::size_t j = 0; j < i; ++j)
            {
                const Nail& other = nails[j];
                const int common = 3 - nail.direction - other.direction;
                if (nail.direction == other.direction || nail.foot[common] != other.foot[common])
                    continue;
                Vector crossing = nail.foot;
                double& height = crossing[nail.direction];
                height = other.foot[nail.direction];
                if (rest[i].HasMaterial(height) != rest[j].HasMaterial(nail.foot[other.direction]) &&
                    FindMaterial(crossing) == true)
                    return "a chunk that is only half gone at " + Print(nail.foot) + " and " + Print(other.foot);
            }
        }
        return {};
    }

    /// What is above a tool goes, too.
    std::string FindFaultInField(const std::vector<Nail>& nails) const
    {
        for (const Nail& nail : nails)
        {
            Vector place = nail.foot;
            const double top = nail.points[1];
            const auto isCut = [&](double height, double distance)
            {
                place.z = height;
                return std::ranges::any_of(
                    m_moves, [&](const Move& move) { return move.ComesNearer(place, distance); });
            };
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
    Pause m_pause;      ///< after each move, or after those that are simulated together
    bool m_hasMagazine; ///< of all tools at once
    std::vector<const Switch*> m_switches;
    int m_stockAxis;                     ///< about which the stock turns, if it does
    std::shared_ptr<const Mill> m_blank; ///< the shape of the stock unless that is the cube
    Move::Pose m_blankPose;
    std::string m_blankText;
    std::function<void(qdvEngine&, const cadcam::qdTPoint3d<float>&, const cadcam::qdTPoint3d<float>&)> m_setBlank;
    bool m_isRapid = false;
    std::shared_ptr<const Setup> m_setup;
    Vector m_tip; ///< where the last move ended
    Vector m_axis;
    std::vector<Move> m_moves;
};

TEST(RandomPrograms, LeaveTheStockWhereNoToolWas)
{
    constexpr unsigned kCount = 25;
    const int seedOfRun = testing::UnitTest::GetInstance()->random_seed(); // another one each time
    const unsigned first = (GTEST_FLAG_GET(shuffle) ? seedOfRun : GTEST_FLAG_GET(random_seed)) * kCount;
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        Program program(seed);
        if (program.FindFault().empty())
            continue;
        program.Shorten();
        ADD_FAILURE() << program.FindFault() << " after " << seed << "\n" << program.GetText();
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

/// What lies within all that the facets pass must not count as outside, because of a crack between them.
TEST(TurningTool, TakesTheSameWhetherOrNotItIsAMesh)
{
    const Mill mill = Mill().Line({1.5, 0}).Arc({1.5, 1.5}, {3, 1.5}, false).Line({3, 14}).Line({0, 14});
    float volumes[2];
    for (const bool isMesh : {false, true})
    {
        qdvRecordedEngine engine;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.5f);
        engine.SetCuttingTolerance(0.05f);
        engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
        engine.SetTool(isMesh ? Mill(mill).AsMesh().Make() : mill.Make(), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.EccentricMode = 1;
        behavior.EccentricPosition = {12, 13, 7};
        behavior.EccentricDirection = {0, 1, 1};
        engine.SetToolBehavior(behavior, false);
        const auto level = MATH::Quaternion<float>::FromDirection({0, -1, 0});
        engine.Cut({{24.191063f, 20.705702f, 1}, level}, {{2, 3, 1}, level});
        engine.OnSimulationEnded();
        volumes[isMesh] = engine.GetCurrentStockVolume();
    }
    EXPECT_NEAR(volumes[0], volumes[1], 5);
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
