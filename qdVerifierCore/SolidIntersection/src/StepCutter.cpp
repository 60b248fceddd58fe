/*
 * Cuts what one step or a chain of steps removes from the nails, and measures the volume at the
 * end of a step without cutting it. All of this goes through the nails in blocks: the stretches of
 * a block are found first, then its rows are scanned one by one. Cutting takes place between
 * BeginPass and EndPass, while measuring opens no pass.
 */
#include "qdVerifierCore/SolidIntersection/src/StepCutter.h"

#include "foundation/AtEnd.h"

namespace Verifier::SI
{
bool StepCutter::CutStep(const qdvSolidSweep& step, std::uint32_t parts, const qdvMoveConstantVertexData& stamp,
    const IntersectorCallContext& context, const qdvSolidSweep* next)
{
    parts = step.GetOwnParts(parts);
    if (parts == 0)
        return false;
    BeginPass(stamp, context);
    const misc::AtEnd end([this] { EndPass(); });
    const ScannedNails::Alike alike = m_nails.FindAlike({&step, 1}, next);
    qdvSolidSweep::Scan scan = m_nails.MakeScan(context.material);
    scan.parts = parts;
    scan.next = next;
    scan.alike = alike.columns;
    const auto hasNails = [&](const RowStretch& stretch)
    {
        if (stretch.first > stretch.last || !next)
            return stretch.first <= stretch.last;
        const auto columns = GetColumns().Find(stretch); // mostly none, as the next movement removes nearly everything
        return columns.first <= columns.last;
    };
    bool changed = false;
    m_nails.ForBlocks(step->GetRows(scan), context.material, alike,
        [&](ScannedNails::Block& block)
        {
            step->FindStretches(scan, block.stretches);
            // ForBlocks can't be stopped, so later blocks still arrive here, but their loop ends
            // before the first row because `changed` stays set.
            for (std::int32_t i = 0; i < block.stretches.count && !(changed && context.stopsAtFirstHit); ++i)
            {
                const RowStretch stretch = block.stretches.Get(i);
                if (!hasNails(stretch))
                    continue;
                // ScanRow appends, so hits of the row before would be cut again.
                m_hits.clear();
                SetMaterial(block.rows[i], scan);
                const double y = block.stretches.rows[i];
                step->ScanRow(y, stretch, GetColumns(), scan, m_hits);
                if (!m_hits.empty())
                    changed |= CutRows(block.rows[i], y, m_hits, step);
            }
        });
    return changed;
}

// The chain must hold at least one step, and all must be set before: `Begin` starts from the last
// one, at the count less one.
bool StepCutter::CutChain(StepChain& chain, bool isStartCut, bool isEndLeft, const qdvMoveConstantVertexData& stamp,
    const IntersectorCallContext& context)
{
    BeginPass(stamp, context);
    const misc::AtEnd end([this] { EndPass(); });
    const ScannedNails::Alike alike = m_nails.FindAlike(chain.GetSteps());
    qdvSolidSweep::Scan scan = m_nails.MakeScan(context.material);
    scan.alike = alike.columns;
    constexpr std::size_t kMany = 8;
    const bool areMany = chain.GetSteps().size() >= kMany;
    bool changed = false;
    m_nails.ForBlocks(chain.Begin(scan, isStartCut, isEndLeft), context.material, alike,
        [&](const ScannedNails::Block& block)
        {
            chain.FindStretches(block.stretches, scan);
            for (std::int32_t i = 0; i < block.stretches.count; ++i)
            {
                const double y = block.stretches.rows[i];
                // Set from 8 steps on, and then just for entries that stand for one row, not for a
                // group of alike rows.
                scan.isOneOfMany = areMany && block.rows[i].isSingle;
                SetMaterial(block.rows[i], scan);
                chain.ScanRow(i, y, scan);
                // Has to follow the scan of the same row directly, as the chain keeps the hits of
                // one row at a time.
                changed |= CutChainRows(block.rows[i], y, chain);
            }
        });
    return changed;
}

double StepCutter::MeasureEnd(
    const qdvSolidSweep& step, const NailVolumes& volumes, const geom::TAlignedBox3<float>& material)
{
    qdvSolidSweep::Scan scan = m_nails.MakeScan(material);
    scan.parts = qdvSolidSweep::End;
    double volume = 0;
    // Without alike rows, each entry stands for one row. Three rows grouped into one entry would
    // be measured once, as just the first is passed on.
    m_nails.ForBlocks(step->GetRows(scan), material, {},
        [&](ScannedNails::Block& block)
        {
            step->FindStretches(scan, block.stretches);
            for (std::int32_t i = 0; i < block.stretches.count; ++i)
                volume += MeasureRow(step, block.rows[i].first, block.stretches.Get(i), volumes);
        });
    return volume;
}
} // namespace Verifier::SI
