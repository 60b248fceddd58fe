p='/work/chevron/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
k="    return PictureLines(std::move(strokes), GetLeastSharpness(), sight).Choose(first, count);"
assert k in s
s=s.replace(k,'''    if (const char* rec = getenv("REC"))
    {
        static std::mutex m; std::scoped_lock l(m);
        FILE* f = fopen(rec, "ab");
        std::uint64_t sizes[3]{strokes.size(), first, count};
        fwrite(sizes, sizeof sizes, 1, f), fwrite(&sight, sizeof sight, 1, f), fwrite(this, sizeof *this, 1, f);
        fwrite(strokes.data(), sizeof(Stroke), strokes.size(), f);
        fclose(f);
    }
'''+k).replace('#include <numbers>','#include <numbers>\n#include <mutex>\n#include <cstdio>\n#include <cstdlib>')
open(p,'w').write(s)
