#pragma once

#include "foundation/streams/qdTxtOutput.h"
#include "tools/qdToolVisitor.h"

#include <initializer_list>

namespace cadcam
{
class qdInscribedCircleTurningTool;
class qdRevolvedTool;

/// Writes the visited tool in readable text: its class, its parameters, and the shapes of holder and arbor. Generic
/// tools and saws throw `misc::qdException`.
class QD_API qdToolLoggerVisitor : public qdToolVisitor
{
public:
    explicit qdToolLoggerVisitor(const misc::qdTxtOutput& output) : m_output(output) {}

    void Visit(const qdContourTurningTool& tool) override;
    void Visit(const qdSpeedShapeTool& tool) override;
    void Visit(const qdOpticDiamondTool& tool) override;
    void Visit(const qdGenericTool&) override { Default(); }
    void Visit(const qdDiamondTurningTool& tool) override;
    void Visit(const qdGrooveTurningTool& tool) override;
    void Visit(const qdHexagonalTurningTool& tool) override;
    void Visit(const qdOctagonalTurningTool& tool) override;
    void Visit(const qdRoundTurningTool& tool) override;
    void Visit(const qdPentagonalTurningTool& tool) override;
    void Visit(const qdSquareTurningTool& tool) override;
    void Visit(const qdParallelogramTurningTool& tool) override;
    void Visit(const qdTriangleTurningTool& tool) override;
    void Visit(const qdChainSawTool&) override { Default(); }
    void Visit(const qdGenericSawingTool&) override { Default(); }
    void Visit(const qdWireTool& tool) override;
    void Visit(const qdGenericExtrudedTool& tool) override;
    void Visit(const qdGenericRevolvedTool& tool) override;
    void Visit(const qdConvexTipMill& tool) override;
    void Visit(const qdBarrelTaperMill& tool) override;
    void Visit(const qdBarrelTangentMill& tool) override;
    void Visit(const qdBarrelLensMill& tool) override;
    void Visit(const qdBarrelAdvancedMill& tool) override;
    void Visit(const qdBarrelMill& tool) override;
    void Visit(const qdTapRH& tool) override;
    void Visit(const qdTapLH& tool) override;
    void Visit(const qdTaperMill& tool) override;
    void Visit(const qdSpotDrill& tool) override;
    void Visit(const qdSpherMill& tool) override;
    void Visit(const qdSlotMill& tool) override;
    void Visit(const qdReamer& tool) override;
    void Visit(const qdRadMill& tool) override;
    void Visit(const qdLolMill& tool) override;
    void Visit(const qdFaceMill& tool) override;
    void Visit(const qdEndMill& tool) override;
    void Visit(const qdDrill& tool) override;
    void Visit(const qdDoveMill& tool) override;
    void Visit(const qdCtrDrill& tool) override;
    void Visit(const qdCSink& tool) override;
    void Visit(const qdCntrBore& tool) override;
    void Visit(const qdChamferMill& tool) override;
    void Visit(const qdBullMill& tool) override;
    void Visit(const qdBoreBar& tool) override;
    void Visit(const qdTool& tool) override;
    void Default() override;

private:
    /// A labelled value as text.
    struct Line;
    using Lines = std::initializer_list<Line>;

    void LogClass(const char* name, Lines lines);
    void LogLines(Lines lines);

    /// All three add lengths, then holder and arbor.
    void LogUnknown(const char* name, const qdTool& tool);
    void LogRevolved(const char* name, const qdRevolvedTool& tool, Lines lines = {});
    void LogRevolvedWide(const char* name, const qdRevolvedTool& tool, Lines lines); ///< with longer labels

    void LogRegularInsert(const char* name, const qdInscribedCircleTurningTool& tool);
    void LogHolderAndArbor(const qdTool& tool);

    misc::qdTxtOutput m_output;
};
} // namespace cadcam
