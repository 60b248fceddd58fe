#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/outline/Axis.h"
#include "qdVerifierCore/src/triangulation/outline/OutlineCorners.h"

#include <utility>
#include <vector>

namespace Verifier::Dual::Outline
{
/// A nail end, turned around an axis into the half-plane of another one, the "end in question". There, x counts along
/// the axis and y outwards; z of the normal is how much it leans around the axis.
struct TurnedEnd : End
{
    double aside = 0;        ///< how far it was from the half-plane before it was turned
    double askew = 0;        ///< how much its normal leans around the axis, apart from the rise of its thread
    bool isOfThread = false; ///< whether the mill has left it that has cut the thread
    bool isFlank = false;    ///< whether it lies on a flank of a thread; turned grooves have no flanks
    bool isInferred = false; ///< whether no nail has met it, but a rounding or flank beside it tells its place

    bool IsLevel() const { return std::abs(normal.x) > kSame; }
    bool IsChamfer() const { return data && !isFlank && IsSlanted(normal.x); }

    /// Whether a turned surface is a chamfer, by the part of its normal along the axis.
    static bool IsSlanted(double along) { return std::abs(along) > kNear && std::abs(along) < kSame; }
};

/// Whether there may be a thread around the spindle, in a box or near a place. Most turned surfaces have none, and this
/// takes far less time than to turn all nail ends. Surfaces that mills have left don't count. Both ask the same nails,
/// so a box without a thread has no place near one, and blocks of a picture agree about places that they share.
bool MayHaveThread(NailsInSight& nails, const SweptPlaces& swept, const geom::TAlignedBox3<float>& space);
bool MayHaveThread(NailsInSight& nails, const SweptPlaces& swept, const Vector& place);

/// Collects the nail ends near one in question, and turns them all around an axis into its half-plane. On a turned part
/// or a thread they all lie on one outline there, each at another place. So together they show surfaces that single
/// nails miss, and how wide these are.
class TurnedEnds
{
public:
    static constexpr double kLeastRise = 0.001; ///< how much the normal of a flank leans around the axis at least
    static constexpr double kReach = 2.5;       ///< in nail distances: how far from the end nails are asked, as a rule

    /// `own` is the end in question. Without data it is just a place.
    TurnedEnds(NailsInSight& nails, const End& own, double reach, const Axis& axis);

    /// Collects the ends around. Returns whether all their surfaces go around the axis. If some don't, the search stops
    /// there unless `needsRest` is set.
    bool LookAround(bool needsRest);

    /// Adds the ends near another place, which lies so much farther around the axis (`turn`) and along it, as if they
    /// were near the end in question. Stops at the first one that doesn't go around the axis, unless `needsRest`.
    bool AddEnds(std::vector<TurnedEnd>& ends, double turn, double farther, bool needsRest);

    const std::vector<TurnedEnd>& Get() const { return m_ends; }
    const TurnedEnd& GetOwn() const { return m_ends.front(); }

    /// On which side of the surface the material lies: -1 around a bore, else 1.
    double GetSide() const { return std::copysign(1, GetOwn().normal.y); }

    /// Whether moves that have left some of the ends have also left others that don't go around the axis, as where
    /// milled threads end.
    bool IsRough() const { return m_isRough; }

    /// Whether an end is on a round surface or a flank of the thread there.
    bool GoesAround(const TurnedEnd& end);

    bool IsTurned(const TurnedEnd& end) const { return std::abs(end.askew) <= m_roughest; }
    bool IsOn(const End& end, const End& other) const { return end.IsOn(other, kFlat, GetNear()); }

    /// How far ends may be from a surface and still lie on it. Mills go around in short steps, which leaves it uneven.
    double GetNear() const { return (IsMilled() ? kMilled : kNear) * m_spacing; }
    double GetSpacing() const { return m_spacing; }

    /// Whether a corner of the thread's mill has left an end, and none of its faces.
    bool IsAtCorner(const TurnedEnd& end) const;

    /// Whether the thread is known to be milled. Turned ones aren't known before nails meet them.
    bool IsMilled() const { return m_axis.rise != 0; }

    /// Whether the thread may have other turns like this one.
    bool HasTurns() const { return m_axis.isWhole; }

    /// How far the thread goes on along the axis per radian, as ends or moves tell it; 0 without a thread.
    double GetRise() const { return m_rise; }

    /// Moves the end in question in the direction `way` onto another face. Returns it in the frame of the stock.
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
    static constexpr double kMilled = 0.05;    ///< how uneven milled threads are: lean of normals, and distance of ends
    static constexpr double kOtherAxis = 0.25; ///< lean beside milled threads, where mills come and leave on other arcs
    static constexpr double kTurned = 0.008;   ///< lean of normals of turned surfaces; flanks of fine threads: 0.009

    const Axis& FindOwnAxis(const qdvVertexData& end) const;
    TurnedEnd Turn(const Vector& place, const Vector& normal, const qdvVertexData* data) const;

    NailsInSight& m_nails;
    Axis m_axis;
    double m_spacing;
    double m_reach;
    double m_roughest; ///< how much normals of surfaces around the axis may lean, apart from flanks
    double m_rise;
    bool m_isRough = false;
    Vector m_outwards; ///< from the axis to the end in question
    Vector m_aside;
    std::vector<TurnedEnd> m_ends;                                 ///< the end in question comes first
    mutable std::vector<std::pair<std::uint32_t, Axis>> m_known{}; ///< the axes of moves, by their numbers
};
} // namespace Verifier::Dual::Outline
