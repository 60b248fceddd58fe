#pragma once

#include <cstdint>

namespace cadcam
{
/// What the record of a tool begins with.
enum class qdToolCode : std::int32_t
{
    CtrDrill = 1,
    SpotDrill,
    Drill,
    TapRH,
    TapLH,
    Reamer,
    BoreBar,
    CntrBore,
    CSink,
    EndMill,
    SpherMill,
    ChamferMill,
    FaceMill,
    SlotMill,
    RadMill,
    DoveMill,
    TaperMill,
    LolMill,
    BullMill,
    BarrelMill,
    ConvexTipMill,
    TriangleTurningTool,
    DiamondTurningTool,
    ParallelogramTurningTool,
    SquareTurningTool,
    PentagonalTurningTool,
    RoundTurningTool,
    OctagonalTurningTool,
    HexagonalTurningTool,
    GenericRevolvedTool,
    GrooveTurningTool,
    GenericExtrudedTool = 40,
    WireTool,
    GenericSawingTool,
    ChainSawTool,
    GenericTool = 45,
    BarrelAdvancedMill,
    OpticDiamondTool,
    SpeedShapeTool,
    ContourTurningTool,
    BarrelTangentMill,
    BarrelLensMill,
    BarrelTaperMill
};

/// What the record of a tool's solid names after its units.
enum class qdSolidCode : std::int32_t
{
    Revolved,
    Extruded,
    Mesh,
    Turning,
    Wire,
    ContourTurning
};
} // namespace cadcam
