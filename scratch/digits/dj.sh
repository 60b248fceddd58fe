# dj.sh LIB...: the digits with these libraries, height field j/LIB and boards j/LIB1
cd /tmp/dg; for l in $@; do for b in "" 1; do mkdir -p j/$l$b; (export ${b:+BOARDS=1} X=1; LD_PRELOAD=/tmp/lead/$l/libqdVerifier.so.1 ./dj D1@40,38,9.6,50,-45,35 D2@40,40,9.6,62,-45,35 D3@60,60,9.6,80,-45,35 j/$l$b >/tmp/dg/j.log) & done; wait; done
