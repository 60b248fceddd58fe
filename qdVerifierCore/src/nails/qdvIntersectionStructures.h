#pragma once

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <memory>
#include <string>
#include <vector>

namespace Verifier
{
/// The scratch data of cuts: one structure for every slice that a thread works on. `T` is the structure of one slice;
/// it has `bool Flush()` and `void Reset()`.
template <class T>
class qdvIntersectionStructures
{
public:
    explicit qdvIntersectionStructures(const char* sliceClass) : m_sliceClass(sliceClass) {}
    qdvIntersectionStructures(const qdvIntersectionStructures&) = delete;
    qdvIntersectionStructures& operator=(const qdvIntersectionStructures&) = delete;

    /// Pending work is finished first. The structure of the undivided grid is kept when slices come and go.
    void PrepareForDivisionCount(std::int32_t count)
    {
        if (count == m_divisionCount)
            return;
        Flush();
        m_divisionCount = count;
        if (count < 1)
            Throw("PrepareForDivisionCount: Unreachable code.");
        if (count == 1)
        {
            if (!m_single)
                m_single = std::make_shared<T>();
            m_active = {m_single};
            return;
        }
        if (static_cast<std::int32_t>(m_slices.size()) != count)
        {
            m_slices.clear();
            for (std::int32_t i = 0; i < count; ++i)
                m_slices.push_back(std::make_shared<T>());
        }
        m_active = m_slices;
    }

    std::int32_t GetDivisionCount() const { return m_divisionCount; } ///< 0 before the first preparation

    /// The structure of a slice, for the length of one move.
    T& GetStructures(const qdvFieldInterleaving& slice) const
    {
        if (slice.GetDivisionCount() != m_divisionCount)
            Throw("GetStructures: Interleaving division-count mismatch.");
        return *m_active[slice.GetDivisionNumber()];
    }

    // Finish what is pending, in one slice or in all, and return whether the stock changed.
    bool Flush(const qdvFieldInterleaving& slice) { return GetStructures(slice).Flush(); }

    bool Flush()
    {
        bool changed = false;
        for (const auto& structures : m_active)
            changed |= structures->Flush();
        return changed;
    }

    void Reset()
    {
        for (const auto& structures : m_slices)
            structures->Reset();
        if (m_single)
            m_single->Reset();
    }

protected:
    const std::vector<std::shared_ptr<T>>& GetActive() const { return m_active; }

private:
    [[noreturn]] void Throw(const char* text) const
    {
        misc::ThrowException(
            (std::string("Verifier::qdvIntersectionStructures<class Verifier::") + m_sliceClass + ">::" + text)
                .c_str());
    }

    const char* m_sliceClass; ///< for error texts
    std::int32_t m_divisionCount = 0;
    std::shared_ptr<T> m_single;
    std::vector<std::shared_ptr<T>> m_slices;
    std::vector<std::shared_ptr<T>> m_active; ///< those of the current count
};
} // namespace Verifier
