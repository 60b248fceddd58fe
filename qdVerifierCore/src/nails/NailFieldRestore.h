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
/// When a nail changes for the first time after a restore point, its old state is saved. So a restore point costs
/// memory and time only for nails that were cut since.
class NailFieldRestore
{
public:
    using Nails = std::vector<qdvNail>;

    NailFieldRestore() : m_steps("Verifier::NailFieldRestore") {}

    bool IsRecording() const { return !m_steps.IsEmpty(); }
    bool HasRestorePoint(std::int64_t time) const { return m_steps.GetTimes().Contains(time); }
    bool HasChangesSinceRestorePoint() const;

    /// Must be called before a nail changes, as long as there are restore points. Several threads may call it for nails
    /// of different rows.
    void Remember(std::size_t index, const qdvNail& nail);

    /// `rowLength` is the number of nails in a row.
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

    /// A restore point, and the old states of the nails that changed until the next point, or until now.
    struct Interval
    {
        std::int64_t time;
        Difference oldNails;
    };

    /// The current restore point and those before it. The pointers are valid until something changes.
    std::vector<std::pair<std::int64_t, const Difference*>> GetHistory();

    /// Throws if the intervals can't be a history, for instance from a damaged file.
    void SetHistory(std::vector<Interval> history, std::size_t nailCount, std::size_t rowLength);

private:
    void CollectChanges();
    void StartRecording(std::size_t nailCount, std::size_t rowLength);
    void Mark(const Difference& nails, bool isRemembered);

    /// Joins the differences of two successive steps. A nail that only the later one has saved didn't change in the
    /// earlier one.
    static Difference Join(Difference earlier, Difference later);

    qdvRestoreSteps<Difference> m_steps;

    // What has changed since the current restore point.
    std::vector<std::uint8_t> m_isRemembered; ///< one byte per nail, as threads write to neighbours at the same time
    std::vector<Difference> m_rows;
    std::size_t m_rowLength = 1;
};
} // namespace Verifier
