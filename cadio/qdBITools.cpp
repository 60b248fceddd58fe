/*
 * Rebuilds a tool object from its record in a stream, from version 222 on. qdBITools holds the
 * readers of curves and meshes; its ReadTool makes a short-lived ToolReader on top of them, which
 * reads a code and goes to the matching function. That function reads the tool's own values, its
 * solids and what it shares with other kinds, then calls the constructor. The order of the reads
 * is the file format, so values go into locals before a constructor takes them in its own order.
 * Version 921 is a branch and counts as older wherever HasOutsideBranch is asked.
 */
#include "cadio/qdBITools.h"

#include "cadio/qdToolCode.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/AllToolKinds.h"
#include "tools/EnteredTolerance.h"
#include "tools/meshing/CreateSolidMesh.h"
#include "tools/parts/AllSolidDefinitions.h"
#include "tools/parts/qdToolPartDefinition.h"

#include <array>
#include <optional>
#include <tuple>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kFirstWithTools = 222; // of the oldest streams that can be opened

/// Before, tools had other codes, profiles could be anything, and so on.
constexpr std::uint32_t kFirstWithTodaysCodes = 698;
// In older streams flat ends are cut from revolved profiles, and an arbor or holder that fails
// validation gives way to a bare one in the same units.
constexpr std::uint32_t kFirstWithCheckedProfiles = 365;

/// The codes of old by their number. Code 9999 was for no tool.
constexpr std::array kOldCodes{qdToolCode::BoreBar, qdToolCode::BullMill, qdToolCode::ChamferMill, qdToolCode::CntrBore,
    qdToolCode::CSink, qdToolCode::CtrDrill, qdToolCode::DoveMill, qdToolCode::Drill, qdToolCode::EndMill,
    qdToolCode::FaceMill, qdToolCode::LolMill, qdToolCode::RadMill, qdToolCode::Reamer, qdToolCode::SlotMill,
    qdToolCode::SpherMill, qdToolCode::SpotDrill, qdToolCode::TaperMill, qdToolCode::TapLH, qdToolCode::TapRH,
    qdToolCode::GenericExtrudedTool, qdToolCode::BarrelMill, qdToolCode::ConvexTipMill, qdToolCode::GenericRevolvedTool,
    qdToolCode::WireTool, qdToolCode::GenericSawingTool, qdToolCode::ChainSawTool, qdToolCode::TriangleTurningTool,
    qdToolCode::DiamondTurningTool, qdToolCode::ParallelogramTurningTool, qdToolCode::SquareTurningTool};
constexpr std::uint32_t kFirstWithShapedTools = 877;
constexpr std::int32_t kOldCodeOfNone = 9999;
constexpr auto kNoTool = qdToolCode{};

/// Old profiles could end with flat lines that lead away from the axis; today's begin and end at it by themselves.
void RemoveFlatEnds(qd2dContour<double>& profile)
{
    auto& elements = profile.GetElements();
    // Tells whether a line is level and its outer end lies farther from the axis: from (5, 0) to
    // (8, 0) it does, from (5, 0) to (5, 10) it doesn't.
    const auto isAway = [&](const qdTPoint2d<double>& inner, const qdTPoint2d<double>& outer)
    { return std::abs(inner.y - outer.y) <= kRounding && inner.x + kRounding < outer.x; };
    // Each round drops at most one line from each end, so a chain of flat lines goes piece by
    // piece. The profile (8, 0), (5, 0), (5, 10), (0, 10) loses its first line and then stays,
    // since neither end leads outwards on the level any more.
    for (bool hasChanged = true; hasChanged && elements.size() >= 2;)
    {
        const qdTPoint2d<double> start = profile.GetStartPoint();
        const qdTPoint2d<double> end = profile.GetEndPoint();
        const bool isRound = IsArc(*elements.front()) || IsArc(*elements.back());
        const bool isClosed = std::abs(start.x - end.x) <= kRounding && std::abs(start.y - end.y) <= kRounding;
        // A profile with an arc at either end, a closed one, or one with both ends on the axis is
        // left as it is from here on.
        if (isRound || isClosed || (std::abs(start.x) <= kRounding && std::abs(end.x) <= kRounding))
            return;
        const bool startsFlat = isAway(elements.front()->GetEndPoint(), start);
        const bool endsFlat = isAway(elements.back()->GetStartPoint(), end);
        if (startsFlat)
            elements.pop_front();
        if (endsFlat && !elements.empty())
            elements.pop_back();
        hasChanged = startsFlat || endsFlat;
    }
}

// The validators report by throwing. Only a qdcadcamException means an invalid part; anything else
// passes through to the caller.
template <class Part>
bool IsValid(const Part& part)
try
{
    if constexpr (std::is_same_v<Part, qdArborDefinition<double>>)
        qdRevolvedTool::ValidateArbor(part);
    else
        qdRevolvedTool::ValidateHolder(part);
    return true;
}
catch (const qdcadcamException&)
{
    return false;
}

/// One mesh of both.
qdHolderDefinition<double> Merge(const qdArborDefinition<double>& arbor, const qdHolderDefinition<double>& holder)
{
    constexpr double kTolerance = 0.01;
    const auto arborMesh = CreateSolidMesh(arbor.GetSolidDefinition(), kTolerance, 0);
    const auto holderMesh = CreateSolidMesh(holder.GetSolidDefinition(), kTolerance, 0);
    // Without arbor triangles the holder stays the solid it was, and without holder triangles the
    // arbor's solid becomes the holder. Only two bodies that both have triangles are turned into
    // one mesh.
    if (arborMesh->GetTriangles().empty())
        return holder;
    if (holderMesh->GetTriangles().empty())
        return qdHolderDefinition<double>(arbor.GetSolidDefinition());
    const auto both = misc::MakeAutoPointer<qdTMesh<double>>(*arborMesh);
    both->Merge(*holderMesh);
    return qdHolderDefinition<double>(qdMeshSolidDefinition<double>(both));
}
} // namespace

// Lives for one tool. The version is copied from qdBITools, while the curve and mesh readers are
// borrowed by reference: they must outlive it, and meshes known by number stay known for the next
// tool.
class qdBITools::ToolReader : qdBICadcamTypes
{
public:
    explicit ToolReader(qdBITools& tools)
        : qdBICadcamTypes(tools), m_geometry(tools.m_geometry), m_meshes(tools.m_meshes)
    {
    }

    ToolPointer ReadTool()
    {
        const qdToolCode code = ReadCode();
        // No tool is a valid answer just for old codes. In today's streams a zero goes on to the
        // switch like any other code.
        if (code == kNoTool && !HasOutsideBranch(kFirstWithTodaysCodes))
            return {};
        switch (code)
        {
// The table included below turns into cases. A revolved kind lists expressions whose types tell
// what to read; the lambda around them is never called.
#define QD_REVOLVED_TOOL(kind, code, ...)                                                                              \
    case qdToolCode::kind:                                                                                             \
        return ReadRevolved<qd##kind>([](const qd##kind& tool) { return std::tuple(__VA_ARGS__); });
#define QD_INSERT(kind, code, firstVersion, ...)                                                                       \
    case qdToolCode::kind:                                                                                             \
        return ReadInsert<qd##kind>(firstVersion, [](const qd##kind& tool) { return std::tuple(__VA_ARGS__); });
// Other kinds need a member function named Read and the kind, such as ReadLolMill for LolMill.
#define QD_TOOL(kind, code)                                                                                            \
    case qdToolCode::kind:                                                                                             \
        return Read##kind();
#include "cadio/StoredTools.inc"
        }
        throw qdcadcamException(Error::UnknownToolType);
    }

private:
    using Units = measures::qdMeasurable::Units;
    using SolidPointer = misc::qdAutoPointer<qdSolidDefinition<double>>;
    using Arbor = qdArborDefinition<double>;
    using Holder = qdHolderDefinition<double>;

    /// What all revolved tools with a kind end with.
    struct Body
    {
        double toolDiameter;
        double fluteLength;
        double shoulderLength;
        Arbor arbor;
        Holder holder;
        qdTypedRevolvedTool::Shoulder shoulder;
    };

    qdToolCode ReadCode()
    {
        if (HasOutsideBranch(kFirstWithTodaysCodes))
            return Read<qdToolCode>();
        // Version 921 has these codes too, although its number is above 698.
        const auto code = Read<std::int32_t>();
        if (code == kOldCodeOfNone)
            return kNoTool;
        // The table has 30 entries: 7 is a drill, while 30 and -1 throw.
        if (code < 0 || static_cast<std::size_t>(code) >= kOldCodes.size())
            throw qdcadcamException(Error::UnknownToolType);
        return kOldCodes[code];
    }

    SolidPointer ReadSolid()
    {
        const auto units = Read<Units>();
        switch (Read<qdSolidCode>())
        {
        case qdSolidCode::Revolved:
        {
            qd2dContour<double> profile = m_geometry.ReadContour();
            if (!Has(kFirstWithCheckedProfiles))
                RemoveFlatEnds(profile);
            return misc::MakeAutoPointer<qdRevolvedSolidDefinition<double>>(profile, units);
        }
        case qdSolidCode::Extruded:
            return ReadExtrudedSolid(units);
        case qdSolidCode::Mesh:
        {
            const auto solid = misc::MakeAutoPointer<qdMeshSolidDefinition<double>>(units);
            // Mesh number 0 gives an empty pointer; the solid then keeps its units and gets no
            // mesh.
            if (const auto mesh = m_meshes.Read())
                solid->SetMesh(mesh);
            return solid;
        }
        case qdSolidCode::Turning:
            return ReadTurningSolid(units);
        case qdSolidCode::Wire:
        {
            constexpr std::uint32_t kFirstWithSize = 836;
            // Old wire solids have nothing stored but units and code, so they become infinite ones
            // with zero diameter and length.
            if (!HasOutsideBranch(kFirstWithSize))
                return misc::MakeAutoPointer<qdWireSolidDefinition<double>>(0, 0, units, true);
            const auto [diameter, length, isInfinite] = Read<double, double, bool>();
            return misc::MakeAutoPointer<qdWireSolidDefinition<double>>(diameter, length, units, isInfinite);
        }
        case qdSolidCode::ContourTurning:
        {
            using Solid = qdContourTurningSolidDefinition<double>;
            constexpr std::uint32_t kFirstWithContent = 919;
            // The branch, 921, is above 919 but has nothing stored here; a plain Has would read
            // into whatever comes next.
            if (!HasOutsideBranch(kFirstWithContent))
                return misc::MakeAutoPointer<Solid>(units);
            const auto contour = m_geometry.ReadContour();
            const auto [height, hand, shank] = Read<double, Solid::Hand, Solid::Shank>();
            return misc::MakeAutoPointer<Solid>(contour, height, hand, shank, units);
        }
        }
        throw qdcadcamException(Error::UnknownSolid);
    }

    SolidPointer ReadTurningSolid(Units units)
    {
        using Solid = qdTurningSolidDefinition<double>;
        constexpr std::uint32_t kFirstWithContent = 648;
        if (!HasOutsideBranch(kFirstWithContent))
            return misc::MakeAutoPointer<Solid>(units);
        Solid::Parameters parameters(units);
        Read(parameters.insertType, parameters.holderType, parameters.shank, parameters.hand, parameters.height,
            parameters.dimensions);
        return misc::MakeAutoPointer<Solid>(parameters);
    }

    SolidPointer ReadExtrudedSolid(Units units)
    {
        using Solid = qdExtrudedSolidDefinition<double>;
        constexpr std::uint32_t kFirstWithContours = 881;
        constexpr std::uint32_t kFirstWithNormal = 840;
        Solid::ContourProfile profile;
        // Before version 881, and in the branch, an outline is a polyline; it is flattened into a
        // contour so that the profile has one kind of outline.
        for (std::size_t count = ReadSize(); count > 0; --count)
            profile.outlines.push_back(HasOutsideBranch(kFirstWithContours)
                                           ? m_geometry.ReadContour()
                                           : qd2dContourFlattener<double>::Flatten(m_geometry.ReadPolyLine()));
        Read(profile.offset);
        if (HasOutsideBranch(kFirstWithNormal))
            Read(profile.normal);
        return misc::MakeAutoPointer<Solid>(profile, Read<qdTPoint3d<double>>(), units);
    }

    template <class Part>
    Part ReadPart()
    {
        const SolidPointer solid = ReadSolid();
        const Part part(*solid);
        // Cutting and non-cutting parts aren't validated here. An arbor or holder of version 300,
        // say, that IsValid refuses is replaced by one made from nothing but the units of its
        // solid. The record has been read in full by then, so the stream goes on at the right
        // place.
        if constexpr (std::is_same_v<Part, Arbor> || std::is_same_v<Part, Holder>)
            if (!Has(kFirstWithCheckedProfiles) && !IsValid(part))
                return Part(solid->GetUnits());
        return part;
    }

    template <class Parts>
    Parts ReadPlacedParts(std::size_t count)
    {
        using Part = typename Parts::value_type::first_type::element_type;
        Parts parts;
        for (; count > 0; --count)
        {
            // The solid gets a statement of its own, since the arguments of a call may be
            // evaluated in any order, and the stream has the 16 numbers of the placement behind
            // it.
            const auto part = misc::MakeAutoPointer<Part>(*ReadSolid());
            parts.emplace_back(part, misc::MakeAutoPointer<qdGenericTool::Placement>(Read<std::array<double, 16>>()));
        }
        return parts;
    }

    // Reads the shared values in stream order: lengths, arbor, holder and last the shoulder, which
    // brings units of its own besides those of the tool.
    Body ReadBody()
    {
        const auto [toolDiameter, fluteLength, shoulderLength] = Read<std::array<double, 3>>();
        const auto arbor = ReadPart<Arbor>();
        const auto holder = ReadPart<Holder>();
        const auto [units, shoulderDiameter, shoulderBaseLength] = Read<Units, double, double>();
        return {
            toolDiameter, fluteLength, shoulderLength, arbor, holder, {shoulderDiameter, shoulderBaseLength, units}};
    }

    /// As the constructors of most revolved kinds take it.
    template <class Kind, class... Values>
    static ToolPointer Make(Units units, const Body& body, const Values&... values)
    {
        // The shoulder length goes before the flute length, the reverse of the stream. Both are
        // doubles, so a swap would compile and give a wrong tool.
        return misc::MakeAutoPointer<Kind>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
            body.arbor, values..., body.shoulder, units);
    }

    /// Of the types that the function returns for a tool.
    template <class Kind, class GetValues>
    auto ReadValues(const GetValues&)
    {
        // The function serves for its return type alone: for a tuple of a double and an enum, this
        // reads a double, then an integer that is cast to the enum. The braces keep that order,
        // which parentheses wouldn't. For an empty tuple nothing is read.
        const auto read = [this]<class... Values>(std::type_identity<std::tuple<Values...>>)
        { return std::tuple<Values...>{Read<Values>()...}; };
        return read(std::type_identity<std::invoke_result_t<GetValues, const Kind&>>());
    }

    template <class Kind, class GetValues>
    ToolPointer ReadRevolved(const GetValues& getValues)
    {
        // A kind's own values stand between units and body in the stream, but between arbor and
        // shoulder in the constructor.
        const auto units = Read<Units>();
        const auto values = ReadValues<Kind>(getValues);
        const Body body = ReadBody();
        return std::apply([&](const auto&... value) { return Make<Kind>(units, body, value...); }, values);
    }

    ToolPointer ReadCtrDrill()
    {
        constexpr std::uint32_t kFirstWithPilotDiameter = 729;
        constexpr std::uint32_t kFirstWithPilotLength = 832;
        const auto [units, tipAngle, shoulderAngle] = Read<Units, double, double>();
        // The fallbacks need the tool diameter, which comes later with the body, so a missing
        // value stays open until then. With a tool diameter of 12 the pilot gets a diameter of 8
        // and a length of 6. Version 800 has the diameter stored and only the length derived.
        std::optional<double> pilotDiameter;
        std::optional<double> pilotLength;
        if (HasOutsideBranch(kFirstWithPilotDiameter))
            pilotDiameter = Read<double>();
        if (HasOutsideBranch(kFirstWithPilotLength))
            pilotLength = Read<double>();
        const Body body = ReadBody();
        return Make<qdCtrDrill>(units, body, tipAngle, shoulderAngle, pilotDiameter.value_or(body.toolDiameter * 2 / 3),
            pilotLength.value_or(body.toolDiameter / 2));
    }

    /// Old mills could be narrower in their neck than in their shaft, and shorter than half a ball.
    ToolPointer ReadLolMill()
    {
        constexpr std::uint32_t kFirstWithCheckedNeck = 302;
        auto [units, neckDiameter] = Read<Units, double>();
        Body body = ReadBody();
        if (!Has(kFirstWithCheckedNeck))
        {
            // The shaft diameter stays as it was read, even after the shoulder is widened. With
            // neck 12, shaft 10, tool diameter 20 and flute length 6, the shoulder becomes 12 and
            // the flute length 10.
            const double shaftDiameter = body.shoulder.GetShoulderDiameter();
            if (neckDiameter - kRounding > shaftDiameter)
                body.shoulder.SetShoulderDiameter(neckDiameter);
            if (std::abs(neckDiameter - shaftDiameter) > kRounding)
                body.fluteLength = std::max(body.fluteLength, body.toolDiameter / 2);
            // A neck of zero takes the shaft's diameter. This has to come last, or the comparison
            // above would find no difference and leave the flute length alone.
            if (std::abs(neckDiameter) <= kRounding)
                neckDiameter = shaftDiameter;
        }
        return Make<qdLolMill>(units, body, neckDiameter);
    }

    ToolPointer ReadConvexTipMill()
    {
        const auto [units, cornerRadius, tipRadius] = Read<Units, double, double>();
        double flatnessRadius = 0;
        ReadSince(287, flatnessRadius);
        return Make<qdConvexTipMill>(units, ReadBody(), cornerRadius, tipRadius, flatnessRadius);
    }

    ToolPointer ReadReamer()
    {
        constexpr std::uint32_t kFirstWithRatio = 823;
        const auto units = Read<Units>();
        // The body has to be read ahead of the call below, whose last argument takes one more
        // number from the stream from version 823 on, outside the branch.
        const Body body = ReadBody();
        return misc::MakeAutoPointer<qdReamer>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
            body.arbor, body.shoulder, units, HasOutsideBranch(kFirstWithRatio) ? Read<double>() : 0);
    }

    ToolPointer ReadChamferMill()
    {
        // The stream has the type right behind the radius, while the constructor takes it last.
        const auto [units, cornerRadius, cornerRadiusType, taperAngle, outsideDiameter] =
            Read<Units, double, qdCornerRadiusType, double, double>();
        return Make<qdChamferMill>(units, ReadBody(), cornerRadius, taperAngle, outsideDiameter, cornerRadiusType);
    }

    ToolPointer ReadSlotMill()
    {
        constexpr std::uint32_t kFirstWithShaft = 552;
        const auto [units, cornerRadius, cornerRadiusType] = Read<Units, double, qdCornerRadiusType>();
        const Body body = ReadBody();
        // The body has a shoulder and its length in all versions; before 552 both are read but not
        // passed on, and the constructor without them is used.
        if (!Has(kFirstWithShaft))
            return misc::MakeAutoPointer<qdSlotMill>(
                body.toolDiameter, body.holder, body.fluteLength, body.arbor, cornerRadius, cornerRadiusType, units);
        return misc::MakeAutoPointer<qdSlotMill>(body.toolDiameter, body.holder, body.fluteLength, body.arbor,
            cornerRadius, cornerRadiusType, body.shoulderLength, body.shoulder, units);
    }

    ToolPointer ReadBarrelMill()
    {
        constexpr std::uint32_t kFirstWithOtherValues = 741;
        constexpr std::uint32_t kFirstWithoutOtherValues = 754;
        const auto [units, upperDiameter, cornerRadius, profileRadius] = Read<Units, double, double, double>();
        // Versions 741 to 753 have seven more numbers here that aren't passed on; without skipping
        // them the body would begin at the wrong byte.
        if (Has(kFirstWithOtherValues) && !Has(kFirstWithoutOtherValues))
            Read<double, std::array<std::int32_t, 3>, double, std::int32_t, double>();
        const Body body = ReadBody();
        return misc::MakeAutoPointer<qdBarrelMill>(upperDiameter, body.toolDiameter, body.holder, body.shoulderLength,
            body.fluteLength, body.arbor, cornerRadius, profileRadius, body.shoulder, units);
    }

    ToolPointer ReadBarrelAdvancedMill()
    {
        using Mill = qdBarrelAdvancedMill;
        const auto readDefinition = [this](auto& definition)
        {
            const auto [units, type, value] = Read<Units, std::int32_t, double>();
            definition = std::remove_reference_t<decltype(definition)>(type, value, units);
        };

        const auto [units, profileRadius, cornerRadius] = Read<Units, double, double>();
        Read<double, double>(); // the reference and upper diameters follow from the definitions
        const auto cornerRadiusType = Read<qdCornerRadiusType>();
        Read<double, double>(); // so do the axial and radial distances
        Mill::FluteHeightDefinition fluteHeight;
        Mill::AxialPositionDefinition axialPosition;
        Mill::RadialPositionDefinition radialPosition;
        readDefinition(fluteHeight);
        readDefinition(axialPosition);
        readDefinition(radialPosition);
        // Tool diameter and flute length of the body aren't passed on; the constructor gets the
        // three definitions instead.
        const Body body = ReadBody();
        return misc::MakeAutoPointer<Mill>(fluteHeight, axialPosition, radialPosition, cornerRadiusType, cornerRadius,
            body.shoulderLength, profileRadius, body.holder, body.arbor, body.shoulder, units);
    }

    ToolPointer ReadBarrelTangentMill()
    {
        const auto [units, upperDiameter, profileRadius, lowerRadius] = Read<Units, double, double, double>();
        const Body body = ReadBody();
        return misc::MakeAutoPointer<qdBarrelTangentMill>(upperDiameter, profileRadius, lowerRadius, body.holder,
            body.shoulderLength, body.fluteLength, body.arbor, body.shoulder, units);
    }

    ToolPointer ReadBarrelLensMill()
    {
        const auto [units, convexTipRadius, cornerRadius] = Read<Units, double, double>();
        // The constructor wants the corner radius first, the stream has the convex tip radius
        // first. Both are doubles, so the compiler won't notice a mix-up.
        return Make<qdBarrelLensMill>(units, ReadBody(), cornerRadius, convexTipRadius);
    }

    ToolPointer ReadBarrelTaperMill()
    {
        constexpr std::uint32_t kFirstWithContent = 1119;
        if (!Has(kFirstWithContent))
            return misc::MakeAutoPointer<qdBarrelTaperMill>();
        const auto [units, taperAngle, lowerRadius, profileRadius, upperRadius] =
            Read<Units, double, double, double, double>();
        double flatDiameter = 0;
        ReadSince(2031, flatDiameter);
        const Body body = ReadBody();
        return misc::MakeAutoPointer<qdBarrelTaperMill>(body.toolDiameter, taperAngle, lowerRadius, profileRadius,
            upperRadius, flatDiameter, body.holder, body.shoulderLength, body.fluteLength, body.arbor, body.shoulder,
            units);
    }

    double ReadThickness()
    {
        constexpr std::uint32_t kFirstWithoutUnits = 747;
        constexpr std::uint32_t kFirstWithoutOtherValues = 717;
        // Before version 717 the thickness stands between units and four more values, from 717 to
        // 746 it has just the units in front, and from 747 on it is alone. The extra values are
        // read and dropped to reach the next field.
        if (!Has(kFirstWithoutUnits))
            Read<Units>();
        const auto thickness = Read<double>();
        if (!Has(kFirstWithoutOtherValues))
            Read<double, bool, std::int32_t, std::int32_t>();
        return thickness;
    }

    Holder ReadInsertHolder()
    {
        constexpr std::uint32_t kFirstWithHolder = 648;
        return HasOutsideBranch(kFirstWithHolder) ? ReadPart<Holder>()
                                                  : Holder(qdTurningSolidDefinition<double>(Units::Metric));
    }

    /// The insert is in the units of its holder.
    template <class Kind, class GetValues>
    ToolPointer ReadInsert(std::uint32_t firstVersion, const GetValues& getValues)
    {
        constexpr std::uint32_t kFirstWithoutOtherValue = 916;
        if (!HasOutsideBranch(firstVersion))
            return misc::MakeAutoPointer<Kind>(Units::Metric);
        const double thickness = ReadThickness();
        const auto holder = ReadInsertHolder();
        // Before version 916 a number follows the holder that isn't passed on; the branch, 921, no
        // longer has it.
        if (!Has(kFirstWithoutOtherValue))
            Read<double>();
        const auto make = [&](const auto&... value)
        { return misc::MakeAutoPointer<Kind>(holder, thickness, value...); };
        return std::apply(make, ReadValues<Kind>(getValues));
    }

    ToolPointer ReadGrooveTurningTool()
    {
        using Tool = qdGrooveTurningTool;
        constexpr std::uint32_t kFirstWithContent = 601;
        if (!HasOutsideBranch(kFirstWithContent))
            return misc::MakeAutoPointer<Tool>(Units::Metric);
        const double thickness = ReadThickness();
        // Unlike in ReadInsert, no extra number follows the holder in versions before 916.
        const auto holder = ReadInsertHolder();
        const auto [type, cornerRadius] = Read<Tool::Type, double>();
        const auto [a, b, c, d, e] = Read<std::array<double, 5>>();
        return misc::MakeAutoPointer<Tool>(holder, thickness, type, cornerRadius, Tool::Parameters{a, b, c, d, e});
    }

    ToolPointer ReadContourTurningTool()
    {
        constexpr std::uint32_t kFirstWithContent = 915;
        constexpr std::uint32_t kFirstWithHolder = 919;
        if (!HasOutsideBranch(kFirstWithContent))
            return misc::MakeAutoPointer<qdContourTurningTool>(Units::Metric);
        const auto contour = m_geometry.ReadContour();
        const auto thickness = Read<double>();
        // Versions 915 to 918 have contour and thickness but no holder; they get a metric one.
        const auto holder = HasOutsideBranch(kFirstWithHolder)
                                ? ReadPart<Holder>()
                                : Holder(qdContourTurningSolidDefinition<double>(Units::Metric));
        return misc::MakeAutoPointer<qdContourTurningTool>(holder, contour, thickness);
    }

    /// One part of each kind.
    ToolPointer ReadOldGenericRevolvedTool(Units units)
    {
        // The parts are read one by one from cutting part to holder, the reverse of what the
        // constructor takes. The read of the holder may stand inside the call, because the other
        // three are done by then.
        const auto cuttingPart = ReadPart<qdCuttingPartDefinition<double>>();
        const auto nonCuttingPart = ReadPart<qdNonCuttingPartDefinition<double>>();
        const auto arbor = ReadPart<Arbor>();
        return misc::MakeAutoPointer<qdGenericRevolvedTool>(
            ReadPart<Holder>(), arbor, nonCuttingPart, cuttingPart, units);
    }

    ToolPointer ReadGenericRevolvedTool()
    {
        constexpr std::uint32_t kFirstWithManyParts = 260;
        const auto units = Read<Units>();
        if (!Has(kFirstWithManyParts))
            return ReadOldGenericRevolvedTool(units);
        qdToolShaft::Shaft parts;
        for (std::size_t count = ReadSize(); count > 0; --count)
        {
            const auto code = Read<std::int32_t>();
            // Code 0 is a cutting part and 1 a non-cutting one; others throw before a solid is
            // read. The parts keep the order of the stream.
            if (code != 0 && code != 1)
                throw qdcadcamException(Error::UnknownToolPart);
            const SolidPointer solid = ReadSolid();
            if (code == 0)
                parts.push_back(misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(*solid));
            else
                parts.push_back(misc::MakeAutoPointer<qdNonCuttingPartDefinition<double>>(*solid));
        }
        const auto arbor = ReadPart<Arbor>();
        const auto holder = ReadPart<Holder>();
        misc::qdstring label;
        // The label is stored behind the holder from version 1031 on; older tools get a default
        // one.
        ReadSince(1031, label);
        const auto tool = misc::MakeAutoPointer<qdGenericRevolvedTool>(holder, arbor, parts, units);
        tool->SetLabel(label);
        return tool;
    }

    ToolPointer ReadGenericExtrudedTool()
    {
        constexpr std::uint32_t kFirstWithArbor = 745;
        constexpr std::uint32_t kFirstWithoutArbor = 900;
        const auto units = Read<Units>();
        // Has to come before the version tests: 921 is above 900, yet the branch still stores an
        // arbor.
        if (IsBranch())
            return ReadExtrudedToolOfBranch(units);
        const auto cuttingPart = ReadPart<qdCuttingPartDefinition<double>>();
        if (!Has(kFirstWithArbor) || Has(kFirstWithoutArbor))
            return misc::MakeAutoPointer<qdGenericExtrudedTool>(cuttingPart, ReadPart<Holder>(), units);
        // From version 745 to 899 there is an arbor between cutting part and holder. The
        // constructor takes none, so Merge makes it part of the holder.
        const auto arbor = ReadPart<Arbor>();
        return misc::MakeAutoPointer<qdGenericExtrudedTool>(cuttingPart, Merge(arbor, ReadPart<Holder>()), units);
    }

    /// With an arbor it is a tool put together from parts.
    ToolPointer ReadExtrudedToolOfBranch(Units units)
    {
        const auto cuttingPart = misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(*ReadSolid());
        const auto arbor = misc::MakeAutoPointer<Arbor>(*ReadSolid());
        const auto holder = misc::MakeAutoPointer<Holder>(*ReadSolid());
        // An arbor whose bounding box was never set counts as absent, and the tool stays a plain
        // extruded one.
        if (!arbor->GetSolidDefinition().GetBoundingBox().IsInitialized())
            return misc::MakeAutoPointer<qdGenericExtrudedTool>(*cuttingPart, *holder, units);
        // The branch stores no placements, so holder, arbor and cutting part all get this default
        // one.
        const auto place = misc::MakeAutoPointer<qdGenericTool::Placement>();
        return misc::MakeAutoPointer<qdGenericTool>(qdGenericTool::HolderParts{{holder, place}},
            qdGenericTool::ArborParts{{arbor, place}}, qdGenericTool::NonCuttingParts(),
            qdGenericTool::CuttingParts{{cuttingPart, place}}, units);
    }

    ToolPointer ReadGenericTool()
    {
        const auto units = Read<Units>();
        // All four counts come before the first part; the braces make sure that they are read from
        // left to right.
        const std::array<std::size_t, 4> counts{ReadSize(), ReadSize(), ReadSize(), ReadSize()};
        // The stream has arbors before holders and cutting parts before non-cutting ones; the
        // constructor takes both pairs the other way round.
        const auto arbors = ReadPlacedParts<qdGenericTool::ArborParts>(counts[0]);
        const auto holders = ReadPlacedParts<qdGenericTool::HolderParts>(counts[1]);
        const auto cuttingParts = ReadPlacedParts<qdGenericTool::CuttingParts>(counts[2]);
        const auto nonCuttingParts = ReadPlacedParts<qdGenericTool::NonCuttingParts>(counts[3]);
        return misc::MakeAutoPointer<qdGenericTool>(holders, arbors, nonCuttingParts, cuttingParts, units);
    }

    ToolPointer ReadWireTool()
    {
        constexpr std::uint32_t kFirstWithDoubles = 1026;
        constexpr std::uint32_t kFirstWithFiniteOnes = 599;
        const auto units = Read<Units>();
        const auto read = [this]() -> double { return Has(kFirstWithDoubles) ? Read<double>() : Read<float>(); };
        const double diameter = read();
        const double length = read();
        // The flag is read only where it exists. Streams before version 599 and the branch make
        // the left side true, which skips the read and makes the wire infinite.
        return misc::MakeAutoPointer<qdWireTool>(
            diameter, length, units, !HasOutsideBranch(kFirstWithFiniteOnes) || Read<bool>());
    }

    ToolPointer ReadGenericSawingTool()
    {
        constexpr std::uint32_t kFirstWithContent = 424;
        if (!Has(kFirstWithContent))
            return misc::MakeAutoPointer<qdGenericSawingTool>();
        const auto [units, thickness] = Read<Units, double>();
        return misc::MakeAutoPointer<qdGenericSawingTool>(ReadPart<Holder>(), thickness, units);
    }

    ToolPointer ReadChainSawTool()
    {
        constexpr std::uint32_t kFirstWithContent = 423;
        const auto units = Read<Units>();
        // Unlike the sawing tool above, old chain saws do have units stored, which must be read
        // before this return.
        if (!Has(kFirstWithContent))
            return misc::MakeAutoPointer<qdChainSawTool>();
        const auto [cornerRadius, tipType, flankType] = Read<double, std::int32_t, std::int32_t>();
        const auto [width, thickness, length, straightLength, upperWidth] = Read<std::array<double, 5>>();
        return misc::MakeAutoPointer<qdChainSawTool>(ReadPart<Holder>(), cornerRadius, tipType, flankType, width,
            thickness, length, straightLength, upperWidth, units);
    }

    ToolPointer ReadOpticDiamondTool()
    {
        using Tool = qdOpticDiamondTool;
        if (!HasOutsideBranch(kFirstWithShapedTools))
            return misc::MakeAutoPointer<Tool>();
        const auto units = Read<Units>();
        Tool::Shape shape;
        Read(shape.radius, shape.includedAngle, shape.clearanceType, shape.clearanceAngle, shape.rakeAngle,
            shape.radiusType, shape.length, shape.width, shape.thickness);
        // Here the holder comes before the arbor, the other way round than in ReadBody. It is read
        // in its own statement to keep that order.
        const auto holder = ReadPart<Holder>();
        return misc::MakeAutoPointer<Tool>(holder, ReadPart<Arbor>(), shape, units);
    }

    ToolPointer ReadSpeedShapeTool()
    {
        if (!HasOutsideBranch(kFirstWithShapedTools))
            return misc::MakeAutoPointer<qdSpeedShapeTool>();
        const auto units = Read<Units>();
        // Streams before version 1073 have no depth, and 2.2 stays in effect for them, whatever
        // the units.
        qdSpeedShapeTool::Shape shape{.depth = 2.2};
        Read(shape.width, shape.length, shape.cornerRadius, shape.conicLength, shape.conicAngle, shape.rampAngle,
            shape.arcRadius);
        ReadSince(1073, shape.depth);
        const auto holder = ReadPart<Holder>();
        return misc::MakeAutoPointer<qdSpeedShapeTool>(holder, ReadPart<Arbor>(), shape, units);
    }

    qdBI2dGeometry& m_geometry;
    qdBIMeshes<double>& m_meshes;
};

// The base checks the version against 222 before the two members are made. They read from the same
// stream as the tools, so calls have to follow the order of the records.
qdBITools::qdBITools(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
    : qdBICadcamTypes(stream, version, format, kFirstWithTools),
      m_geometry(stream, version, format),
      m_meshes(stream, version, format)
{
}

auto qdBITools::ReadTool() -> ToolPointer
{
    // Has a name so that it lives until the tool is built; a temporary would be gone before the
    // first read.
    const StoredToolChecks checks;
    return ToolReader(*this).ReadTool();
}
} // namespace cadcam
