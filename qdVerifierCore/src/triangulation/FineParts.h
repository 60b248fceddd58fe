#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvWorkpiece;

/// Parts of a stock that were simulated with a finer grid, for pictures. Each lasts until the stock changes there.
class FineParts
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    struct Part
    {
        AlignedBox box;
        std::int32_t factor;
        misc::qdAutoPointer<qdvExtFieldWorkpiece> stock;
    };

    /// Each lies over those before it.
    const std::vector<Part>& Get() const { return m_parts; }

    /// Lies over what is there in its box.
    void Add(const qdvWorkpiece& whole, const Part& part);

    /// Forgets what no longer belongs to the stock.
    void Update(const qdvWorkpiece& whole);
    void Clear();

    bool HasNews() const { return m_hasNews; }

    /// Whether there are other parts than at the last call.
    bool TakeNews() { return std::exchange(m_hasNews, false); }

private:
    std::vector<Part> m_parts;
    const qdvWorkpiece* m_whole = nullptr; ///< only to compare
    std::uint64_t m_lastChange = 0;        ///< of that stock
    bool m_hasNews = false;
};

/// Empties the box; its sides don't lie on nails.
void RemoveBox(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box);
} // namespace Verifier
