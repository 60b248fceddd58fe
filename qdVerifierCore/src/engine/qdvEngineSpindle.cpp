/*
 * Keeps the turning axis and the spindle mode in step between the host's log, the stock and the
 * parameters, and converts between turned stocks and contours. A new axis or mode reaches an
 * existing stock as an event before the parameter is stored. Both profile functions get their
 * outlines from TraceStock, which needs a stock of the extended kind; one then thins them out, the
 * other fits arcs. SetStockRevolved and BooleanIntersect go the other way and apply a contour that
 * turns about an axis to the stock.
 */
#include "foundation/qdException.h"
#include "geometry2d/fitting/qdPolyLineArcFitter.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"
#include "qdVerifierCore/src/turning/IntersectRevolved.h"
#include "qdVerifierCore/src/turning/SpindleEvents.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/IsRotational.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

#include <algorithm>
#include <string>
#include <utility>

/// The spindle that turns the stock, and outlines of turned stocks. Height fields can't turn; for them the host's
/// choice is only stored.
namespace Verifier
{
namespace
{
/// The outlines of the stock beside its turning axis. They have a point on each nail that they cross, and with
/// `hasCorners` also the corners between these.
std::vector<cadcam::qd2dPolyLine<double>> TraceStock(
    const CurrentStock& stock, const qdvParameters& parameters, const char* operation, bool hasCorners)
{
    // The text is a temporary that lives until the end of this statement, so its pointer holds
    // just for the call. Callers dereference m_stock afterwards and rely on the demand for a stock
    // made here.
    qdvExtFieldWorkpiece& turned = RequireExtended(stock.Require(),
        (std::string(operation) + "() called for unsupported data-model. Please use 5axis-model!").c_str());
    return TraceProfile(
        CreateRotationalField(turned, parameters.m_turningRotaryAxis, parameters.GetRefineFactorParallelNails()),
        {hasCorners});
}

// The negative of kNotSet asks for a default that grows with the stock: a size of 200 x 100 x 50
// gives 0.002. Other negative values become 0.
float GetProfileTolerance(const qdvWorkpiece& stock, float requested)
{
    constexpr float kShare = 1e-5f;
    const auto& size = stock.GetSize();
    return requested == -qdvParameters::kNotSet ? kShare * std::max({size.x, size.y, size.z})
                                                : std::max(0.0f, requested);
}
} // namespace

void qdvEngine::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis)
{
    // Hosts can cast any number to the enumeration. It is refused here, before the log, the stock
    // or the parameters have taken it.
    if (axis < VerifierUtil::X_AXIS || axis > VerifierUtil::Z_AXIS)
        misc::ThrowException("Unknown turning axis in IsRotational!");

    m_ncLogger.SetTurningRotaryAxis(axis);
    // Compares with the stock's own state instead of the parameter, so that the simulation gets an
    // event only if the stock really has to change.
    if (m_stock && m_stock->GetSpindleState().GetTurningAxis() != axis)
        m_simulation.ChangeSpindle(misc::MakeAutoPointer<SetTurningRotaryAxisEvent>(axis));
    m_parameters.m_turningRotaryAxis = axis; // last, as the next call gives it to the stock without an event
}

void qdvEngine::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode)
{
    // The mode is the index, so the names must stay in the order of the enumeration, and the range
    // check below must come before their use.
    constexpr const char* kNames[] = {"TURNING_SPINDLE_OFF ", "TURNING_SPINDLE_ON ", "TURNING_SPINDLE_AUTO_SELECT "};
    if (mode < VerifierUtil::TURNING_SPINDLE_OFF || mode > VerifierUtil::TURNING_SPINDLE_AUTO_SELECT)
        misc::ThrowException("Unknown turning mode in qdvTurningSpindleState::IsOn!");

    m_ncLogger.SetTurningSpindleMode(mode);
    if (m_stock && m_stock->GetSpindleState().GetMode() != mode)
        m_simulation.ChangeSpindle(misc::MakeAutoPointer<SetTurningSpindleModeEvent>(mode));
    // The exchange stores the mode and returns the former one, so repeating a mode writes no line.
    if (std::exchange(m_parameters.m_turningSpindleMode, mode) != mode) // last, as above
        LogLine() << "Set turning spindle mode to " << kNames[mode];
}

// Without a stock the answer is false. The test uses the axis from the parameters.
bool qdvEngine::GetStockIsRotationalSymmetric()
{
    return m_stock && IsRotational(*m_stock, m_parameters.m_turningRotaryAxis);
}

misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> qdvEngine::GetRotationalProfileLinearized(float tolerance)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::GetRotationalProfileLinearized");
    // Corners lie between nails. If the setting demands points on the grid, they have to be left
    // out.
    const bool hasCorners = !m_parameters.m_experimentalSettings.m_contourPointsMustLieOnWorkpieceGrid;
    auto result = misc::MakeAutoPointer<std::list<cadcam::qd2dPolyLine<float>>>();
    for (auto& outline : TraceStock(m_stock, m_parameters, "GetRotationalProfileLinearized", hasCorners))
    {
        // The outline is thinned in place while it still has double precision, and only then
        // converted to float. A tolerance of 0 keeps each traced point.
        if (const float deviation = GetProfileTolerance(*m_stock, tolerance); deviation > 0)
            cadcam::qdParallelSegmentsEliminator::Eliminate(outline, deviation);
        result->push_back(cadcam::qdGeometryTypeConverter::ConvertPolyLine<float>(outline));
    }
    return result;
}

// Unlike the linearized profile, this one asks for corners whatever the settings say, and it hands
// a tolerance of 0 on to the fitting too.
misc::qdAutoPointer<std::list<qdKinetraVerifier::Contour>> qdvEngine::GetRotationalProfile(float tolerance)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::GetRotationalProfile");
    auto result = misc::MakeAutoPointer<std::list<Contour>>();
    for (const auto& outline : TraceStock(m_stock, m_parameters, "GetRotationalProfile", true))
    {
        const float deviation = GetProfileTolerance(*m_stock, tolerance);
        LogLine() << "arc fitting with deviation " << deviation;
        constexpr double kLargestRadius = 1e4;
        result->push_back(cadcam::qdGeometryTypeConverter::Convert(
            cadcam::qdPolyLineArcFitter(kLargestRadius, true).Fit2dPolyline(outline, deviation)));
    }
    return result;
}

void qdvEngine::SetStockRevolved(const Contour& contour, VerifierUtil::TurningRotaryAxis axis,
    const Point& additiveCorner1, const Point& additiveCorner2)
{
    // Refused before DefineStock, which would drop the waiting moves and put another stock in
    // place of the present one.
    if (contour.IsEmpty())
        throw qdVerifierException(qdVerifierException::EmptyContour);
    DefineStock(VerifierUtil::qdvInitStockRevolved(contour, axis), additiveCorner1, additiveCorner2);
}

bool qdvEngine::BooleanIntersect(const Contour& contour, VerifierUtil::TurningRotaryAxis axis)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::BooleanIntersect");
    if (!m_stock)
        return false;
    // This check stands before the stock is fetched for changes and before a placeholder move is
    // added, so a refusal leaves neither behind.
    RequireExtended(
        m_stock.Require(), "Verifier::qdvEngine::BooleanIntersect: Cannot use boolean intersect for 3axis model yet!");
    qdvWorkpiece& stock = m_stock.GetToChange();
    TurnedSolid solid{contour, axis, {}};
    // The cut surface then gets a move number of its own. The number must exist before the cut, as
    // the cut marks the surface with this stamp.
    if (m_parameters.m_experimentalSettings.m_treatBooleanAsToolOperation)
        solid.stamp.move = m_moves.AppendPlaceholder();
    const bool changed = IntersectRevolved(stock, solid.profile, solid.axis, solid.stamp);
    // The event is added even if the stock hasn't changed, and it carries the same stamp as the
    // cut above.
    m_simulation.GetList().AddEvent(misc::MakeAutoPointer<BooleanIntersectRevolvedEvent>(solid));
    if (changed)
        m_stock.OnChanged();
    m_chunks.ReportChanges();
    return changed;
}
} // namespace Verifier
