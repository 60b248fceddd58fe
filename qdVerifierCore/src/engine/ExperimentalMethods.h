/*
 * Adapts the experimental interface to an engine. As a nested class it may use the engine's
 * private members, so short calls are answered here straight from the engine's stock and
 * parameters, and the restore point calls go to engine methods of the same name. It holds no
 * simulation data of its own, only a reference, so the engine must outlive it.
 */
#pragma once

#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"

namespace Verifier
{
/// The host's experimental calls, which are an interface of their own.
class qdvEngine::ExperimentalMethods : public VerifierUtil::qdExperimentalMethods
{
public:
    explicit ExperimentalMethods(qdvEngine& engine) : m_engine(engine) {}

    void SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize) override;
    void GetAllNails() override;
    VerifierUtil::qdvChunkInfo GetChunkInfo(std::int32_t id) override;
    // Fetches the complete chunk information and keeps one number of it, so an unknown id is
    // treated just as in `GetChunkInfo`. Code that needs more than the volume should call that
    // once instead.
    float GetChunkVolume(std::int32_t id) override { return GetChunkInfo(id).volume; }
    void SetChunkVisible(std::int32_t id, bool visible) override;
    VerifierUtil::ChunkMovability GetChunkMovabilityInDirection(
        std::int32_t id, const cadcam::qdTPoint3d<float>& direction) override;
    std::vector<VerifierUtil::ChunkMovabilityRecord> GetChunkMovabilityAlongAllMainAxes() override;
    MeshPointer GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance) override;
    std::int32_t GetNumberOfNailDefects() override;
    void InvertStock() override;
    void SetToolRefineFactor(std::int32_t toolId, std::int32_t factor) override;
    void ResetToolRefineFactors() override;
    void GetToolsAndMoves(std::map<std::int32_t, VerifierUtil::ToolRecord>& tools,
        std::map<std::int32_t, VerifierUtil::MoveRecord>& moves) override;
    void GetMoveIdsInBox(const Box& box, std::vector<std::int32_t>& ids) override;
    void GetMoveIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids) override;
    std::vector<MeshPointer> GetInitialStockMeshes() override;
    void GetTriangleIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids) override;
    // Gives false without a stock, as the test stops before the arrow is used. The arrow doesn't
    // settle the stock, so this question leaves the end of the last movement uncut.
    bool IsTurningSpindleOn() override { return m_engine.m_stock && m_engine.m_stock->GetSpindleState().IsOn(); }
    void GetAllCustomToolIds(std::vector<std::int32_t>& ids) override;
    void SetAllCustomToolIds(const std::vector<std::int32_t>& ids) override;
    void EnableStopOnCollision(bool enable) override { m_engine.m_parameters.m_stopOnCollision = enable; }
    bool IsStopOnCollisionEnabled() override { return m_engine.m_parameters.GetStopOnCollision(); }
    // The ids come as floats, which hold every whole number exactly only up to 16,777,216.
    void GetRemovedVolumesAndMoveIds(std::vector<float>& volumes, std::vector<float>& ids) override;
    misc::qdstring CreateRestorePoint() override { return m_engine.CreateRestorePoint(); }
    void Restore(const misc::qdstring& identifier) override { m_engine.Restore(identifier); }
    void RemoveRestorePoint(const misc::qdstring& identifier) override { m_engine.RemoveRestorePoint(identifier); }
    void RemoveAllRestorePoints() override { m_engine.RemoveAllRestorePoints(); }

private:
    // Both helpers return references, so their callers have no null to test for.
    qdvExtFieldWorkpiece& GetStockWithGroups(const char* error) const;
    const qdvExtFieldWorkpiece& GetStockWithChunks(const char* operation);

    qdvEngine& m_engine;
};
} // namespace Verifier
