#pragma once

#include "tools/qdToolFamilyVisitor.h"

namespace cadcam
{
/// Writes down what it learns about the visited tool. `qdToolKindQuery` is easier to use.
class QD_API qdToolFinder : public qdToolFamilyVisitor
{
public:
    qdToolFinder(qdToolClass& toolClass, bool& isTyped) : m_toolClass(toolClass), m_isTyped(isTyped) {}

    using qdToolFamilyVisitor::Visit;
    void Visit(const qdTool&) override { misc::ThrowException("Unable to visit abstract class"); }

protected:
    void VisitFamily(qdToolClass toolClass, bool isTyped) override
    {
        m_toolClass = toolClass;
        m_isTyped = isTyped;
    }

private:
    qdToolClass& m_toolClass;
    bool& m_isTyped;
};
} // namespace cadcam
