/*
 * Visitor interfaces with one pure virtual Visit per stock model, so a visitor lacking either
 * can't be instantiated.
 */
#pragma once

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvFieldWorkpiece;

/// Tells the models of the stock apart.
class qdvWorkpieceVisitor
{
public:
    virtual void Visit(qdvExtFieldWorkpiece& workpiece) = 0;
    virtual void Visit(qdvFieldWorkpiece& workpiece) = 0;

protected:
    // Protected, so that nobody deletes a visitor through this interface.
    ~qdvWorkpieceVisitor() = default;
};

class qdvWorkpieceConstVisitor
{
public:
    virtual void Visit(const qdvExtFieldWorkpiece& workpiece) = 0;
    virtual void Visit(const qdvFieldWorkpiece& workpiece) = 0;

protected:
    ~qdvWorkpieceConstVisitor() = default;
};
} // namespace Verifier
