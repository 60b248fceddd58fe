#pragma once

#include "qdVerifierCore/src/history/qdvRestoreSteps.h"
#include "qdVerifierCore/src/nails/qdvNail.h"

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace Verifier
{
/// The restore points of a board's nails.
///
/// Before a nail changes for the first time after a point, its old state is set aside. So a point costs what was cut
/// since, and without points there is nothing to do.
class NailFieldRestore
{
public:
    using Nails = std::vector<qdvNail>;

    NailFieldRestore() : m_steps("Verifier::NailFieldRestore") {}

    bool IsRecording() const { return !m_steps.IsEmpty(); }
    bool HasRestorePoint(std::int64_t time) const { return m_steps.GetTimes().Contains(time); }
    bool HasChangesSinceRestorePoint() const;

    /// To be called before the nail changes, while there are points. Threads may do so for nails of different rows.
    void Remember(std::size_t index, const qdvNail& nail);

    /// Each row has that many nails.
    void CreateRestorePoint(std::int64_t time, std::size_t nailCount, std::size_t rowLength);

    /// Goes back or forward and calls `onChange(index, before)` for every nail that may have changed. Throws before any
    /// change when there is no such point.
    void Restore(
        std::int64_t time, Nails& nails, const std::function<void(std::size_t, const qdvNail& before)>& onChange);

    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints();

    struct OldNail
    {
        std::size_t index;
        qdvNail nail;
    };
    using Difference = std::vector<OldNail>; ///< ascending by index

    /// A point, and what had changed by the next one, or by now.
    struct Interval
    {
        std::int64_t time;
        Difference oldNails;
    };

    /// The current point and those before it. The nails stay here, until something changes.
    std::vector<std::pair<std::int64_t, const Difference*>> GetHistory();

    /// Throws for intervals that no history can have.
    void SetHistory(std::vector<Interval> history, std::size_t nailCount, std::size_t rowLength);

private:
    void CollectChanges();
    void StartRecording(std::size_t nailCount, std::size_t rowLength);
    void Mark(const Difference& nails, bool isRemembered);

    /// What only the later step has set aside was the same before.
    static Difference Join(Difference earlier, Difference later);

    qdvRestoreSteps<Difference> m_steps;

    // Since the current point; what was collected counts as remembered, too.
    std::vector<std::uint8_t> m_isRemembered; ///< by nail; whole bytes, since threads write side by side
    std::vector<Difference> m_rows;
    std::size_t m_rowLength = 1;
};
} // namespace Verifier
