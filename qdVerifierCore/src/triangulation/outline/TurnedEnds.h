#pragma once

#include "qdVerifierCore/src/triangulation/outline/Axis.h"

#include <utility>
#include <vector>

namespace Verifier::Dual::Outline
{
/// An end as its axis sees it: x counts along the axis, y outwards to the end in question, z around.
struct TurnedEnd : End
{
    double aside = 0;        ///< how far it has been turned
    double askew = 0;        ///< what its normal has around the axis, other than its move leaves it all along
    bool isOfThread = false; ///< the mill of the thread has left it
    bool isFlank = false;    ///< of a thread; other grooves have none
    bool isTold = false;     ///< by the rounding or the flank beside it, which nails met

    bool IsLevel() const { return std::abs(normal.x) > kSame; }
    bool IsChamfer() const { return data && !isFlank && IsSlanted(normal.x); }

    /// Whether a turned surface is a chamfer, by what its normal has along the axis. Others have threads as wide all
    /// along.
    static bool IsSlanted(double along) { return std::abs(along) > kNear && std::abs(along) < kSame; }
};

/// How far the outline turns from one normal to another.
inline double GetTurn(const Vector& from, const Vector& to)
{
    return from.x * to.y - from.y * to.x;
}

/// Whether nails may meet a thread about the axis in a space, or as near to a place as `TurnedEnds` asks them. It takes
/// far less than to turn them, and most turned surfaces have none.
bool MayHaveThread(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& space, const Axis& axis);
bool MayHaveThread(const qdvExtFieldWorkpiece& stock, const Vector& place, const Axis& axis);

/// The ends of nails around an axis, turned to where one of them is. There all are on one outline, each at another
/// place of it: so they know surfaces that the nails beside that one miss, and how wide each is.
class TurnedEnds
{
public:
    static constexpr double kLeastRise = 0.001; ///< of a flank's normal around the axis
    static constexpr double kReach = 2.5;       ///< in nail distances: how far from the end nails are asked, as a rule

    /// An end without data is just a place.
    TurnedEnds(const qdvExtFieldWorkpiece& stock, const End& own, double reach, const Axis& axis);

    /// Returns whether all surfaces go around the axis. Those that do may be needed if others don't.
    bool LookAround(bool needsRest);

    /// Those so far around and along the axis, moved back; none after the first that doesn't go around it unless the
    /// rest is needed.
    bool AddEnds(std::vector<TurnedEnd>& ends, double turn, double farther, bool needsRest);

    const std::vector<TurnedEnd>& Get() const { return m_ends; }
    const TurnedEnd& GetOwn() const { return m_ends.front(); }

    /// Of the axis on which the material lies there: -1 around a bore.
    double GetSide() const { return std::copysign(1, GetOwn().normal.y); }

    /// Whether moves that have left the rest have also left ends that don't go around. Mills' threads end like that.
    bool IsRough() const { return m_isRough; }

    /// How far from the end nails have been asked, in their distances.
    double GetFarthest() const { return m_farthest; }

    /// Whether an end is on a round surface or a flank of the thread there.
    bool GoesAround(const TurnedEnd& end);

    bool IsTurned(const TurnedEnd& end) const { return std::abs(end.askew) <= m_roughest; }
    bool IsOn(const End& end, const End& other) const { return end.IsOn(other, kFlat, GetNear()); }

    /// How far ends may be from a surface that they are on. Mills go around in short steps.
    double GetNear() const { return (IsMilled() ? kMilled : kNear) * m_spacing; }
    double GetSpacing() const { return m_spacing; }

    /// Whether a corner of the thread's mill has left an end, and none of its faces.
    bool IsAtCorner(const TurnedEnd& end) const;

    /// Whether a mill has left a thread there. Others aren't known before nails meet them.
    bool IsMilled() const { return m_axis.rise != 0; }

    /// Whether a thread may have other turns like that one.
    bool HasTurns() const { return m_axis.isWhole; }

    /// Of the thread that ends have told, or its mill; 0 without one.
    double GetRise() const { return m_rise; }

    /// Where the end in question goes on a way if it shows another face, in the frame of the stock.
    End MoveTo(const End& face, const Vector& way) const;

    /// Back to the frame of the stock.
    End ToStock(const End& end) const { return {ToStock(end.place) + m_axis.place, ToStock(end.normal), end.data}; }
    Vector ToStock(const Vector& way) const { return m_axis.way * way.x + m_outwards * way.y + m_aside * way.z; }
    TurnedEnd FromStock(const End& end) const { return Turn(end.place - m_axis.place, end.normal, end.data); }
    Vector FromStock(const Vector& way) const
    {
        return {Dot(way, m_axis.way), Dot(way, m_outwards), Dot(way, m_aside)};
    }

private:
    static constexpr double kMilled = 0.05; ///< how rough threads are that mills have left: of a normal, and to a nail
    static constexpr double kOtherAxis = 0.25; ///< the most beside one, as mills come and leave on arcs of their own
    static constexpr double kTurned = 0.008;   ///< the same of a normal; flanks of fine threads have 0.009

    const Axis& FindOwnAxis(const qdvVertexData& end) const;
    TurnedEnd Turn(const Vector& place, const Vector& normal, const qdvVertexData* data) const;

    const qdvExtFieldWorkpiece& m_stock;
    Axis m_axis;
    double m_spacing;
    double m_reach;
    double m_roughest; ///< the most of a normal around the axis, unless it is a flank's
    double m_rise;
    double m_farthest = 0;
    bool m_isRough = false;
    Vector m_outwards; ///< from the axis to the end in question
    Vector m_aside;
    std::vector<TurnedEnd> m_ends;                                 ///< that one comes first
    mutable std::vector<std::pair<std::uint32_t, Axis>> m_known{}; ///< by the move
};
} // namespace Verifier::Dual::Outline
