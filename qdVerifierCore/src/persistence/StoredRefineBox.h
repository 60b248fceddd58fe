/*
 * Gives a refine box its file layout: a space object made of two corner objects, then the factor
 * and the tag. The wrappers live only during the call and refer to the box's own arrays, so
 * loading writes straight into the box.
 */
#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// The two corners of a box, each an object of its own.
struct StoredCorner
{
    auto GetFields() { return std::tie(coordinates[0], coordinates[1], coordinates[2]); }

    float (&coordinates)[3];
};

struct StoredRefineSpace
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        StoredCorner minimum{box.minimum};
        StoredCorner maximum{box.maximum};
        SerializeAll(archive, minimum, maximum);
    }

    VerifierUtil::RefineBox& box;
};
} // namespace Verifier

namespace boost::serialization
{
template <class Archive>
void serialize(Archive& archive, VerifierUtil::RefineBox& box, unsigned int)
{
    Verifier::StoredRefineSpace space{box};
    Verifier::SerializeAll(archive, space, box.factor, box.tag);
}
} // namespace boost::serialization
