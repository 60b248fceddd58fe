/*
 * Declares a writer whose one public method, Write, makes a private object for the version and
 * returns its bytes. The object is its own visitor for sections and fits. Put passes each value to
 * a PutOne overload: those for single types depend on the version, and the general template leaves
 * the rest to ToBytes.
 */
#pragma once

#include "cadio/toolpath/qdTPToolpath.h"
#include "tests/cadio/RecordTesting.h"

#include <iterator>

namespace cadcam
{
/// Writes toolpaths of three-axis moves as programs of that version did, from 7 on.
class ToolpathWriter : private qdTPSectionVisitor, private qdTPSFitVisitor
{
public:
    static std::string Write(const qdTPToolpath& toolpath, std::uint32_t version);

private:
    explicit ToolpathWriter(std::uint32_t version) : m_version(version) {}

    void WritePasses(const qdTPToolpath& toolpath);
    void WriteMarkers(const qdTPToolpath& toolpath);
    void WriteMoveAttributes(const qdTPToolpath& toolpath);

    void Visit(const qdTPContour& contour) override;
    void Visit(const qdTPLink& link) override;
    void WriteFits(const qdTPSection& section);
    void WriteAttributes(const qdTPSection& section);

    void Visit(const qdTPPolyLineFit& fit) override;
    void Visit(const qdTPHelixFit& fit) override;
    void WriteMoves(const qdTPSectionFit& fit);

    // The fold goes from left to right, so the arguments stand in the record in the order of the
    // call.
    template <class... Values>
    void Put(const Values&... values)
    {
        (PutOne(values), ...);
    }
    template <class Value>
    void PutOne(const Value& value)
    {
        m_bytes += ToBytes(value);
    }
    template <class Value>
    void PutOne(const std::optional<Value>& value)
    {
        // The flag is written even for an empty value. The value itself goes through Put again, so
        // that its version-dependent overload is found.
        Put(value.has_value());
        if (value)
            Put(*value);
    }
    void PutOne(const qdTPSectionFit::MovePointer& move);
    void PutOne(const qdMoveLatePairValue& value);
    void PutOne(const qdMoveFourFlagsValue& value);
    void PutOne(const qdMoveFlagSetValue& value);
    void PutOne(const qdTPMoveAttributes& attributes);

    // Walks the whole range, as its iterators may not be random-access. Counts of 64 bits are
    // written without this method.
    template <class Container>
    void PutCount(const Container& container)
    {
        Put(static_cast<std::uint32_t>(std::distance(container.begin(), container.end())));
    }

    std::uint32_t m_version;
    std::string m_bytes;
};
} // namespace cadcam
