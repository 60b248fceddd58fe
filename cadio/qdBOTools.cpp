/*
 * Writes a tool as its code followed by the values of its kind. WriteTool sends a ToolWriter
 * through the tool's AcceptVisitor, and the Visit it lands in passes the values to the Put
 * overloads of qdBOTools. Solids go on from there to the contour and mesh writers. These all share
 * one stream, so the order of calls is the order of the data. The mesh numbering lives in
 * qdBOTools and runs on from tool to tool.
 */
#include "cadio/qdBOTools.h"

#include "cadio/qdToolCode.h"
#include "geometry2d/qd2dContour.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/AllToolKinds.h"
#include "tools/EveryKindVisitor.h"
#include "tools/parts/AllSolidDefinitions.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdToolPartDefinitionVisitor.h"

namespace cadcam
{
/// Writes each kind of tool with its own values in their place.
class qdBOTools::ToolWriter : public EveryKindVisitor
{
public:
    explicit ToolWriter(qdBOTools& tools) : m_tools(tools) {}

    void Visit(const qdReamer& tool) override
    {
        PutRevolved(qdToolCode::Reamer, tool);
        // The tip ratio comes after the body, whereas values handed to PutRevolved itself would
        // land before it.
        m_tools.Put(tool.GetTipRatio());
    }
    void Visit(const qdBarrelAdvancedMill& tool) override
    {
        // PutRevolved can't be used here, since the three definitions have to stand between these
        // values and the body.
        m_tools.Put(qdToolCode::BarrelAdvancedMill, tool.GetUnits(), tool.GetProfileRadius(), tool.GetCornerRadius(),
            tool.GetReferenceDiameter(), tool.GetUpperDiameter(), tool.GetCornerRadiusType(), tool.GetAxialDistance(),
            tool.GetRadialDistance());
        const qdBarrelAdvancedMill::ProfileDefinition* const definitions[] = {
            &tool.GetFluteHeightDefinition(), &tool.GetAxialPositionDefinition(), &tool.GetRadialPositionDefinition()};
        // Each definition brings its own units, so nine values are written here: units, type and
        // value, three times over.
        for (const auto* definition : definitions)
            m_tools.Put(definition->GetUnits(), definition->GetType(), definition->GetValue());
        PutBody(tool);
    }

    void Visit(const qdGrooveTurningTool& tool) override
    {
        // The binding names exactly five parameters, so a change in their number stops the build
        // instead of quietly changing the record.
        const auto& [a, b, c, d, e] = tool.GetParameters();
        PutInsert(qdToolCode::GrooveTurningTool, tool, tool.GetType(), tool.GetCornerRadius(), a, b, c, d, e);
    }
    void Visit(const qdContourTurningTool& tool) override
    {
        // No units are written for the tool itself; the holder solid at the end starts with its
        // own.
        m_tools.Put(qdToolCode::ContourTurningTool, tool.GetContour(), tool.GetThickness(), GetHolderSolid(tool));
    }

    void Visit(const qdGenericRevolvedTool& tool) override
    {
        m_tools.Put(qdToolCode::GenericRevolvedTool, tool.GetUnits());
        PutCount(tool.GetParts());
        for (const auto& part : tool.GetParts())
        {
            // Cutting parts are marked 0 and others 1, as a 32-bit integer and not as a bool,
            // ahead of the part's solid.
            m_tools.Put(qdToolShaft::IsCuttingPart(*part) ? 0 : 1);
            m_tools.Put(part->GetSolidDefinition());
        }
        m_tools.Put(GetArborSolid(tool), GetHolderSolid(tool));
        // Put has no overload for text, so the label goes straight to the writer.
        m_tools.m_writer.Write(tool.GetLabel().ToWString());
    }
    void Visit(const qdGenericExtrudedTool& tool) override
    {
        m_tools.Put(qdToolCode::GenericExtrudedTool, tool.GetUnits(), tool.GetCuttingPart().GetSolidDefinition(),
            GetHolderSolid(tool));
    }
    void Visit(const qdWireTool& tool) override
    {
        m_tools.Put(qdToolCode::WireTool, tool.GetUnits(), tool.GetWireDiameter(), tool.GetWireLength(),
            tool.HasInfiniteLength());
    }
    void Visit(const qdGenericSawingTool& tool) override
    {
        m_tools.Put(qdToolCode::GenericSawingTool, tool.GetUnits(), tool.GetThickness(), GetHolderSolid(tool));
    }
    void Visit(const qdChainSawTool& tool) override
    {
        m_tools.Put(qdToolCode::ChainSawTool, tool.GetUnits(), tool.GetCornerRadius(), tool.GetTipType(),
            tool.GetFlankType(), tool.GetBladeWidth(), tool.GetThickness(), tool.GetBladeLength(),
            tool.GetStraightBladeLength(), tool.GetBladeUpperWidth(), GetHolderSolid(tool));
    }
    void Visit(const qdGenericTool& tool) override
    {
        m_tools.Put(qdToolCode::GenericTool, tool.GetUnits());
        // The four counts stand together before the first part. One arbor part, two holder parts,
        // one cutting part and no others give 1, 2, 1, 0 and then four placed parts in that same
        // order.
        PutCount(tool.GetArborParts());
        PutCount(tool.GetHolderParts());
        PutCount(tool.GetCuttingParts());
        PutCount(tool.GetNonCuttingParts());
        PutPlacedParts(tool.GetArborParts());
        PutPlacedParts(tool.GetHolderParts());
        PutPlacedParts(tool.GetCuttingParts());
        PutPlacedParts(tool.GetNonCuttingParts());
    }
    void Visit(const qdOpticDiamondTool& tool) override
    {
        // Here the holder precedes the arbor, the reverse of PutBody. Both are the same type, so
        // the compiler would not notice a swap.
        m_tools.Put(qdToolCode::OpticDiamondTool, tool.GetUnits(), tool.GetRadius(), tool.GetIncludedAngle(),
            tool.GetClearanceType(), tool.GetClearanceAngle(), tool.GetRakeAngle(), tool.GetRadiusType(),
            tool.GetLength(), tool.GetWidth(), tool.GetThickness(), GetHolderSolid(tool), GetArborSolid(tool));
    }
    void Visit(const qdSpeedShapeTool& tool) override
    {
        m_tools.Put(qdToolCode::SpeedShapeTool, tool.GetUnits(), tool.GetWidth(), tool.GetLength(),
            tool.GetCornerRadius(), tool.GetConicLength(), tool.GetConicAngleDegree(), tool.GetRampAngleDegree(),
            tool.GetArcRadius(), tool.GetDepth(), GetHolderSolid(tool), GetArborSolid(tool));
    }
    // Catches a tool that has no Visit of its own, and throws before anything of it is written.
    void Visit(const qdTool&) override { throw qdcadcamException(Error::UnknownToolType); }

// These macros turn the entries of StoredTools.inc into Visit overrides. The extra arguments are
// expanded inside the body, where `tool` is the parameter, and become the values in the order
// listed. The `code` argument is ignored, as the enumerator is found by the kind's name.
// `__VA_OPT__` drops the comma for a kind that has no values of its own.
#define QD_REVOLVED_TOOL(kind, code, ...)                                                                              \
    void Visit(const qd##kind& tool) override                                                                          \
    {                                                                                                                  \
        PutRevolved(qdToolCode::kind, tool __VA_OPT__(, ) __VA_ARGS__);                                                \
    }
#define QD_WRITTEN_TOOL QD_REVOLVED_TOOL
// The first version plays no part in writing. At least one value has to follow it, because the
// comma before the values is fixed.
#define QD_INSERT(kind, code, firstVersion, ...)                                                                       \
    void Visit(const qd##kind& tool) override                                                                          \
    {                                                                                                                  \
        PutInsert(qdToolCode::kind, tool, __VA_ARGS__);                                                                \
    }
// Expands to nothing, so entries listed this way get no Visit from the include.
#define QD_TOOL(kind, code)
#include "cadio/StoredTools.inc"

private:
    static const qdSolidDefinition<double>& GetArborSolid(const qdTool& tool)
    {
        return tool.GetArbor().GetSolidDefinition();
    }
    static const qdSolidDefinition<double>& GetHolderSolid(const qdTool& tool)
    {
        return tool.GetHolder().GetSolidDefinition();
    }

    template <class... Values>
    void PutRevolved(qdToolCode code, const qdTypedRevolvedTool& tool, const Values&... values)
    {
        // The kind's own values sit between the units and the common body. With two of them the
        // record runs code, units, first, second, body.
        m_tools.Put(code, tool.GetUnits(), values...);
        PutBody(tool);
    }
    void PutBody(const qdTypedRevolvedTool& tool)
    {
        const auto& shoulder = tool.GetShoulderDefinition();
        // The two solids stand in the middle of the body, and the shoulder's units come after
        // them, just before the two lengths they belong to.
        m_tools.Put(tool.GetToolDiameter(), tool.GetFluteLength(), tool.GetShoulderLength(), GetArborSolid(tool),
            GetHolderSolid(tool), shoulder.GetUnits(), shoulder.GetShoulderDiameter(),
            shoulder.GetShoulderBaseLength());
    }
    template <class... Values>
    void PutInsert(qdToolCode code, const qdTypedExtrudedTool& tool, const Values&... values)
    {
        // Thickness and holder come first for inserts, ahead of the kind's own values, and the
        // tool's units are not written.
        m_tools.Put(code, tool.GetThickness(), GetHolderSolid(tool), values...);
    }

    template <class List>
    void PutCount(const List& list)
    {
        m_tools.m_writer.Write(std::uint64_t{list.size()});
    }
    template <class Parts>
    void PutPlacedParts(const Parts& parts)
    {
        // A part's solid is followed directly by the values of its placement, with no count in
        // between.
        for (const auto& [part, placement] : parts)
        {
            m_tools.Put(part->GetSolidDefinition());
            for (const double value : placement->GetValues())
                m_tools.Put(value);
        }
    }

    // Only borrowed: the writer is a local of WriteTool and ends before the object it refers to.
    qdBOTools& m_tools;
};

void qdBOTools::WriteTool(const qdTool& tool)
{
    ToolWriter writer(*this);
    tool.AcceptVisitor(writer);
}

void qdBOTools::Put(const qd2dContour<double>& contour)
{
    m_geometry.Write(contour);
}

void qdBOTools::Put(const qdSolidDefinition<double>& solid)
{
    // Units come before the code here, the other way round from most tools. They are also out
    // already when an unknown solid throws below, which leaves a partial record in the stream.
    Put(solid.GetUnits());
    misc::Visit(
        solid, &qdSolidDefinition<double>::AcceptVisitor,
        [this](const qdWireSolidDefinition<double>& wire)
        { Put(qdSolidCode::Wire, wire.GetWireDiameter(), wire.GetWireLength(), wire.HasInfiniteLength()); },
        [this](const qdContourTurningSolidDefinition<double>& turning) {
            Put(qdSolidCode::ContourTurning, turning.GetContour(), turning.GetHeight(), turning.GetHand(),
                turning.GetShank());
        },
        [this](const qdTurningSolidDefinition<double>& turning)
        {
            Put(qdSolidCode::Turning, turning.GetInsertType(), turning.GetHolderType(), turning.GetShank(),
                turning.GetHand(), turning.GetHeight());
            // The dimensions follow without a count, so their number is not told by the stream.
            for (const double dimension : turning.GetParameters())
                Put(dimension);
        },
        [this](const qdMeshSolidDefinition<double>& mesh)
        {
            Put(qdSolidCode::Mesh);
            // A mesh seen before, even in another tool, shrinks to its number here, and an empty
            // pointer to zero.
            m_meshes.Write(mesh.GetMeshPointer());
        },
        [this](const qdExtrudedSolidDefinition<double>& extruded)
        {
            const auto& [outlines, offset, normal] = extruded.GetContour();
            Put(qdSolidCode::Extruded);
            // The outlines are counted because there can be several, while the seven numbers after
            // them are fixed: the offset, then the normal and the extrusion vector by x, y and z.
            m_writer.Write(std::uint64_t{outlines.size()});
            for (const qd2dContour<double>& outline : outlines)
                Put(outline);
            const qdTPoint3d<double>& extrusion = extruded.GetExtrusionVector();
            Put(offset, normal.x, normal.y, normal.z, extrusion.x, extrusion.y, extrusion.z);
        },
        [this](const qdRevolvedSolidDefinition<double>& revolved)
        { Put(qdSolidCode::Revolved, revolved.GetProfile()); },
        [](const qdSolidDefinition<double>&) { throw qdcadcamException(Error::UnknownSolid); });
}
} // namespace cadcam
