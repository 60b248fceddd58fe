#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdBinOutputStream.h"

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace misc
{
/// A new file that takes its place only when it is whole: until then the old file of its name stays as it was.
/// Where the folder takes no new files, it grows among the system's temporary ones and is copied over the old one.
/// Failures carry the system's reason.
class QD_API qdOutputFile : public qdBinOutputStream
{
public:
    explicit qdOutputFile(const qdstring& name);

    /// Drops a file that was never flushed.
    ~qdOutputFile() override;

    void Write(const void* data, const std::size_t& size) override;

    /// Replaces what was written at a position, and goes on at the end. Fails for a pipe.
    void Overwrite(std::uint64_t position, const void* data, std::size_t size);

    /// Brings all that was written to the disk and puts the file in its place. A save is good when this returns.
    void Flush() override;

    /// Whether an exception has told of a failure; nothing more is written then.
    bool HasFailed() const { return m_failure != 0; }

private:
    struct Closer
    {
        void operator()(std::FILE* file) const;
    };

    void OpenIn(const std::filesystem::path& folder);
    void WriteBuffer();
    void WriteNow(std::string_view bytes);
    [[noreturn]] void Fail();

    std::filesystem::path m_target;
    std::filesystem::path m_temporary; ///< empty once the file is in its place
    std::unique_ptr<std::FILE, Closer> m_file;
    std::string m_buffer;  ///< not yet in the file
    bool m_isPipe = false; ///< or a device
    int m_failure = 0;     ///< the system's number of it
};
} // namespace misc
