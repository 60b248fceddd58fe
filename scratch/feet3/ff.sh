grep -o "FF[-0-9.]*" $1 | cut -c3- | awk '$1<4{s+=$1;q+=$1*$1;n++; if($1>1.2)a++;if($1>1.3)b++}END{m=s/n;print n, "mean",m,sqrt(q/n-m*m),"above 1.2:",a/n,"1.3:",b/n}'
