/*
 * Turns a visited tool into an approximation, using the two stored tolerances, and keeps the
 * latest one. A visit that draws nothing or throws leaves the earlier result in place, so a
 * creator used for several tools can still hold that of a previous tool.
 */
#include "tools/approximation/qdRevolvedToolApproximationCreator.h"

#include "tools/mills/qdEndMill.h"
#include "tools/qdWireTool.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
qdRevolvedToolApproximationCreator<double>::qdRevolvedToolApproximationCreator(
    double chordTolerance, double profileTolerance)
    : m_chordTolerance(chordTolerance), m_profileTolerance(profileTolerance)
{
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdRevolvedTool& tool)
{
    m_approximation =
        misc::MakeAutoPointer<qdRevolvedToolApproximation<double>>(tool, m_chordTolerance, m_profileTolerance);
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdWireTool& tool)
{
    if (tool.HasInfiniteLength())
        return;
    const auto units = tool.GetUnits();
    // The end mill is a temporary that ends with this statement; the approximation can outlive it
    // because it stores contours and no reference to the tool.
    Visit(qdEndMill(tool.GetWireDiameter(), qdHolderDefinition<double>(units), tool.GetWireLength(),
        tool.GetWireLength(), qdArborDefinition<double>(units), units));
}

void qdRevolvedToolApproximationCreator<double>::Visit(const qdExtrudedTool& tool)
{
    if (dynamic_cast<const qdTypedExtrudedTool*>(&tool))
        Default();
}
} // namespace cadcam
