#pragma once

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <iterator>
#include <string>
#include <vector>

namespace Verifier
{
/// Working data of cuts, with one `T` for each slice of the grid, so that threads don't share any. `T` needs `bool
/// Flush()` and `void Reset()`.
template <class T>
class qdvIntersectionStructures
{
public:
    explicit qdvIntersectionStructures(const char* sliceClass) : m_sliceClass(sliceClass) {}
    qdvIntersectionStructures& operator=(qdvIntersectionStructures&&) = delete;

    /// Changes the number of slices, after cutting what is still open. The data for the undivided grid is kept
    /// meanwhile.
    void PrepareForDivisionCount(std::int32_t count)
    {
        if (count == m_divisionCount)
            return;
        Flush();
        if (count < 1)
            Throw("PrepareForDivisionCount: Unreachable code.");
        if (std::vector<T>& all = count == 1 ? m_wholeGrid : m_slices; std::ssize(all) != count)
            all = std::vector<T>(count);
        m_divisionCount = count; // now that memory can't run out any more
    }

    std::int32_t GetDivisionCount() const { return m_divisionCount; } ///< 0 before the first preparation

    /// The data of a slice. The reference is valid during one move.
    T& GetStructures(const qdvFieldInterleaving& slice)
    {
        if (slice.GetDivisionCount() != m_divisionCount)
            Throw("GetStructures: Interleaving division-count mismatch.");
        return GetActive()[slice.GetDivisionNumber()];
    }

    // Cut what was left for the next move, in one slice or in all. They return whether the stock changed.
    bool Flush(const qdvFieldInterleaving& slice) { return GetStructures(slice).Flush(); }

    bool Flush()
    {
        bool changed = false;
        for (T& structures : GetActive())
            changed |= structures.Flush();
        return changed;
    }

    void Reset()
    {
        for (std::vector<T>* const all : {&m_wholeGrid, &m_slices})
            for (T& structures : *all)
                structures.Reset();
    }

protected:
    /// The data of all slices in the present division.
    std::vector<T>& GetActive() { return m_divisionCount == 1 ? m_wholeGrid : m_slices; }

private:
    [[noreturn]] void Throw(const char* text) const
    {
        misc::ThrowException(
            (std::string("Verifier::qdvIntersectionStructures<class Verifier::") + m_sliceClass + ">::" + text)
                .c_str());
    }

    const char* m_sliceClass; ///< for error texts
    std::int32_t m_divisionCount = 0;
    std::vector<T> m_wholeGrid;
    std::vector<T> m_slices;
};
} // namespace Verifier
