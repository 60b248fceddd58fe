#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include "qdVerifierCore/src/triangulation/FindKinds.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/ReplaceInBox.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/UprightNails.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
class PiecesOfField : public qdvSurfacePieces
{
public:
    PiecesOfField(const qdvHeightField2d& field, float tolerance, const AlignedBox& changed)
        : m_reached(Expand(changed, field)),
          m_triangulator(field, tolerance, qdvTriangulator::GetThreadCount(), m_reached)
    {
    }

    std::int32_t GetCount() const override { return m_triangulator.GetPatchCount(); }
    AlignedBox GetSpace(std::int32_t piece) const override { return m_triangulator.GetSpace(piece); }
    std::optional<std::uint64_t> GetDivision(std::int32_t piece) const override
    {
        const AlignedBox space = GetSpace(piece);
        if (!m_reached.Contains(space.min) || !m_reached.Contains(space.max))
            return std::nullopt;
        return m_triangulator.GetDivision(piece);
    }
    Dual::Surface Make(std::int32_t piece) const override
    {
        Dual::Surface surface;
        for (const auto& [corners, kind] : m_triangulator.GetTriangles(piece))
        {
            const auto first = static_cast<std::uint32_t>(surface.vertices.size());
            surface.vertices.insert(surface.vertices.end(), corners.begin(), corners.end());
            surface.triangles.push_back({{first, first + 1, first + 2}, {}, kind});
        }
        return surface;
    }

private:
    static AlignedBox Expand(AlignedBox box, const qdvHeightField2d& field)
    {
        if (!box.IsValid())
            return box;
        constexpr std::int32_t kReach = Roam::qdvROAMTerrain::kReachOfDivision;
        const AlignedBox::Vector reach{kReach * field.GetAxisX().spacing, kReach * field.GetAxisY().spacing, 0};
        return {box.min - reach, box.max + reach};
    }

    AlignedBox m_reached; ///< by the changes, at most
    qdvROAMTriangulator m_triangulator;
};

/// Each piece has some blocks beside each other, and all above and below them.
class PiecesOfBoards : public qdvSurfacePieces
{
public:
    PiecesOfBoards(const qdvExtFieldWorkpiece& stock, float tolerance, const Dual::KindFinder& findKind,
        const std::vector<AlignedBox>& holes, const std::optional<Reduction>& reduction)
        : m_stock(stock),
          m_tolerance(tolerance),
          m_findKind(findKind),
          m_holes(holes),
          m_reduction(reduction),
          m_grid(Dual::StockSurface::GetGrid(stock))
    {
        const auto [first, last] = m_grid.GetAll();
        if (reduction)
        {
            m_pieces.push_back({first, last});
            return;
        }
        const std::int32_t side = stock.Is3Ortho() ? 3 : 2; // changes of upright nails reach more pieces
        for (std::int32_t y = first[1]; y <= last[1]; y += side)
            for (std::int32_t x = first[0]; x <= last[0]; x += side)
                m_pieces.push_back(
                    {{x, y, first[2]}, {std::min(x + side - 1, last[0]), std::min(y + side - 1, last[1]), last[2]}});
    }

    std::int32_t GetCount() const override { return static_cast<std::int32_t>(m_pieces.size()); }
    AlignedBox GetSpace(std::int32_t piece) const override { return GetSpace(m_pieces[piece]); }
    AlignedBox GetBox(std::int32_t piece) const override { return m_grid.GetBox(m_pieces[piece]); }
    Dual::Surface Make(std::int32_t piece) const override
    {
        KnownBlocks none;
        return Make(piece, none, {});
    }
    Dual::Surface Make(std::int32_t piece, KnownBlocks& known, std::span<const AlignedBox> changes) const override
    {
        if (!qdDebugSettings::GetGenerateTriangles())
            return {};
        for (std::size_t i = 0; i < known.size(); ++i)
        {
            const Dual::Place block = m_pieces[piece].GetPlace(static_cast<std::int32_t>(i));
            const AlignedBox space = GetSpace({block, block});
            if (std::ranges::any_of(changes, [&](const AlignedBox& change) { return change.Overlaps(space); }))
                known[i].reset();
        }
        Dual::Surface surface = m_reduction ? MakeReduced() : MakeSurface(1, m_findKind, m_pieces[piece], &known);
        for (const AlignedBox& hole : m_holes)
            if (hole.Overlaps(GetSpace(piece)))
                Dual::CutOut(surface, hole);
        surface.DropHidden();
        return surface;
    }

private:
    AlignedBox GetSpace(const Dual::BlockGrid::BlockRange& blocks) const
    {
        const AlignedBox space = m_grid.GetSpace(blocks);
        if (m_stock.Is3Ortho())
            return space;
        const float reach = Dual::UprightNails::kSight * m_stock.GetPrecision();
        const AlignedBox::Vector all{reach, reach, AlignedBox::kFar};
        return {space.min - all, space.max + all};
    }

    Dual::Surface MakeSurface(std::int32_t threadCount, const Dual::KindFinder& findKind,
        const Dual::BlockGrid::BlockRange& part, KnownBlocks* known = nullptr) const
    {
        return std::move(Dual::StockSurface(m_stock, {m_tolerance, threadCount, findKind, part, nullptr, known}).Get());
    }

    Dual::Surface MakeReduced() const
    {
        const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
        const float precision = m_stock.GetPrecision();
        Dual::Surface surface =
            MakeSurface(threadCount, m_reduction->ignoresKinds ? Dual::KindFinder() : m_findKind, m_grid.GetAll());
        if (m_reduction->triangleCount > 0)
            Dual::ReduceSurfaceTo(m_reduction->triangleCount, surface, precision, threadCount);
        else
            Dual::ReduceSurface(surface, {m_reduction->tolerance, precision}, threadCount);
        if (m_reduction->ignoresKinds)
            Dual::FindKinds(surface, m_stock, m_findKind);
        return surface;
    }

    const qdvExtFieldWorkpiece& m_stock;
    float m_tolerance;
    Dual::KindFinder m_findKind;
    std::vector<AlignedBox> m_holes;
    std::optional<Reduction> m_reduction;
    Dual::BlockGrid m_grid;
    std::vector<Dual::BlockGrid::BlockRange> m_pieces;
};
} // namespace

std::unique_ptr<qdvSurfacePieces> qdvSurfacePieces::Create(qdvWorkpiece& workpiece, float tolerance,
    const Dual::KindFinder& findKind, const std::vector<AlignedBox>& holes, const std::optional<Reduction>& reduction,
    std::uint64_t lastChange)
{
    workpiece.FlushChanges();
    const float all = qdvTriangulator::GetWholeTolerance(workpiece, tolerance);
    std::unique_ptr<qdvSurfacePieces> pieces;
    VisitWorkpiece(
        workpiece,
        [&](const qdvFieldWorkpiece& stock)
        {
            constexpr float kFar = AlignedBox::kFar;
            const AlignedBox changed = lastChange == 0 ? AlignedBox{{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}}
                                                       : stock.GetBoxChangedSince(lastChange);
            pieces = std::make_unique<PiecesOfField>(stock.GetHeightField(), all, changed);
        },
        [&](const qdvExtFieldWorkpiece& stock)
        { pieces = std::make_unique<PiecesOfBoards>(stock, all, findKind, holes, reduction); });
    return pieces;
}
} // namespace Verifier
