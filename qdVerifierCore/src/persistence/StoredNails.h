#pragma once

#include "qdVerifierCore/src/nails/qdvSurfaceElement.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"

#include <string>

namespace Verifier
{
/// Writes nail points as they follow each other in a file, in large pieces.
class NailPointWriter
{
public:
    explicit NailPointWriter(misc::qdBOBoostArchive& archive) : m_archive(archive) {}

    template <class T>
    void Write(T value)
    {
        m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        if (m_bytes.size() >= kPieceSize)
            Flush();
    }

    /// Chunks aren't kept: they are found anew.
    void WritePoint(const qdvSurfaceElement& point);

    void Flush(); ///< to be called at the end

private:
    static constexpr std::size_t kPieceSize = 1 << 16;

    misc::qdBOBoostArchive& m_archive;
    std::string m_bytes;
};

/// The present version of nails in files.
inline constexpr unsigned int kNailVersion = 13;

/// Throws for a point that no stock can have. Points have this form since version 3.
qdvSurfaceElement ReadNailPoint(misc::qdBIBoostArchive& archive, unsigned int version = kNailVersion);

/// What versions before 12 say of a surface that stands by itself, after its normal.
void ReadOldVertexData(misc::qdBIBoostArchive& archive, unsigned int version, qdvVertexData& data);
} // namespace Verifier
