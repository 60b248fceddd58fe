/*
 * Finds the material within an offset of a mesh's triangles, as intervals along the nails of one
 * board. FindOffsetMaterial turns the triangles so that the nails run along z and shares them out
 * to portions of a few rows, which are then handled in parallel. For each portion, FindStretches
 * intersects the listed triangles with the nails in their reach and unites the intervals on each
 * nail. Their ends, with outward normal and tag, finally become pairs of surface points. Heights
 * stay doubles until MakePoint subtracts the board's base.
 */
#include "qdVerifierCore/src/workpiece/OffsetMeshNails.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "meshes/qdTFractedMesh.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/UniteIntervals.h"
#include "qdVerifierCore/SolidIntersection/src/swept/Overlap.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;

/// One end of an interval of material.
struct End
{
    double height;
    Point normal{}; ///< points out of the material; any length
    std::int32_t tag = 0;
};

struct Stretch
{
    // Starts inside out, which makes it empty and lets the first point passed to Extend set both
    // ends. A nail that only touches the body gets two equal ends, and that doesn't count as
    // empty.
    End low{std::numeric_limits<double>::max()};
    End high{std::numeric_limits<double>::lowest()};

    bool IsEmpty() const { return low.height > high.height; }
    void Extend(const End& end)
    {
        // At equal heights the earlier point stays. FindStretch tries the faces first, so where a
        // face passes into a rounded part, the normal of the face is kept.
        if (end.height < low.height)
            low = end;
        if (end.height > high.height)
            high = end;
    }
};

/// All points whose distance from a triangle is no greater than its offset. The body consists of two shifted triangles,
/// a part of a cylinder around each edge, and a part of a ball around each corner. It is convex, so a nail passes
/// through it once.
class ThickTriangle
{
public:
    ThickTriangle(const std::array<Point, 3>& corners, double offset, std::int32_t tag)
        : m_corners(corners),
          m_normal(Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]))),
          m_offset(offset),
          m_tag(tag)
    {
    }

    SI::Range<double> GetReach(double Point::*axis) const
    {
        const auto [low, high] = std::minmax({m_corners[0].*axis, m_corners[1].*axis, m_corners[2].*axis});
        return {low - m_offset, high + m_offset};
    }

    Stretch FindStretch(double x, double y) const
    {
        Stretch stretch;
        const bool meetsOne = MeetFace(x, y, 1, stretch);
        const bool meetsOther = MeetFace(x, y, -1, stretch);
        // The whole body lies between the two shifted planes, so points on both of them are
        // already the outermost ones and the rounded parts can't add anything.
        if (meetsOne && meetsOther)
            return stretch;
        for (int i = 0; i < 3; ++i)
        {
            MeetBall(x, y, m_corners[i], stretch);
            MeetCylinder(x, y, m_corners[i], m_corners[(i + 1) % 3], stretch);
        }
        return stretch;
    }

private:
    /// Intersects the nail with the triangle, shifted to one side.
    bool MeetFace(double x, double y, double side, Stretch& stretch) const
    {
        // For a nearly upright triangle, the division by the normal's z below would give huge or
        // infinite heights. Edges and corners supply the ends there.
        if (std::abs(m_normal.z) < SI::kUpright)
            return false;
        // Shifts the nail back instead of the triangle forward. The height is made up for by way.z
        // at the end.
        const Point way = m_normal * (side * m_offset);
        const Point place{x - way.x, y - way.y, 0};
        int turns = 0;
        for (int i = 0; i < 3; ++i)
        {
            const Point& from = m_corners[i];
            const Point& to = m_corners[(i + 1) % 3];
            const double turn = (to.x - from.x) * (place.y - from.y) - (to.y - from.y) * (place.x - from.x);
            // Collects the sides of the edges on which the place lies. For corners (0,0), (4,0)
            // and (0,4), the place (1,1) gives 4, 8 and 4, so turns is 1 and the face is met. The
            // place (5,1) gives 4, -8 and 20, so turns is 3 and it is missed. Either winding
            // works, and a place on an edge counts as inside.
            turns |= turn > 0 ? 1 : turn < 0 ? 2 : 0;
        }
        if (turns == 3)
            return false;
        const Point& corner = m_corners[0];
        const double slope = (place.x - corner.x) * m_normal.x + (place.y - corner.y) * m_normal.y;
        stretch.Extend({corner.z - slope / m_normal.z + way.z, m_normal * side, m_tag});
        return true;
    }

    void MeetBall(double x, double y, const Point& center, Stretch& stretch) const
    {
        const Point way{x - center.x, y - center.y, 0};
        // With offset 5 and a nail that passes the centre at a distance of 3, 25 - 9 leaves 16, so
        // the nail meets the ball 4 below and 4 above the centre. The vector from the centre to
        // that point serves as the normal.
        const double square = m_offset * m_offset - Dot(way, way);
        if (square < 0)
            return;
        for (const double height : {-std::sqrt(square), std::sqrt(square)})
            stretch.Extend({center.z + height, {way.x, way.y, height}, m_tag});
    }

    /// Intersects the nail with the cylinder around an edge, between its two ends. The balls cover the rest.
    void MeetCylinder(double x, double y, const Point& from, const Point& to, Stretch& stretch) const
    {
        const Point axis = Normalized(to - from);
        const double flatSquare = axis.x * axis.x + axis.y * axis.y;
        // An upright edge runs parallel to the nail, which then has no crossing with the
        // cylinder's side, and flatSquare would be a zero divisor. The balls at both ends limit
        // the nail instead.
        if (flatSquare == 0)
            return;
        const Point way{x - from.x, y - from.y, 0};
        const double side = axis.y * way.x - axis.x * way.y;
        // This is the discriminant when the distance from the axis is set equal to the offset and
        // solved for the height. For a level edge along x, offset 5 and way (2, 3), side is -3,
        // root is 25 - 9 = 16 and the heights are -4 and 4.
        const double root = flatSquare * m_offset * m_offset - side * side;
        if (root < 0)
            return;
        const double along = Dot(way, axis);
        for (const double sign : {-1.0, 1.0})
        {
            const double height = (along * axis.z + sign * std::sqrt(root)) / flatSquare;
            const double place = along + height * axis.z;
            // The equation is that of an endless cylinder, so points beyond the edge's ends are
            // dropped here. Taking away the part along the axis leaves the normal at right angles
            // to the edge: (0, 3, 4) for the upper point of the same example.
            if (place >= 0 && place <= Length(to - from))
                stretch.Extend({from.z + height, Point{way.x, way.y, height} - axis * place, m_tag});
        }
    }

    std::array<Point, 3> m_corners;
    Point m_normal;
    double m_offset;
    std::int32_t m_tag;
};

qdvSurfaceElement MakePoint(const End& end, float base)
{
    // Subtracting before the cast to float keeps more digits if the base is far from zero.
    qdvSurfaceElement point =
        MakeInitialPoint(static_cast<float>(end.height - base), util::Vector(Normalized(end.normal)));
    // GetTriangles has ruled out negative tags, so the cast keeps the value.
    point.data.extraValue = static_cast<std::uint32_t>(end.tag);
    point.data.SetFlags(qdvVertexData::FlagExtraValue, true);
    return point;
}

SI::Range<std::int32_t> FindLines(const qdvListSurface::Scaling& axis, const SI::Range<double>& reach)
{
    return SI::FindLines(axis.count, double(axis.start), 1.0 / axis.spacing, reach,
        [&axis](std::int32_t line) -> double { return axis.GetCoordinate(line); });
}

/// Some rows of a board and the triangles that reach them.
constexpr std::int32_t kRowsAtOnce = 8;
using Portion = std::vector<std::uint32_t>;

std::vector<ThickTriangle> GetTriangles(const cadcam::qdTFractedMesh<float>& mesh, std::uint32_t direction)
{
    std::vector<ThickTriangle> triangles;
    triangles.reserve(mesh.GetTriangles().size());
    for (const auto& [corners, offset, tag] : mesh.GetTriangles())
    {
        if (tag < 0)
            misc::ThrowException("Don`t use mesh color outside range 0..0x7FFF FFFF");
        std::array<Point, 3> turned;
        // Afterwards x goes with the board's columns, y with its rows and z with its nails, as
        // ThickTriangle expects.
        std::ranges::transform(corners, turned.begin(),
            [direction](const auto& corner) { return static_cast<Point>(util::ToNewZ(direction, corner)); });
        triangles.emplace_back(turned, offset, tag);
    }
    return triangles;
}

/// Returns the intervals on the nails of a portion, row by row.
std::vector<std::vector<Stretch>> FindStretches(const std::vector<ThickTriangle>& triangles, const Portion& portion,
    const qdvListSurface& board, std::int32_t firstRow, std::int32_t endRow)
{
    constexpr double kSamePlace = 1e-6;
    const auto& columns = board.GetFirstAxis();
    const auto& rows = board.GetSecondAxis();
    std::vector<std::vector<Stretch>> stretches(static_cast<std::size_t>(columns.count) * (endRow - firstRow));
    for (const std::uint32_t index : portion)
    {
        const ThickTriangle& triangle = triangles[index];
        const auto i = FindLines(columns, triangle.GetReach(&Point::x));
        const auto j = FindLines(rows, triangle.GetReach(&Point::y));
        // A triangle may also reach rows of other portions. These must be cut off, as the array
        // only has room for the rows of this one.
        for (std::int32_t row = std::max(j.first, firstRow); row <= std::min(j.last, endRow - 1); ++row)
            for (std::int32_t column = i.first; column <= i.last; ++column)
                if (const Stretch stretch =
                        triangle.FindStretch(columns.GetCoordinate(column), rows.GetCoordinate(row));
                    !stretch.IsEmpty())
                {
                    auto& ofNail = stretches[static_cast<std::size_t>(columns.count) * (row - firstRow) + column];
                    ofNail.push_back(stretch);
                    // Done after each triangle rather than once at the end, which keeps the list
                    // short where many bodies overlap, as those of neighbouring triangles do.
                    SI::UniteIntervals(ofNail, kSamePlace, [](const End& end) { return end.height; });
                }
    }
    return stretches;
}
} // namespace

std::vector<qdvNail> FindOffsetMaterial(const cadcam::qdTFractedMesh<float>& mesh, const qdvListSurface& board,
    qdKinetraVerifierProgressHandler* progressHandler)
{
    const auto& rows = board.GetSecondAxis();
    const std::vector<ThickTriangle> triangles = GetTriangles(mesh, board.GetDirection());
    // Rounded up: 20 rows make three portions, the last with four rows.
    std::vector<Portion> portions((rows.count + kRowsAtOnce - 1) / kRowsAtOnce);
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const auto [first, last] = FindLines(rows, triangles[i].GetReach(&Point::y));
        // Lists the triangle in each portion that it reaches: rows 6 to 17 belong to portions 0, 1
        // and 2.
        for (std::int32_t portion = first / kRowsAtOnce; portion * kRowsAtOnce <= last; ++portion)
            portions[portion].push_back(i);
    }

    if (progressHandler)
        progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::OffsetMesh);
    const auto portionCount = static_cast<std::int32_t>(portions.size());
    qdvProgressStepper progress(progressHandler, 1, portionCount);
    // Has its full size before the loop starts, and a portion fills only the nails of its own
    // rows, so the threads need no lock.
    std::vector<qdvNail> nails(board.GetNailCount());
    std::atomic<std::int32_t> doneCount = 0;
    misc::ParallelFor(portionCount,
        [&](std::int32_t portion)
        {
            progress.Update(portion);
            // Returns without throwing, so the remaining portions end quickly and the exception
            // comes from the calling thread after the loop.
            if (progress.IsAborted())
                return;
            const std::int32_t firstRow = portion * kRowsAtOnce;
            const std::int32_t endRow = std::min(firstRow + kRowsAtOnce, rows.count);
            // Counting up from here relies on the board numbering its nails row by row, the order
            // in which FindStretches returns them.
            std::size_t index = board.GetIndex(0, firstRow);
            for (const auto& stretches : FindStretches(triangles, portions[portion], board, firstRow, endRow))
            {
                qdvNail& nail = nails[index++];
                for (const auto& [low, high] : stretches)
                    nail.insert(nail.end(), {MakePoint(low, board.GetBase()), MakePoint(high, board.GetBase())});
            }
            ++doneCount;
        });
    // The nails may be incomplete now, so none are returned.
    if (progress.IsAborted())
    {
        LogLine() << "Mesh offsetting has been canceled at " << 100 * doneCount / portionCount << " %.";
        throw qdAbortedOperationException();
    }
    progress.Finish();
    return nails;
}
} // namespace Verifier
