# dump.py SOURCE-ROOT COPY-ROOT: copy of the drawing code that prints the parts near a pixel (DUMP=x,y,radius; y from the top) and takes constants from the environment
import sys,re,os,shutil
a,b=sys.argv[1:3]; d='/qdVerifierCore/src/rendering/'; os.makedirs(b+d,exist_ok=True)
shutil.copy(a+d+'OpenGLOutput.cpp',b+d); shutil.copy(a+d+'OpenGLOutput.h',b+d); shutil.copy(a+d+'VisibleLines.h',b+d)
s=open(a+d+'VisibleLines.cpp').read()
s=re.sub(r'constexpr float (k\w+) = ([-\d.e]+)f?;',r'static const float \1 = getenv("\1") ? atof(getenv("\1")) : float(\2);',s)
s=s.replace('#include <cmath>','#include <cmath>\n#include <cstdio>\n#include <cstdlib>')
s=s.replace('    AddStretches();\n    return','''    if (getenv("DUMP")) { int px, py, r; sscanf(getenv("DUMP"), "%d,%d,%d", &px, &py, &r); py = sight.height - 1 - py;
        forEachLine([&](Way way, const Line& line) { bool any = false; for (Part* p : way) any |= std::abs(int(p->pixel % sight.width) - px) <= r && std::abs(int(p->pixel / sight.width) - py) <= r;
            if (any) { float l = 0; for (Part* p : way) l += p->length; printf("line of %zu parts, %.1f pixels, ends: %u %u strokes, seen %d %d\\n", way.size(), l, m_places[line.places[0]][0], m_places[line.places[1]][0], int(m_areSeen[line.places[0]]), int(m_areSeen[line.places[1]]));
            if (getenv("ENDS")) { auto& f = *way.front()->stretch.stroke; auto& g = *way.back()->stretch.stroke; for (auto* q : {&f, &g}) printf("   stroke %.5f %.5f %.5f  to  %.5f %.5f %.5f sharp %.2f length %.2f\\n", q->edge[0].x, q->edge[0].y, q->edge[0].z, q->edge[1].x, q->edge[1].y, q->edge[1].z, q->sharpness, q->length); }
            for (Part* p : way) if (std::abs(int(p->pixel % sight.width) - px) <= r && std::abs(int(p->pixel / sight.width) - py) <= r) printf("  %4d,%4d length %5.2f weight %.2f count %d %s apart %.1f away %d strength %.2f hollow %d colors %d\\n", int(p->pixel % sight.width), sight.height - 1 - int(p->pixel / sight.width), p->length, p->weight, p->count, p->isOnCrest ? "crest" : p->isSeen ? "seen" : "-", p->apart, !p->stretch.isSure, p->stretch.strength, p->stretch.stroke->isHollow, !(p->stretch.stroke->colors[0] == p->stretch.stroke->colors[1])); } }); }
    AddStretches();
    return''')
open(b+d+'VisibleLines.cpp','w').write(s)
