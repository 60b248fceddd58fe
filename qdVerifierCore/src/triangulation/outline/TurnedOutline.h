#pragma once

#include "qdVerifierCore/src/triangulation/ThreadCorners.h"
#include "qdVerifierCore/src/triangulation/outline/Axis.h"

#include <array>
#include <optional>
#include <utility>
#include <vector>

namespace Verifier::Dual::Outline
{
/// The outline of a turned stock next to an end. All nails around the axis meet the same one, each at another place: so
/// they know surfaces that those beside the end miss, and how wide each is. All is told in the frame of the stock.
class TurnedOutline
{
public:
    /// A nail that runs along a surface doesn't end on it, but where the next one begins. An end without data is just a
    /// place, for which only threads matter.
    TurnedOutline(const qdvExtFieldWorkpiece& stock, const End& end, bool runsAlong, const Axis& axis);

    /// Whether a turned surface is a chamfer, by what its normal has along the axis. Others have threads as wide all
    /// along.
    static bool IsSlanted(double along) { return std::abs(along) > kNear && std::abs(along) < kSame; }

    /// Whether the stock is round there, or a thread. What a mill has left beside a narrow turned surface doesn't
    /// count.
    bool IsRound() const { return m_isRound; }

    /// That of the stock's spindle, whose threads aren't known.
    bool IsAround(const Axis& spindle) const;

    /// How far from the end nails are asked, in their distances: at the border of a fillet also beyond the other one.
    double GetReach() const { return m_runsAlong ? 3.3 : 2.5; }

    /// The radius of those that are left out, in nail distances.
    static constexpr double kLargestFillet = 1.77;

    /// What lies beside the surface at the end, if that is narrow: on both sides the first one that isn't, or that ends
    /// at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> FindSides() const;

    /// Whether there is a thread, whose outline consists of faces.
    bool HasThread() const { return !m_faces.empty(); }

    /// What the end shows beside a thread, and where it goes on a way out of the material.
    End FindShown(const Vector& way) const;

    /// Where faces that are shown meet in a box.
    std::optional<ThreadCorners> FindCorners(
        const geom::TAlignedBox3<float>& box, const std::vector<const Crossing*>& ends) const;

private:
    static constexpr double kRound = 0.008; ///< the most of a normal around the axis; flanks of fine threads have 0.009
    static constexpr double kMilled = 0.05; ///< the same of threads that mills have left
    static constexpr double kSteepest = 4;  ///< rise of threads with narrow flanks, in nail distances; ramps rise more

    // In nail distances.
    static constexpr double kNarrow = 0.9;
    static constexpr double kMissed = 0.97; ///< what is narrower may lie between all nails

    static constexpr double kBeyond = 0.25; ///< that ends may lie beyond their arc, as a share of it

    struct Side
    {
        double width = 0; ///< of the surface at the end, up to there
        const End* next = nullptr;
    };

    /// A surface beside a thread, by its first end along the axis.
    struct Face : End
    {
        double first;
        double last;
        double lowest; ///< as seen from the thread, which ends other surfaces higher or lower all around
        double highest;
        bool isOwn = false; ///< of the end in question
    };

    Vector GetOutwards(const Vector& place) const { return Normalized(place - m_along * Dot(place, m_along)); }

    /// Of a thread; other grooves have none.
    bool IsFlank(const End& end) const;

    /// Whether the mill of the thread has left it.
    bool IsOfThread(const End& end) const;

    bool IsChamfer(const End& end) const { return end.data && !IsFlank(end) && IsSlanted(Dot(end.normal, m_along)); }

    bool IsLevel(const End& end) const { return std::abs(Dot(end.normal, m_along)) > kSame; }

    /// Of a thread that turns by 1; 0 without one. Each flank tells it but roughly, and other surfaces nothing alike.
    double GetRise() const;

    bool IsTurned(const End& end) const { return std::abs(Dot(end.normal, m_aside)) <= m_roughest; }

    /// What a normal has around the axis. Where mills have left it rough, the thread's rise tells it.
    double GetAround(const End& end) const;

    /// Whether an end is on a round surface or a flank of the thread there.
    bool GoesAround(const End& end);

    /// Turns the ends of nails to where the first one is, or those that are farther along the axis. Returns whether all
    /// surfaces go around it; the rest may be needed if they don't.
    bool LookAround(bool needsRest, const Vector& farther = {});

    bool IsOn(const End& end, const End& other) const { return end.IsOn(other, kFlat, GetNear()); }

    /// How far ends may be from a surface that they are on. Mills go around in short steps.
    double GetNear() const;

    bool IsWide(const End& own) const;

    double GetTurn(const Vector& from, const Vector& to) const { return Dot(Cross(from, to), m_aside); }

    /// On a way along the outline, which is 1 or -1: the nearest end on another surface, or else the last one on this.
    std::pair<const End*, bool> FindNext(const End& end, double way) const;

    /// How far a surface goes on towards another one: not at all if both are pieces of a small fillet, whose chord is
    /// square to the sum of their normals. Where the stock crosses the axes, nails meet few of them. Beside threads,
    /// narrow surfaces may only look so.
    double GetWidth(const End& end, const End& next) const;

    /// A surface also counts as wide where it goes on until nothing else is within reach.
    Side Follow(double way) const;

    bool IsHollow(const End& low, const End& high) const { return GetTurn(low.normal, high.normal) > 0; }

    /// Moves the end of another turn along its face to below a chamfer. Returns whether the face goes on there.
    bool GoBelow(End& end, const End& chamfer, const std::vector<End>& thread) const;

    /// Another turn of a thread has its faces in their whole width, where a chamfer leaves less than nails meet here.
    void AddTurn(const Vector& farther, const std::vector<End>& chamfers);

    /// Beside a thread that meets a chamfer, the outline runs along the axis. Ends may seem to lie a bit beyond their
    /// face, as its corners rise.
    void FindFaces();

    /// Where the end goes if it shows another face.
    End MoveTo(const End& face, const Vector& way) const;

    /// The face that goes on beyond both sides of another one: where a thread comes in through a chamfer, its notch is
    /// narrower than nails show. The thread's own faces have none, nor do level ones.
    std::vector<Face>::const_iterator FindAround(const Face& face) const;

    /// A chamfer goes on over a notch that is too narrow for some nails, so that all cells leave out the same one.
    void JoinOverNotches();

    /// Where two faces meet in the plane of the outline.
    Vector Meet(const End& one, const End& other) const;

    /// Small fillets are shown as corners, so the surfaces beside them go on until they meet. So do those beside a face
    /// that ends before it begins.
    bool LeaveOutFillet();

    const qdvExtFieldWorkpiece& m_stock;
    double m_spacing;
    bool m_runsAlong;
    Vector m_start;    ///< a place on the axis, from which all others count
    Vector m_along;    ///< the axis
    Vector m_outwards; ///< from there to the end
    Vector m_aside;
    std::vector<End> m_ends;          ///< the one in question comes first
    std::vector<Face> m_faces;        ///< beside a thread, in their order along the axis
    std::vector<const Face*> m_shown; ///< those that aren't left out
    std::vector<Vector> m_corners;    ///< between them
    const ToolWays* m_ways;
    const ToolWays::Cutter* m_cutter; ///< which has left the thread, if that is milled
    double m_rise;                    ///< as that of the axis
    double m_roughest;                ///< the most of a normal around it
    bool m_isRound = false;
};
} // namespace Verifier::Dual::Outline
