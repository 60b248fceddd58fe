#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include <span>
#include <vector>

namespace Verifier::SI
{
/// Successive steps of a move that are scanned together, row by row. What they remove from a nail mostly overlaps, so
/// that each nail changes about once, however many steps reach it.
///
/// After `Begin`, each block of rows is announced by `FindStretches`, and then each of its rows is scanned.
class StepChain
{
public:
    using Scan = qdvSolidSweep::Scan;

    /// An interval that several steps together remove from a nail. `lowEnd` and `highEnd` tell which hits bound it:
    /// their steps know the surface normals.
    struct Hit
    {
        struct End
        {
            const qdvSolidSweep* step;
            std::size_t hit;
        };

        std::int32_t column;
        std::int32_t followers;
        float low;
        float high;
        End lowEnd;
        End highEnd;
        std::size_t earlier; ///< the previous hit of the same column, or `kNoHit`

        void Unite(const Hit& other);
    };

    /// The solid and the columns must outlive the chain.
    StepChain(const qdvConvexSolid& solid, const GridColumns& columns) : m_solid(solid), m_columns(columns) {}

    void Resize(std::size_t count) { m_steps.resize(count, qdvSolidSweep(m_solid)); }
    std::span<qdvSolidSweep> GetSteps() { return m_steps; } ///< for the caller to set

    /// Chooses what is scanned of each step. The start of the first one may be cut already, and the end of the last one
    /// may be left for later. Returns the range of Y in which the steps can find nails.
    Range<double> Begin(const Scan& scan, bool isStartCut, bool isEndLeft);
    void FindStretches(const RowStretches& rows, const Scan& scan);

    /// Collects what all steps remove from a row (or from several that lose the same), by its index in the block.
    void ScanRow(std::int32_t index, double y, Scan scan);
    std::span<const Hit> GetHits() const { return m_hits; }
    cadcam::qdTPoint3d<float> GetSurfaceNormal(const Hit& hit, double y, bool isUpper) const;

private:
    static constexpr std::size_t kNoHit = -1;

    /// What is scanned for one step: which parts of it, and where.
    struct Part
    {
        const qdvSolidSweep* step;
        std::uint32_t parts;
        const qdvSolidSweep* next;
        Range<double> rows{};
        RowStretches stretches{};

        Scan AddTo(Scan scan) const
        {
            scan.parts = parts;
            scan.next = next;
            return scan;
        }
    };

    void AddPart(const Scan& scan, const qdvSolidSweep& step, std::uint32_t parts, const qdvSolidSweep* next);
    void SetTaken(std::int32_t index, const Range<float>* gaps);
    bool Join(const qdvSolidSweep& step, std::size_t first);
    void UniteApart();

    const qdvConvexSolid& m_solid;
    const GridColumns& m_columns;

    // Members, so that their memory is allocated once.
    std::vector<qdvSolidSweep> m_steps;
    std::vector<Part> m_parts;
    std::vector<qdvSolidSweep::Hit> m_stepHits; ///< of the present row, as all the others
    std::vector<Hit> m_hits;
    std::vector<std::size_t> m_open;   ///< by column: the last hit there, or `kNoHit`
    std::vector<Range<float>> m_taken; ///< by column: the interval of that hit, or a gap in the nail
};
} // namespace Verifier::SI
