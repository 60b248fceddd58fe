/*
 * Writes a visited tool as labelled lines of text. The `Visit` methods, generated from the list of
 * tool kinds, pass the class name and the tool to `Log`, which builds a `ToolWriter` for the
 * heading and lets overload resolution choose the `Write` that fits the kind best. Those methods
 * put the kind's own values together with shared groups of lines, and many end with the solids of
 * the holder and the arbor. Kinds without a text format end in `Default`, which throws.
 */
#include "tools/qdToolLoggerVisitor.h"

#include "foundation/Require.h"
#include "geometry2d/qd2dTextOutput.h"
#include "tools/AllToolKinds.h"
#include "tools/parts/AllSolidDefinitions.h"

#include <initializer_list>
#include <span>
#include <string>
#include <type_traits>

namespace cadcam
{
namespace
{
// The tables are indexed by the value of the enumerator, so their order has to follow the
// enumeration. The names here are padded to six characters, so what follows them starts in the
// same column.
constexpr const char* kCornerRadiusTypes[] = {"none  ", "corner", "full  "};
constexpr const char* kDiamondRadiusTypes[] = {"RT_FULL", "RT_LEFT", "RT_RIGHT"};
constexpr const char* kUnknownRadiusType = "Unknown type of a radius";
constexpr const char* kGrooveTypes[] = {" Type A", " Type B", " Type C", " Type D", " Type E"};
constexpr const char* kInsertTypes[] = {" Triangle", " Diamond", " Parallelogram", " Square", " Octagonal",
    " Pentagonal", " Round", " Hexagonal", " Groove"};
// The null entry keeps index 7 without a name, so that the bore types start at 8: type G is 6 and
// bore type A is 8. `GetName` rejects 7 just as it rejects 11, which is past the end.
constexpr const char* kHolderTypes[] = {" Generic type A", " Generic type B", " Generic type C", " Generic type D",
    " Generic type E", " Generic type F", " Generic type G", nullptr, " Bore type A", " Bore type B", " Bore type C"};

/// The name of an enumerated value; throws the text when it has none.
const char* GetName(std::span<const char* const> names, auto value, const char* error)
{
    // A negative value turns into a huge index here, so the one upper bound catches it as well.
    // The bound is tested before the entry is read, which keeps an index past the end from
    // touching the table.
    const auto index = static_cast<std::size_t>(value);
    misc::Require(index < names.size() && names[index], error);
    return names[index];
}

/// Writes the solid of a holder or an arbor; every line starts with the part's name.
void WriteSolid(const misc::qdTxtOutput& output, const char* partName, const qdSolidDefinition<double>& solid)
{
    using TurningHolder = qdTypedExtrudedSolidDefinition<double>;
    // Joins any number of values into one line behind the part's name, so a label and its value go
    // into the same call. Two calls would give two lines, each with the name in front.
    const auto writeLine = [&](const auto&... values)
    {
        output << partName;
        ((output << values), ...);
        output << misc::TxtLineEnd;
    };
    // The lines that contour holders and standard turning holders share. The first writes them
    // before its contour, the second after its parameters.
    const auto writeBody = [&](const TurningHolder& holder)
    {
        writeLine(" Height = ", holder.GetHeight());
        writeLine(" Hand = ", holder.GetHand() == TurningHolder::Hand::Right ? "Right" : "Left");
        writeLine(" Shank = ", holder.GetShank() == TurningHolder::SK_RECTANGULAR ? "Rectangular" : "Cylindrical");
    };
    // The handler is chosen by the class of the solid. The last one takes the base class, so a
    // solid that none of the others accepts ends in an exception instead of being left out of the
    // text.
    misc::Visit(
        solid, &qdSolidDefinition<double>::AcceptVisitor,
        [&](const qdWireSolidDefinition<double>& wire)
        {
            writeLine(" WireSolid");
            writeLine(" wire diameter = ", wire.GetWireDiameter());
            writeLine(" wire length = ", wire.GetWireLength());
            writeLine(" infinite length = ", wire.HasInfiniteLength());
        },
        [&](const qdContourTurningSolidDefinition<double>& holder)
        {
            writeLine(" ContourTurningSolidDefinition");
            writeBody(holder);
            writeLine(" Contour: ");
            writeLine(holder.GetContour());
        },
        [&](const qdTurningSolidDefinition<double>& holder)
        {
            writeLine(" TurningSolidDefinition");
            // The name is looked up before its line is begun, so an unknown insert type leaves no
            // half-written line. The heading above has already gone to the output by then.
            writeLine(GetName(kInsertTypes, holder.GetInsertType(),
                "cadcam::qdToolLoggerVisitor::SolidDispatcher::GetInsert: Wrong insert!"));
            writeLine(GetName(kHolderTypes, holder.GetHolderType(),
                "cadcam::qdToolLoggerVisitor::SolidDispatcher::GetHolderType: Wrong type!"));
            // Parameters have no names of their own and get letters by position: the first is A,
            // the third is C. Their order in the holder therefore decides what the text calls
            // them.
            char name = 'A';
            for (const double parameter : holder.GetParameters())
                writeLine(" Parameter ", std::string(1, name++), " = ", parameter);
            writeBody(holder);
        },
        [&](const qdMeshSolidDefinition<double>& mesh)
        {
            writeLine(" MeshSolid");
            writeLine(" Points = ", std::uint64_t{mesh.GetMesh().GetPoints().size()});
            writeLine(" Triangles = ", std::uint64_t{mesh.GetMesh().GetTrianglesCount()});
        },
        [&](const qdExtrudedSolidDefinition<double>& extruded)
        {
            writeLine(" ExtrudedSolid");
            for (const auto& outline : extruded.GetContour().outlines)
                output << outline;
        },
        [&](const qdRevolvedSolidDefinition<double>& revolved)
        {
            writeLine(" RevolvedSolid");
            // The local keeps the polygon alive while the loop runs over its points.
            const auto polygon = revolved.GetPolygon();
            for (const auto& point : polygon.GetPoints())
                writeLine(" X=", point.x, " Y=", point.y);
        },
        [](const qdSolidDefinition<double>&) { misc::ThrowException("Unknown solid-type in LogHolderAndArbor!"); });
}

/// Writes what kinds of tools have in common, and then what only some have.
class ToolWriter
{
public:
    // Writes the heading at once, such as `class cadcam::qdDrill`, so it stands above whatever
    // `Write` adds. Only a reference to the output is kept, and the output must outlive the
    // writer.
    ToolWriter(const misc::qdTxtOutput& output, const char* name) : m_output(output)
    {
        m_output << "class cadcam::" << name << misc::TxtLineEnd;
    }

    // Stands alone: neither the common lengths nor holder and arbor are written for this family.
    // The same goes for the optic diamond and wire tools below.
    void Write(const qdSpeedShapeTool& tool) const
    {
        WriteLines({{"GetWidth = ", tool.GetWidth()}, {"GetLength = ", tool.GetLength()},
            {"GetCornerRadius = ", tool.GetCornerRadius()}, {"GetConicLength = ", tool.GetConicLength()},
            {"GetConicAngleDegree = ", tool.GetConicAngleDegree()},
            {"GetRampAngleDegree = ", tool.GetRampAngleDegree()}, {"GetArcRadius = ", tool.GetArcRadius()},
            {"GetDepth = ", tool.GetDepth()}});
    }
    void Write(const qdOpticDiamondTool& tool) const
    {
        // Any clearance type other than `CT_CONICAL` is written as cylindrical, unlike the radius
        // type below, where a value without a name throws.
        const bool isConical = tool.GetClearanceType() == qdOpticDiamondTool::CT_CONICAL;
        WriteLines({{"GetRadius = ", tool.GetRadius()}, {"GetIncludedAngle = ", tool.GetIncludedAngle()},
            {"GetClearaneType = ", isConical ? "CT_CONICAL" : "CT_CYLINDRICAL"},
            {"GetClearanceAngle = ", tool.GetClearanceAngle()}, {"GetRakeAngle = ", tool.GetRakeAngle()},
            {"GetRadiusType = ", GetName(kDiamondRadiusTypes, tool.GetRadiusType(), kUnknownRadiusType)},
            {"GetLength = ", tool.GetLength()}, {"GetWidth = ", tool.GetWidth()},
            {"GetThickness = ", tool.GetThickness()}});
    }
    void Write(const qdWireTool& tool) const
    {
        WriteLines({{"GetWireDiameter = ", tool.GetWireDiameter()}, {"GetWireLength = ", tool.GetWireLength()}});
    }
    // The fallback for kinds that match no closer overload. It reads only what every `qdTool`
    // offers, so a new kind that lands here is logged without its own dimensions until it gets a
    // `Write` of its own.
    void Write(const qdTool& tool) const
    {
        WriteLines({{"GetShoulderLength = ", tool.GetShoulderLength()},
            {"GetOverallLength  = ", tool.GetOverallLength()}, {"GetFluteLength    = ", tool.GetFluteLength()}});
        WriteHolderAndArbor(tool);
    }

    // Takes the revolved kinds that have no overload nearer to their class. Overload resolution
    // prefers the closest base, so they come here and not to the one for `qdTool`, and their tool
    // diameter is written too.
    void Write(const qdRevolvedTool& tool) const { WriteRevolved(tool, {}); }
    void Write(const qdDrill& tool) const { WriteRevolved(tool, {{"GetTipAngle       = ", tool.GetTipAngle()}}); }
    void Write(const qdSpotDrill& tool) const { WriteRevolved(tool, {{"GetTipAngle       = ", tool.GetTipAngle()}}); }
    void Write(const qdCtrDrill& tool) const
    {
        WriteRevolved(
            tool, {{"GetTipAngle       = ", tool.GetTipAngle()}, {"GetShoulderAngle  = ", tool.GetShoulderAngle()}});
    }

    // The four kinds from here on differ only in their extra lines; the corner radius and its type
    // come from `WriteWithCorner`.
    void Write(const qdCornerTool& tool) const { WriteWithCorner(tool); }
    void Write(const qdLolMill& tool) const { WriteWithCorner(tool); }
    void Write(const qdSpherMill& tool) const { WriteWithCorner(tool); }
    void Write(const qdCSink& tool) const { WriteWithCorner(tool, {{"GetTipAngle         = ", tool.GetTipAngle()}}); }
    void Write(const qdTap& tool) const
    {
        WriteWithCorner(tool,
            {{"GetTipAngle         = ", tool.GetTipAngle()}, {"GetThreadsNumber    = ", tool.GetThreadsNumber()}});
    }
    void Write(const qdChamferMill& tool) const
    {
        WriteWithCorner(tool,
            {{"GetTaperAngle       = ", tool.GetTaperAngle()}, {"GetOutsideDiameter  = ", tool.GetOutsideDiameter()}});
    }
    void Write(const qdConvexTipMill& tool) const
    {
        WriteWithCorner(tool, {{"GetConvexTipRadius  = ", tool.GetConvexTipRadius()}});
    }
    void Write(const qdBarrelLensMill& tool) const
    {
        WriteWithCorner(tool, {{"GetConvexTipRadius  = ", tool.GetConvexTipRadius()}});
    }
    void Write(const qdBarrelAdvancedMill& tool) const
    {
        WriteWithCorner(tool,
            {{"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
                {"GetReferenceDiameter = ", tool.GetReferenceDiameter()},
                {"GetAxialDistance    = ", tool.GetAxialDistance()},
                {"GetRadialDistance   = ", tool.GetRadialDistance()}});
    }
    void Write(const qdBarrelMill& tool) const
    {
        WriteWithCorner(tool,
            {{"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
                {"GetH1               = ", tool.GetH1()}, {"GetH2               = ", tool.GetH2()},
                {"GetR1               = ", tool.GetR1()}, {"GetR2               = ", tool.GetR2()},
                {"GetD2               = ", tool.GetD2()}, {"GetD3               = ", tool.GetD3()},
                {"GetHU               = ", tool.GetHU()}, {"GetHL               = ", tool.GetHL()}});
    }
    // Goes to `WriteWide` directly because the taper angle stands between the corner radius and
    // its type. `WriteWithCorner` would put those two next to each other and the angle after them.
    void Write(const qdTaperedTool& tool) const
    {
        WriteWide(
            tool, {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetTaperAngle       = ", tool.GetTaperAngle()},
                      {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
    }
    // Lists the corner values itself for the same reason: outside diameter and taper angle come
    // between them.
    void Write(const qdFaceMill& tool) const
    {
        WriteWide(tool,
            {{"GetCornerRadius     = ", tool.GetCornerRadius()}, {"GetOutsideDiameter  = ", tool.GetOutsideDiameter()},
                {"GetTaperAngle       = ", tool.GetTaperAngle()},
                {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
    }
    // This kind and the tangent barrel mill have a lower radius in their text instead of a corner
    // radius and type, so they also bypass `WriteWithCorner`.
    void Write(const qdBarrelTaperMill& tool) const
    {
        WriteWide(tool,
            {{"GetUpperDiameter    = ", tool.GetUpperDiameter()}, {"GetTaperAngle     = ", tool.GetTaperAngle()},
                {"GetLowerRadius     = ", tool.GetLowerRadius()}, {"GetProfileRadius    = ", tool.GetProfileRadius()},
                {"GetUpperRadius    = ", tool.GetUpperRadius()}});
    }
    void Write(const qdBarrelTangentMill& tool) const
    {
        WriteWide(tool,
            {{"GetLowerRadius     = ", tool.GetLowerRadius()}, {"GetUpperDiameter    = ", tool.GetUpperDiameter()},
                {"GetProfileRadius    = ", tool.GetProfileRadius()},
                {"GetReferenceDiameter = ", tool.GetReferenceDiameter()},
                {"GetAxialDistance    = ", tool.GetAxialDistance()},
                {"GetRadialDistance   = ", tool.GetRadialDistance()}});
    }

    void Write(const qdContourTurningTool& tool) const
    {
        WriteLines({{"Thickness = ", tool.GetThickness()}});
        // The contour is streamed straight to the output because a `Line` holds a single number or
        // text. It has to stay between the thickness and the holder to keep the order of the other
        // inserts.
        m_output << "Insert: \n" << tool.GetContour() << "\n";
        WriteHolderAndArbor(tool);
    }
    void Write(const qdInscribedCircleTurningTool& tool) const
    {
        WriteInsert(tool, {{"Inscribed circle diameter = ", tool.GetInscribedCircleDiameter()},
                              {"Corner radius = ", tool.GetCornerRadius()}});
    }
    void Write(const qdDiamondTurningTool& tool) const
    {
        WriteInsert(tool, {{"Inscribed circle diameter = ", tool.GetInscribedCircleDiameter()},
                              {"Corner radius = ", tool.GetCornerRadius()}, {"Form angle = ", tool.GetFormAngle()}});
    }
    void Write(const qdGrooveTurningTool& tool) const
    {
        // Written by a call of its own, ahead of the list that looks up the groove type. With an
        // unknown type the thickness is therefore already out when `GetName` throws, but no line
        // of the second list is.
        WriteLines({{"Thickness = ", tool.GetThickness()}});
        WriteLines({{"Type = ", GetName(kGrooveTypes, tool.GetType(),
                                    "cadcam::qdToolLoggerVisitor::GetGrooveType: Wrong type!")},
            {"Parameter A = ", tool.GetParameterA()}, {"Parameter B = ", tool.GetParameterB()},
            {"Parameter C = ", tool.GetParameterC()}, {"Parameter D = ", tool.GetParameterD()},
            {"Parameter E = ", tool.GetParameterE()}, {"Corner radius = ", tool.GetCornerRadius()}});
        WriteHolderAndArbor(tool);
    }
    void Write(const qdRoundTurningTool& tool) const { WriteInsert(tool, {{"Diameter = ", tool.GetDiameter()}}); }
    void Write(const qdParallelogramTurningTool& tool) const
    {
        WriteInsert(tool, {{"Corner radius = ", tool.GetCornerRadius()}, {"Form angle = ", tool.GetFormAngle()},
                              {"Width = ", tool.GetWidth()}, {"Length = ", tool.GetLength()}});
    }

private:
    /// A labelled value as text.
    struct Line
    {
        // The constructors are not explicit, so a braced pair of label and value becomes a `Line`
        // and one list can mix numbers, names and corner types. The value turns into text right
        // here, before the first line of its list is written.
        Line(const char* label, double value) : label(label), text(misc::ToString(value, 0)) {}
        Line(const char* label, std::int32_t value) : label(label), text(misc::ToString(value)) {}
        Line(const char* label, const char* value) : label(label), text(value) {}
        // Writes the name, not the number: 0 gives `none`, 1 `corner` and 2 `full`, and anything
        // beyond throws while the list is still being built.
        Line(const char* label, qdCornerRadiusType value)
            : Line(label, GetName(kCornerRadiusTypes, value, kUnknownRadiusType))
        {
        }

        // Only the pointer is kept, which suits the string literals used as labels; a temporary
        // string's buffer would have to last until the line is written. `WriteLines` unpacks the
        // members by position, so the label has to stay ahead of the text.
        const char* label;
        misc::qdstring text;
    };
    using Lines = std::initializer_list<Line>;

    void WriteLines(Lines lines) const
    {
        for (const auto& [label, text] : lines)
            m_output << label << text << misc::TxtLineEnd;
    }
    void WriteRevolved(const qdRevolvedTool& tool, Lines lines) const
    {
        // The kind's own lines come first, then the four common ones, then the parts. A drill thus
        // starts with its tip angle and goes on with the shoulder length.
        WriteLines(lines);
        WriteLines(
            {{"GetShoulderLength = ", tool.GetShoulderLength()}, {"GetToolDiameter   = ", tool.GetToolDiameter()},
                {"GetOverallLength  = ", tool.GetOverallLength()}, {"GetFluteLength    = ", tool.GetFluteLength()}});
        WriteHolderAndArbor(tool);
    }
    /// The same with longer labels.
    void WriteWide(const qdRevolvedTool& tool, Lines lines) const
    {
        // Same order as in `WriteRevolved`, but the labels are padded to the width that
        // `WriteWithCorner` uses, so a text made by both lines up.
        WriteLines(lines);
        WriteLines({{"GetShoulderLength   = ", tool.GetShoulderLength()},
            {"GetToolDiameter     = ", tool.GetToolDiameter()}, {"GetOverallLength    = ", tool.GetOverallLength()},
            {"GetFluteLength      = ", tool.GetFluteLength()}});
        WriteHolderAndArbor(tool);
    }
    // A template because the corner getters are looked up in the kind itself, while `WriteWide`
    // needs only a `qdRevolvedTool`. A kind that lacks one of them does not compile here. For a
    // tap the order is corner radius, radius type, tip angle, number of threads and then the
    // common lengths.
    void WriteWithCorner(const auto& tool, Lines lines = {}) const
    {
        WriteLines({{"GetCornerRadius     = ", tool.GetCornerRadius()},
            {"GetCornerRadiusType = ", tool.GetCornerRadiusType()}});
        WriteWide(tool, lines);
    }
    // Puts the thickness ahead of the insert's own lines and the parts after them. The caller's
    // list is complete before this runs, so a failure in building it comes before the thickness is
    // written.
    void WriteInsert(const qdTypedExtrudedTool& tool, Lines lines) const
    {
        WriteLines({{"Thickness = ", tool.GetThickness()}});
        WriteLines(lines);
        WriteHolderAndArbor(tool);
    }
    void WriteHolderAndArbor(const qdTool& tool) const
    {
        // The holder comes first although it stands above the arbor in the tool. Both solids get
        // the same treatment, and only the name at the start of the lines tells them apart.
        WriteSolid(m_output, "HOLDER", tool.GetHolder().GetSolidDefinition());
        WriteSolid(m_output, "ARBOR", tool.GetArbor().GetSolidDefinition());
    }

    const misc::qdTxtOutput& m_output;
};

// Tells which kinds have a text format. Generic tools are excluded by their exact class, sawing
// tools together with everything derived from them. Without this test they could slip into the
// `Write` for `qdTool` and be logged as if that were all there is to them.
template <class Kind>
constexpr bool kHasText = !std::is_same_v<Kind, qdGenericTool> && !std::is_base_of_v<qdSawingTool, Kind>;
} // namespace

template <class Kind>
void qdToolLoggerVisitor::Log(const char* name, const Kind& tool)
{
    // Decided at compile time for each kind. For a kind without text no writer is built, so not
    // even the heading reaches the output before `Default` throws.
    if constexpr (kHasText<Kind>)
        ToolWriter(m_output, name).Write(tool);
    else
        Default();
}

// Defines one `Visit` for each entry of the list, so the macro has to stand before the include.
// Inside it the parameter has the exact class of the kind, which `Log` needs to find the closest
// `Write`, and `#kind` makes the heading repeat the class name as the list spells it. A kind added
// to the list is picked up here without further code, through its own overload or that of a base.
#define QD_TOOL_KIND(kind, family, isTyped)                                                                            \
    void qdToolLoggerVisitor::Visit(const kind& tool)                                                                  \
    {                                                                                                                  \
        Log(#kind, tool);                                                                                              \
    }
#include "tools/ToolKinds.inc"

// Throws rather than returning, so a caller can tell a tool without a text format from one that
// was logged.
void qdToolLoggerVisitor::Default()
{
    misc::ThrowException("qdToolLoggerVisitor: Not implemented!");
}
} // namespace cadcam
