/*
 * Collects axis records in a list whose nodes come from its own pool, while their values use the
 * heap of the appending thread.
 */
#include "cadio/qdAxisRecordList.h"

#include "foundation/memory/qdThreadHeapRegistry.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
namespace
{
constexpr std::size_t kNodeSize = sizeof(qdAxisRecord) + 2 * sizeof(void*); // the record between its two links
constexpr std::size_t kNodesPerBlock = 256;
} // namespace

qdAxisRecordList::qdAxisRecordList() : m_pool(kNodeSize, kNodesPerBlock), m_records(&m_pool) {}

void qdAxisRecordList::Append(const qdAxisRecord& record)
{
    // The first record fixes the number of axes for all later ones. The check comes before the
    // insertion, so a refused record leaves the list unchanged.
    if (!m_records.empty() && m_records.front().GetNumberOfAxes() != record.GetNumberOfAxes())
        throw qdcadcamException(Error::InvalidNumberOfAxes);
    m_records.emplace_back(record, misc::qdThreadHeapRegistry::GetThreadHeap());
}
} // namespace cadcam
