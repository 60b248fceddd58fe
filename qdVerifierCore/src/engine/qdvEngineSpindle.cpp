#include "foundation/qdException.h"
#include "foundation/qdVerifierException.h"
#include "geometry2d/fitting/qdPolyLineArcFitter.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"
#include "qdVerifierCore/src/turning/IntersectRevolved.h"
#include "qdVerifierCore/src/turning/ResetTurningSpindleModeEvent.h"
#include "qdVerifierCore/src/turning/SetTurningRotaryAxisEvent.h"
#include "qdVerifierCore/src/turning/SetTurningSpindleModeEvent.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/qdvInitStockRevolved.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <string>
#include <utility>

/// The spindle that turns the stock, and stocks that are turned. Only the models with overhangs can turn; others just
/// keep what the host chose.
namespace Verifier
{
void qdvEngine::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis)
{
    if (axis < VerifierUtil::X_AXIS || axis > VerifierUtil::Z_AXIS)
        misc::ThrowException("Unknown turning axis in IsRotational!");
    ChangeParameters(
        [&]
        {
            m_parameters.m_turningRotaryAxis = axis;
            m_ncLogger.SetTurningRotaryAxis(axis);
            if (qdvExtFieldWorkpiece* const stock = m_stock.FindExtended())
            {
                stock->FlushChanges();
                stock->GetSpindleState().SetTurningAxis(axis, *stock);
                OnSpindleChanged(misc::MakeAutoPointer<SetTurningRotaryAxisEvent>(axis));
            }
        });
}

VerifierUtil::TurningRotaryAxis qdvEngine::GetTurningRotaryAxis() const
{
    return m_parameters.m_turningRotaryAxis;
}

void qdvEngine::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode)
{
    constexpr const char* kNames[] = {"TURNING_SPINDLE_OFF ", "TURNING_SPINDLE_ON ", "TURNING_SPINDLE_AUTO_SELECT "};
    if (mode < VerifierUtil::TURNING_SPINDLE_OFF || mode > VerifierUtil::TURNING_SPINDLE_AUTO_SELECT)
        misc::ThrowException("Unknown turning mode in qdvTurningSpindleState::IsOn!");
    Call(
        [&]
        {
            if (std::exchange(m_parameters.m_turningSpindleMode, mode) != mode)
                LogLine() << "Set turning spindle mode to " << kNames[mode];
            m_ncLogger.SetTurningSpindleMode(mode);
            if (qdvExtFieldWorkpiece* const stock = m_stock.FindExtended())
            {
                stock->GetSpindleState().SetMode(mode);
                OnSpindleChanged(misc::MakeAutoPointer<SetTurningSpindleModeEvent>(mode));
            }
        });
}

VerifierUtil::TurningSpindleMode qdvEngine::GetTurningSpindleMode() const
{
    return m_parameters.m_turningSpindleMode;
}

void qdvEngine::ResetTurningSpindleAutoMode()
{
    Call(
        [&]
        {
            if (qdvExtFieldWorkpiece* const stock = m_stock.FindExtended())
            {
                stock->GetSpindleState().ResetLastChangeWasTurning();
                OnSpindleChanged(misc::MakeAutoPointer<ResetTurningSpindleModeEvent>());
            }
        });
}

void qdvEngine::SetStockSpindleMode(VerifierUtil::StockSpindleMode mode)
{
    SetTurningSpindleMode(mode);
}

VerifierUtil::StockSpindleMode qdvEngine::GetStockSpindleMode() const
{
    return GetTurningSpindleMode();
}

void qdvEngine::ResetStockSpindleAutoMode()
{
    ResetTurningSpindleAutoMode();
}

void qdvEngine::SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis)
{
    SetTurningRotaryAxis(axis);
}

VerifierUtil::StockSpindleAxis qdvEngine::GetStockSpindleAxis() const
{
    return GetTurningRotaryAxis();
}

bool qdvEngine::GetStockIsRotationalSymmetric()
{
    return Call(
        [&]
        {
            qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
            if (!stock)
                return false;
            stock->FlushChanges();
            return IsRotational(*stock, m_parameters.m_turningRotaryAxis);
        });
}

/// A new stock turns about the axis that it is symmetric about, whatever the host chose before.
void qdvEngine::AdoptSpindle(qdvExtFieldWorkpiece& stock)
{
    m_parameters.m_turningRotaryAxis = stock.GetSpindleState().GetTurningAxis();
    m_simulationList.AddEvent(misc::MakeAutoPointer<SetTurningRotaryAxisEvent>(m_parameters.m_turningRotaryAxis));
    m_simulationList.AddEvent(misc::MakeAutoPointer<SetTurningSpindleModeEvent>(m_parameters.m_turningSpindleMode));
}

/// A stock from a file or from earlier turns as the host wants it now.
void qdvEngine::ApplySpindle()
{
    qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
        return;
    stock->GetSpindleState().SetMode(m_parameters.m_turningSpindleMode);
    stock->GetSpindleState().SetTurningAxis(m_parameters.m_turningRotaryAxis, *stock);
}

void qdvEngine::OnSpindleChanged(const misc::qdAutoPointer<SimulationEvent>& event)
{
    m_simulationList.AddEvent(event);
    if (m_stock.GetPart())
        m_stock.PassSpindleOn(*m_stock.GetPart());
}

/// The outlines of the stock beside its turning axis, with a point wherever they pass a line of the grid.
std::vector<cadcam::qd2dPolyLine<double>> qdvEngine::TraceRotationalProfile(const char* operation, bool hasCorners)
{
    qdvWorkpiece& workpiece = GetActiveWorkpiece();
    qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
        misc::ThrowException(
            (std::string(operation) + "() called for unsupported data-model. Please use 5axis-model!").c_str());
    workpiece.FlushChanges();
    return TraceProfile(
        CreateRotationalField(*stock, m_parameters.m_turningRotaryAxis, m_parameters.GetRefineFactorParallelNails()),
        {hasCorners, 1 - qdDebugSettings::GetEdgesThreshold()});
}

float qdvEngine::GetProfileTolerance(float requested) const
{
    constexpr float kShare = 1e-5f;
    const Point& size = m_stock->GetSize();
    return requested == -qdvParameters::kNotSet ? kShare * std::max({size.x, size.y, size.z})
                                                : std::max(0.0f, requested);
}

misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> qdvEngine::GetRotationalProfileLinearized(float tolerance)
{
    return Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::GetRotationalProfileLinearized");
            const bool hasCorners = !m_parameters.m_experimentalSettings.m_contourPointsMustLieOnWorkpieceGrid;
            auto result = misc::MakeAutoPointer<std::list<cadcam::qd2dPolyLine<float>>>();
            for (auto& outline : TraceRotationalProfile("GetRotationalProfileLinearized", hasCorners))
            {
                if (const float deviation = GetProfileTolerance(tolerance); deviation > 0)
                    cadcam::qdParallelSegmentsEliminator::Eliminate(outline, deviation);
                result->push_back(cadcam::qdGeometryTypeConverter::ConvertPolyLine<float>(outline));
            }
            return result;
        });
}

misc::qdAutoPointer<std::list<qdKinetraVerifier::Contour>> qdvEngine::GetRotationalProfile(float tolerance)
{
    return Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::GetRotationalProfile");
            auto result = misc::MakeAutoPointer<std::list<Contour>>();
            for (const auto& outline : TraceRotationalProfile("GetRotationalProfile", true))
            {
                const float deviation = GetProfileTolerance(tolerance);
                LogLine() << "arc fitting with deviation " << deviation;
                constexpr double kLargestRadius = 1e4;
                result->push_back(cadcam::qdGeometryTypeConverter::Convert(
                    cadcam::qdPolyLineArcFitter(kLargestRadius, true).Fit2dPolyline(outline, deviation)));
            }
            return result;
        });
}

void qdvEngine::SetStockRevolved(const Contour& contour, VerifierUtil::TurningRotaryAxis axis,
    const Point& additiveCorner1, const Point& additiveCorner2)
{
    constexpr std::uint32_t kEmptyContour = 3321;
    if (contour.IsEmpty())
        throw qdVerifierException(kEmptyContour);
    Call([&] { DefineStock(VerifierUtil::qdvInitStockRevolved(contour, axis), additiveCorner1, additiveCorner2); });
}

bool qdvEngine::BooleanIntersect(const Contour& contour, VerifierUtil::TurningRotaryAxis axis)
{
    return Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::BooleanIntersect");
            if (!m_stock)
                return false;
            if (!m_stock->IsExtendedModel())
                misc::ThrowException(
                    "Verifier::qdvEngine::BooleanIntersect: Cannot use boolean intersect for 3axis model yet!");
            m_stock.LeaveZoom();
            BooleanIntersectRevolvedEvent::Solid solid{contour, axis, {}};
            if (m_parameters.m_experimentalSettings.m_treatBooleanAsToolOperation)
                solid.stamp.move = AppendMoveBesideStock();
            const bool changed = IntersectRevolved(*m_stock, solid.profile, solid.axis, solid.stamp);
            m_simulationList.AddEvent(misc::MakeAutoPointer<BooleanIntersectRevolvedEvent>(solid));
            if (changed)
                m_stock.OnChanged();
            ReportChunkChanges();
            return changed;
        });
}

/// Stands in the list for a change that no tool made, and touches nothing. Returns its number.
std::int32_t qdvEngine::AppendMoveBesideStock()
{
    if (m_moveSimulator.HasPendingMoves())
        misc::ThrowException(
            "There are buffered moves, that were not simulated yet. Call SimulateBufferedMoves() first!");
    const Point& lowest = m_stock->GetStockBox().GetMinimum();
    PrepareMoveParameters(qdvGeneralLinearToolTrace({lowest, {}}, {lowest, {}}));

    float toolHeight = 0;
    const qdvAdditionalToolData& toolData = m_simulationList.GetAdditionalToolData();
    for (const qdvToolElement& element : m_simulationList.GetToolList().GetTool(GetCutToolIndex()).GetElements())
        toolHeight = std::max(toolHeight, toolData.GetToolElementData(element.GetId()).box.GetMaximum().z);
    const Frame place{{0, 0, lowest.z - m_stock->GetSize().z - toolHeight}, {}};
    qdvAdditionalMoveParameters parameters = m_currentMoveParameters;
    parameters.SetTurningDecision(VerifierUtil::TURNING_SPINDLE_OFF);
    m_simulationList.AppendMove(qdvGeneralLinearToolTrace(place, place), parameters);
    m_simulationPlayer.SetNextMoveToSimulate(m_simulationList.GetMoveList().GetCount());
    return parameters.moveNumber;
}
} // namespace Verifier
