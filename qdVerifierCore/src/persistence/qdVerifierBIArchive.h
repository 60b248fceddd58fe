#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"
#include "foundation/streams/qdBIBoostArchive.h"
#include "meshes/Declarations.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <any>
#include <map>
#include <optional>
#include <vector>

namespace Verifier
{
/// Damaged data, as the host is told of it.
[[noreturn]] inline void ThrowUnknownFormat()
{
    throw qdmiscException(qdmiscError::UnknownFormat);
}

/// Throws the same unless the condition holds. State what makes loaded data sound: then not-a-number fails too.
inline void CheckStored(bool isSound)
{
    if (!isSound)
        ThrowUnknownFormat();
}

/// Reads what `qdVerifierBOArchive` writes.
class qdVerifierBIArchive : public misc::qdBIBoostArchive
{
public:
    using qdBIBoostArchive::qdBIBoostArchive;

    /// Loads a pointer into a handle. Handles that shared an object when they were saved share it again.
    template <class Handle>
    Handle LoadShared()
    {
        using Object = std::remove_const_t<typename Handle::element_type>;
        Object* object = nullptr;
        const std::size_t number = GetObjectCount();
        LoadOwned(object);
        if (!object)
            return {};
        if (GetObjectCount() > number)
        {
            Handle handle(object);
            m_owners.resize(GetObjectCount());
            m_owners[number] = handle;
            return handle;
        }
        const Handle* const handle =
            GetKnownObject() < m_owners.size() ? std::any_cast<Handle>(&m_owners[GetKnownObject()]) : nullptr;
        CheckStored(handle != nullptr);
        return *handle;
    }

    /// The same for an object with a single owner.
    template <class T>
    std::unique_ptr<T> LoadUnique()
    {
        T* object = nullptr;
        const std::size_t number = GetObjectCount();
        LoadOwned(object);
        CheckStored(!object || GetObjectCount() != number);
        return std::unique_ptr<T>(object);
    }

    const VerifierUtil::StaticSimulationData* staticData = nullptr; ///< the host's; has the meshes that were left out

    /// Hold for moves of files that don't tell with which parameters they were simulated.
    const qdvTimeTrackedParameters* presentParameters = nullptr;

    /// What the last stock had with it. Older files have their targets this way.
    misc::qdAutoPointer<cadcam::qdTMesh<float>> stockMesh;

    /// Those that others stand for in files.
    std::map<const SimulationEvent*, misc::qdAutoPointer<SimulationEvent>> hiddenEvents;

    /// The class of nails, once nothing but bytes follows in those of restore points.
    std::optional<std::int16_t> framedNailClass;

private:
    std::vector<std::any> m_owners; ///< of shared objects, by their numbers; they live as long as the archive
};
} // namespace Verifier
