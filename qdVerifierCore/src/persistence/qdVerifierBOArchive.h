#pragma once

#include "foundation/streams/qdBOBoostArchive.h"

namespace VerifierUtil
{
class StaticSimulationData;
}

namespace Verifier
{
/// Writes the states of an engine.
class qdVerifierBOArchive : public misc::qdBOBoostArchive
{
public:
    using qdBOBoostArchive::qdBOBoostArchive;

    const VerifierUtil::StaticSimulationData* staticData = nullptr; ///< the host's; these meshes stay out
    bool savesRestorePoints = false;                                ///< or they stay out, too
};
} // namespace Verifier
