/*
 * Draws the section of a turning stock as flat debug shapes beside its axis. A rotational field is
 * created from the stock; its radial and axial nails, and the profile traced in it, are passed on
 * as points of place and radius. One small helper turns these into places in space, so the rest of
 * the code needs to know nothing of the direction of the axis.
 */
#include "qdVerifierCore/src/rendering/AddTurnedShapes.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
using Group = qdvDebugDrawGroup;
using Point = SI::qdvRevolvedRegion::Point;

constexpr float kPointSize = 4;

// Takes points whose x is the place along the axis and whose y is the radius. It keeps a reference
// to the group, which must outlive it.
class HalfPlane
{
public:
    HalfPlane(Group& group, VerifierUtil::TurningRotaryAxis axis) : m_group(group), m_axis(axis) {}

    void AddPoint(const Point& point, const Group::Color& color)
    {
        m_group.AddPoint(ToPlace(point), kPointSize, color);
    }
    void AddLine(const Point& from, const Point& to, const Group::Color& color)
    {
        m_group.AddLine(ToPlace(from), ToPlace(to), color);
    }

private:
    // The place along the axis becomes the new Z, the radius the new X. For an axis along Z, a
    // point {5, 2} should thus end up 5 along Z and 2 away from it.
    Group::Place ToPlace(const Point& point) const
    {
        return util::FromNewZ(static_cast<std::uint32_t>(m_axis),
            Group::Place{static_cast<float>(point.y), 0, static_cast<float>(point.x)});
    }

    Group& m_group;
    VerifierUtil::TurningRotaryAxis m_axis;
};

/// The point of each end of a nail is dark.
template <class ToPoint>
void AddNails(HalfPlane& plane, const std::vector<double>& nails,
    const std::vector<qdvRotationalField::Intervals>& material, const Group::Color& color, const ToPoint& toPoint)
{
    constexpr Group::Color kDarkGreen{0, 0.4f, 0, 1};
    // Needs an entry in material for each nail, found by the same index. A nail without intervals
    // adds nothing.
    for (std::size_t i = 0; i < nails.size(); ++i)
        for (const auto& [low, high] : material[i])
        {
            plane.AddLine(toPoint(nails[i], low.place), toPoint(nails[i], high.place), color);
            plane.AddPoint(toPoint(nails[i], low.place), kDarkGreen);
            plane.AddPoint(toPoint(nails[i], high.place), kDarkGreen);
        }
}
} // namespace

void AddTurnedShapes(Group& group, const qdvExtFieldWorkpiece& stock, int refineFactor)
{
    const bool showsNails = qdDebugSettings::GetRotationalDebugView();
    const bool showsProfile = qdDebugSettings::GetRotationalConversionView();
    if ((!showsNails && !showsProfile) || !stock.HasLevelNails() || !stock.GetSpindleState().IsOn())
        return;
    const VerifierUtil::TurningRotaryAxis axis = stock.GetSpindleState().GetTurningAxis();
    const qdvRotationalField field = CreateRotationalField(stock, axis, refineFactor);
    HalfPlane plane(group, axis);
    if (showsNails)
    {
        AddNails(plane, field.places, field.radialNails, Group::kRed,
            [](double place, double radius) {
                return Point{place, radius};
            });
        // Here the nail is given by its radius and the ends by their places, so the radius comes
        // first, yet the point still begins with the place.
        AddNails(plane, field.radii, field.axialNails, Group::kBlue,
            [](double radius, double place) {
                return Point{place, radius};
            });
    }
    if (!showsProfile)
        return;
    // A higher threshold lowers the cosine: 0.1 gives 0.9. The traced points are already pairs of
    // place and radius, and need no conversion.
    for (const auto& outline : TraceProfile(field, {.cosine = 1 - qdDebugSettings::GetEdgesThreshold()}))
        for (std::size_t i = 1; i < outline.GetPoints().size(); ++i)
            plane.AddLine(outline.GetPoints()[i - 1], outline.GetPoints()[i], Group::kYellow);
}
} // namespace Verifier
