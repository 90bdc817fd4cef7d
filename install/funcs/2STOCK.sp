[DEAFULTGP]
Name=个股深度
GPSetCode_Code1=1_600000
UnitNum=5

[STEP0]
UnitType=HQGRID_UNIT
UnitStyle=HQGRID_ALL
GPType=6

[STEP1]
SplitWhich=0
HowToSplit=1
SplitRatio=70
UnitType=ZST_UNIT
UnitStyle=ZST_BIG

[STEP2]
SplitWhich=1
HowToSplit=1
SplitRatio=1
UnitType=HQ_UNIT
Fixed_Width=200

[STEP3]
SplitWhich=1
HowToSplit=-1
SplitRatio=55
UnitType=FXT_UNIT
UnitStyle=FXT_BIG
InitShowNum=90
WndNum=3
FXPeriod=5
Formula01=MA
Formula02=VOL
Formula03=MACD

[STEP4]
SplitWhich=2
HowToSplit=-1
SplitRatio=42
UnitType=TICK_UNIT
UnitStyle=TICK_SMALL
