#include "cadio/qdBITools.h"

#include "cadio/CheckStreamVersion.h"
#include "cadio/qdToolCode.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/AllToolKinds.h"
#include "tools/meshing/CreateSolidMesh.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdCuttingPartDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdNonCuttingPartDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <array>
#include <optional>
#include <tuple>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kFirstVersion = 222; // of the oldest streams that can be opened

/// Before, tools had other codes, profiles could be anything, and so on.
constexpr std::uint32_t kFirstWithTodaysCodes = 698;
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
    constexpr double kSame = 1e-12;
    auto& elements = profile.GetElements();
    const auto isAway = [&](const qdTPoint2d<double>& inner, const qdTPoint2d<double>& outer)
    { return std::abs(inner.y - outer.y) <= kSame && inner.x + kSame < outer.x; };
    for (bool hasChanged = true; hasChanged && elements.size() >= 2;)
    {
        const qdTPoint2d<double> start = profile.GetStartPoint();
        const qdTPoint2d<double> end = profile.GetEndPoint();
        const bool isRound = dynamic_cast<const qd2dArc<double>*>(&*elements.front()) ||
                             dynamic_cast<const qd2dArc<double>*>(&*elements.back());
        const bool isClosed = std::abs(start.x - end.x) <= kSame && std::abs(start.y - end.y) <= kSame;
        if (isRound || isClosed || (std::abs(start.x) <= kSame && std::abs(end.x) <= kSame))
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

template <class Part>
bool IsValid(const Part& part)
{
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
}

qd2dContour<double> ToContour(const qd2dPolyLine<double>& polyLine)
{
    qd2dContour<double> contour;
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
        contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
    return contour;
}

/// One mesh of both.
qdHolderDefinition<double> Merge(const qdArborDefinition<double>& arbor, const qdHolderDefinition<double>& holder)
{
    constexpr double kTolerance = 0.01;
    const auto arborMesh = CreateSolidMesh(arbor.GetSolidDefinition(), kTolerance, 0);
    const auto holderMesh = CreateSolidMesh(holder.GetSolidDefinition(), kTolerance, 0);
    if (arborMesh->GetTriangles().empty())
        return holder;
    if (holderMesh->GetTriangles().empty())
        return qdHolderDefinition<double>(arbor.GetSolidDefinition());
    const auto both = misc::MakeAutoPointer<qdTMesh<double>>(*arborMesh);
    both->Merge(*holderMesh);
    return qdHolderDefinition<double>(qdMeshSolidDefinition<double>(both));
}
} // namespace

qdBITools::qdBITools(misc::qdBinInputStream& stream, std::uint32_t version, const misc::qdBasicTypesFormat& format)
    : m_version(version),
      m_reader(stream, format),
      m_geometry(stream, version, format),
      m_meshes(stream, version, format)
{
    CheckStreamVersion(version, kFirstVersion);
}

bool qdBITools::IsBranch() const
{
    constexpr std::uint32_t kBranch = 921;
    return m_version == kBranch;
}

template <class T>
T qdBITools::Get()
{
    if constexpr (std::is_enum_v<T>)
        return static_cast<T>(m_reader.Read<std::int32_t>());
    else
        return m_reader.Read<T>();
}

qdToolCode qdBITools::ReadCode()
{
    if (HasOutsideBranch(kFirstWithTodaysCodes))
        return Get<qdToolCode>();
    const auto code = Get<std::int32_t>();
    if (code == kOldCodeOfNone)
        return kNoTool;
    if (code < 0 || static_cast<std::size_t>(code) >= kOldCodes.size())
        throw qdcadcamException(2339);
    return kOldCodes[code];
}

auto qdBITools::ReadTool() -> ToolPointer
{
    const qdToolCode code = ReadCode();
    if (code == kNoTool && !HasOutsideBranch(kFirstWithTodaysCodes))
        return {};
    switch (code)
    {
#define QD_REVOLVED_TOOL(kind, ...)                                                                                    \
    case qdToolCode::kind:                                                                                             \
        return ReadRevolved<qd##kind>([](const qd##kind& tool) { return std::tuple(__VA_ARGS__); });
#define QD_INSERT(kind, firstVersion, ...)                                                                             \
    case qdToolCode::kind:                                                                                             \
        return ReadInsert<qd##kind>(firstVersion, [](const qd##kind& tool) { return std::tuple(__VA_ARGS__); });
#include "cadio/StoredTools.inc"
    case qdToolCode::CtrDrill:
        return ReadCtrDrill();
    case qdToolCode::Reamer:
        return ReadReamer();
    case qdToolCode::ChamferMill:
        return ReadChamferMill();
    case qdToolCode::SlotMill:
        return ReadSlotMill();
    case qdToolCode::LolMill:
        return ReadLolMill();
    case qdToolCode::BarrelMill:
        return ReadBarrelMill();
    case qdToolCode::ConvexTipMill:
        return ReadConvexTipMill();
    case qdToolCode::GenericRevolvedTool:
        return ReadGenericRevolvedTool();
    case qdToolCode::GrooveTurningTool:
        return ReadGrooveTurningTool();
    case qdToolCode::GenericExtrudedTool:
        return ReadGenericExtrudedTool();
    case qdToolCode::WireTool:
        return ReadWireTool();
    case qdToolCode::GenericSawingTool:
        return ReadGenericSawingTool();
    case qdToolCode::ChainSawTool:
        return ReadChainSawTool();
    case qdToolCode::GenericTool:
        return ReadGenericTool();
    case qdToolCode::BarrelAdvancedMill:
        return ReadBarrelAdvancedMill();
    case qdToolCode::OpticDiamondTool:
        return ReadOpticDiamondTool();
    case qdToolCode::SpeedShapeTool:
        return ReadSpeedShapeTool();
    case qdToolCode::ContourTurningTool:
        return ReadContourTurningTool();
    case qdToolCode::BarrelTangentMill:
        return ReadBarrelTangentMill();
    case qdToolCode::BarrelLensMill:
        return ReadBarrelLensMill();
    case qdToolCode::BarrelTaperMill:
        return ReadBarrelTaperMill();
    }
    throw qdcadcamException(2339);
}

auto qdBITools::ReadSolid() -> SolidPointer
{
    const auto units = Get<Units>();
    switch (Get<qdSolidCode>())
    {
    case qdSolidCode::Revolved:
    {
        qd2dContour<double> profile = m_geometry.ReadContour();
        if (m_version < kFirstWithCheckedProfiles)
            RemoveFlatEnds(profile);
        return misc::MakeAutoPointer<qdRevolvedSolidDefinition<double>>(profile, units);
    }
    case qdSolidCode::Extruded:
        return ReadExtrudedSolid(units);
    case qdSolidCode::Mesh:
    {
        const auto solid = misc::MakeAutoPointer<qdMeshSolidDefinition<double>>(units);
        if (const auto mesh = m_meshes.Read())
            solid->SetMesh(mesh);
        return solid;
    }
    case qdSolidCode::Turning:
        return ReadTurningSolid(units);
    case qdSolidCode::Wire:
    {
        constexpr std::uint32_t kFirstWithSize = 836;
        if (!HasOutsideBranch(kFirstWithSize))
            return misc::MakeAutoPointer<qdWireSolidDefinition<double>>(0, 0, units, true);
        const auto diameter = Get<double>();
        const auto length = Get<double>();
        return misc::MakeAutoPointer<qdWireSolidDefinition<double>>(diameter, length, units, Get<bool>());
    }
    case qdSolidCode::ContourTurning:
    {
        using Solid = qdContourTurningSolidDefinition<double>;
        constexpr std::uint32_t kFirstWithContent = 919;
        if (!HasOutsideBranch(kFirstWithContent))
            return misc::MakeAutoPointer<Solid>(units);
        const auto contour = m_geometry.ReadContour();
        const auto height = Get<double>();
        const auto hand = Get<Solid::Hand>();
        return misc::MakeAutoPointer<Solid>(contour, height, hand, Get<Solid::Shank>(), units);
    }
    }
    throw qdcadcamException(2183);
}

auto qdBITools::ReadTurningSolid(Units units) -> SolidPointer
{
    using Solid = qdTurningSolidDefinition<double>;
    constexpr std::uint32_t kFirstWithContent = 648;
    if (!HasOutsideBranch(kFirstWithContent))
        return misc::MakeAutoPointer<Solid>(units);
    Solid::Parameters parameters(units);
    parameters.insertType = Get<Solid::InsertType>();
    parameters.holderType = Get<Solid::HolderType>();
    parameters.shank = Get<Solid::Shank>();
    parameters.hand = Get<Solid::Hand>();
    parameters.height = Get<double>();
    for (double& dimension : parameters.dimensions)
        dimension = Get<double>();
    return misc::MakeAutoPointer<Solid>(parameters);
}

auto qdBITools::ReadExtrudedSolid(Units units) -> SolidPointer
{
    using Solid = qdExtrudedSolidDefinition<double>;
    constexpr std::uint32_t kFirstWithContours = 881;
    constexpr std::uint32_t kFirstWithNormal = 840;
    Solid::ContourProfile profile;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        profile.outlines.push_back(
            HasOutsideBranch(kFirstWithContours) ? m_geometry.ReadContour() : ToContour(m_geometry.ReadPolyLine()));
    profile.offset = Get<double>();
    if (HasOutsideBranch(kFirstWithNormal))
    {
        const auto [x, y, z] = GetThree();
        profile.normal = {x, y, z};
    }
    const auto [extrusionX, extrusionY, extrusionZ] = GetThree();
    return misc::MakeAutoPointer<Solid>(profile, qdTPoint3d<double>{extrusionX, extrusionY, extrusionZ}, units);
}

template <class Part>
Part qdBITools::ReadPart()
{
    const SolidPointer solid = ReadSolid();
    const Part part(*solid);
    if constexpr (std::is_same_v<Part, qdArborDefinition<double>> || std::is_same_v<Part, qdHolderDefinition<double>>)
        if (m_version < kFirstWithCheckedProfiles && !IsValid(part))
            return Part(solid->GetUnits());
    return part;
}

template <class Parts>
Parts qdBITools::ReadPlacedParts(std::size_t count)
{
    using Part = typename Parts::value_type::first_type::element_type;
    Parts parts;
    for (; count > 0; --count)
    {
        const auto part = misc::MakeAutoPointer<Part>(*ReadSolid());
        std::array<double, 16> placement;
        for (double& value : placement)
            value = Get<double>();
        parts.emplace_back(part, misc::MakeAutoPointer<qdGenericTool::Placement>(placement));
    }
    return parts;
}

auto qdBITools::ReadBody() -> Body
{
    const auto [toolDiameter, fluteLength, shoulderLength] = GetThree();
    const auto arbor = ReadPart<qdTypedRevolvedTool::Arbor>();
    const auto holder = ReadPart<qdTypedRevolvedTool::Holder>();
    const auto units = Get<Units>();
    const auto shoulderDiameter = Get<double>();
    return {toolDiameter, fluteLength, shoulderLength, arbor, holder, {shoulderDiameter, Get<double>(), units}};
}

auto qdBITools::ReadCtrDrill() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithPilotDiameter = 729;
    constexpr std::uint32_t kFirstWithPilotLength = 832;
    const auto units = Get<Units>();
    const auto tipAngle = Get<double>();
    const auto shoulderAngle = Get<double>();
    const std::optional<double> pilotDiameter =
        HasOutsideBranch(kFirstWithPilotDiameter) ? std::optional(Get<double>()) : std::nullopt;
    const std::optional<double> pilotLength =
        HasOutsideBranch(kFirstWithPilotLength) ? std::optional(Get<double>()) : std::nullopt;
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdCtrDrill>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, tipAngle, shoulderAngle, pilotDiameter.value_or(body.toolDiameter * 2 / 3),
        pilotLength.value_or(body.toolDiameter / 2), body.shoulder, units);
}

/// Old mills could be narrower in their neck than in their shaft, and shorter than half a ball.
auto qdBITools::ReadLolMill() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithCheckedNeck = 302;
    constexpr double kSame = 1e-12;
    const auto units = Get<Units>();
    auto neckDiameter = Get<double>();
    Body body = ReadBody();
    if (m_version < kFirstWithCheckedNeck)
    {
        const double shaftDiameter = body.shoulder.GetShoulderDiameter();
        if (neckDiameter - kSame > shaftDiameter)
            body.shoulder.SetShoulderDiameter(neckDiameter);
        if (std::abs(neckDiameter - shaftDiameter) > kSame)
            body.fluteLength = std::max(body.fluteLength, body.toolDiameter / 2);
        if (std::abs(neckDiameter) <= kSame)
            neckDiameter = shaftDiameter;
    }
    return misc::MakeAutoPointer<qdLolMill>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, neckDiameter, body.shoulder, units);
}

auto qdBITools::ReadConvexTipMill() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithFlatness = 287;
    const auto units = Get<Units>();
    const auto cornerRadius = Get<double>();
    const auto tipRadius = Get<double>();
    const double flatnessRadius = m_version < kFirstWithFlatness ? 0 : Get<double>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdConvexTipMill>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, cornerRadius, tipRadius, flatnessRadius, body.shoulder, units);
}

template <class Kind, class GetValues>
auto qdBITools::ReadValues(const GetValues&)
{
    const auto read = [this]<class... Values>(std::type_identity<std::tuple<Values...>>)
    { return std::tuple<Values...>{Get<Values>()...}; };
    return read(std::type_identity<std::invoke_result_t<GetValues, const Kind&>>());
}

/// For kinds whose constructor takes the values in their order.
template <class Kind, class GetValues>
auto qdBITools::ReadRevolved(const GetValues& getValues) -> ToolPointer
{
    const auto units = Get<Units>();
    const auto values = ReadValues<Kind>(getValues);
    const Body body = ReadBody();
    const auto make = [&](const auto&... value)
    {
        return misc::MakeAutoPointer<Kind>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
            body.arbor, value..., body.shoulder, units);
    };
    return std::apply(make, values);
}

auto qdBITools::ReadReamer() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithValue = 823;
    const auto units = Get<Units>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdReamer>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, body.shoulder, units, HasOutsideBranch(kFirstWithValue) ? Get<double>() : 0);
}

auto qdBITools::ReadChamferMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto cornerRadius = Get<double>();
    const auto cornerRadiusType = Get<qdCornerRadiusType>();
    const auto taperAngle = Get<double>();
    const auto outsideDiameter = Get<double>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdChamferMill>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, cornerRadius, taperAngle, outsideDiameter, cornerRadiusType, body.shoulder, units);
}

auto qdBITools::ReadSlotMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto cornerRadius = Get<double>();
    const auto cornerRadiusType = Get<qdCornerRadiusType>();
    const Body body = ReadBody();
    constexpr std::uint32_t kFirstWithShaft = 552;
    if (m_version < kFirstWithShaft)
        return misc::MakeAutoPointer<qdSlotMill>(
            body.toolDiameter, body.holder, body.fluteLength, body.arbor, cornerRadius, cornerRadiusType, units);
    return misc::MakeAutoPointer<qdSlotMill>(body.toolDiameter, body.holder, body.fluteLength, body.arbor, cornerRadius,
        cornerRadiusType, body.shoulderLength, body.shoulder, units);
}

auto qdBITools::ReadBarrelMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto [upperDiameter, cornerRadius, profileRadius] = GetThree();
    constexpr std::uint32_t kFirstWithOtherValues = 741;
    constexpr std::uint32_t kLastWithOtherValues = 753;
    if (m_version >= kFirstWithOtherValues && m_version <= kLastWithOtherValues)
    {
        Get<double>();
        for (int i = 0; i < 3; ++i)
            Get<std::int32_t>();
        Get<double>();
        Get<std::int32_t>();
        Get<double>();
    }
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdBarrelMill>(upperDiameter, body.toolDiameter, body.holder, body.shoulderLength,
        body.fluteLength, body.arbor, cornerRadius, profileRadius, body.shoulder, units);
}

auto qdBITools::ReadBarrelAdvancedMill() -> ToolPointer
{
    using Mill = qdBarrelAdvancedMill;
    const auto readDefinition = [this](auto& definition)
    {
        const auto units = Get<Units>();
        const auto type = Get<std::int32_t>();
        definition = std::remove_reference_t<decltype(definition)>(type, Get<double>(), units);
    };

    const auto units = Get<Units>();
    const auto profileRadius = Get<double>();
    const auto cornerRadius = Get<double>();
    Get<double>(); // the reference and upper diameters follow from the definitions
    Get<double>();
    const auto cornerRadiusType = Get<qdCornerRadiusType>();
    Get<double>(); // so do the axial and radial distances
    Get<double>();
    Mill::FluteHeightDefinition fluteHeight;
    Mill::AxialPositionDefinition axialPosition;
    Mill::RadialPositionDefinition radialPosition;
    readDefinition(fluteHeight);
    readDefinition(axialPosition);
    readDefinition(radialPosition);
    const Body body = ReadBody();
    return misc::MakeAutoPointer<Mill>(fluteHeight, axialPosition, radialPosition, cornerRadiusType, cornerRadius,
        body.shoulderLength, profileRadius, body.holder, body.arbor, body.shoulder, units);
}

auto qdBITools::ReadBarrelTangentMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto [upperDiameter, profileRadius, lowerRadius] = GetThree();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdBarrelTangentMill>(upperDiameter, profileRadius, lowerRadius, body.holder,
        body.shoulderLength, body.fluteLength, body.arbor, body.shoulder, units);
}

auto qdBITools::ReadBarrelLensMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto convexTipRadius = Get<double>();
    const auto cornerRadius = Get<double>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdBarrelLensMill>(body.toolDiameter, body.holder, body.shoulderLength,
        body.fluteLength, body.arbor, cornerRadius, convexTipRadius, body.shoulder, units);
}

auto qdBITools::ReadBarrelTaperMill() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithContent = 1119;
    constexpr std::uint32_t kFirstWithFlat = 2031;
    if (m_version < kFirstWithContent)
        return misc::MakeAutoPointer<qdBarrelTaperMill>();
    const auto units = Get<Units>();
    const auto [taperAngle, lowerRadius, profileRadius] = GetThree();
    const auto upperRadius = Get<double>();
    const double flatDiameter = m_version < kFirstWithFlat ? 0 : Get<double>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdBarrelTaperMill>(body.toolDiameter, taperAngle, lowerRadius, profileRadius,
        upperRadius, flatDiameter, body.holder, body.shoulderLength, body.fluteLength, body.arbor, body.shoulder,
        units);
}

double qdBITools::ReadThickness()
{
    constexpr std::uint32_t kLastWithUnits = 746;
    constexpr std::uint32_t kLastWithOtherValues = 716;
    if (m_version <= kLastWithUnits)
        Get<Units>();
    const auto thickness = Get<double>();
    if (m_version <= kLastWithOtherValues)
    {
        Get<double>();
        Get<bool>();
        Get<std::int32_t>();
        Get<std::int32_t>();
    }
    return thickness;
}

qdHolderDefinition<double> qdBITools::ReadInsertHolder()
{
    constexpr std::uint32_t kFirstWithHolder = 648;
    if (!HasOutsideBranch(kFirstWithHolder))
        return qdHolderDefinition<double>(qdTurningSolidDefinition<double>(Units::Metric));
    return ReadPart<qdHolderDefinition<double>>();
}

/// The insert is in the units of its holder.
template <class Kind, class GetValues>
auto qdBITools::ReadInsert(std::uint32_t firstVersion, const GetValues& getValues) -> ToolPointer
{
    constexpr std::uint32_t kLastWithOtherValue = 915;
    if (!HasOutsideBranch(firstVersion))
        return misc::MakeAutoPointer<Kind>(Units::Metric);
    const double thickness = ReadThickness();
    const auto holder = ReadInsertHolder();
    if (m_version <= kLastWithOtherValue)
        Get<double>();
    const auto make = [&](const auto&... value) { return misc::MakeAutoPointer<Kind>(holder, thickness, value...); };
    return std::apply(make, ReadValues<Kind>(getValues));
}

auto qdBITools::ReadGrooveTurningTool() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithContent = 601;
    if (!HasOutsideBranch(kFirstWithContent))
        return misc::MakeAutoPointer<qdGrooveTurningTool>(Units::Metric);
    const double thickness = ReadThickness();
    const auto holder = ReadInsertHolder();
    const auto type = Get<qdGrooveTurningTool::Type>();
    const auto cornerRadius = Get<double>();
    const qdGrooveTurningTool::Parameters parameters{
        Get<double>(), Get<double>(), Get<double>(), Get<double>(), Get<double>()};
    return misc::MakeAutoPointer<qdGrooveTurningTool>(holder, thickness, type, cornerRadius, parameters);
}

auto qdBITools::ReadContourTurningTool() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithContent = 915;
    constexpr std::uint32_t kFirstWithHolder = 919;
    if (!HasOutsideBranch(kFirstWithContent))
        return misc::MakeAutoPointer<qdContourTurningTool>(Units::Metric);
    const auto contour = m_geometry.ReadContour();
    const auto thickness = Get<double>();
    const auto holder = HasOutsideBranch(kFirstWithHolder)
                            ? ReadPart<qdHolderDefinition<double>>()
                            : qdHolderDefinition<double>(qdContourTurningSolidDefinition<double>(Units::Metric));
    return misc::MakeAutoPointer<qdContourTurningTool>(holder, contour, thickness);
}

/// One part of each kind.
auto qdBITools::ReadOldGenericRevolvedTool(Units units) -> ToolPointer
{
    const auto cuttingPart = ReadPart<qdCuttingPartDefinition<double>>();
    const auto nonCuttingPart = ReadPart<qdNonCuttingPartDefinition<double>>();
    const auto arbor = ReadPart<qdArborDefinition<double>>();
    return misc::MakeAutoPointer<qdGenericRevolvedTool>(
        ReadPart<qdHolderDefinition<double>>(), arbor, nonCuttingPart, cuttingPart, units);
}

auto qdBITools::ReadGenericRevolvedTool() -> ToolPointer
{
    const auto units = Get<Units>();
    constexpr std::uint32_t kFirstWithManyParts = 260;
    constexpr std::uint32_t kFirstWithLabel = 1031;
    if (m_version < kFirstWithManyParts)
        return ReadOldGenericRevolvedTool(units);
    qdToolShaft::Shaft parts;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
    {
        const auto code = Get<std::int32_t>();
        if (code != 0 && code != 1)
            throw qdcadcamException(2184);
        const SolidPointer solid = ReadSolid();
        if (code == 0)
            parts.push_back(misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(*solid));
        else
            parts.push_back(misc::MakeAutoPointer<qdNonCuttingPartDefinition<double>>(*solid));
    }
    const auto arbor = ReadPart<qdArborDefinition<double>>();
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    std::wstring label;
    if (m_version >= kFirstWithLabel)
        m_reader.ReadNarrowOrWide(label);
    const auto tool = misc::MakeAutoPointer<qdGenericRevolvedTool>(holder, arbor, parts, units);
    tool->SetLabel(label);
    return tool;
}

auto qdBITools::ReadGenericExtrudedTool() -> ToolPointer
{
    const auto units = Get<Units>();
    constexpr std::uint32_t kFirstWithArbor = 745;
    constexpr std::uint32_t kLastWithArbor = 899;
    if (IsBranch())
        return ReadExtrudedToolOfBranch(units);
    const auto cuttingPart = ReadPart<qdCuttingPartDefinition<double>>();
    if (m_version < kFirstWithArbor || m_version > kLastWithArbor)
        return misc::MakeAutoPointer<qdGenericExtrudedTool>(cuttingPart, ReadPart<qdHolderDefinition<double>>(), units);
    const auto arbor = ReadPart<qdArborDefinition<double>>();
    return misc::MakeAutoPointer<qdGenericExtrudedTool>(
        cuttingPart, Merge(arbor, ReadPart<qdHolderDefinition<double>>()), units);
}

/// With an arbor it is a tool put together from parts.
auto qdBITools::ReadExtrudedToolOfBranch(Units units) -> ToolPointer
{
    const auto cuttingPart = misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(*ReadSolid());
    const auto arbor = misc::MakeAutoPointer<qdArborDefinition<double>>(*ReadSolid());
    const auto holder = misc::MakeAutoPointer<qdHolderDefinition<double>>(*ReadSolid());
    if (!arbor->GetSolidDefinition().GetBoundingBox().IsInitialized())
        return misc::MakeAutoPointer<qdGenericExtrudedTool>(*cuttingPart, *holder, units);
    const auto place = misc::MakeAutoPointer<qdGenericTool::Placement>();
    return misc::MakeAutoPointer<qdGenericTool>(qdGenericTool::HolderParts{{holder, place}},
        qdGenericTool::ArborParts{{arbor, place}}, qdGenericTool::NonCuttingParts(),
        qdGenericTool::CuttingParts{{cuttingPart, place}}, units);
}

auto qdBITools::ReadGenericTool() -> ToolPointer
{
    const auto units = Get<Units>();
    const std::array<std::size_t, 4> counts{
        m_reader.ReadSize(), m_reader.ReadSize(), m_reader.ReadSize(), m_reader.ReadSize()};
    const auto arbors = ReadPlacedParts<qdGenericTool::ArborParts>(counts[0]);
    const auto holders = ReadPlacedParts<qdGenericTool::HolderParts>(counts[1]);
    const auto cuttingParts = ReadPlacedParts<qdGenericTool::CuttingParts>(counts[2]);
    const auto nonCuttingParts = ReadPlacedParts<qdGenericTool::NonCuttingParts>(counts[3]);
    return misc::MakeAutoPointer<qdGenericTool>(holders, arbors, nonCuttingParts, cuttingParts, units);
}

auto qdBITools::ReadWireTool() -> ToolPointer
{
    const auto units = Get<Units>();
    constexpr std::uint32_t kFirstWithDoubles = 1026;
    constexpr std::uint32_t kFirstWithFiniteOnes = 599;
    const auto read = [this]() -> double { return m_version < kFirstWithDoubles ? Get<float>() : Get<double>(); };
    const double diameter = read();
    const double length = read();
    return misc::MakeAutoPointer<qdWireTool>(
        diameter, length, units, !HasOutsideBranch(kFirstWithFiniteOnes) || Get<bool>());
}

auto qdBITools::ReadGenericSawingTool() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithContent = 424;
    if (m_version < kFirstWithContent)
        return misc::MakeAutoPointer<qdGenericSawingTool>();
    const auto units = Get<Units>();
    const auto thickness = Get<double>();
    return misc::MakeAutoPointer<qdGenericSawingTool>(ReadPart<qdHolderDefinition<double>>(), thickness, units);
}

auto qdBITools::ReadChainSawTool() -> ToolPointer
{
    const auto units = Get<Units>();
    constexpr std::uint32_t kFirstWithContent = 423;
    if (m_version < kFirstWithContent)
        return misc::MakeAutoPointer<qdChainSawTool>();
    const auto cornerRadius = Get<double>();
    const auto tipType = Get<std::int32_t>();
    const auto flankType = Get<std::int32_t>();
    const auto [width, thickness, length] = GetThree();
    const auto straightLength = Get<double>();
    const auto upperWidth = Get<double>();
    return misc::MakeAutoPointer<qdChainSawTool>(ReadPart<qdHolderDefinition<double>>(), cornerRadius, tipType,
        flankType, width, thickness, length, straightLength, upperWidth, units);
}

auto qdBITools::ReadOpticDiamondTool() -> ToolPointer
{
    using Tool = qdOpticDiamondTool;
    if (!HasOutsideBranch(kFirstWithShapedTools))
        return misc::MakeAutoPointer<Tool>();
    const auto units = Get<Units>();
    const Tool::Shape shape{Get<double>(), Get<double>(), Get<Tool::ClearanceType>(), Get<double>(), Get<double>(),
        Get<Tool::RadiusType>(), Get<double>(), Get<double>(), Get<double>()};
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    return misc::MakeAutoPointer<Tool>(holder, ReadPart<qdArborDefinition<double>>(), shape, units);
}

auto qdBITools::ReadSpeedShapeTool() -> ToolPointer
{
    constexpr std::uint32_t kFirstWithDepth = 1073;
    constexpr double kOldDepth = 2.2;
    if (!HasOutsideBranch(kFirstWithShapedTools))
        return misc::MakeAutoPointer<qdSpeedShapeTool>();
    const auto units = Get<Units>();
    const qdSpeedShapeTool::Shape shape{Get<double>(), Get<double>(), Get<double>(), Get<double>(), Get<double>(),
        Get<double>(), Get<double>(), m_version < kFirstWithDepth ? kOldDepth : Get<double>()};
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    return misc::MakeAutoPointer<qdSpeedShapeTool>(holder, ReadPart<qdArborDefinition<double>>(), shape, units);
}
} // namespace cadcam
