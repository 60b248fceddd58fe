#pragma once

#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <span>

namespace Verifier
{
class WireCuts;

/// The stock for undercuts and five-axis milling: it has a board of nails along Z and, if three directions are on, two
/// more along X and Y. With three directions, walls are as exact as floors.
class qdvExtFieldWorkpiece : public qdvWorkpiece
{
public:
    qdvExtFieldWorkpiece();
    ~qdvExtFieldWorkpiece() override;

    /// Must be called before the grid is built.
    void Set3Ortho(bool threeDirections);

    /// The board whose nails run along X (0), Y (1) or Z (2); throws for anything else. Those along X and Y have no
    /// nails unless three directions are on.
    qdvListSurface& GetSurface(std::uint32_t direction);

    /// The boards that have nails.
    std::span<qdvListSurface> GetSurfaces() { return std::span(m_surfaces).last(m_boards.size()); }
    std::span<const qdvListSurface> GetSurfaces() const { return std::span(m_surfaces).last(m_boards.size()); }

    /// For a refined part of a stock with vertical nails only: sets the distance between nails in the whole stock. The
    /// cells of the refined surface then divide those of the whole stock.
    void SetWholePrecision(float precision) { m_wholePrecision = precision; }
    float GetWholePrecision() const { return m_wholePrecision > 0 ? m_wholePrecision : GetPrecision(); }

    /// Creates an empty grid with these axes X, Y and Z. An invalid `workspace` means that of the grid.
    void InitializeWorldFromScaling(const std::array<Scaling, 3>& axes, const Box& workspace, float precision);

    /// Creates an empty stock with the grid and the initial geometry of another one.
    static misc::qdAutoPointer<qdvExtFieldWorkpiece> MakeEmpty(const qdvWorkpiece& stock);

    /// Copies the stock without the working data of cuts.
    misc::qdAutoPointer<qdvExtFieldWorkpiece> Clone() const;

    const WireCuts& GetWireCuts() const { return *m_wireCuts; }
    WireCuts& GetWireCuts() { return *m_wireCuts; }

    /// Memory of all boards, in bytes.
    std::uint64_t GetMemorySize() const;

    /// Removes material outside of the workspace, if there is one.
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
    std::array<qdvListSurface, 3> m_surfaces; ///< boards of nails along X, Y and Z
    float m_wholePrecision = 0;               ///< only set for refined parts
    std::unique_ptr<WireCuts> m_wireCuts;

    struct RestorePoint
    {
        qdvTurningSpindleState spindleState;
        std::uint64_t wireCuts; ///< see `WireCuts::GetState`
    };
    std::map<std::int64_t, RestorePoint> m_restorePoints; ///< except those that were loaded from a file
};

/// For work that needs nails with several stretches of material; throws for a height field.
qdvExtFieldWorkpiece& RequireExtended(qdvWorkpiece& stock, const char* error);
} // namespace Verifier
