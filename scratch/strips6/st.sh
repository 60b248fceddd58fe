cd /tmp/strips6; j=$1; mkdir -p S
./repk /tmp/fp/s/$j x none | sort > S/$j.o
KK=1.5 ./repk /tmp/fp/s/$j x none | sort > S/$j.n
echo $j $(comm -23 S/$j.o S/$j.n | wc -l) $(comm -13 S/$j.o S/$j.n | wc -l) >> S.txt
comm -3 S/$j.o S/$j.n | sed "s/^/$j /" > S/$j.d; rm S/$j.o S/$j.n
