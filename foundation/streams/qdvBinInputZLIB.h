#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "foundation/streams/qdBinInputStream.h"

#include <iosfwd>
#include <string>

namespace Verifier
{
/// Reads a file of zlib blocks as if it were one piece.
class QD_API qdvBinInputZLIB : public misc::qdBinInputStream
{
public:
    explicit qdvBinInputZLIB(const misc::qdstring& fileName);
    explicit qdvBinInputZLIB(const misc::qdAutoPointer<std::istream>& stream);

    using qdBinInputStream::Read;

    /// Delivers exactly `size` bytes or throws.
    void Read(void* buffer, std::size_t& size) override;

private:
    void Start();
    bool LoadBlock();

    misc::qdAutoPointer<std::istream> m_stream;
    misc::qdstring m_fileName; ///< empty for a stream of the caller's
    std::string m_block;
    std::size_t m_position = 0;
};
} // namespace Verifier
