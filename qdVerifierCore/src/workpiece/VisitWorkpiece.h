#pragma once

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"

namespace Verifier
{
/// Calls the function that fits the model of the stock.
template <class FieldFunction, class ExtFieldFunction>
void VisitWorkpiece(qdvWorkpiece& workpiece, const FieldFunction& onField, const ExtFieldFunction& onExtField)
{
    class Dispatcher final : public qdvWorkpieceVisitor
    {
    public:
        Dispatcher(const FieldFunction& onField, const ExtFieldFunction& onExtField)
            : m_onField(onField), m_onExtField(onExtField)
        {
        }
        void Visit(qdvFieldWorkpiece& field) override { m_onField(field); }
        void Visit(qdvExtFieldWorkpiece& extField) override { m_onExtField(extField); }

    private:
        const FieldFunction& m_onField;
        const ExtFieldFunction& m_onExtField;
    };
    Dispatcher dispatcher(onField, onExtField);
    workpiece.Accept(dispatcher);
}
} // namespace Verifier
