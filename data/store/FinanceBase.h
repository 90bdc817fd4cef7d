#pragma once

// base.dbf: capital and financial figures of every Shenzhen and Shanghai instrument.

void ResetBaseFields();
void LoadBaseDbf(); // tells the user when there is no table
