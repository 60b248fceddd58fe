/*
 * Turns a revolved tool into an approximation once, in the constructor, and takes the outline of
 * the wanted parts from it on each request. A tool that passes the check without being revolved
 * leaves no approximation, and requests then give an empty pointer.
 */
#include "tools/approximation/qdToolProfileContourExtractor.h"

#include "foundation/qdException.h"
#include "tools/approximation/qdRevolvedToolApproximationCreator.h"
#include "tools/qdToolFamilyVisitor.h"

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
        // An extruded tool that isn't typed passes here and ends as one without a contour.
        const bool isInsert = toolClass == qdToolClass::Extruded && isTyped;
        if (isInsert || toolClass == qdToolClass::SpeedShape || toolClass == qdToolClass::OpticDiamond)
            misc::ThrowException("qdToolProfileContourExtractor: not implemented yet");
    }
};
} // namespace

qdToolProfileContourExtractor::qdToolProfileContourExtractor(const qdTool& tool)
{
    // The check comes first, so that a refused tool throws before an approximation is made.
    qdExtractableToolChecker checker;
    tool.AcceptVisitor(checker);

    qdRevolvedToolApproximationCreator<double> creator(0, 0);
    tool.AcceptVisitor(creator);
    m_approximation = creator.GetApproximation();
}

misc::qdAutoPointer<qd2dContour<double>> qdToolProfileContourExtractor::GetContour(std::uint32_t partMask) const
{
    if (!m_approximation)
        return {};
    return misc::MakeAutoPointer<Contour>(m_approximation->GetProfile(partMask));
}
} // namespace cadcam
