/*
 * Gathers the surfaces of a tool's parts in a single mesh. The tool calls back the visitor with
 * its own type, and the matching overload decides which solids the masked parts consist of and
 * where they stand. Most of them go through AddPart, which checks the mask, and AddSolid, which
 * meshes, places and merges; blades with a mesher of their own are merged directly. Tolerance and
 * growth are the same for all parts.
 */
#include "tools/meshing/CreateToolMesh.h"

#include "foundation/Require.h"
#include "geometry2d/shaping/qdPointTransforms.h"
#include "qdverifiermath/TransformationMatrices.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/approximation/qdToolProfileContourExtractor.h"
#include "tools/meshing/CreateExtrudedMesh.h"
#include "tools/meshing/CreateOpticDiamondMesh.h"
#include "tools/meshing/CreateSolidMesh.h"
#include "tools/meshing/CreateSpeedShapeMesh.h"
#include "tools/meshing/MakeSawBlade.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/revolved/qdRevolvedTool.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/shaped/qdSpeedShapeTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"

namespace cadcam
{
namespace
{
using Mesh = qdTMesh<double>;
using Part = qdToolPartDefinition<double>;

/// A mirrored mesh would be inside out, so its triangles are turned round.
void Place(Mesh& mesh, const qdGenericTool::Placement& placement)
{
    // Points and normals differ in the last argument: normals are directions, which a shift must
    // not change.
    for (auto& point : mesh.GetPoints())
        TransformPoint(point, placement, false);
    for (auto& normal : mesh.GetNormals())
        TransformPoint(normal, placement, true);
    const auto column = [&](int i) { return qdTPoint3d<double>{placement(0, i), placement(1, i), placement(2, i)}; };
    // The determinant of the three axes is negative for a mirroring placement, such as -1 for axes
    // of 1, -1 and 1. Vertex and normal indices are swapped together so that every corner keeps
    // its normal.
    if (Dot(column(0), Cross(column(1), column(2))) < 0)
        for (auto& triangle : mesh.GetTriangles())
        {
            std::swap(triangle.vertexIndices[1], triangle.vertexIndices[2]);
            std::swap(triangle.normalIndices[1], triangle.normalIndices[2]);
        }
}

// Collects into one mesh over its whole life, so each tool needs a fresh one.
class ToolMesher : public qdToolBranchVisitor
{
public:
    ToolMesher(std::uint32_t partMask, double tolerance, double growth, Mesh::Units units)
        : m_mesh(misc::MakeAutoPointer<Mesh>(units)), m_partMask(partMask), m_tolerance(tolerance), m_growth(growth)
    {
    }

    const misc::qdAutoPointer<Mesh>& GetMesh() const { return m_mesh; }

    using qdToolBranchVisitor::Visit;
    // Only the cutting bit yields anything for this tool.
    void Visit(const qdSpeedShapeTool& tool) override
    {
        if (m_partMask & kCuttingPart)
            m_mesh->Merge(*CreateSpeedShapeMesh(tool, m_tolerance, m_growth));
    }

    void Visit(const qdOpticDiamondTool& tool) override
    {
        // One part per call, since CreateOpticDiamondMesh doesn't take a combined mask.
        for (const std::uint32_t part : {kCuttingPart, kNonCuttingPart})
            if (m_partMask & part)
                m_mesh->Merge(*CreateOpticDiamondMesh(tool, part, m_tolerance, m_growth));
        // The arbor stands on the shank and the holder on the arbor: a tool length of 30 and an
        // arbor height of 20 put the holder at z = 50. Growth doesn't move these places.
        const auto top = GetTopOfShank(tool);
        AddPart(tool.GetArbor(), kArborPart, top);
        AddPart(tool.GetHolder(), kHolderPart,
            top + qdTPoint3d<double>{0, 0, tool.GetArbor().GetSolidDefinition().GetHeight()});
    }

    // Every part brings its own placement, so nothing is stacked here and the mask is checked once
    // for each kind.
    void Visit(const qdGenericTool& tool) override
    {
        const auto addParts = [this](const auto& parts, qdToolPartMask kind)
        {
            if (m_partMask & kind)
                for (const auto& [part, placement] : parts)
                    AddSolid(part->GetSolidDefinition(), *placement);
        };
        addParts(tool.GetArborParts(), kArborPart);
        addParts(tool.GetHolderParts(), kHolderPart);
        addParts(tool.GetCuttingParts(), kCuttingPart);
        addParts(tool.GetNonCuttingParts(), kNonCuttingPart);
    }

    void Visit(const qdSawingTool& tool) override
    {
        // Other saws throw here whatever the mask says, even when only the holder is wanted.
        const auto* saw = dynamic_cast<const qdChainSawTool*>(&tool);
        misc::Require(saw, "qdSawingToolMeshCreator: Not implemented!");
        if (m_partMask & kCuttingPart)
            m_mesh->Merge(*CreateExtrudedMesh(MakeSawBlade(*saw), m_tolerance, m_growth));
        AddPart(tool.GetHolder(), kHolderPart, {0, 0, saw->GetBladeLength()});
    }

    /// An endless wire shows its length all the same.
    void Visit(const qdWireTool& tool) override
    {
        if (!(m_partMask & kCuttingPart))
            return;
        const double diameter = tool.GetWireDiameter();
        const double length = tool.GetWireLength();
        const auto units = tool.GetUnits();
        // As a wire solid without end it would be 20000 long in CreateSolidMesh, so a cylinder of
        // the stated length takes its place.
        if (tool.HasInfiniteLength())
            AddSolid(qdRevolvedSolidDefinition<double>(MakeCylinderProfile(diameter, length), units));
        else
            AddSolid(qdWireSolidDefinition<double>(diameter, length, units, false));
    }

    void Visit(const qdExtrudedTool& tool) override
    {
        // CreateSolidMesh throws for the holders of turning inserts, so they are made solid first,
        // with the same tolerance. The converted parts need no shift.
        const auto solidTool = ConvertToGenericExtrudedTool(tool, m_tolerance);
        AddPart(solidTool->GetCuttingPart(), kCuttingPart, {});
        AddPart(solidTool->GetArbor(), kArborPart, {});
        AddPart(solidTool->GetHolder(), kHolderPart, {});
    }

    void Visit(const qdRevolvedTool& tool) override
    {
        // The extractor gives one profile for all masked parts, so that neighbours join without
        // walls between them.
        AddSolid(qdRevolvedSolidDefinition<double>(
            *qdToolProfileContourExtractor(tool).GetContour(m_partMask), tool.GetUnits()));

        // Arbors and holders of any other kind of solid are added on their own; revolved ones are
        // passed over, or they would be there twice. Heights count from the bottom of the tool:
        // with the bottom at -2 and a shoulder length of 30 the arbor starts at 28.
        const double bottom = qdRevolvedToolApproximationHelpers::GetBottom(tool);
        const auto addUnlessRevolved = [&](const Part& part, qdToolPartMask kind, double height)
        {
            if (!dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&part.GetSolidDefinition()))
                AddPart(part, kind, {0, 0, bottom + height});
        };
        addUnlessRevolved(tool.GetArbor(), kArborPart, tool.GetShoulderLength());
        addUnlessRevolved(tool.GetHolder(), kHolderPart, tool.GetOverallLength());
    }

private:
    void AddPart(const Part& part, qdToolPartMask kind, const qdTPoint3d<double>& position)
    {
        if (m_partMask & kind)
            AddSolid(part.GetSolidDefinition(), GetTranslationMatrix(position));
    }

    // Doesn't look at the mask; callers that don't come through AddPart have to do it themselves.
    void AddSolid(const qdSolidDefinition<double>& solid, const qdGenericTool::Placement& placement = {})
    {
        const auto mesh = CreateSolidMesh(solid, m_tolerance, m_growth);
        if (mesh->GetTrianglesCount() == 0) // parts that a tool doesn't have are metric, whatever its units
            return;
        // Changes the mesh itself. Solids given as meshes arrive here as copies, so the tool's own
        // mesh stays as it is.
        Place(*mesh, placement);
        m_mesh->Merge(*mesh);
    }

    // Has the units of the tool from the start, even if no part is added.
    misc::qdAutoPointer<Mesh> m_mesh;
    std::uint32_t m_partMask;
    double m_tolerance;
    double m_growth;
};
} // namespace

misc::qdAutoPointer<Mesh> CreateToolMesh(const qdTool& tool, std::uint32_t partMask, double tolerance, double growth)
{
    // The mask goes in unchecked: bits for parts that the tool's overload doesn't ask about have
    // no effect.
    ToolMesher mesher(partMask, tolerance, growth, tool.GetUnits());
    tool.AcceptVisitor(mesher);
    return mesher.GetMesh();
}
} // namespace cadcam
