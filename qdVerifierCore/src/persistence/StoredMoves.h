#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

#include <boost/serialization/version.hpp>

/// Moves are stored through pointers, each with its way of any kind.
namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::qdvToolMove& move, unsigned int version);
void serialize(misc::qdBIBoostArchive& archive, Verifier::qdvToolMove& move, unsigned int version);
} // namespace boost::serialization

BOOST_CLASS_VERSION(Verifier::qdvToolMove, 4)
