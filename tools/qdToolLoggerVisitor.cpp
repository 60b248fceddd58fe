#include "tools/qdToolLoggerVisitor.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dTextOutput.h"
#include "tools/AllToolKinds.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <span>
#include <string>

namespace cadcam
{
namespace
{
const char* GetName(qdCornerRadiusType type)
{
    switch (type)
    {
    case qdCornerRadiusType::None:
        return "none  ";
    case qdCornerRadiusType::Corner:
        return "corner";
    case qdCornerRadiusType::Full:
        return "full  ";
    }
    return "";
}

const char* GetName(qdOpticDiamondTool::RadiusType type)
{
    switch (type)
    {
    case qdOpticDiamondTool::RT_FULL:
        return "RT_FULL";
    case qdOpticDiamondTool::RT_LEFT:
        return "RT_LEFT";
    default:
        return "RT_RIGHT";
    }
}

constexpr const char* kGrooveTypes[] = {" Type A", " Type B", " Type C", " Type D", " Type E"};
constexpr const char* kInsertTypes[] = {" Triangle", " Diamond", " Parallelogram", " Square", " Octagonal",
    " Pentagonal", " Round", " Hexagonal", " Groove"};
constexpr const char* kHolderTypes[] = {" Generic type A", " Generic type B", " Generic type C", " Generic type D",
    " Generic type E", " Generic type F", " Generic type G", nullptr, " Bore type A", " Bore type B", " Bore type C"};

/// The name of an enumerated value; throws the text when it has none.
const char* GetName(std::span<const char* const> names, auto value, const char* error)
{
    const auto index = static_cast<std::size_t>(value);
    if (index >= names.size() || !names[index])
        misc::ThrowException(error);
    return names[index];
}

/// Writes the solid of a holder or an arbor; every line starts with the part's name.
class SolidWriter : public qdSolidDefinitionVisitorGetter<double>
{
public:
    SolidWriter(const misc::qdTxtOutput& output, const char* partName) : m_output(output), m_partName(partName) {}

    void Visit(const qdWireSolidDefinition<double>& solid) override
    {
        WriteLine(" WireSolid");
        WriteLine(" wire diameter = ", solid.GetWireDiameter());
        WriteLine(" wire length = ", solid.GetWireLength());
        WriteLine(" infinite length = ", solid.HasInfiniteLength());
    }
    void Visit(const qdContourTurningSolidDefinition<double>& solid) override
    {
        WriteLine(" ContourTurningSolidDefinition");
        WriteBody(solid);
        WriteLine(" Contour: ");
        WriteLine(solid.GetContour());
    }
    void Visit(const qdTurningSolidDefinition<double>& solid) override
    {
        WriteLine(" TurningSolidDefinition");
        WriteLine(GetName(kInsertTypes, solid.GetInsertType(),
            "cadcam::qdToolLoggerVisitor::SolidDispatcher::GetInsert: Wrong insert!"));
        WriteLine(GetName(kHolderTypes, solid.GetHolderType(),
            "cadcam::qdToolLoggerVisitor::SolidDispatcher::GetHolderType: Wrong type!"));
        char name = 'A';
        for (const double parameter : solid.GetParameters())
            WriteLine(" Parameter ", std::string(1, name++), " = ", parameter);
        WriteBody(solid);
    }
    void Visit(const qdMeshSolidDefinition<double>& solid) override
    {
        WriteLine(" MeshSolid");
        WriteLine(" Points = ", std::uint64_t{solid.GetMesh().GetPoints().size()});
        WriteLine(" Triangles = ", std::uint64_t{solid.GetMesh().GetTrianglesCount()});
    }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override
    {
        WriteLine(" ExtrudedSolid");
        for (const auto& outline : solid.GetContour().outlines)
            m_output << outline;
    }
    void Visit(const qdRevolvedSolidDefinition<double>& solid) override
    {
        WriteLine(" RevolvedSolid");
        const auto polygon = solid.GetPolygon();
        for (const auto& point : polygon.GetPoints())
            WriteLine(" X=", point.x, " Y=", point.y);
    }
    void Visit(const qdSolidDefinition<double>&) override
    {
        misc::ThrowException("Unknown solid-type in LogHolderAndArbor!");
    }

private:
    using TurningHolder = qdTypedExtrudedSolidDefinition<double>;

    void WriteBody(const TurningHolder& holder)
    {
        WriteLine(" Height = ", holder.GetHeight());
        WriteLine(" Hand = ", holder.GetHand() == TurningHolder::Hand::Right ? "Right" : "Left");
        WriteLine(" Shank = ", holder.GetShank() == TurningHolder::SK_RECTANGULAR ? "Rectangular" : "Cylindrical");
    }

    void WriteLine(const auto&... values)
    {
        m_output << m_partName;
        ((m_output << values), ...);
        m_output << misc::TxtLineEnd;
    }

    const misc::qdTxtOutput& m_output;
    const char* m_partName;
};
} // namespace

struct qdToolLoggerVisitor::Line
{
    Line(const char* label, double value) : label(label), text(misc::ToString(value, 0)) {}
    Line(const char* label, std::int32_t value) : label(label), text(misc::ToString(value)) {}
    Line(const char* label, const char* value) : label(label), text(value) {}
    Line(const char* label, qdCornerRadiusType value) : Line(label, GetName(value)) {}

    const char* label;
    misc::qdstring text;
};

void qdToolLoggerVisitor::Visit(const qdSpeedShapeTool& tool)
{
    LogClass("qdSpeedShapeTool",
        {{"GetWidth = ", tool.GetWidth()}, {"GetLength = ", tool.GetLength()},
            {"GetCornerRadius = ", tool.GetCornerRadius()}, {"GetConicLength = ", tool.GetConicLength()},
            {"GetConicAngleDegree = ", tool.GetConicAngleDegree()},
            {"GetRampAngleDegree = ", tool.GetRampAngleDegree()}, {"GetArcRadius = ", tool.GetArcRadius()},
            {"GetDepth = ", tool.GetDepth()}});
}

void qdToolLoggerVisitor::Visit(const qdOpticDiamondTool& tool)
{
    const bool isConical = tool.GetClearanceType() == qdOpticDiamondTool::CT_CONICAL;
    LogClass("qdOpticDiamondTool",
        {{"GetRadius = ", tool.GetRadius()}, {"GetIncludedAngle = ", tool.GetIncludedAngle()},
            {"GetClearaneType = ", isConical ? "CT_CONICAL" : "CT_CYLINDRICAL"},
            {"GetClearanceAngle = ", tool.GetClearanceAngle()}, {"GetRakeAngle = ", tool.GetRakeAngle()},
            {"GetRadiusType = ", GetName(tool.GetRadiusType())}, {"GetLength = ", tool.GetLength()},
            {"GetWidth = ", tool.GetWidth()}, {"GetThickness = ", tool.GetThickness()}});
}

void qdToolLoggerVisitor::Visit(const qdWireTool& tool)
{
    LogClass(
        "qdWireTool", {{"GetWireDiameter = ", tool.GetWireDiameter()}, {"GetWireLength = ", tool.GetWireLength()}});
}

void qdToolLoggerVisitor::Visit(const qdGenericExtrudedTool& tool)
{
    LogUnknown("qdGenericExtrudedTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdTool& tool)
{
    LogUnknown("qdTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdGenericRevolvedTool& tool)
{
    LogRevolved("qdGenericRevolvedTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdConvexTipMill& tool)
{
    LogRevolvedWide("qdConvexTipMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetConvexTipRadius  = ", tool.GetConvexTipRadius()}});
}

void qdToolLoggerVisitor::Visit(const qdBarrelTaperMill& tool)
{
    LogRevolvedWide("qdBarrelTaperMill", tool,
        {{"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetTaperAngle     = ", tool.GetTaperAngle()},
            {"GetLowerRadius     = ", tool.GetLowerRadius()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
            {"GetUpperRadius    = ", tool.GetUpperRadius()}});
}

void qdToolLoggerVisitor::Visit(const qdBarrelTangentMill& tool)
{
    LogRevolvedWide("qdBarrelTangentMill", tool,
        {{"GetLowerRadius     = ", tool.GetLowerRadius()}, {"GetUpperDiameter    = ", tool.GetUpperDiameter()},
            {"GetProfileRadius    = ", tool.GetProfileRadius()},
            {"GetReferenceDiameter = ", tool.GetReferenceDiameter()},
            {"GetAxialDistance    = ", tool.GetAxialDistance()}, {"GetRadialDistance   = ", tool.GetRadialDistance()}});
}

void qdToolLoggerVisitor::Visit(const qdBarrelLensMill& tool)
{
    LogRevolvedWide("qdBarrelLensMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetConvexTipRadius  = ", tool.GetConvexTipRadius()}});
}

void qdToolLoggerVisitor::Visit(const qdBarrelAdvancedMill& tool)
{
    LogRevolvedWide("qdBarrelAdvancedMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
            {"GetReferenceDiameter = ", tool.GetReferenceDiameter()},
            {"GetAxialDistance    = ", tool.GetAxialDistance()}, {"GetRadialDistance   = ", tool.GetRadialDistance()}});
}

void qdToolLoggerVisitor::Visit(const qdBarrelMill& tool)
{
    LogRevolvedWide("qdBarrelMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
            {"GetH1               = ", tool.GetH1()}, {"GetH2               = ", tool.GetH2()},
            {"GetR1               = ", tool.GetR1()}, {"GetR2               = ", tool.GetR2()},
            {"GetD2               = ", tool.GetD2()}, {"GetD3               = ", tool.GetD3()},
            {"GetHU               = ", tool.GetHU()}, {"GetHL               = ", tool.GetHL()}});
}

void qdToolLoggerVisitor::Visit(const qdTapRH& tool)
{
    LogRevolvedWide("qdTapRH", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetTipAngle         = ", tool.GetTipAngle()}, {"GetThreadsNumber    = ", tool.GetThreadsNumber()}});
}

void qdToolLoggerVisitor::Visit(const qdTapLH& tool)
{
    LogRevolvedWide("qdTapLH", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetTipAngle         = ", tool.GetTipAngle()}, {"GetThreadsNumber    = ", tool.GetThreadsNumber()}});
}

void qdToolLoggerVisitor::Visit(const qdTaperMill& tool)
{
    LogRevolvedWide("qdTaperMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetTaperAngle       = ", tool.GetTaperAngle()},
            {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdSpotDrill& tool)
{
    LogRevolved("qdSpotDrill", tool, {{"GetTipAngle       = ", tool.GetTipAngle()}});
}

void qdToolLoggerVisitor::Visit(const qdSpherMill& tool)
{
    LogRevolvedWide("qdSpherMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdSlotMill& tool)
{
    LogRevolvedWide("qdSlotMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdReamer& tool)
{
    LogRevolved("qdReamer", tool);
}

void qdToolLoggerVisitor::Visit(const qdRadMill& tool)
{
    LogRevolvedWide("qdRadMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdLolMill& tool)
{
    LogRevolvedWide("qdLolMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdFaceMill& tool)
{
    LogRevolvedWide("qdFaceMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetOutsideDiameter  = ", tool.GetOutsideDiameter()},
            {"GetTaperAngle       = ", tool.GetTaperAngle()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdEndMill& tool)
{
    LogRevolved("qdEndMill", tool);
}

void qdToolLoggerVisitor::Visit(const qdDrill& tool)
{
    LogRevolved("qdDrill", tool, {{"GetTipAngle       = ", tool.GetTipAngle()}});
}

void qdToolLoggerVisitor::Visit(const qdDoveMill& tool)
{
    LogRevolvedWide("qdDoveMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetTaperAngle       = ", tool.GetTaperAngle()},
            {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdCtrDrill& tool)
{
    LogRevolved("qdCtrDrill", tool,
        {{"GetTipAngle       = ", tool.GetTipAngle()}, {"GetShoulderAngle  = ", tool.GetShoulderAngle()}});
}

void qdToolLoggerVisitor::Visit(const qdCSink& tool)
{
    LogRevolvedWide("qdCSink", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetTipAngle         = ", tool.GetTipAngle()}});
}

void qdToolLoggerVisitor::Visit(const qdCntrBore& tool)
{
    LogRevolved("qdCntrBore", tool);
}

void qdToolLoggerVisitor::Visit(const qdChamferMill& tool)
{
    LogRevolvedWide("qdChamferMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()},
            {"GetTaperAngle       = ", tool.GetTaperAngle()}, {"GetOutsideDiameter  = ", tool.GetOutsideDiameter()}});
}

void qdToolLoggerVisitor::Visit(const qdBullMill& tool)
{
    LogRevolvedWide("qdBullMill", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdBoreBar& tool)
{
    LogRevolvedWide("qdBoreBar", tool,
        {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetTaperAngle       = ", tool.GetTaperAngle()},
            {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
}

void qdToolLoggerVisitor::Visit(const qdContourTurningTool& tool)
{
    LogClass("qdContourTurningTool", {{"Thickness = ", tool.GetThickness()}});
    m_output << "Insert: \n" << tool.GetContour() << "\n";
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::Visit(const qdDiamondTurningTool& tool)
{
    LogClass("qdDiamondTurningTool",
        {{"Thickness = ", tool.GetThickness()}, {"Inscribed circle diameter = ", tool.GetInscribedCircleDiameter()},
            {"Corner radius = ", tool.GetCornerRadius()}, {"Form angle = ", tool.GetFormAngle()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::Visit(const qdGrooveTurningTool& tool)
{
    LogClass("qdGrooveTurningTool", {{"Thickness = ", tool.GetThickness()}});
    LogLines(
        {{"Type = ", GetName(kGrooveTypes, tool.GetType(), "cadcam::qdToolLoggerVisitor::GetGrooveType: Wrong type!")},
            {"Parameter A = ", tool.GetParameterA()}, {"Parameter B = ", tool.GetParameterB()},
            {"Parameter C = ", tool.GetParameterC()}, {"Parameter D = ", tool.GetParameterD()},
            {"Parameter E = ", tool.GetParameterE()}, {"Corner radius = ", tool.GetCornerRadius()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::Visit(const qdRoundTurningTool& tool)
{
    LogClass("qdRoundTurningTool", {{"Thickness = ", tool.GetThickness()}, {"Diameter = ", tool.GetDiameter()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::Visit(const qdParallelogramTurningTool& tool)
{
    LogClass("qdParallelogramTurningTool",
        {{"Thickness = ", tool.GetThickness()}, {"Corner radius = ", tool.GetCornerRadius()},
            {"Form angle = ", tool.GetFormAngle()}, {"Width = ", tool.GetWidth()}, {"Length = ", tool.GetLength()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::Visit(const qdHexagonalTurningTool& tool)
{
    LogRegularInsert("qdHexagonalTurningTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdOctagonalTurningTool& tool)
{
    LogRegularInsert("qdOctagonalTurningTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdPentagonalTurningTool& tool)
{
    LogRegularInsert("qdPentagonalTurningTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdSquareTurningTool& tool)
{
    LogRegularInsert("qdSquareTurningTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdTriangleTurningTool& tool)
{
    LogRegularInsert("qdTriangleTurningTool", tool);
}

void qdToolLoggerVisitor::Visit(const qdGenericTool&)
{
    Default();
}

void qdToolLoggerVisitor::Visit(const qdChainSawTool&)
{
    Default();
}

void qdToolLoggerVisitor::Visit(const qdGenericSawingTool&)
{
    Default();
}

void qdToolLoggerVisitor::Default()
{
    misc::ThrowException("qdToolLoggerVisitor: Not implemented!");
}

void qdToolLoggerVisitor::LogClass(const char* name, Lines lines)
{
    m_output << "class cadcam::" << name << misc::TxtLineEnd;
    LogLines(lines);
}

void qdToolLoggerVisitor::LogLines(Lines lines)
{
    for (const auto& [label, text] : lines)
        m_output << label << text << misc::TxtLineEnd;
}

void qdToolLoggerVisitor::LogUnknown(const char* name, const qdTool& tool)
{
    LogClass(
        name, {{"GetShoulderLength = ", tool.GetShoulderLength()}, {"GetOverallLength  = ", tool.GetOverallLength()},
                  {"GetFluteLength    = ", tool.GetFluteLength()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::LogRevolved(const char* name, const qdRevolvedTool& tool, Lines lines)
{
    LogClass(name, lines);
    LogLines({{"GetShoulderLength = ", tool.GetShoulderLength()}, {"GetToolDiameter   = ", tool.GetToolDiameter()},
        {"GetOverallLength  = ", tool.GetOverallLength()}, {"GetFluteLength    = ", tool.GetFluteLength()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::LogRevolvedWide(const char* name, const qdRevolvedTool& tool, Lines lines)
{
    LogClass(name, lines);
    LogLines({{"GetShoulderLength   = ", tool.GetShoulderLength()}, {"GetToolDiameter     = ", tool.GetToolDiameter()},
        {"GetOverallLength    = ", tool.GetOverallLength()}, {"GetFluteLength      = ", tool.GetFluteLength()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::LogRegularInsert(const char* name, const qdInscribedCircleTurningTool& tool)
{
    LogClass(name,
        {{"Thickness = ", tool.GetThickness()}, {"Inscribed circle diameter = ", tool.GetInscribedCircleDiameter()},
            {"Corner radius = ", tool.GetCornerRadius()}});
    LogHolderAndArbor(tool);
}

void qdToolLoggerVisitor::LogHolderAndArbor(const qdTool& tool)
{
    SolidWriter holder(m_output, "HOLDER");
    tool.GetHolder().GetSolidDefinition().AcceptVisitor(holder);
    SolidWriter arbor(m_output, "ARBOR");
    tool.GetArbor().GetSolidDefinition().AcceptVisitor(arbor);
}
} // namespace cadcam
