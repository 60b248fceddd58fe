# adds to SmoothBorders.cpp prints of all stops near the middle of a view: DBG=cx,cy,cz,extent,tilt,turn (of 'near'), within 0.3 of its height
p='qdVerifierCore/src/rendering/SmoothBorders.cpp'
s=open(p).read()
s=s.replace('''        for (std::size_t i = 0; i < m_numbers.size(); ++i)
            m_surface.vertices[i]''','''        if (const char* t = std::getenv("DBG"))
        {
            float c[6]; std::sscanf(t, "%f,%f,%f,%f,%f,%f", c, c + 1, c + 2, c + 3, c + 4, c + 5);
            const float a = c[5] * 0.0174533f, b = c[4] * 0.0174533f;
            const auto project = [&](const Vector& v) { const float x = v.x - c[0], y = v.y - c[1], z = v.z - c[2];
                const float u = std::cos(a) * x - std::sin(a) * y, w = std::sin(a) * x + std::cos(a) * y;
                return std::pair(632 + u * 948 / c[3], 474 - (std::cos(b) * w - std::sin(b) * z) * 948 / c[3]); };
            for (const Stop& stop : m_stops)
            {
                const auto [u, v] = project(GetPlace(stop));
                if (std::hypot(u - 632, v - 474) > 400) continue;
                const auto [u0, v0] = project(starts[stop.place]);
                std::fprintf(stderr, "%p stop %td px %.0f,%.0f (was %.0f,%.0f) at %.3f %.3f %.3f moved %.3f may %d count %d ways %d %d turn %.3f n %.2f %.2f %.2f known %d p %.3f\\n", (void*)this, &stop - m_stops.data(), u, v, u0, v0, GetPlace(stop).x, GetPlace(stop).y, GetPlace(stop).z, Length(GetPlace(stop) - starts[stop.place]), stop.mayMove, stop.count, (int)stop.ways[0], (int)stop.ways[1], FindTurn(stop).second, stop.normal.x, stop.normal.y, stop.normal.z, !m_surface.known.empty(), m_precision);
            }
        }
        for (std::size_t i = 0; i < m_numbers.size(); ++i)
            m_surface.vertices[i]''')
s=s.replace('#include <cmath>','#include <cmath>\n#include <cstdio>\n#include <cstdlib>')
open(p,'w').write(s)
