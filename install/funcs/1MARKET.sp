[DEAFULTGP]
Name=¥Û≈Ã∏≈¿¿
GPSetCode_Code1=1_600000
UnitNum=6

[STEP0]
UnitType=ZST_UNIT
UnitStyle=ZST_SHDP
ZstYAxisEmpty=1

[STEP1]
SplitWhich=0
HowToSplit=-1
SplitRatio=62
UnitType=ZHSORT_UNIT
SortNum=23
GPType=6
NewSortOpt=1,2,4,6,9,3,5,7,8

[STEP2]
SplitWhich=0
HowToSplit=1
SplitRatio=50
UnitType=ZST_UNIT
UnitStyle=ZST_ZXB
ZstYAxisEmpty=1

[STEP3]
SplitWhich=0
HowToSplit=1
SplitRatio=50
UnitType=ZST_UNIT
UnitStyle=ZST_SZDP
ZstYAxisEmpty=1

[STEP4]
SplitWhich=2
HowToSplit=1
SplitRatio=50
UnitType=ZST_UNIT
UnitStyle=ZST_CYB
ZstYAxisEmpty=1

[STEP5]
SplitWhich=1
HowToSplit=1
SplitRatio=50
UnitType=FXT_UNIT
UnitStyle=FXT_SHDP
InitShowNum=90
WndNum=3
FXPeriod=5
Formula01=MA
Formula02=VOL
Formula03=MACD
