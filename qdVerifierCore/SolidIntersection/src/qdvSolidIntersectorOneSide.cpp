/*
 * Applies the hits of one convex solid to a height field. BeginPass creates the writer,
 * SetMaterial and CutRows use it, and EndPass destroys it, so rows can't be handled outside a
 * pass. If the writer needs the upper side, it gets both ends of a hit to fill in material;
 * otherwise the nail is lowered to the hit's lowest point.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"

#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <utility>

namespace Verifier
{
namespace
{
// Nail heights count from the base: a clip box that ends at 50 over a base at 10 gives a ceiling
// of 40. Without a valid box the ceiling is finite, but out of reach.
float GetCeiling(const qdvSolidIntersectorStaticOptions& options, const qdvHeightField2d& board)
{
    constexpr float kFar = 1e30f;
    return options.m_clipBox.IsValid() ? options.m_clipBox.max.z - board.GetBase() : kFar;
}
} // namespace

qdvSolidIntersectorOneSide::qdvSolidIntersectorOneSide(
    qdvHeightField2d& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(options, std::move(solid), board.GetFirstAxis(), board.GetSecondAxis(),
          // A tool that only touches the bottom doesn't cut.
          {2 * board.GetNailTolerance(), GetCeiling(options, board)}, Sides::Lower),
      m_board(board)
{
}

qdvSolidIntersectorOneSide::~qdvSolidIntersectorOneSide()
{
    if (qdDebugSettings::GetPrintSolidNailCuts())
        LogLine() << "Subtracts from one-side-intersector " << this << ": " << m_loweredNails << " / " << m_metNails;
}

void qdvSolidIntersectorOneSide::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_writer.emplace(m_board, stamp, context);
}

bool qdvSolidIntersectorOneSide::CutRows(
    const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& step)
{
    const std::int32_t row = rows.first; // on height fields each row is cut by itself
    const bool needsUpperSide = m_writer->NeedsUpperSide();
    SI::HeightFieldWriter& writer = *m_writer;
    std::size_t lowered = 0;
    for (const SI::qdvSolidSweep::Hit& hit : hits)
    {
        const double x = GetColumn(hit.column);
        // Added material faces out of the tool, while a cut surface faces into it, hence the minus
        // sign.
        if (needsUpperSide)
            writer.Fill(
                hit.column, row, hit.lowest, hit.highest, [&] { return -step.GetSurfaceNormal(hit, x, y, true); });
        else
            lowered += writer.Lower(hit.column, row, hit.lowest, step.GetSurfaceNormal(hit, x, y, false));
    }
    m_metNails += hits.size();
    m_loweredNails += lowered;
    // The writer is asked, because `lowered` doesn't count filled nails.
    return writer.HasChanged();
}

// Multiplies the row's width by what the sweep measures along the row. The step must have an
// upright form, since the result of FindUpright is used unchecked.
double qdvSolidIntersectorOneSide::MeasureRow(
    const SI::qdvSolidSweep& step, std::int32_t row, const SI::Range<double>& stretch, const NailVolumes& volumes) const
{
    // `last` is included, so columns 3 to 7 make 5 nails. The places, heights and borders passed
    // below all start at column `first`.
    const auto [first, last] = GetColumns().Find(stretch);
    return volumes.GetWidth(1, row) * step.FindUpright()->GetSweep().MeasureEnd(m_board.GetAxisY().GetCoordinate(row),
                                          GetColumns().GetPlaces() + first,
                                          m_board.GetHeights().data() + m_board.GetIndex(first, row),
                                          volumes.GetBorders(0) + first, last + 1 - first);
}
} // namespace Verifier
