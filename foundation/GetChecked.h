#pragma once

#include <cstddef>
#include <stdexcept>

namespace misc
{
/// An element of a vector that a host asks for by its index. Hosts know the text of the exception.
template <class Vector>
auto& GetChecked(Vector& elements, std::size_t index)
{
    if (index >= elements.size())
        throw std::out_of_range("invalid vector<T> subscript");
    return elements[index];
}
} // namespace misc
