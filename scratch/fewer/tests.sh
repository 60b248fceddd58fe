# tests.sh PROGRAM...: test programs with the switches: OFF=27+64 ./PROGRAM
cd /work/fewer/build/release
for t in "$@"; do
 ninja -t commands $t | tail -1 | sed 's/^: && //; s/ && :$//' > /tmp/fewer/$t.cmd
 sed -i -E "s#-o $t #-o /tmp/fewer/$t /tmp/fewer/env.o $(ls /tmp/fewer/off3.obj/*.o | tr '\n' ' ') #" /tmp/fewer/$t.cmd
 bash /tmp/fewer/$t.cmd 2>&1 | tail -3
done
