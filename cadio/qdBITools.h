#pragma once

#include "cadio/qdBI2dGeometry.h"
#include "cadio/qdBIMeshes.h"
#include "foundation/qdMeasurable.h"
#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
template <class T>
class qdSolidDefinition;

/// Reads what `qdBOTools` writes. Every tool goes through its constructor, so damaged ones throw.
class qdBITools
{
public:
    using ToolPointer = misc::qdAutoPointer<qdTool>;

    /// The version is that of the whole stream; throws for one that isn't known.
    qdBITools(misc::qdBinInputStream& stream, std::uint32_t version);

    ToolPointer ReadTool();

private:
    using Units = measures::qdMeasurable::Units;
    using SolidPointer = misc::qdAutoPointer<qdSolidDefinition<double>>;

    /// What all revolved tools with a kind end with.
    struct Body
    {
        double toolDiameter;
        double fluteLength;
        double shoulderLength;
        qdTypedRevolvedTool::Arbor arbor;
        qdTypedRevolvedTool::Holder holder;
        qdTypedRevolvedTool::Shoulder shoulder;
    };

    template <class T>
    T Get();
    std::array<double, 3> GetThree();
    SolidPointer ReadSolid();
    SolidPointer ReadTurningSolid(Units units);
    SolidPointer ReadExtrudedSolid(Units units);
    template <class Part>
    Part ReadPart();
    template <class Parts>
    Parts ReadPlacedParts(std::size_t count);

    Body ReadBody();
    template <class Kind, class... Values>
    ToolPointer ReadRevolved();
    template <class Kind, class... Values>
    ToolPointer ReadInsert();
    ToolPointer ReadReamer();
    ToolPointer ReadChamferMill();
    ToolPointer ReadSlotMill();
    ToolPointer ReadBarrelMill();
    ToolPointer ReadBarrelAdvancedMill();
    ToolPointer ReadBarrelTangentMill();
    ToolPointer ReadBarrelLensMill();
    ToolPointer ReadBarrelTaperMill();
    ToolPointer ReadGrooveTurningTool();
    ToolPointer ReadContourTurningTool();
    ToolPointer ReadGenericRevolvedTool();
    ToolPointer ReadGenericExtrudedTool();
    ToolPointer ReadGenericTool();
    ToolPointer ReadWireTool();
    ToolPointer ReadGenericSawingTool();
    ToolPointer ReadChainSawTool();
    ToolPointer ReadOpticDiamondTool();
    ToolPointer ReadSpeedShapeTool();

    misc::qdBIBasicTypes m_reader;
    qdBI2dGeometry m_geometry;
    qdBIMeshes<double> m_meshes;
};
} // namespace cadcam
