#include "qdVerifierCore/SolidIntersection/src/StepChain.h"

#include "foundation/AtEnd.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace Verifier::SI
{
namespace
{
constexpr Range<float> kNothing{3e38f, -3e38f};

template <class T>
void Widen(Range<T>& range, const Range<T>& other)
{
    range = {std::min(range.first, other.first), std::max(range.last, other.last)};
}
} // namespace

void StepChain::Hit::Unite(const Hit& other)
{
    if (other.low < low)
    {
        low = other.low;
        lowEnd = other.lowEnd;
    }
    if (other.high > high)
    {
        high = other.high;
        highEnd = other.highEnd;
    }
}

Range<double> StepChain::Begin(const Scan& scan, bool isStartCut, bool isEndLeft)
{
    m_open.resize(m_columns.GetCount(), kNoHit);
    m_taken.resize(m_columns.GetCount(), kNothing);
    m_parts.clear();
    const auto addStep = [&](std::size_t i)
    {
        const qdvSolidSweep& step = m_steps[i];
        const bool goesOn = i == 0 ? isStartCut : step->GetAxis() == m_steps[i - 1]->GetAxis();
        const bool isLast = i + 1 == m_steps.size();
        const bool isContinued = !isLast && step->GetAxis() == m_steps[i + 1]->GetAxis();
        const bool isTurnNext = !isLast && m_steps[i + 1]->IsTurning() && !m_solid.IsBallMill();
        const bool needsEnd = !isContinued && !(isLast && isEndLeft);
        AddPart(scan, step,
            qdvSolidSweep::Middle | (needsEnd ? qdvSolidSweep::End : 0u) | (goesOn ? 0u : qdvSolidSweep::Start),
            isTurnNext ? &m_steps[i + 1] : nullptr);
    };
    // The last step comes first, then every second one of the rest, and so on: a step between two others finds nearly
    // everything removed, and its nails can be skipped.
    const std::size_t last = m_steps.size() - 1;
    const std::size_t all = std::bit_ceil(last);
    addStep(last);
    for (std::size_t distance = all; distance > 0; distance /= 2)
        for (std::size_t i = distance % all; i < last; i += 2 * distance)
            addStep(i);
    for (std::size_t i = 0; i < last; ++i)
        if (m_steps[i]->GetAxis() == m_steps[i + 1]->GetAxis()) // the next step removes most of what is left there
            AddPart(scan, m_steps[i], qdvSolidSweep::End, &m_steps[i + 1]);

    Range<double> rows{qdvNailInterval::kFar, -qdvNailInterval::kFar};
    for (const Part& part : m_parts)
        Widen(rows, part.rows);
    return rows;
}

void StepChain::AddPart(const Scan& scan, const qdvSolidSweep& step, std::uint32_t parts, const qdvSolidSweep* next)
{
    parts = step.GetOwnParts(parts);
    if (parts == 0)
        return;
    Part& part = m_parts.emplace_back(&step, parts, next);
    part.rows = step->GetRows(part.AddTo(scan));
}

void StepChain::FindStretches(const RowStretches& rows, const Scan& scan)
{
    for (Part& part : m_parts)
    {
        const bool isReached = rows.rows[0] <= part.rows.last && rows.rows[rows.count - 1] >= part.rows.first;
        part.stretches.count = isReached ? rows.count : 0;
        part.stretches.rows = rows.rows;
        if (isReached)
            part.step->GetScanner().FindStretches(part.AddTo(scan), part.stretches);
    }
}

void StepChain::ScanRow(std::int32_t index, double y, Scan scan)
{
    SetTaken(index, std::exchange(scan.taken, m_taken.data()));
    if (scan.alike.first >= 0) // steps may pass only some of the columns that this one stands for
        m_taken[scan.alike.first] = kNothing;

    m_hits.clear();
    const misc::AtEnd close(
        [this]
        {
            for (const Hit& hit : m_hits)
                m_open[hit.column] = kNoHit;
        });
    m_stepHits.clear();
    bool areApart = false;
    for (const Part& part : m_parts)
    {
        const auto stretch = part.stretches.Get(index);
        if (index >= part.stretches.count || stretch.first > stretch.last || y < part.rows.first || y > part.rows.last)
            continue;
        const std::size_t first = m_stepHits.size();
        (*part.step)->ScanRow(y, stretch, m_columns, part.AddTo(scan), m_stepHits);
        areApart |= Join(*part.step, first);
    }
    if (areApart)
        UniteApart();
}

/// Prepares `m_taken` for a row: nothing is removed yet, but gaps in the nails count as if it were.
void StepChain::SetTaken(std::int32_t index, const Range<float>* gaps)
{
    Range<double> places{qdvNailInterval::kFar, -qdvNailInterval::kFar};
    for (const Part& part : m_parts)
        if (const auto stretch = part.stretches.Get(index);
            index < part.stretches.count && stretch.first <= stretch.last)
            Widen<double>(places, stretch);
    const auto [first, last] = m_columns.Find(places);
    if (first > last)
        return;
    if (gaps)
        std::copy(gaps + first, gaps + last + 1, m_taken.begin() + first);
    else
        std::fill(m_taken.begin() + first, m_taken.begin() + last + 1, kNothing);
}

/// Adds the hits of a step, from the first one on, to those of the steps before. Hits of successive steps on a nail
/// mostly overlap and become one. Returns whether some don't.
bool StepChain::Join(const qdvSolidSweep& step, std::size_t first)
{
    bool areApart = false;
    for (std::size_t i = first; i < m_stepHits.size(); ++i)
    {
        const qdvSolidSweep::Hit& found = m_stepHits[i];
        std::size_t& open = m_open[found.column];
        const Hit hit{found.column, found.followers, found.lowest, found.highest, {&step, i}, {&step, i}, open};
        Range<float>& taken = m_taken[hit.column];
        const bool isApart = hit.low > taken.last || hit.high < taken.first;
        if (isApart)
            taken = kNothing;
        Widen(taken, {hit.low, hit.high});
        if (!isApart && open != kNoHit)
        {
            m_hits[open].Unite(hit);
            continue;
        }
        areApart |= open != kNoHit;
        m_hits.push_back(hit);
        open = m_hits.size() - 1;
    }
    return areApart;
}

/// Unites hits of the same nail that overlap after all. Each is compared with all earlier ones: the result must not
/// depend on hits that are skipped in other slices, or it would change with the number of threads.
void StepChain::UniteApart()
{
    for (Hit& hit : m_hits)
        for (std::size_t i = hit.earlier; i != kNoHit; i = m_hits[i].earlier)
        {
            Hit& other = m_hits[i];
            if (other.low > hit.high || other.high < hit.low)
                continue;
            hit.Unite(other);
            other.low = kFarthest; // marks it as empty
        }
}

cadcam::qdTPoint3d<float> StepChain::GetSurfaceNormal(const Hit& hit, double y, bool isUpper) const
{
    const auto& [step, index] = isUpper ? hit.highEnd : hit.lowEnd;
    return step->GetSurfaceNormal(m_stepHits[index], m_columns.GetPlace(hit.column), y, isUpper);
}
} // namespace Verifier::SI
