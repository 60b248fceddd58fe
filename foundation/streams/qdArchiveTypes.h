#pragma once

#include "foundation/qdstring.h"

#include <boost/serialization/level.hpp>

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
} // namespace misc

BOOST_CLASS_IMPLEMENTATION(misc::qdstring, boost::serialization::primitive_type)
