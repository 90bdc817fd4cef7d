#pragma once

// What lives from one login to the next beside the stock table. In this order: CreateLocalStores, a new table with its
// code tables, LoadConfigTablesAndDs.

#include <functional>

void CreateLocalStores();
void LoadConfigTablesAndDs();

// Stores of other files and rooms take part: "create" makes theirs anew, "load" follows the code tables.
bool AddLocalStore(int order, std::function<void()> create, std::function<void()> load = {});
