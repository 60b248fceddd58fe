/*
 * Takes paths apart and forms new names by changing the extension or adding to the name.
 */
#include "foundation/files/qdFileName.h"

#include <gtest/gtest.h>

namespace
{
using misc::qdFileName;

TEST(qdFileName, SplitsAPath)
{
    // The extension starts at the last dot of the name. A dot in a folder, as in /x.y/readme,
    // doesn't count, and a last dot with nothing behind it belongs to the name, so "name." becomes
    // "name..nc".
    const struct
    {
        const wchar_t* path;
        const wchar_t* name; ///< after another extension was set, which shows where the old one began
        const wchar_t* fullPath;
    } cases[] = {
        {L"a\\b/c.txt", L"c.nc", L"a/b/c.txt"},
        {L"/c.txt", L"c.nc", L"/c.txt"},
        {L"/x.y/readme", L"readme.nc", L"/x.y/readme"},
        {L"Part.1.STL", L"Part.1.nc", L"Part.1.STL"},
        {L".cfg", L".nc", L".cfg"},
        {L"name.", L"name..nc", L"name."},
        {L"../", L".nc", L"../"},
        {L"D:", L".nc", L"D:/"},
        {L"", L".nc", L""},
    };
    for (const auto& c : cases)
    {
        qdFileName file(c.path);
        EXPECT_EQ(file.GetFullPath(), c.fullPath);
        file.SetExtension(L".nc");
        EXPECT_EQ(file.GetFileNameWithExtension(), c.name) << c.fullPath;
    }
}

TEST(qdFileName, NamesFilesThatBelongTogether)
{
    qdFileName file(L"/home/Log.txt");
    file.AppendToName(L"_Mesh1");
    file.SetExtension(L"stl");
    EXPECT_EQ(file.GetPathName(), L"/home/Log_Mesh1.stl");
    // An empty extension takes the dot away too.
    file.SetExtension(L"");
    EXPECT_EQ(file.GetPathName(), L"/home/Log_Mesh1");
}
} // namespace
