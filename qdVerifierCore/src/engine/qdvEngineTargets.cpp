/*
 * Hands target meshes and their thresholds to m_gougeExcess and asks it where the stock deviates
 * from them. A single target is wrapped into a list, so both ways of setting targets meet in
 * SetTargets, which checks the thresholds first. The common settings live in m_parameters and are
 * passed on by ApplyGougeExcessSettings, which the setters for offset, Z gouge and common
 * thresholds call after each change, and the calls for lists before they ask. An id is a place in
 * the list of targets, while -1 means the common value or all targets, and in GetTarget the first
 * one.
 */
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

/// Target parts, and where the stock differs from them: gouges and excess.
namespace Verifier
{
namespace
{
constexpr int kAllTargets = -1;
} // namespace

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTarget(MeshPointer mesh, bool pullDown)
{
    const VerifierUtil::GougeExcessSettings& settings = m_parameters.m_gougeExcessSettings;
    std::vector<VerifierUtil::TargetData> targets;
    // A null mesh leaves the list empty, and SetTargets then hands on an empty list instead of
    // failing. A given mesh starts with the common thresholds as they are at this moment.
    if (mesh)
        targets.push_back({mesh, settings.m_gougeThreshold, settings.m_excessThreshold, 1, 0.5f, 0.5f, 1});
    return SetTargets(targets, pullDown, false);
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTargets(
    const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::SetTargets");
    // With this setting the targets stay as they are, and the host still gets success. The
    // thresholds of the refused list aren't even checked.
    if (m_parameters.m_experimentalSettings.m_targetsFinal)
        return VerifierUtil::QDV_SUCCESS;
    // Both thresholds of every target are checked before the first change below, so if the third
    // target is refused, the first two haven't been taken over either.
    for (const VerifierUtil::TargetData& target : targets)
        for (const float threshold : {target.gougeThreshold, target.excessThreshold})
            RequireThreshold("SetTargets", threshold);
    m_gougeExcess.SetTargets(targets, pullDown, multiBody);
    m_ncLogger.SetTargets(targets, multiBody);
    // Must follow the call that sets the targets, as the preparation is for the new ones. Without
    // a stock there is nothing to prepare for.
    if (m_stock)
        m_gougeExcess.PrepareForStock(*m_stock);
    return VerifierUtil::QDV_SUCCESS;
}

qdKinetraVerifier::MeshPointer qdvEngine::GetTarget(int id) const
{
    const auto& targets = m_gougeExcess.GetTargets();
    // -1 gives the first target. Other negative ids turn into huge unsigned numbers, so -2 fails
    // the comparison below just as an id past the end does, and the result is null. The same holds
    // for -1 if there are no targets.
    const std::size_t index = id == kAllTargets ? 0 : id;
    return index < targets.size() ? targets[index].mesh : nullptr;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTargetVisibility(bool visible, int id)
{
    // The common switch and the switches of single targets are separate values: changing the
    // common one leaves the others as they are. An id outside the list changes nothing and still
    // returns success.
    if (id == kAllTargets)
        m_parameters.m_targetsVisible = visible;
    else if (static_cast<std::size_t>(id) < m_parameters.m_targetVisible.size())
        m_parameters.m_targetVisible[id] = visible;
    return VerifierUtil::QDV_SUCCESS;
}

void qdvEngine::SetTargetColor(float red, float green, float blue, float alpha, int id)
{
    // m_gougeExcess doesn't get the -1 of the interface: no value means all targets.
    const std::optional<int> only = id == kAllTargets ? std::nullopt : std::optional(id);
    m_gougeExcess.SetTargetColor(red, green, blue, alpha, only);
}

// Fills the deviations of the stock from the targets. An abort by the user ends the work early and
// is caught here, so that it is logged first. ThrowIfAborted then decides whether the host sees an
// exception or a normal return. Other exceptions pass through unchanged.
void qdvEngine::CalculateGougeExcess()
{
    if (!m_stock)
        return;
    LogLine() << "Begin -  qdvEngine::CalculateGougeExcess()";
    try
    {
        m_gougeExcess.FillStockDeviation(*m_stock);
        LogLine() << "qdvEngine::CalculateGougeExcess() - Done";
    }
    catch (const qdAbortedOperationException&)
    {
        LogLine() << "qdvEngine::CalculateGougeExcess() - user requested abort";
    }
    ThrowIfAborted();
}

void qdvEngine::ThrowIfAborted()
{
    // The order matters: the handler may be null and is only asked once it is known to exist. If
    // the debug setting is off, an abort stays silent and the flag of the handler remains set.
    if (!m_stock.GetProgressHandler() || !qdDebugSettings::GetAbortOperationThrowsException() ||
        !m_stock.GetProgressHandler()->IsAborted())
        return;
    // Reset before throwing, since the handler outlives this operation: with the flag still set,
    // the next call of this method would throw again without a new abort.
    m_stock.GetProgressHandler()->SetAborted(false);
    throw qdAbortedOperationException();
}

void qdvEngine::ApplyGougeExcessSettings()
{
    // Setters that only store, such as those for the report modes, don't call this. Their values
    // arrive here with the next call for a list, which applies the settings first.
    m_gougeExcess.SetSettings(m_parameters.m_gougeExcessSettings);
}

void qdvEngine::SetDeviationOffset(float offset)
{
    RequireNumber("SetDeviationOffset", offset);
    m_parameters.m_gougeExcessSettings.m_deviationOffset = offset;
    ApplyGougeExcessSettings();
}

void qdvEngine::EnableZGouge(bool enable)
{
    m_parameters.m_gougeExcessSettings.m_zGougeEnabled = enable;
    ApplyGougeExcessSettings();
}

/// The same calls for gouges and for excess. The threshold that comes with the call for a list counts before the offset
/// is subtracted, all others count after it, as the values in the list do.
#define QD_KIND(Kind, commonThreshold)                                                                                 \
    float qdvEngine::Get##Kind##Threshold(int id) const                                                                \
    {                                                                                                                  \
        return id == kAllTargets ? m_parameters.m_gougeExcessSettings.commonThreshold                                  \
                                 : m_gougeExcess.Get##Kind##Threshold(id);                                             \
    }                                                                                                                  \
    void qdvEngine::Set##Kind##Threshold(float threshold, int id)                                                      \
    {                                                                                                                  \
        RequireThreshold("Set" #Kind "Threshold", threshold);                                                          \
        if (m_parameters.m_experimentalSettings.m_targetsFinal)                                                        \
            return;                                                                                                    \
        if (id != kAllTargets)                                                                                         \
            return m_gougeExcess.Set##Kind##Threshold(threshold, id);                                                  \
        m_parameters.m_gougeExcessSettings.commonThreshold = threshold;                                                \
        ApplyGougeExcessSettings();                                                                                    \
    }                                                                                                                  \
    std::vector<VerifierUtil::GougeReport> qdvEngine::Get##Kind##List()                                                \
    {                                                                                                                  \
        ApplyGougeExcessSettings();                                                                                    \
        return m_gougeExcess.Get##Kind##List(GetActiveWorkpiece());                                                    \
    }                                                                                                                  \
    VerifierUtil::QDV_ERRORCODE qdvEngine::Get##Kind##List(                                                            \
        float threshold, std::vector<VerifierUtil::GougeReport>& report)                                               \
    {                                                                                                                  \
        RequireThreshold("Get" #Kind "List", threshold);                                                               \
        m_parameters.m_gougeExcessSettings.commonThreshold = threshold - GetDeviationOffset();                         \
        report = Get##Kind##List();                                                                                    \
        return VerifierUtil::QDV_SUCCESS;                                                                              \
    }
// With an offset of 0.1, GetGougeList(0.5, report) stores 0.5 - 0.1 = 0.4 as the common threshold
// and then fills the report through the call without a threshold. The 0.4 stays:
// GetGougeThreshold(-1) returns it afterwards, and later lists use it, too. The setter takes its
// value as it is, without subtracting, and for a single id it goes straight to m_gougeExcess,
// leaving the common threshold alone.
QD_KIND(Gouge, m_gougeThreshold)
QD_KIND(Excess, m_excessThreshold)
#undef QD_KIND
} // namespace Verifier
