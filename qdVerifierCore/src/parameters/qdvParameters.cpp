/*
 * Works out which value is in force where both the settings file and the host have a say. The
 * settings file goes first, then the host's member, and some tolerances end in a default that
 * grows with the stock. The getters ask the settings anew at each call and store nothing, while
 * the constructor and `ApplyFloatingPointExceptions` copy a setting into a member. Two functions
 * at the end translate between the switches of tool parts and their behavior flags.
 */
#include "qdVerifierCore/src/parameters/qdvParameters.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
// Compares with the marker exactly, so 0 and negative values count as set.
bool IsSet(float value)
{
    return value != qdvParameters::kNotSet;
}

/// The first value that is set, or the fallback.
template <class Fallback>
float Choose(float setting, float own, const Fallback& fallback)
{
    // The fallback is a function, so that it is only worked out if neither value is set.
    return IsSet(setting) ? setting : IsSet(own) ? own : fallback();
}

/// A setting below 0 leaves the choice to the parameter.
bool Choose(std::int32_t setting, bool own)
{
    return setting < 0 ? own : setting != 0;
}

// At least 1, also without a stock, so that tolerances derived from it don't shrink to zero.
float GetLargestExtent(const qdvWorkpiece* stock)
{
    return stock ? std::max({1.0f, stock->GetSize().x, stock->GetSize().y, stock->GetSize().z}) : 1.0f;
}
} // namespace

qdvParameters::qdvParameters()
{
    // The array has no initial values of its own.
    m_targetVisible.fill(true);
    // Read only once, so a later change of the setting doesn't reach this member.
    m_gougeExcessSettings.m_maxGougeExcessReportSize = qdDebugSettings::GetMaxNumberOfGougesToReport();
}

float qdvParameters::GetCuttingTolerance() const
{
    const float setting = qdDebugSettings::GetCuttingTolerance();
    return IsSet(setting) ? setting : m_cuttingTolerance;
}

float qdvParameters::GetSafetyDistance() const
{
    const float setting = qdDebugSettings::GetSafetyDistance();
    return IsSet(setting) ? setting : m_safetyDistance;
}

PerToolPart<float> qdvParameters::GetSafetyDistances() const
{
    const PerToolPart<float> settings{qdDebugSettings::GetFluteSafetyDistance(),
        qdDebugSettings::GetShaftSafetyDistance(), qdDebugSettings::GetArborSafetyDistance(),
        qdDebugSettings::GetHolderSafetyDistance()};
    PerToolPart<float> distances;
    for (std::size_t part = 0; part < distances.size(); ++part)
        distances[part] = Choose(settings[part], m_partSafetyDistances[part], [this] { return GetSafetyDistance(); });
    return distances;
}

float qdvParameters::GetCollisionTolerance(const qdvWorkpiece* stock) const
{
    // A stock of 200 x 100 x 50 gives 0.02, a missing one 0.0001.
    return Choose(qdDebugSettings::GetCollisionTolerance(), m_collisionTolerance,
        [stock] { return 1e-4f * GetLargestExtent(stock); });
}

PerToolPart<float> qdvParameters::GetCollisionTolerances(const qdvWorkpiece* stock) const
{
    const PerToolPart<float> settings{qdDebugSettings::GetFluteCollisionTolerance(),
        qdDebugSettings::GetShaftCollisionTolerance(), qdDebugSettings::GetArborCollisionTolerance(),
        qdDebugSettings::GetHolderCollisionTolerance()};
    PerToolPart<float> tolerances;
    // A part's own value goes before any general one, even if that comes from the settings file:
    // the order is the part's setting, the host's value for the part, the general setting, the
    // host's general value, and last the stock's size.
    for (std::size_t part = 0; part < tolerances.size(); ++part)
        tolerances[part] = Choose(
            settings[part], m_partCollisionTolerances[part], [this, stock] { return GetCollisionTolerance(stock); });
    return tolerances;
}

float qdvParameters::GetRapidCollisionTolerance(const qdvWorkpiece* stock) const
{
    return Choose(qdDebugSettings::GetRapidCollisionTolerance(), m_rapidCollisionTolerance,
        [stock] { return 1e-6f * GetLargestExtent(stock); });
}

float qdvParameters::GetRapidAccelerationTolerance(const qdvWorkpiece* stock) const
{
    // The default is never finer than the collision tolerance. With an extent of 200, a collision
    // tolerance of 0.5 gives 0.5, but one of 0.001 gives 0.02.
    return Choose(qdDebugSettings::GetRapidAccelerationTolerance(), m_rapidAccelerationTolerance,
        [this, stock] { return std::max(GetCollisionTolerance(stock), 1e-4f * GetLargestExtent(stock)); });
}

bool qdvParameters::GetNoCutHistory() const
{
    return Choose(qdDebugSettings::GetNoCutHistory(), m_noCutHistory);
}

bool qdvParameters::GetStopOnCollision() const
{
    return Choose(qdDebugSettings::GetStopOnCollision(), m_stopOnCollision);
}

std::int32_t qdvParameters::GetRefineFactorParallelNails() const
{
    const std::int32_t setting = qdDebugSettings::GetRefineFactorParallelNails();
    // Here 0 is a setting of its own, only negative values leave the choice to the host.
    return setting < 0 ? m_experimentalSettings.m_refineFactorParallelNails : setting;
}

float qdvParameters::GetClimbAndConventionalThreshold() const
{
    const float setting = qdDebugSettings::GetClimbAndConventionalThreshold();
    // Unlike above, 0 leaves the choice to the host as well.
    return setting > 0 ? setting : m_climbAndConventionalThreshold;
}

std::optional<qdvSurfacePieces::Reduction> qdvParameters::GetDrawReduction() const
{
    const float tolerance = m_experimentalSettings.m_decimationQuality;
    const std::int32_t triangleCount = std::max(0, qdDebugSettings::GetDrawDecimationSize());
    // Either a tolerance or an enabled triangle count is enough. Written as a negation, the test
    // treats NaN like no tolerance.
    if (!(tolerance > 0) && !(qdDebugSettings::GetEnableDrawDecimation() && triangleCount > 0))
        return std::nullopt;
    return qdvSurfacePieces::Reduction{
        tolerance, triangleCount, triangleCount > 0 && qdDebugSettings::GetDrawDecimationIgnoreColor()};
}

void qdvParameters::ApplyFloatingPointExceptions()
{
    const std::int32_t setting = qdDebugSettings::GetEnableFPE();
    // -1 leaves it to the host, 1 turns them on, and other values turn them off. A later change of
    // the host's wish needs another call.
    m_floatingPointExceptionsActive = setting == -1 ? m_floatingPointExceptionsRequested : setting == 1;
}

void UpdateToolElementBehaviors(
    const PerToolPart<bool>& moveModes, const PerToolPart<bool>& cuttingPart, VerifierUtil::qdvToolBehavior& behavior)
{
    const auto parts = behavior.GetParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        // A part that only moves removes material too, but is checked. One that only cuts isn't
        // checked, and its rapid collision reports are suppressed. With both switches it removes
        // material with neither of these, and with none all three flags are false.
        parts[i]->RemovesMaterial = cuttingPart[i] || moveModes[i];
        parts[i]->IsCollisionChecked = moveModes[i] && !cuttingPart[i];
        parts[i]->RapidCollisionReportSuppressed = cuttingPart[i] && !moveModes[i];
    }
}

void FindPartSwitches(
    const VerifierUtil::qdvToolBehavior& behavior, PerToolPart<bool>& moveModes, PerToolPart<bool>& cuttingPart)
{
    const auto parts = behavior.GetParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        // Each of the four pairs of switches leaves different flags above, so this finds them
        // again exactly: removing with suppressed reports means cutting only, removing with a
        // collision check means moving only.
        moveModes[i] = parts[i]->RemovesMaterial && !parts[i]->RapidCollisionReportSuppressed;
        cuttingPart[i] = parts[i]->RemovesMaterial && !parts[i]->IsCollisionChecked;
    }
}
} // namespace Verifier
