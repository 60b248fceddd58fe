done s 812000000 +25: 0 faulty
done s 812000025 +25: 0 faulty
s 812000074: the mesh encloses 3.274974 instead of 5.30049896
done s 812000050 +25: 1 faulty
done s 812000075 +25: 0 faulty
done s 812000100 +25: 0 faulty
done s 812000125 +25: 0 faulty
done s 812000150 +25: 0 faulty
