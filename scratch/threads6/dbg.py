p='/work/threads6/qdVerifierCore/src/triangulation/outline/ThreadOutline.cpp'
s=open(p).read()
s=s.replace("""        FindShownFaces();
    }
""","""        FindShownFaces();
        if (const char* d = std::getenv("TDBG")) { //DBG
            float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r); //DBG
            const Vector p = ends.ToStock(ends.GetOwn()).place; //DBG
            if (Length(p - Vector(x, y, z)) < r) { //DBG
                std::string t = "at " + std::to_string(p.x) + " " + std::to_string(p.y) + " " + std::to_string(p.z) + (ends.GetOwn().data ? " end" : " cell") + " rise " + std::to_string(rise) + " chamfers " + std::to_string(chamfers.size()) + "\\n"; char b[200]; //DBG
                for (const Face& f : m_faces) std::snprintf(b, 200, "  %c x %.3f y %.3f n %.3f %.3f  first %.3f last %.3f\\n", std::ranges::count(m_shown, &f) ? '+' : '-', f.place.x, f.place.y, f.normal.x, f.normal.y, f.first, f.last), t += b; //DBG
                for (const Vector& c : m_corners) std::snprintf(b, 200, "  corner %.3f %.3f\\n", c.x, c.y), t += b; //DBG
                std::fputs(t.c_str(), stderr); } } //DBG
    }
""",1)
s=s.replace("""    return ends.LookAround(false) ? ThreadOutline(ends).FindCorners(box, crossings) : std::nullopt;""","""    if (const char* d = std::getenv("TDBG")) { float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r); if (Length(place - Vector(x, y, z)) < r) {
      if (!ends.LookAround(false)) { const auto& e = ends.Get().back(); std::fprintf(stderr, "FAIL %.3f %.3f %.3f: x %.3f y %.3f n %.3f %.3f %.3f thread %d flank %d size %zu\\n", place.x, place.y, place.z, e.place.x, e.place.y, e.normal.x, e.normal.y, e.normal.z, e.isOfThread, e.isFlank, ends.Get().size()); return std::nullopt; }
      auto r = ThreadOutline(ends).FindCorners(box, crossings); if (!r) std::fprintf(stderr, "NONE %.3f %.3f %.3f\\n", place.x, place.y, place.z); else for (auto& c : r->places) std::fprintf(stderr, "SET %.3f %.3f %.3f\\n", c.x, c.y, c.z); return r; } }
    return ends.LookAround(false) ? ThreadOutline(ends).FindCorners(box, crossings) : std::nullopt;""")
open(p,'w').write(s)
