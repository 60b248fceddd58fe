/*
 * Gathers facts about the build, the system, the processors, the memory and OpenGL, and strings
 * them together as one text of headings with indented lines below them. Everything is asked for
 * anew on each call.
 */
#include "qdVerifierUtil/src/log/GetSystemInformationString.h"

#include "foundation/ClassicStream.h"
#include "foundation/qdBuildStamp.h"
#include "platform/qdMemoryStatus.h"
#include "platform/qdOpenGLContext.h"
#include "platform/qdProcessors.h"

#include <sstream>
#include <sys/utsname.h>
#include <unistd.h>

namespace VerifierUtil
{
misc::qdstring GetSystemInformationString()
{
    auto text = misc::ClassicStream<std::wostringstream>();
    text << L"VERIFIER" << L"\n compile date: " << misc::GetCompileDay() << L'.' << misc::GetCompileMonth() << L'.'
         << misc::GetCompileYear() << L"\n version: " << misc::GetVersionText() << L"\n revision: "
         << misc::GetRevisionText() << L"\n release: " << misc::GetReleaseText() << L"\n wpo: " << misc::GetWpoText()
         << L"\n configuration: " << misc::GetConfigurationText() << L"\n platform: " << misc::GetPlatformText()
         << L"\n compiler: " << misc::GetCompilerText();

    // The headings are as old as the logs; readers look for them.
    utsname system = {};
    // The result isn't looked at. As `system` starts zeroed, fields that stay unfilled read as
    // empty texts.
    uname(&system);
    text << L"\nWINDOWS\n version: " << misc::qdstring(system.sysname) << L' ' << misc::qdstring(system.release)
         << L"\n variant: 64 bit";
    // The OEM ID is a fixed text. Logical processors are counted, which can be more than there are
    // cores.
    text << L"\nHARDWARE\n OEM ID: 0\n #processors: " << platform::GetProcessorCounts().logical << L"\n page size: "
         << sysconf(_SC_PAGESIZE) << L"\n processor type: " << misc::qdstring(system.machine);

    // Shifting right by 20 divides by 1,048,576 and drops the rest, so 1,572,864 bytes are shown
    // as 1 MB.
    constexpr int kMegabyte = 20; // bits
    const platform::MemoryStatus memory = platform::GetMemoryStatus();
    text << L"\nMEMORY\n phys. total: " << (memory.physicalTotal >> kMegabyte) << L" MB\n phys. available: "
         << (memory.physicalAvailable >> kMegabyte) << L" MB";

    const platform::OpenGLDescription openGL = platform::DescribeOpenGL();
    // An empty version counts as no OpenGL; the driver section follows all the same, then with an
    // empty version.
    text << L"\nOPENGL"
         << (openGL.version.empty() ? L"\n unsupported." : L"\n version: " + misc::qdstring(openGL.version))
         << L"\nVIDEO DRIVER\n name: " << misc::qdstring(openGL.renderer) << L"\n version: "
         << misc::qdstring(openGL.version) << L"\n video mode description: ";
    return text.str();
}
} // namespace VerifierUtil
