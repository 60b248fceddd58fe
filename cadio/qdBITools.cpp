#include "cadio/qdBITools.h"

#include "cadio/qdToolCode.h"
#include "foundation/qdNotBuiltYet.h"
#include "foundation/qdcadcamException.h"
#include "geometry2d/qd2dContour.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/drills/qdBoreBar.h"
#include "tools/drills/qdCSink.h"
#include "tools/drills/qdCntrBore.h"
#include "tools/drills/qdCtrDrill.h"
#include "tools/drills/qdDrill.h"
#include "tools/drills/qdReamer.h"
#include "tools/drills/qdSpotDrill.h"
#include "tools/drills/qdTapLH.h"
#include "tools/drills/qdTapRH.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "tools/mills/qdDoveMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdFaceMill.h"
#include "tools/mills/qdLolMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdSlotMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdCuttingPartDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdNonCuttingPartDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/shaped/qdSpeedShapeTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <tuple>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kFirstVersion = 3;
constexpr std::uint32_t kVersion = 2055;
} // namespace

qdBITools::qdBITools(misc::qdBinInputStream& stream, std::uint32_t version)
    : m_reader(stream, {.wideCharacters = true, .wideSizes = true}), m_geometry(stream), m_meshes(stream, version)
{
    if (version < kFirstVersion || version > kVersion)
    {
        const misc::qdException details(
            0, L"binary log file version doesn't match logger supported versions.\nVersion read: " +
                   misc::ToString(version) + L", version known: " + misc::ToString(kFirstVersion) + L" to " +
                   misc::ToString(kVersion) + L". Cannot process this file.");
        throw qdcadcamException(2335, &details);
    }
    if (version != kVersion)
        QD_NOT_BUILT_YET("tools of older files");
}

template <class T>
T qdBITools::Get()
{
    if constexpr (std::is_enum_v<T>)
        return static_cast<T>(m_reader.Read<std::int32_t>());
    else
        return m_reader.Read<T>();
}

std::array<double, 3> qdBITools::GetThree()
{
    return {Get<double>(), Get<double>(), Get<double>()};
}

auto qdBITools::ReadTool() -> ToolPointer
{
    switch (Get<qdToolCode>())
    {
    case qdToolCode::CtrDrill:
        return ReadRevolved<qdCtrDrill, double, double, double, double>();
    case qdToolCode::SpotDrill:
        return ReadRevolved<qdSpotDrill, double>();
    case qdToolCode::Drill:
        return ReadRevolved<qdDrill, double>();
    case qdToolCode::TapRH:
        return ReadRevolved<qdTapRH, double, qdCornerRadiusType, double, std::int32_t>();
    case qdToolCode::TapLH:
        return ReadRevolved<qdTapLH, double, qdCornerRadiusType, double, std::int32_t>();
    case qdToolCode::Reamer:
        return ReadReamer();
    case qdToolCode::BoreBar:
        return ReadRevolved<qdBoreBar, double, double, qdCornerRadiusType>();
    case qdToolCode::CntrBore:
        return ReadRevolved<qdCntrBore>();
    case qdToolCode::CSink:
        return ReadRevolved<qdCSink, double, qdCornerRadiusType, double>();
    case qdToolCode::EndMill:
        return ReadRevolved<qdEndMill>();
    case qdToolCode::SpherMill:
        return ReadRevolved<qdSpherMill>();
    case qdToolCode::ChamferMill:
        return ReadChamferMill();
    case qdToolCode::FaceMill:
        return ReadRevolved<qdFaceMill, double, double, double, qdCornerRadiusType>();
    case qdToolCode::SlotMill:
        return ReadSlotMill();
    case qdToolCode::RadMill:
        return ReadRevolved<qdRadMill, double>();
    case qdToolCode::DoveMill:
        return ReadRevolved<qdDoveMill, double, double, qdCornerRadiusType>();
    case qdToolCode::TaperMill:
        return ReadRevolved<qdTaperMill, double, double, qdCornerRadiusType>();
    case qdToolCode::LolMill:
        return ReadRevolved<qdLolMill, double>();
    case qdToolCode::BullMill:
        return ReadRevolved<qdBullMill, double>();
    case qdToolCode::BarrelMill:
        return ReadBarrelMill();
    case qdToolCode::ConvexTipMill:
        return ReadRevolved<qdConvexTipMill, double, double, double>();
    case qdToolCode::TriangleTurningTool:
        return ReadInsert<qdTriangleTurningTool, double, double>();
    case qdToolCode::DiamondTurningTool:
        return ReadInsert<qdDiamondTurningTool, double, double, double>();
    case qdToolCode::ParallelogramTurningTool:
        return ReadInsert<qdParallelogramTurningTool, double, double, double, double>();
    case qdToolCode::SquareTurningTool:
        return ReadInsert<qdSquareTurningTool, double, double>();
    case qdToolCode::PentagonalTurningTool:
        return ReadInsert<qdPentagonalTurningTool, double, double>();
    case qdToolCode::RoundTurningTool:
        return ReadInsert<qdRoundTurningTool, double>();
    case qdToolCode::OctagonalTurningTool:
        return ReadInsert<qdOctagonalTurningTool, double, double>();
    case qdToolCode::HexagonalTurningTool:
        return ReadInsert<qdHexagonalTurningTool, double, double>();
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
        return misc::MakeAutoPointer<qdRevolvedSolidDefinition<double>>(m_geometry.ReadContour(), units);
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
        const auto diameter = Get<double>();
        const auto length = Get<double>();
        return misc::MakeAutoPointer<qdWireSolidDefinition<double>>(diameter, length, units, Get<bool>());
    }
    case qdSolidCode::ContourTurning:
    {
        using Solid = qdContourTurningSolidDefinition<double>;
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
    Solid::ContourProfile profile;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        profile.outlines.push_back(m_geometry.ReadContour());
    profile.offset = Get<double>();
    const auto [x, y, z] = GetThree();
    profile.normal = {x, y, z};
    const auto [extrusionX, extrusionY, extrusionZ] = GetThree();
    return misc::MakeAutoPointer<Solid>(profile, qdTPoint3d<double>{extrusionX, extrusionY, extrusionZ}, units);
}

template <class Part>
Part qdBITools::ReadPart()
{
    return Part(*ReadSolid());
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

/// For kinds whose constructor takes the values in their order.
template <class Kind, class... Values>
auto qdBITools::ReadRevolved() -> ToolPointer
{
    const auto units = Get<Units>();
    const std::tuple<Values...> values{Get<Values>()...};
    const Body body = ReadBody();
    const auto make = [&](const Values&... value)
    {
        return misc::MakeAutoPointer<Kind>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
            body.arbor, value..., body.shoulder, units);
    };
    return std::apply(make, values);
}

auto qdBITools::ReadReamer() -> ToolPointer
{
    const auto units = Get<Units>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdReamer>(body.toolDiameter, body.holder, body.shoulderLength, body.fluteLength,
        body.arbor, body.shoulder, units, Get<double>());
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
    return misc::MakeAutoPointer<qdSlotMill>(body.toolDiameter, body.holder, body.fluteLength, body.arbor, cornerRadius,
        cornerRadiusType, body.shoulderLength, body.shoulder, units);
}

auto qdBITools::ReadBarrelMill() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto [upperDiameter, cornerRadius, profileRadius] = GetThree();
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
    const auto units = Get<Units>();
    const auto [taperAngle, lowerRadius, profileRadius] = GetThree();
    const auto upperRadius = Get<double>();
    const auto flatDiameter = Get<double>();
    const Body body = ReadBody();
    return misc::MakeAutoPointer<qdBarrelTaperMill>(body.toolDiameter, taperAngle, lowerRadius, profileRadius,
        upperRadius, flatDiameter, body.holder, body.shoulderLength, body.fluteLength, body.arbor, body.shoulder,
        units);
}

/// The insert is in the units of its holder.
template <class Kind, class... Values>
auto qdBITools::ReadInsert() -> ToolPointer
{
    const auto thickness = Get<double>();
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    const std::tuple<Values...> values{Get<Values>()...};
    const auto make = [&](const Values&... value) { return misc::MakeAutoPointer<Kind>(holder, thickness, value...); };
    return std::apply(make, values);
}

auto qdBITools::ReadGrooveTurningTool() -> ToolPointer
{
    const auto thickness = Get<double>();
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    const auto type = Get<qdGrooveTurningTool::Type>();
    const auto cornerRadius = Get<double>();
    const qdGrooveTurningTool::Parameters parameters{
        Get<double>(), Get<double>(), Get<double>(), Get<double>(), Get<double>()};
    return misc::MakeAutoPointer<qdGrooveTurningTool>(holder, thickness, type, cornerRadius, parameters);
}

auto qdBITools::ReadContourTurningTool() -> ToolPointer
{
    const auto contour = m_geometry.ReadContour();
    const auto thickness = Get<double>();
    return misc::MakeAutoPointer<qdContourTurningTool>(ReadPart<qdHolderDefinition<double>>(), contour, thickness);
}

auto qdBITools::ReadGenericRevolvedTool() -> ToolPointer
{
    const auto units = Get<Units>();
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
    m_reader.ReadNarrowOrWide(label);
    const auto tool = misc::MakeAutoPointer<qdGenericRevolvedTool>(holder, arbor, parts, units);
    tool->SetLabel(label);
    return tool;
}

auto qdBITools::ReadGenericExtrudedTool() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto cuttingPart = ReadPart<qdCuttingPartDefinition<double>>();
    return misc::MakeAutoPointer<qdGenericExtrudedTool>(cuttingPart, ReadPart<qdHolderDefinition<double>>(), units);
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
    const auto diameter = Get<double>();
    const auto length = Get<double>();
    return misc::MakeAutoPointer<qdWireTool>(diameter, length, units, Get<bool>());
}

auto qdBITools::ReadGenericSawingTool() -> ToolPointer
{
    const auto units = Get<Units>();
    const auto thickness = Get<double>();
    return misc::MakeAutoPointer<qdGenericSawingTool>(ReadPart<qdHolderDefinition<double>>(), thickness, units);
}

auto qdBITools::ReadChainSawTool() -> ToolPointer
{
    const auto units = Get<Units>();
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
    const auto units = Get<Units>();
    const Tool::Shape shape{Get<double>(), Get<double>(), Get<Tool::ClearanceType>(), Get<double>(), Get<double>(),
        Get<Tool::RadiusType>(), Get<double>(), Get<double>(), Get<double>()};
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    return misc::MakeAutoPointer<Tool>(holder, ReadPart<qdArborDefinition<double>>(), shape, units);
}

auto qdBITools::ReadSpeedShapeTool() -> ToolPointer
{
    const auto units = Get<Units>();
    const qdSpeedShapeTool::Shape shape{Get<double>(), Get<double>(), Get<double>(), Get<double>(), Get<double>(),
        Get<double>(), Get<double>(), Get<double>()};
    const auto holder = ReadPart<qdHolderDefinition<double>>();
    return misc::MakeAutoPointer<qdSpeedShapeTool>(holder, ReadPart<qdArborDefinition<double>>(), shape, units);
}
} // namespace cadcam
