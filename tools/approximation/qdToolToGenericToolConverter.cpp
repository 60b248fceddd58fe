/*
 * Turns a tool into a generic one, whose holder, arbor, non-cutting and cutting parts are lists of
 * solids with placements. Convert sends a visitor to the tool; the overload that is reached calls
 * the function for that branch and keeps its result. Revolved tools become outlines to spin, wires
 * and extruded tools solids of their own kind, saw blades and optic diamonds meshes.
 */
#include "tools/approximation/qdToolToGenericToolConverter.h"

#include "foundation/qdException.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/approximation/qdToolProfileContourExtractor.h"
#include "tools/meshing/CreateToolMesh.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedTool.h"
#include "tools/sawing/qdSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"

namespace cadcam::qdToolToGenericToolConverter
{
namespace
{
using Placement = qdGenericTool::Placement;

misc::qdAutoPointer<Placement> PlaceAtHeight(double height)
{
    // Row 2, column 3 is the shift along z; the other elements stay as the default constructor
    // leaves them.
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
    // The contour pointer is empty only for tools that aren't revolved, so it can be dereferenced
    // here.
    const auto makeSolid = [&](qdToolPartMask part)
    { return qdRevolvedSolidDefinition<double>(*extractor.GetContour(part), tool.GetUnits()); };

    // Arbor and holder are lifted to where the part below them ends. With a bottom of 2, a
    // shoulder length of 30 and an overall length of 80 the arbor starts at 32 and the holder at
    // 82.
    const double bottom = qdRevolvedToolApproximationHelpers::GetBottom(tool);
    // The extracted outlines already contain their heights, so both solids stay at the origin.
    const auto origin = PlaceAtHeight(0);
    const auto onShaft = PlaceAtHeight(bottom + tool.GetShoulderLength());
    const auto onArbor = PlaceAtHeight(bottom + tool.GetOverallLength());
    return misc::MakeAutoPointer<qdGenericTool>(MakeParts<qdHolderDefinition<double>>(tool.GetHolder(), onArbor),
        MakeParts<qdArborDefinition<double>>(tool.GetArbor(), onShaft),
        MakeParts<qdNonCuttingPartDefinition<double>>(makeSolid(kNonCuttingPart), origin),
        MakeParts<qdCuttingPartDefinition<double>>(makeSolid(kCuttingPart), origin), tool.GetUnits());
}

misc::qdAutoPointer<qdGenericTool> ConvertWire(const qdWireTool& tool)
{
    // The wire is one cutting solid; the other three lists stay empty.
    const qdWireSolidDefinition<double> wire(
        tool.GetWireDiameter(), tool.GetWireLength(), tool.GetUnits(), tool.HasInfiniteLength());
    return misc::MakeAutoPointer<qdGenericTool>(qdGenericTool::HolderParts{}, qdGenericTool::ArborParts{},
        qdGenericTool::NonCuttingParts{}, MakeParts<qdCuttingPartDefinition<double>>(wire, PlaceAtHeight(0)),
        tool.GetUnits());
}

misc::qdAutoPointer<qdGenericTool> ConvertExtrudedTool(const qdExtrudedTool& tool)
{
    constexpr double kGap = 1e-9;
    // The intermediate tool lives only for this call, so its parts are copied into the result. The
    // units come from it too, so that they belong to the copied parts.
    const auto source = ConvertToGenericExtrudedTool(tool, kGap);
    const auto origin = PlaceAtHeight(0);
    return misc::MakeAutoPointer<qdGenericTool>(MakeParts<qdHolderDefinition<double>>(source->GetHolder(), origin),
        MakeParts<qdArborDefinition<double>>(source->GetArbor(), origin), qdGenericTool::NonCuttingParts{},
        MakeParts<qdCuttingPartDefinition<double>>(source->GetCuttingPart(), origin), source->GetUnits());
}

// The mesh is placed at height 0, so its own coordinates decide where the part lies.
template <class Part>
qdGenericTool::PlacedParts<Part> MakeMeshParts(const qdTool& tool, qdToolPartMask part, double tolerance)
{
    return MakeParts<Part>(qdMeshSolidDefinition<double>(CreateToolMesh(tool, part, tolerance)), PlaceAtHeight(0));
}

misc::qdAutoPointer<qdGenericTool> ConvertSaw(const qdSawingTool& tool)
{
    constexpr double kTolerance = 0.01;
    // The blade is made first because its height says where the holder starts: a blade 3 high puts
    // the holder at 3.
    const auto blade = MakeMeshParts<qdCuttingPartDefinition<double>>(tool, kCuttingPart, kTolerance);
    const double height = blade.front().first->GetSolidDefinition().GetHeight();
    return misc::MakeAutoPointer<qdGenericTool>(
        MakeParts<qdHolderDefinition<double>>(tool.GetHolder(), PlaceAtHeight(height)), qdGenericTool::ArborParts{},
        qdGenericTool::NonCuttingParts{}, blade, tool.GetUnits());
}

misc::qdAutoPointer<qdGenericTool> ConvertOpticDiamond(const qdOpticDiamondTool& tool)
{
    // Ten times finer than for saw blades.
    constexpr double kTolerance = 0.001;
    return misc::MakeAutoPointer<qdGenericTool>(
        MakeMeshParts<qdHolderDefinition<double>>(tool, kHolderPart, kTolerance),
        MakeMeshParts<qdArborDefinition<double>>(tool, kArborPart, kTolerance),
        MakeMeshParts<qdNonCuttingPartDefinition<double>>(tool, kNonCuttingPart, kTolerance),
        MakeMeshParts<qdCuttingPartDefinition<double>>(tool, kCuttingPart, kTolerance), tool.GetUnits());
}

// Each overload that converts overwrites the result, so one visitor serves one conversion.
class GenericToolConvertDispatcher : public qdToolBranchVisitor
{
public:
    const misc::qdAutoPointer<qdGenericTool>& GetResult() const { return m_result; }

    using qdToolBranchVisitor::Visit;
    void Visit(const qdOpticDiamondTool& tool) override { m_result = ConvertOpticDiamond(tool); }
    void Visit(const qdGenericTool& tool) override { m_result = misc::MakeAutoPointer<qdGenericTool>(tool); }
    void Visit(const qdSawingTool& tool) override { m_result = ConvertSaw(tool); }
    void Visit(const qdWireTool& tool) override { m_result = ConvertWire(tool); }
    void Visit(const qdExtrudedTool& tool) override { m_result = ConvertExtrudedTool(tool); }
    void Visit(const qdRevolvedTool& tool) override { m_result = ConvertRevolvedTool(tool); }
    // The catch-all for tools that no overload above takes: it throws, so that Convert doesn't
    // return an empty pointer for them.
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
