#pragma once

#include "foundation/qdAutoPointer.h"

#include <iterator>
#include <list>

namespace cadcam
{
class qdCNCMove;

/// Walks from move to move through all that a container holds. Stays valid while others are added.
template <class Child>
class qdMovePosition
{
public:
    using Children = std::list<misc::qdAutoPointer<Child>>;
    using ChildPosition = typename Children::const_iterator;
    using InnerPosition = typename Child::Position;

    using iterator_category = std::forward_iterator_tag;
    using difference_type = std::ptrdiff_t;
    using value_type = misc::qdAutoPointer<qdCNCMove>;
    using pointer = const value_type*;
    using reference = const value_type&;

    qdMovePosition() = default;

    /// The first move of the child, or of one behind it when it has none.
    qdMovePosition(const Children& children, ChildPosition child) : m_child(child), m_end(children.end()) { Enter(); }
    qdMovePosition(const Children& children, ChildPosition child, InnerPosition inner)
        : m_child(child), m_end(children.end()), m_inner(inner)
    {
    }

    reference operator*() const { return *m_inner; }
    pointer operator->() const { return &*m_inner; }

    qdMovePosition& operator++()
    {
        if (++m_inner == (*m_child)->end())
        {
            ++m_child;
            Enter();
        }
        return *this;
    }
    qdMovePosition operator++(int)
    {
        const qdMovePosition before = *this;
        ++*this;
        return before;
    }

    bool operator==(const qdMovePosition&) const = default;

    ChildPosition GetChild() const { return m_child; }
    InnerPosition GetInner() const { return m_inner; }

private:
    void Enter()
    {
        while (m_child != m_end && (*m_child)->begin() == (*m_child)->end())
            ++m_child;
        m_inner = m_child == m_end ? InnerPosition() : (*m_child)->begin();
    }

    ChildPosition m_child;
    ChildPosition m_end;
    InnerPosition m_inner;
};

/// A row of containers that is also one row of moves. Copies share the containers. Moves bring the containers that they
/// need: a `NewChild`.
template <class Child, class NewChild = Child>
class qdMovesAccessor
{
public:
    using Children = std::list<misc::qdAutoPointer<Child>>;
    using MovePointer = misc::qdAutoPointer<qdCNCMove>;
    using Position = qdMovePosition<Child>;

    virtual ~qdMovesAccessor() = default;

    const Children& GetChildren() const { return m_children; }
    void AddChild(const misc::qdAutoPointer<Child>& child) { m_children.push_back(child); }

    Position begin() const { return {m_children, m_children.begin()}; }
    Position end() const { return {m_children, m_children.end()}; }

    /// Inserts before the position, into the container that it lies in. At the end that is the last one.
    Position InsertMove(const Position& position, const MovePointer& move)
    {
        PrepareInsertion();
        const bool isAtEnd = position == end();
        const auto child = isAtEnd ? std::prev(m_children.end()) : position.GetChild();
        const auto inner = isAtEnd ? (*child)->end() : position.GetInner();
        return {m_children, child, (*child)->InsertMove(inner, move)};
    }
    void AddMoveAtBeginning(const MovePointer& move) { InsertMove(begin(), move); }
    void AddMoveAtEnd(const MovePointer& move) { InsertMove(end(), move); }

protected:
    qdMovesAccessor() = default;
    qdMovesAccessor(const qdMovesAccessor&) = default;
    qdMovesAccessor& operator=(const qdMovesAccessor&) = default;

    /// Sees to it that a move can be added at the end.
    virtual void PrepareInsertion()
    {
        if (m_children.empty())
            AddChild(misc::MakeAutoPointer<NewChild>());
    }

private:
    Children m_children;
};
} // namespace cadcam
