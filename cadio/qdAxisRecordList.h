#pragma once

#include "cadio/qdTPMoveInfo.h"
#include "foundation/memory/qdMemoryPool.h"

#include <list>

namespace cadcam
{
/// The records of one toolpath, for many thousand moves: the nodes come from a pool, the values from the heap of the
/// thread that appends them.
class qdAxisRecordList
{
public:
    qdAxisRecordList();
    qdAxisRecordList& operator=(qdAxisRecordList&&) = delete;

    /// Throws `qdcadcamError::InvalidNumberOfAxes` when the first record has another number of axes.
    void Append(const qdAxisRecord& record);

    const std::pmr::list<qdAxisRecord>& GetRecords() const { return m_records; }

private:
    qdMemoryPool m_pool; // outlives the records
    std::pmr::list<qdAxisRecord> m_records;
};
} // namespace cadcam
