#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedNails.h"
#include "qdVerifierCore/src/simulation/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/simulation/qdvNailSetParameters.h"
#include "qdVerifierCore/src/workpiece/qdvListSurface.h"

#include <vector>

namespace Verifier::SI
{
namespace
{
using Normal = cadcam::qdTPoint3d<float>;
using Interval = qdvRevolvedNails::Interval;

constexpr float kSameNormal = 0.999f; ///< the cosine of the angle up to which normals count as the same
constexpr float kBeyond = 3e38f;      ///< no nail reaches this far

/// Takes stretches off the nails of a board, all with the same stamp.
class Remover
{
public:
    Remover(qdvListSurface& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
        : m_board(board),
          m_cuts(context.cuts),
          m_parameters{
              board.GetNailTolerance(), board.GetNailTolerance(), kSameNormal, context.caller, context.renderProxy}
    {
        stamp.ApplyTo(m_stampedData);
    }

    /// The normals are those of the surface that stays.
    bool Remove(
        std::int32_t i, std::int32_t j, float low, float high, const Normal& lowNormal, const Normal& highNormal)
    {
        qdvVertexData lowData = m_stampedData;
        qdvVertexData highData = m_stampedData;
        lowData.normal = lowNormal;
        highData.normal = highNormal;
        return m_cuts ? m_board.Subtract(i, j, low, high, lowData, highData, m_parameters)
                      : m_board.ReportSubtract(i, j, low, high, lowData, highData, m_parameters);
    }

private:
    qdvListSurface& m_board;
    bool m_cuts;
    qdvNailSetParameters m_parameters;
    qdvVertexData m_stampedData;
};
} // namespace

bool CutRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const qdvRevolvedNails nails(region, axis, board);
    Remover remover(board, stamp, context);
    std::vector<Interval> intervals;
    bool changed = false;
    ForRowsOfSlice(board.GetSecondAxis(), context.options.m_interleaving, nails.GetRows(),
        [&](std::int32_t j, float)
        {
            const Range<std::int32_t> columns = nails.GetColumns(j);
            for (std::int32_t i = columns.first; i <= columns.last; ++i)
            {
                if (board.GetNail(i, j).empty())
                    continue;
                nails.Find(i, j, intervals);
                for (const Interval& interval : intervals)
                    changed |=
                        remover.Remove(i, j, interval.low, interval.high, -interval.lowNormal, -interval.highNormal);
            }
        });
    return changed;
}

bool KeepRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const qdvRevolvedNails nails(region, axis, board);
    Remover remover(board, stamp, context);
    std::vector<Interval> intervals;
    bool changed = false;
    ForRowsOfSlice(board.GetSecondAxis(), context.options.m_interleaving, {0, board.GetSecondAxis().count - 1},
        [&](std::int32_t j, float)
        {
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            {
                if (board.GetNail(i, j).empty())
                    continue;
                nails.Find(i, j, intervals);
                float low = -kBeyond;
                Normal lowNormal{0, 0, 1};
                for (const Interval& interval : intervals)
                {
                    changed |= remover.Remove(i, j, low, interval.low, lowNormal, interval.lowNormal);
                    low = interval.high;
                    lowNormal = interval.highNormal;
                }
                changed |= remover.Remove(i, j, low, kBeyond, lowNormal, {0, 0, -1});
            }
        });
    return changed;
}
} // namespace Verifier::SI
