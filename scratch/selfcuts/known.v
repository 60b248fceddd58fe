s 371300463: cuts itself by 0.0275553006 at {0, 11.0287724, 18.5941696} while it turns
cuts itself by 0.0275553006 at {0, 11.0287724, 18.5941696} while it turns
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Arc({0, 3}, {3, 3}, false).Line({3, 8}).Line({0, 8}).Top(2, 3, 20).Top(4, 5, 7).Top(8, 10, 19).Make(), 0);
engine.SetToolBehavior(turnsAbout({13, 12, 10}, {0, 0.242535625, -0.9701425}, MakeBehavior(1, 14, false)), false);
rapid: engine.Cut({{9, 8, 13}, MATH::Quaternion<float>::FromDirection({1, -0, -0})}, {{15, 8, 8}, MATH::Quaternion<float>::FromDirection({1, -0, -0})});
 // 
engine.SetTool(Mill().Line({1.5, 0}).Arc({-16.6659021, 3.5}, {1.5, 7}, false).Line({0, 7}).Top(2, 1, 3).Top(4, 4, 2).Top(8, 4, 11).AsMesh().Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 238, false), false);
engine.Cut({{7, 10, 24}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{16, 17, 3}, MATH::Quaternion<float>::FromDirection({2, -1, 1})});
 // 

s 396001726: cuts itself by 0.0102400071 at {0, -486.492859, 2250.37842} while it turns
cuts itself by 0.0102400071 at {0, -486.492859, 2250.37842} while it turns
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCylinder(8, 6, {1011.3094, -489.690599, 2011.3094}, {-1, -1, -1}, {1000, -500, 2000}, {1016, -484, 2016});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Line({3, 0}).Line({1.5, 3}).Line({1.5, 15}).Line({0, 15}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 238, false), false);
engine.CircularCut({{1001, -499, 2000}, MATH::Quaternion<float>::FromDirection({-0, -1, 0})}, {{1011.46447, -485.893398, 2011.69239}, MATH::Quaternion<float>::FromDirection({-0, -1, 0})}, {1015, -495, 2001}, {0, 1, -1});
 // 

s 396000003: the mesh cuts itself by 0.0140370453 at {6.68382788, 8.70960999, 2.4849453}
the mesh cuts itself by 0.0140370453 at {6.68382788, 8.70960999, 2.4849453}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.0286994, 0.0286994, 0.0286994}, {15.9713006, 15.9713006, 15.9713006}, {0.0286994, 0.0286994, 0.0286994}, {15.9713006, 15.9713006, 15.9713006});
engine.SetNoCutHistory(true);
engine.EnableVolumeTracking(true);
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
engine.SetTool(Mill::Wire(2.22, 17.236).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 4, false), false);
engine.BufferedCut({{5.426, 13.656, 3.832}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{6.994, -1.379, 3.832}, MATH::Quaternion<float>::FromDirection({-0.279, 0.891, -0.226})});
engine.SimulateBufferedCuts(results); // 

s 600001041: the mesh encloses 0.0872590409 instead of 0.269746423
the mesh encloses 0.0872590409 instead of 0.269746423
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetMesh(Mill().Arc({0, 2.934}, {2.934, 2.934}, false).Line({2.934, 14.588}).Line({0, 14.588}).MakeMesh({{-3.97609359, -2.34103955, -0.58451535}, MATH::Quaternion<float>::FromDirection({3.513, 1.196, -1.331})}), -1, {-7.9282515, -7.9282515, -7.9282515}, {7.9282515, 7.9282515, 7.9282515});
engine.SetNoCutHistory(true);
engine.EnableVolumeTracking(true);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill().Line({0.9, 0}).Arc({-28.8466805, 21.9955}, {0.9, 43.991}, false).Line({0, 43.991}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 0, false), false);
engine.BooleanSubtract(Mill().Line({0.9, 0}).Arc({-28.8466805, 21.9955}, {0.9, 43.991}, false).Line({0, 43.991}).MakeMesh({{4.502, 0.53, -6.742}, MATH::Quaternion<float>::FromDirection({0.552828048, 0.662661435, 0.505233581})}));
engine.SimulateBufferedCuts(results); // 
engine.SetTool(Mill().Line({2.998, 1.5}).Line({2.998, 14.784}).Line({0, 14.784}).Make(), 0);
engine.SetToolBehavior(turnsAbout({5.977, 5.185, -1.04}, {0.686199199, 0.700831954, 0.194846686}, MakeBehavior(1, 14, false)), false);
engine.BufferedCut({{7.89200276, -0.25499738, -1.80197791}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{-6.909, -1.668, -9.799}, MATH::Quaternion<float>::FromDirection({0, 0, 1})});
engine.SimulateBufferedCuts(results); // 

s 600001804: the mesh of a chunk cuts itself by 0.0560584165 at {8.91547966, 9.96322346, 14.6503973}
refined by 3 from {10.4712782, 8.94799423, 1.71115589} to {15.3597269, 12.2060022, 6.40037584}
the mesh of a chunk cuts itself by 0.0560584165 at {8.91547966, 9.96322346, 14.6503973}
refined by 3 from {10.4712782, 8.94799423, 1.71115589} to {15.3597269, 12.2060022, 6.40037584}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetMesh(Mill().Line({2, 1}).Line({2, 12}).Line({0, 12}).MakeMesh({{5.16288269, 7.83711731, 12.6742346}, MATH::Quaternion<float>::FromDirection({1, -1, -2})}), -1, {0.143497, 0.143497, 0.143497}, {15.856503, 15.856503, 15.856503});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
engine.SetTool(Mill().Line({2, 0}).Line({2, 62}).Line({0, 62}).Top(2, 3, 16).Top(4, 3, 5).Top(8, 8, 5).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 0, true), false);
engine.Cut({{8, 9, 14}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{6, 8, 14}, MATH::Quaternion<float>::FromDirection({1, -1, 0})});
 // each undone with another one and made again
engine.SetToolBehavior(MakeBehavior(1, 238, false), false);
engine.Cut({{6, 8, 14}, MATH::Quaternion<float>::FromDirection({1, -1, 0})}, {{8, 9, 14}, MATH::Quaternion<float>::FromDirection({1, -1, 0})});
 // each undone with another one and made again
engine.SetToolBehavior(MakeBehavior(1, 0, true), false);
engine.CircularSweepCut({{8, 9, 14}, MATH::Quaternion<float>::FromDirection({1, -1, 0})}, -135, {4, 7, 11}, {0, 0, 1}, 0, 0);
 // each undone with another one and made again

s 600001312: meshes of 2 chunks enclose 2428.54395 instead of 2552.93362
refined by 3 from {-5.49435759, 7.70844364, -1.15541613} to {7.15371227, 10.097826, 2.81561375}
meshes of 2 chunks enclose 2479.62388 instead of 2604.01081
refined by 3 from {-5.49435759, 7.70844364, -1.15541613} to {7.15371227, 10.097826, 2.81561375}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({-8, -8, -8}, {8, 8, 8}, {-8, -8, -8}, {8, 8, 8});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Line({3, 0}).Line({1.5, 3}).Line({1.5, 7}).Line({0, 7}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.BufferedCut({{4, 14, -2}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{-7, -2, -10}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}); // in 53 straight steps;
engine.SimulateBufferedCuts(results); // 
engine.SetTool(Mill::Wire(3, 0).Make(), 0);
engine.SetToolBehavior(MakeBehavior(9, 14, false), false);
engine.BufferedCut({{-5, 3, 2}, MATH::Quaternion<float>::FromDirection({0, -0, -1})}, {{3, 3, 2}, MATH::Quaternion<float>::FromDirection({0, -0, -1})});
engine.BufferedCut({{3, 3, 2}, MATH::Quaternion<float>::FromDirection({0, -0, -1})}, {{-3, 5, 2}, MATH::Quaternion<float>::FromDirection({0, -0, -1})});
engine.SimulateBufferedCuts(results); // 

s 600001899: the mesh of a chunk cuts itself by 0.0294148362 at {7.80732346, 7.41995573, 4.34551573}
refined by 4 from {-11.5555363, 3.99338961, -3.59344053} to {7.11065149, 11.3722601, 7.74873829}
the mesh of a chunk cuts itself by 0.0294148362 at {7.80732346, 7.41995573, 4.34551573}
refined by 4 from {-11.5555363, 3.99338961, -3.59344053} to {7.11065149, 11.3722601, 7.74873829}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({-7.9282515, -7.9282515, -7.9282515}, {7.9282515, 7.9282515, 7.9282515}, {-7.9282515, -7.9282515, -7.9282515}, {7.9282515, 7.9282515, 7.9282515});
engine.SetTool(Mill().Line({2, 0}).Arc({2, 1}, {2, 2}, false).Line({1, 2}).Line({1, 12}).Line({0, 12}).Top(2, 2, 9).Top(4, 4, 7).Top(8, 4, 8).Make(), 0);
engine.SetToolBehavior(MakeBehavior(15, 14, false), false);
engine.BufferedMove(VerifierUtil::qdThreadMove({{7, 4, -7}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{3, 8, -4}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, 0, -2.3561945));
engine.SimulateBufferedCuts(results); // 

s 391002474: the mesh of a chunk cuts itself by 0.0329428586 at {14.0002499, 15.6876154, 10.6905746}
refined by 2 from {12.2161312, 7.16191006, 1.3475796} to {17.1711102, 15.9010057, 3.43027139}
the mesh of a chunk cuts itself by 0.0329428586 at {14.0002499, 15.6876154, 10.6905746}
refined by 2 from {12.2161312, 7.16191006, 1.3475796} to {17.1711102, 15.9010057, 3.43027139}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.0717485, 0.0717485, 0.0717485}, {15.9282515, 15.9282515, 15.9282515}, {0.0717485, 0.0717485, 0.0717485}, {15.9282515, 15.9282515, 15.9282515});
engine.EnableVolumeTracking(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Line({2, 0}).Line({1, 2}).Line({1, 7}).Line({0, 7}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 238, false), false);
engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
engine.BufferedCut({{11, 6, 12}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{2, 7, 13}, MATH::Quaternion<float>::FromDirection({0, 0, 1})});
engine.BufferedCut({{0, 10, 13}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{0, 10, 17}, MATH::Quaternion<float>::FromDirection({-1, 1, 0})});
engine.SimulateBufferedCuts(results); // 

s 530001120: the section has an area of 0 instead of 0.0352998011 at Z 10.5531776
the section has an area of 0 instead of 0.0352998011 at Z 10.5531776
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetMesh(Mill().Line({3.744, 0}).Line({3.744, 10.768}).Line({0, 10.768}).MakeMesh({{-1.31815518, 3.70182265, -4.02610339}, MATH::Quaternion<float>::FromDirection({1.653, -2.886, 1.836})}), -1, {-7.9282515, -7.9282515, -7.9282515}, {7.9282515, 7.9282515, 7.9282515});
engine.EnableVolumeTracking(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill().Line({3.355, 1.7}).Line({3.355, 12.454}).Line({0, 12.454}).AsMesh().Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.CircularSweepCut({{5.138, -6.254, -4.554}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, 273.195, {-1.473, -3.549, -6.652}, {-1.634, -3.335, -1.595}, 0, 4.303);
 // then simulated again with another precision
engine.SetToolBehavior(MakeBehavior(1, 0, true), false);
engine.Cut({{4.01234819, -0.044850049, -16.3835925}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{7.93834819, -2.13685005, -16.3835925}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}); // in 12 straight steps;
 // then simulated again with another precision
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.Move(VerifierUtil::qdThreadMove({{7.93834819, -2.13685005, -16.3835925}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{7.93834819, -0.246850049, -16.3835925}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, 0, -2.66328526));
 // then simulated again with another precision
engine.SetTool(Mill().Line({1.5, 0}).Arc({-30.4700641, 26.5695}, {1.5, 53.139}, false).Line({0, 53.139}).Top(2, 1.79, 10.55).Top(4, 3.61, 1.779).Top(8, 9.592, 7.237).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 51, false), false);
engine.CircularSweepCut({{6.583, 0.554, 3.771}, MATH::Quaternion<float>::FromDirection({-2.568, -3.409, -0.318})}, -184.095, {-1.646, 5.904, -0.967}, {0, 0, 1}, 0, 0);
 // then simulated again with another precision
engine.CircularSweepCut({{-9.47194587, 11.8279777, 3.771}, MATH::Quaternion<float>::FromDirection({-2.568, -3.409, -0.318})}, 12.915, {0.756, 3.61, -1.113}, {-0.383, -0.571, 0.533}, 0.393, 0);
 // then simulated again with another precision

s 530001391: the mesh cuts itself by 0.0174946407 at {7.64546585, 4.05138206, 9.72198391}
the mesh cuts itself by 0.0174946407 at {7.64546585, 4.05138206, 9.72198391}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.0286994, 0.0286994, 0.0286994}, {15.9713006, 15.9713006, 15.9713006}, {0.0286994, 0.0286994, 0.0286994}, {15.9713006, 15.9713006, 15.9713006});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTool(Mill::Wire(2.821, 7.513).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 7, false), false);
engine.Cut({{9.884, 0.887, 5.289}, MATH::Quaternion<float>::FromDirection({0.415, 0.524, 0.702})}, {{8.365515, -1.030316, 2.720382}, MATH::Quaternion<float>::FromDirection({-0.998, -0.092, 0.54})});
 // 

s 530001492: leaves the stock at {19.7234898, 0, -0.0745716915} while it turns
leaves the stock at {19.7234898, 0, -0.0745716915} while it turns
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
engine.SetNoCutHistory(true);
engine.ForceCorrectMaterialRemovalFlag(true);
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
engine.SetTool(Mill().Line({1.9, 0}).Line({3.825, 14.768}).Line({0, 14.768}).Make(), 0);
engine.SetToolBehavior(turnsAbout({11.488, 7.812, 5.391}, {-0.98043933, 0.085792299, 0.177139495}, MakeBehavior(1, 14, false)), false);
engine.BufferedCut({{9.69, 7.665, 4.852}, MATH::Quaternion<float>::FromDirection({-3.938, 1.761, 3.924})}, {{15.682, -0.784, 6.206}, MATH::Quaternion<float>::FromDirection({-3.938, 1.761, 3.924})});
engine.SimulateBufferedCuts(results); // 

s 530002259: the mesh of a chunk cuts itself by 0.052932018 at {12.4853449, 15.3101292, 12.3319082}
refined by 3 from {13.5632095, 12.3995647, -0.686780751} to {19.7225018, 13.4228086, 16.9817219}
the mesh of a chunk cuts itself by 0.052932018 at {12.4853449, 15.3101292, 12.3319082}
refined by 3 from {13.5632095, 12.3995647, -0.686780751} to {19.7225018, 13.4228086, 16.9817219}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
engine.EnableVolumeTracking(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Line({0.714, 0}).Arc({0.714, 0.7}, {1.414, 0.7}, false).Line({1.414, 4.471}).Line({0, 4.471}).Top(2, 1.334, 6.886).Top(4, 2.305, 4.439).Top(8, 4.883, 13.581).Make(), 0);
engine.SetToolBehavior(MakeBehavior(9, 14, false), false);
engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
engine.Cut({{15.607, 14.514, 8.806}, MATH::Quaternion<float>::FromDirection({0.075, -0.485, -0.531})}, {{15.672, 6.283, 17.94}, MATH::Quaternion<float>::FromDirection({0.075, -0.485, -0.531})});
 // then saved and loaded

s 530002761: the mesh of a chunk cuts itself by 0.0350408955 at {8.38586617, 12.6026402, 12.6188488}
refined by 4 from {-3.26756644, 11.9354868, 14.5989628} to {14.7437468, 17.2161694, 16.0950584}
the mesh of a chunk cuts itself by 0.0292596197 at {8.3852644, 12.2852621, 12.985755}
refined by 4 from {-3.26756644, 11.9354868, 14.5989628} to {14.7437468, 17.2161694, 16.0950584}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetMesh(Mill().Arc({0, 2.963}, {2.963, 2.963}, false).Line({2.963, 54.264}).Line({0, 54.264}).MakeMesh({{5.87203521, 3.13163221, 1.5992035}, MATH::Quaternion<float>::FromDirection({1.312, 2.2, 2.698})}), -1, {0, 0, 0}, {16, 16, 16});
engine.ForceCorrectMaterialRemovalFlag(true);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill().Line({2.945, 0}).Line({1.5, 2.945}).Line({1.5, 36.794}).Line({0, 36.794}).Top(2, 2.411, 7.173).Top(4, 4.386, 1.396).Top(8, 7.035, 10.197).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.Move(VerifierUtil::qdThreadMove({{10.5747089, -5.81728622, 16.9615873}, MATH::Quaternion<float>::FromDirection({-0.123, -0.564, 0.808})}, {{14.2727089, -5.81728622, 16.9615873}, MATH::Quaternion<float>::FromDirection({-0.123, -0.564, 0.808})}, 0, 6.14888239));
 // then zoomed to a part

s 530002806: the mesh of a chunk cuts itself by 0.0819449286 at {14.6669331, 15.3464308, 9.26571369}
refined by 3 from {12.1530628, 0.301400632, 4.77533293} to {15.6332159, 17.2664661, 6.09692287}
the mesh of a chunk cuts itself by 0.0602464149 at {9.51750469, 15.4666653, 7.60594606}
refined by 3 from {12.1530628, 0.301400632, 4.77533293} to {15.6332159, 17.2664661, 6.09692287}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.143497, 0.143497, 0.143497}, {15.856503, 15.856503, 15.856503}, {0.143497, 0.143497, 0.143497}, {15.856503, 15.856503, 15.856503});
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill().Line({3, 0}).Arc({3, 1}, {3, 2}, false).Line({1.5, 2}).Line({1.5, 10}).Line({0, 10}).Top(2, 4, 8).Top(4, 2, 3).Top(8, 5, 5).Make(), 0);
engine.SetToolBehavior(turnsAbout({8, 4, 8}, {0.816496581, -0.40824829, -0.40824829}, MakeBehavior(1, 14, false)), false);
engine.Cut({{5, 10, 9}, MATH::Quaternion<float>::FromDirection({1, 0, -2})}, {{5, 13, 9}, MATH::Quaternion<float>::FromDirection({1, 0, -2})});
 // 
engine.SetTool(Mill().Line({3, 0}).Line({1.5, 3}).Line({1.5, 14}).Line({0, 14}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.Cut({{5, 15, 14}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{5, 10, 9}, MATH::Quaternion<float>::FromDirection({0, 0, 1})});
 // 

s 530001302: the mesh cuts itself by 0.0160572221 at {14.6239586, 3.84817553, 8.80333138}
the mesh cuts itself by 0.0125834952 at {14.6239586, 3.84817553, 8.80333138}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
engine.SetTool(Mill::Wire(1, 14).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
rapid: engine.BufferedCut({{1, 9, 3}, MATH::Quaternion<float>::FromDirection({-1, 0, 1})}, {{16, 3, 9}, MATH::Quaternion<float>::FromDirection({0, -1, 0})});
engine.SimulateBufferedCuts(results); // then zoomed to a part

s 530002265: the mesh cuts itself by 0.010594744 at {4.20027971, -3.13074589, -6.59953976}
the mesh cuts itself by 0.010594744 at {4.20027971, -3.13074589, -6.59953976}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.2);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({-7.9713006, -7.9713006, -7.9713006}, {7.9713006, 7.9713006, 7.9713006}, {-7.9713006, -7.9713006, -7.9713006}, {7.9713006, 7.9713006, 7.9713006});
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill::Wire(2.815, 10.949).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 14, false), false);
engine.Cut({{3.55, -0.88, -4.995}, MATH::Quaternion<float>::FromDirection({2.698, -1.374, 2.933})}, {{4.078, -10.212, -4.995}, MATH::Quaternion<float>::FromDirection({0.234, 1.986, 2.905})});
 // 

s 530002584: meshes of 4 chunks enclose 756.76768 instead of 766.136747
refined by 4 from {-1.56040478, 6.89155006, -0.132559299} to {1.73278105, 16.6162891, 3.1046927}
meshes of 3 chunks enclose 1188.5584 instead of 1197.92747
refined by 4 from {-1.56040478, 6.89155006, -0.132559299} to {1.73278105, 16.6162891, 3.1046927}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCylinder(10, 9, {11.8867513, 5.11324865, 9.88675135}, {-1, 1, -1}, {0, 0, 0}, {16, 16, 16});
engine.EnableVolumeTracking(true);
engine.SetTool(Mill().Line({1.5, 0}).Arc({3.5, 0}, {3.5, 2}, true).Line({3.5, 63}).Line({0, 63}).AsMesh().Make(), 0);
engine.SetToolBehavior(MakeBehavior(7, 238, false), false);
engine.BufferedCircularSweepCut({{13, 15, 1}, MATH::Quaternion<float>::FromDirection({2, -0, 4})}, -360, {2, 14, 6}, {0, -1, 1}, 0, 5);
engine.SimulateBufferedCuts(results); // 
engine.SetToolBehavior(MakeBehavior(7, 0, true), false);
engine.BufferedCut({{4, 12, 12}, MATH::Quaternion<float>::FromDirection({2, -0, 4})}, {{4, -447, 17}, MATH::Quaternion<float>::FromDirection({2, -0, 4})});
engine.SimulateBufferedCuts(results); // 
engine.SetToolBehavior(MakeBehavior(7, 238, false), false);
engine.BufferedCut({{6, 12, 12}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{6, 12, 6}, MATH::Quaternion<float>::FromDirection({2, 3, 1})}); // in 16 straight steps;
engine.SimulateBufferedCuts(results); // 

s 710000125: the mesh of a chunk cuts itself by 0.120984065 at {14.6944714, 15.1439438, 5.08383274}
refined by 3 from {-0.385151953, -0.0801562965, -2.63263845} to {2.91326714, 8.22024822, 9.76982975}
the mesh of a chunk cuts itself by 0.120984065 at {14.6944714, 15.1439438, 5.08383274}
refined by 3 from {-0.385151953, -0.0801562965, -2.63263845} to {2.91326714, 8.22024822, 9.76982975}
engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.0717485, 0.0717485, 0.0717485}, {15.9282515, 15.9282515, 15.9282515}, {0.0717485, 0.0717485, 0.0717485}, {15.9282515, 15.9282515, 15.9282515});
engine.ForceCorrectMaterialRemovalFlag(true);
engine.EnableVolumeTracking(true);
engine.SetTurningRotaryAxis(VerifierUtil::Y_AXIS);
engine.SetTool(Mill().Line({1, 0}).Arc({-16.7482393, 3}, {1, 6}, false).Line({0, 6}).Make(), 0);
engine.SetToolBehavior(MakeBehavior(5, 0, false), false);
engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
engine.BufferedCut({{4, 14, 14}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}, {{16, 14, 15}, MATH::Quaternion<float>::FromDirection({0, 0, 1})});
engine.BufferedCut({{6, 19, 12}, MATH::Quaternion<float>::FromDirection({0, -1, 0})}, {{6, 19, 13}, MATH::Quaternion<float>::FromDirection({0, -1, 0})});
engine.SimulateBufferedCuts(results); // then simulated again with another precision

s 510000808: the mesh of a chunk cuts itself by 0.0529632574 at {3.52932501, 0.413829803, 11.0726128}
refined by 4 from {-2.53330994, 3.89965439, -0.780450583} to {1.08655608, 8.56254578, 19.8550854}
the mesh of a chunk cuts itself by 0.0529632574 at {3.52932501, 0.413829803, 11.0726128}
refined by 4 from {-2.53330994, 3.89965439, -0.780450583} to {1.08655608, 8.56254578, 19.8550854}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(1);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0.143497, 0.143497, 0.143497}, {15.856503, 15.856503, 15.856503}, {0.143497, 0.143497, 0.143497}, {15.856503, 15.856503, 15.856503});
engine.EnableVolumeTracking(true);
engine.SetTool(Mill().Line({1.9, 0}).Line({3.733, 67.11}).Line({0, 67.11}).Top(2, 1.764, 16.878).Top(4, 3.605, 4.172).Top(8, 5.834, 11.705).Make(), 0);
engine.SetToolBehavior(MakeBehavior(1, 238, false), false);
engine.CircularSweepCut({{11.564, 9.611, 8.101}, MATH::Quaternion<float>::FromDirection({3.013, -0.783, 2.746})}, -353.25, {4.455, 10.579, 2.756}, {0, 0, 1}, 4.174, 3.076); // in 177 straight steps;
 // then simulated again with another precision
rapid: engine.CircularSweepCut({{15.5560276, -13.7318393, -1.97961514}, MATH::Quaternion<float>::FromDirection({0.7258287, -0.418322586, -0.546057609})}, -259.47, {15.237, 2.654, 4.041}, {2.217, -0.76, 3.626}, 0, 0); // in 197 straight steps;
 // then simulated again with another precision

s 600002073: meshes of 3 chunks enclose 676.374597 instead of 682.614506
refined by 3 from {10.5334053, 6.0872817, 12.5647783} to {13.2023287, 15.80968, 13.09447}
meshes of 2 chunks enclose 1242.56452 instead of 1248.07089
refined by 3 from {10.5334053, 6.0872817, 12.5647783} to {13.2023287, 15.80968, 13.09447}
engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
engine.SetPrecision(0.5);
engine.SetCuttingTolerance(0.05);
engine.SetSafetyDistance(1.5);
engine.SetStockCube({0, 0, 0}, {16, 16, 16}, {0, 0, 0}, {16, 16, 16});
engine.SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
// SetTools with all tools, then SetCurrentCutTool in place of SetTool
engine.SetTool(Mill().Line({1.2, 0}).Line({2.336, 11.194}).Line({0, 11.194}).AsMesh().Make(), 0);
engine.SetToolBehavior(turnsAbout({10.042, 4.83, 9.288}, {0.979923233, 0.0366125164, -0.195984647}, MakeBehavior(9, 187, false)), false);
engine.BufferedCut({{12.33, 9.178, 12.987}, MATH::Quaternion<float>::FromDirection({0.242, -0.959, 0.983})}, {{4.754, 9.178, 16.323}, MATH::Quaternion<float>::FromDirection({0.242, -0.959, 0.983})});
engine.BufferedCut({{8.09, 10.91, 6.955}, MATH::Quaternion<float>::FromDirection({-0.913, -0.068, 0.121})}, {{6.584, 2.861, 17.721}, MATH::Quaternion<float>::FromDirection({-0.913, -0.068, 0.121})});
engine.SimulateBufferedCuts(results); // then simulated again with another precision

