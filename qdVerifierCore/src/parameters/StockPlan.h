#pragma once

#include "qdVerifierCore/src/workpiece/StockForm.h"

#include <type_traits>

namespace Verifier
{
/// What the host wants of its stocks. The present one keeps its form when it is made anew, but for what the host has
/// set since it came. Ways back within a simulation change nothing here.
class StockPlan
{
public:
    const StockForm& GetNext() const { return m_next; }       ///< for the next stock that the host sets
    const StockForm& GetPresent() const { return m_present; } ///< for the present one, when it is made anew

    /// Sets one of the values for both.
    template <class T>
    void Set(T StockForm::*value, const std::type_identity_t<T>& wanted)
    {
        m_next.*value = m_present.*value = wanted;
    }

    void OnNewStock(const StockForm& form) { m_present = form; }

private:
    StockForm m_next;
    StockForm m_present;
};
} // namespace Verifier
