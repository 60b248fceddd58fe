/*
 * Defines the attributes that a move can carry and the way to tell them apart. They are held
 * through `qdExtendedMoveAttribute`, whose `AcceptVisitor` leads to the `Visit` overload for the
 * concrete kind. `qdMoveAttributeKind` writes that step once for all of them, so an attribute
 * class consists of its data only.
 */
#pragma once

#include "foundation/Visitor.h"
#include "foundation/qdstring.h"
#include "meshes/qd3dLine.h"

#include <cstdint>
#include <vector>

class qdAdditionalInfoAttribute;
class qdArcAttribute;
class qdChuckJawsStateChangeAttribute;
class qdCustomerMoveAttribute;
class qdKeepPartsAttribute;
class qdShortestPathRotationAttribute;
class qdThreadAttribute;

/// Is told which kind of attribute it has come to.
using qdMoveAttributeVisitor = misc::Visitor<const qdShortestPathRotationAttribute, const qdCustomerMoveAttribute,
    const qdChuckJawsStateChangeAttribute, const qdArcAttribute, const qdThreadAttribute,
    const qdAdditionalInfoAttribute, const qdKeepPartsAttribute>;

/// What a toolpath file tells of some moves only.
class qdExtendedMoveAttribute
{
public:
    // Virtual because attributes are owned and destroyed through pointers to this base.
    virtual ~qdExtendedMoveAttribute() = default;

    virtual void AcceptVisitor(qdMoveAttributeVisitor& visitor) const = 0;
};

/// All kinds of attributes. The files give most of their values no name.
template <class Attribute>
class qdMoveAttributeKind : public qdExtendedMoveAttribute
{
public:
    void AcceptVisitor(qdMoveAttributeVisitor& visitor) const override
    {
        // The cast holds only if a class names itself as the template argument. With another class
        // there, the visitor would be handed an object of the wrong type.
        visitor.Visit(static_cast<const Attribute&>(*this));
    }
};

class qdThreadAttribute : public qdMoveAttributeKind<qdThreadAttribute>
{
public:
    double firstValue = 0;
    double secondValue = 0;
};

class qdArcAttribute : public qdMoveAttributeKind<qdArcAttribute>
{
public:
    cadcam::qdTPoint3d<float> point;
    cadcam::qdTPoint3d<float> vector;
    bool firstFlag = false;
    float firstValue = 0;
    bool secondFlag = false;
    float secondValue = 0;
};

/// Names the parts of the stock that stay when pieces fall off.
class qdKeepPartsAttribute : public qdMoveAttributeKind<qdKeepPartsAttribute>
{
public:
    // Points and lines may both be filled or just one of them, depending on the kind of record
    // that was read.
    std::vector<cadcam::qdTPoint3d<float>> points;
    std::vector<cadcam::qd3dLine<float>> lines;
    misc::qdstring name;
    bool flag = false;
};

class qdChuckJawsStateChangeAttribute : public qdMoveAttributeKind<qdChuckJawsStateChangeAttribute>
{
public:
    // The reader fills either `text` with `secondCode`, or `secondText` with `texts`. A non-empty
    // `text` tells that the first pair holds, and `code` is set in both cases.
    std::uint32_t code = 0;
    misc::qdstring text;
    std::uint32_t secondCode = 0;
    misc::qdstring secondText;
    std::vector<misc::qdstring> texts;
};

class qdAdditionalInfoAttribute : public qdMoveAttributeKind<qdAdditionalInfoAttribute>
{
public:
    std::vector<std::vector<misc::qdstring>> infos;
};

class qdShortestPathRotationAttribute : public qdMoveAttributeKind<qdShortestPathRotationAttribute>
{
public:
    qdShortestPathRotationAttribute() = default;

    /// Leaves out empty names.
    explicit qdShortestPathRotationAttribute(std::vector<misc::qdstring> names) : m_names(std::move(names))
    {
        // Done once here, so the names can't change afterwards except by assigning a whole
        // attribute. The names {"A", "", "B"} become {"A", "B"}, and a list of empty names becomes
        // an empty list.
        std::erase(m_names, misc::qdstring());
    }

    const std::vector<misc::qdstring>& GetNames() const { return m_names; }

private:
    std::vector<misc::qdstring> m_names;
};

/// Tells by being there.
class qdCustomerMoveAttribute : public qdMoveAttributeKind<qdCustomerMoveAttribute>
{
};
