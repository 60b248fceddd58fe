# judgeX/main.inc that draws each job for each of VARIANTS after one cut: a fork a variant. Prints `VAR variant picture points`.
s=open('/work/desk/judgeF/main.inc').read()
s=s.replace('''    Canvas canvas;
''','')
s=s.replace('''            const auto cut = Clock::now();
''','''            const auto cut = Clock::now();
            std::map<std::string, std::vector<unsigned char>> base;
            std::istringstream variants(std::getenv("VARIANTS") ? std::getenv("VARIANTS") : "0");
            static unsigned char* const shared = (unsigned char*)mmap(nullptr, 8 * 3 * 1600 * 1200, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
            for (std::string variant; variants >> variant;)
            {
            const std::string folder = words[count - 1] + ("/" + variant);
            if (const pid_t child = fork()) { int state; waitpid(child, &state, 0); if (state) std::printf("VAR %s %s FAILED\\n", variant.c_str(), job.name); continue; }
            setenv("OFF", variant.c_str(), 1);
            mkdir(folder.c_str(), 0755);
            Canvas canvas;
            canvas.shared = shared, canvas.variant = variant;
''')
s=s.replace('''            const auto ms = ''','''            _exit(0);
            }
            const auto ms = ''')
open('/tmp/fw/trialmain.inc','w').write(s)
for X in 'ACDEF':
    d='/work/desk/judge%s/'%X
    f=open(d+'frame.inc').read()
    f=f.replace('#include <EGL/egl.h>','#include <sys/mman.h>\n#include <sys/wait.h>\n#include <sys/stat.h>\n#include <unistd.h>\n#include <EGL/egl.h>',1)
    f=f.replace('class Canvas\n{\npublic:','class Canvas\n{\npublic:\n    unsigned char* shared = nullptr; std::string variant; int number = 0;',1)
    a='        stbi_flip_vertically_on_write(1);'
    assert a in f
    f=f.replace(a,'''        unsigned char* const old = shared + 3 * W * H * (number++ % 8);
        if (variant == "0") std::copy(pixels.begin(), pixels.end(), old);
        else
        {
            int points = 0;
            for (std::size_t i = 0; i < pixels.size(); i += 3)
                points += std::max({std::abs(pixels[i] - old[i]), std::abs(pixels[i + 1] - old[i + 1]), std::abs(pixels[i + 2] - old[i + 2])}) > 12;
            if (points == 0) return;
            std::printf("VAR %s %s %d\\n", variant.c_str(), file.substr(file.rfind('/') + 1).c_str(), points), std::fflush(stdout);
        }
'''+a,1)
    j=open(d+'judge.cpp').read().replace('#include "frame.inc"','#include "/tmp/fw/trialframe%s.inc"'%X).replace('#include "main.inc"','#include "/tmp/fw/trialmain.inc"')
    open('/tmp/fw/trialframe%s.inc'%X,'w').write(f)
    import re
    j=re.sub(r'#include "(\w+\.inc)"',r'#include "%s\1"'%d,j)
    open('/tmp/fw/trial%s.cpp'%X,'w').write(j)
