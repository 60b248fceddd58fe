#include "qdVerifierCore/src/turning/SweepBody.h"

#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/src/turning/SweepSection.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <functional>
#include <utility>

namespace Verifier
{
namespace
{
using Vector = qdvSpindleAxis::Vector;

/// Finds what a body sweeps while the stock turns, as a region in the half-plane beside the axis (x along the axis, y
/// the distance from it). Only the region near the material is exact.
///
/// A point of the stock moves on a circle about the axis. If this circle meets the body, it either lies completely
/// inside, and then also passes the body's section with the half-plane. Or it enters the body through some face. So the
/// region is the union of
///
/// 1. the section of the body with the half-plane,
/// 2. all parts of faces through which circles enter, turned about the axis into the half-plane.
///
/// Only lines are collected, each with the region on its left. Where two parts share a border, their lines run in
/// opposite directions and cancel out. The rest is the outline.
class BodySweep
{
public:
    BodySweep(const qdvSpindleAxis& axis, const qdvTurnedSpace& material, double tolerance)
        : m_axis(axis), m_tolerance(tolerance), m_space(material.Grown(10 * tolerance))
    {
        m_sides.clear();
        m_lines.clear();
    }

    std::vector<Vector> Place(const std::vector<Vector>& points, const Vector& way) const
    {
        std::vector<Vector> places;
        places.reserve(points.size());
        for (const Vector& point : points)
            places.push_back(m_axis.ToSpindle(point + way));
        return places;
    }

    void AddTriangle(const Vector& a, const Vector& b, const Vector& c, std::uint32_t)
    {
        const std::array<Vector, 3> corners{a, b, c};
        AddSection(corners);
        if (!IsOutside(corners, m_space))
            AddEntered(corners);
    }

    cadcam::qd2dRegion GetRegion()
    {
        JoinSides();
        const auto& [first, last, radius] = m_space;
        const cadcam::qd2dRegion limits{{{first, 0}, {last, 0}, {last, radius}, {first, radius}}};
        // The outline's chords may cut off a little, which would leave a film for the next move to collide with. So the
        // region is rather too large than too small.
        const cadcam::qd2dRegion swept = cadcam::Cover(TraceLines(), limits, m_tolerance / 2, m_tolerance);
        return ClipAboveZero(cadcam::Simplify(swept, m_tolerance / 2));
    }

private:
    using Corner = std::array<double, 3>;
    using Line = std::pair<Corner, Corner>;

    /// A side of a face, and the part of it where circles enter, from `first` to `last`.
    struct Side
    {
        Vector from;
        Vector to;
        Vector first;
        Vector last;
    };

    void AddLine(const Vector& from, const Vector& to)
    {
        if (from != to)
            m_lines.push_back({{from.x, from.y, from.z}, {to.x, to.y, to.z}});
    }

    /// Adds the line where the half-plane cuts a face.
    void AddSection(const std::array<Vector, 3>& corners)
    {
        Vector ends[2];
        bool isCut = false;
        for (int i = 0; i < 3; ++i)
        {
            const Vector& from = corners[i];
            const Vector& to = corners[(i + 1) % 3];
            const bool goesUp = from.z < 0;
            if (goesUp == (to.z < 0))
                continue;
            // Always from the lower end, so that the neighbouring face finds exactly the same point.
            const Vector& low = goesUp ? from : to;
            const Vector& high = goesUp ? to : from;
            ends[goesUp] = low + (high - low) * (low.z / (low.z - high.z));
            ends[goesUp].z = 0;
            isCut = true;
        }
        if (!isCut)
            return;
        const auto& [from, to] = ends;
        const auto clip = [](const Vector& place) { return Vector{place.x, std::max(place.y, 0.0), 0}; };
        const bool passesAxis = (from.y < 0) != (to.y < 0);
        const Vector onAxis{passesAxis ? from.x + (to.x - from.x) * (from.y / (from.y - to.y)) : to.x, 0, 0};
        AddLine(clip(from), passesAxis ? onAxis : clip(to));
        if (passesAxis)
            AddLine(onAxis, clip(to));
    }

    void AddEntered(const std::array<Vector, 3>& corners)
    {
        const Vector normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
        const auto getSpeed = [&normal](const Vector& place) { return normal.z * place.y - normal.y * place.z; };
        Vector border[2];
        bool hasBorder = false;
        for (int i = 0; i < 3; ++i)
        {
            const Vector& from = corners[i];
            const Vector& to = corners[(i + 1) % 3];
            const double speed = getSpeed(from);
            const double next = getSpeed(to);
            const bool isEntered = speed > 0;
            if (!isEntered && next <= 0)
                continue;
            Side& side = m_sides.emplace_back(from, to, from, to);
            if (isEntered == (next > 0))
                continue;
            hasBorder = true;
            (isEntered ? side.last : side.first) = border[!isEntered] = from + (to - from) * (speed / (speed - next));
        }
        if (hasBorder)
            AddLine(border[0], border[1]);
    }

    /// Two neighbouring faces have a common side, in opposite directions. What belongs to both cancels out, and only
    /// the rest becomes lines.
    void JoinSides()
    {
        constexpr std::uint32_t kNone = -1;
        // For each hash value, the last side that has it.
        std::vector<std::uint32_t> last(std::bit_ceil(m_sides.size()), kNone);
        std::vector<std::uint32_t> previous(m_sides.size());
        for (std::uint32_t i = 0; i < m_sides.size(); ++i)
        {
            const Side& side = m_sides[i];
            constexpr Vector kUneven{1, 1.37, 2.11};
            const std::size_t key = std::hash<double>()(Dot(side.from + side.to, kUneven));
            std::uint32_t& lastWithKey = last[key & (last.size() - 1)];
            std::uint32_t* back = &lastWithKey;
            while (*back != kNone && (m_sides[*back].from != side.to || m_sides[*back].to != side.from))
                back = &previous[*back];
            if (*back == kNone)
            {
                previous[i] = std::exchange(lastWithKey, i);
                continue;
            }
            const Side& other = m_sides[*back];
            AddLine(side.first, other.last);
            AddLine(other.first, side.last);
            *back = previous[*back];
        }
        for (std::uint32_t i : last)
            for (; i != kNone; i = previous[i])
                AddLine(m_sides[i].first, m_sides[i].last);
    }

    /// Connects the lines to closed outlines, with the region on their left. Points are rounded to a fine grid, since
    /// lines that nearly coincide would cross each other everywhere.
    cadcam::qd2dRegion TraceLines()
    {
        const double step = m_tolerance / 64;
        const auto toGrid = [step](double place) { return std::round(place / step) * step; };
        std::ranges::sort(m_lines);
        std::vector<std::uint8_t> isDone(m_lines.size());
        cadcam::qd2dRegion outlines;
        for (std::size_t first = 0; first < m_lines.size(); ++first)
        {
            cadcam::qd2dPolygon polygon;
            for (std::size_t i = first; i < m_lines.size() && !isDone[i];)
            {
                isDone[i] = true;
                const auto& [from, to] = m_lines[i];
                AppendTurned({from[0], from[1], from[2]}, {to[0], to[1], to[2]}, m_tolerance, polygon);
                i = std::ranges::lower_bound(m_lines, to, {}, &Line::first) - m_lines.begin();
                while (i + 1 < m_lines.size() && isDone[i] && m_lines[i + 1].first == m_lines[i].first)
                    ++i;
            }
            for (auto& corner : polygon)
                corner = {toGrid(corner.x), toGrid(corner.y)};
            if (polygon.size() > 2)
                outlines.push_back(std::move(polygon));
        }
        return outlines;
    }

    const qdvSpindleAxis& m_axis;
    double m_tolerance;
    qdvTurnedSpace m_space;

    // Static only to reuse the memory, as allocating it takes long.
    static inline thread_local std::vector<Side> m_sides;
    static inline thread_local std::vector<Line> m_lines;
};
} // namespace

cadcam::qd2dRegion SweepBody(const SI::ClosedSurface& body, const SI::SurfaceStep& step, const qdvSpindleAxis& axis,
    const qdvTurnedSpace& material, double tolerance)
{
    if (material.IsEmpty())
        return {};
    BodySweep sweep(axis, material, tolerance);
    SI::SurfaceSweep(body, step, {tolerance}).AddTo(sweep);
    return sweep.GetRegion();
}
} // namespace Verifier
