/*
 * Gives the host what the tracking has recorded about the contact between tool and stock. The
 * getters copy from two kinds of records, sliced contacts and surface contacts, and which kind is
 * read depends on the getter or on whether slicing is on. The other calls register receivers for
 * cutting results and set the threshold between climb and conventional milling.
 */
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

/// Engagement of the tool in each move, removed volumes, and the nails that change.
namespace Verifier
{
using SlicedContact = qdvEngagementTracking::SlicedContact;
using SurfaceContact = qdvEngagementTracking::SurfaceContact;

namespace
{
// Copies one member out of each contact and keeps their order, so lists collected from the same
// contacts match index by index.
template <class T>
std::vector<T> Collect(const std::vector<SlicedContact>& contacts, T SlicedContact::*member)
{
    std::vector<T> values(contacts.size());
    std::ranges::transform(contacts, values.begin(), member);
    return values;
}
} // namespace

void qdvEngine::GetEngagementAngles(
    std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>& profiles, std::vector<AngleIntervals>& angles)
{
    profiles = m_followers.engagement.GetSurfaceContacts(&SurfaceContact::profile);
    angles = m_followers.engagement.GetSurfaceContacts(&SurfaceContact::GetAngles);
}

void qdvEngine::GetEngagementAngles(std::vector<AngleIntervals>& byHeight, std::vector<AngleIntervals>& byRadius)
{
    byHeight = Collect(m_followers.engagement.GetSlicedContacts(), &SlicedContact::byHeight);
    byRadius = Collect(m_followers.engagement.GetSlicedContacts(), &SlicedContact::byRadius);
}

void qdvEngine::GetEngagementAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius)
{
    const std::vector<SlicedContact>& contacts = m_followers.engagement.GetSlicedContacts();
    // Without contacts the caller's variables keep their values, so they should be initialised
    // before the call.
    if (contacts.empty())
        return;
    volume = contacts.back().volume;
    byHeight = contacts.back().byHeight;
    byRadius = contacts.back().byRadius;
    if (!qdDebugSettings::GetShowEngagementMaps())
        return;
    // The maps are built from the values just handed out, thus for the last contact only, and are
    // kept in the engine.
    m_engagementMaps =
        MakeEngagementMaps(m_simulation.GetList(), m_followers.engagement.GetThickness(), volume, byHeight, byRadius);
    ShowEngagement(m_simulation.GetList(), m_engagementMaps);
}

float qdvEngine::GetCutterDepth()
{
    const std::vector<SlicedContact>& contacts = m_followers.engagement.GetSlicedContacts();
    return contacts.empty() ? 0 : contacts.back().depth;
}

void qdvEngine::GetEngagementVolumes(std::vector<float>& volumes)
{
    volumes = Collect(m_followers.engagement.GetSlicedContacts(), &SlicedContact::volume);
}

void qdvEngine::GetEngagementDepths(std::vector<float>& depths)
{
    // Slices have a depth of their own. Without slicing, the depth comes from the surface
    // contacts, and kNotTracked is passed along for it.
    depths =
        m_followers.engagement.IsSlicing()
            ? Collect(m_followers.engagement.GetSlicedContacts(), &SlicedContact::depth)
            : m_followers.engagement.GetSurfaceContacts(&SurfaceContact::depth, qdvEngagementTracking::kNotTracked);
}

void qdvEngine::SetCuttingResultCallback_And_GetTransformationInfo(VerifierUtil::CuttingResult_TransformationInfo& info,
    cadcam::qdToolPartSelector parts, std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* xResults)
{
    const qdvWorkpiece& workpiece = GetActiveWorkpiece();
    const auto& [x, y, z] = workpiece.GetScaling();
    info = {x, y, z};
    // The receivers are passed on in the order x, y, z, although the parameters arrive as z, y, x.
    m_followers.cuttingResults.Set(
        {parts.cutting, parts.nonCutting, parts.arbor, parts.holder}, {xResults, yResults, zResults});
}

void qdvEngine::SetClimbAndConventionalThreshold(float threshold)
{
    if (threshold == m_parameters.GetClimbAndConventionalThreshold())
        return;
    m_parameters.m_climbAndConventionalThreshold = threshold;
    // Only this draw mode makes the look depend on the threshold here, so other modes are spared
    // the refresh.
    if (m_view.visualizer.drawMode == kToolSides)
        m_display.ChangeLook();
}
} // namespace Verifier
