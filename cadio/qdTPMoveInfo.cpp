/*
 * Gives `values` the heap first, then copies by assignment.
 */
#include "cadio/qdTPMoveInfo.h"

namespace cadcam
{
qdTPMoveInfo::qdTPMoveInfo(const qdTPMoveInfo& other, const misc::qdAutoPointer<misc::qdMemoryHeap>& heap)
    : values(heap)
{
    *this = other;
}
} // namespace cadcam
