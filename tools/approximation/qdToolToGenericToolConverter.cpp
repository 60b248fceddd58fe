#include "tools/approximation/qdToolToGenericToolConverter.h"

#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/approximation/qdToolProfileContourExtractor.h"
#include "tools/parts/qdArborDefinition.h"
#include "tools/parts/qdCuttingPartDefinition.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/parts/qdNonCuttingPartDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/revolved/qdRevolvedTool.h"

namespace cadcam::qdToolToGenericToolConverter
{
namespace
{
using Placement = qdGenericTool::Placement;

misc::qdAutoPointer<Placement> PlaceAtHeight(double height)
{
    auto placement = misc::MakeAutoPointer<Placement>();
    (*placement)(2, 3) = height;
    return placement;
}

/// A list of one part that holds a copy of the solid or part.
template <class Part, class Source>
qdGenericTool::PlacedParts<Part> MakeParts(const Source& source, const misc::qdAutoPointer<Placement>& placement)
{
    return {{misc::MakeAutoPointer<Part>(source), placement}};
}

misc::qdAutoPointer<qdGenericTool> ConvertRevolvedTool(const qdRevolvedTool& tool)
{
    const qdToolProfileContourExtractor extractor(tool);
    const auto makeSolid = [&](qdToolPartMask part)
    { return qdRevolvedSolidDefinition<double>(*extractor.GetContour(part), tool.GetUnits()); };

    const double bottom = qdRevolvedToolApproximationHelpers::GetBottom(tool);
    const auto origin = PlaceAtHeight(0);
    const auto onShaft = PlaceAtHeight(bottom + tool.GetShoulderLength());
    const auto onArbor = PlaceAtHeight(bottom + tool.GetOverallLength());
    return misc::MakeAutoPointer<qdGenericTool>(MakeParts<qdHolderDefinition<double>>(tool.GetHolder(), onArbor),
        MakeParts<qdArborDefinition<double>>(tool.GetArbor(), onShaft),
        MakeParts<qdNonCuttingPartDefinition<double>>(makeSolid(kNonCuttingPart), origin),
        MakeParts<qdCuttingPartDefinition<double>>(makeSolid(kCuttingPart), origin), tool.GetUnits());
}

class GenericToolConvertDispatcher : public qdToolBranchVisitor
{
public:
    const misc::qdAutoPointer<qdGenericTool>& GetResult() const { return m_result; }

    using qdToolBranchVisitor::Visit;
    void Visit(const qdOpticDiamondTool&) override { QD_NOT_BUILT_YET("a generic tool from an optic diamond tool"); }
    void Visit(const qdGenericTool& tool) override { m_result = misc::MakeAutoPointer<qdGenericTool>(tool); }
    void Visit(const qdSawingTool&) override { QD_NOT_BUILT_YET("a generic tool from a saw"); }
    void Visit(const qdWireTool&) override { QD_NOT_BUILT_YET("a generic tool from a wire"); }
    void Visit(const qdExtrudedTool&) override { QD_NOT_BUILT_YET("a generic tool from a turning insert"); }
    void Visit(const qdRevolvedTool& tool) override { m_result = ConvertRevolvedTool(tool); }
    void Visit(const qdTool&) override { misc::ThrowException("Unknown tool in qdToolToGenericToolConverter!"); }

private:
    misc::qdAutoPointer<qdGenericTool> m_result;
};
} // namespace

misc::qdAutoPointer<qdGenericTool> Convert(const qdTool& tool)
{
    GenericToolConvertDispatcher dispatcher;
    tool.AcceptVisitor(dispatcher);
    return dispatcher.GetResult();
}
} // namespace cadcam::qdToolToGenericToolConverter
