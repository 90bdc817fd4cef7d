[DEAFULTGP]
Name=°å¿éÁª¶¯
GPSetCode_Code1=1_600000
UnitNum=4

[STEP0]
UnitType=RMREPORT_UNIT

[STEP1]
SplitWhich=0
HowToSplit=1
SplitRatio=45
UnitType=ZST_UNIT
UnitStyle=ZST_BIG

[STEP2]
SplitWhich=0
HowToSplit=-1
SplitRatio=50
UnitType=HQGRID_UNIT
UnitStyle=HQGRID_ALL
GPType=6
ZAFMode=1

[STEP3]
SplitWhich=1
HowToSplit=-1
SplitRatio=50
UnitType=FXT_UNIT
UnitStyle=FXT_BIG
InitShowNum=70
WndNum=2
FXPeriod=5
Formula01=MA
Formula02=VOL
