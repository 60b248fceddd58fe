/*
 * Reads the settings file into the registered settings, tells the owner, then lists and watches as
 * the file asks. `ParseIniFile` and `Reparse` both run a pass under the mutex, which is released
 * only around the owner's callback. Another thread may complete a pass in that gap, so passes are
 * numbered and an overtaken one leaves listings and watcher to the later. Failures end up in the
 * message output instead of reaching the caller.
 */
#include "settings/SettingsFile.h"

#include "foundation/files/qdFileFunctions.h"
#include "foundation/files/qdPaths.h"
#include "foundation/qdException.h"
#include "foundation/qdFinishing.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdIFStream.h"
#include "platform/qdTextEncoding.h"
#include "settings/ControlSettings.h"
#include "settings/SettingListings.h"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/trim.hpp>
#include <boost/property_tree/ini_parser.hpp>

#include <algorithm>
#include <iterator>
#include <sstream>

namespace qdDebugSettings::detail
{
namespace
{
// Lets the registry's lower-case keys find names that the file spells with capitals.
struct CompareCaseInsensitive
{
    bool operator()(const std::string& a, const std::string& b) const
    {
        return boost::algorithm::ilexicographical_compare(a, b, std::locale::classic());
    }
};

using SettingsTree = boost::property_tree::basic_ptree<std::string, std::string, CompareCaseInsensitive>;

/// A file without a mark holds narrow text, whose bytes the stream hands out one by one.
std::string ReadNarrowText(const misc::qdstring& path)
{
    misc::qdIFStream file(path);
    const std::wstring text(std::istreambuf_iterator<wchar_t>(file), {});
    // In the one-byte case each wide character holds one byte of the file, so narrowing them
    // singly restores the original bytes.
    return file.GetEncoding() == misc::qdFileEncoding::OneByte ? std::string(text.begin(), text.end())
                                                               : platform::NarrowFromWide(text);
}

/// The lines that hold settings. Without its section headers, a file has all keys on one level.
std::string ReadIniFileText(const misc::qdstring& path)
{
    std::istringstream file(ReadNarrowText(path));
    std::string text;
    for (std::string line; std::getline(file, line);)
    {
        // Without a '#', `find` gives `npos` and the minimum keeps the whole line. "a=1 # x"
        // becomes "a=1" after trimming. A value therefore can't contain a '#'.
        line.resize(std::min(line.find('#'), line.size()));
        boost::algorithm::trim(line, std::locale::classic());
        if (!line.empty() && line.front() != '[')
            text += line + '\n';
    }
    return text;
}

// `read_ini` throws on a line without '=' and on a repeated key. As the section headers are gone,
// the same key in two sections counts as repeated, also when only its letter case differs.
SettingsTree ReadSettingsTree(const std::string& text)
{
    std::istringstream stream(text);
    SettingsTree tree;
    boost::property_tree::read_ini(stream, tree);
    return tree;
}

void StoreSettings(const SettingsTree& tree, const Registry& registry)
{
    // Goes through the registry rather than the file, so that a setting whose line was removed
    // returns to its default.
    for (const auto& [key, setting] : registry)
    {
        const auto found = tree.find(key);
        if (found == tree.not_found())
        {
            setting->ResetToDefault();
            continue;
        }
        const std::string& value = found->second.data();
        try
        {
            setting->SetValue(value);
        }
        catch (...)
        {
            // The first bad value ends the loop: settings with earlier keys already have their new
            // values, later ones keep their old.
            misc::ThrowException(
                ("qdDebugSettings::detail::StoreSettings: Error parsing \"" + value + "\" for property " +
                    setting->GetName() + ": " + misc::GetCurrentMessage().WideToAnsi())
                    .c_str());
        }
    }
}

void ReportUnrecognizedSettings(
    const SettingsTree& tree, const Registry& registry, const ControlSettings& controls, std::ostream& log)
{
    std::string unknown;
    for (const auto& [name, value] : tree)
        if (const std::string key = ToLowerKey(name); !registry.contains(key))
            unknown += "   " + key + "\n";
    // The controls have been stored by now, so the file's own `PrintValues` decides.
    if (!unknown.empty() && controls.printValues.GetValue())
        log << "Unrecognized settings: \n" << unknown;
}
} // namespace

SettingsFile::SettingsFile(const Registry& registry, std::function<void()> onChange)
    : m_registry(registry), m_onChange(std::move(onChange))
{
}

void SettingsFile::ParseIniFile(const misc::qdstring& fileName)
{
    std::unique_lock lock(m_mutex);
    m_fileName = fileName;
    Pass(lock);
}

/// Takes the name of the last pass: a watcher may still call while its file is being replaced by another one.
void SettingsFile::Reparse()
{
    std::unique_lock lock(m_mutex);
    Pass(lock);
}

void SettingsFile::StopWatching()
{
    std::unique_lock lock(m_mutex);
    // Keeps a pass that is now in its callback, and any later one, from starting a new watcher.
    m_mayWatch = false;
    const IniWatcher last = std::exchange(m_watcher, IniWatcher());
    // `last` is destroyed before `lock`, and its destructor waits for the watcher's thread, which
    // may itself be waiting for this mutex in `Reparse`. Without the early unlock, both would wait
    // forever.
    lock.unlock();
}

void SettingsFile::Pass(std::unique_lock<std::mutex>& lock)
{
    const misc::qdstring path = FindIniFile(m_fileName);
    const bool exists = misc::FileExists(path);
    std::ostringstream log;
    try
    {
        Apply(path, exists, log, lock);
        log << "Successfully parsed!";
    }
    catch (...)
    {
        log << "Could not parse " << path.WideToAnsi() << ": " << misc::GetCurrentMessage().WideToAnsi();
    }
    // A missing file is no error and goes unreported, though the pass has reset the settings.
    if (exists)
        m_messages.Write(log.str());
}

void SettingsFile::Apply(const misc::qdstring& path, bool exists, std::ostream& log, std::unique_lock<std::mutex>& lock)
{
    // A copy, since another thread may change `m_fileName` while the lock is released below.
    const misc::qdstring fileName = m_fileName;
    if (exists)
        m_messages.Write("Parsing " + path.WideToAnsi());

    // Taken before reading, so that a change made during the pass still differs from this state
    // and the watcher reports it.
    const std::optional<misc::qdFileState> state = misc::GetFileState(path);
    // The controls live only for this pass; entered in a copy, they leave no dangling pointers in
    // `m_registry`.
    Registry registry = m_registry;
    const ControlSettings controls(registry);
    // A missing file counts as an empty one, which puts the settings back to their defaults.
    const SettingsTree tree = ReadSettingsTree(exists ? ReadIniFileText(path) : "");
    StoreSettings(tree, registry);
    ReportUnrecognizedSettings(tree, registry, controls, log);

    const int pass = ++m_storedPasses;
    // The callback runs unlocked, so it may call back into this object without a deadlock.
    lock.unlock();
    m_onChange();
    lock.lock();
    // If pass 1 is in its callback while another thread stores pass 2, the counter is 2 on return
    // and pass 1 stops here.
    if (pass != m_storedPasses) // another thread has stored later values, and sees to the rest
        return;

    ShowHelp(registry, fileName, controls, m_messages);
    ShowChangedValues(registry, fileName, controls, m_messages);
    m_watcher.Update(
        m_mayWatch && controls.iniWatcher.GetValue(), path, state, [this] { Reparse(); }, m_messages);
}

misc::qdstring FindIniFile(const misc::qdstring& fileName)
{
    const std::filesystem::path name = misc::ToPath(fileName);
    const std::filesystem::path programFolder = misc::ToPath(misc::GetExecutablePath()).parent_path();
    std::error_code ignored;
    // The program's folder wins over the current one. An absolute name replaces the folder when
    // joined, so it is tested as it stands.
    for (const auto& folder : {programFolder, std::filesystem::current_path(ignored)})
        if (misc::FileExists((folder / name).string()))
            return (folder / name).string();
    // Found in neither folder: the name goes back as given, for the caller to test and report.
    return name.string();
}
} // namespace qdDebugSettings::detail
