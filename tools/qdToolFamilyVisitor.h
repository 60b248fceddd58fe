#pragma once

#include "tools/qdToolVisitor.h"

#include <cstdint>

namespace cadcam
{
enum class qdToolClass : std::uint32_t
{
    Revolved = 0,
    Extruded = 1, ///< turning inserts among them
    Wire = 2,     ///< and laser
    Sawing = 3,
    OpticDiamond = 4,
    SpeedShape = 5,
    Generic = 20
};

/// For visitors that ask for the family of a tool, and whether it is typed: given by the dimensions of its kind, not by
/// free profiles or parts.
class QD_API qdToolFamilyVisitor : public qdToolVisitor
{
public:
    void Visit(const qdContourTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdSpeedShapeTool&) override { VisitFamily(qdToolClass::SpeedShape, true); }
    void Visit(const qdOpticDiamondTool&) override { VisitFamily(qdToolClass::OpticDiamond, true); }
    void Visit(const qdGenericTool&) override { VisitFamily(qdToolClass::Generic, false); }
    void Visit(const qdDiamondTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdGrooveTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdHexagonalTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdOctagonalTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdRoundTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdPentagonalTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdSquareTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdParallelogramTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdTriangleTurningTool&) override { VisitFamily(qdToolClass::Extruded, true); }
    void Visit(const qdChainSawTool&) override { VisitFamily(qdToolClass::Sawing, true); }
    void Visit(const qdGenericSawingTool&) override { VisitFamily(qdToolClass::Sawing, false); }
    void Visit(const qdWireTool&) override { VisitFamily(qdToolClass::Wire, true); }
    void Visit(const qdGenericExtrudedTool&) override { VisitFamily(qdToolClass::Extruded, false); }
    void Visit(const qdGenericRevolvedTool&) override { VisitFamily(qdToolClass::Revolved, false); }
    void Visit(const qdConvexTipMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBarrelTaperMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBarrelTangentMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBarrelLensMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBarrelAdvancedMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBarrelMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdTapRH&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdTapLH&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdTaperMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdSpotDrill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdSpherMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdSlotMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdReamer&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdRadMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdLolMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdFaceMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdEndMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdDrill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdDoveMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdCtrDrill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdCSink&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdCntrBore&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdChamferMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBullMill&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdBoreBar&) override { VisitFamily(qdToolClass::Revolved, true); }
    void Visit(const qdTool& tool) override { qdToolVisitor::Visit(tool); }

protected:
    virtual void VisitFamily(qdToolClass toolClass, bool isTyped) = 0;
};
} // namespace cadcam
