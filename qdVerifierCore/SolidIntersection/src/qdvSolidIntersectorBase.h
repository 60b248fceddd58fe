#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <array>
#include <span>
#include <vector>

namespace Verifier
{
class NailVolumes;

/// Removes what a convex solid of revolution sweeps, with its axis in any direction, from nails along Z: exactly, and
/// each nail of a straight way once.
///
/// At the end of a way the solid still covers nails that the next move takes as well, if it goes on there. So they wait
/// for it, or for `Flush`. Nothing waits when somebody follows the nails, in checks, or when the options say so.
class qdvSolidIntersectorBase : public qdvSolidIntersectorInterface
{
public:
    /// Cuts each nail about once when it can, however many segments reach it.
    qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool Flush() override;
    void ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const override;

protected:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using Hits = std::span<const SI::qdvSolidSweep::Hit>;

    enum class Sides
    {
        Lower, ///< of the solid are all that counts, except for what it adds
        Both
    };

    /// The nails never hold material outside of the space between the two heights.
    qdvSolidIntersectorBase(const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid,
        const Scaling& firstAxis, const Scaling& secondAxis, const SI::Range<float>& heights, Sides sides);

    /// Comes before the rows that one move cuts, and holds for them.
    virtual void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) = 0;
    virtual void EndPass() = 0;

    /// Cuts the nails that lose the hits, in all of the rows. Returns whether any changed, or would have.
    virtual bool CutRows(const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& sweep) = 0;

    /// What the nails in a stretch of a row have above the solid, where an upright one ends its way over a height
    /// field.
    virtual double MeasureEnd(
        const SI::qdvSolidSweep&, std::int32_t /*row*/, const SI::Range<double>& /*stretch*/, const NailVolumes&) const
    {
        return 0;
    }

    /// What several segments together take from a nail, and which hit of the row tells the surface at either end.
    struct JoinedHit
    {
        struct End
        {
            const SI::qdvSolidSweep* sweep;
            std::size_t hit;
        };

        std::int32_t column;
        std::int32_t followers;
        float low;
        float high;
        End lowEnd;
        End highEnd;
        std::size_t earlier; ///< of the same column, if there is any
    };
    cadcam::qdTPoint3d<float> GetSurfaceNormal(const JoinedHit& joined, double y, bool isUpper) const;

    /// Returns whether any changed of the nails that lose them.
    virtual bool CutNails(const SI::RowsOfSlice&, double, std::span<const JoinedHit>) { return false; }

    /// Tells a scan where the nails of some rows have their material, if that matters.
    virtual void SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan) = 0;

    const SI::GridColumns& GetColumns() const { return m_columns; }
    double GetColumn(std::int32_t column) const { return m_columns.GetPlace(column); }

private:
    using Vector = SI::StraightStep::Vector;

    bool HasUpperSide(const SI::StraightStep& step, const IntersectorCallContext& context) const;
    bool HasUpperEnd(const SI::StraightStep& step, const IntersectorCallContext& context) const;
    bool Cut(const SI::qdvSolidSweep& sweep, std::uint32_t parts, const IntersectorCallContext& context,
        const SI::qdvSolidSweep* next = nullptr);
    void FlushUnlessGoingOn(const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context);
    bool IsCountedApart(const qdvMoveConstantVertexData& next) const;
    bool CanCountEnd(const qdvRevolvedLinearToolTrace& segment) const; ///< so that it may wait
    void CountEnd(const qdvMoveConstantVertexData& next, const IntersectorCallContext& context);
    bool MeetsMaterialAtEnd(); ///< of the way whose end waits

    bool GoesOn(const SI::qdvSolidSweep& sweep) const;
    bool SlidesOnFlat(const qdvRevolvedLinearToolTrace& segment) const;
    void Divide(const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context);
    void LogSteps();

    /// Fills the chain's sweeps, if nobody follows the cut and formulas tell all that it takes.
    bool MakeChain(const IntersectorCallContext& context);
    bool CutChain(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, bool isEndWaiting);
    void FindChainScans(bool isJoined, const SI::qdvSolidSweep::Scan& scan);
    void SetTaken(std::int32_t index, const SI::Range<float>* gaps); ///< of a row among those that are scanned together
    void JoinRow(std::int32_t row, double y, const SI::qdvSolidSweep::Scan& scan);
    void UniteJoinedHits();

    /// What a way of a chain has to look for, apart from the material.
    struct ChainScan
    {
        const SI::qdvSolidSweep* sweep;
        std::uint32_t parts;
        const SI::qdvSolidSweep* next;
        SI::Range<double> rows{};
        SI::RowStretches stretches{};

        SI::qdvSolidSweep::Scan AddTo(SI::qdvSolidSweep::Scan scan) const
        {
            scan.parts = parts;
            scan.next = next;
            return scan;
        }
    };

    /// Neighbours that lose the same to each of some ways.
    struct Alike
    {
        SI::Range<std::int32_t> rows;
        SI::Range<std::int32_t> columns;
    };
    Alike FindAlike(std::span<const SI::qdvSolidSweep> sweeps, const SI::qdvSolidSweep* next = nullptr) const;

    /// That hold material, among those at some places.
    SI::Range<std::int32_t> FindRows(const SI::Range<double>& places, const geom::TAlignedBox3<float>& material) const;

    SI::qdvConvexSolid m_solid;
    Sides m_sides;
    Scaling m_rowAxis;
    std::array<SI::Range<double>, 3> m_space; ///< of the nails
    float m_spacing;                          ///< of the nails, in the direction where they are denser
    SI::GridColumns m_columns;
    std::int32_t m_columnCount;
    SI::qdvSolidSweep m_sweep;
    SI::qdvSolidSweep m_last; ///< the way up to now ends with it
    std::vector<SI::StraightStep> m_steps;
    std::vector<std::size_t> m_stepCounts; ///< of the moves on which the tool turned, while the log wants them
    std::vector<SI::qdvSolidSweep::Hit> m_hits;

    // Of a chain, kept for their memory.
    std::vector<SI::qdvSolidSweep> m_chain;
    std::vector<ChainScan> m_chainScans;
    std::vector<JoinedHit> m_joinedHits;   ///< of a row
    std::vector<std::size_t> m_openHits;   ///< by column: the last of the joined hits there
    std::vector<SI::Range<float>> m_taken; ///< by column: what that one takes, or what the nail lacks

    bool m_isEndPending = false;
    bool m_isEndCut = false;               ///< already, so that a way that goes on need not begin there
    cadcam::qdTPoint3d<float> m_lastPoint; ///< where the tool stands then
    cadcam::qdTPoint3d<float> m_lastAxis;
    qdvMoveConstantVertexData m_lastStamp;
    IntersectorCallContext m_lastContext; ///< without callbacks, which need not live on
};
} // namespace Verifier
