#pragma once

#include "qdVerifierCore/src/turning/qdvToolSection.h"

#include <cstdint>
#include <map>
#include <tuple>

namespace Verifier
{
/// Keeps the sections of the tools at work, which are the same for move after move. One thread uses it.
class qdvToolSectionCache
{
public:
    /// The reference is good until the next call with another tool.
    const qdvToolSection& Get(
        const qdvToolElement& element, const qdvAdditionalToolData& toolData, float offset, double tolerance);

private:
    using Key = std::tuple<std::int32_t, std::int32_t, float>; ///< tool, element, offset

    std::map<Key, qdvToolSection> m_sections;
};
} // namespace Verifier
