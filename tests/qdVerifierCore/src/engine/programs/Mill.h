/*
 * Builds a tool step by step and keeps three views of it that must agree: the source text of its
 * calls, the solid or mesh that the engine gets, and the distance from a place to its parts. Each
 * building call adds its own text and changes the shape, so the text can make the same tool again.
 * Sides go on from where the last one ended, and the one that ends on the axis has the flute
 * measured; before that, its radius, height and distances mean nothing. Cylinders stand on the end
 * of the outline, so they come after it.
 */
#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/meshing/CreateRevolvedMesh.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <iomanip>
#include <limits>
#include <sstream>
#include <string>
#include <vector>

namespace Verifier::Programs
{
using Point2 = cadcam::qdTPoint2d<double>;
using Vector = cadcam::qdTPoint3d<double>;
using Frame = MATH::Frame<float>;

/// As it stands in a program.
inline std::string Print(double number)
{
    std::ostringstream text;
    // Nine digits, enough for a float to come back unchanged from the text; a double that is no
    // float gets rounded.
    text << std::setprecision(std::numeric_limits<float>::max_digits10) << number;
    return text.str();
}
inline std::string Print(const Point2& point)
{
    return '{' + Print(point.x) + ", " + Print(point.y) + '}';
}
inline std::string Print(const Vector& vector)
{
    return '{' + Print(vector.x) + ", " + Print(vector.y) + ", " + Print(vector.z) + '}';
}

/// The parts of a tool, as reports of collisions have them.
using Parts = std::uint32_t;
// MakeBehavior goes from one part to the next by shifting one bit, so these four have to stay
// neighbours in this order.
constexpr Parts kFlute = VerifierUtil::VerificationResult::FluteCollision;
constexpr Parts kShaft = VerifierUtil::VerificationResult::ShaftCollision;
constexpr Parts kArbor = VerifierUtil::VerificationResult::ArborCollision;
constexpr Parts kHolder = VerifierUtil::VerificationResult::HolderCollision;
constexpr Parts kAllParts = kFlute | kShaft | kArbor | kHolder;
constexpr int kToProximity = 4; ///< from the bit of a collision

/// A mill: the outline of its flute goes from the tip round to the axis again, with the distance from the axis in x and
/// the height in y. Its other parts are cylinders, one on top of the other. Or a wire.
class Mill
{
public:
    /// Without end when it has no length.
    static Mill Wire(double radius, double length)
    {
        Mill wire;
        // Takes the place of the "Mill()" that other texts begin with, as this call makes the
        // whole tool.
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
        // With an outline that ends at height 10 and cylinders of lengths 5 and 20, the first goes
        // from 10 to 15 and the second from 15 to 35.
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
    // The radius alone tells the kinds apart, so a wire needs one above zero.
    bool IsWire() const { return m_wireRadius > 0; }
    double GetWireLength() const { return m_wireLength; }

    // Of the flute.
    double GetRadius() const { return m_hull.radius; }
    // Zero for a wire, which has no outline to measure.
    double GetHeight() const { return m_hull.top; }

    misc::qdAutoPointer<cadcam::qdGenericTool> Make() const
    {
        GenericToolBuilder tool;
        // The definition takes twice the radius. A length of 0 is passed on together with a flag,
        // which is true just for a wire without end.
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
        // The position of a part's single bit picks its element type, so Top must get one part and
        // not a mask of several: of those, countr_zero would find the lowest.
        for (const Cylinder& part : m_tops)
            tool.Add(FromIndex(std::countr_zero(part.part)), part.radius, part.bottom, part.top);
        return tool.Build();
    }

    /// Of the flute alone.
    misc::qdAutoPointer<cadcam::qdTMesh<float>> MakeMesh(const Frame& place) const
    {
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(kMetric);
        // Comes from the polygon that MeasureSides also gets, with the same accuracy, so the mesh
        // and the distances describe the same corners.
        mesh->Assign(*cadcam::CreateRevolvedMesh(GetSolid().GetPolygon(kAccuracy), kAccuracy, kMetric));
        for (auto& point : mesh->GetPoints())
            point = place.Transform(point);
        return mesh;
    }

    /// Of a place from some parts, or how deep inside one it is when negative. A wire may be shorter than it was.
    double GetDistance(const Point2& place, Parts parts, double shareOfWire = 1) const
    {
        // When no part is asked for, the place counts as far from everything. The smallest
        // distance wins, so where two parts touch it is 0 although the place is inside the whole
        // tool.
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
            // For radius 2 and heights 0 to 10, the place {5, 14} is 3 beside and 4 beyond, so 5
            // away from the rim. {5, 5} is 3 and -5, so 3 from the side, and {1, 5} is -1 and -5,
            // so 1 deep.
            const double beside = place.x - radius;
            const double beyond = std::max(bottom - place.y, place.y - top);
            return std::min(beside, beyond) > 0 ? std::hypot(beside, beyond) : std::max(beside, beyond);
        }
    };

    struct Side
    {
        Point2 corner;
        Point2 way; ///< to the next one
        // The squared length of the way, by which a place is projected on the side without a root.
        double square;
    };

    /// Far away it is that of the cylinder around the flute.
    double GetDistanceFromFlute(const Point2& place, double shareOfWire) const
    {
        if (IsWire())
            return m_wireLength == 0 ? place.x - m_wireRadius
                                     : Cylinder{kFlute, m_wireRadius, 0, m_wireLength * shareOfWire}.GetDistance(place);
        // Results up to this come from the sides themselves. A larger one is a lower bound, which
        // costs a caller like ComesNearer more halving at most, as long as the flute lies within
        // the cylinder.
        constexpr double kFar = 3;
        if (const double atLeast = m_hull.GetDistance(place); atLeast > kFar)
            return atLeast;
        bool isInside = false;
        double nearest = 1e30; // its square
        for (const auto& [corner, side, square] : m_sides)
        {
            const Point2 toPlace = place - corner;
            // Counts the sides that a ray towards larger x crosses; an odd count means inside.
            // From {1, 5}, the side from {4, 0} to {4, 10} is crossed once. A level side fails the
            // first test, so nothing is divided by a zero height. The axis needs no side, because
            // the ray leads away from it.
            isInside ^= (toPlace.y < 0) != (toPlace.y < side.y) && toPlace.x < side.x * toPlace.y / side.y;
            // Clamping keeps the nearest point on the side; past its ends that is a corner.
            const Point2 toSide = toPlace - side * std::clamp(Dot(toPlace, side) / square, 0.0, 1.0);
            nearest = std::min(nearest, Dot(toSide, toSide));
        }
        return isInside ? -std::sqrt(nearest) : std::sqrt(nearest);
    }

    cadcam::qdRevolvedSolidDefinition<double> GetSolid() const { return {m_outline, kMetric}; }

    Mill& Add(const misc::qdAutoPointer<cadcam::qd2dGeometry<double>>& side)
    {
        m_end = side->GetEndPoint();
        m_outline.AddGeometry(side);
        // The comparison is exact, so the last side has to end at a plain 0. An outline may come
        // to the axis just once: a second time would add the sides again, and their crossings
        // would cancel out.
        if (m_end.x == 0)
            MeasureSides(GetSolid().GetPolygon(kAccuracy).GetPoints());
        return *this;
    }

    void MeasureSides(const std::vector<Point2>& corners)
    {
        // Arcs have become chords here, so distances are from the chords.
        for (std::size_t i = 0; i + 1 < corners.size(); ++i)
        {
            const Point2 side = corners[i + 1] - corners[i];
            m_sides.push_back({corners[i], side, Dot(side, side)});
            m_hull.radius = std::max(m_hull.radius, corners[i].x);
            m_hull.bottom = std::min(m_hull.bottom, corners[i].y);
            m_hull.top = std::max(m_hull.top, corners[i].y);
        }
    }

    std::string m_text = "Mill()";
    bool m_isMesh = false;
    double m_wireRadius = 0;
    double m_wireLength = 0;
    cadcam::qd2dContour<double> m_outline;
    Point2 m_end;
    std::vector<Side> m_sides;
    Cylinder m_hull{}; ///< around them
    std::vector<Cylinder> m_tops;
};
} // namespace Verifier::Programs
