#pragma once

// How many news of today there are about an instrument; 0 where the user wants no icon for them beside its name.
int GetInfoMarkerCount(int stock);
