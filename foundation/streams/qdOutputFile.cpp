/*
 * Collects small writes in a buffer, sends them to a temporary file and renames that to the target
 * in `Flush`. Pipes and devices are written directly and have no temporary file. The first failure
 * is kept, and later writes report it again instead of going on behind a hole.
 */
#include "foundation/streams/qdOutputFile.h"

#include "foundation/qdmiscError.h"
#include "foundation/streams/qdFileAccess.h"
#include "platform/qdFileOutput.h"

#include <cerrno>
#include <random>

namespace misc
{
namespace
{
namespace fs = std::filesystem;

/// Without a buffer of the C library: a process that is forked meanwhile would write it once more when it exits.
std::FILE* OpenUnbuffered(const fs::path& path, const char* mode)
{
    std::FILE* const file = std::fopen(path.c_str(), mode);
    if (file)
        std::setvbuf(file, nullptr, _IONBF, 0);
    return file;
}

// Renaming needs rights on the folder only and would replace a read-only file too, hence this
// test. The mode `r+b` needs write permission, but neither creates nor empties the file.
bool IsWritable(const fs::path& file)
{
    std::FILE* const test = std::fopen(file.c_str(), "r+b");
    return test && std::fclose(test) == 0;
}

/// Writes over a file that keeps its place in a folder which can't be changed.
bool CopyOver(const fs::path& source, const fs::path& target)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> input(OpenUnbuffered(source, "rb"), &std::fclose);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> output(OpenUnbuffered(target, "wb"), &std::fclose);
    if (!input || !output)
        return false;
    char portion[1 << 16];
    while (const std::size_t size = std::fread(portion, 1, sizeof portion, input.get()))
        if (std::fwrite(portion, 1, size, output.get()) != size)
            return false;
    // The loop ends at the end of the file as well as on a read error, and `ferror` tells them
    // apart.
    return !std::ferror(input.get()) && std::fflush(output.get()) == 0 && platform::SyncToDisk(output.get());
}
} // namespace

void qdOutputFile::Closer::operator()(std::FILE* file) const
{
    const platform::qdBrokenPipeGuard guard;
    std::fclose(file);
}

qdOutputFile::qdOutputFile(const qdstring& name) : m_target(ToPath(name))
{
    std::error_code problem;
    const fs::file_status old = fs::status(m_target, problem);
    // Here the status itself couldn't be read, so its reason goes to `errno` for the exception
    // below.
    if (old.type() == fs::file_type::none)
        errno = problem.value();
    else if (old.type() == fs::file_type::not_found)
        OpenIn(m_target.parent_path());
    else if (old.type() != fs::file_type::regular)
    {
        m_isPipe = true; // keeps its place
        m_file.reset(OpenUnbuffered(m_target, "wb"));
    }
    else if (IsWritable(m_target))
    {
        m_target = fs::canonical(m_target, problem); // what a link points at is replaced, not the link
        OpenIn(m_target.parent_path());
        if (!m_file)
            OpenIn(fs::temp_directory_path(problem));
        // A renamed file brings its own permissions along, so it gets those of the old one
        // beforehand.
        if (m_file)
            fs::permissions(m_temporary, old.permissions(), problem);
    }
    if (m_file)
        return;

    // For a longer name `ThrowFileNotOpened` adds its own line about the file.
    const bool isMissing = name.size() <= 260 && !fs::exists(old);
    ThrowFileNotOpened(name, isMissing ? L"File: '" + name + L"' doesn't exist" : qdstring());
}

qdOutputFile::~qdOutputFile()
{
    // After a rename no temporary name is left to remove; after a copy or a failure it is still
    // set, and the file goes here.
    m_file.reset();
    std::error_code ignored;
    if (!m_temporary.empty())
        fs::remove(m_temporary, ignored);
}

void qdOutputFile::Write(const void* data, const std::size_t& size)
{
    constexpr std::size_t kPortion = 1 << 16;
    const std::string_view bytes(static_cast<const char*>(data), size);
    if (m_failure)
        Fail();
    // What waits goes out first to keep the order. With 60000 bytes waiting, 10000 more would pass
    // 65536, so the 60000 are written and the 10000 start the buffer anew.
    if (m_buffer.size() + size > kPortion)
        WriteBuffer();
    if (size > kPortion)
        WriteNow(bytes);
    else
        m_buffer += bytes;
}

void qdOutputFile::WriteBuffer()
{
    WriteNow(m_buffer);
    m_buffer.clear();
}

void qdOutputFile::WriteNow(std::string_view bytes)
{
    const platform::qdBrokenPipeGuard guard(m_isPipe);
    if (m_failure || std::fwrite(bytes.data(), 1, bytes.size(), m_file.get()) != bytes.size())
        Fail();
}

void qdOutputFile::Overwrite(std::uint64_t position, const void* data, std::size_t size)
{
    // Waiting bytes belong at the end and would otherwise land at the new position.
    WriteBuffer();
    if (fseeko(m_file.get(), static_cast<off_t>(position), SEEK_SET) != 0)
        Fail();
    Write(data, size);
    // Has to happen before going back to the end, or the replacement would be appended there.
    WriteBuffer();
    if (fseeko(m_file.get(), 0, SEEK_END) != 0)
        Fail();
}

void qdOutputFile::Flush()
{
    WriteBuffer();
    // The content is synced before the rename, so the target's name doesn't get ahead of its data.
    if (!platform::SyncToDisk(m_file.get()))
        Fail();
    if (m_temporary.empty())
        return;
    // A rename can't cross file systems, as it may have to from the system's temporary folder; the
    // copy then takes over.
    if (std::rename(m_temporary.c_str(), m_target.c_str()) == 0)
        m_temporary.clear();
    else if (!CopyOver(m_temporary, m_target))
        Fail();
}

void qdOutputFile::OpenIn(const fs::path& folder)
{
    do
    {
        // Without the target's name, which may already be as long as the system allows.
        m_temporary = folder / (".qd-" + std::to_string(std::random_device()()) + ".tmp");
        // The `x` makes opening fail when the name is taken, and another number is tried. Any
        // other error ends the loop with no file open.
        m_file.reset(OpenUnbuffered(m_temporary, "wbx"));
    } while (!m_file && errno == EEXIST);
}

void qdOutputFile::Fail()
{
    // Puts the first reason back, whatever `errno` holds by now.
    if (m_failure)
        errno = m_failure;
    m_failure = errno;
    const qdException reason = GetSystemFailure();
    throw qdmiscException(qdmiscError::CannotWrite, &reason);
}
} // namespace misc
