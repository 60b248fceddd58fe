#pragma once

#include <type_traits>

namespace misc
{
/// Tells the kinds of a family of classes apart: each object calls the operation for its own kind.
template <class... Kinds>
class Visitor;

template <class Kind>
class Visitor<Kind>
{
public:
    virtual ~Visitor() = default;
    virtual void Visit(Kind& object) = 0;
};

template <class Kind, class... Others>
class Visitor<Kind, Others...> : public Visitor<Others...>
{
public:
    using Visitor<Others...>::Visit;
    virtual void Visit(Kind& object) = 0;
};

/// Hands each object to a function, with its own type.
template <class Function, class Family, class... Kinds>
class FunctionVisitor : public Family
{
public:
    explicit FunctionVisitor(const Function& function) : m_function(function) {}

protected:
    const Function& m_function;
};

template <class Function, class Family, class Kind, class... Others>
class FunctionVisitor<Function, Family, Kind, Others...> : public FunctionVisitor<Function, Family, Others...>
{
public:
    using FunctionVisitor<Function, Family, Others...>::FunctionVisitor;
    void Visit(Kind& object) final { this->m_function(object); }
};

/// Calls the one of the functions that fits the kind of the object best and returns what it returns. A function for a
/// base class serves all kinds that have none of their own:
///
///     const bool isBox = misc::Visit(
///         stock, &qdvInitStockGeometry::Accept, [](const qdvInitStockCube&) { return true; },
///         [](const qdvInitStockGeometry&) { return false; });
template <class Object, class Kind, class... Others, class... Functions>
auto Visit(const Object& object, void (Object::*accept)(Visitor<Kind, Others...>&) const, const Functions&... functions)
{
    struct Overloads : Functions...
    {
        using Functions::operator()...;
    };
    const Overloads overloads{functions...};
    const auto visit = [&](const auto& function)
    {
        FunctionVisitor<std::decay_t<decltype(function)>, Visitor<Kind, Others...>, Kind, Others...> visitor(function);
        (object.*accept)(visitor);
    };
    using Result = std::invoke_result_t<const Overloads&, Kind&>;
    if constexpr (std::is_void_v<Result>)
        visit(overloads);
    else
    {
        Result result{};
        visit([&](auto& own) { result = overloads(own); });
        return result;
    }
}
} // namespace misc
