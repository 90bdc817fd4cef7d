#pragma once

// What the desktop shows for all windows of the program that have no icon of their own: one of its pictures, by number.
void SetProgramIcon(int pictureId);
