#pragma once

#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/moves/qdMove.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"

#include <array>
#include <cmath>
#include <functional>
#include <memory>
#include <numbers>
#include <optional>
#include <string>
#include <vector>

namespace Verifier::Programs
{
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
inline VerifierUtil::qdvToolBehavior MakeBehavior(Parts changing, Parts checked, bool adds)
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
            const Vector aside = toPlace - axis * height;
            return {std::sqrt(Dot(aside, aside)), height};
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
        const double byTurn = turn == 0 ? 0 : turn * (Length(located) + stretch.halfTime * length);
        const double byTime = stretch.halfTime * (length + byTurn);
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
} // namespace Verifier::Programs
