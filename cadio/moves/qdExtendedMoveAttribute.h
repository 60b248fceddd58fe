/*
 * Declares the two halves of a double dispatch: code that holds only the base class of an
 * attribute passes a visitor to `AcceptVisitor`, and the overload of `Visit` that is called tells
 * it the concrete kind.
 */
#pragma once

class qdAdditionalInfoAttribute;
class qdArcAttribute;
class qdChuckJawsStateChangeAttribute;
class qdCustomerMoveAttribute;
class qdKeepPartsAttribute;
class qdShortestPathRotationAttribute;
class qdThreadAttribute;

/// Is told which kind of attribute it has come to.
class qdMoveAttributeVisitor
{
public:
    virtual ~qdMoveAttributeVisitor() = default;

    // All overloads are pure, so a visitor can't be created until it handles each kind, including
    // one added later.
    virtual void Visit(const qdShortestPathRotationAttribute& attribute) = 0;
    virtual void Visit(const qdCustomerMoveAttribute& attribute) = 0;
    virtual void Visit(const qdChuckJawsStateChangeAttribute& attribute) = 0;
    virtual void Visit(const qdArcAttribute& attribute) = 0;
    virtual void Visit(const qdThreadAttribute& attribute) = 0;
    virtual void Visit(const qdAdditionalInfoAttribute& attribute) = 0;
    virtual void Visit(const qdKeepPartsAttribute& attribute) = 0;
};

/// What a toolpath file tells of some moves only.
class qdExtendedMoveAttribute
{
public:
    virtual ~qdExtendedMoveAttribute() = default;

    virtual void AcceptVisitor(qdMoveAttributeVisitor& visitor) const = 0;
};
