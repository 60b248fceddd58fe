s=open('/work/dents/qdVerifierCore/src/rendering/PictureEdges.cpp').read()
s=s.replace('#include <numbers>','#include <numbers>\n#include <cstdio>\n#include <cstdlib>\n#include <mutex>',1)
k='    return PictureLines(std::move(strokes)'
assert k in s
s=s.replace(k,'''    if (const char* const rec = std::getenv("REC"))
    {
        static std::mutex m; std::lock_guard l(m);
        std::FILE* f = std::fopen(rec, "ab");
        const std::uint64_t sizes[3]{strokes.size(), first, count};
        std::fwrite(sizes, sizeof sizes, 1, f); std::fwrite((const void*)&sight, sizeof sight, 1, f); std::fwrite((const void*)this, sizeof *this, 1, f);
        std::fwrite((const void*)strokes.data(), sizeof(Stroke), strokes.size(), f);
        std::fclose(f);
    }
'''+k,1)
open('/tmp/dents/rec/PictureEdges.cpp','w').write(s)


d=open('/work/desk/folds/dump.py').read()
d=d.replace("p='qdVerifierCore/src/rendering/OpenGLOutput.cpp'","p='/tmp/dents/rec/OpenGLOutput.cpp'").replace('k="    const std::vector<PictureVertex> corners = FindVisibleEdges("','k="    FindCorners(picture, color, isSolid, kSmoothWidth"')
open('/tmp/dents/rec/OpenGLOutput.cpp','w').write(open('/work/dents/qdVerifierCore/src/rendering/OpenGLOutput.cpp').read())
exec(d)
