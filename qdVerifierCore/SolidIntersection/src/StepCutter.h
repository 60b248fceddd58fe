#pragma once

#include "qdVerifierCore/SolidIntersection/src/ScannedNails.h"
#include "qdVerifierCore/SolidIntersection/src/StepChain.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <span>
#include <vector>

namespace Verifier
{
class NailVolumes;
}

namespace Verifier::SI
{
/// Removes what steps of a move sweep from the nails of a board, row by row. A derived class knows the board: it
/// removes the intervals that are found, adds them, or only reports them.
class StepCutter
{
public:
    explicit StepCutter(ScannedNails nails) : m_nails(std::move(nails)) {}
    virtual ~StepCutter() = default;

    /// Cuts some parts of a step, but not what the next one removes. Returns whether any nail changed, or would have in
    /// a check.
    bool CutStep(const qdvSolidSweep& step, std::uint32_t parts, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context, const qdvSolidSweep* next = nullptr);

    /// Cuts all steps of a chain together, row by row. See `StepChain::Begin`.
    bool CutChain(StepChain& chain, bool isStartCut, bool isEndLeft, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context);

    /// The volume that the nails have above an upright solid at the end of its step. Only height fields know it.
    double MeasureEnd(const qdvSolidSweep& step, const NailVolumes& volumes, const geom::TAlignedBox3<float>& material);

    const ScannedNails& GetNails() const { return m_nails; }

protected:
    using Hits = std::span<const qdvSolidSweep::Hit>;

    const GridColumns& GetColumns() const { return m_nails.GetColumns(); }
    double GetColumn(std::int32_t column) const { return GetColumns().GetPlace(column); }

private:
    /// Called before the rows of one movement are cut, with what is the same for all of them.
    virtual void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) = 0;
    virtual void EndPass() = 0;

    /// Tells the scan between which heights the nails of some rows have material, so that it can skip the others.
    virtual void SetMaterial(const RowsOfSlice& rows, qdvSolidSweep::Scan& scan) = 0;

    /// Removes each hit from its nail, in all of the rows. Returns whether any nail changed, or would have in a check.
    virtual bool CutRows(const RowsOfSlice& rows, double y, Hits hits, const qdvSolidSweep& step) = 0;
    /// The same for what the chain has found in these rows.
    virtual bool CutChainRows(const RowsOfSlice&, double /*y*/, const StepChain&) { return false; }

    virtual double MeasureRow(
        const qdvSolidSweep&, std::int32_t /*row*/, const Range<double>& /*stretch*/, const NailVolumes&) const
    {
        return 0;
    }

    ScannedNails m_nails;
    std::vector<qdvSolidSweep::Hit> m_hits; ///< a member, so that its memory is allocated once
};
} // namespace Verifier::SI
