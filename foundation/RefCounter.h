#pragma once

#include <atomic>
#include <cstdint>

namespace Verifier::lang
{
/// The base of objects that count their own holders, each a `boost::intrusive_ptr`; the last one deletes the object.
class RefCounter
{
public:
    RefCounter& operator=(RefCounter&&) = delete;
    virtual ~RefCounter() = default;

    std::uint32_t GetRefCount() const { return m_count.load(std::memory_order_relaxed); }

protected:
    RefCounter() = default;

private:
    friend void intrusive_ptr_add_ref(const RefCounter* object)
    {
        object->m_count.fetch_add(1, std::memory_order_relaxed);
    }
    friend void intrusive_ptr_release(const RefCounter* object)
    {
        if (object->m_count.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete object;
    }

    mutable std::atomic<std::uint32_t> m_count{0};
};
} // namespace Verifier::lang
