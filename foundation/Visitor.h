#pragma once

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
} // namespace misc
