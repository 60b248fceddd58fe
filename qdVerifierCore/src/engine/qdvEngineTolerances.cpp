#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>

/// How strictly contact between tool and stock is judged. Every change holds from the next move on.
namespace Verifier
{
namespace
{
enum Part : std::size_t
{
    Flute,
    Shaft,
    Arbor,
    Holder
};
} // namespace

void qdvEngine::TraceTolerance(const char* operation, float tolerance) const
{
    RequireNumber(operation, tolerance);
    GetLogger() << misc::qdstring(L"qdvEngine::") + misc::qdstring(operation) + L" tol="
                << misc::FormatNumber(tolerance, 6, true) << misc::qdEndOfLine();
}

void qdvEngine::SetCollisionTolerance(float tolerance)
{
    TraceTolerance("SetCollisionTolerance", tolerance);
    ChangeParameters(
        [&]
        {
            m_parameters.m_collisionTolerance = tolerance;
            m_parameters.m_partCollisionTolerances.fill(tolerance);
        });
}

void qdvEngine::SetFluteCollisionTolerance(float tolerance)
{
    TraceTolerance("SetFluteCollisionTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_partCollisionTolerances[Flute] = tolerance; });
}

float qdvEngine::GetFluteCollisionTolerance() const
{
    return m_parameters.GetCollisionTolerances(m_stock.Get())[Flute];
}

void qdvEngine::SetShaftCollisionTolerance(float tolerance)
{
    TraceTolerance("SetShaftCollisionTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_partCollisionTolerances[Shaft] = tolerance; });
}

float qdvEngine::GetShaftCollisionTolerance() const
{
    return m_parameters.GetCollisionTolerances(m_stock.Get())[Shaft];
}

void qdvEngine::SetArborCollisionTolerance(float tolerance)
{
    TraceTolerance("SetArborCollisionTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_partCollisionTolerances[Arbor] = tolerance; });
}

float qdvEngine::GetArborCollisionTolerance() const
{
    return m_parameters.GetCollisionTolerances(m_stock.Get())[Arbor];
}

void qdvEngine::SetHolderCollisionTolerance(float tolerance)
{
    TraceTolerance("SetHolderCollisionTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_partCollisionTolerances[Holder] = tolerance; });
}

float qdvEngine::GetHolderCollisionTolerance() const
{
    return m_parameters.GetCollisionTolerances(m_stock.Get())[Holder];
}

void qdvEngine::SetRapidCollisionTolerance(float tolerance)
{
    TraceTolerance("SetRapidTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_rapidCollisionTolerance = tolerance; });
}

void qdvEngine::SetRapidAccelerationTolerance(float tolerance)
{
    TraceTolerance("SetRapidAccelerationTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_rapidAccelerationTolerance = tolerance; });
}

float qdvEngine::GetRapidAccelerationTolerance() const
{
    return m_parameters.GetRapidAccelerationTolerance(m_stock.Get());
}

void qdvEngine::SetCuttingTolerance(float tolerance)
{
    TraceTolerance("SetCuttingTolerance", tolerance);
    ChangeParameters([&] { m_parameters.m_cuttingTolerance = tolerance; });
}

void qdvEngine::SetInitialStockTolerance(float tolerance)
{
    RequireNumber("SetInitialStockTolerance", tolerance);
    Call(
        [&]
        {
            m_parameters.m_initialStockTolerance = tolerance;
            if (m_stock)
                m_stock->ResetEpsilon(tolerance);
        });
}

void qdvEngine::SetSafetyDistance(float distance)
{
    RequireNumber("SetSafetyDistance", distance);
    ChangeParameters(
        [&]
        {
            m_parameters.m_safetyDistance = distance;
            m_parameters.m_partSafetyDistances.fill(distance);
        });
}

void qdvEngine::SetFluteSafetyDistance(float distance)
{
    RequireNumber("SetFluteSafetyDistance", distance);
    ChangeParameters([&] { m_parameters.m_partSafetyDistances[Flute] = distance; });
}

float qdvEngine::GetFluteSafetyDistance() const
{
    return m_parameters.GetSafetyDistances()[Flute];
}

void qdvEngine::SetShaftSafetyDistance(float distance)
{
    RequireNumber("SetShaftSafetyDistance", distance);
    ChangeParameters([&] { m_parameters.m_partSafetyDistances[Shaft] = distance; });
}

float qdvEngine::GetShaftSafetyDistance() const
{
    return m_parameters.GetSafetyDistances()[Shaft];
}

void qdvEngine::SetArborSafetyDistance(float distance)
{
    RequireNumber("SetArborSafetyDistance", distance);
    ChangeParameters([&] { m_parameters.m_partSafetyDistances[Arbor] = distance; });
}

float qdvEngine::GetArborSafetyDistance() const
{
    return m_parameters.GetSafetyDistances()[Arbor];
}

void qdvEngine::SetHolderSafetyDistance(float distance)
{
    RequireNumber("SetHolderSafetyDistance", distance);
    ChangeParameters([&] { m_parameters.m_partSafetyDistances[Holder] = distance; });
}

float qdvEngine::GetHolderSafetyDistance() const
{
    return m_parameters.GetSafetyDistances()[Holder];
}

void qdvEngine::ForceCorrectMaterialRemovalFlag(bool force)
{
    ChangeParameters([&] { m_parameters.m_forceCorrectMaterialRemoval = force; });
}

void qdvEngine::SetWirePlaneInterpolation(Point point, float first, float second)
{
    RequireNumber("SetWirePlaneInterpolation", point);
    ChangeParameters(
        [&]
        {
            m_parameters.m_wirePlanePoint = point;
            m_parameters.m_wirePlaneHeights = {std::min(first, second), std::max(first, second)};
        });
}

void qdvEngine::SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings)
{
    ChangeParameters([&] { m_parameters.m_experimentalSettings = settings; });
}

void qdvEngine::GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const
{
    settings = m_parameters.m_experimentalSettings;
}

void qdvEngine::SetNoCutHistory(bool enable)
{
    if (enable == m_parameters.GetNoCutHistory())
        return;
    LeaveModesOfCutHistory();
    ChangeParameters(
        [&]
        {
            m_simulationRestore.RemoveAllRestorePoints(m_stock.Get());
            m_parameters.m_noCutHistory = enable;
        });
}
} // namespace Verifier
