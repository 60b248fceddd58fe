#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <map>
#include <optional>
#include <vector>

namespace Verifier
{
struct StoredBoard;

/// Writes the states of an engine.
class qdVerifierBOArchive : public misc::qdBOBoostArchive
{
public:
    using qdBOBoostArchive::qdBOBoostArchive;

    const VerifierUtil::StaticSimulationData* staticData = nullptr; ///< the host's; these meshes stay out
    bool savesRestorePoints = false;                                ///< or they stay out, too

    /// Whether parts of tools say if they add material. Not every reader knows that, so it is told only when one does.
    bool savesAddedMaterial = false;

    /// As they were saved: archives know objects by their addresses, and later ones name these.
    std::map<const qdvBoard*, std::shared_ptr<const StoredBoard>> boards;
    std::vector<std::shared_ptr<const void>> kept;

    /// What stands for events that files have no class for.
    std::map<const SimulationEvent*, misc::qdAutoPointer<SimulationEvent>> standIns;

    /// The class of nails, once nothing but bytes follows in those of restore points.
    std::optional<std::int16_t> framedNailClass;
};
} // namespace Verifier
