#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBIBoostArchive.h"

#include <any>
#include <map>
#include <optional>
#include <unordered_map>

namespace VerifierUtil
{
class StaticSimulationData;
}

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier
{
class SimulationEvent;
struct qdvTimeTrackedParameters;

/// Damaged data, as the host is told of it.
[[noreturn]] void ThrowUnknownFormat();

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
        LoadOwned(object);
        if (!object)
            return {};
        const auto known = m_owners.find(object);
        if (known == m_owners.end())
        {
            Handle handle(object);
            m_owners.emplace(object, handle);
            return handle;
        }
        const Handle* const handle = std::any_cast<Handle>(&known->second);
        if (!handle)
            ThrowUnknownFormat();
        return *handle;
    }

    /// The same for an object with a single owner.
    template <class T>
    std::unique_ptr<T> LoadUnique()
    {
        T* object = nullptr;
        LoadOwned(object);
        if (object && !m_owners.emplace(object, std::any()).second)
            ThrowUnknownFormat();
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
    std::unordered_map<const void*, std::any> m_owners; ///< by object, alive as long as the archive
};
} // namespace Verifier
