#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBinIOStream.h"

#include <bzlib.h>

#include <cstdint>
#include <iosfwd>
#include <vector>

namespace pack
{
/// A bzip2 stream inside a standard stream, with the number of uncompressed bytes in 8 bytes in front.
class qdCompressedFile : public misc::qdBinIOStream
{
public:
    explicit qdCompressedFile(const misc::qdAutoPointer<std::istream>& input);
    explicit qdCompressedFile(const misc::qdAutoPointer<std::ostream>& output);
    ~qdCompressedFile() override;
    qdCompressedFile& operator=(qdCompressedFile&&) = delete;

    using qdBinInputStream::Read;

    /// Delivers fewer bytes when it reaches the end of the data; a further read throws.
    void Read(void* buffer, std::size_t& size) override;

    void Write(const void* data, const std::size_t& size) override;

    /// Completes a written file and lets go of it; throws when that fails. Harmless when it is done.
    void Flush() override;

    /// The number of uncompressed bytes: written so far, or stored in the file.
    std::size_t GetSize() override { return m_count; }

private:
    enum class Mode
    {
        Reading,
        Writing,
        Closed
    };

    void StartReading();
    void StartWriting();
    void FinishWriting();
    void Compress(int action);
    int Decompress();
    void Release();

    misc::qdAutoPointer<std::istream> m_input;
    misc::qdAutoPointer<std::ostream> m_output;
    std::int64_t m_startPosition = 0; ///< of the count in the output
    bz_stream m_bzip2 = {};
    std::vector<char> m_buffer; ///< compressed bytes on their way
    Mode m_mode = Mode::Closed;
    std::uint64_t m_count = 0;
};
} // namespace pack
