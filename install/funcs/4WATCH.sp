[DEAFULTGP]
Name=≈Ã÷–º‡øÿ
GPSetCode_Code1=1_600000
UnitNum=6

[STEP0]
UnitType=RADAR_UNIT

[STEP1]
SplitWhich=0
HowToSplit=1
SplitRatio=75
UnitType=ZST_UNIT
UnitStyle=ZST_BIG

[STEP2]
SplitWhich=0
HowToSplit=-1
SplitRatio=50
UnitType=BIGVOL_UNIT

[STEP3]
SplitWhich=1
HowToSplit=1
SplitRatio=1
UnitType=HQ_UNIT
Fixed_Width=200

[STEP4]
SplitWhich=1
HowToSplit=-1
SplitRatio=40
UnitType=GLHQ_UNIT

[STEP5]
SplitWhich=3
HowToSplit=-1
SplitRatio=42
UnitType=FJB_UNIT
UnitStyle=FJB_SMALL
