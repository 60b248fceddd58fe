#pragma once

#include "foundation/qdExport.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace misc
{
/// Throws a `misc::qdException` with the text "Accessing QD_NULL pointer".
[[noreturn]] QD_API void ThrowNullAccess();

/// What all handles of one object share.
struct autoPtrData
{
    std::atomic<std::uint32_t> referenceCount{1};
    std::atomic<bool> ownsObject{true};
    void (*destroy)(void*); ///< deletes through the type that was adopted, whatever the handles point at
    void* adopted;
};

/// Shared owning pointer: the object dies with its last handle. Handles of one object may be copied and released
/// on different threads; one handle may not.
template <class T>
class qdAutoPointer
{
public:
    using element_type = T;

    qdAutoPointer() noexcept = default;
    qdAutoPointer(std::nullptr_t) noexcept {}

    /// Adopts the object; when this throws, the object stays the caller's.
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    explicit qdAutoPointer(U* object) : m_block(object ? NewBlock(object) : nullptr), m_object(object)
    {
    }

    qdAutoPointer(const qdAutoPointer& other) noexcept : qdAutoPointer(other, other.m_object) {}

    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    qdAutoPointer(const qdAutoPointer<U>& other) noexcept : qdAutoPointer(other, other.m_object)
    {
    }

    /// Shares the ownership of `owner` but points at `object`, which must live as long; empty when either is null.
    template <class U>
    qdAutoPointer(const qdAutoPointer<U>& owner, T* object) noexcept
        : m_block(object ? owner.m_block : nullptr), m_object(m_block ? object : nullptr)
    {
        if (m_block)
            m_block->referenceCount.fetch_add(1, std::memory_order_relaxed);
    }

    qdAutoPointer(qdAutoPointer&& other) noexcept
        : m_block(std::exchange(other.m_block, nullptr)), m_object(std::exchange(other.m_object, nullptr))
    {
    }

    ~qdAutoPointer() { Release(m_block); }

    /// Takes the new reference before it lets go of the old one: the source may live inside the old object.
    qdAutoPointer& operator=(qdAutoPointer other) noexcept
    {
        Swap(other);
        return *this;
    }

    void Reset() noexcept { qdAutoPointer().Swap(*this); }

    void Swap(qdAutoPointer& other) noexcept
    {
        std::swap(m_block, other.m_block);
        std::swap(m_object, other.m_object);
    }

    T* Get() const noexcept { return m_object; }
    bool IsNull() const noexcept { return !m_block; }
    explicit operator bool() const noexcept { return m_block; }

    T* operator->() const { return &Access(); }
    T& operator*() const { return Access(); }

    /// Leaves the object alive when the last handle goes; whoever takes the result deletes it.
    T* ReleaseOwnership()
    {
        T& object = Access();
        m_block->ownsObject = false;
        return &object;
    }

    std::uint32_t GetRefCount() const noexcept { return m_block ? m_block->referenceCount.load() : 0; }

    /// A handle of its own for a copy of the object; empty for an empty handle.
    qdAutoPointer DeepCopy() const;

    template <class U>
    bool operator==(const qdAutoPointer<U>& other) const noexcept
    {
        return m_object == other.Get();
    }
    bool operator==(std::nullptr_t) const noexcept { return IsNull(); }

private:
    template <class>
    friend class qdAutoPointer;

    T& Access() const
    {
        if (!m_block)
            ThrowNullAccess();
        return *m_object;
    }

    template <class U>
    static autoPtrData* NewBlock(U* object)
    {
        const auto destroy = [](void* adopted) { delete static_cast<U*>(adopted); };
        return new autoPtrData{.destroy = destroy, .adopted = const_cast<std::remove_const_t<U>*>(object)};
    }

    static void Release(autoPtrData* block)
    {
        if (!block || block->referenceCount.fetch_sub(1, std::memory_order_acq_rel) != 1)
            return;
        if (block->ownsObject)
            block->destroy(block->adopted);
        delete block;
    }

    autoPtrData* m_block = nullptr;
    T* m_object = nullptr;
};

template <class T, class... Args>
qdAutoPointer<T> MakeAutoPointer(Args&&... args)
{
    T* const object = new T(std::forward<Args>(args)...);
    try
    {
        return qdAutoPointer<T>(object);
    }
    catch (...)
    {
        delete object;
        throw;
    }
}

template <class T>
qdAutoPointer<T> qdAutoPointer<T>::DeepCopy() const
{
    return m_block ? qdAutoPointer(MakeAutoPointer<std::remove_const_t<T>>(*m_object)) : qdAutoPointer();
}

/// A handle that shares the object as its derived type, or an empty one when it is of another type.
template <class To, class From>
qdAutoPointer<To> DynamicCast(const qdAutoPointer<From>& from) noexcept
{
    To* const object = dynamic_cast<To*>(from.Get());
    return object ? qdAutoPointer<To>(from, object) : qdAutoPointer<To>();
}
} // namespace misc
