p='/work/narrow/tests/api/renderedSurfaces.cpp'
s=open(p).read()
i=s.index("HaveAWholeFirstTurnWhere")
k=s.index("    const auto isBelowFace",i)
s=s[:k]+'''    if (FILE* f = std::fopen(getenv("OUTF"), "w"))
    {
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 9) std::fprintf(f, "%g %g %g %g %g %g\\n", line.start.x, line.start.y, line.start.z, line.end.x, line.end.y, line.end.z);
        std::fclose(f);
    }
'''+s[k:]
open(p,'w').write(s)
