#pragma once

#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <array>
#include <cstdint>
#include <map>
#include <span>

namespace Verifier
{
/// The stock for five-axis milling: a board of nails along Z and, when three directions are on, two more along X and Y.
/// Material may overhang, and with three directions steep walls are as exact as flat ones.
class qdvExtFieldWorkpiece : public qdvWorkpiece
{
public:
    qdvExtFieldWorkpiece();

    /// To be chosen before the grid is built.
    void Set3Ortho(bool threeDirections);

    /// The board whose nails run along X (0), Y (1) or Z (2); throws for anything else. Those along X and Y have no
    /// nails unless three directions are on.
    qdvListSurface& GetSurface(std::uint32_t direction);

    /// The boards that have nails.
    std::span<qdvListSurface> GetSurfaces() { return std::span(m_surfaces).last(m_boards.size()); }
    std::span<const qdvListSurface> GetSurfaces() const { return std::span(m_surfaces).last(m_boards.size()); }

    /// For a fine part of a stock with upright nails only: its surface is made in cells that divide those of the whole
    /// stock, whose nails are so far apart.
    void SetWholePrecision(float precision) { m_wholePrecision = precision; }
    float GetWholePrecision() const { return m_wholePrecision > 0 ? m_wholePrecision : GetPrecision(); }

    /// Builds an empty grid with these axes X, Y and Z. Without a workspace it has that of the grid.
    void InitializeWorldFromScaling(const std::array<Scaling, 3>& axes, const Box& workspace, float precision);

    /// With the grid of another stock, and made from the same geometry.
    static misc::qdAutoPointer<qdvExtFieldWorkpiece> MakeEmpty(const qdvWorkpiece& stock);

    /// Without what belongs to a cut in progress.
    misc::qdAutoPointer<qdvExtFieldWorkpiece> Clone() const;

    /// Of all boards, in bytes.
    std::uint64_t GetMemorySize() const;

    /// Takes away what lies outside the workspace, if there is one.
    void ClipToWorkspace();

    using qdvWorkpiece::FindExtended;
    qdvExtFieldWorkpiece* FindExtended() override { return this; }
    void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder, const Box& stock) override;
    std::uint64_t GetMemoryEstimate(float precision, const Box& box) const override;
    std::size_t Heal(const Box& region) override;
    void CreateRestorePoint(std::int64_t time) override;
    bool HasRestorePoint(std::int64_t time) const override;
    bool HasChangesSinceRestorePoint() const override;
    void Restore(std::int64_t time) override;
    void RemoveRestorePoint(std::int64_t time) override;
    void RemoveAllRestorePoints() override;

protected:
    void Fill(const VerifierUtil::qdvInitStockGeometry& geometry) override;
    void FillRevolved(const VerifierUtil::qdvInitStockRevolved& stock) override;
    void FillOffsetMesh(const cadcam::qdTFractedMesh<float>& mesh) override;

private:
    std::array<qdvListSurface, 3> m_surfaces;                       ///< by direction
    float m_wholePrecision = 0;                                     ///< if it is a fine part
    std::map<std::int64_t, qdvTurningSpindleState> m_spindleStates; ///< at the restore points that no file has brought
};

/// For work that needs nails with several stretches of material; throws for a height field.
qdvExtFieldWorkpiece& RequireExtended(qdvWorkpiece& stock, const char* error);
} // namespace Verifier
