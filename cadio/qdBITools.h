#pragma once

#include "cadio/qdBI2dGeometry.h"
#include "cadio/qdBIMeshes.h"
#include "foundation/qdMeasurable.h"
#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
enum class qdToolCode : std::int32_t;

/// Reads what `qdBOTools` writes, now or in an older version. Every tool goes through its constructor, so damaged ones
/// throw.
class qdBITools
{
public:
    using ToolPointer = misc::qdAutoPointer<qdTool>;

    /// Version and format are those of the whole stream; throws for a version that isn't known.
    qdBITools(misc::qdBinInputStream& stream, std::uint32_t version,
        const misc::qdBasicTypesFormat& format = {.wideCharacters = true, .wideSizes = true});

    ToolPointer ReadTool(); ///< old streams can say that there is none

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

    /// Whether the stream holds what came with that version. A branch with versions of its own got it later.
    bool HasOutsideBranch(std::uint32_t firstVersion) const { return m_version >= firstVersion && !IsBranch(); }
    bool IsBranch() const;

    template <class T>
    T Get();
    qdToolCode ReadCode();
    std::array<double, 3> GetThree() { return {Get<double>(), Get<double>(), Get<double>()}; }
    SolidPointer ReadSolid();
    SolidPointer ReadTurningSolid(Units units);
    SolidPointer ReadExtrudedSolid(Units units);
    template <class Part>
    Part ReadPart();
    template <class Parts>
    Parts ReadPlacedParts(std::size_t count);

    Body ReadBody();

    /// Of the types that the function returns for a tool.
    template <class Kind, class GetValues>
    auto ReadValues(const GetValues&);
    template <class Kind, class GetValues>
    ToolPointer ReadRevolved(const GetValues& getValues);
    template <class Kind, class GetValues>
    ToolPointer ReadInsert(std::uint32_t firstVersion, const GetValues& getValues);
    double ReadThickness();
    qdHolderDefinition<double> ReadInsertHolder();
    ToolPointer ReadReamer();
    ToolPointer ReadCtrDrill();
    ToolPointer ReadChamferMill();
    ToolPointer ReadSlotMill();
    ToolPointer ReadLolMill();
    ToolPointer ReadConvexTipMill();
    ToolPointer ReadBarrelMill();
    ToolPointer ReadBarrelAdvancedMill();
    ToolPointer ReadBarrelTangentMill();
    ToolPointer ReadBarrelLensMill();
    ToolPointer ReadBarrelTaperMill();
    ToolPointer ReadGrooveTurningTool();
    ToolPointer ReadContourTurningTool();
    ToolPointer ReadGenericRevolvedTool();
    ToolPointer ReadOldGenericRevolvedTool(Units units);
    ToolPointer ReadGenericExtrudedTool();
    ToolPointer ReadExtrudedToolOfBranch(Units units);
    ToolPointer ReadGenericTool();
    ToolPointer ReadWireTool();
    ToolPointer ReadGenericSawingTool();
    ToolPointer ReadChainSawTool();
    ToolPointer ReadOpticDiamondTool();
    ToolPointer ReadSpeedShapeTool();

    std::uint32_t m_version;
    misc::qdBIBasicTypes m_reader;
    qdBI2dGeometry m_geometry;
    qdBIMeshes<double> m_meshes;
};
} // namespace cadcam
