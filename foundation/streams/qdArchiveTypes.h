#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"
#include "foundation/streams/qdObjectNumbers.h"

#include <boost/serialization/level.hpp>

#include <memory>

namespace misc
{
/// Wraps a 32-bit field that takes 8 bytes in an archive: `archive & misc::AsLong(m_time)`.
template <class T>
struct qdArchivedLong
{
    static_assert(sizeof(T) == 4);
    T& value;
};

template <class T>
const qdArchivedLong<T> AsLong(T& value)
{
    return {value};
}

/// What archives keep besides their data, whether they read or write.
class qdArchiveState
{
public:
    using Progress = std::shared_ptr<SerializationProgress::qdMultiSectionProgressWrapper>;

    /// Reports at most `limit` steps in all to the handler, or nothing when it is null.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler, std::uint64_t limit)
    {
        m_progress = handler ? std::make_shared<Progress::element_type>(handler, limit) : nullptr;
    }
    Progress GetProgress() const { return m_progress; } ///< empty when nobody is told

    /// The geometry reader or writer that the persistence code keeps with the archive.
    bool HasCadcamCodec() const { return m_cadcamCodec != nullptr; }
    const std::shared_ptr<void>& GetCadcamCodec() const { return m_cadcamCodec; }
    void SetCadcamCodec(const std::shared_ptr<void>& codec) { m_cadcamCodec = codec; }

    // For pointers that are stored as bytes: each begins with the number of the class and that of the object.
    std::int16_t GetLastClassId() const { return m_lastClassId; }
    std::uint32_t TakeObjectId() { return m_objectNumbers.Take(); }

protected:
    qdObjectNumbers m_objectNumbers;
    std::int16_t m_lastClassId = -1;

private:
    Progress m_progress;
    std::shared_ptr<void> m_cadcamCodec;
};
} // namespace misc

BOOST_CLASS_IMPLEMENTATION(misc::qdstring, boost::serialization::primitive_type)
