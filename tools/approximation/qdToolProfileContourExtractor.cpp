#include "tools/approximation/qdToolProfileContourExtractor.h"

#include "foundation/qdException.h"
#include "tools/mills/qdEndMill.h"
#include "tools/qdToolFamilyVisitor.h"
#include "tools/qdWireTool.h"

namespace cadcam
{
namespace
{
/// Throws for tools that no contour can be asked of.
class qdExtractableToolChecker : public qdToolFamilyVisitor
{
public:
    using qdToolFamilyVisitor::Visit;
    void Visit(const qdTool&) override { misc::ThrowException("Can't extract contour from abstract tool."); }

protected:
    void VisitFamily(qdToolClass toolClass, bool isTyped) override
    {
        const bool isInsert = toolClass == qdToolClass::Extruded && isTyped;
        if (isInsert || toolClass == qdToolClass::SpeedShape || toolClass == qdToolClass::OpticDiamond)
            misc::ThrowException("qdToolProfileContourExtractor: not implemented yet");
    }
};

using Approximation = qdRevolvedToolApproximation<double>;

/// A wire that ends is drawn like an end mill; other tools may only have revolved parts.
misc::qdAutoPointer<const Approximation> Approximate(const qdTool& tool)
{
    if (const auto* revolved = dynamic_cast<const qdRevolvedTool*>(&tool))
        return misc::MakeAutoPointer<Approximation>(*revolved, 0, 0);
    const auto* wire = dynamic_cast<const qdWireTool*>(&tool);
    if (!wire || wire->HasInfiniteLength())
        return {};
    const auto units = wire->GetUnits();
    const qdEndMill cylinder(wire->GetWireDiameter(), qdHolderDefinition<double>(units), wire->GetWireLength(),
        wire->GetWireLength(), qdArborDefinition<double>(units), units);
    return misc::MakeAutoPointer<Approximation>(cylinder, 0, 0);
}
} // namespace

qdToolProfileContourExtractor::qdToolProfileContourExtractor(const qdTool& tool)
{
    qdExtractableToolChecker checker;
    tool.AcceptVisitor(checker);
    m_approximation = Approximate(tool);
}

misc::qdAutoPointer<qd2dContour<double>> qdToolProfileContourExtractor::GetContour(std::uint32_t partMask) const
{
    if (!m_approximation)
        return {};
    return misc::MakeAutoPointer<Contour>(m_approximation->GetProfile(partMask));
}

misc::qdAutoPointer<qd2dContour<double>> qdToolProfileContourExtractor::GetContourOfLoweredParts(
    std::uint32_t partMask) const
{
    if (!m_approximation)
        return {};
    return misc::MakeAutoPointer<Contour>(m_approximation->GetProfileOfLoweredParts(partMask));
}
} // namespace cadcam
