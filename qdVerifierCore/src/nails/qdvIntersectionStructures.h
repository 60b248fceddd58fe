#pragma once

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <memory>
#include <string>
#include <vector>

namespace Verifier
{
/// The scratch data of a cut, of whatever kind.
class qdvCutScratch
{
public:
    virtual ~qdvCutScratch() = default;

    /// Pending work is finished first.
    virtual void PrepareForDivisionCount(std::int32_t count) = 0;

    // Finish what is pending, in one slice or in all, and return whether the stock changed.
    virtual bool Flush(const qdvFieldInterleaving& slice) = 0;
    virtual bool Flush() = 0;

    virtual void Reset() = 0;
};

/// One structure for every slice that a thread works on. `T` is the structure of one slice; it has `bool Flush()` and
/// `void Reset()`.
template <class T>
class qdvIntersectionStructures : public qdvCutScratch
{
public:
    /// The structure of the undivided grid is kept when slices come and go.
    void PrepareForDivisionCount(std::int32_t count) override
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
                m_single = Create({});
            m_active = {m_single};
            return;
        }
        if (static_cast<std::int32_t>(m_slices.size()) != count)
        {
            m_slices.clear();
            for (std::int32_t i = 0; i < count; ++i)
                m_slices.push_back(Create({count, i}));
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

    bool Flush(const qdvFieldInterleaving& slice) override { return GetStructures(slice).Flush(); }

    bool Flush() override
    {
        bool changed = false;
        for (const auto& structures : m_active)
            changed |= structures->Flush();
        return changed;
    }

    void Reset() override
    {
        for (const auto& structures : m_slices)
            structures->Reset();
        if (m_single)
            m_single->Reset();
    }

protected:
    explicit qdvIntersectionStructures(std::string sliceClass) : m_sliceClass(std::move(sliceClass)) {}
    qdvIntersectionStructures(const qdvIntersectionStructures&) = delete;
    qdvIntersectionStructures& operator=(const qdvIntersectionStructures&) = delete;

    virtual std::shared_ptr<T> Create(const qdvFieldInterleaving& slice) = 0;

    const std::vector<std::shared_ptr<T>>& GetActive() const { return m_active; }

private:
    [[noreturn]] void Throw(const char* text) const
    {
        misc::ThrowException(
            ("Verifier::qdvIntersectionStructures<class Verifier::" + m_sliceClass + ">::" + text).c_str());
    }

    std::string m_sliceClass; ///< for error texts
    std::int32_t m_divisionCount = 0;
    std::shared_ptr<T> m_single;
    std::vector<std::shared_ptr<T>> m_slices;
    std::vector<std::shared_ptr<T>> m_active; ///< those of the current count
};
} // namespace Verifier
