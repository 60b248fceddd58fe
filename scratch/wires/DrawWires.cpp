/*
 * Draws random cutting programs from a seed, so that a failing one can be drawn again, either
 * exact or moved by a small disturbance. The constructor of the drawer does all the work: it fixes
 * model, stock and settings, draws one or two wire tools, then appends moves that mostly start
 * where the last one ended. A move is kept in up to three forms that must agree: source text, move
 * objects for the engine, and a function that gives the pose at a time from 0 to 1. Poses stay in
 * the drawer's own coordinates, and origin and disturbance are added only when a place is told to
 * the engine or printed.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"

#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"

#include <array>
#include <cmath>
#include <numbers>
#include <random>
#include <span>

namespace Verifier::Programs
{
namespace
{
// Source of all random choices of one drawer. About half of the seeds give round dice, whose
// numbers are whole, so that faces, paths and nails coincide more often; the others keep three
// decimals.
class Dice
{
public:
    explicit Dice(unsigned seed) : m_random(seed), m_isRound(Throw(2) == 0) {}

    void BeRound() { m_isRound = true; }

    /// From 0 to below the count.
    int Throw(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }

    // Rounding can reach both bounds but favours the inside: round dice turn Pick(1, 3) into 1, 2
    // or 3, and 2 comes up as often as the other two together.
    double Pick(double low, double high)
    {
        const double number = std::uniform_real_distribution(low, high)(m_random);
        return m_isRound ? std::round(number) : std::round(number * 1e3) / 1e3;
    }

    // The braces make the three picks run from left to right, so a seed gives x, y and z in a
    // fixed order.
    Vector PickPoint(double low, double high) { return {Pick(low, high), Pick(low, high), Pick(low, high)}; }

    /// Of any length above 0.
    Vector PickDirection()
    {
        // With a reach of 1, round dice give components of -1, 0 or 1, so directions along an axis
        // or a diagonal are frequent.
        const double reach = Throw(2) == 0 ? 1 : 4;
        const Vector direction = PickPoint(-reach, reach);
        // Round dice with a reach of 1 yield the zero vector about once in eight draws. It has no
        // direction and could not be normalized, so z takes its place.
        return direction == Vector{} ? Vector{0, 0, 1} : direction;
    }

private:
    // Must stay declared before m_isRound, whose initializer already throws with it.
    std::mt19937 m_random;
    bool m_isRound;
};

// Each entry pairs the text of a call with the call itself. SetNoCutHistory has to stay first,
// because the drawer skips the first entry when a pause needs the history.
constexpr Switch kSwitches[] = {
    {"SetNoCutHistory(true)", [](qdvEngine& engine) { engine.SetNoCutHistory(true); }},
    {"ForceCorrectMaterialRemovalFlag(true)", [](qdvEngine& engine) { engine.ForceCorrectMaterialRemovalFlag(true); }},
    {"EnableVolumeTracking(true)", [](qdvEngine& engine) { engine.EnableVolumeTracking(true); }},
};

/// Hosts whose places are off by rounding say so, or rapid moves touch the walls of their own slots.
constexpr Switch kRounds = {
    "SetRapidCollisionTolerance(0.0005)", [](qdvEngine& engine) { engine.SetRapidCollisionTolerance(0.0005f); }};

// Builds one program in its constructor and then only hands it out. Helpers named Add append to
// the moves and carry m_tip and m_axis on to the next one.
class Drawer
{
public:
    explicit Drawer(unsigned seed, const Disturbance* disturbance = nullptr)
        : m_dice(seed), m_isDisturbed(disturbance), m_disturbance(disturbance ? *disturbance : Disturbance())
    {
        // Has to come before the first Pick, or some numbers of a disturbed program could still
        // have decimals.
        if (m_isDisturbed)
            m_dice.BeRound();
        using enum VerifierUtil::WorkpieceRepresentations;
        // The dexel block stands twice in the list, so it is drawn two times out of three.
        m_program.model = std::array{QDV_FM_DEXELBLOCK, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK}[m_dice.Throw(3)];
        m_program.precision = std::array{1.0, 1.0, 1.0, 0.5, 0.5, 0.5, 0.2}[m_dice.Throw(7)];
        constexpr double kMargin = 0.143497; // of the outermost nails of boards, as a share of the precision
        m_program.border = m_program.model == QDV_FM_FIELD || m_dice.Throw(2) == 0 ? 0 : kMargin * m_program.precision;
        // Two of the four entries are zero, so half of the programs have no offset. The one with x
        // at 1000 keeps the stock's spindle out of use, see IsStockAtSpindle.
        m_program.origin = std::array<Vector, 4>{Vector{}, {}, {1000, -500, 2000}, {-8, -8, -8}}[m_dice.Throw(4)];
        m_program.isBuffered = m_dice.Throw(2) == 0;
        m_program.pause =
            m_dice.Throw(2) == 0 ? Pause::None : static_cast<Pause>(m_dice.Throw(static_cast<int>(Pause::Count)));
        // Undo is given up for buffered programs, so m_isBuffered and the model must be drawn
        // before this line.
        if (m_program.pause == Pause::Undo && (m_program.isBuffered || m_program.model == QDV_FM_FIELD))
            m_program.pause = Pause::None;
        // Used below as a number: true becomes an offset of 1, which leaves SetNoCutHistory out of
        // the choice.
        const bool needsHistory = m_program.pause != Pause::None && m_program.pause != Pause::Reload;
        for (const Switch& option : std::span(kSwitches).subspan(needsHistory))
            if (m_dice.Throw(3) == 0)
                m_program.switches.push_back(&option);
        // The program stores pointers to switches. They point to constants with static storage, so
        // they stay valid after the drawer is gone.
        if (m_isDisturbed)
            m_program.switches.push_back(&kRounds);
        m_program.hasMagazine = m_dice.Throw(3) == 0;
        m_program.stockAxis = m_dice.Throw(3);
        if (m_program.model != QDV_FM_FIELD && m_dice.Throw(4) == 0)
            DrawBlank();
        std::vector<std::shared_ptr<const Setup>> setups;
        for (int count = 1 + m_dice.Throw(2); count > 0; --count)
            setups.push_back(DrawSetup(DrawTool()));
        // One to seven rounds. A round adds at least one move, and more if it draws a boolean or a
        // cycle.
        for (int count = 1 + m_dice.Throw(7); count > 0; --count)
        {
            // The first round finds no moves and so always enters here, which gives m_setup, m_tip
            // and m_axis their values before anything reads them.
            if (m_program.moves.empty() || m_dice.Throw(4) == 0)
            {
                m_setup = setups[m_dice.Throw(static_cast<int>(setups.size()))];
                m_tip = m_dice.PickPoint(0, kSize);
                m_axis = m_dice.Throw(2) == 0 ? Vector{0, 0, 1} : m_dice.PickDirection();
            }
            if (m_program.pause != Pause::Repeat && m_dice.Throw(10) == 0)
                AddBoolean();
            // Remembered because a setup that adds material replaces m_setup for this round only;
            // it is put back after AddMove.
            const std::shared_ptr<const Setup> setup = m_setup;
            const bool mayAdd = m_program.model != QDV_FM_FIELD && !setup->spindle && !setup->tool->IsWire();
            if (mayAdd && m_dice.Throw(6) == 0)
                m_setup = std::make_shared<Setup>(setup->tool, setup->changing, 0, true);
            // A move that adds material is never rapid.
            m_isRapid = !m_setup->adds && m_dice.Throw(6) == 0;
            AddMove();
            m_setup = setup;
        }
        // Done last, since AddLine, AddHelix and Divide read getPose in undisturbed coordinates
        // and the frames they make are disturbed by Tell. Wrapping the functions earlier would
        // disturb such places twice.
        if (m_isDisturbed)
            for (Move& move : m_program.moves)
                move.getPose = [getPose = move.getPose, disturbance = m_disturbance](double time)
                { return Disturb(getPose(time), disturbance); };
    }

    const Program& GetProgram() const { return m_program; }

private:
    // A tip is a place and gets turned and shifted, an axis is a direction and only gets turned.
    // Neither changes lengths, so the share of the wire stays as it was.
    static Move::Pose Disturb(const Move::Pose& pose, const Disturbance& disturbance)
    {
        return {disturbance.Move(pose.tip), disturbance.Turn(pose.axis), pose.shareOfWire};
    }

    /// As the engine is told a place.
    Vector Tell(const Vector& place) const
    {
        // The disturbance acts on the drawer's coordinates, before the origin is added. The other
        // order would swing a far origin through a large arc.
        Vector told = m_program.origin + m_disturbance.Move(place);
        // A hundred-thousandth of an inch in millimetres. A coordinate of 1 is 3937.008 such
        // digits, is rounded to 3937 and comes back as 0.999998.
        constexpr double kDigit = 25.4e-5;
        for (int i = 0; m_disturbance.goesThroughInches && i < 3; ++i)
            told[i] = std::round(told[i] / kDigit) * kDigit;
        return told;
    }

    std::shared_ptr<const Mill> DrawTool()
    {
        if (true)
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
        // The count is kAll + 1 so that kAll itself can come up. The flute is always added,
        // whatever is thrown.
        const Parts changing = m_dice.Throw(4) == 0 ? kFlute | m_dice.Throw(kAll + 1) : kFlute;
        const Parts checked = m_dice.Throw(3) == 0 ? m_dice.Throw(kAll + 1) : kAll & ~kFlute;
        const bool isDistanceChecked = !tool->IsWire() && m_dice.Throw(3) == 0; // nothing keeps away from ends of wires
        // The parts that are checked for collision are also checked for distance, by the same bits
        // moved up to their proximity places.
        const Parts distant = isDistanceChecked ? checked << kToProximity : 0;
        const auto setup = std::make_shared<Setup>(tool, changing, checked | distant);
        if (m_program.model == VerifierUtil::QDV_FM_FIELD || tool->IsWire())
            return setup;
        // What turns takes long, and minutes if it is large for the nails.
        const int kind = m_dice.Throw(8);
        constexpr double kMostNails = 40;
        // At a precision of 0.5 nothing higher than 20 gets a spindle, at 0.2 nothing higher than
        // 8.
        if (tool->GetHeight() > kMostNails * m_program.precision || m_program.pause == Pause::Zoom)
            return setup;
        // Two of the eight kinds set a spindle: the first turns the stock around its own axis, the
        // second uses an axis anywhere in the cube. The other kinds leave the setup without one.
        switch (kind)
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
            break;
        }
        }
        return setup;
    }

    bool IsStockAtSpindle() const { return m_program.origin.x <= 0; }
    Spindle GetStockSpindle() const
    {
        // Tell adds the origin, so the drawer's place -origin is the engine's zero point. The axis
        // therefore runs through that point, along the coordinate axis chosen as stockAxis.
        Spindle spindle{-m_program.origin, {}};
        spindle.direction[m_program.stockAxis] = 1;
        return spindle;
    }

    /// A bar that lies in the cube, or a mesh.
    void DrawBlank()
    {
        const Vector axis = m_dice.PickDirection();
        const double radius = m_dice.Pick(4, 9);
        const double length = m_dice.Pick(6, 16);
        const Vector direction = cadcam::Normalized(axis);
        // The picked point is the middle of the bar; going back half the length gives the foot.
        // With length 10 along z and a middle at z = 8, the foot is at z = 3.
        const Vector foot = m_dice.PickPoint(6, 10) - direction * (length / 2);
        const bool isMesh = m_dice.Throw(2) == 0;
        m_program.blank = std::make_shared<Mill>(
            isMesh ? DrawMill() : Mill().Line({radius, 0}).Line({radius, length}).Line({0, length}));
        // At a precision of 1 a mesh with a radius below 2 is dropped. Returning with a null blank
        // leaves the program without text or function for one.
        if (isMesh && m_program.blank->GetRadius() < 2 * m_program.precision) // nails may miss it, or hold it in pieces
        {
            m_program.blank = nullptr;
            return;
        }
        // Disturbed here, because the loop at the end of the constructor reaches only the moves.
        m_program.blankPose = Disturb({foot, direction}, m_disturbance);
        using Point = cadcam::qdTPoint3d<float>;
        if (isMesh)
        {
            m_program.blankText =
                "SetMesh(" + m_program.blank->GetText() + ".MakeMesh(" + PrintFrame(foot, axis) + "), -1, ";
            m_program.setBlank = [frame = MakeFrame(foot, axis), blank = m_program.blank](
                                     qdvEngine& engine, const Point& low, const Point& high)
            { engine.SetMesh(blank->MakeMesh(frame), -1, low, high); };
            return;
        }
        m_program.blankText = "SetStockCylinder(" + Print(length) + ", " + Print(radius) + ", " + Print(Tell(foot)) +
                              ", " + Print(m_disturbance.Turn(axis)) + ", ";
        // Place and axis are computed now and captured by value, so the function holds nothing of
        // the drawer and may outlive it. The axis keeps its drawn length, unlike the unit
        // direction in blankPose.
        m_program.setBlank = [=, place = Point(Tell(foot)), told = Point(m_disturbance.Turn(axis))](
                                 qdvEngine& engine, const Point& low, const Point& high)
        { engine.SetStockCylinder(static_cast<float>(length), static_cast<float>(radius), place, told, low, high); };
    }

    // Draws a profile that starts at the tip on the axis, runs outwards and up, and closes on the
    // axis at full height. It serves for blanks and for the bodies of booleans.
    Mill DrawMill()
    {
        const double radius = m_dice.Pick(1, 4);
        // At least 2 * radius + 1, hence 3 or more, so the arcs below that end at height 2 or at
        // the radius always fit. One in three may be far taller.
        const double height = 2 * radius + m_dice.Pick(1, m_dice.Throw(3) == 0 ? 60 : 9);
        // About half the radius, rounded to a tenth: a radius of 3.21 gives 16.05, then 16, then
        // 1.6.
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
            // Longer than half by 15, so the root below is real and the bulge stays flat. For a
            // height of 10, half is 5, arc is 20 and the centre lies 19.36 inwards, so the side
            // bulges by 0.64.
            const double arc = 15 + half;
            return Mill()
                .Line({small, 0})
                .Arc({small - std::sqrt(arc * arc - half * half), half}, {small, height}, false)
                .Line(top);
        }
        }
    }

    /// What lies askew turns as a whole, with the corners of its tools.
    MATH::Quaternion<float> TellRotation(const Vector& axis) const
    {
        const auto rotation = MATH::Quaternion<float>::FromDirection(cadcam::qdTPoint3d<float>(axis));
        // The disturbance stands on the left and so acts after the rotation. Building a rotation
        // from the turned axis instead could change how the body is turned about that axis.
        return m_disturbance.angle == 0 ? rotation : m_disturbance.GetRotation() * rotation;
    }
    Frame MakeFrame(const Vector& tip, const Vector& axis) const
    {
        return {cadcam::qdTPoint3d<float>(Tell(tip)), TellRotation(axis)};
    }
    std::string PrintFrame(const Vector& tip, const Vector& axis) const
    {
        // Tests the same condition as TellRotation, so that the text describes the frame that is
        // used. A disturbed rotation has no short form and is printed as its four numbers.
        if (m_disturbance.angle == 0)
            return '{' + Print(Tell(tip)) + ", MATH::Quaternion<float>::FromDirection(" + Print(axis) + ")}";
        const auto [w, x, y, z] = TellRotation(axis);
        return '{' + Print(Tell(tip)) + ", {" + Print(w) + ", " + Print(x) + ", " + Print(y) + ", " + Print(z) + "}}";
    }

    /// Of curves and of turns of the axis, which take long while something spins.
    int GetRarity() const { return m_setup->spindle ? 8 : 4; }

    void AddMove()
    {
        // A thread turns around the stock's own axis, so that axis must be in place and no other
        // spindle may be set.
        const bool canThread = !m_isDisturbed && m_program.model != VerifierUtil::QDV_FM_FIELD && IsStockAtSpindle() &&
                               !m_setup->spindle && !m_setup->tool->IsWire();
        // The cycle is kept from setups that add material because it switches to rapid moves by
        // itself.
        if (canThread && m_dice.Throw(8) == 0)
            AddThread();
        else if (!m_setup->adds && m_dice.Throw(8) == 0)
            AddCycle();
        else
            m_dice.Throw(GetRarity()) == 0 ? AddHelix() : AddLine();
        // After a cycle this divides its last remaining move, not the whole cycle.
        if (!m_setup->spindle && !m_setup->tool->IsWire() && m_dice.Throw(4) == 0)
            Divide(m_program.moves.back());
    }

    /// As programs for surfaces do it: many short straight moves, each of which turns the axis a bit.
    void Divide(Move& move) const
    {
        constexpr double kLongest = 0.4;
        constexpr double kLargestTurn = 0.1;
        constexpr double kMost = 400;
        // The stricter limit decides: a length of 10 asks for 25 steps and a turn of 0.5 for 5, so
        // 25 are made.
        const double count = std::ceil(std::max(move.length / kLongest, move.turn / kLargestTurn));
        // Written as a negation so that a count that is not a number is refused too. A single step
        // would change nothing.
        if (!(count > 1 && count < kMost))
            return;
        move.text += "; // in " + Print(count) + " straight steps";
        move.steps.clear();
        const auto getFrame = [&](double step)
        {
            // Neighbouring steps ask for the same time and so share a frame, which leaves no gaps.
            // The pose is still undisturbed here, and MakeFrame adds the disturbance.
            const Move::Pose pose = move.getPose(step / count);
            return MakeFrame(pose.tip, pose.axis);
        };
        for (int i = 0; i < count; ++i)
            move.steps.push_back(std::make_shared<VerifierUtil::qdLinearMove>(getFrame(i), getFrame(i + 1)));
    }

    /// Takes a mesh away or adds one. Moves that are simulated again would find neither.
    void AddBoolean()
    {
        const bool adds = m_program.model != VerifierUtil::QDV_FM_FIELD && m_dice.Throw(2) == 0;
        const auto body = std::make_shared<const Mill>(DrawMill());
        const Move::Pose pose{m_dice.PickPoint(0, kSize), cadcam::Normalized(m_dice.PickDirection())};
        // Has no steps, length or turn; the function at the end does the work. m_tip and m_axis
        // stay untouched, so the next cut can go on from the last one.
        m_program.moves.push_back({std::make_shared<Setup>(body, kFlute, 0, adds), false,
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
            // Right after a boolean this is the place of its body, not the start of a cut.
            to = m_program.moves.empty() ? m_tip : m_program.moves.back().getPose(0).tip;
            break;
        case 1: // along the axis, or nearly so
            // The second term is either zero or about 1e-5 long, so half of these moves are
            // exactly along the axis and the others lean by a hair.
            to += m_axis * m_dice.Pick(-5, 5) + m_dice.PickDirection() * (m_dice.Throw(2) * 1e-5);
            break;
        case 2: // square to it
            // Gives a move of no length if the drawn direction is parallel to the axis.
            to += Cross(m_axis, m_dice.PickDirection());
            break;
        default:
            // A coordinate stays the same one time in three, which makes moves parallel to the
            // sides; if all three stay, the tool stands still. The 3 on either side lets it leave
            // the cube.
            for (int i = 0; i < 3; ++i)
                if (m_dice.Throw(3) != 0)
                    to[i] = m_dice.Pick(-3, kSize + 3);
            // Lengthens the way in x and y to 51 times and leaves z alone: from x = 2 to 5 becomes
            // from 2 to 155.
            if (!m_setup->spindle && m_dice.Throw(12) == 0)
                to += Vector{to.x - from.x, to.y - from.y, 0} * 50; // far beyond the stock
        }
        Vector axis = m_axis;
        if (m_dice.Throw(GetRarity()) == 0)
            axis = m_dice.PickDirection();
        AddCut(from, to, axis);
    }

    /// Makes a hole or a pocket, leaves it, comes back and leaves it again.
    void AddCycle()
    {
        const Vector deep = m_tip;
        const Vector above = deep + cadcam::Normalized(m_axis) * 20;
        const Vector along = Cross(m_axis, m_dice.PickDirection());
        // Going in and clearing the pocket must cut. The moves that follow are rapid and run
        // through the room made here.
        m_isRapid = false;
        AddCut(above, deep, m_axis);
        // The cross product is zero if the drawn direction is parallel to the axis. Such a
        // direction gives no pocket, and normalizing it further down would fail.
        if (m_dice.Throw(2) == 0 && Length(along) > 0)
        {
            // Square to both the axis and the first side, so the three cuts follow three sides of
            // a rectangle that is 1 to 4 wide.
            const Vector aside = cadcam::Normalized(Cross(m_axis, along)) * m_dice.Pick(1, 4);
            for (const Vector& next : {deep + along, deep + along + aside, deep + aside})
                AddCut(m_tip, next, m_axis);
        }
        m_isRapid = true;
        // Lifts by the same offset from wherever the tool stands. Without a pocket this already
        // ends at the point above, and the next move has no length.
        AddCut(m_tip, m_tip + above - deep, m_axis);
        AddCut(m_tip, above, m_axis);
        AddCut(above, deep, m_axis);
        AddCut(deep, above, m_axis);
        // At least five moves were added and at most three go, so the cut into the material always
        // stays and any of the later ones can come last.
        for (int count = m_dice.Throw(4); count > 0; --count) // only the last report is judged
            m_program.moves.pop_back();
    }

    void AddCut(const Vector& from, const Vector& to, Vector last)
    {
        const Vector first = m_axis;
        const Vector a = cadcam::Normalized(first);
        Vector b = cadcam::Normalized(last);
        // For unit vectors this is twice the tangent of half the angle between them: 2 at 90
        // degrees, and the limit of 3 at about 113. Opposite axes divide by zero and give
        // infinity, which the comparison refuses.
        const auto getSpeed = [&] { return 2 * Length(b - a) / Length(b + a); };
        constexpr double kFastest = 3; // or the axis nearly flips over
        // Drops the turn but keeps the way. As getSpeed reads b by reference, it returns 0 for the
        // move stored below.
        if (!(getSpeed() < kFastest))
            last = first, b = a;
        const bool isEven = m_setup->spindle || !m_setup->tool->IsWire(); // whose ends go straight
        const double angle = std::atan2(Length(Cross(a, b)), Dot(a, b));
        constexpr double kSameAxis = 1e-6;
        const auto getPose = [=](double time) -> Move::Pose
        {
            const Vector tip = from + (to - from) * time;
            // For nearly equal axes both sines come close to 0, and their sum would have no usable
            // direction.
            if (angle <= kSameAxis)
                return {tip, a};
            // Tools turn at an even rate, while the ends of a wire go straight, so its axis is
            // mixed linearly and gets shorter on the way. Half way through a turn of 90 degrees
            // its length is 0.707, which is the share of the wire.
            const Vector axis =
                isEven ? a * std::sin((1 - time) * angle) + b * std::sin(time * angle) : a + (b - a) * time;
            return {tip, cadcam::Normalized(axis), Length(axis)};
        };
        // The length is a bound for both ends of a wire: what the tip travels plus what the far
        // end gains by the turn.
        m_program.moves.push_back(
            {m_setup, m_isRapid, "Cut(" + PrintFrame(from, first) + ", " + PrintFrame(to, last) + ')',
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
        // Only the part square to the normal counts, so the centre may lie higher or lower than
        // the tip without changing the circle.
        const Vector radial = toTip - up * Dot(toTip, up);
        const double radius = Length(radial);
        // Too close to the axis there is no sensible circle, and getPose would divide by a radius
        // near 0.
        if (radius < 0.1)
            return AddLine();
        // Up to a full circle either way; round dice give multiples of 45 degrees, 0 among them.
        const double sweep = m_dice.Pick(-8, 8) * 45;
        const double height = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(-5, 5);
        const double widening = m_dice.Throw(2) == 0 ? 0 : m_dice.Pick(0, 5);
        const auto getPose = [=, tip = m_tip, axis = cadcam::Normalized(m_axis)](double time) -> Move::Pose
        {
            const double angle = sweep * time * std::numbers::pi / 180;
            const Vector turned = radial * std::cos(angle) + Cross(up, radial) * std::sin(angle);
            // Turns around the point of the axis level with the tip. With a radius of 5 and a
            // widening of 2 the factor ends at 1.4, so the radius ends at 7.
            return {tip - radial + turned * (1 + widening * time / radius) + up * (height * time), axis};
        };
        // An upper bound: the whole arc is counted at the widest radius, and rise and widening are
        // added in full.
        const double length =
            std::abs(sweep) * std::numbers::pi / 180 * (radius + widening) + std::abs(height) + widening;
        using Point = cadcam::qdTPoint3d<float>;
        const Frame start = MakeFrame(m_tip, m_axis);
        const std::string before = PrintFrame(m_tip, m_axis) + ", ";
        const Vector toldCenter = Tell(center);
        const Vector toldNormal = m_disturbance.Turn(normal);
        // This kind of move is given its end instead of its sweep, and after no turn or a full one
        // the end would not tell which was meant.
        if (sweep != 0 && std::abs(sweep) < 360 && m_dice.Throw(2) == 0)
        {
            const Vector end = getPose(1).tip;
            // The sense of rotation lies in the normal alone: -90 degrees around z is told as a
            // turn around -z.
            const Vector along = sweep > 0 ? toldNormal : -toldNormal;
            m_program.moves.push_back({m_setup, m_isRapid,
                "CircularCut(" + before + PrintFrame(end, m_axis) + ", " + Print(toldCenter) + ", " + Print(along) +
                    ')',
                {std::make_shared<VerifierUtil::qdCircularMove>(
                    start, MakeFrame(end, m_axis), Point(toldCenter), Point(along))},
                getPose, length, 0});
        }
        else
            m_program.moves.push_back({m_setup, m_isRapid,
                "CircularSweepCut(" + before + Print(sweep) + ", " + Print(toldCenter) + ", " + Print(toldNormal) +
                    ", " + Print(height) + ", " + Print(widening) + ')',
                {std::make_shared<VerifierUtil::qdCircularSweepMove>(start, static_cast<float>(sweep),
                    Point(toldCenter), Point(toldNormal), static_cast<float>(height), static_cast<float>(widening))},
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
            // The path is seen from the stock, so the tool circles against the sense in which the
            // stock turns.
            const double angle = -sweep * time;
            const Vector stands = tip + way * time;
            // Turn moves points around a spindle that need not pass through zero, so the axis is
            // found as the difference of two turned points.
            return {spindle.Turn(stands, angle), spindle.Turn(stands + axis, angle) - spindle.Turn(stands, angle)};
        };
        const auto angle = static_cast<float>(sweep);
        // The tool is never farther from the spindle than its first distance plus the whole way,
        // which makes the length below an upper bound.
        const double radius = Length(spindle.GetArm(m_tip)) + Length(way);
        m_program.moves.push_back({m_setup, m_isRapid,
            "Move(VerifierUtil::qdThreadMove(" + PrintFrame(m_tip, m_axis) + ", " + PrintFrame(m_tip + way, m_axis) +
                ", 0, " + Print(angle) + "))",
            {std::make_shared<VerifierUtil::qdThreadMove>(
                MakeFrame(m_tip, m_axis), MakeFrame(m_tip + way, m_axis), 0.0f, angle)},
            getPose, Length(way) + std::abs(sweep) * radius, std::abs(sweep)});
        const Move::Pose end = getPose(1);
        // Both are taken as seen from the turned stock, so the next move joins on there.
        m_tip = end.tip;
        m_axis = end.axis;
    }

    Dice m_dice;
    // Kept apart from the disturbance, since a disturbance of zero still asks for round numbers
    // and the rapid tolerance.
    bool m_isDisturbed;
    Disturbance m_disturbance;
    Program m_program{};
    bool m_isRapid = false;
    std::shared_ptr<const Setup> m_setup;
    Vector m_tip; ///< where the last move ended
    // Not always of length 1, so it is normalized wherever a unit vector is needed.
    Vector m_axis;
};
} // namespace

Program DrawProgram(unsigned seed)
{
    // GetProgram returns a reference into the temporary drawer; returning by value copies the
    // program before the drawer is destroyed.
    return Drawer(seed).GetProgram();
}

MATH::Quaternion<float> Disturbance::GetRotation() const
{
    // The angle is kept in radians, but FromAxisAngle is given degrees.
    const double degrees = angle * 180 / std::numbers::pi;
    return MATH::Quaternion<float>::FromAxisAngle(
        static_cast<float>(degrees), cadcam::qdTPoint3d<float>(hinge.direction));
}

double Disturbance::GetReach() const
{
    // A turn moves a point by at most the angle times its distance from the hinge, so this counts
    // on distances up to kSize.
    return angle * kSize + Length(shift) + (goesThroughInches ? 2e-4 : 0);
}

Disturbance DrawDisturbance(unsigned seed)
{
    std::mt19937 random(seed);
    const auto pick = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    // With z at 0.1 or more the vector is never zero and can always be normalized.
    const auto pickDirection = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(0.1, 1)}); };
    // Zero in three of ten cases; otherwise the exponent is even, so all magnitudes are equally
    // likely. A largest size of 1e-3 gives 1e-7 to 1e-3.
    const auto pickSize = [&](double largest) { return pick(0, 1) < 0.3 ? 0 : largest * std::pow(10, pick(-4, 0)); };
    Disturbance disturbance;
    disturbance.hinge.direction = pickDirection();
    disturbance.angle = pickSize(0.2 * std::numbers::pi / 180);
    disturbance.shift = pickDirection() * pickSize(1e-3);
    disturbance.goesThroughInches = pick(0, 1) < 0.3;
    return disturbance;
}

Program DrawRoundProgram(unsigned seed, const Disturbance& disturbance)
{
    // The drawer copies the disturbance, and the functions in the program hold copies too, so the
    // argument need not outlive this call.
    return Drawer(seed, &disturbance).GetProgram();
}
} // namespace Verifier::Programs
