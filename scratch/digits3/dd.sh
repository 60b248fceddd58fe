# dd.sh LIB JOB X Y Z R
DBG=$3,$4,$5,$6 BOARDS=1 LD_PRELOAD=/tmp/lead/$1/libqdVerifier.so.1 /tmp/d2/dj $2@$3,$4,9.6,3,0,0 /tmp/d3 > dd.txt; awk '/nail/{k=$0; getline s; if(!(k in d)){d[k]=1; print k; if(s ~ /sides/) print s; else {k=s}}}' dd.txt; grep shown dd.txt | sort -u
