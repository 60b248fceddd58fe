// parts SEED COUNT: damaged and cut-off compressed files and recordings, several hundred tools; for sanitized parts.
#include "cadio/qdBITools.h"
#include "cadio/qdBOTools.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdCompressedInputFileStream.h"
#include "foundation/streams/qdCompressedOutputFileStream.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "foundation/streams/qdvCompressedInputFileStream.h"
#include "foundation/streams/qdvCompressedOutputFileStream.h"
#include "tests/foundation/streams/StreamTesting.h"
#include <iostream>
#include <random>
// For a range of seeds, blocks of random size are written through compressed output streams, and
// what lands on disk is loaded back. Cut or altered copies of it are then fed to the input stream.
// File contents, bytes read and exception messages all go into one running hash, printed at the
// end. Two runs with the same arguments can thus be compared by a single number. The third
// argument names a scratch file that is overwritten again and again.
int main(int argc, char** argv)
{
    const int first = std::atoi(argv[1]), count = std::atoi(argv[2]); const std::string name = argv[3];
    std::size_t hash = 0;
    const auto add = [&](const std::string& s) { hash = hash * 31 + std::hash<std::string>()(s); };
    for (int n = first; n < first + count; ++n)
    {
        // All choices of a seed come from this generator in call order, so one more or one less
        // pick shifts everything after it.
        std::mt19937 rnd(n); const auto pick = [&](std::size_t k) { return std::size_t(rnd()) % k; };
        // Up to seven blocks: three in four are under 300 bytes, most others under 70000, and one
        // in forty is a full mebibyte.
        std::vector<std::size_t> sizes; for (std::size_t i = pick(8); i > 0; --i) sizes.push_back(pick(4) ? pick(300) : pick(10) ? pick(70000) : 1 << 20);
        { Verifier::qdvCompressedOutputFileStream s{misc::qdstring(name)}; for (auto z : sizes) { const auto c = MakeContent(z); s.Write(c.data(), z); if (pick(5) == 0) s.Flush(); } if (pick(2)) s.Flush(); }
        // The writer went out of scope above, so its destructor has run before the bytes are
        // loaded.
        const std::string file = LoadBytes(name); add(file);
        std::string packed;
        for (const auto method : {pack::qdPackMethod::Zlib, pack::qdPackMethod::BZip2})
        {
            std::FILE* f = std::fopen(name.c_str(), "wb");
            { pack::qdCompressedOutputFileStream s(f, method, true); for (auto z : sizes) { const auto c = MakeContent(z); s.Write(c.data(), z); } }
            packed = LoadBytes(name); add(packed);
            // BZip2 output is hashed but not read back, as the reading rounds follow the Zlib pass
            // alone.
            if (method == pack::qdPackMethod::Zlib) for (int i = 0; i < 60; ++i)
            {
                for (std::string d : {file, packed})
                {
                    // Odd rounds cut the data at a random length, even ones change one byte, two
                    // times in three among the first 60. The mask runs from 1 to 255 and not from
                    // 0, so the byte really changes.
                    if (i % 2) d.resize(pick(d.size() + 1)); else if (!d.empty()) d[pick(std::min<std::size_t>(d.size(), pick(3) ? 60 : 1 << 30))] ^= char(1 + pick(255));
                    // Round 0 reads the undamaged file, as a reference for the rest.
                    if (i == 0) d = file;
                    StoreBytes(name, d);
                    try
                    {
                        Verifier::qdvCompressedInputFileStream in{misc::qdstring(name)};
                        // Read puts the count it got into z. The loop ends by a one in a hundred
                        // draw or by an exception.
                        for (;;) { std::string b(pick(3) ? pick(400) + 1 : pick(2000000), 'x'); std::size_t z = b.size(); in.Read(b.data(), z); if (z != b.size()) add("short"); add(b); if (pick(100) == 0) break; }
                    }
                    catch (const misc::qdException& e) { add(e.GetFullMessage().ToUtf8()); }
                }
            }
        }
    }
    std::cout << hash << "\n";
}
