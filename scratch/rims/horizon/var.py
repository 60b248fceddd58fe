# var.py OUT.cpp: a copy of the drawing code that draws what turns away with a brighter normal; HALF=pixels
import sys
s=__import__('subprocess').run(['git','-C','/work/main','show','a2267b9c:qdVerifierCore/src/rendering/OpenGLOutput.cpp'],capture_output=True,text=True).stdout
def r(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b,1)
r('''/// Of what is drawn so far.
Sight FindSight()
{''','''Sight FindSight(bool reads = true)
{''')
r('''    GLint frame = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &frame);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
    sight.depths''','''    if (!reads) return sight;
    GLint frame = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &frame);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
    sight.depths''')
r('''void DrawSurface(const StockPicture& picture)
{
    for (const StockPicture::Piece& piece : picture.pieces)
        DrawTriangles(*piece.triangles);
''','''void DrawSurface(const StockPicture& picture)
{
    for (const StockPicture::Piece& piece : picture.pieces)
        DrawTriangles(*piece.triangles);
    static const float kHalf = getenv("HALF") ? atof(getenv("HALF")) : 0.5f, kMost = getenv("MOST") ? atof(getenv("MOST")) : 0.5f;
    if (kHalf == 0) return;
    const Sight sight = FindSight(false);
    Picture turned; std::size_t all = 0;
    const auto t0 = std::chrono::steady_clock::now();
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const auto& triangle : *piece.triangles)
        {
            ++all;
            const auto toEye = sight.FindWay(triangle[0].position);
            const float far = Length(toEye);
            const auto way = toEye / far;
            const std::array f{Dot(triangle[0].normal, way), Dot(triangle[1].normal, way), Dot(triangle[2].normal, way)};
            const auto [least, most] = std::minmax({f[0], f[1], f[2]});
            if (least > kMost) continue;
            const auto a = triangle[1].position - triangle[0].position, b = triangle[2].position - triangle[0].position;
            const auto plane = Cross(a, b);
            if (Dot(plane, way) <= 0) continue;
            if (Dot(a, triangle[1].normal - triangle[0].normal) + Dot(b, triangle[2].normal - triangle[0].normal) < 0) continue;
            const float slope = Length(a * (f[2] - f[0]) - b * (f[1] - f[0])) / Length(plane);
            const float c = std::min(kMost, std::sqrt(2 * kHalf * slope * sight.pixel * far / 1.4142f));
            if (least >= c) continue;
            auto bent = triangle;
            for (int i = 0; i < 3; ++i)
                if (f[i] < c)
                    bent[i].normal = Normalized(bent[i].normal + way * (c - f[i]));
            turned.push_back(bent);
        }
    if (getenv("TIME")) printf("%zu of %zu, %.2f ms\\n", turned.size(), all, std::chrono::duration<double>(std::chrono::steady_clock::now() - t0).count() * 1000);
    const AttributeGuard attributes(GL_DEPTH_BUFFER_BIT);
    glDepthFunc(GL_LEQUAL);
    if (getenv("RED")) for (auto& t : turned) for (auto& v : t) v.color = {255, 0, 0, 255};
    DrawTriangles(turned);
''')
s=s.replace('#include <algorithm>','#include <algorithm>\n#include <chrono>\n#include <cstdio>\n#include <cstdlib>')
open(sys.argv[1],'w').write(s)
