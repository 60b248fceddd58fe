#pragma once

#include "qdVerifierCore/src/refine/PlanRefinement.h"

#include <functional>
#include <span>

namespace Verifier
{
/// Regions of one step that wait to be refined. The groups of all engines in the process take turns, since each uses
/// all processors and whatever memory there is: those of lower steps first, then those that have waited longest.
class RefineGroup
{
public:
    /// How many bytes a region takes with its factor.
    using MemoryEstimate = std::function<float(const RefineRegion&)>;

    /// Stands in line until it is destroyed. The regions must stay where they are.
    RefineGroup(std::span<RefineRegion> regions, MemoryEstimate estimateMemory);
    ~RefineGroup();
    RefineGroup& operator=(RefineGroup&&) = delete;

    /// Does some of the work when it's the group's turn. Before the first one, the factors of all groups of the step
    /// that haven't begun are lowered until they fit into memory; it may be that none is left above 1.
    ///
    /// Others go on between two of these calls only if that takes long. So nobody waits for ever when the group itself
    /// has to wait for its host. Throws `qdAbortedOperationException` when the work isn't wanted any more.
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
