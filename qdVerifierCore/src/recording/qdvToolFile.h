#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <vector>

namespace Verifier
{
/// Keeps the tools of a recording beside its log, so that another replay can have them in place of its own.
class qdvToolFile
{
public:
    using Tools = std::vector<VerifierUtil::qdSetToolParameters>;

    explicit qdvToolFile(misc::qdstring name) : m_name(std::move(name)) {}

    Tools Load() const; ///< none when there is no file
    void Save(const Tools& tools) const;

    /// Adds tools, which take the place of those with the same number.
    void Update(const Tools& tools) const;

private:
    misc::qdstring m_name;
};
} // namespace Verifier
