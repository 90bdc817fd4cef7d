#pragma once

// Charts that show the bars on the disk have read them once. Whoever has written such files lets them read again.
void ShowLocalBarsAgain();
