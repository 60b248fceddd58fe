#pragma once

#include "qdVerifierCore/src/refine/PlanRefinement.h"

#include <functional>
#include <span>

namespace Verifier
{
/// The regions that an engine refines in one step. Only one group in the whole process works at a time, since each uses
/// all processors and much memory. Groups with a lower step come first, and then those that have waited longest.
class RefineGroup
{
public:
    /// Returns how much memory a region needs with its factor, in bytes.
    using MemoryEstimate = std::function<float(const RefineRegion&)>;

    /// Joins the queue, until it is destroyed. The regions must stay valid meanwhile.
    RefineGroup(std::span<RefineRegion> regions, MemoryEstimate estimateMemory);
    ~RefineGroup();
    RefineGroup& operator=(RefineGroup&&) = delete;

    /// Waits for the group's turn and calls `work`, which does a part of the work. Before the first part, the factors
    /// of all groups in this step that haven't begun are lowered until they fit into memory; maybe down to 1, which
    /// means that nothing is refined.
    ///
    /// Between two calls the group keeps its turn for a moment only. So no other group is blocked while this one waits
    /// for its host. Throws `qdAbortedOperationException` if the work isn't wanted any more.
    void Run(const std::function<bool()>& isWanted, const std::function<void()>& work);

private:
    struct Line;

    static Line& GetLine();
    bool IsNext(const Line& line) const;
    void FitIntoMemory(const Line& line);

    std::span<RefineRegion> m_regions;
    MemoryEstimate m_estimateMemory;
    std::int32_t m_step;
    bool m_isWaiting = false;
    bool m_hasBegun = false;
};
} // namespace Verifier
