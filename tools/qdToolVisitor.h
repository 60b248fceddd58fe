#pragma once

#include "foundation/qdExport.h"

namespace cadcam
{
class qdTool;

class qdContourTurningTool;
class qdSpeedShapeTool;
class qdOpticDiamondTool;
class qdGenericTool;
class qdDiamondTurningTool;
class qdGrooveTurningTool;
class qdHexagonalTurningTool;
class qdOctagonalTurningTool;
class qdRoundTurningTool;
class qdPentagonalTurningTool;
class qdSquareTurningTool;
class qdParallelogramTurningTool;
class qdTriangleTurningTool;
class qdChainSawTool;
class qdGenericSawingTool;
class qdWireTool;
class qdGenericExtrudedTool;
class qdGenericRevolvedTool;
class qdConvexTipMill;
class qdBarrelTaperMill;
class qdBarrelTangentMill;
class qdBarrelLensMill;
class qdBarrelAdvancedMill;
class qdBarrelMill;
class qdTapRH;
class qdTapLH;
class qdTaperMill;
class qdSpotDrill;
class qdSpherMill;
class qdSlotMill;
class qdReamer;
class qdRadMill;
class qdLolMill;
class qdFaceMill;
class qdEndMill;
class qdDrill;
class qdDoveMill;
class qdCtrDrill;
class qdCSink;
class qdCntrBore;
class qdChamferMill;
class qdBullMill;
class qdBoreBar;

/// Tells the 43 kinds of tools apart. A visitor overrides the kinds that it handles; all others end in `Default`.
class QD_API qdToolVisitor
{
public:
    virtual ~qdToolVisitor() = default;

    virtual void Visit(const qdContourTurningTool&) { Default(); }
    virtual void Visit(const qdSpeedShapeTool&) { Default(); }
    virtual void Visit(const qdOpticDiamondTool&) { Default(); }
    virtual void Visit(const qdGenericTool&) { Default(); }
    virtual void Visit(const qdDiamondTurningTool&) { Default(); }
    virtual void Visit(const qdGrooveTurningTool&) { Default(); }
    virtual void Visit(const qdHexagonalTurningTool&) { Default(); }
    virtual void Visit(const qdOctagonalTurningTool&) { Default(); }
    virtual void Visit(const qdRoundTurningTool&) { Default(); }
    virtual void Visit(const qdPentagonalTurningTool&) { Default(); }
    virtual void Visit(const qdSquareTurningTool&) { Default(); }
    virtual void Visit(const qdParallelogramTurningTool&) { Default(); }
    virtual void Visit(const qdTriangleTurningTool&) { Default(); }
    virtual void Visit(const qdChainSawTool&) { Default(); }
    virtual void Visit(const qdGenericSawingTool&) { Default(); }
    virtual void Visit(const qdWireTool&) { Default(); }
    virtual void Visit(const qdGenericExtrudedTool&) { Default(); }
    virtual void Visit(const qdGenericRevolvedTool&) { Default(); }
    virtual void Visit(const qdConvexTipMill&) { Default(); }
    virtual void Visit(const qdBarrelTaperMill&) { Default(); }
    virtual void Visit(const qdBarrelTangentMill&) { Default(); }
    virtual void Visit(const qdBarrelLensMill&) { Default(); }
    virtual void Visit(const qdBarrelAdvancedMill&) { Default(); }
    virtual void Visit(const qdBarrelMill&) { Default(); }
    virtual void Visit(const qdTapRH&) { Default(); }
    virtual void Visit(const qdTapLH&) { Default(); }
    virtual void Visit(const qdTaperMill&) { Default(); }
    virtual void Visit(const qdSpotDrill&) { Default(); }
    virtual void Visit(const qdSpherMill&) { Default(); }
    virtual void Visit(const qdSlotMill&) { Default(); }
    virtual void Visit(const qdReamer&) { Default(); }
    virtual void Visit(const qdRadMill&) { Default(); }
    virtual void Visit(const qdLolMill&) { Default(); }
    virtual void Visit(const qdFaceMill&) { Default(); }
    virtual void Visit(const qdEndMill&) { Default(); }
    virtual void Visit(const qdDrill&) { Default(); }
    virtual void Visit(const qdDoveMill&) { Default(); }
    virtual void Visit(const qdCtrDrill&) { Default(); }
    virtual void Visit(const qdCSink&) { Default(); }
    virtual void Visit(const qdCntrBore&) { Default(); }
    virtual void Visit(const qdChamferMill&) { Default(); }
    virtual void Visit(const qdBullMill&) { Default(); }
    virtual void Visit(const qdBoreBar&) { Default(); }

    /// For tools that name no kind of their own.
    virtual void Visit(const qdTool&) { Default(); }

    /// Throws `qdcadcamException` 2020.
    virtual void Default();
};
} // namespace cadcam
