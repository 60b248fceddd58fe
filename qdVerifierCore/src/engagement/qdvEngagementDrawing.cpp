/*
 * Draws how the last move was measured into one debug group. BeginMove turns the settings into
 * flags and empties the group; Add then shows a nail point, its contact on the tool and the line
 * between them, and AddSurface shows an arc for each touched range of angles. Geometry comes in
 * the tool's frame and is placed by fromTool.
 */
#include "qdVerifierCore/src/engagement/qdvEngagementDrawing.h"

#include "qdVerifierCore/src/engagement/AddArc.h"
#include "settings/qdDebugSettings.h"

#include <cmath>

namespace Verifier
{
namespace
{
using Group = qdvDebugDrawGroup;

Group& GetGroup()
{
    return Group::Get("Engagement");
}

qdvToolSurface::Vector ToPoint(float angle, float radius, float height)
{
    // The angle is in radians around the tool's Z axis, from X towards Y.
    return {radius * std::cos(angle), radius * std::sin(angle), height};
}
} // namespace

void qdvEngagementDrawing::BeginMove()
{
    // Taken from the old flags, so that an earlier drawing goes away even when the settings have
    // been switched off since.
    const bool wasShown = m_showsNailPoints || m_showsContacts || m_showsWays || m_showsSurface;
    m_showsNailPoints = qdDebugSettings::GetDebugEngagementCallback();
    m_showsContacts = qdDebugSettings::GetDebugEngagementProjection() != 0;
    m_showsWays = qdDebugSettings::GetDebugEngagementSharpening() != 0;
    m_showsSurface = qdDebugSettings::GetDebugEngagementArea() || qdDebugSettings::GetDebugEngagementResults() != 0;
    if (wasShown)
        GetGroup().Clear();
}

void qdvEngagementDrawing::Add(const Frame& fromTool, const qdvToolSurface::Vector& point, std::uint32_t nailDirection,
    const std::optional<qdvToolSurface::Contact>& contact) const
{
    constexpr Group::Color kColors[] = {Group::kRed, Group::kGreen, Group::kBlue};
    constexpr float kPointSize = 3;
    const Group::Place place = fromTool.Transform(point);
    if (m_showsNailPoints)
        GetGroup().AddPoint(place, kPointSize, kColors[nailDirection]);
    // A point that misses the tool's surface can still be shown itself, but has no partner there.
    if (!contact)
        return;
    const Group::Place onTool = fromTool.Transform(ToPoint(contact->angle, contact->radius, contact->height));
    if (m_showsContacts)
        GetGroup().AddPoint(onTool, kPointSize, Group::kOrange);
    if (m_showsWays)
        GetGroup().AddLine(place, onTool, Group::kYellow);
}

void qdvEngagementDrawing::AddSurface(const Frame& fromTool, const qdvToolSurface::Profile& profile,
    const std::vector<qdvToolSurface::TouchedAngles>& angles) const
{
    if (!m_showsSurface)
        return;
    const auto& ends = profile->GetPoints();
    for (const auto& [band, from, to] : angles)
    {
        // A band lies between two neighbouring points of the profile: (4, 0) and (6, 2) give an
        // arc of radius 5 at height 1.
        const cadcam::qdTPoint2d<float> middle((ends[band] + ends[band + 1]) / 2.0);
        AddArc(GetGroup(), {from, to}, Group::kBlue,
            [&](float angle) { return fromTool.Transform(ToPoint(angle, middle.x, middle.y)); });
    }
}
} // namespace Verifier
