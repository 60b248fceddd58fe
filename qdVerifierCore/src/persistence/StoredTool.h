/*
 * Declares the stored form of a tool, which is made from a qdvTool for writing and turned into a
 * new one by Restore after reading.
 */
#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "tools/Declarations.h"

#include <boost/serialization/version.hpp>

namespace Verifier
{
/// What is kept of a tool; the rest is computed anew.
struct StoredTool
{
    StoredTool() = default;
    explicit StoredTool(const qdvTool& tool);

    misc::qdAutoPointer<qdvTool> Restore() const;

    misc::qdAutoPointer<const cadcam::qdTool> hostTool;
    std::int32_t index = 0;
    std::int32_t customId = 0;
};
} // namespace Verifier

// A change of layout needs a higher number here and a branch in the reading function, which tells
// layouts apart by it.
BOOST_CLASS_VERSION(Verifier::StoredTool, 6)

namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::StoredTool& tool, unsigned int version);
void serialize(misc::qdBIBoostArchive& archive, Verifier::StoredTool& tool, unsigned int version);
} // namespace boost::serialization
